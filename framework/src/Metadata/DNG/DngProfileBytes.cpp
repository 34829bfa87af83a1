#include "Metadata/DNG/DngProfileBytes.h"

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Tiff/TiffDumper.h>
#include <Vyk/Platform/DngCameraProfile.h>

#include "Metadata/DNG/DngTagSetter.h"
#include "Platform/Dng/DngProfileTags.h"

namespace Vyk
{

namespace
{

void SetMatrix(const DngTagSetter& tags, int tag, const dng_matrix& matrix)
{
    std::vector<double> numbers;
    for (std::size_t row = 0; row < matrix.Rows(); ++row)
        numbers.insert(numbers.end(), matrix[row], matrix[row] + matrix.Cols());
    tags.SetReals(tag, kPropertyTypeSRational, numbers);
}

void SetMap(const DngTagSetter& tags, int dimensionsTag, int dataTag, const dng_hue_sat_map& map)
{
    if (!map.IsValid()) return;
    tags.SetLongs(dimensionsTag, {map.HueDivisions(), map.SatDivisions(), map.ValDivisions()});
    tags.Set(dataTag, kPropertyTypeFloat, map.GetDeltas());
}

std::vector<float> GetCoordinates(const dng_tone_curve& curve)
{
    std::vector<float> coordinates;
    for (const dng_point_real64& point : curve.fCoord)
        coordinates.insert(coordinates.end(), {static_cast<float>(point.h), static_cast<float>(point.v)});
    return coordinates;
}

}  // namespace

void SetProfileTags(const dng_camera_profile& profile, const DngTagSetter& tags)
{
    for (std::size_t i = 0; i < profile.illuminants.size(); ++i)
    {
        const dng_camera_profile::Illuminant& illuminant = profile.illuminants[i];
        const dng_illuminant_tags& names = kIlluminantTags[i];
        if (illuminant.colorMatrix.IsEmpty()) continue;
        tags.SetShorts(names.lightSource, {static_cast<std::uint16_t>(illuminant.lightSource)});
        SetMatrix(tags, names.colorMatrix, illuminant.colorMatrix);
        SetMatrix(tags, names.forwardMatrix, illuminant.forwardMatrix);
        SetMatrix(tags, names.reductionMatrix, illuminant.reductionMatrix);
        SetMap(tags, tcProfileHueSatMapDims, names.hueSatDeltas, illuminant.hueSatDeltas);
    }
    tags.SetText(tcProfileCalibrationSignature, profile.calibrationSignature);
    tags.SetText(tcProfileName, profile.name);
    tags.SetText(tcProfileCopyright, profile.copyright);
    tags.SetLongs(tcProfileEmbedPolicy, {profile.embedPolicy});
    tags.SetLongs(tcProfileHueSatMapEncoding, {profile.hueSatMapEncoding});
    SetMap(tags, tcProfileLookTableDims, tcProfileLookTableData, profile.lookTable);
    tags.SetLongs(tcProfileLookTableEncoding, {profile.lookTableEncoding});
    tags.Set(tcProfileToneCurve, kPropertyTypeFloat, GetCoordinates(profile.toneCurve));
    tags.SetReals(tcBaselineExposureOffset, kPropertyTypeSRational, {profile.baselineExposureOffset});
    tags.SetLongs(tcDefaultBlackRender, {profile.defaultBlackRender});
}

std::string GetDcpBytes(const dng_camera_profile& profile)
{
    VYKExifLocal exif;
    const DngTagSetter tags(exif, kMainDirectory);
    SetProfileTags(profile, tags);
    tags.SetText(tcUniqueCameraModel, profile.uniqueCameraModelRestriction);

    // The structure of a TIFF file with another number at its start.
    VYKMutableStreamBuffer stream;
    TiffDumper dumper(exif, stream, nullptr, true);
    std::uint64_t link = 4;
    dumper.DumpHeader();
    dumper.DumpIFD(kMainDirectory, 0, link, true);
    std::string bytes(static_cast<const char*>(stream.GetBuffer()), stream.GetSize());
    bytes[2] = static_cast<char>(kProfileMagic);
    bytes[3] = static_cast<char>(kProfileMagic >> 8);
    return bytes;
}

}  // namespace Vyk
