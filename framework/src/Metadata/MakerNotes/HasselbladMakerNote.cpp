/*
 * Derives focusing distance, black levels, crop margins and white balance for Hasselblad files.
 * The distance comes from coded bytes of the lens data and is attempted for three bodies only. Raw
 * files that aren't DNG are still read through the DNG property interface for their crop and black
 * levels. Steps are chained, so the first failure ends the method and leaves later tags unwritten.
 */
#include "Metadata/MakerNotes/HasselbladMakerNote.h"

#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Metadata/DNG/DngBlackLevels.h>
#include <Vyk/Metadata/DNG/DngGeometry.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/PrivateTags.h>

#include "Foundation/Log/FileLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"

#include <cmath>

namespace
{

/// Codes for the settings of the lens.
struct HasselbladLensData
{
    std::uint8_t minFocal;
    std::uint8_t maxFocal;
    std::uint8_t focus;

    /// In millimetres.
    static float GetFocalLength(std::uint8_t code)
    {
        // Codes grow by a constant factor and the result is rounded to whole millimetres: code 55
        // gives about 44.7, hence 45.
        return std::floor(std::pow(1.0295F, code) * 9.04F + 0.5F);
    }
};

std::optional<HasselbladLensData> ReadLensData(const VYKExif& exif)
{
    constexpr std::size_t kSize = 8;
    const std::vector<signed char> bytes = exif.GetRawTagValue(Tags::Hasselblad::kLensData);
    // The size is tested first, so that no byte is read beyond the end. Byte 6, the focus code,
    // isn't tested, because 0 is a usable value there.
    const bool isValid = bytes.size() >= kSize && bytes[1] && bytes[2] && bytes[3] && bytes[7];
    if (isValid)
        return HasselbladLensData{static_cast<std::uint8_t>(bytes[2]), static_cast<std::uint8_t>(bytes[3]),
                                  static_cast<std::uint8_t>(bytes[6])};
    return Vyk::FailFmt<std::nullopt>("{}: the lens data ({} bytes) are invalid.",
                                      "VYKExifProcessor_Hasselblad", bytes.size());
}

unsigned int CalculateFocusValueInCm(BodyType body, const HasselbladLensData& lens)
{
    constexpr unsigned int kFirstBodyScale = 512;
    // Whole-number division, so a code of 4 gives 128 cm; a code of 0 gives 0 instead of dividing
    // by zero.
    if (body == HasselbladX1D) return lens.focus == 0 ? 0 : kFirstBodyScale / lens.focus;
    const float focalLength = (HasselbladLensData::GetFocalLength(lens.minFocal) +
                               HasselbladLensData::GetFocalLength(lens.maxFocal)) *
                              0.5F;
    // The distance shrinks by 11 percent with each step of the code. At a mean focal length of 45
    // mm, code 0 gives 214 cm and code 10 gives 67 cm.
    return static_cast<unsigned int>(focalLength * 100 / 21 * std::pow(0.89F, lens.focus) + 0.5F);
}

}  // namespace

bool VYKExifProcessor_Hasselblad::VykCommonTags_Focus()
{
    if (body_ != HasselbladX1D && body_ != HasselbladX1DMk2 && body_ != HasselbladX2D100c) return true;
    const std::optional<HasselbladLensData> lens = ReadLensData(source_);
    // For these bodies missing or invalid lens data fail the step; other bodies never get this
    // far.
    return lens && SetDistanceTags(destination_, CalculateFocusValueInCm(body_, *lens));
}

bool VYKExifProcessor_Hasselblad::VykCommonTags_Other()
{
    constexpr unsigned int kNoSharpening = 0;
    const bool isRawFile = VYKExif_IsRaw(source_) && !Vyk::IsDngImage(Vyk::DngPropertyID(source_));
    return (!isRawFile || SetRawTags()) && SetTag(Tags::kVykSharpening, kNoSharpening);
}

bool VYKExifProcessor_Hasselblad::SetRawTags()
{
    constexpr int kBlackLevelOfMk2 = 1028;
    const Vyk::DngPropertyID dng(source_);
    Vyk::Rect crop;
    // A file without a crop is fine, but a crop that can't be stored is a failure.
    if (Vyk::GetDNGCrop(dng, crop) && !SetDngCropMarginsToPrivateTag(crop, source_, destination_))
        return false;
    // One body gets a fixed level whatever the file records; for the others, a missing level fails
    // the method.
    const std::optional<BlackLevels> levels =
        body_ == HasselbladX1DMk2 ? std::optional(BlackLevels(kBlackLevelOfMk2)) : Vyk::GetDNGBlackLevel(dng);
    return levels && levels->SaveToPrivateTag(destination_);
}

bool VYKExifProcessor_Hasselblad::VykCommonTags_WhiteBalanceMode()
{
    static constexpr CodeRow kModes[] = {{1, 0}, {2, 1}, {3, 3}, {4, 4}, {5, 5}, {6, 7}, {10, 2}, {11, 6}};
    const auto code = source_.GetTagValueIfPresent<unsigned int>(Tags::Hasselblad::kWhiteBalance);
    if (!code)
        return Vyk::NoteFmt("{}: failed to read WB mode from tag {}.",
                            "VYKExifProcessor_Hasselblad::VykCommonTags_WhiteBalanceMode",
                            Tags::Hasselblad::kWhiteBalance.ToString());
    // A code outside the table leaves the mode unset and still counts as success.
    const std::optional<int> mode = FindMeaning(kModes, static_cast<int>(*code));
    return !mode || SetTag(Tags::kVykWhiteBalanceMode, static_cast<unsigned int>(*mode));
}

bool VYKExifProcessor_Hasselblad::VykCommonTags_WhiteBalanceScales()
{
    const Vyk::Value neutral = source_.GetTagValue(Vyk::kAsShotNeutralID);
    return !neutral.IsValid() || SetTag(Tags::kVykWhiteBalanceScales, neutral);
}
