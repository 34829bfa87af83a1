/*
 * Derives raw type, size, Bayer grid and precision of Canon CR2 files. Most answers come from
 * tags, but the precision is read from the JPEG stream of the raw data while the file is parsed,
 * and kept in facts_. Some bodies have a sensor origin away from zero, and both the image size and
 * the grid must take the same origin into account.
 */
#include "Metadata/Loaders/Cr2ExifLoader.h"

#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/PrivateTags.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"
#include "Metadata/Streams/Archives.h"

#include <algorithm>
#include <array>

namespace
{

constexpr VYKPropertyID kRawDirectory{3};

/// Reads the precision of the JPEG stream where the stream stands.
std::optional<unsigned int> ReadJpegPrecision(VYKStream& stream)
{
    constexpr std::uint16_t kStartOfImage = 0xFFD8;
    constexpr std::uint16_t kLosslessFrame = 0xFFC3;
    constexpr std::uint16_t kFirstMarker = 0xFF01;
    constexpr int kMaximumSegments = 16;
    // No position is given, so reading begins where the caller has put the stream. JPEG numbers
    // are big-endian.
    ReadVYKStreamArchive archive(stream, false);
    std::uint16_t marker = 0;
    archive(marker);
    if (marker != kStartOfImage) return std::nullopt;
    for (int i = 0; i < kMaximumSegments; ++i)
    {
        std::uint16_t length = 0;
        archive(marker, length);
        // A length counts its own two bytes, so less than 2 is damage and would move the stream
        // backwards below.
        if (marker < kFirstMarker || length < sizeof(length)) return std::nullopt;
        if (marker == kLosslessFrame)
        {
            // The precision is the first byte of the frame header after its length.
            std::uint8_t precision = 0;
            archive(precision);
            return precision;
        }
        // Two bytes of the segment are already read with the length, so a length of 20 skips 18
        // more.
        if (!stream.Seek(length - std::int64_t{sizeof(length)}, VYKStream::kFromCurrent)) return std::nullopt;
    }
    return std::nullopt;
}

Vyk::Size ReadSize(const VYKExif& exif, const VYKPropertyID& width, const VYKPropertyID& height)
{
    return {exif.GetTagValueIfPresent<int>(width).value_or(0),
            exif.GetTagValueIfPresent<int>(height).value_or(0)};
}

}  // namespace

bool IsCR2SRawImage(const VYKExif& exif)
{
    const VYKPropertyID settings = Tags::Canon::kCameraSettings;
    const auto quality = exif.GetTagValueIfPresent<std::uint16_t>(settings + 46);
    // Both settings must be there: a missing first one counts as 0, and a missing quality fails
    // the test.
    return exif.GetTagValueIfPresent<std::uint16_t>(settings + 0).value_or(0) != 0 && quality &&
           (*quality == 1 || *quality == 2);
}

Vyk::Size GetCanonSensorSize(const VYKExif& exif)
{
    return ReadSize(exif, Tags::Canon::kSensorWidth, Tags::Canon::kSensorHeight);
}

Vyk::Size GetCanonPhotoSize(const VYKExif& exif)
{
    return ReadSize(exif, Tags::kPixelWidth, Tags::kPixelHeight);
}

Vyk::Size GetCr2ImageSize(const VYKExif& exif, BodyType body)
{
    // The photo size is used only when both sides are above zero; otherwise the sensor size has to
    // do.
    if (IsCR2SRawImage(exif) && GetCanonPhotoSize(exif).Min() > 0) return GetCanonPhotoSize(exif);
    const Vyk::Size sensor = GetCanonSensorSize(exif);
    const Vyk::Point2D_T<int> origin = GetCr2SensorOrigin(body);
    // The origin is cut off the left and the top: on a Canon7D a sensor of 5360 by 3516 leaves
    // 5202 by 3465. A missing sensor size reads as 0 and stays 0 instead of going negative.
    return {std::max(sensor.GetWidth() - origin.x, 0), std::max(sensor.GetHeight() - origin.y, 0)};
}

// The columns and rows to leave out before the image. A change here also moves the Bayer grid,
// since an odd number shifts the pattern.
Vyk::Point2D_T<int> GetCr2SensorOrigin(BodyType body)
{
    switch (body)
    {
        case Canon7D: return {158, 51};
        case Canon550D:
        case Canon60D:
        case Canon600D: return {150, 51};
        case Canon650D: return {80, 51};
        default: return {0, 0};
    }
}

RawType VYKExifPrivateTagGenerator_CR2::GetFormatRawType() const
{
    return IsCR2SRawImage(exif_) ? kRawCanonSRaw : kRawCanonCR2;
}

std::optional<Vyk::Size> VYKExifPrivateTagGenerator_CR2::GetImageSize() const
{
    return OrExifSize(GetCr2ImageSize(exif_, body_));
}

std::optional<std::uint32_t> VYKExifPrivateTagGenerator_CR2::GetBayerGrid() const
{
    using Colours = std::array<signed char, 4>;
    // Colours of a two by two cell, row by row, with 0 for red, 1 for green and 2 for blue. The
    // tag's values 1 to 4 choose the pattern.
    static constexpr Colours kPatterns[] = {{0, 1, 1, 2}, {2, 1, 1, 0}, {1, 2, 0, 1}, {1, 0, 2, 1}};
    const auto pattern = exif_.GetTagValueIfPresent<unsigned int>(kRawDirectory + 50656);
    if (!pattern || *pattern < 1 || *pattern > std::size(kPatterns))
        return Vyk::FailFmt<std::nullopt>("{}::{} : Unexpected CR2 bayer phase tag value: {}",
                                          "VYKExifPrivateTagGenerator_CR2::GetBayerPhase", __LINE__,
                                          pattern.value_or(0));
    Colours colours = kPatterns[*pattern - 1];
    const Vyk::Point2D_T<int> origin = GetCr2SensorOrigin(body_);
    // An odd origin starts the image in the cell's second column or row, so the halves change
    // places. With the origin {150, 51} only the rows do, and {0, 1, 1, 2} becomes {1, 2, 0, 1}.
    if (origin.x % 2 != 0) colours = {colours[1], colours[0], colours[3], colours[2]};
    if (origin.y % 2 != 0) colours = {colours[2], colours[3], colours[0], colours[1]};
    return BayerGridFromCfaBytes(colours);
}

bool VYKExifLoader_CR2::ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                                      const std::vector<VYKPropertyID>*, BodyType)
{
    // Clears the precision of a file loaded before, as the ways out below may leave it unset.
    facts_.reset();
    const auto strips = Vyk::ReadTagValues<std::uint32_t>(exif, kRawDirectory + TagNumber::kStripOffsets);
    // Without a strip to read the precision stays unknown, which is no reason to refuse the rest
    // of the metadata.
    if (strips.empty() || !stream.Seek(strips.front(), VYKStream::kFromStart)) return true;
    try
    {
        facts_ = ReadJpegPrecision(stream);
    }
    catch (const std::ios_base::failure&)
    {
        Vyk::LogWarningFmt("{}: the raw data is missing.", VYK_FUNCTION);
    }
    return true;
}
