#pragma once

#include <Vyk/Metadata/Exif/PhotoValues.h>
#include <Vyk/Metadata/MakerNotes/ExifProcessor.h>

#include <array>
#include <optional>
#include <string>
#include <vector>

class MultiExposureData;
enum class WBMode : std::int32_t;

/// Of the sites of a mosaic: red, the green beside it, the other green, blue.
using RggbLevels = std::array<int, 4>;

/// How much the camera was asked to smooth, on the scale that all brands share.
enum class NoiseReduction
{
    Off = 0,
    Low = 1,
    Standard = 2,
    High = 3,
};

enum class UseTableToRoundAperture
{
    Yes = 0,  ///< to the nearest standard f-number
    No = 1,
};

/// The lens with a teleconverter behind it. The maximum aperture, as an APEX value, is what the camera
/// reports.
LensInfo UpdateLensInfoForTC(float factor, const LensInfo& lensInfo, UseTableToRoundAperture useTable,
                             std::optional<float> maxAperture);

/// The lens of an image, as far as a maker note tells.
struct MakerNoteLens
{
    std::string id = {};  ///< calibrations are found by it
    std::string name = {};
    std::optional<LensInfo> info = std::nullopt;
};

/// Fixes the order of the work; the processors of the brands fill the steps.
class VYKExifProcessor_Common : public VYKExifProcessor
{
public:
    /// Reads the decoded maker note of the source; the destination, which may be the same, gets the tags.
    VYKExifProcessor_Common(BodyType body, const VYKExif& source, VYKExif& destination);

    std::optional<VYKColorManagementProfileID> GetColorspace() const override { return std::nullopt; }
    std::optional<ColorRenderingType> GetNativeCameraRendering() const override { return std::nullopt; }
    bool ProcessTags() override;

protected:
    /// The factor of the teleconverter that the recorded values suggest; 1 for none.
    virtual float GetTCMultiplier(const LensInfo& lensInfo, float focalLength, float apexMaxAperture) const;
    virtual bool VykCommonTags_Other() { return true; }
    virtual bool VykCommonTags_LensInfos() { return true; }
    virtual bool VykCommonTags_Focus() { return true; }
    virtual bool VykCommonTags_WhiteBalanceScales() { return true; }
    virtual bool VykCommonTags_WhiteBalanceMode() { return true; }

    /// Writes a private tag, or logs that it failed.
    bool SetTag(const VYKPropertyID& tag, const Vyk::Value& value);
    bool SetLensTags(const MakerNoteLens& lens);

    /// Whether a camera can have multiplied the colours so. Some programs spoil what it recorded.
    static bool IsWhiteBalance(float red, float green, float blue);

    /// From what the camera multiplies the colours by; nothing when it cannot be true.
    bool SetWhiteBalanceScales(float red, float green, float blue);

    /// The same from the inverse.
    bool SetWhiteBalanceScales(const std::array<Vyk::Rational_T<unsigned int>, 3>& scales);

    // These write nothing for a value that the maker note does not tell.

    bool SetWhiteBalanceMode(std::optional<WBMode> mode);
    bool SetWhiteBalanceScales(const std::optional<RggbLevels>& levels);
    bool SetNoiseReduction(std::optional<NoiseReduction> strength);
    bool SetSharpening(std::optional<int> setting);

    /// In the precision of the mosaic. A DNG file keeps its own, since its samples may have been converted.
    bool SetBlackLevels(const std::optional<RggbLevels>& levels);

    /// From the photograph's place in the mosaic of a camera's own raw file; nothing unless it fits.
    bool SetCrop(std::int64_t left, std::int64_t top, std::int64_t width, std::int64_t height);

    /// For an image whose usual EXIF tag is missing or too narrow for the speed.
    bool SetIsoUnlessInExif(std::optional<unsigned int> iso);

    /// The four numbers of a tag.
    std::optional<RggbLevels> ReadLevels(const VYKPropertyID& tag) const;

    /// The numbers of 16 bits in a tag, also in one without a type.
    std::vector<std::uint16_t> ReadWords(const VYKPropertyID& tag) const;

    /// Bits of a sample of the mosaic; empty for other images.
    std::optional<int> GetPrecision() const;

    /// The lens as standard EXIF describes it.
    std::optional<LensInfo> ReadLensSpecification() const;

    /// The name of the lens; empty for a text that only says that it is unknown.
    std::string ReadLensText(const VYKPropertyID& tag) const;

    /// Corrects the lens, and focal length and aperture of the destination, for a teleconverter.
    bool UpdateLensStuffForTC(LensInfo& lensInfo) const;
    bool TrimLensNameAndId();

    /// Records what the default crop of a DNG file cuts off. Other images have none.
    bool SetDNGCropMargins();
    bool SetVYKPrivateTag_MultiExposure(const MultiExposureData& data);

    const VYKExif& source_;
    VYKExif& destination_;
    const BodyType body_;
    const bool littleEndian_;
};
