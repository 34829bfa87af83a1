#pragma once

#include "Metadata/MakerNotes/AMountProcessor.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"

/// The plain value of a byte in an enciphered tag of the maker note.
std::uint8_t DecipherSonyByte(std::uint8_t byte);

class VYKMakerNoteCodec_Sony : public VYKMakerNoteCodec_Movable
{
public:
    using VYKMakerNoteCodec_Movable::VYKMakerNoteCodec_Movable;

    bool PrepareForJPEGSave(VYKExif& exif) const override;
    bool PrepareForTIFFSave(VYKExif& exif) const override { return PrepareForJPEGSave(exif); }

protected:
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t> note) const override;
    std::span<const int> GetDirectories() const override;
    std::span<const Preview> GetPreviews() const override;
    std::uint32_t GetTrailingSize() const override;

    /// Deciphers the tags that describe the lens and the white balance.
    bool UpdateExifTags() override;

private:
    bool ExposeNoiseReduction();
};

class VYKExifProcessor_Sony : public VYKExifProcessor_AMount
{
public:
    using VYKExifProcessor_AMount::VYKExifProcessor_AMount;

protected:
    bool VykCommonTags_Other() override;
    bool VykCommonTags_LensInfos() override;
    bool VykCommonTags_Focus() override;
    bool VykCommonTags_WhiteBalanceScales() override;
    bool VykCommonTags_WhiteBalanceMode() override;

    /// The number of a lens with an E-mount; 0 when the maker note does not tell.
    virtual std::uint16_t GetLensType2Id() const;

private:
    std::optional<RggbLevels> ReadRawLevels(int tag) const;
    std::optional<RggbLevels> ReadBlackLevels() const;
    bool SetPictureSettings();
    bool SetCropMargins();
    bool SetMultiExposure();

    std::optional<LensInfo> ReadLensRanges() const;
    void TakeEMountLens(std::uint32_t& type, MakerNoteLens& lens) const;
};
