#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Platform/DngFwd.h>
#include <Vyk/Platform/DngHueSatMap.h>
#include <Vyk/Platform/DngMatrix.h>
#include <Vyk/Platform/DngToneCurve.h>

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>

inline namespace VykDng
{

/// How the colours of a camera are to be rendered, as a DNG file or a DCP file describes it. What it leaves
/// out is empty.
struct VYK_API dng_camera_profile
{
    /// What counts under one light.
    struct Illuminant
    {
        std::uint32_t lightSource = 0;  ///< its EXIF number
        dng_matrix colorMatrix{};       ///< from XYZ to the colours of the camera
        dng_matrix forwardMatrix{};     ///< from white-balanced colours of the camera to XYZ
        dng_matrix reductionMatrix{};   ///< from more than three colours to three
        dng_hue_sat_map hueSatDeltas{};

        bool operator==(const Illuminant&) const = default;
    };

    /// Reads a profile from its own file or from a part of another one. Throws dng_exception.
    void ParseExtended(dng_stream& stream, std::uint64_t start = 0);

    /// Takes what the directory of an image tells. Throws dng_exception.
    void Parse(const dng_directory& directory);

    /// Whether it describes a camera, and all its matrices the same number of colours.
    bool IsValid() const;

    std::string name;
    std::string copyright;
    std::string calibrationSignature;
    std::string uniqueCameraModelRestriction;  ///< the only model that it is for
    std::array<Illuminant, 2> illuminants;
    std::uint32_t hueSatMapEncoding = 0;  ///< 1 for values that are encoded as in sRGB
    dng_hue_sat_map lookTable;
    std::uint32_t lookTableEncoding = 0;
    dng_tone_curve toneCurve;
    double baselineExposureOffset = 0;
    std::uint32_t defaultBlackRender = 0;
    std::uint32_t embedPolicy = 0;
};

}  // namespace VykDng
