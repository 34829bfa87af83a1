#pragma once

#include <Vyk/Core/Masks/MaskFactory.h>

#include <cstdint>
#include <iosfwd>
#include <vector>

class VYKImage;

namespace Vyk
{

/// A closed polygon with a soft border.
struct VYK_API PolygonData
{
    PolygonData() = default;
    PolygonData(const std::vector<Point2D_T<float>>& vertices, float radius)
        : path(vertices), featherRadius(radius)
    {
    }

    friend bool operator==(const PolygonData&, const PolygonData&) = default;

    std::vector<Point2D_T<float>> path;  ///< in fractions of width and height
    float featherRadius = 0;             ///< in pixels of the image that the polygon is drawn into
};

VYK_API std::ostream& operator<<(std::ostream& stream, const PolygonData& polygon);

/// Writes 1 inside the polygon and 0 outside into an image of type 8u, 16s or 32f and layout Y.
VYK_API bool ConvertPolygonDataToLabeledMask(const PolygonData& polygon, VYKImage& labeledMask);

/// The width of the blur that makes the soft border.
VYK_API std::uint16_t RadiusToKernelSize(const PolygonData& polygon);

/// Describes the dictionaries, see PolygonDescription.h. Polygons become images and no masks.
struct VYK_API MaskPolygonFactory : MaskFactoryInterface
{
    std::shared_ptr<MaskInterface> Create(const Dictionary& dictionary, const Size& size,
                                          unsigned int scale) const override;
    std::string GetTypeName() const override;
    std::string GetSerializationHelpString() const override;
};

}  // namespace Vyk
