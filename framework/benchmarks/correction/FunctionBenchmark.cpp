/*
 * Times single evaluations of polynomials, a grid and a lens distortion over an image of 1201 x
 * 801 places. The first three go through ComparePerPixel, which fills one row over and over with
 * our function and with a hand-written one. DistortionMap has its own loop, since it yields two
 * coordinates for each pixel and Lensfun works on whole rows. After the timing, the last row of
 * both sides is compared, so a fast but different result is reported as an error.
 */
#include <Vyk/Correction/Functions/GridFunction.h>
#include <Vyk/Correction/Functions/PolynomFunction.h>

#include "Support/Ratio.h"

#include <cmath>

#include <lensfun.h>

// Hosts call Eval for each pixel, and so do these. What we compare with is written by hand for the one case,
// and called for each pixel too.

namespace
{

constexpr int kWidth = 1201, kHeight = 801;
constexpr int kDegree = 6, kSide = 6, kNodes = 17;

/// Over places from 0 to 1.
template <class Ours, class Theirs>
void ComparePerPixel(benchmark::State& state, Ours ours, Theirs theirs)
{
    // Each line of the image overwrites the same row. ClobberMemory makes the compiler treat the
    // row as read, or it could drop the lines that are overwritten later.
    const auto fill = [](std::vector<float>& row, auto& valueAt) {
        for (int y = 0; y < kHeight; ++y)
        {
            for (int x = 0; x < kWidth; ++x)
                row[x] = valueAt(x * (1.f / kWidth), y * (1.f / kHeight));
            benchmark::ClobberMemory();
        }
    };
    std::vector<float> ourRow(kWidth), theirRow(kWidth);
    CompareTimes(
        state, [&] { fill(ourRow, ours); }, [&] { fill(theirRow, theirs); });
    // One place of the last line is compared, column 400. The condition is written as a negation
    // so that NaN counts as a difference too.
    if (!(std::abs(ourRow[kWidth / 3] - theirRow[kWidth / 3]) < 1e-4)) state.SkipWithError("results differ");
    state.SetItemsProcessed(state.iterations() * kWidth * kHeight);
}

/// As a host holds it: without knowing its class.
const Function& Opaque(const Function& function)
{
    // After DoNotOptimize the compiler must assume that the pointer may have changed, so it cannot
    // resolve the calls of Eval from the known class. The function passed in must outlive the
    // reference.
    const Function* pointer = &function;
    benchmark::DoNotOptimize(pointer);
    return *pointer;
}

std::vector<double> Coefficients(int count)
{
    std::vector<double> coefficients;
    for (int i = 0; i < count; ++i)
        coefficients.push_back(std::sin(i + 1));
    return coefficients;
}

// Coefficients go from the lowest power to the highest, and count must be at least 1. For {1, 2,
// 3} at x = 2 the value goes 3, 3 * 2 + 2 = 8, 8 * 2 + 1 = 17.
double Horner(const double* coefficients, int count, double x)
{
    double value = coefficients[count - 1];
    for (int i = count - 2; i >= 0; --i)
        value = value * x + coefficients[i];
    return value;
}

// The attribute forbids inlining and analysis across the call, so the yardstick pays for a real
// call at each pixel.
[[gnu::noipa]] float HornerOfOne(const double* coefficients, float x)
{
    return Horner(coefficients, kDegree + 1, x);
}

// The coefficient at i * kSide + j belongs to x^i * y^j. The inner sums run over y, the outer one
// over x.
[[gnu::noipa]] float HornerOfTwo(const double* coefficients, float x, float y)
{
    double value = 0;
    for (int i = kSide - 1; i >= 0; --i)
        value = value * x + Horner(coefficients + i * kSide, kSide, y);
    return value;
}

[[gnu::noipa]] float Bilinear(const std::vector<float>& nodes, const float* outputs, float x, float y)
{
    // Returns the index of the node below the place and replaces the place by its fraction within
    // the cell. With nodes at 0.25 and 0.354, the place 0.3 becomes about 0.48.
    const auto locate = [&](float& place) {
        place = std::clamp(place, nodes.front(), nodes.back());
        // The first and last nodes are left out of the search, so high always has a node before
        // it. The last node itself falls into the last cell with a fraction of 1.
        const auto high = std::upper_bound(nodes.begin() + 1, nodes.end() - 1, place);
        place = (place - high[-1]) / (high[0] - high[-1]);
        return high - 1 - nodes.begin();
    };
    const float* low = outputs + locate(x) * nodes.size() + locate(y);
    const float* high = low + nodes.size();
    return (1 - x) * (low[0] + y * (low[1] - low[0])) + x * (high[0] + y * (high[1] - high[0]));
}

void PolynomialOfOneVariable(benchmark::State& state)
{
    const std::vector<double> coefficients = Coefficients(kDegree + 1);
    const Function_Polynom polynomial(new CPolynome_nd(coefficients), nullptr);
    ComparePerPixel(
        state, [&function = Opaque(polynomial)](float x, float) { return function.Eval(x); },
        [&](float x, float) { return HornerOfOne(coefficients.data(), x); });
}

void PolynomialOfTwoVariables(benchmark::State& state)
{
    const std::vector<double> coefficients = Coefficients(kSide * kSide);
    // The exponents must follow the order that HornerOfTwo reads: coefficient 7 belongs to {1, 1}.
    std::vector<std::vector<short>> exponents;
    for (short i = 0; i < kSide; ++i)
        for (short j = 0; j < kSide; ++j)
            exponents.push_back({i, j});
    const Function_Polynom polynomial(new CPolynome_nd(exponents, coefficients), nullptr);
    ComparePerPixel(
        state, [&function = Opaque(polynomial)](float x, float y) { return function.Eval(x, y); },
        [&](float x, float y) { return HornerOfTwo(coefficients.data(), x, y); });
}

void GridOfTwoAxes(benchmark::State& state)
{
    std::vector<float> nodes;
    // Square roots put the nodes at uneven distances, 0, 0.25, 0.354 and so on to 1, so the cell
    // has to be searched for.
    for (int i = 0; i < kNodes; ++i)
        nodes.push_back(std::sqrt(i / (kNodes - 1.f)));
    const std::vector<double> values = Coefficients(kNodes * kNodes);
    const std::vector<float> outputs(values.begin(), values.end());
    const Function_XMap grid(Function_XMap::kMultilinear, {nodes, nodes}, outputs, {});
    ComparePerPixel(
        state, [&function = Opaque(grid)](float x, float y) { return function.Eval(x, y); },
        [&](float x, float y) { return Bilinear(nodes, outputs.data(), x, y); });
}

/// Where each pixel comes from, for a made-up lens, against Lensfun.
void DistortionMap(benchmark::State& state)
{
    constexpr float a = 0.02f, b = -0.06f, c = 0.01f, kFocal = 18;
    lfLens lens;
    lens.CropFactor = 1;
    lens.AspectRatio = 1.5f;
    lens.Type = LF_RECTILINEAR;
    const lfLensCalibDistortion calibration{LF_DIST_MODEL_PTLENS, kFocal, {a, b, c}};
    lens.AddCalibDistortion(&calibration);
    lfModifier modifier(&lens, 1, kWidth, kHeight);
    modifier.Initialize(&lens, LF_PF_F32, kFocal, 8, 1000, 1, LF_RECTILINEAR, LF_MODIFY_DISTORTION, false);

    // The PTLens model as a polynomial of the radius, lowest power first: {1.03, 0.01, -0.06,
    // 0.02}. The sum is 1, so nothing moves at radius 1.
    const Function_Polynom polynomial(new CPolynome_nd(std::vector<double>{1 - a - b - c, c, b, a}), nullptr);
    const Function& scaleAtRadius = Opaque(polynomial);
    std::vector<float> ourRow(2 * kWidth), theirRow(2 * kWidth);
    const auto ours = [&] {
        constexpr float centerX = (kWidth - 1) / 2.f, centerY = (kHeight - 1) / 2.f;
        for (int y = 0; y < kHeight; ++y)
            for (int x = 0; x < kWidth; ++x)
            {
                const float dx = x - centerX, dy = y - centerY;
                // Radius 1 is 400 pixels from the centre, the distance to the middle of the upper
                // edge.
                const float scale = scaleAtRadius.Eval(std::sqrt(dx * dx + dy * dy) * (1 / centerY));
                ourRow[2 * x] = centerX + scale * dx;
                ourRow[2 * x + 1] = centerY + scale * dy;
            }
    };
    CompareTimes(state, ours, [&] {
        for (int y = 0; y < kHeight; ++y)
            modifier.ApplyGeometryDistortion(0, y, kWidth, 1, theirRow.data());
    });
    // Only the last row is left to compare. Each coordinate may differ by less than 0.2 pixels,
    // and NaN fails.
    if (!std::ranges::equal(ourRow, theirRow, [](float p, float q) { return std::abs(p - q) < 0.2f; }))
        state.SkipWithError("results differ");
    state.SetItemsProcessed(state.iterations() * kWidth * kHeight);
}

}  // namespace

BENCHMARK(PolynomialOfOneVariable)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(PolynomialOfTwoVariables)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(GridOfTwoAxes)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(DistortionMap)->UseManualTime()->Unit(benchmark::kMillisecond);
