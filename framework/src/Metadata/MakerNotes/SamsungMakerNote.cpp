#include "Metadata/MakerNotes/SamsungMakerNote.h"

#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Metadata/MakerNotes/MakerNote.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Metadata/MakerNotes/PentaxMakerNote.h"
#include "Metadata/MakerNotes/SamsungLenses.h"

std::optional<MakerNoteHeader> VYKMakerNoteCodec_Samsung::FindHeader(std::span<const std::uint8_t> note) const
{
    // Some bodies were built by Pentax.
    const std::optional<MakerNoteHeader> pentax = FindPentaxHeader(note);
    return pentax && pentax->size == 0 ? MakerNoteHeader{.origin = 0} : pentax;
}

std::optional<std::string> VYKMakerNoteCodec_Samsung::GetSerialNumber() const
{
    return exif_.GetTagValueIfPresent<std::string>(Vyk::kMakerNoteDirectory + 40962);
}

bool VYKExifProcessor_Samsung::VykCommonTags_LensInfos()
{
    const LensTableRow* lens = FindSamsungLens(body_, source_);
    if (!lens)
    {
        std::optional<LensInfo> info = ReadLensSpecification();
        if (info && std::ranges::any_of(*info, &Vyk::Rational_T<unsigned int>::IsZero)) info.reset();
        return SetLensTags({.name = ReadLensModel(), .info = info});
    }
    return SetLensTags({std::to_string(lens->id), lens->name, lens->GetLensInfo()});
}

bool VYKExifProcessor_Samsung::VykCommonTags_WhiteBalanceScales()
{
    // Of red, two greens and blue.
    std::array<float, 4> levels{};
    std::array<float, 4> blackLevels{};
    return !source_.GetTagValueAs(Vyk::kMakerNoteDirectory + 40993, levels) ||
           !source_.GetTagValueAs(Vyk::kMakerNoteDirectory + 41000, blackLevels) ||
           SetWhiteBalanceScales(levels[0] - blackLevels[0], levels[1] - blackLevels[1],
                                 levels[3] - blackLevels[3]);
}
