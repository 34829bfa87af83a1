/*
 * Fits the movable maker note and the common Exif processor to Samsung cameras. The codec tells
 * its base where the directory and the previews are; the processor replaces single steps of the
 * common tags, or the whole run for a body that is handled as a Pentax.
 */
#pragma once

#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"

/// A plain directory, whose offsets count from its start.
class VYKMakerNoteCodec_Samsung : public VYKMakerNoteCodec_Movable
{
public:
    using VYKMakerNoteCodec_Movable::VYKMakerNoteCodec_Movable;

    std::optional<std::string> GetSerialNumber() const override;

protected:
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t> note) const override;
    std::span<const Preview> GetPreviews() const override;
};

class VYKExifProcessor_Samsung : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

    bool ProcessTags() override;

protected:
    bool VykCommonTags_Other() override;
    bool VykCommonTags_LensInfos() override;
    bool VykCommonTags_WhiteBalanceScales() override;
    bool VykCommonTags_WhiteBalanceMode() override;

private:
    // Nullopt unless all four levels are present and fit into 16 bits without the key.
    std::optional<RggbLevels> ReadCipheredLevels(int tag) const;
    // From -4 to 4, with 0 as normal.
    std::optional<int> ReadSharpening() const;
};
