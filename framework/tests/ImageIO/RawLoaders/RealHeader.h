#pragma once

#include <Vyk/Foundation/Geometry/Size.h>

#include <string>

namespace VykTest
{

/// Loads a raw file as a host would. Size, precision and white level must fit the camera, and the samples
/// must be those of LibRaw.
void ExpectLoadsLikeLibRaw(const std::string& file, const char* name, const Vyk::Size& size, int bits,
                           bool isKnownBody = true);

}  // namespace VykTest
