#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>

#include <memory>
#include <optional>
#include <vector>

struct RescaleImagePreparedData;

namespace Vyk
{

/// The scales of a multi-scale guided filter, and the rectangle that a tile needs of each. Nothing changes
/// after construction, so threads may share a filter.
class VYK_API MGFFilterBase
{
public:
    struct VYK_API Parameters
    {
        static constexpr float kDefaultEpsilon = 0.0259f;
        static constexpr int kDefaultNScales = 6;
        static constexpr int kDefaultRadius = 3;

        /// Takes any values; applying the filter needs all of them above 0.
        Parameters(float epsilon, int nScales, int radius)
            : epsilon(epsilon), nScales(nScales), radius(radius)
        {
        }

        float GetEpsilon() const { return epsilon; }
        int GetRadius() const { return radius; }
        bool operator==(const Parameters& other) const;

        float epsilon;
        int nScales;  ///< with the full resolution
        int radius;   ///< in pixels of each scale
    };

    /// Whether the coarsest scale is filtered, and so needs a margin.
    enum class InflatedGuidedFilterAtLowResolution : std::int32_t
    {
        Inflated = 0,
        NotInflated = 1,
    };

    struct VYK_API MultiScaleData
    {
        /// Entry i is for the step between the scales i and i + 1.
        using PrepareData = std::vector<std::shared_ptr<const RescaleImagePreparedData>>;

        /// Each scale has half the sides of the one before, rounded up.
        MultiScaleData(const Size& size, const Parameters& parameters);
        MultiScaleData(const Size& size, const Size& lowestSize, const Parameters& parameters);

        bool IsValid() const { return downscalePrepareData && upscalePrepareData; }
        const std::vector<Size>& GetSizes() const { return sizes; }

        /// These throw unless the object is valid.
        const PrepareData& GetDownscalePrepareData() const { return downscalePrepareData.value(); }
        const PrepareData& GetUpscalePrepareData() const { return upscalePrepareData.value(); }

        std::vector<Size> sizes;
        std::optional<PrepareData> downscalePrepareData;
        std::optional<PrepareData> upscalePrepareData;

    private:
        MultiScaleData(const Size& size, const std::optional<Size>& lowestSize, const Parameters& parameters);
    };

    /// Moving copies too, so that the source stays usable.
    MGFFilterBase(const MGFFilterBase&) = default;

    const MultiScaleData& GetMultiScaleData() const { return multiScaleData_; }
    bool IsValid() const { return multiScaleData_.IsValid(); }

    // What each scale must deliver for a rectangle of the output, and what it reads. The finest comes first.
    // Empty for a filter that is invalid or has no scales.

    std::vector<Rect> ComputeOutROIs(const Rect& outRoi) const;
    std::vector<Rect> ComputeInputROIs(const Rect& outRoi) const;

    /// Where input and guide must have pixels.
    Rect ComputeInputROI(const Rect& outRoi) const;

    /// How many scales have no side below twice the radius.
    static int ComputeNbScaleMax(const Size& size, int radius, int nScalesMax);

protected:
    MGFFilterBase(const Parameters& parameters, InflatedGuidedFilterAtLowResolution inflated,
                  const MultiScaleData& multiScaleData);
    virtual ~MGFFilterBase();

    Parameters parameters_;
    InflatedGuidedFilterAtLowResolution inflatedGuidedFilterAtLowResolution_;
    MultiScaleData multiScaleData_;
};

}  // namespace Vyk
