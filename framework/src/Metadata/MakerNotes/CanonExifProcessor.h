#pragma once

#include <Vyk/Metadata/Exif/BlackLevels.h>

#include "Metadata/MakerNotes/ExifProcessorCommon.h"

#include <array>
#include <string>

enum class WBMode : std::int32_t;

class VYKExifProcessor_Canon : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

    std::optional<VYKColorManagementProfileID> GetColorspace() const override;

protected:
    bool VykCommonTags_Other() override;
    bool VykCommonTags_LensInfos() override;
    bool VykCommonTags_Focus() override;
    bool VykCommonTags_WhiteBalanceScales() override;
    bool VykCommonTags_WhiteBalanceMode() override;

private:
    struct NamedLens;

    /// Red, first green, second green and blue.
    using Levels = std::array<std::uint16_t, 4>;

    // The lens.
    std::optional<LensInfo> ReadFocalRange() const;
    std::uint16_t GetLensId() const;
    NamedLens ReadLensName() const;
    std::optional<LensInfo> FindApertures(const LensInfo& range, std::uint16_t id) const;
    std::uint16_t ReadDistance() const;

    // White balance and black levels.
    std::optional<std::uint16_t> ReadWhiteBalanceCode() const;
    std::optional<Levels> ReadWhiteBalanceLevels(std::uint16_t code) const;
    bool SetScalesOf1Ds(std::uint16_t code, WBMode mode);
    /// Whether another program has stretched the mosaic to 16 bits. The black level of the camera then no
    /// longer holds, but that of the DNG file.
    bool HasStretchedSamples() const;
    std::optional<BlackLevels> GetHardcodedBlackLevels() const;
    std::optional<BlackLevels> GetBlackLevelsFromExif() const;

    // Settings of the picture.
    std::optional<int> ReadNoiseReduction() const;
    std::optional<int> ReadSharpening() const;
    bool SetMultiExposure();
    bool SetCropMargins();
    bool UpdateG9Orientation();
};
