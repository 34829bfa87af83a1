/*
 * Runs the steps that turn a decoded maker note into private tags, and supplies the tools that the
 * brands' processors use in them. Values are read from source_ and written to destination_, and
 * ProcessTags sets the order: white balance, lens, focus, then the rest. In most setters a value
 * that is absent or implausible counts as success and leaves the tag alone, while false means that
 * a write or a needed reading failed. The teleconverter functions first estimate a factor from the
 * recorded values, then scale the lens and pull the recorded values into its new range.
 */
#include "Metadata/MakerNotes/ExifProcessorCommon.h"

#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/DNG/DngGeometry.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/BlackLevels.h>
#include <Vyk/Metadata/Exif/TypedValues.h>
#include <Vyk/Metadata/MakerNotes/LensAperture.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/PrivateTags.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/LensTexts.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/MakerNotes/MultiExposureData.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <cmath>

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

// A free function, because UpdateLensStuffForTC is const and cannot call the member SetTag. It can
// still write through the reference to the destination.
bool SetRational(VYKExif& exif, const VYKPropertyID& path, const Rational& value)
{
    if (exif.SetTagValue(path, Vyk::Value(value))) return true;
    return Vyk::FailFmt("{}: failed to set tag {}.", "VYKExifProcessor_Common::UpdateLensStuffForTC",
                        path.ToString());
}

/// Whether people round the f-number that comes out: 11.2 and 3.92 are called 11 and 4.
bool NeedsTable(const LensInfo& lensInfo, float factor)
{
    // With different f-numbers at the two ends the table is not used for either.
    if (lensInfo[2] != lensInfo[3]) return false;
    // Comparing floats for equality works here because GetTCMultiplier picks the factor from a
    // list that holds these same literals.
    return (factor == 2.0f && lensInfo[2] == Rational(56, 10)) ||
           (factor == 1.4f && lensInfo[2] == Rational(28, 10));
}

// Tells DNG files from a camera's own raw files; SetBlackLevels and SetCrop leave the former
// alone.
bool IsDng(const VYKExif& exif)
{
    const RawType type = GetRawFormatType(exif);
    return type == kRawDNGBayer || type == kRawDNGXtrans || type == kLinearDNG;
}

}  // namespace

// Scales all four numbers, since a converter lengthens the focal length and raises the f-number by
// the same factor. A lens of 300 mm and f/4 with a factor of 1.4 becomes 420 mm and f/5.6.
LensInfo UpdateLensInfoForTC(float factor, const LensInfo& lensInfo, UseTableToRoundAperture useTable,
                             std::optional<float> maxAperture)
{
    constexpr unsigned int kSmallestDenominator = 10;
    LensInfo converted;
    for (std::size_t i = 0; i < lensInfo.size(); ++i)
    {
        const bool isFocalLength = i < 2;
        const float value = lensInfo[i].ToFloat() * factor;
        // Focal lengths are rounded to whole millimetres. The denominator is at least 10, because
        // 4/1 times 1.4 is 5.6, which a denominator of 1 could not hold.
        converted[i] = Rational(isFocalLength ? std::floor(value + 0.5f) : value,
                                std::max(lensInfo[i].denominator, kSmallestDenominator));
        if (!isFocalLength && useTable == UseTableToRoundAperture::Yes)
            converted[i] = Vyk::GetCorrectedApertureForTC(converted[i]);
    }
    // The reported aperture is an APEX value and has to become an f-number before it can be
    // compared with the lens.
    return maxAperture ? Vyk::ApplyMaxApertureToLensInfo(converted, APEX2Aperture(*maxAperture)) : converted;
}

// The byte order is settled once here and serves ReadWords later. Where none was recorded, the
// note counts as little-endian.
VYKExifProcessor_Common::VYKExifProcessor_Common(BodyType body, const VYKExif& source, VYKExif& destination)
    : source_(source),
      destination_(destination),
      body_(body),
      littleEndian_(source.GetTagValueIfPresent<unsigned short>(Tags::kParsedMakerNoteByteOrder)
                        .value_or(kTiffLittleEndian) == kTiffLittleEndian)
{
}

// A failed step is logged and makes the result false, but the later steps still run, so one
// missing tag does not cost the others.
bool VYKExifProcessor_Common::ProcessTags()
{
    bool isComplete = true;
    const auto check = [&](bool isDone, const char* step) {
        // Mostly the camera did not record them.
        if (!isDone) Vyk::LogInfoFmt("{}: failed to {} tags.", "VYKExifProcessor_Common::ProcessTags", step);
        isComplete = isComplete && isDone;
    };
    check(VykCommonTags_WhiteBalanceMode(), "process white balance mode");
    // Scales are sought only for a raw image or one that has a maker note directory.
    if (GetRawFormatType(source_) != RawType{} || source_.HasTag(Vyk::kMakerNoteDirectory))
        check(VykCommonTags_WhiteBalanceScales(), "process white balance scales");
    check(VykCommonTags_LensInfos(), "process lensinfo-related");
    // Has to follow the lens step: when source and destination are the same object, it reads back
    // the texts that were just written.
    check(TrimLensNameAndId(), "trim lens");
    check(VykCommonTags_Focus(), "process focus-related");
    check(VykCommonTags_Other(), "process the rest of the");
    return isComplete;
}

// For a lens that does not zoom, the recorded focal length over the lens's own gives the factor:
// 420 / 300 = 1.4. Otherwise a constant f-number can serve: f/5.6 reported for an f/2.8 zoom gives
// 2. If neither applies, the factor stays 1.
float VYKExifProcessor_Common::GetTCMultiplier(const LensInfo& lensInfo, float focalLength,
                                               float apexMaxAperture) const
{
    static constexpr float kConverters[] = {1.25f, 1.4f, 1.5f, 1.7f, 2.0f, 3.0f};
    constexpr float kSmallestFactor = 1.05f;
    float factor = 1;
    if (!lensInfo[0].IsZero() && lensInfo[0] == lensInfo[1] && focalLength > 0)
        factor = focalLength / lensInfo[0].ToFloat();
    else if (!lensInfo[2].IsZero() && lensInfo[2] == lensInfo[3] && apexMaxAperture > 0)
        factor = APEX2Aperture(apexMaxAperture) / lensInfo[2].ToFloat();
    // Small deviations are taken for rounding and returned as they are, so the result may also lie
    // below 1. Anything larger snaps to the nearest known converter: 1.9 becomes 2.
    if (factor <= kSmallestFactor) return factor;
    return *std::ranges::min_element(kConverters, {}, [&](float known) { return std::abs(known - factor); });
}

bool VYKExifProcessor_Common::UpdateLensStuffForTC(LensInfo& lensInfo) const
{
    constexpr float kSmallestConverter = 1.25f;
    Rational focalLength = source_.GetTagValueIfPresent<Rational>(Tags::kFocalLength).value_or(Rational());
    const auto recordedAperture = source_.GetTagValueIfPresent<Rational>(Tags::kMaxApertureValue);
    const float apexMaxAperture = recordedAperture ? recordedAperture->ToFloat() : -1.0f;
    const float factor = GetTCMultiplier(lensInfo, focalLength.ToFloat(), apexMaxAperture);
    // A factor of exactly 1.25 also ends here without a change, so with the list in
    // GetTCMultiplier the smallest factor that is applied is 1.4.
    if (factor <= kSmallestConverter) return true;

    const auto useTable =
        NeedsTable(lensInfo, factor) ? UseTableToRoundAperture::Yes : UseTableToRoundAperture::No;
    // The camera's maximum aperture is left out here, because it is fitted to the converted lens
    // below.
    lensInfo = UpdateLensInfoForTC(factor, lensInfo, useTable, std::nullopt);
    if (focalLength.denominator != 0)
    {
        // Pulls the focal length into the converted range. A 70-200 mm zoom with a factor of 2
        // becomes 140-400 mm, so a recorded 100 mm turns into 140 mm.
        if (focalLength < lensInfo[0]) focalLength = lensInfo[0];
        if (lensInfo[1] < focalLength) focalLength = lensInfo[1];
        if (!SetRational(destination_, Tags::kFocalLength, focalLength)) return false;
    }
    // Covers the -1 that stands for a missing tag. The lens and focal length are already corrected
    // by then.
    if (apexMaxAperture <= 0) return true;
    const float shortEnd = Aperture2APEX(lensInfo[2].ToFloat());
    const float longEnd = Aperture2APEX(lensInfo[3].ToFloat());
    // Limits the value to the range of the converted lens. Both ends are APEX values, which grow
    // with the f-number, so the end with the smaller f-number is the lower limit.
    const float aperture = shortEnd > apexMaxAperture ? shortEnd : std::min(longEnd, apexMaxAperture);
    return SetRational(destination_, Tags::kMaxApertureValue, Rational(aperture, 100));
}

bool VYKExifProcessor_Common::SetTag(const VYKPropertyID& tag, const Vyk::Value& value)
{
    if (destination_.SetTagValue(tag, value)) return true;
    return Vyk::FailFmt("{}: failed to set tag {}.", "VYKExifProcessor", tag.ToString());
}

// Empty parts are skipped. The first write that fails stops the rest.
bool VYKExifProcessor_Common::SetLensTags(const MakerNoteLens& lens)
{
    return (lens.id.empty() || SetTag(Tags::kVykLensId, lens.id)) &&
           (lens.name.empty() || SetTag(Tags::kVykLensName, lens.name)) &&
           (!lens.info || SetTag(Tags::kVykLensInfo, ToValueArray(*lens.info)));
}

bool VYKExifProcessor_Common::IsWhiteBalance(float red, float green, float blue)
{
    constexpr float kLargestGain = 16;  // of filters for infrared light, with room to spare
    // Green is tested first, as it is the divisor. A zero, negative or undefined ratio fails the
    // comparisons, so such values are refused too.
    return green > 0 && std::ranges::all_of(std::array{red / green, blue / green}, [](float gain) {
               return gain >= 1 / kLargestGain && gain <= kLargestGain;
           });
}

bool VYKExifProcessor_Common::SetWhiteBalanceScales(float red, float green, float blue)
{
    constexpr unsigned int kDenominator = 1000000;
    // Implausible values count as success, since the tag is then left unwritten on purpose.
    if (!IsWhiteBalance(red, green, blue)) return true;
    // Stores the inverse of the gains, relative to green: gains of 2, 1 and 1.6 become 0.5, 1 and
    // 0.625.
    return SetWhiteBalanceScales(std::array{Rational(green / red, kDenominator), Rational(1.0f, kDenominator),
                                            Rational(green / blue, kDenominator)});
}

bool VYKExifProcessor_Common::SetWhiteBalanceScales(const std::array<Rational, 3>& scales)
{
    const auto& [red, green, blue] = scales;
    // The scales are inverted again so that the same test applies. A scale of zero becomes
    // infinite and is refused.
    return !IsWhiteBalance(1 / red.ToFloat(), 1 / green.ToFloat(), 1 / blue.ToFloat()) ||
           SetTag(Tags::kVykWhiteBalanceScales, ToValueArray(scales));
}

bool VYKExifProcessor_Common::SetWhiteBalanceMode(std::optional<WBMode> mode)
{
    return !mode || SetTag(Tags::kVykWhiteBalanceMode, static_cast<unsigned int>(*mode));
}

bool VYKExifProcessor_Common::SetWhiteBalanceScales(const std::optional<RggbLevels>& levels)
{
    if (!levels) return true;
    const auto level = [&](std::size_t site) { return static_cast<float>((*levels)[site]); };
    // The two greens are averaged: 2000, 1000, 1010 and 1500 give a green of 1005.
    return SetWhiteBalanceScales(level(0), (level(1) + level(2)) / 2, level(3));
}

bool VYKExifProcessor_Common::SetNoiseReduction(std::optional<NoiseReduction> strength)
{
    return !strength || SetTag(Tags::kVykNoiseReduction, static_cast<int>(*strength));
}

bool VYKExifProcessor_Common::SetSharpening(std::optional<int> setting)
{
    return !setting || SetTag(Tags::kVykSharpening, *setting);
}

bool VYKExifProcessor_Common::SetBlackLevels(const std::optional<RggbLevels>& levels)
{
    if (!levels || IsDng(source_)) return true;
    // Unlike an implausible white balance, a level outside 0 to INT16_MAX is reported as a
    // failure.
    if (std::ranges::min(*levels) < 0 || std::ranges::max(*levels) > INT16_MAX)
        return Vyk::FailFmt("{}: the levels are out of range.", "VYKExifProcessor_Common::SetBlackLevels");
    const auto& [red, green1, green2, blue] = *levels;
    // BlackLevels takes blue before the second green, which differs from the order of RggbLevels.
    return BlackLevels(red, green1, blue, green2).SaveToPrivateTag(destination_);
}

bool VYKExifProcessor_Common::SetCrop(std::int64_t left, std::int64_t top, std::int64_t width,
                                      std::int64_t height)
{
    if (GetRawFormatType(source_) == kRGB || IsDng(source_) || width <= 0 || height <= 0) return true;
    const std::int64_t columns = source_.GetTagValueIfPresent<int>(Tags::kVykImageWidth).value_or(0);
    const std::int64_t rows = source_.GetTagValueIfPresent<int>(Tags::kVykImageHeight).value_or(0);
    // The order is top, left, bottom, right. A photograph of 6000 x 4000 at left 12 and top 8 in a
    // mosaic of 6024 x 4016 gives 8, 12, 8, 12. An unknown mosaic size counts as 0, which makes a
    // margin negative, so nothing is written.
    const std::array margins{top, left, rows - top - height, columns - left - width};
    if (std::ranges::min(margins) < 0) return true;
    Vyk::ValueArray values;
    for (const std::int64_t margin : margins)
        values.Append(static_cast<int>(margin));
    return SetTag(Tags::kVykCropMargins, values);
}

bool VYKExifProcessor_Common::SetIsoUnlessInExif(std::optional<unsigned int> iso)
{
    constexpr unsigned int kIsoBeyondExif = 65535;
    const auto usual = ReadNumberInTag<std::uint16_t>(source_, Tags::kIsoSpeedRatings, 0).value_or(0);
    // The EXIF tag has 16 bits, so its largest value may stand for a higher speed and is not
    // relied on.
    if (usual > 0 && usual < kIsoBeyondExif) return true;
    const unsigned int index =
        source_.GetTagValueIfPresent<unsigned int>(Tags::kRecommendedExposureIndex).value_or(0);
    // The standard exposure index goes before the maker note: with 65535 in the usual tag and
    // 102400 in this one, 102400 is written and the argument is ignored.
    const unsigned int speed = index > 0 ? index : iso.value_or(0);
    return speed == 0 || SetTag(Tags::kVykIso, speed);
}

std::optional<RggbLevels> VYKExifProcessor_Common::ReadLevels(const VYKPropertyID& tag) const
{
    RggbLevels levels{};
    // A tag with more or fewer than four numbers is refused rather than read in part.
    const bool isRead = source_.GetTagValuesCount(tag) == levels.size() && source_.GetTagValueAs(tag, levels);
    return isRead ? std::optional(levels) : std::nullopt;
}

std::vector<std::uint16_t> VYKExifProcessor_Common::ReadWords(const VYKPropertyID& tag) const
{
    const VYKPropertyItem* item = FindTagBytes(source_, tag);
    if (!item) return {};
    // An odd last byte is dropped: 7 bytes give 3 words.
    std::vector<std::uint16_t> words(item->size / sizeof(std::uint16_t));
    // An item whose type is wider than a byte is read as little-endian whatever the note's order.
    // The note's own order matters only for single bytes.
    const bool littleEndian = littleEndian_ || VYKPropertyType_GetSize(item->type) > 1;
    for (std::size_t i = 0; i < words.size(); ++i)
        words[i] = ReadWithByteOrder<std::uint16_t>(item->value + i * sizeof(words[0]), littleEndian);
    return words;
}

std::optional<int> VYKExifProcessor_Common::GetPrecision() const
{
    return source_.GetTagValueIfPresent<int>(Tags::kVykPrecision);
}

std::optional<LensInfo> VYKExifProcessor_Common::ReadLensSpecification() const
{
    LensInfo info;
    return source_.GetTagValueAs(Tags::kLensSpecification, info) ? std::optional(info) : std::nullopt;
}

std::string VYKExifProcessor_Common::ReadLensText(const VYKPropertyID& tag) const
{
    // Blanks and line ends go first, so that the test for an unknown lens sees the bare text.
    const std::string name =
        Vyk::Trim(source_.GetTagValueIfPresent<std::string>(tag).value_or(""), " \t\r\n");
    return IsUnknownLens(name) ? std::string() : name;
}

bool VYKExifProcessor_Common::TrimLensNameAndId()
{
    for (const VYKPropertyID& tag : {Tags::kVykLensId, Tags::kVykLensName})
    {
        const std::string text = Vyk::Trim(source_.GetTagValueIfPresent<std::string>(tag).value_or(""), " ");
        // An empty text is not written, so it cannot replace a tag in the destination.
        if (!text.empty() && !destination_.SetTagValue(tag, Vyk::Value(text))) return false;
    }
    return true;
}

bool VYKExifProcessor_Common::SetDNGCropMargins()
{
    constexpr const char* kFunction = "VYKExifProcessor_Common::SetDNGCropMargins";
    // An image that is not raw has no DNG crop, which is no failure. For a raw one, a crop that
    // cannot be read is.
    if (GetRawFormatType(source_) == RawType{}) return true;
    Vyk::Rect crop;
    if (!Vyk::GetDNGCrop(Vyk::DngPropertyID(source_), crop))
        return Vyk::FailFmt("{}: failed to obtain the crop info from metadata.", kFunction);
    if (SetDngCropMarginsToPrivateTag(crop, source_, destination_)) return true;
    return Vyk::FailFmt("{}: failed to set dng crop margins to private tag.", kFunction);
}

bool VYKExifProcessor_Common::SetVYKPrivateTag_MultiExposure(const MultiExposureData& data)
{
    Vyk::ValueArray numbers;
    for (const int number : data.Serialize())
        numbers.Append(Vyk::Value(number));
    if (destination_.SetTagValue(Tags::kVykMultiExposure, Vyk::Value(numbers))) return true;
    return Vyk::FailFmt("{}: failed to set tag {}.",
                        "VYKExifProcessor_Common::SetVYKPrivateTag_MultiExposure",
                        Tags::kVykMultiExposure.ToString());
}
