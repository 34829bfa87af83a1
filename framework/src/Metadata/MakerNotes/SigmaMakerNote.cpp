/*
 * Recognises Sigma maker notes by their signature and turns their tags into common ones. Where a
 * tag has had several numbers, the candidates are listed or tried in turn. The lens number may be
 * stored as a number or as text; GetLensID settles which, and VykCommonTags_LensInfos looks it up,
 * falling back on the Exif specification when no row matches.
 */
#include "Metadata/MakerNotes/SigmaMakerNote.h"

#include <Vyk/Foundation/Values/Value.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/LensTables.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/MakerNotes/WhiteBalanceNames.h"

#include <charconv>
#include <cmath>
#include <string_view>

using Vyk::kMakerNoteDirectory;

// The header takes ten bytes with either signature, although both are shorter than that.
std::optional<MakerNoteHeader> VYKMakerNoteCodec_Sigma::FindHeader(std::span<const std::uint8_t> note) const
{
    const std::string_view bytes(reinterpret_cast<const char*>(note.data()), note.size());
    const bool isSigma = bytes.starts_with("SIGMA") || bytes.starts_with("FOVEON");
    return isSigma ? std::optional(MakerNoteHeader{10}) : std::nullopt;
}

std::span<const VYKMakerNoteCodec_Movable::Preview> VYKMakerNoteCodec_Sigma::GetPreviews() const
{
    // Their numbers changed with the years.
    static constexpr Preview kPreviews[] = {{Tags::Sigma::kPreviewOffset, Tags::Sigma::kPreviewSize},
                                            {Tags::Sigma::kPreviewOffset2, Tags::Sigma::kPreviewSize2}};
    return kPreviews;
}

std::optional<std::string> VYKMakerNoteCodec_Sigma::GetSerialNumber() const
{
    return exif_.GetTagValueIfPresent<std::string>(Tags::Sigma::kSerialNumber);
}

bool VYKMakerNoteCodec_Sigma::PrepareForTIFFSave(VYKExif& exif) const
{
    // Must look for the maker note before the base class works on the tags; without a maker note
    // the private data stays.
    if (exif.HasTag(kMakerNoteDirectory)) exif.RemoveTag(Tags::kDngPrivateData);
    return VYKMakerNoteCodec_Movable::PrepareForTIFFSave(exif);
}

std::optional<int> VYKExifProcessor_Sigma::GetLensID() const
{
    const Vyk::Value value = source_.GetTagValue(Tags::Sigma::kLensType);
    if (!value.IsValid()) return std::nullopt;
    if (value.Type() != Vyk::ValueType::String) return value.AsInt();
    std::string_view text = value.AsCStr();
    // For blank text the search gives npos, which the minimum turns into the size, so that the
    // view becomes empty instead of being cut beyond its end.
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
    // Reading stops at the first character that does not fit, so text behind the number is
    // ignored. Empty text gives nullopt.
    const auto read = [text](int base) -> std::optional<int> {
        int id = 0;
        const bool isRead =
            std::from_chars(text.data(), text.data() + text.size(), id, base).ec == std::errc();
        return isRead ? std::optional(id) : std::nullopt;
    };
    // Cameras write "583" for the lens 0x583. A number that is no lens so may be a decimal one.
    const std::optional<int> id = read(16);
    // "583" is read as 1411 first and kept only if the table has that lens; otherwise it is taken
    // as the decimal 583.
    if (id && !FindLenses(GetSigmaLenses(), static_cast<std::uint32_t>(*id)).empty()) return id;
    if (const std::optional<int> decimal = read(10)) return decimal;
    Vyk::LogInfoFmt("{}::{} LensType = {} cannot be converted to integer",
                    "VYKExifProcessor_Sigma::GetLensID", __LINE__, value.AsCStr());
    return std::nullopt;
}

bool VYKExifProcessor_Sigma::VykCommonTags_LensInfos()
{
    const std::optional<int> id = GetLensID();
    const auto rows =
        id ? FindLenses(GetSigmaLenses(), static_cast<std::uint32_t>(*id)) : std::span<const LensTableRow>();
    // When several rows share the number, the first one gives the specification.
    return SetLensTags({.info = rows.empty() ? ReadLensSpecification() : rows.front().GetLensInfo()});
}

bool VYKExifProcessor_Sigma::VykCommonTags_WhiteBalanceMode()
{
    // Its number changed with the years.
    for (const int tag : {7, 88, 136})
        if (const auto mode =
                FindWhiteBalanceModeByName(std::string(ViewTagBytes(source_, kMakerNoteDirectory + tag))))
            return SetWhiteBalanceMode(mode);
    // A name that is not known in one tag leads on to the next; finding none is no failure.
    return true;
}

bool VYKExifProcessor_Sigma::VykCommonTags_Other()
{
    constexpr float kTenths = 10;
    constexpr float kStrongest = 2;
    // Only a signed rational is taken as sharpness; a tag of another type is treated as missing.
    const auto sharpness = source_.GetTagType(Tags::Sigma::kSharpness) == kPropertyTypeSRational
                               ? source_.GetTagValueIfPresent<float>(Tags::Sigma::kSharpness)
                               : std::nullopt;
    // Values from -2 to 2 become -20 to 20, so 0.5 gives 5. Anything beyond is left out without
    // failing the step.
    const bool isKnown = sharpness && std::abs(*sharpness) <= kStrongest;
    return SetIsoUnlessInExif(std::nullopt) &&
           (!isKnown || SetSharpening(static_cast<int>(std::lround(*sharpness * kTenths))));
}
