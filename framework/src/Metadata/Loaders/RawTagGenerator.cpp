/*
 * Describes the mosaic of a raw image by its size, the layout of its colour filters and its
 * precision. SetMosaicTags gets size and precision from virtual getters, and SetCfaLayout the
 * Bayer grid, so a format replaces a getter and not the writing. The defaults for size and
 * precision look into the directory from GetRawDirectory.
 */
#include "Metadata/Loaders/RawTagGenerator.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/CfaLayouts.h>
#include <Vyk/Metadata/Query/ImageIfd.h>
#include <Vyk/Metadata/Query/PrivateTags.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

bool VYKExifPrivateTagGenerator_Raw::SetMosaicTags()
{
    const auto size = GetImageSize();
    const auto precision = GetPrecision();
    // Each fact is written on its own, so a missing one does not hold back the others but makes
    // the result false.
    const bool hasSize = size && VYKExif_SetImageDimensions(*size, exif_);
    const bool hasLayout = SetCfaLayout();
    const bool hasPrecision = precision && exif_.SetTagValue(Tags::kVykPrecision, *precision);
    if (!hasSize || !hasLayout || !hasPrecision)
        Vyk::LogWarningFmt("{}: size {}, layout {}, precision {}",
                           "VYKExifPrivateTagGenerator_Raw::SetMosaicTags", hasSize, hasLayout, hasPrecision);
    return hasSize && hasLayout && hasPrecision;
}

std::optional<Vyk::Size> VYKExifPrivateTagGenerator_Raw::GetImageSize() const
{
    const VYKPropertyID directory = GetRawDirectory();
    const auto size = ReadSize(directory + TagNumber::kImageWidth, directory + TagNumber::kImageLength);
    return size ? size : ReadExifSize();
}

std::optional<Vyk::Size> VYKExifPrivateTagGenerator_Raw::ReadExifSize() const
{
    return ReadSize(Tags::kPixelWidth, Tags::kPixelHeight);
}

std::optional<std::uint32_t> VYKExifPrivateTagGenerator_Raw::GetBayerGrid() const
{
    std::uint32_t grid = 0;
    return GetBayerGridFromCfaPattern(exif_, grid) ? std::optional(grid) : std::nullopt;
}

std::optional<unsigned int> VYKExifPrivateTagGenerator_Raw::GetPrecision() const
{
    return exif_.GetTagValueIfPresent<unsigned int>(GetRawDirectory() + TagNumber::kBitsPerSample);
}

bool VYKExifPrivateTagGenerator_Raw::SetCfaLayout()
{
    // X-Trans is handled first, since its pattern has a tag of its own and is no Bayer grid that a
    // code could describe.
    if (HasFujiXTransLayoutTag(exif_))
        return exif_.SetTagValue(Tags::kVykXtransPattern, exif_.GetTagValue(Tags::kFujiXtransPattern));
    const auto grid = GetBayerGrid();
    return grid && SetBayerInfoByGrid(exif_, *grid);
}

VYKPropertyID VYKExifPrivateTagGenerator_Raw::GetRawDirectory() const
{
    // The main directory stays the answer unless GetMainImageIFD sets another, as its result is
    // not looked at.
    VYKPropertyID directory = Vyk::kMainDirectory;
    GetMainImageIFD(exif_, directory);
    return directory;
}
