#pragma once

#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"

/// A plain directory. Most other cameras of the brand write records instead, which stay as they are.
class VYKMakerNoteCodec_Kodak : public VYKMakerNoteCodec_Movable
{
public:
    using VYKMakerNoteCodec_Movable::VYKMakerNoteCodec_Movable;

    const TagName* GetInterpretationTable(const void*, std::size_t) const override;

protected:
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t> note) const override;
    std::span<const int> GetDirectories() const override;
};

class VYKExifProcessor_Kodak : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;
};
