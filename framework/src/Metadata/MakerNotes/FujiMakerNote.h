/*
 * Declares how Fuji maker notes are recognised and named, and how the common tags are filled from
 * Fuji files. The codec supplies the tag names and the header, while the processor overrides steps
 * of the common processor and splits the larger ones into private readers and setters.
 */
#pragma once

#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"

/// Counts offsets from the start of the maker note.
class VYKMakerNoteCodec_Fuji : public VYKMakerNoteCodec_Movable
{
public:
    using VYKMakerNoteCodec_Movable::VYKMakerNoteCodec_Movable;

    const TagName* GetInterpretationTable(const void*, std::size_t) const override;

protected:
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t> note) const override;
};

/// Also reads what the raw files record beside their maker note.
class VYKExifProcessor_Fuji : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

    std::optional<ColorRenderingType> GetNativeCameraRendering() const override;

protected:
    bool VykCommonTags_Other() override;
    bool VykCommonTags_LensInfos() override;
    bool VykCommonTags_Focus() override;
    bool VykCommonTags_WhiteBalanceScales() override;
    bool VykCommonTags_WhiteBalanceMode() override;

private:
    std::optional<int> ReadCode(int tag) const;
    std::optional<LensInfo> ReadLensRanges() const;
    std::optional<int> ReadDynamicRange() const;
    bool SetPictureTags();
    bool SetBlackLevels();
    // Called by SetBlackLevels when the source has an X-Trans layout tag, so it may treat a
    // missing pattern as a failure.
    bool SetXtransBlackLevels();
    bool SetCropMargins();
};
