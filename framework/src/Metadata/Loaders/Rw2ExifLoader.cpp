/*
 * Answers what the raw generator asks about an RW2 file, namely size, mosaic layout and precision,
 * from the RW2 tags in the store.
 */
#include "Metadata/Loaders/Rw2ExifLoader.h"

#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Metadata/Exif/TagPaths.h"

std::optional<Vyk::Size> VYKExifPrivateTagGenerator_RW2::GetImageSize() const
{
    return ReadSize(Tags::kRw2Width, Tags::kRw2Height);
}

std::optional<std::uint32_t> VYKExifPrivateTagGenerator_RW2::GetBayerGrid() const
{
    // For its largest photographs, this camera tells the layout that begins a column later.
    const bool isShifted = body_ == PanasonicLX100M2 && GetImageSize() == Vyk::Size(4816, 3568);
    // An absent tag counts as 0 and ends, like a number above 4, in an empty result. Value 3 on
    // the LX100M2 gives BGGR at 4816 x 3568 and GBRG at other sizes.
    switch (exif_.GetTagValueIfPresent<unsigned int>(Tags::kRw2CfaPattern).value_or(0))
    {
        case 1: return kBayerGridRGGB;
        case 2: return kBayerGridGRBG;
        case 3: return isShifted ? kBayerGridBGGR : kBayerGridGBRG;
        case 4: return kBayerGridBGGR;
        default: return std::nullopt;
    }
}

std::optional<unsigned int> VYKExifPrivateTagGenerator_RW2::GetPrecision() const
{
    return exif_.GetTagValueIfPresent<unsigned int>(Tags::kRw2Precision);
}
