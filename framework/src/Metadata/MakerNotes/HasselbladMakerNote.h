/*
 * Declares the Hasselblad codec and processor. The codec returns a default header without looking
 * at the bytes, so it turns no note down, and the processor overrides four steps of the common
 * processor, with the work for raw files in a private helper.
 */
#pragma once

#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"

/// A plain directory.
class VYKMakerNoteCodec_Hasselblad : public VYKMakerNoteCodec_Movable
{
public:
    using VYKMakerNoteCodec_Movable::VYKMakerNoteCodec_Movable;

protected:
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t>) const override
    {
        return MakerNoteHeader();
    }
};

/// The lens is what standard EXIF says.
class VYKExifProcessor_Hasselblad : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

protected:
    bool VykCommonTags_Other() override;
    bool VykCommonTags_Focus() override;
    bool VykCommonTags_WhiteBalanceScales() override;
    bool VykCommonTags_WhiteBalanceMode() override;

private:
    bool SetRawTags();
};
