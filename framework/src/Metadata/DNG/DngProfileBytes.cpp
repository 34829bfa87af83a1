#include "Metadata/DNG/DngProfileBytes.h"

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Tiff/TiffDumper.h>
#include <Vyk/Platform/DngCameraProfile.h>

#include "Platform/Dng/DngProfileTags.h"

#include <cmath>
#include <cstring>

namespace Vyk
{

namespace
{

/// The tags of a profile. Empty values make none.
class TagCollector
{
public:
    template <class T>
    void Set(std::uint16_t tag, std::uint16_t type, const std::vector<T>& values)
    {
        if (values.empty()) return;
        std::vector<signed char> bytes(values.size() * sizeof(T));
        std::memcpy(bytes.data(), values.data(), bytes.size());
        exif_.SetRawTagValue(kMainDirectory + tag, type, bytes);
    }
    void Set(std::uint16_t tag, const std::string& text)
    {
        if (!text.empty())
            Set(tag, kPropertyTypeAscii, std::vector<char>(text.c_str(), text.c_str() + text.size() + 1));
    }
    void Set(std::uint16_t tag, std::uint32_t number)
    {
        Set(tag, kPropertyTypeLong, std::vector<std::uint32_t>{number});
    }
    void SetReals(std::uint16_t tag, const std::vector<double>& numbers)
    {
        constexpr std::int32_t kDenominator = 1000000;
        std::vector<std::int32_t> rationals;
        for (const double number : numbers)
        {
            rationals.push_back(static_cast<std::int32_t>(std::lround(number * kDenominator)));
            rationals.push_back(kDenominator);
        }
        Set(tag, kPropertyTypeSRational, rationals);
    }
    void Set(std::uint16_t tag, const dng_matrix& matrix)
    {
        std::vector<double> numbers;
        for (std::size_t row = 0; row < matrix.Rows(); ++row)
            numbers.insert(numbers.end(), matrix[row], matrix[row] + matrix.Cols());
        SetReals(tag, numbers);
    }
    void Set(std::uint16_t dimensionsTag, std::uint16_t dataTag, const dng_hue_sat_map& map)
    {
        if (!map.IsValid()) return;
        Set(dimensionsTag, kPropertyTypeLong,
            std::vector<std::uint32_t>{map.HueDivisions(), map.SatDivisions(), map.ValDivisions()});
        Set(dataTag, kPropertyTypeFloat, map.GetDeltas());
    }

    /// The structure of a TIFF file with another number at its start.
    std::string Write()
    {
        VYKMutableStreamBuffer stream;
        TiffDumper dumper(exif_, stream, nullptr, true);
        std::uint64_t link = 4;
        dumper.DumpHeader();
        dumper.DumpIFD(kMainDirectory, 0, link, true);
        std::string bytes(static_cast<const char*>(stream.GetBuffer()), stream.GetSize());
        bytes[2] = static_cast<char>(kProfileMagic);
        bytes[3] = static_cast<char>(kProfileMagic >> 8);
        return bytes;
    }

private:
    VYKExifLocal exif_;
};

std::vector<float> GetCoordinates(const dng_tone_curve& curve)
{
    std::vector<float> coordinates;
    for (const dng_point_real64& point : curve.fCoord)
        coordinates.insert(coordinates.end(), {static_cast<float>(point.h), static_cast<float>(point.v)});
    return coordinates;
}

}  // namespace

std::string GetDcpBytes(const dng_camera_profile& profile)
{
    TagCollector tags;
    for (std::size_t i = 0; i < profile.illuminants.size(); ++i)
    {
        const dng_camera_profile::Illuminant& illuminant = profile.illuminants[i];
        const dng_illuminant_tags& names = kIlluminantTags[i];
        if (illuminant.colorMatrix.IsEmpty()) continue;
        tags.Set(names.lightSource, kPropertyTypeShort,
                 std::vector<std::uint16_t>{static_cast<std::uint16_t>(illuminant.lightSource)});
        tags.Set(names.colorMatrix, illuminant.colorMatrix);
        tags.Set(names.forwardMatrix, illuminant.forwardMatrix);
        tags.Set(names.reductionMatrix, illuminant.reductionMatrix);
        tags.Set(tcProfileHueSatMapDims, names.hueSatDeltas, illuminant.hueSatDeltas);
    }
    tags.Set(tcUniqueCameraModel, profile.uniqueCameraModelRestriction);
    tags.Set(tcProfileCalibrationSignature, profile.calibrationSignature);
    tags.Set(tcProfileName, profile.name);
    tags.Set(tcProfileCopyright, profile.copyright);
    tags.Set(tcProfileEmbedPolicy, profile.embedPolicy);
    tags.Set(tcProfileHueSatMapEncoding, profile.hueSatMapEncoding);
    tags.Set(tcProfileLookTableDims, tcProfileLookTableData, profile.lookTable);
    tags.Set(tcProfileLookTableEncoding, profile.lookTableEncoding);
    tags.Set(tcProfileToneCurve, kPropertyTypeFloat, GetCoordinates(profile.toneCurve));
    tags.SetReals(tcBaselineExposureOffset, {profile.baselineExposureOffset});
    tags.Set(tcDefaultBlackRender, profile.defaultBlackRender);
    return tags.Write();
}

}  // namespace Vyk
