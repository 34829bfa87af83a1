/*
 * Fits the movable maker note and the common Exif processor to Sigma cameras. The codec finds the
 * directory and the previews, and the processor fills in the tags that need Sigma's own numbers.
 */
#pragma once

#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"

class VYKMakerNoteCodec_Sigma : public VYKMakerNoteCodec_Movable
{
public:
    using VYKMakerNoteCodec_Movable::VYKMakerNoteCodec_Movable;

    std::optional<std::string> GetSerialNumber() const override;
    bool PrepareForTIFFSave(VYKExif& exif) const override;

protected:
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t> note) const override;
    std::span<const Preview> GetPreviews() const override;
};

class VYKExifProcessor_Sigma : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

protected:
    bool VykCommonTags_Other() override;
    bool VykCommonTags_LensInfos() override;
    bool VykCommonTags_WhiteBalanceMode() override;

private:
    /* Nullopt when the tag is missing or its text does not begin with a number. */
    std::optional<int> GetLensID() const;
};
