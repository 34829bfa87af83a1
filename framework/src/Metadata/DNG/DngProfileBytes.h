#pragma once

#include <Vyk/Platform/DngFwd.h>

#include <string>

namespace Vyk
{

class DngTagSetter;

/// All but the camera that it is for.
void SetProfileTags(const dng_camera_profile& profile, const DngTagSetter& tags);

/// What a DCP file with the profile contains.
std::string GetDcpBytes(const dng_camera_profile& profile);

}  // namespace Vyk
