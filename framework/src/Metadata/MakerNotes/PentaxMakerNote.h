#pragma once

#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"

/// The header of maker notes that are built like those of Pentax. Without a known one, the maker note begins
/// with its directory.
std::optional<MakerNoteHeader> FindPentaxHeader(std::span<const std::uint8_t> note);

class VYKMakerNoteCodec_Pentax : public VYKMakerNoteCodec_Movable
{
public:
    using VYKMakerNoteCodec_Movable::VYKMakerNoteCodec_Movable;

    std::optional<std::string> GetSerialNumber() const override;
    const TagName* GetInterpretationTable(const void*, std::size_t) const override;

protected:
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t> note) const override
    {
        return FindPentaxHeader(note);
    }
    std::span<const Preview> GetPreviews() const override;
    bool UpdateExifTags() override;
};

class VYKExifProcessor_Pentax : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

protected:
    bool VykCommonTags_LensInfos() override;
    bool VykCommonTags_WhiteBalanceScales() override;
};
