/*
 * Turns a few measured points per camera body into full tone curves, stored as tables indexed by
 * input level. GetToneCurves draws all of them on its first call, then looks the body up in
 * kMeasurements and falls back to the shared curve. Draw joins neighbouring points with cubics on
 * logarithmic axes, so the points need positive levels that rise in both coordinates.
 */
#include "Cameras/Color/BodyToneCurves.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <span>

namespace
{

constexpr int kWhite = 32767;

struct Point
{
    int in;
    int out;
};

// A curve begins with the level 1 and ends where it reaches white.

constexpr Point kUsualCurve[] = {{1, 17},        {100, 1295},    {1000, 6884},    {4096, 16045},
                                 {16384, 28971}, {24576, 32244}, {kWhite, kWhite}};
/// Only its ends were measured; between them it follows the usual curve.
constexpr Point kFujiXCurve[] = {{1, 8},        {2, 16},        {3, 23},        {4, 31},        {5, 39},
                                 {4096, 16045}, {16384, 28971}, {24576, 32244}, {32038, kWhite}};
constexpr Point kD3Curve[] = {{1, 9},  {2, 18},       {3, 27},        {4, 36},
                              {5, 45}, {8192, 24986}, {16384, 30549}, {kWhite, kWhite}};
constexpr Point kD3TungstenCurve[] = {{1, 10}, {2, 20},       {3, 29},        {4, 39},
                                      {5, 49}, {8192, 25289}, {16384, 29406}, {kWhite, kWhite}};
constexpr Point kOM5Curve[] = {{1, 16},   {2, 32},        {3, 48},        {4, 64},  {5, 80},
                               {6, 96},   {7, 111},       {8, 127},       {9, 142}, {10, 157},
                               {11, 172}, {16384, 30594}, {32760, kWhite}};
constexpr Point kFZ1000Curve[] = {{1, 7}, {1024, 5641}, {4096, 16012}, {16384, 28605}, {32764, kWhite}};
constexpr Point kGH5SCurve[] = {{1, 8},  {2, 15}, {3, 23},        {4, 31},        {5, 39},
                                {6, 46}, {7, 54}, {16384, 30407}, {32759, kWhite}};
constexpr Point kRavlenCurve[] = {{1, 6},         {10, 60},       {100, 575},
                                  {1000, 5693},   {4096, 17222},  {8192, 23855},
                                  {16384, 29850}, {24576, 31956}, {kWhite, kWhite}};

struct Measurement
{
    std::initializer_list<BodyType> bodies;
    std::span<const Point> daylight;
    // A body without tungsten points gets a null curve for that light, as the shared entry does.
    std::span<const Point> tungsten{};
};

// clang-format off
constexpr Measurement kMeasurements[] = {
    {{FujiX100S, FujiX100T, FujiX100V, FujiX20, FujiX70, FujiXE1, FujiXE2, FujiXE2S, FujiXE3, FujiXE4,
      FujiXF10, FujiXH1, FujiXH2, FujiXH2S, FujiXM1, FujiXPro1, FujiXPro2, FujiXPro3, FujiXS10,
      FujiXS20, FujiXT1, FujiXT10, FujiXT2, FujiXT20, FujiXT3, FujiXT30, FujiXT30II, FujiXT4, FujiXT5},
     kFujiXCurve},
    {{NikonD3}, kD3Curve, kD3TungstenCurve},
    {{OMSystemOM5}, kOM5Curve},
    {{PanasonicFZ1000}, kFZ1000Curve},
    {{PanasonicGH5S}, kGH5SCurve},
    {{Ravlen}, kRavlenCurve},
};
// clang-format on

/// The slope of the straight line between two points, on logarithmic axes.
double GetSecant(Point from, Point to)
{
    // The factor 1.0 avoids integer division. From (1, 17) to (100, 1295) this is ln 76.18 / ln
    // 100, about 0.94; a slope of 1 would mean output in proportion to input.
    return std::log(1.0 * to.out / from.out) / std::log(1.0 * to.in / from.in);
}

/// The harmonic mean keeps a cubic from overshooting (Fritsch and Butland).
double GetSlope(std::span<const Point> points, std::size_t i)
{
    if (i == 0) return GetSecant(points[0], points[1]);
    const double before = GetSecant(points[i - 1], points[i]);
    if (i + 1 == points.size()) return before / 2;  // the shoulder goes on flattening
    const double after = GetSecant(points[i], points[i + 1]);
    // Leans towards the flatter side: in the usual curve at level 100, secants of about 0.941 and
    // 0.726 give 0.819, below their plain mean of 0.833.
    return 2 * before * after / (before + after);
}

/// A rising curve through the points. It is drawn on logarithmic axes, where a tone curve bends so little
/// that a few points tell its shape.
std::shared_ptr<const BodyToneCurve> Draw(std::span<const Point> points)
{
    if (points.empty()) return nullptr;
    // Level 0 has no logarithm, so the loops below skip it and it keeps the zero from
    // value-initialisation.
    auto curve = std::make_shared<BodyToneCurve>();
    for (std::size_t i = 0; i + 1 < points.size(); ++i)
    {
        const Point from = points[i];
        const Point to = points[i + 1];
        const double width = std::log(1.0 * to.in / from.in);
        const double secant = GetSecant(from, to);
        const double first = GetSlope(points, i) - secant;
        const double last = GetSlope(points, i + 1) - secant;
        // The upper point is left to the next segment, where level equals from.in, y is 0 and the
        // measured output comes out exactly. The last point is left to the fill, which for
        // kFujiXCurve starts at 32038.
        for (int level = from.in; level < to.in; ++level)
        {
            const double x = std::log(1.0 * level / from.in);
            const double t = x / width;
            // A cubic Hermite segment: it is 0 at t = 0 and width * secant at t = 1, so it meets
            // both points. The terms first and last bring its end slopes to those of GetSlope,
            // which neighbouring segments share, so there is no kink.
            const double y = x * (secant + (1 - t) * ((1 - t) * first - t * last));
            (*curve)[level] = static_cast<std::uint16_t>(from.out * std::exp(y));
        }
    }
    std::fill(curve->begin() + points.back().in, curve->end(), kWhite);
    return curve;
}

}  // namespace

BodyToneCurves GetToneCurves(BodyType body)
{
    // Allocated once and never deleted, so the curves can still be used while static objects are
    // destroyed at exit.
    static const auto& usual = *new BodyToneCurves{Draw(kUsualCurve), nullptr};
    static const auto& measured = *new auto([] {
        std::array<BodyToneCurves, std::size(kMeasurements)> curves;
        for (std::size_t i = 0; i < curves.size(); ++i)
            curves[i] = {Draw(kMeasurements[i].daylight), Draw(kMeasurements[i].tungsten)};
        return curves;
    }());
    // The array measured has the order of kMeasurements, so one index serves both; the first row
    // that lists the body wins.
    for (std::size_t i = 0; i < measured.size(); ++i)
        if (std::ranges::count(kMeasurements[i].bodies, body) != 0) return measured[i];
    return usual;
}
