/*
 * Reads the white balance that a Canon camera recorded and turns it into scales for red, green and
 * blue. The readers share one signature, though the body matters only to the path for a set
 * temperature, and they differ in tag, position and divisor. Where the position depends on the
 * white balance mode, ReadMode supplies it first. After a false result the scales must not be
 * used, since some paths have already written to them.
 */
#include "Cameras/Bodies/CanonScales.h"

#include "Cameras/IsoSpeed.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/CanonTags.h"

#include <algorithm>

namespace
{

/// Red, green and blue; the second green stands between them.
bool ReadLevels(const VYKExif& exif, const VYKPropertyID& tag, std::size_t position, float divisor,
                float (&scales)[3])
{
    const auto levels = Vyk::ReadTagValues<std::uint16_t>(exif, tag);
    // Four values from the position on must exist though three are used: position 25 reads 25, 26
    // and 28 and needs at least 29 values.
    if (levels.size() < position + 4) return false;
    for (const std::size_t i : {0, 1, 2})
        scales[i] = static_cast<float>(levels[position + (i == 2 ? 3 : i)]) / divisor;
    return true;
}

std::optional<int> ReadMode(const VYKExif& exif) { return ReadCanonWord(exif, Tags::Canon::kShotInfo, 7); }

/// What the other scales are relative to must not be 0.
bool Divide(float (&scales)[3], float divisor)
{
    // A divisor near 0 or below sets all scales to 1 and yields false. It has to be passed by
    // value: ReadRatiosToGreen hands in scales[1], which the loop overwrites before it reaches
    // blue.
    if (divisor <= 0.001F) std::ranges::fill(scales, 1.0F);
    for (float& scale : scales)
        scale /= divisor > 0.001F ? divisor : 1;
    return divisor > 0.001F;
}

/// From the temperature, when the camera was set to one.
bool Read1DsTemperatureScales(const ICameraBody& body, const VYKExif& exif, float (&scales)[3])
{
    constexpr std::size_t kCorrectionPosition = 48;
    const auto levels = Vyk::ReadTagValues<std::uint16_t>(exif, Tags::Canon::kColorInfo);
    if (levels.size() <= 9) return false;
    const auto corrections = exif.GetRawTagValue(Tags::Canon::kCameraInfo);
    const int correction =
        corrections.size() > kCorrectionPosition ? corrections[kCorrectionPosition] >> 3 : 0;
    // Each correction step adds 141: a byte of 16 gives 16 >> 3 = 2 steps, so 5200 becomes 5482.
    // Camera info that is too short counts as no correction.
    const auto temperature = static_cast<std::uint16_t>(levels[9] + 141 * correction);
    if (!body.GetWBLambdaScales(&exif, temperature, 0, scales)) return false;
    for (float& scale : scales)
        scale *= 1.5F;
    return true;
}

}  // namespace

bool ReadCanonScales(const VYKExif& exif, std::size_t position, float divisor, float (&scales)[3])
{
    return ReadLevels(exif, Tags::Canon::kColorData, position, divisor, scales);
}

bool ReadRatiosToGreen(const ICameraBody&, const VYKExif& exif, float (&scales)[3])
{
    // Green becomes 1 and the others are relative to it: 2000, 1000 and 1500 give 2, 1 and 1.5.
    return ReadCanonScales(exif, 63, 1, scales) && Divide(scales, scales[1]);
}

bool ReadRatiosToSmallest(const ICameraBody&, const VYKExif& exif, float (&scales)[3])
{
    if (!ReadCanonScales(exif, 34, 1, scales)) return Vyk::FailFmt("Failed to load white balance scale.");
    // The smallest scale becomes 1, so no channel ends up below it. A level of 0 makes the minimum
    // 0 and is refused.
    return Divide(scales, std::ranges::min(scales)) ||
           Vyk::FailFmt("White balance scale is expected to be > 0.");
}

bool Read10DScales(const ICameraBody&, const VYKExif& exif, float (&scales)[3])
{
    // Indexed by the mode. Position 1 serves modes 0 and 7 and also modes past the end of the
    // table. At ISO 3200 the divisor below doubles, which halves the scales.
    static constexpr std::size_t kPositions[] = {1, 5, 13, 17, 21, 25, 29, 1, 9, 33};
    const auto iso = ReadIsoSpeed(exif);
    const auto mode = ReadMode(exif);
    if (!iso || !mode) return false;
    const std::size_t position = *mode < std::ssize(kPositions) ? kPositions[*mode] : 1;
    return ReadLevels(exif, Tags::Canon::kWhiteBalanceTable, position, iso == 3200U ? 1656 : 828, scales);
}

bool Read20DScales(const ICameraBody&, const VYKExif& exif, float (&scales)[3])
{
    return ReadCanonWord(exif, Tags::Canon::kShotInfo, 8) && ReadCanonScales(exif, 25, 1015, scales);
}

bool Read350DScales(const ICameraBody&, const VYKExif& exif, float (&scales)[3])
{
    static constexpr std::size_t kPositions[] = {30, 35, 45, 50, 55, 60, 25, 30, 40};
    const auto mode = ReadMode(exif);
    if (!mode) return false;
    const std::size_t position = *mode < std::ssize(kPositions) ? kPositions[*mode] : 30;
    if (!ReadCanonScales(exif, position, 1023, scales)) return false;
    const float blue = scales[2];
    // Depends on blue alone and is limited below: blue 1 gives 0.834, raised to 0.85; 1.5 gives
    // about 0.862; 2.5 gives 1.143, lowered to 1. The same factor applies to all three scales, so
    // their ratios stay.
    const float brightness = 0.2332F * blue * blue * blue - 1.0158F * blue * blue + 1.4881F * blue + 0.1282F;
    for (float& scale : scales)
        scale *= std::clamp(brightness, 0.85F, 1.0F);
    return true;
}

bool Read400DScales(const ICameraBody&, const VYKExif& exif, float (&scales)[3])
{
    return ReadMode(exif) && ReadCanonScales(exif, 63, 1024, scales);
}

bool Read1DsScales(const ICameraBody& body, const VYKExif& exif, float (&scales)[3])
{
    constexpr int kManualTemperature = 9;
    constexpr int kCustom = 6;
    const auto mode = ReadMode(exif);
    if (!mode) return false;
    if (mode == kManualTemperature) return Read1DsTemperatureScales(body, exif, scales);

    const auto levels = Vyk::ReadTagValues<std::uint16_t>(exif, Tags::Canon::kWhiteBalanceLevels);
    // Each mode has a row of 24 values, of which the first three are used, with no second green to
    // skip: mode 6 starts at 144 and needs 147 values.
    const std::size_t row = 24 * static_cast<std::size_t>(*mode);
    if (levels.size() < row + 3) return false;
    for (const std::size_t i : {0, 1, 2})
        scales[i] = static_cast<float>(levels[row + i]) / 512;
    if (mode != kCustom) return true;
    // Custom levels act as divisors, so 0 is refused: 500 for red and 512 for blue give the scales
    // 2, 1 and 2.
    if (levels[row] == 0 || levels[row + 2] == 0) return false;
    scales[0] = 1000.0F / levels[row];
    scales[1] = 1;
    scales[2] = 1024.0F / levels[row + 2];
    return true;
}

bool Read1DsMkIIIScales(const ICameraBody&, const VYKExif& exif, float (&scales)[3])
{
    // The type is tested first, so color data of another type isn't read as 16 bit levels.
    return (exif.GetTagType(Tags::Canon::kColorData) == kPropertyTypeShort &&
            ReadCanonScales(exif, 63, 1024, scales)) ||
           Vyk::FailFmt("{}: Failed to load Canon color data.",
                        "CameraBodyCanonEOS1DSMk3::GetWBLambdaScalesAsShot");
}
