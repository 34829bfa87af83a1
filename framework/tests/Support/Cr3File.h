#pragma once

#include "Support/RawPixels.h"

#include <string>

namespace VykTest
{

/// How the samples of a CR3 file are compressed.
struct Cr3
{
    int version = 1;
    int bits = 14;
    int levels = 0;  ///< of wavelets
    int cfaPhase = 0;
    int encodingType = 0;

    // Of the mosaic; multiples of 16. None for a single tile.

    int tileWidth = 0;
    int tileHeight = 0;

    /// How coarse the coefficients of wavelets are; 4 keeps them. The second version has its own parameters.
    int quantisation = 4;
    bool changesQuantisation = false;  ///< with each line
};

/// A mosaic that is not quantised comes back as it was.
std::string MakeCr3(const Mosaic& mosaic, const Cr3& cr3);

/// The same with a preview.
std::string MakeCr3(const Mosaic& mosaic, const Cr3& cr3, const std::string& jpeg);

}  // namespace VykTest
