/*
 * Puts Leica support on top of the Panasonic classes, so that only the steps that differ are
 * overridden. The codec finds, decodes and saves the note, and the processor replaces several of
 * the steps that fill the common tags.
 */
#pragma once

#include "Metadata/MakerNotes/PanasonicMakerNote.h"

#include <string>

/// The f-number as people write it, with two digits.
Vyk::Rational_T<unsigned int> ApexToRoundedFNumber(const Vyk::Rational_T<unsigned int>& apex);

/// Each line of cameras counts offsets from somewhere else.
class VYKMakerNoteCodec_Leica : public VYKMakerNoteCodec_Panasonic
{
public:
    using VYKMakerNoteCodec_Panasonic::VYKMakerNoteCodec_Panasonic;

    // The tag of the embedded JPEG is removed from the exif that is passed in, not from exif_.
    bool PrepareForJPEGSave(VYKExif& exif) const override;
    const TagName* GetInterpretationTable(const void*, std::size_t) const override;

protected:
    // A header may come back without an origin: the signature was found, but the table did not
    // show where offsets count from.
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t> note) const override;
    std::span<const int> GetDirectories() const override;
    // May succeed without a buffer for a LeicaM, which DecodeInternal has to accept; change the
    // two together.
    bool PrepareMakernoteBinaryBlockBuffer(const Testable* cancel) override;
    bool DecodeInternal(unsigned int* result, const Testable* cancel) override;
    bool PostDecode(const Testable* cancel) override;

private:
    // Writes its findings to exif_.
    bool DescribeLensFromExif();
};

class VYKExifProcessor_Leica : public VYKExifProcessor_Panasonic
{
public:
    using VYKExifProcessor_Panasonic::VYKExifProcessor_Panasonic;

protected:
    bool VykCommonTags_Other() override;
    bool VykCommonTags_LensInfos() override;
    bool VykCommonTags_WhiteBalanceScales() override;
    bool VykCommonTags_WhiteBalanceMode() override;

private:
    bool IsOneOf(std::initializer_list<BodyType> bodies) const;
    std::optional<MakerNoteLens> ReadCodedLens(std::string& id) const;
    std::optional<MakerNoteLens> FindNamedLens() const;
    std::optional<LensInfo> ReadLensFromExif() const;
    std::optional<int> ReadSharpening() const;
    bool SetPublicAperture();
    bool SetDistances();
    bool SetSizeAndDate();
    bool SetFocalLength();
    bool SetRawTags();
};
