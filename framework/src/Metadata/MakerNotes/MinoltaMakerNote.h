/*
 * Fits Minolta into the shared classes: the codec describes the layout of the maker note to its
 * movable base, and the processor overrides the steps that fill the common tags.
 */
#pragma once

#include "Metadata/MakerNotes/AMountProcessor.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"

/// A plain directory.
class VYKMakerNoteCodec_Minolta : public VYKMakerNoteCodec_Movable
{
public:
    using VYKMakerNoteCodec_Movable::VYKMakerNoteCodec_Movable;

protected:
    // Accepts whatever bytes there are; whether a table follows is for the base class to check.
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t>) const override
    {
        return MakerNoteHeader();
    }
    std::span<const Preview> GetPreviews() const override;
};

class VYKExifProcessor_Minolta : public VYKExifProcessor_AMount
{
public:
    using VYKExifProcessor_AMount::VYKExifProcessor_AMount;

protected:
    bool VykCommonTags_Other() override;
    bool VykCommonTags_LensInfos() override;
    bool VykCommonTags_Focus() override;
    bool VykCommonTags_WhiteBalanceScales() override;
    bool VykCommonTags_WhiteBalanceMode() override;
};
