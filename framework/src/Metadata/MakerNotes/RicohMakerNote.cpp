/*
 * Maps Ricoh's codes for white balance and noise reduction to the common values and passes the
 * sharpness on as it is. The codec names the one tag that leads to a further directory.
 */
#include "Metadata/MakerNotes/RicohMakerNote.h"

#include <Vyk/Metadata/Query/WhiteBalanceMode.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"

using Vyk::kMakerNoteDirectory;

std::span<const int> VYKMakerNoteCodec_Ricoh::GetDirectories() const
{
    static constexpr int kDirectories[] = {8193};
    return kDirectories;
}

bool VYKExifProcessor_Ricoh::VykCommonTags_WhiteBalanceMode()
{
    using enum WBMode;
    // Codes 4 and 5 both mean tungsten, so the code can't be recovered from the mode.
    static constexpr NamedCodeRow<WBMode> kModes[] = {
        {0, Auto},     {1, MultiAuto},    {2, Daylight},     {3, Cloudy},        {4, Tungsten},
        {5, Tungsten}, {6, DaylightFluo}, {7, DayWhiteFluo}, {8, CoolWhiteFluo}, {9, WarmWhiteFluo},
        {10, Custom},  {11, ManualTemp},  {12, Shade}};
    // Older cameras keep the sharpness there, with another type.
    return source_.GetTagType(Tags::Ricoh::kWhiteBalance) != kPropertyTypeShort ||
           SetWhiteBalanceMode(
               FindMeaning(kModes, source_.GetTagValueIfPresent<int>(Tags::Ricoh::kWhiteBalance)));
}

bool VYKExifProcessor_Ricoh::VykCommonTags_Other()
{
    using enum NoiseReduction;
    static constexpr NamedCodeRow<NoiseReduction> kStrengths[] = {
        {0, Off}, {1, Low}, {2, Standard}, {3, High}};
    // Adding the number to the maker note's directory gives the full path of a tag.
    const auto read = [&](int tag) { return source_.GetTagValueIfPresent<int>(kMakerNoteDirectory + tag); };
    return SetNoiseReduction(FindMeaning(kStrengths, read(4111))) && SetSharpening(read(4116));
}
