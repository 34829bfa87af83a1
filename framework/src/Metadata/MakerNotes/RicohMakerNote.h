/*
 * Declares the codec and the processor for Ricoh maker notes, which share the header detection of
 * Pentax but have a subdirectory with a text header of its own.
 */
#pragma once

#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/PentaxMakerNote.h"

class VYKMakerNoteCodec_Ricoh : public VYKMakerNoteCodec_Movable
{
public:
    using VYKMakerNoteCodec_Movable::VYKMakerNoteCodec_Movable;

protected:
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t> note) const override
    {
        return FindPentaxHeader(note);
    }
    std::span<const int> GetDirectories() const override;
    // The terminating zero counts too: 19 characters + 1 = 20 bytes to skip.
    std::uint32_t GetSubdirectoryHeaderSize() const override { return sizeof("[Ricoh Camera Info]"); }
};

/// The raw files are DNG files, which tell their levels themselves.
class VYKExifProcessor_Ricoh : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

protected:
    bool VykCommonTags_Other() override;
    bool VykCommonTags_WhiteBalanceMode() override;
};
