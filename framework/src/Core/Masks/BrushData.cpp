/*
 * Converts brush strokes to and from dictionaries and text, compares them, and finds the pixels
 * they may cover. Reading goes from the brush to its strokes to their paths, and a failure at any
 * level makes the whole read fail with a logged error. Writing takes the same steps the other way.
 * A dictionary has one Size for the whole brush while strokes in memory carry their own thickness,
 * so writing requires them to be equal. Paths are stored as a flat list of numbers, x before y.
 */
#include <Vyk/Core/Masks/BrushData.h>
#include <Vyk/Core/Masks/MaskInterface.h>
#include <Vyk/Foundation/Geometry/PointPath.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Core/Masks/MaskType.h"
#include "Core/Masks/NormalizedPoint.h"
#include "Foundation/Errors/Checks.h"
#include "Foundation/Math/FloatToInt.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <ostream>

namespace Vyk
{

namespace
{

constexpr const char* kTypeName = "Brush";
// The helpers for percentages and strokes also report under this name, so a message points to the
// function that was called from outside.
constexpr const char* kReader = "Vyk::ExtractBrushMaskFromDictionary";
constexpr const char* kPathReader = "Vyk::ExtractPathFromValueArray";

// Takes the lowest and highest coordinates of the path, scales them to pixels, rounds outwards and
// adds half the thickness on each side.
Rect GetBoundingBox(const BrushStroke& stroke, const Size& size)
{
    Rect box;
    if (!stroke.path.empty())
    {
        Point2D_T<float> lowest = stroke.path[0], highest = lowest;
        for (const Point2D_T<float>& point : stroke.path)
        {
            lowest = {std::min(lowest.x, point.x), std::min(lowest.y, point.y)};
            highest = {std::max(highest.x, point.x), std::max(highest.y, point.y)};
        }
        const Point2D_T<float> start = InPixels(lowest, size);
        const Point2D_T<float> extent = InPixels({highest.x - lowest.x, highest.y - lowest.y}, size);
        // Truncating alone rounds towards 0 and would turn -0.5 into 0, so floor comes first to
        // give -1. For a start of 10.3 and an extent of 5.2, left is 10 and the width is 16 - 10 =
        // 6.
        const int left = TruncateToInt(std::floor(start.x)), top = TruncateToInt(std::floor(start.y));
        box = {left, top, TruncateToInt(std::ceil(start.x + extent.x)) - left,
               TruncateToInt(std::ceil(start.y + extent.y)) - top};
        // A path of one point at whole coordinates has a width and height of 0 up to here, so the
        // box grows by one to hold that pixel.
        box.Inflate(0, 0, 1, 1);
    }
    // Half the thickness, rounded up: 4 gives (4 + 1) / 2 = 2 and 5 gives (5 + 1) / 2 = 3.
    box.Inflate((TruncateToInt(std::ceil(stroke.thickness)) + 1) / 2);
    return box;
}

/// An integer from 0 to 100. The value is written even when it is out of range.
bool ReadPercentage(const Dictionary& dictionary, const char* key, const char* name, int defaultValue,
                    int& value)
{
    bool ok = false;
    value = dictionary.GetValueForKey(key, defaultValue).AsInt(&ok);
    if (!ok) return FailFmt("{}: invalid '{}' key", kReader, key);
    // FailFmt yields false, so a value in range returns true without logging and any other is
    // logged and refused.
    return (value >= 0 && value <= 100) || FailFmt("{}: out of range {} value: {}", kReader, name, value);
}

// Leaves the thickness and type of the stroke as the caller set them, because the entry of a
// stroke holds neither.
bool ReadStroke(const Value& value, BrushStroke& stroke)
{
    bool ok = false;
    const Dictionary dictionary = value.AsDictionary(&ok);
    if (!ok) return FailFmt("{}: invalid 'Stroke' key", kReader);
    if (!ReadPercentage(dictionary, "Flow", "flow", BrushStroke::kDefaultFlow, stroke.flow) ||
        !ReadPercentage(dictionary, "Opacity", "opacity", BrushStroke::kDefaultOpacity, stroke.opacity))
        return false;
    const ValueArray path = dictionary["Path"].AsValueArray(&ok);
    // The path is parsed only if the value is an array. A bad number is logged twice, first in
    // detail by ExtractPathFromValueArray and then as an invalid key.
    return (ok && ExtractPathFromValueArray(path, stroke.path)) || FailFmt("{}: invalid 'Path' key", kReader);
}

std::ostream& operator<<(std::ostream& stream, const BrushStroke& stroke)
{
    return stream << "{flow = " << stroke.flow << ", path = " << stroke.path
                  << ", thickness = " << stroke.thickness << ", opacity = " << stroke.opacity
                  << ", type = " << static_cast<int>(stroke.type) << '}';
}

}  // namespace

BrushStroke::BrushStroke(std::vector<Point2D_T<float>> strokePath, float strokeThickness)
    : RawStroke{std::move(strokePath), strokeThickness, kDefaultType}
{
}

BrushStroke::BrushStroke(std::vector<Point2D_T<float>> strokePath, int strokeFlow, float strokeThickness,
                         int strokeOpacity, StrokeType strokeType)
    : RawStroke{std::move(strokePath), strokeThickness, strokeType}, flow(strokeFlow), opacity(strokeOpacity)
{
}

// Floats are compared exactly. The path comes last, so strokes that differ in a plain field don't
// need a walk through their points.
bool BrushStroke::operator==(const BrushStroke& other) const
{
    return flow == other.flow && thickness == other.thickness && opacity == other.opacity &&
           type == other.type && path == other.path;
}

BrushData::BrushData(std::vector<BrushStroke> brushStrokes, int feather, bool autoMask)
    : strokes(std::move(brushStrokes)), featherIntensity(feather), autoMaskEnabled(autoMask)
{
}

// Strokes are compared in order, so the same strokes in another order make a different brush.
bool BrushData::operator==(const BrushData& other) const
{
    return strokes == other.strokes && featherIntensity == other.featherIntensity &&
           autoMaskEnabled == other.autoMaskEnabled;
}

// Needs at least one stroke. The comparison is exact, and a thickness that is NaN throws too, as
// it differs from itself.
float BrushData::GetSameThickness_throw() const
{
    VYK_CONDITION(!strokes.empty());
    const float thickness = strokes[0].thickness;
    for (const BrushStroke& stroke : strokes)
        if (stroke.thickness != thickness) throw std::runtime_error("Thickness differ between stroke.");
    return thickness;
}

Rect BrushData::GetBoundingBoxPositiveStrokes(Size size) const
{
    // Starting from a default Rect would pull its position into the result, so the first box is
    // taken as it is. Without positive strokes the result is a default Rect.
    std::optional<Rect> result;
    for (const BrushStroke& stroke : strokes)
    {
        if (stroke.type != RawStroke::StrokeType::Positive) continue;
        const Rect box = GetBoundingBox(stroke, size);
        result = result ? result->GetBoundingRectWith(box) : box;
    }
    return result.value_or(Rect());
}

std::ostream& operator<<(std::ostream& stream, const BrushData& brush)
{
    stream << "{, feather intensity = " << brush.featherIntensity << ", strokes = [";
    const char* separator = "";
    for (const BrushStroke& stroke : brush.strokes)
    {
        stream << separator << stroke;
        separator = ", ";
    }
    return stream << "]}";
}

// Strokes and the auto mask flag are replaced only after all strokes have been read. The feather
// is written earlier, so after a failure the brush may hold a new feather next to its old strokes.
bool ExtractBrushMaskFromDictionary(const Dictionary& dictionary, BrushData& brush)
{
    if (!IsMaskOfType(dictionary, kTypeName))
        return FailFmt("{}: invalid data for brush mask: Type is not {}", kReader, kTypeName);

    bool ok = false;
    const auto thickness = static_cast<float>(dictionary["Size"].AsDouble(&ok));
    if (!ok) return FailFmt("{}: invalid 'Size' key", kReader);
    // Written as a negated comparison so that NaN is refused as well. A thickness of 0 is
    // accepted.
    if (!(thickness >= 0)) return FailFmt("{}: negative thickness: {}", kReader, thickness);
    if (!ReadPercentage(dictionary, "FeatherIntensity", "feather", 0, brush.featherIntensity)) return false;

    const ValueArray values = dictionary["Strokes"].AsValueArray(&ok);
    if (!ok) return FailFmt("{}: invalid 'Strokes' key", kReader);
    std::vector<BrushStroke> strokes;
    for (const Value& value : values)
    {
        // The one Size of the brush goes to each stroke here, before ReadStroke fills in the rest.
        BrushStroke stroke({}, thickness);
        if (!ReadStroke(value, stroke)) return false;
        strokes.push_back(std::move(stroke));
    }
    brush.strokes = std::move(strokes);
    // Read without an ok flag, so unlike the other keys this one can't make the read fail.
    brush.autoMaskEnabled = dictionary["AutoMaskEnabled"].AsBool();
    return true;
}

// A brush without strokes leaves the dictionary untouched, so not even the type is written.
void FormatBrushMaskToDictionary(const BrushData& brush, Dictionary& dictionary)
{
    if (brush.strokes.empty()) return;
    // This may throw, so it comes before the first change to the dictionary.
    const float thickness = brush.GetSameThickness_throw();
    ValueArray strokes;
    for (const BrushStroke& stroke : brush.strokes)
    {
        ValueArray path;
        FormatPathToValueArray(stroke.path, path);
        strokes.Append(Dictionary{{"Flow", stroke.flow}, {"Opacity", stroke.opacity}, {"Path", path}});
    }
    dictionary.SetValueForKey("Type", kTypeName);
    dictionary.SetValueForKey("Strokes", strokes);
    // A float fits a double exactly, so reading the entry back gives the same thickness.
    dictionary.SetValueForKey("Size", static_cast<double>(thickness));
    dictionary.SetValueForKey("FeatherIntensity", brush.featherIntensity);
    dictionary.SetValueForKey("AutoMaskEnabled", brush.autoMaskEnabled);
}

// Turns {0.1, 0.2, 0.3, 0.4} into the points (0.1, 0.2) and (0.3, 0.4). An odd count is refused
// before the path is cleared and leaves it as it was. A bad number further on leaves the points
// before it in the path.
bool ExtractPathFromValueArray(const ValueArray& values, std::vector<Point2D_T<float>>& path)
{
    if (values.Count() % 2 != 0)
        return FailFmt(
            "{}: path points deserialization failed, an array of even size was expected got {} values",
            kPathReader, values.Count());
    path.clear();
    path.reserve(static_cast<std::size_t>(values.Count() / 2));
    // The even count checked above is what makes i + 1 a valid index.
    for (int i = 0; i < values.Count(); i += 2)
    {
        bool ok = false;
        const auto x = static_cast<float>(values[i].AsDouble(&ok));
        if (!ok) return FailFmt("{}: x path point invalid : {}", kPathReader, values[i].AsCStr());
        const auto y = static_cast<float>(values[i + 1].AsDouble(&ok));
        if (!ok) return FailFmt("{}: y path point invalid : {}", kPathReader, values[i + 1].AsCStr());
        path.push_back({x, y});
    }
    return true;
}

// The reverse of ExtractPathFromValueArray. Earlier contents of the array are dropped.
void FormatPathToValueArray(const std::vector<Point2D_T<float>>& path, ValueArray& values)
{
    values.RemoveAllValues();
    for (const Point2D_T<float>& point : path)
        values.Append(static_cast<double>(point.x)).Append(static_cast<double>(point.y));
}

const std::vector<std::string>& BrushPointSerializationKeys()
{
    // The vector is made on the first call and deliberately not destroyed, so the reference stays
    // valid even while other static objects are torn down at exit.
    static const auto& keys = *new std::vector<std::string>{"Type", "Size", "FeatherIntensity", "Paths"};
    return keys;
}

std::string BrushPointsSerializationHelpString()
{
    return "  Strokes = { \n"
           R"(              Stroke1,
              Stroke2,
              ...,
            },
  Size = pixelValueAtScale0,
  FeatherIntensity = featherIntensity,
  AutoMaskEnabled = (true|false)
  where
  - Points in Paths are the normalized points in the range [0,1). Size is the size of brush in pixels, at scale 0.
  - FeatherIntensity is the smooth transition area around the border of the mask, range is [0,100].
  - Strokes contain several Stroke elements. Each Stroke element has its Flow, Opacity and Path
    Stroke  = { Flow = flowIntensity, Opacity = opacityIntensity, Path = {<x1>, <y1>, <x2>, <y2>,...,<xn>, <yn>} }
    where
    - Flow is the intensity level of one stamp in a stroke, range is [0,100], default is 100.
    - Opacity is the scaling factor of max intesity of a stroke, range is [0,100], default is 100.
)";
}

// Logs an error and returns null whatever it is given. Brush dictionaries are read by
// ExtractBrushMaskFromDictionary instead, and this factory supplies the type name and help text.
std::shared_ptr<MaskInterface> MaskBrushFactory::Create(const Dictionary&, const Size&, unsigned int) const
{
    return FailFmt<nullptr>("{} :: should never have been called", VYK_FUNCTION);
}

std::string MaskBrushFactory::GetTypeName() const { return kTypeName; }

std::string MaskBrushFactory::GetSerializationHelpString() const
{
    return "{ Type = " + GetTypeName() + ", " + BrushPointsSerializationHelpString() + " }";
}

}  // namespace Vyk
