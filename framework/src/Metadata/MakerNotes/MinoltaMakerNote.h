#pragma once

#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"

/// A plain directory.
class VYKMakerNoteCodec_Minolta : public VYKMakerNoteCodec_Movable
{
public:
    using VYKMakerNoteCodec_Movable::VYKMakerNoteCodec_Movable;

protected:
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t>) const override
    {
        return MakerNoteHeader();
    }
    std::span<const Preview> GetPreviews() const override;
};

class VYKExifProcessor_Minolta : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

protected:
    bool VykCommonTags_Other() override;
    bool VykCommonTags_Focus() override;
    bool VykCommonTags_WhiteBalanceScales() override;
    bool VykCommonTags_WhiteBalanceMode() override;
};
