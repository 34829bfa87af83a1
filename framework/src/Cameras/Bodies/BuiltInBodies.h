#pragma once

#include "Cameras/CameraBodySettings.h"

// The bodies of each brand, in the order in which hosts see them.

std::span<const CameraBodySettings> GetCanonBodies();
std::span<const CameraBodySettings> GetNikonBodies();
