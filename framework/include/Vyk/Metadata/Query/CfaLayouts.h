#pragma once

#include <Vyk/Foundation/Samples/ColorFilterArray.h>

#include <array>
#include <cstdint>

class VYKExif;
class VYKPropertyID;

/// The layout of a Bayer image, as the loader recorded it.
VYK_API bool GetBayerLayout(const VYKExif& exif, Vyk::BayerLayout& layout);

/// Records the grid code of a Bayer image and the phase that follows from it.
VYK_API bool SetBayerInfoByGrid(VYKExif& exif, std::uint32_t grid);

// The patterns of X-Trans images begin with the last site of the cell, as the cameras list them.
// CameraBodyInfo::cfaLayout tells the layout of the mosaic itself.

/// The layout of an X-Trans image, as the loader recorded it.
VYK_API bool GetXtransLayout(const VYKExif& exif, Vyk::XtransLayout& layout);

/// The layout of the 6x6 pattern that the tag holds.
VYK_API bool ReadXtransLayoutTag(const VYKExif& exif, const VYKPropertyID& tag, Vyk::XtransLayout& layout);

/// The colours of the 6x6 sites in the order of the tag: 0 red, 1 green, 2 blue.
VYK_API bool GetXtransPattern(const VYKExif& exif, const VYKPropertyID& tag,
                              std::array<std::uint8_t, 36>& pattern);
