#pragma once

#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <cstdint>

/// The format in which Little CMS reads the pixels: unsigned integers of 8 or 16 bits. 0, after a message,
/// when it cannot.
std::uint32_t GetCMSImageType(Vyk::SampleType type, Vyk::SampleLayout layout);
