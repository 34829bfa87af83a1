#pragma once

#include <Vyk/Core/Masks/MaskFactory.h>
#include <Vyk/Foundation/Geometry/Rect.h>

#include <iosfwd>
#include <string>
#include <vector>

namespace Vyk
{

class ValueArray;

struct VYK_API RawStroke
{
    enum class StrokeType : std::int32_t
    {
        Positive = 0,  ///< paints; everything else erases
        Negative = 1,
    };

    std::vector<Point2D_T<float>> path;  ///< the centre line, in fractions of width and height
    float thickness = 0;                 ///< the diameter of the brush in pixels of the full image
    StrokeType type = StrokeType::Positive;
};

struct VYK_API BrushStroke : RawStroke
{
    static constexpr int kOpacityMax = 100;
    static constexpr int kFlowMax = 100;
    static constexpr float kThicknessMax = 400;
    static constexpr int kDefaultOpacity = 100;
    static constexpr int kDefaultFlow = 100;
    static constexpr float kDefaultThickness = 0;
    static constexpr StrokeType kDefaultType = StrokeType::Positive;

    BrushStroke() = default;
    explicit BrushStroke(std::vector<Point2D_T<float>> strokePath, float strokeThickness = kDefaultThickness);
    BrushStroke(std::vector<Point2D_T<float>> strokePath, int strokeFlow, float strokeThickness,
                int strokeOpacity, StrokeType strokeType);

    bool operator==(const BrushStroke& other) const;

    int flow = kDefaultFlow;        ///< the strength of one stamp of the brush, in percent
    int opacity = kDefaultOpacity;  ///< scales the whole stroke, in percent
};

/// A mask painted with brush strokes.
struct VYK_API BrushData
{
    static constexpr int kFeatherMax = 100;

    BrushData() = default;
    BrushData(std::vector<BrushStroke> brushStrokes, int feather, bool autoMask);

    bool operator==(const BrushData& other) const;

    /// Throws std::runtime_error unless there are strokes and all have the same thickness.
    float GetSameThickness_throw() const;

    /// The pixels that the painting strokes can reach in an image of that size.
    Rect GetBoundingBoxPositiveStrokes(Size size) const;

    std::vector<BrushStroke> strokes;
    int featherIntensity = 0;  ///< width of the soft border, in percent of the radius
    bool autoMaskEnabled = false;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const BrushData& brush);

/// The strokes change only when all of the dictionary is sound.
VYK_API bool ExtractBrushMaskFromDictionary(const Dictionary& dictionary, BrushData& brush);

/// Writes nothing without strokes. Throws std::runtime_error when their thicknesses differ.
VYK_API void FormatBrushMaskToDictionary(const BrushData& brush, Dictionary& dictionary);

VYK_API const std::vector<std::string>& BrushPointSerializationKeys();
VYK_API std::string BrushPointsSerializationHelpString();

// Paths as dictionaries hold them: x and y of each point in turn.

VYK_API bool ExtractPathFromValueArray(const ValueArray& values, std::vector<Point2D_T<float>>& path);
VYK_API void FormatPathToValueArray(const std::vector<Point2D_T<float>>& path, ValueArray& values);

/// Describes the dictionaries. Brushes become images, see BrushRasterization.h, and no masks.
struct VYK_API MaskBrushFactory : MaskFactoryInterface
{
    std::shared_ptr<MaskInterface> Create(const Dictionary& dictionary, const Size& size,
                                          unsigned int scale) const override;
    std::string GetTypeName() const override;
    std::string GetSerializationHelpString() const override;
};

}  // namespace Vyk
