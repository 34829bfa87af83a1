#pragma once

#include "Metadata/MakerNotes/DjiParameters.h"
#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"

#include <memory>

/// Older drones write a directory, newer ones records of their own, which stay as they are.
class VYKMakerNoteCodec_DJI : public VYKMakerNoteCodec_Movable
{
public:
    VYKMakerNoteCodec_DJI(BodyType body, VYKExif& exif);
    VYKMakerNoteCodec_DJI(std::shared_ptr<const DJIParserParameters> parameters, VYKExif& exif);

    bool MustBeReencoded() const override;
    bool PrepareForTIFFSave(VYKExif& exif) const override;
    const TagName* GetInterpretationTable(const void*, std::size_t) const override;

protected:
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t> note) const override;
    bool ReadAndCheckHeader() override;
    bool Parse() override;

private:
    std::shared_ptr<const DJIParserParameters> parameters_;  ///< null for an unknown drone
};

/// Describes the lens, which the drones don't, and corrects what they record wrongly.
class VYKExifProcessor_DJI : public VYKExifProcessor_Common
{
public:
    VYKExifProcessor_DJI(BodyType body, const VYKExif& source, VYKExif& destination);
    VYKExifProcessor_DJI(std::shared_ptr<const DJIParserParameters> parameters, const VYKExif& source,
                         VYKExif& destination);

protected:
    bool VykCommonTags_LensInfos() override;
    bool VykCommonTags_Focus() override;
    bool VykCommonTags_Other() override;

private:
    bool SetExtraLensTags();
    bool CorrectExposureProgram();
    bool SetSharpening();
    bool SetCropMargins();

    std::shared_ptr<const DJIParserParameters> parameters_;
};
