/*
 * Translates control points and control lines between dictionaries and structures, in both
 * directions. Reading checks each number, turns slider positions into factors and works out in
 * advance what the mask needs at each pixel, such as the ellipse matrix and the peak strength of a
 * line. The readers report bad input by throwing; ExtractControlGeometriesFromDictionnary is the
 * barrier that logs the exception and returns false. Writing converts the factors back to slider
 * positions and sorts the controls into positive and negative lists by their opacity. The slider
 * functions at the end must stay inverse pairs, or values would drift with each round trip.
 */
#include <Vyk/Core/Masks/ControlPointGeometry.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/PointValue.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Core/Masks/EllipseAngle.h"
#include "Core/Masks/NearestInteger.h"
#include "Foundation/Errors/Checks.h"
#include "Foundation/Errors/ExceptionBarrier.h"

#include <algorithm>
#include <cmath>

namespace Vyk
{

namespace
{

// Slider position 50 gives a selectivity of exactly 1.
constexpr int kDefaultSelectivity = 50;
// Intensity 100 gives a factor of 1, which leaves distances as they are.
constexpr int kDefaultFeathering = 100;

/// From 0 to just below 1, as a place where a colour can be read.
bool IsInImage(const Point2D_T<float>& point)
{
    return 0 <= point.x && 0 <= point.y && point.x < 1 && point.y < 1;
}

/// Numbers without end would make weights that are none.
float RequireFinite(float number, const std::string& key)
{
    if (!std::isfinite(number)) throw std::runtime_error("Invalid '" + key + "' which must be finite.");
    return number;
}

// Falls back to the last argument for a value that is no number. A numeric value that can't be
// converted throws instead of passing as the fallback, and so does one too large for a float.
float ConvertNumber(const Value& value, const std::string& key, float otherwise)
{
    bool ok = false;
    const auto number = static_cast<float>(value.AsDouble(&ok));
    if (ok) return RequireFinite(number, key);
    // Infinite numbers are read as 0.
    return ValueTypeIsNumeric(value.Type()) ? RequireFinite(INFINITY, key) : otherwise;
}

// The default stands for a missing key; a present value that is no number gives 0 instead.
float ReadNumber(const Dictionary& dictionary, const char* key, float defaultValue)
{
    return ConvertNumber(dictionary.GetValueForKey(key, static_cast<double>(defaultValue)), key, 0);
}

// Throws when the point is missing or not finite. The range isn't checked here, because the ends
// of a line may lie outside the image; callers that read a colour at the point check it
// themselves.
Point2D_T<float> ReadPoint(const Dictionary& dictionary, const std::string& key)
{
    Point2D_T<float> point;
    if (!ReadPointFromValue(dictionary[key], point))
        throw std::runtime_error("Unable to extract '" + key + "' key.");
    RequireFinite(point.x, key);
    RequireFinite(point.y, key);
    return point;
}

// The products are formed once here, so that comparing colours takes one multiplication per plane.
// At slider position 50 the selectivity is 1 and the factors equal the constants below; at 75 the
// selectivity is 4.5 and the luminance factor about 0.025.
template <class Control>
void ReadSelectivities(const Dictionary& dictionary, Control& control)
{
    const auto read = [&](const char* key) {
        return GetValueFromSelectivitySlider(dictionary.GetValueForKey(key, kDefaultSelectivity).AsInt());
    };
    control.luminanceSelectivity = read("LuminanceSelectivity");
    control.chrominanceSelectivity = read("ChrominanceSelectivity");
    control.luminanceFactor = control.luminanceSelectivity * 0.00555f;
    control.chrominanceQbFactor = control.chrominanceSelectivity * 0.01008f;
    control.chrominanceQrFactor = control.chrominanceSelectivity * 0.01976f;
}

// An absent unit, or one that isn't a string, means pixels at scale 0, while an unknown name
// throws.
Radius::RadiusUnit ReadRadiusUnit(const Dictionary& dictionary)
{
    const Value& name = dictionary["RadiusUnit"];
    if (name.Type() != ValueType::String) return Radius::RadiusUnit::pixelsAtScale0;
    const auto unit = Radius::StringToRadiusUnit(name.AsString());
    if (!unit) throw std::runtime_error("Invalid ControlPoint RadiusUnit [" + name.AsString() + "].");
    return *unit;
}

// The first two entries measure along the second axis, scaled so that its end lies as far out as
// the radius; the last two measure across it without scaling. With radius 10, second radius 20 and
// angle 0 the ratio is 0.5, so a pixel 20 to the right counts as 10 away.
std::array<float, 4> MakeEllipseMatrix(const ControlPointBase& point)
{
    const float angle = GetEllipseAngle(point.angleOfSecondAxis);
    // An axis without length would make all distances infinite, also those along the other axis.
    const float secondRadius = std::max(std::abs(point.radiusOfSecondAxis), point.radius * 1e-6f);
    const float ratio = point.radius / secondRadius;
    return {ratio * std::cos(angle), ratio * std::sin(angle), -std::sin(angle), std::cos(angle)};
}

ControlPointBase ReadControlPoint(const Dictionary& dictionary, bool positive)
{
    ControlPointBase point;
    point.center = ReadPoint(dictionary, "Center");
    if (!IsInImage(point.center))
        throw std::runtime_error("Invalid ControlPoint 'Center' which must be in the range [0., 1.[.");

    bool ok = false;
    point.radius = static_cast<float>(dictionary["Radius"].AsDouble(&ok));
    if (!ok) throw std::runtime_error("Unable to extract 'Radius' key.");
    // Written as a negation so that a NaN fails too. Zero is accepted.
    if (!(point.radius >= 0)) throw std::runtime_error("Invalid ControlPoint Radius which must be positive.");
    RequireFinite(point.radius, "Radius");
    point.radiusUnit = ReadRadiusUnit(dictionary);
    // Without this key the second radius equals the first, and the exact comparison below then
    // finds a circle.
    point.radiusOfSecondAxis = ReadNumber(dictionary, "RadiusOfSecondAxis", point.radius);
    point.angleOfSecondAxis = ReadNumber(dictionary, "AngleOfSecondAxis", 0);
    ReadSelectivities(dictionary, point);

    const int feathering = dictionary.GetValueForKey("FeatheringIntensity", kDefaultFeathering).AsInt();
    const float featheringFactor = GetFeatheringFactorFromIntensityValue(feathering);
    // A point without an opacity takes it from its list: 1 in a positive list, 0 in a negative
    // one.
    point.opacity = ReadNumber(dictionary, "Opacity", positive ? 1 : 0);
    // Holds for intensities up to 100. An intensity of 101 would give about 0.89, and a power
    // below 1 would soften the falloff instead of sharpening it.
    VYK_CONDITION(featheringFactor >= 1.f);
    point.featheringFactor = featheringFactor;
    point.hasFeathering = featheringFactor != 1;
    point.isCircle = point.radiusOfSecondAxis == point.radius;
    if (!point.isCircle) point.ellipseMatrix = MakeEllipseMatrix(point);
    return point;
}

ControlLineBase ReadControlLine(const Dictionary& dictionary, bool positive)
{
    ControlLineBase line;
    line.fullCorrectionPoint = ReadPoint(dictionary, "FullCorrectionPoint");
    line.noCorrectionPoint = ReadPoint(dictionary, "NoCorrectionPoint");
    // The reference point is optional: if it is missing or unreadable, the full correction point
    // takes its place and must then lie in the image itself.
    const Value& reference = dictionary["ReferenceColorPoint"];
    if (!reference.IsValid() || !ReadPointFromValue(reference, line.referenceColorPoint))
        line.referenceColorPoint = line.fullCorrectionPoint;
    if (!IsInImage(line.referenceColorPoint))
        throw std::runtime_error("Invalid ControlLine : ReferenceColorPoint must be in the range [0., 1.[.");
    // Equal ends would leave the gradient without a direction.
    if (line.fullCorrectionPoint == line.noCorrectionPoint)
        throw std::runtime_error(
            "Invalid ControlPoint FullCorrectionPoint and NoCorrectionPoint must be distinct.");

    ReadSelectivities(dictionary, line);
    // For a line, an opacity that is no number also falls back to the default of its list.
    line.opacity = ConvertNumber(dictionary["Opacity"], "Opacity", positive ? 1 : 0);
    // Higher selectivity lowers the peak: 0.975 at slider position 50 and 0.807 at 100, where the
    // selectivity is 8. For positions from 0 to 100 it stays below 1, which the strength formula
    // of the mask needs to keep its divisor above zero.
    line.peakStrength = 0.999f - std::max(line.luminanceSelectivity, line.chrominanceSelectivity) * 0.024f;
    return line;
}

// Appends in the order of the list. If an entry throws, the controls read before it stay in the
// vector.
template <class Control>
void ReadControls(const Dictionary& dictionary, const char* key, bool positive,
                  Control (*read)(const Dictionary&, bool), std::vector<Control>& controls)
{
    const ValueArray entries = dictionary[key].AsValueArray();
    for (const Value& entry : entries)
        controls.push_back(read(entry.AsDictionary(), positive));
}

template <class Control>
void WriteSelectivities(const Control& control, Dictionary& dictionary)
{
    dictionary.SetValueForKey("LuminanceSelectivity",
                              SetSelectivitySliderFromValue(control.luminanceSelectivity));
    dictionary.SetValueForKey("ChrominanceSelectivity",
                              SetSelectivitySliderFromValue(control.chrominanceSelectivity));
    // Written even where it equals the default, so reading it back doesn't depend on which list
    // holds the control.
    dictionary.SetValueForKey("Opacity", static_cast<double>(control.opacity));
}

Dictionary WriteControl(const ControlPointBase& point)
{
    Dictionary dictionary{
        {"Center", WritePointToValue(point.center)},
        {"RadiusUnit", Radius::ToString(point.radiusUnit)},
        {"Radius", static_cast<double>(point.radius)},
        {"RadiusOfSecondAxis", static_cast<double>(point.radiusOfSecondAxis)},
        {"AngleOfSecondAxis", static_cast<double>(point.angleOfSecondAxis)},
        {"FeatheringIntensity", ConvertFeatheringFactorToFeatheringIntensity(point.featheringFactor)}};
    WriteSelectivities(point, dictionary);
    return dictionary;
}

Dictionary WriteControl(const ControlLineBase& line)
{
    Dictionary dictionary{{"ReferenceColorPoint", WritePointToValue(line.referenceColorPoint)},
                          {"FullCorrectionPoint", WritePointToValue(line.fullCorrectionPoint)},
                          {"NoCorrectionPoint", WritePointToValue(line.noCorrectionPoint)}};
    WriteSelectivities(line, dictionary);
    return dictionary;
}

template <class Control>
void WriteControls(const std::vector<Control>& controls, const char* positiveKey, const char* negativeKey,
                   Dictionary& dictionary)
{
    // A control with opacity 0 goes to the negative list, whichever list it came from. Order is
    // kept within each list, but not between positive and negative controls.
    ValueArray positive, negative;
    for (const Control& control : controls)
        (control.opacity > 0 ? positive : negative).Append(WriteControl(control));
    dictionary.SetValueForKey(positiveKey, positive);
    dictionary.SetValueForKey(negativeKey, negative);
}

}  // namespace

// On failure the vectors may hold part of the controls, so callers must not use them after false.
// Positive controls are read before negative ones, which matters because the mask takes its
// reference luminance from the first point.
bool ExtractControlGeometriesFromDictionnary(const Dictionary& dictionary,
                                             std::vector<ControlPointBase>& points,
                                             std::vector<ControlLineBase>& lines, float& backgroundOpacity)
{
    points.clear();
    lines.clear();
    return CallAndLogExceptions(
               "ExtractControlPointsFromDictionnary",
               [&] {
                   backgroundOpacity = ReadNumber(dictionary, "BackgroundOpacity", 0);
                   ReadControls(dictionary, "PositiveControlPoints", true, ReadControlPoint, points);
                   ReadControls(dictionary, "NegativeControlPoints", false, ReadControlPoint, points);
                   ReadControls(dictionary, "PositiveControlLines", true, ReadControlLine, lines);
                   ReadControls(dictionary, "NegativeControlLines", false, ReadControlLine, lines);
               })
        .has_value();
}

// Replaces the four lists, the background opacity and the type in the dictionary; an empty list is
// written as well.
void FormatControlGeometriesToDictionnary(const std::vector<ControlPointBase>& points,
                                          const std::vector<ControlLineBase>& lines, float backgroundOpacity,
                                          Dictionary& dictionary)
{
    WriteControls(points, "PositiveControlPoints", "NegativeControlPoints", dictionary);
    WriteControls(lines, "PositiveControlLines", "NegativeControlLines", dictionary);
    dictionary.SetValueForKey("BackgroundOpacity", static_cast<double>(backgroundOpacity));
    dictionary.SetValueForKey("Type", "ControlPoint");
}

// The upper half of a selectivity slider counts seven times as much. Positions come back exactly, however
// often a mask is read and written.

float GetValueFromSelectivitySlider(int position)
{
    // Position 25 gives 0.5, 60 gives 2.4 and 100 gives 8. Both branches meet at 1 for position
    // 50.
    const float value = static_cast<float>(position) / 50;
    return position > 50 ? (value - 1) * 7 + 1 : value;
}

int SetSelectivitySliderFromValue(float value)
{
    // The factor 7.142857 is 50 / 7, which undoes the steeper half: 2.4 gives 1.4 * 7.142857 + 50
    // = 60. Rounding absorbs the float error.
    return RoundToInt(value <= 1 ? value * 50 : (value - 1) * 7.142857f + 50);
}

float GetFeatheringFactorFromIntensityValue(int intensity)
{
    // Lower intensities give higher powers: 100 gives 1, 55 gives 6 and 0 gives about 12.1.
    return static_cast<float>(100 - intensity) / 9 + 1;
}

// The inverse of the function above: 6 gives 100 - 45 = 55.
int ConvertFeatheringFactorToFeatheringIntensity(float factor) { return 100 - RoundToInt((factor - 1) * 9); }

}  // namespace Vyk
