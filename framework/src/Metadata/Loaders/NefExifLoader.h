#pragma once

#include "Metadata/Loaders/RawTagGenerator.h"

#include <utility>

/// Facts that the loader of pixels needs too. Empty, with a logged message, when the file does not tell.
namespace NEF
{

/// How the maker note says that the samples are compressed: 0 to 10.
std::optional<int> GetNefCompression(const VYKExif& exif);

/// Rows and columns of the colour pattern.
std::optional<std::pair<int, int>> GetCFAPatternDim(const VYKExif& exif, const VYKPropertyID& rawDirectory);

}  // namespace NEF

class VYKExifPrivateTagGenerator_NEF : public VYKExifPrivateTagGenerator_Raw
{
    using VYKExifPrivateTagGenerator_Raw::VYKExifPrivateTagGenerator_Raw;

    RawType GetFormatRawType() const override;
};

class VYKExifLoader_NEF : public RawExifLoader<VYKExifPrivateTagGenerator_NEF>
{
};
