#pragma once

/// Marks what a host can reach: exported classes and functions, exceptions and host interfaces included.
#define VYK_API __attribute__((visibility("default")))
