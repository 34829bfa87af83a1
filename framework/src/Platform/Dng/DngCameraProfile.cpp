/*
 * Fills a camera profile from the tags of a DNG directory and checks that its matrices fit
 * together. ParseExtended reads a standalone profile from a stream and hands its first directory
 * to Parse, which can also be given a directory directly. The helpers turn lists of numbers into
 * matrices, maps and curves, and give empty ones when the counts don't fit. Damaged tags still
 * throw from the directory's getters, so a failed Parse can leave the profile partly filled.
 */
#include <Vyk/Platform/DngCameraProfile.h>

#include "Platform/Dng/DngDirectory.h"
#include "Platform/Dng/DngError.h"
#include "Platform/Dng/DngProfileTags.h"

#include <algorithm>
#include <stdexcept>

inline namespace VykDng
{

namespace
{

constexpr std::uint32_t kXyz = 3;

/// Row by row. Empty for numbers that make no matrix.
dng_matrix ToMatrix(const std::vector<double>& values, std::uint32_t rows, std::uint32_t cols)
{
    // The product check also catches counts that the callers' division rounded down: 7 values with
    // 3 columns give 2 rows, and 6 is not 7.
    if (values.empty() || values.size() != std::size_t{rows} * cols || rows > dng_matrix::kLargestSize ||
        cols > dng_matrix::kLargestSize)
        return {};
    dng_matrix matrix(rows, cols);
    for (std::size_t i = 0; i < values.size(); ++i)
        matrix[i / cols][i % cols] = values[i];
    return matrix;
}

// Each row has three columns, one for each XYZ coordinate, and the count gives the rows: 12 values
// make a 4x3 matrix for four camera colors.
dng_matrix GetMatrixFromXyz(const dng_directory& directory, std::uint16_t tag)
{
    const auto values = directory.GetNumbers(tag);
    return ToMatrix(values, static_cast<std::uint32_t>(values.size() / kXyz), kXyz);
}

// The other way round: three rows, and a column for each camera color, so 12 values make a 3x4
// matrix.
dng_matrix GetMatrixToXyz(const dng_directory& directory, std::uint16_t tag)
{
    const auto values = directory.GetNumbers(tag);
    return ToMatrix(values, kXyz, static_cast<std::uint32_t>(values.size() / kXyz));
}

/// Empty unless the data has the size that the dimensions tell.
dng_hue_sat_map GetMap(const dng_directory& directory, std::uint16_t dimensionsTag, std::uint16_t dataTag)
{
    auto dimensions = directory.GetIntegers(dimensionsTag);
    const auto data = directory.GetNumbers(dataTag);
    if (dimensions.size() < 2 || data.empty()) return {};
    // The third dimension may be missing or 0; either counts as one division.
    const std::uint32_t valDivisions = dimensions.size() > 2 ? std::max(dimensions[2], 1U) : 1;
    // The map's constructor reports unfit dimensions with std::invalid_argument. Here that means
    // no map, and the rest of the profile is still read.
    try
    {
        return {dimensions[0], dimensions[1], valDivisions, std::vector<float>(data.begin(), data.end())};
    }
    catch (const std::invalid_argument&)
    {
        return {};
    }
}

dng_tone_curve GetToneCurve(const dng_directory& directory)
{
    const auto values = directory.GetNumbers(tcProfileToneCurve);
    dng_tone_curve curve;
    // Values come in pairs, input before output. An odd one at the end is dropped, so 5 values
    // give 2 points.
    for (std::size_t i = 0; i + 1 < values.size(); i += 2)
        curve.fCoord.push_back({.v = values[i + 1], .h = values[i]});
    return curve;
}

}  // namespace

void dng_camera_profile::ParseExtended(dng_stream& stream, std::uint64_t start)
{
    // Offsets inside the profile count from start, so it may lie anywhere in the stream.
    const dng_file_header header(stream, start);
    if (header.magic != kProfileMagic)
        throw dng_exception(dng_error_bad_format, "This is no camera profile.");
    Parse(dng_directory(stream, header, header.firstDirectory));
}

void dng_camera_profile::Parse(const dng_directory& directory)
{
    // illuminants and kIlluminantTags run in parallel, so the tag table needs an entry for each
    // illuminant. The hue and saturation maps have their own data tags but share one dimensions
    // tag.
    for (std::size_t i = 0; i < illuminants.size(); ++i)
    {
        const dng_illuminant_tags& tags = kIlluminantTags[i];
        illuminants[i] = {.lightSource = directory.GetInteger(tags.lightSource, 0),
                          .colorMatrix = GetMatrixFromXyz(directory, tags.colorMatrix),
                          .forwardMatrix = GetMatrixToXyz(directory, tags.forwardMatrix),
                          .reductionMatrix = GetMatrixToXyz(directory, tags.reductionMatrix),
                          .hueSatDeltas = GetMap(directory, tcProfileHueSatMapDims, tags.hueSatDeltas)};
    }
    name = directory.GetText(tcProfileName);
    copyright = directory.GetText(tcProfileCopyright);
    calibrationSignature = directory.GetText(tcProfileCalibrationSignature);
    uniqueCameraModelRestriction = directory.GetText(tcUniqueCameraModel);
    hueSatMapEncoding = directory.GetInteger(tcProfileHueSatMapEncoding, 0);
    lookTable = GetMap(directory, tcProfileLookTableDims, tcProfileLookTableData);
    lookTableEncoding = directory.GetInteger(tcProfileLookTableEncoding, 0);
    toneCurve = GetToneCurve(directory);
    const auto exposureOffset = directory.GetNumbers(tcBaselineExposureOffset);
    // A missing tag means no offset; of several values the first counts.
    baselineExposureOffset = exposureOffset.empty() ? 0 : exposureOffset.front();
    defaultBlackRender = directory.GetInteger(tcDefaultBlackRender, 0);
    embedPolicy = directory.GetInteger(tcProfileEmbedPolicy, 0);
}

bool dng_camera_profile::IsValid() const
{
    // The first illuminant sets the number of camera colors and must have a color matrix. Others
    // may lack matrices, but those present must agree: with 3 colors, a 4x3 color matrix or a 3x4
    // forward matrix makes the profile invalid.
    const std::uint32_t colors = illuminants[0].colorMatrix.Rows();
    return colors > 0 && std::ranges::all_of(illuminants, [colors](const Illuminant& illuminant) {
               return (illuminant.colorMatrix.IsEmpty() || illuminant.colorMatrix.Rows() == colors) &&
                      (illuminant.forwardMatrix.IsEmpty() || illuminant.forwardMatrix.Cols() == colors);
           });
}

}  // namespace VykDng
