#pragma once

#include <string>

namespace Vyk
{

/// The working space, with its own primaries or those of ProPhoto.
std::string MakeWideGamutProfile(bool proPhotoPrimaries);

}  // namespace Vyk
