#pragma once

#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"

/// Counts offsets from the start of the maker note.
class VYKMakerNoteCodec_Apple : public VYKMakerNoteCodec_Movable
{
public:
    using VYKMakerNoteCodec_Movable::VYKMakerNoteCodec_Movable;

    const TagName* GetInterpretationTable(const void*, std::size_t) const override;

protected:
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t> note) const override;
};

/// The older phones tell nothing that standard EXIF lacks.
class VYKExifProcessor_Apple : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

    bool ProcessTags() override;

protected:
    bool VykCommonTags_LensInfos() override;
    bool VykCommonTags_WhiteBalanceMode() override;
};
