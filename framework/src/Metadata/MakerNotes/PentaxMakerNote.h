#pragma once

#include <Vyk/Metadata/MakerNotes/LensParams.h>

#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"

#include <functional>

/// The header of maker notes that are built like those of Pentax. Without a known one, the maker note begins
/// with its directory.
std::optional<MakerNoteHeader> FindPentaxHeader(std::span<const std::uint8_t> note);

class VYKMakerNoteCodec_Pentax : public VYKMakerNoteCodec_Movable
{
public:
    using VYKMakerNoteCodec_Movable::VYKMakerNoteCodec_Movable;

    std::optional<std::string> GetSerialNumber() const override;
    const TagName* GetInterpretationTable(const void*, std::size_t) const override;

    /// In the order of their types: the first number of the maker note's tag * 256 + the second.
    static void EnumerateKnownPentaxLensInfos(
        const std::function<void(unsigned int, const Vyk::SLensInfo&)>& visit);

    /// One lens or none.
    static std::vector<std::reference_wrapper<const Vyk::SLensInfo>> GetLensInfos(unsigned int lensType);

protected:
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t> note) const override
    {
        return FindPentaxHeader(note);
    }
    std::span<const Preview> GetPreviews() const override;
    bool UpdateExifTags() override;
};

class VYKExifProcessor_Pentax : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

protected:
    bool VykCommonTags_Other() override;
    bool VykCommonTags_LensInfos() override;
    bool VykCommonTags_WhiteBalanceScales() override;
    bool VykCommonTags_WhiteBalanceMode() override;

private:
    bool SetPictureSettings();
    bool SetMultiExposure();
};
