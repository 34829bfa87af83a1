/*
 * Turns Minolta's settings into the common tags for white balance, lens, focus, sharpening and
 * noise reduction. The settings are arrays of big-endian numbers that are read by index, 16 bits
 * wide for the Dynax 7D and 5D and 32 bits wide for the A2. A body without a setting, a tag that
 * ends too early and an unknown code all become an empty optional, which is handed on to the
 * setters. Where a method checks for a missing tag itself, it returns true, since that is no
 * failure.
 */
#include "Metadata/MakerNotes/MinoltaMakerNote.h"

#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/WhiteBalanceMode.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/MakerNotes/MinoltaWhiteBalance.h"

namespace
{

/// The settings are big-endian in every file.
std::optional<int> ReadSetting(const VYKExif& exif, const VYKPropertyID& settings, std::size_t index)
{
    // Index 48 reads bytes 96 and 97 of the tag.
    return ReadNumberInTag<std::uint16_t>(exif, settings, index * sizeof(std::uint16_t), false);
}

/// Other compact cameras arrange theirs differently.
std::optional<int> ReadSettingOfA2(const VYKExif& exif, BodyType body, std::size_t index)
{
    // The empty answer also tells callers that the body is another one, so they need no check of
    // their own.
    if (body != MinoltaA2) return std::nullopt;
    return ReadNumberInTag<std::int32_t>(exif, Tags::Minolta::kSettingsOfA2, index * sizeof(std::int32_t),
                                         false);
}

std::optional<int> ReadSharpening(const VYKExif& exif, BodyType body)
{
    // The codes run against the scale: 0 is the strongest and 2 the weakest.
    static constexpr NamedCodeRow<int> kStepsOfA2[] = {{0, 1}, {1, 0}, {2, -1}};
    constexpr int kNormal = 10;
    if (body != MinoltaDynax7D && body != Minolta5D)
        return FindMeaning(kStepsOfA2, ReadSettingOfA2(exif, body, 33));
    const std::optional<int> setting = body == Minolta5D
                                           ? ReadSetting(exif, Tags::Minolta::kSettingsOf5D, 48)
                                           : ReadSetting(exif, Tags::Minolta::kSettingsOf7D, 38);
    // The stored number is shifted to avoid a sign: 0 is -10, 10 is 0 and 20 is 10. Anything above
    // 20 is dropped.
    return setting && *setting <= 2 * kNormal ? std::optional(*setting - kNormal) : std::nullopt;
}

/// These cameras have only a switch.
std::optional<NoiseReduction> ReadNoiseReduction(const VYKExif& exif, BodyType body)
{
    static constexpr NamedCodeRow<NoiseReduction> kStates[] = {{0, NoiseReduction::Off},
                                                               {1, NoiseReduction::Standard}};
    if (body == MinoltaDynax7D)
        return FindMeaning(kStates, ReadSetting(exif, Tags::Minolta::kSettingsOf7D, 96));
    return body == Minolta5D ? FindMeaning(kStates, ReadSetting(exif, Tags::Minolta::kSettingsOf5D, 176))
                             : std::nullopt;
}

}  // namespace

std::span<const VYKMakerNoteCodec_Movable::Preview> VYKMakerNoteCodec_Minolta::GetPreviews() const
{
    // Static, because the returned span points to it after the call.
    static constexpr Preview kPreviews[] = {{Tags::Minolta::kPreviewOffset, Tags::Minolta::kPreviewSize}};
    return kPreviews;
}

bool VYKExifProcessor_Minolta::VykCommonTags_WhiteBalanceScales()
{
    const auto scales = ReadMinoltaScales(source_, body_);
    return !scales || SetWhiteBalanceScales(*scales);
}

bool VYKExifProcessor_Minolta::VykCommonTags_WhiteBalanceMode()
{
    using enum WBMode;
    // The tables must not be mixed up: 2 is Shade for the Dynax 7D but Cloudy for the A2.
    static constexpr NamedCodeRow<WBMode> kModesOf7D[] = {{0, Auto},         {1, Daylight}, {2, Shade},
                                                          {3, Cloudy},       {4, Tungsten}, {5, Fluo},
                                                          {256, ManualTemp}, {512, Custom}};
    static constexpr NamedCodeRow<WBMode> kModesOfA2[] = {
        {0, Auto}, {1, Daylight}, {2, Cloudy}, {3, Tungsten}, {4, Flash},
        {5, Fluo}, {6, Shade},    {7, Custom}, {8, Custom},   {9, Custom}};
    constexpr int kModeShift = 24;  // the fine tuning lies below
    // A setting of 0x03000000 gives code 3, Tungsten, whatever the lower 24 bits hold. Once the A2
    // has this setting, an unknown code stays empty and the tag used below is not tried.
    if (const auto setting = ReadSettingOfA2(source_, body_, 3))
        return SetWhiteBalanceMode(FindMeaning(kModesOfA2, *setting >> kModeShift));
    return SetWhiteBalanceMode(
        body_ == MinoltaDynax7D
            ? FindMeaning(kModesOf7D, ReadSetting(source_, Tags::Minolta::kSettingsOf7D, 4))
            : ReadMinoltaWhiteBalanceMode(source_));
}

bool VYKExifProcessor_Minolta::VykCommonTags_LensInfos()
{
    const auto type = source_.GetTagValueIfPresent<std::uint32_t>(Tags::Minolta::kLensType);
    if (!type) return true;
    // The id is the plain number as text, and is set before a matching lens is looked for.
    MakerNoteLens lens{.id = std::to_string(*type)};
    TakeMatchingLens(*type, lens);
    return SetLensTags(lens);
}

bool VYKExifProcessor_Minolta::VykCommonTags_Focus()
{
    constexpr unsigned int kMillimetres = 1000;
    // A setting of 1500 is written as 1500/1000, or 1.5 metres. Bodies without the setting get 0
    // as well and so no tag. Negative numbers are also left out, which keeps the cast to unsigned
    // harmless.
    const int distance = ReadSettingOfA2(source_, body_, 19).value_or(0);  // 0 is infinity
    return distance <= 0 ||
           SetFocusingDistanceTag(destination_, {static_cast<unsigned int>(distance), kMillimetres});
}

bool VYKExifProcessor_Minolta::VykCommonTags_Other()
{
    // Noise reduction is not set when setting the sharpening fails.
    return SetSharpening(ReadSharpening(source_, body_)) &&
           SetNoiseReduction(ReadNoiseReduction(source_, body_));
}
