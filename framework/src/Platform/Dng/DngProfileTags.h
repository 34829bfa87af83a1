/*
 * Names the tag numbers under which a camera profile stores its values, and the number that marks
 * a profile file.
 */
#pragma once

#include <array>
#include <cstdint>

inline namespace VykDng
{

/// The tags of a camera profile.
enum dng_profile_tag : std::uint16_t
{
    tcUniqueCameraModel = 50708,
    tcProfileCalibrationSignature = 50932,
    tcProfileName = 50936,
    tcProfileHueSatMapDims = 50937,
    tcProfileToneCurve = 50940,
    tcProfileEmbedPolicy = 50941,
    tcProfileCopyright = 50942,
    tcProfileLookTableDims = 50981,
    tcProfileLookTableData = 50982,
    tcProfileHueSatMapEncoding = 51107,
    tcProfileLookTableEncoding = 51108,
    tcBaselineExposureOffset = 51109,
    tcDefaultBlackRender = 51110,
};

// The tags that differ between the two illuminants. kIlluminantTags fills them by position, so the
// order of the fields counts: its second row gives lightSource 50779 and colorMatrix 50722.
struct dng_illuminant_tags
{
    std::uint16_t lightSource;
    std::uint16_t colorMatrix;
    std::uint16_t forwardMatrix;
    std::uint16_t reductionMatrix;
    std::uint16_t hueSatDeltas;
};

inline constexpr std::array<dng_illuminant_tags, 2> kIlluminantTags = {
    {{50778, 50721, 50964, 50725, 50938}, {50779, 50722, 50965, 50726, 50939}}};

/// How a file of its own begins, after the byte order.
inline constexpr std::uint16_t kProfileMagic = 0x4352;

}  // namespace VykDng
