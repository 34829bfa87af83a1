/*
 * Takes one lens from Lensfun's database and turns its calibration into the form the tests use to
 * build calibration files. It collects the nodes at which the lens was measured and offers
 * functions that interpolate distortion and vignetting coefficients between them. It also builds
 * Lensfun modifiers for the same lens, so that the results of a correction can be set against an
 * independent implementation.
 */
#pragma once

#include "Support/CalibrationFiles.h"

#include <set>
#include <stdexcept>

#include <lensfun.h>

namespace VykTest
{

inline constexpr const char* kNikonZoom = "Nikon AF-S DX Zoom-Nikkor 18-70mm f/3.5-4.5G IF-ED";
inline constexpr const char* kSonyPrime = "Sony DT 50mm f/1.8 SAM";

/// One lens of Lensfun's database, which has a licence of its own: its data never goes into this project.
class LensfunOracle
{
public:
    explicit LensfunOracle(const std::string& model)
    {
        database_.Load();
        // The list ends with a null pointer. The name must agree exactly, and the last lens that
        // has it is taken.
        for (const lfLens* const* lens = database_.GetLenses(); lens && *lens; ++lens)
            if (model == (*lens)->Model) lens_ = *lens;
        if (!lens_) throw std::runtime_error("Lensfun's database lacks " + model);
    }

    /// Valid as long as this object is.
    LensData Data() const
    {
        // Sets put the nodes in ascending order and merge the repeats that arise because each
        // aperture and distance is measured at several focal lengths.
        std::set<float> distortionFocals, focals, apertures, distances;
        for (const lfLensCalibDistortion* const* node = lens_->CalibDistortion; *node; ++node)
            distortionFocals.insert((*node)->Focal);
        for (const lfLensCalibVignetting* const* node = lens_->CalibVignetting; *node; ++node)
        {
            focals.insert((*node)->Focal);
            apertures.insert((*node)->Aperture);
            distances.insert((*node)->Distance);
        }
        const auto list = [](const std::set<float>& nodes) {
            return std::vector(nodes.begin(), nodes.end());
        };
        return {list(distortionFocals),
                [this](float focal) { return Distortion(focal); },
                {list(focals), list(apertures), list(distances)},
                [this](float focal, float aperture, float distance) {
                    lfLensCalibVignetting node{};
                    lens_->InterpolateVignetting(focal, aperture, distance, node);
                    // The leading 1 is the constant term of the polynomial in the squared radius;
                    // Lensfun stores only the three terms after it.
                    return std::vector{1.0f, node.Terms[0], node.Terms[1], node.Terms[2]};
                }};
    }

    /// Maps pixels to where the lens put them, and darkens float samples as the lens does.
    std::unique_ptr<lfModifier> Modifier(int width, int height, float focal, float aperture, float distance,
                                         int what) const
    {
        auto modifier = std::make_unique<lfModifier>(lens_, lens_->CropFactor, width, height);
        // The lens's own crop factor and type and a scale of 1 keep any other change of geometry
        // out. The last argument reverses the direction: it is set for vignetting alone, so that
        // samples are darkened rather than corrected.
        modifier->Initialize(lens_, LF_PF_F32, focal, aperture, distance, 1, lens_->Type, what,
                             what == LF_MODIFY_VIGNETTING);
        return modifier;
    }

private:
    std::vector<float> Distortion(float focal) const
    {
        lfLensCalibDistortion node{};
        lens_->InterpolateDistortion(focal, node);
        const float a = node.Terms[0], b = node.Terms[1], c = node.Terms[2];
        // Coefficients go from the constant term up to the cube of the radius. In both models they
        // add up to 1, so radius 1 stays in place: a = 0.1 gives 0.9, 0, 0.1, 0.
        if (node.Model == LF_DIST_MODEL_POLY3) return {1 - a, 0, a, 0};
        if (node.Model == LF_DIST_MODEL_PTLENS) return {1 - a - b - c, c, b, a};
        throw std::runtime_error("another model of distortion");
    }

    lfDatabase database_;
    const lfLens* lens_ = nullptr;
};

}  // namespace VykTest
