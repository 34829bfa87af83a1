#include "Metadata/Loaders/Rw2ExifLoader.h"

using Vyk::kMainDirectory;

std::optional<Vyk::Size> VYKExifPrivateTagGenerator_RW2::GetImageSize() const
{
    return ReadSize(kMainDirectory + 2, kMainDirectory + 3);
}

std::optional<std::uint32_t> VYKExifPrivateTagGenerator_RW2::GetBayerGrid() const
{
    switch (exif_.GetTagValueIfPresent<unsigned int>(kMainDirectory + 9).value_or(0))
    {
        case 1: return kBayerGridRGGB;
        case 2: return kBayerGridGRBG;
        case 3: return kBayerGridGBRG;
        case 4: return kBayerGridBGGR;
        default: return std::nullopt;
    }
}

std::optional<unsigned int> VYKExifPrivateTagGenerator_RW2::GetPrecision() const
{
    return exif_.GetTagValueIfPresent<unsigned int>(kMainDirectory + 10);
}
