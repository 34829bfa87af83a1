#pragma once

#include <Vyk/Metadata/Exif/PropertyId.h>

#include <cstdint>
#include <optional>
#include <vector>

class VYKExif;

namespace Vyk
{

class Value;

/// The tags of DNG files.
enum class DngTag : std::int32_t
{
    ImageWidth = 256,
    ImageLength = 257,
    DNGVersion = 50706,
    UniqueCameraModel = 50708,
    LocalizedCameraModel = 50709,
    BlackLevel = 50714,
    BlackLevelDeltaH = 50715,
    BlackLevelDeltaV = 50716,
    WhiteLevel = 50717,
    DefaultScale = 50718,
    DefaultCropOrigin = 50719,
    DefaultCropSize = 50720,
    ColorMatrix1 = 50721,
    ColorMatrix2 = 50722,
    CameraCalibration1 = 50723,
    CameraCalibration2 = 50724,
    AnalogBalance = 50727,
    AsShotNeutral = 50728,
    BaselineExposure = 50730,
    BaselineNoise = 50731,
    BaselineSharpness = 50732,
    CameraSerialNumber = 50735,
    ChromaBlurRadius = 50737,
    AntiAliasStrength = 50738,
    DNGPrivateData = 50740,
    CalibrationIlluminant1 = 50778,
    CalibrationIlluminant2 = 50779,
    ActiveArea = 50829,
    CameraCalibrationSignature = 50931,
    ProfileCalibrationSignature = 50932,
    ExtraCameraProfiles = 50933,
    ProfileName = 50936,
    ProfileHueSatMapDims = 50937,
    ProfileHueSatMapData1 = 50938,
    ProfileHueSatMapData2 = 50939,
    ProfileToneCurve = 50940,
    ForwardMatrix1 = 50964,
    ForwardMatrix2 = 50965,
    PreviewApplicationName = 50966,
    ProfileLookTableDims = 50981,
    ProfileLookTableData = 50982,
    OpcodeList1 = 51008,
    OpcodeList2 = 51009,
    OpcodeList3 = 51022,
    NoiseProfile = 51041,
    ProfileHueSatMapEncoding = 51107,
    ProfileLookTableEncoding = 51108,
    DefaultBlackRender = 51110,
    RawToPreviewGain = 51112,
};

constexpr int ToTagID(DngTag tag) { return static_cast<int>(tag); }

/// Whether DNG defines the last tag of the path.
VYK_API bool IsDngTag(const VYKPropertyID& path);

/// Finds the tags of a DNG file, also where a writer has put them into another directory than it should. The
/// store must outlive this object and stay as it is.
class VYK_API DngPropertyID
{
public:
    explicit DngPropertyID(const VYKExif& exif);

    static constexpr VYKPropertyID FromIFD0(DngTag tag) { return kMainDirectory + ToTagID(tag); }
    static constexpr VYKPropertyID FromSubIFD0(DngTag tag) { return {0, 330, 0, ToTagID(tag)}; }

    /// The path of a tag; empty when the file lacks the image that the tag belongs to.
    VYKPropertyID Get(DngTag tag) const;

    // Of an absent tag, nothing.

    bool HasTag(DngTag tag) const;
    Value GetTagValue(DngTag tag) const;
    std::vector<signed char> GetRawTagValue(DngTag tag) const;
    std::uint32_t GetTagValuesCount(DngTag tag) const;

    /// Whether the main image is one that a program has enhanced.
    bool IsUsedEnhancedIFD() const;

    const VYKExif& GetExif() const { return *exif_; }

    /// The directory of the main image.
    const std::optional<VYKPropertyID>& GetRawIFD() const { return rawIfd_; }

private:
    const VYKExif* exif_;
    std::optional<VYKPropertyID> rawIfd_;
    std::optional<VYKPropertyID> previewIfd_;
};

inline constexpr VYKPropertyID kDNGPrivateDataID = DngPropertyID::FromIFD0(DngTag::DNGPrivateData);
inline constexpr VYKPropertyID kAsShotNeutralID = DngPropertyID::FromIFD0(DngTag::AsShotNeutral);
inline constexpr VYKPropertyID kProfileNameID = DngPropertyID::FromIFD0(DngTag::ProfileName);

/// Where ARW files keep their raw data's description.
inline constexpr VYKPropertyID kMRIDataID = kDNGPrivateDataID + 29264;

}  // namespace Vyk
