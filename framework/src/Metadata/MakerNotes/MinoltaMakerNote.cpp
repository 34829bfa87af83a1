#include "Metadata/MakerNotes/MinoltaMakerNote.h"

#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/WhiteBalanceMode.h>

#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/MakerNotes/MinoltaWhiteBalance.h"

namespace
{

constexpr VYKPropertyID kSettingsOf7D = Vyk::kMakerNoteDirectory + 4;
constexpr VYKPropertyID kSettingsOf5D = Vyk::kMakerNoteDirectory + 276;

/// The settings are big-endian in every file.
std::optional<int> ReadSetting(const VYKExif& exif, const VYKPropertyID& settings, std::size_t index)
{
    return ReadNumberInTag<std::uint16_t>(exif, settings, index * sizeof(std::uint16_t), false);
}

}  // namespace

std::span<const VYKMakerNoteCodec_Movable::Preview> VYKMakerNoteCodec_Minolta::GetPreviews() const
{
    static constexpr Preview kPreviews[] = {{Vyk::kMakerNoteDirectory + 136, Vyk::kMakerNoteDirectory + 137}};
    return kPreviews;
}

bool VYKExifProcessor_Minolta::VykCommonTags_WhiteBalanceScales()
{
    const auto scales = ReadMinoltaScales(source_, body_);
    return !scales || SetTag(kWhiteBalanceScalesTag, ToValueArray(*scales));
}

bool VYKExifProcessor_Minolta::VykCommonTags_WhiteBalanceMode()
{
    using enum WBMode;
    static constexpr NamedCodeRow<WBMode> kModesOf7D[] = {{0, Auto},         {1, Daylight}, {2, Shade},
                                                          {3, Cloudy},       {4, Tungsten}, {5, Fluo},
                                                          {256, ManualTemp}, {512, Custom}};
    return SetWhiteBalanceMode(body_ == MinoltaDynax7D
                                   ? FindMeaning(kModesOf7D, ReadSetting(source_, kSettingsOf7D, 4))
                                   : ReadMinoltaWhiteBalanceMode(source_));
}

bool VYKExifProcessor_Minolta::VykCommonTags_Other()
{
    constexpr int kNormal = 10;
    const std::optional<int> sharpness = body_ == MinoltaDynax7D ? ReadSetting(source_, kSettingsOf7D, 38)
                                         : body_ == Minolta5D    ? ReadSetting(source_, kSettingsOf5D, 48)
                                                                 : std::nullopt;
    return !sharpness || *sharpness > 2 * kNormal || SetSharpening(*sharpness - kNormal);
}
