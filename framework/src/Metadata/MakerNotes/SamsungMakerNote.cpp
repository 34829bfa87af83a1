/*
 * Reads the maker notes of Samsung cameras, some of which carry a Pentax header. The codec chooses
 * header and previews from the bytes that FindPentaxHeader sees, while the processor chooses the
 * Pentax way by the body. For other bodies the overrides supply lens, white balance, ISO,
 * sharpness and black levels. White and black levels share ReadCipheredLevels, which takes the key
 * off before they are used.
 */
#include "Metadata/MakerNotes/SamsungMakerNote.h"

#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Metadata/MakerNotes/MakerNote.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/WhiteBalanceMode.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/MakerNotes/PentaxMakerNote.h"
#include "Metadata/MakerNotes/SamsungLenses.h"

#include <algorithm>
#include <functional>

namespace
{

constexpr int kWhiteLevels = 40993;
constexpr int kBlackLevels = 41000;

}  // namespace

// A Pentax header of size 0 is replaced by one with origin 0. One with a real size passes
// unchanged, and a note without any stays nullopt.
std::optional<MakerNoteHeader> VYKMakerNoteCodec_Samsung::FindHeader(std::span<const std::uint8_t> note) const
{
    // Some bodies were built by Pentax.
    const std::optional<MakerNoteHeader> pentax = FindPentaxHeader(note);
    return pentax && pentax->size == 0 ? MakerNoteHeader{.origin = 0} : pentax;
}

// Examines the note again, so bufferStart_ and bufferSize_ must be set by then. The array is
// static because the returned span only refers to it.
std::span<const VYKMakerNoteCodec_Movable::Preview> VYKMakerNoteCodec_Samsung::GetPreviews() const
{
    static constexpr Preview kOfPentax[] = {{Tags::Pentax::kPreviewOffset, Tags::Pentax::kPreviewSize}};
    const std::optional<MakerNoteHeader> pentax = FindPentaxHeader({bufferStart_, bufferSize_});
    return pentax && pentax->size > 0 ? kOfPentax : std::span<const Preview>();
}

std::optional<std::string> VYKMakerNoteCodec_Samsung::GetSerialNumber() const
{
    return exif_.GetTagValueIfPresent<std::string>(Tags::Samsung::kSerialNumber);
}

// The GX20 is handed whole to a temporary Pentax processor with the same source and destination,
// so the overrides below take no part in it.
bool VYKExifProcessor_Samsung::ProcessTags()
{
    return body_ == SamsungGX20 ? VYKExifProcessor_Pentax(body_, source_, destination_).ProcessTags()
                                : VYKExifProcessor_Common::ProcessTags();
}

bool VYKExifProcessor_Samsung::VykCommonTags_LensInfos()
{
    const LensTableRow* lens = FindSamsungLens(body_, source_);
    if (!lens)
    {
        // Without a row in the table the Exif tags have to do. A single zero among the numbers
        // drops the whole specification, but the name is still set.
        std::optional<LensInfo> info = ReadLensSpecification();
        if (info && std::ranges::any_of(*info, &Vyk::Rational_T<unsigned int>::IsZero)) info.reset();
        return SetLensTags({.name = ReadLensText(Tags::kLensModel), .info = info});
    }
    return SetLensTags({std::to_string(lens->id), lens->name, lens->GetLensInfo()});
}

/// The numbers of a key were added to them.
std::optional<RggbLevels> VYKExifProcessor_Samsung::ReadCipheredLevels(int tag) const
{
    // The site counts 32-bit numbers, so site 2 starts at byte 8.
    const auto read = [&](int number, std::size_t site) {
        return ReadNumberInTag<std::uint32_t>(source_, Vyk::kMakerNoteDirectory + number,
                                              site * sizeof(std::uint32_t));
    };
    constexpr int kKey = 40992;
    RggbLevels levels{};
    for (std::size_t site = 0; site < levels.size(); ++site)
    {
        const auto ciphered = read(tag, site);
        // The subtraction is unsigned: 5000 with the key 3000 gives 2000, but 3000 with the key
        // 5000 wraps to 4294965296 and is refused below. A missing key counts as 0, and one bad
        // site discards all four.
        const std::uint32_t level = ciphered.value_or(0) - read(kKey, site).value_or(0);
        if (!ciphered || level > UINT16_MAX) return std::nullopt;
        levels[site] = static_cast<int>(level);
    }
    return levels;
}

bool VYKExifProcessor_Samsung::VykCommonTags_WhiteBalanceScales()
{
    std::optional<RggbLevels> levels = ReadCipheredLevels(kWhiteLevels);
    // Missing black levels count as 0, so the white levels then pass unchanged; otherwise 2000
    // over a black of 128 becomes 1872.
    const RggbLevels black = ReadCipheredLevels(kBlackLevels).value_or(RggbLevels());
    if (levels) std::ranges::transform(*levels, black, levels->begin(), std::minus());
    return SetWhiteBalanceScales(levels);
}

/// The first cameras name "other" as the light source of an automatic balance, which would pass for a custom
/// one.
bool VYKExifProcessor_Samsung::VykCommonTags_WhiteBalanceMode()
{
    // A missing tag does not equal 0, so it counts as not automatic and nothing is written.
    const bool isAutomatic = source_.GetTagValueIfPresent<int>(Tags::kWhiteBalance) == 0;
    return !isAutomatic || SetWhiteBalanceMode(WBMode::Auto);
}

bool VYKExifProcessor_Samsung::VykCommonTags_Other()
{
    return SetIsoUnlessInExif(source_.GetTagValueIfPresent<unsigned int>(Tags::Samsung::kIso)) &&
           SetSharpening(ReadSharpening()) && SetBlackLevels(ReadCipheredLevels(kBlackLevels));
}

/// Later cameras leave the settings of the picture empty, or pack them in a way that is not known.
std::optional<int> VYKExifProcessor_Samsung::ReadSharpening() const
{
    constexpr int kNormal = 4;
    if (body_ != SamsungNX10 && body_ != SamsungNX100 && body_ != SamsungNX11) return std::nullopt;
    const auto settings = ReadWords(Tags::Samsung::kPictureWizard);  // style, colour, saturation, sharpness
    if (settings.size() < 4 || settings[3] > 2 * kNormal) return std::nullopt;
    // The recorded 0 to 8 becomes -4 to 4, so 6 gives 2.
    return settings[3] - kNormal;
}
