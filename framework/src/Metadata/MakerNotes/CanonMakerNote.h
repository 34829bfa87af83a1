#pragma once

#include "Metadata/MakerNotes/MakerNoteCodecCommon.h"

/// A plain directory. New files get it made anew from its tags: some of them are not true there, and raw
/// files may not have it in one piece.
class VYKMakerNoteCodec_Canon : public VYKMakerNoteCodec_Common
{
public:
    using VYKMakerNoteCodec_Common::VYKMakerNoteCodec_Common;

    bool CanEncode() const override { return true; }
    bool IsStrictTiff() const override { return true; }

    /// Raw files of this kind add tags from elsewhere.
    bool MustBeReencoded() const override;
    bool PrepareForJPEGSave(VYKExif& exif) const override;
    bool PrepareForTIFFSave(VYKExif& exif) const override;
    std::optional<std::string> GetSerialNumber() const override;
    std::optional<Vyk::Metadata::DateTime::TimeZoneOffset> GetTimezone() const override;
    std::optional<Vyk::Metadata::ExposureProgram> GetExposureProgram() const override;
    const TagName* GetInterpretationTable(const void*, std::size_t) const override;

protected:
    bool PrepareMakernoteBinaryBlockBuffer(const Testable* cancel) override;
    bool EstimateAdjustmentOffset() override;
    bool PostDecode(const Testable* cancel) override;
    bool UpdateExifTags() override;

private:
    std::optional<std::int64_t> FindAdjustment() const;
    bool PrepareForSave(VYKExif& exif) const;
    bool AddArrayElements(const VYKPropertyItem& array);
    bool UpdateFocalLength();
    bool UpdateIso();
    bool UpdateExposure();
    bool SetTag(const VYKPropertyID& tag, const Vyk::Value& value);
};
