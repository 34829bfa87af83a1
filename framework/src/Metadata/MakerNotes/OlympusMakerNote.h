/*
 * Splits the work on Olympus's maker note in two. The codec overrides the hooks through which its
 * movable base handles the header, directories and previews and decodes the note, and the
 * processor overrides the steps that set the common tags. The private helpers serve the processor
 * alone.
 */
#pragma once

#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"

/// Newer cameras count offsets from the start of the maker note, which keeps most tags in directories of its
/// own.
class VYKMakerNoteCodec_Olympus : public VYKMakerNoteCodec_Movable
{
public:
    using VYKMakerNoteCodec_Movable::VYKMakerNoteCodec_Movable;

    std::optional<std::string> GetSerialNumber() const override;

protected:
    bool DecodeInternal(unsigned int* result, const Testable* cancel) override;
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t> note) const override;
    // A span doesn't own its rows, so the override has to return a table that outlives the call,
    // such as a static one.
    std::span<const Preview> GetPreviews() const override;
    std::span<const int> GetDirectories() const override;
};

class VYKExifProcessor_Olympus : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

protected:
    bool VykCommonTags_Other() override;
    bool VykCommonTags_LensInfos() override;
    bool VykCommonTags_Focus() override;
    bool VykCommonTags_WhiteBalanceScales() override;
    bool VykCommonTags_WhiteBalanceMode() override;

private:
    bool SetPictureSettings();
    bool SetMultiExposure();
    bool SetCropMargins();
    std::optional<LensInfo> GetLensInfo(const std::string& name) const;
    std::optional<LensInfo> ReadLensRanges() const;
};
