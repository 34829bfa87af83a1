#pragma once

#include <Vyk/Platform/DngFwd.h>

#include <string>

namespace Vyk
{

/// What a DCP file with the profile contains.
std::string GetDcpBytes(const dng_camera_profile& profile);

}  // namespace Vyk
