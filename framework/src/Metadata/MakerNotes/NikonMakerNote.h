#pragma once

#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"

/// Most bodies write a TIFF structure of its own, the oldest ones a plain directory.
class VYKMakerNoteCodec_Nikon : public VYKMakerNoteCodec_Movable
{
public:
    using VYKMakerNoteCodec_Movable::VYKMakerNoteCodec_Movable;

    void SetFilters(const std::vector<VYKPropertyID>& filters) override;
    std::optional<std::string> GetSerialNumber() const override;
    std::optional<Vyk::Metadata::DateTime::TimeZoneOffset> GetTimezone() const override;

protected:
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t> note) const override;
    std::span<const Preview> GetPreviews() const override;
    std::span<const int> GetDirectories() const override;

    /// Decrypts the description of the lens.
    bool UpdateExifTags() override;
};

class VYKExifProcessor_Nikon : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

protected:
    bool VykCommonTags_Other() override;
    bool VykCommonTags_LensInfos() override;
    bool VykCommonTags_Focus() override;
    bool VykCommonTags_WhiteBalanceScales() override;
    bool VykCommonTags_WhiteBalanceMode() override;
    bool VykCommonTags_Other_Sharpen();

private:
    std::optional<RggbLevels> ReadColorBalance() const;
    std::optional<RggbLevels> ReadCompactColorBalance() const;
    std::optional<RggbLevels> ReadBlackLevels() const;
    std::optional<unsigned int> ReadIso() const;
    bool SetMultiExposure();
};

namespace Vyk::MountNikonZ
{

bool IsBodyWith(BodyType body);

/// The number of a lens with this mount, from the lens data of the maker note.
std::optional<std::uint16_t> GetLensId(const std::vector<signed char>& lensData);

}  // namespace Vyk::MountNikonZ
