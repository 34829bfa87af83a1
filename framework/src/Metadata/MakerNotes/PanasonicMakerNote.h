/*
 * Declares the codec for Panasonic's maker note, the processor that derives the common tags from
 * it, and the readers of the raw file's own directory. The codec works on the note while it is
 * decoded; the processor afterwards reads the source and writes to the destination. Raw tags can
 * be read once with ReadPanasonicRawTags and handed to the processor.
 */
#pragma once

#include <Vyk/Metadata/MakerNotes/PanasonicRawTags.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"

class VYKMakerNoteCodec_Panasonic : public VYKMakerNoteCodec_Movable
{
public:
    using VYKMakerNoteCodec_Movable::VYKMakerNoteCodec_Movable;

    std::optional<std::string> GetSerialNumber() const override;

protected:
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t> note) const override;
    bool PostDecode(const Testable* cancel) override;

private:
    // Returns false only if a tag can't be added; a damaged dump just ends the parsing early.
    bool ParseDataDump();
};

class VYKExifProcessor_Panasonic : public VYKExifProcessor_Common
{
public:
    /// Without the raw tags, those of the source are taken.
    VYKExifProcessor_Panasonic(BodyType body, const VYKExif& source, VYKExif& destination,
                               const std::optional<PanasonicRawTags>& rawTags);

protected:
    bool VykCommonTags_Other() override;
    bool VykCommonTags_LensInfos() override;
    bool VykCommonTags_Focus() override;
    bool VykCommonTags_WhiteBalanceScales() override;
    bool VykCommonTags_WhiteBalanceMode() override;
    bool VykCommonTags_Other_BlackLevels();
    bool VykCommonTags_Other_CropMargins();
    bool VykCommonTags_Other_NoiseReduction();
    bool VykCommonTags_Other_Sharpen();

    // Fixed at construction, so the steps for speed, white balance, black levels and margins share
    // one set of values.
    const PanasonicRawTags rawTags_;

private:
    std::string ReadLensId() const;
    std::optional<unsigned int> ReadIso() const;
    bool SetMultiExposure();
    std::optional<LensInfo> FindLensInfoByName(const std::string& name) const;
};

/// What the directory of a raw file records.
PanasonicRawTags ReadPanasonicRawTags(const VYKExif& exif);

/// How the sensor data of a raw file is packed.
std::optional<std::uint16_t> GetPanasonicRawFormat(const VYKExif& exif);
bool IsPanasonicUncompressedRaw(const VYKExif& exif, BodyType body);
