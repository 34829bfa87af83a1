/*
 * Carries out the single steps of a colour conversion on a Block, in place and four pixels at a
 * time. The caller picks the steps and their order; each one reads what the previous one left in
 * the samples, and ScaleToLevels belongs at the end. Loops over vectors go on to the end of the
 * last one, so they also touch samples past the count. MakeTable and the step for curves share the
 * constants of the table layout and can only change together.
 */
#include "Color/Transforms/PipelineSteps.h"

#include "Foundation/System/Vectorized.h"

#include <algorithm>
#include <bit>

#include <lcms2.h>

namespace PipelineSteps
{

namespace
{

// Wider ones gain little here, and take four times as long on processors without them.
typedef float Floats __attribute__((vector_size(16), may_alias));
// Comparing Floats gives these, with -1 in each lane where it holds and 0 elsewhere.
typedef std::int32_t Integers __attribute__((vector_size(16), may_alias));
constexpr int kLanes = 4;
static_assert(Block::kPixels % kLanes == 0, "steps go on to the end of the last vector");

using Point = Grid::Point;

// The position must be a multiple of kLanes, since the vectors need an alignment of 16 bytes.
[[gnu::always_inline]] inline Floats& At(Block& block, int color, int x)
{
    return reinterpret_cast<Floats&>(block.samples[color][x]);
}

/// NaN becomes 0.
[[gnu::always_inline]] inline void ClampToUnit(Floats& samples)
{
    samples = samples > 0.0F ? samples : Floats{};
    samples = samples < 1.0F ? samples : Floats{} + 1.0F;
}

// Curves that lead from light to levels rise steeply from black. So their tables have the entries at the
// numbers that share their upper bits, which lie the closer, the darker. Samples from 0 to 1 go from the
// smallest of these numbers to 1.
constexpr float kDarkest = 1.0F / 65536;
// With 10 bits of the mantissa left, neighbouring entries are 1/2048 apart just below white, but
// only 1/67108864 apart at black.
constexpr int kLowerBits = 13;
constexpr std::int32_t kFirstEntry = std::bit_cast<std::int32_t>(kDarkest) >> kLowerBits;
constexpr std::int32_t kLastEntry = std::bit_cast<std::int32_t>(1.0F) >> kLowerBits;

/// For each colour, the points around it and what each of them contributes.
struct Neighbours
{
    alignas(16) std::int32_t points[4][Block::kPixels];
    alignas(16) float weights[4][Block::kPixels];

    [[gnu::always_inline]] void Set(int i, int x, const Integers& point, const Floats& weight)
    {
        reinterpret_cast<Integers&>(points[i][x]) = point;
        reinterpret_cast<Floats&>(weights[i][x]) = weight;
    }

    // Another start than the first point of the grid shifts all four points alike, which serves
    // the second cube of a grid with four axes.
    [[gnu::always_inline]] Point Sum(const Point* corner, int x) const
    {
        return corner[points[0][x]] * weights[0][x] + corner[points[1][x]] * weights[1][x] +
               corner[points[2][x]] * weights[2][x] + corner[points[3][x]] * weights[3][x];
    }
};

// Blends the eight points of a cell, first along z, then y, then x. The corner must not lie on the
// last point of an axis, as the next one is read even for a fraction of 0.
[[gnu::always_inline]] inline Point InterpolateCube(const Point* corner, const int* steps, float x, float y,
                                                    float z)
{
    const auto between = [](Point a, Point b, float fraction) { return a + fraction * (b - a); };
    const auto alongZ = [&](const Point* p) { return between(p[0], p[steps[2]], z); };
    const auto alongY = [&](const Point* p) { return between(alongZ(p), alongZ(p + steps[1]), y); };
    return between(alongY(corner), alongY(corner + steps[0]), x);
}

}  // namespace

// Differs from a plain table in its spacing: the entries are evenly spaced within each doubling
// only. The results are clamped to 0 to 1, so what a curve does beyond that needs its formula.
std::vector<float> MakeTable(const cmsToneCurve* curve)
{
    std::vector<float> table;
    for (std::int32_t entry = kFirstEntry; entry <= kLastEntry; ++entry)
    {
        const float sample = (std::bit_cast<float>(entry << kLowerBits) - kDarkest) / (1 - kDarkest);
        const float result = cmsEvalToneCurveFloat(curve, sample);
        table.push_back(result > 0 ? std::min(result, 1.0F) : 0);  // also for NaN
    }
    table.push_back(table.back());  // white has a next entry too
    return table;
}

// A colour without a table stays as it is. Others are interpolated between two entries, and
// samples outside 0 to 1 are then replaced by the formula if there is one.
VYK_VECTORIZED void Apply(const Curves& curves, Block& block)
{
    for (int color = 0; color < 4; ++color)
    {
        if (!curves.tables[color]) continue;
        const float* const table = curves.tables[color]->data();
        const cmsToneCurve* const formula = curves.formulas[color].get();
        for (int x = 0; x < block.count; x += kLanes)
        {
            Floats& samples = At(block, color, x);
            // Kept for the formula, because the table only takes clamped samples.
            const Floats unclamped = samples;
            ClampToUnit(samples);
            // The number's own bits serve as the index. A sample of 0.25 becomes 0.25 +
            // 0.75/65536, which gives entry 14336 and a fraction of 384/8192, about 0.047.
            const auto bits = reinterpret_cast<Integers>(samples * (1 - kDarkest) + kDarkest);
            const Integers entries = (bits >> kLowerBits) - kFirstEntry;
            const Floats fractions =
                __builtin_convertvector(bits & ((1 << kLowerBits) - 1), Floats) / (1 << kLowerBits);
            Floats lower, upper;
            for (int i = 0; i < kLanes; ++i)
            {
                lower[i] = table[entries[i]];
                upper[i] = table[entries[i] + 1];
            }
            samples = lower + fractions * (upper - lower);
            // NaN fails both comparisons and so keeps the table's result for 0.
            if (formula)
                for (int i = 0; i < kLanes; ++i)
                    if (unclamped[i] < 0 || unclamped[i] > 1)
                        samples[i] = cmsEvalToneCurveFloat(formula, unclamped[i]);
        }
    }
}

VYK_VECTORIZED void Apply(const Matrix& matrix, Block& block)
{
    for (int x = 0; x < block.count; x += kLanes)
    {
        // Copies, since the rows overwrite the samples that later rows still need. The fourth
        // sample is not touched.
        const Floats a = At(block, 0, x), b = At(block, 1, x), c = At(block, 2, x);
        for (int i = 0; i < 3; ++i)
        {
            const std::array<float, 4>& row = matrix.rows[i];
            At(block, i, x) = row[0] * a + row[1] * b + row[2] * c + row[3];
        }
    }
}

// Finds the cell of each colour and interpolates within it. The last three axes span the cube;
// with four axes, the first one blends two such cubes. All four samples are overwritten, whatever
// the number of axes.
VYK_VECTORIZED void Apply(const Grid& grid, Block& block)
{
    Neighbours neighbours;
    const int firstAxis = grid.axes - 3;
    // The steps of the three axes of the cube, so that index 0 is x in both cases.
    const int* const steps = grid.steps.data() + firstAxis;
    for (int i = 0; i < block.count; i += kLanes)
    {
        Integers corner{};
        for (int axis = 0; axis < grid.axes; ++axis)
        {
            Floats& position = At(block, axis, i);
            // Keeps the cell inside the grid, for NaN as well.
            ClampToUnit(position);
            position *= static_cast<float>(grid.lastPoint[axis]);
            // With 10 as the last point, 0.25 becomes 2.5: cell 2 and a fraction of 0.5. White
            // becomes 10, is moved to cell 9 and gets a fraction of 1, so the next point exists.
            Integers cell = __builtin_convertvector(position, Integers);
            cell += cell == grid.lastPoint[axis];  // by -1: white is the end of the last cell
            // The fraction replaces the sample in the block, where the lines below and the second
            // loop read it.
            position -= __builtin_convertvector(cell, Floats);
            corner += cell * grid.steps[axis];
        }
        // Along the edges of the tetrahedron that holds the colour: first the axis with the largest fraction.
        const Floats x = At(block, firstAxis, i), y = At(block, firstAxis + 1, i),
                     z = At(block, firstAxis + 2, i);
        // Sorts the three fractions with comparisons alone, as each lane may have another order.
        const Floats larger = x > y ? x : y, smaller = x > y ? y : x;
        const Floats largest = larger > z ? larger : z, rest = larger > z ? z : larger;
        const Floats middle = smaller > rest ? smaller : rest, smallest = smaller > rest ? rest : smaller;
        const Integers stepX = Integers{} + steps[0], stepY = Integers{} + steps[1],
                       stepZ = Integers{} + steps[2];
        // In a tie, the point that depends on the choice has a weight of 0, so either axis gives
        // the same result.
        const Integers first = x == largest ? stepX : y == largest ? stepY : stepZ;
        const Integers last = z == smallest ? stepZ : y == smallest ? stepY : stepX;
        const Integers end = corner + stepX + stepY + stepZ;
        // For fractions of 0.2, 0.7 and 0.5, the corner counts 0.3, its neighbour along y 0.2, the
        // point after y and z 0.3 and the opposite corner 0.2.
        neighbours.Set(0, i, corner, 1 - largest);
        neighbours.Set(1, i, corner + first, largest - middle);
        neighbours.Set(2, i, end - last, middle - smallest);
        neighbours.Set(3, i, end, smallest);
    }
    const Point* const points = grid.points->data();
    for (int i = 0; i < block.count; ++i)
    {
        // Read before the results overwrite the samples. With four axes it belongs to the first
        // axis, otherwise to x.
        const float fraction = block.samples[0][i];
        Point result;
        if (grid.isTrilinear)
            result = InterpolateCube(points + neighbours.points[0][i], steps, fraction, block.samples[1][i],
                                     block.samples[2][i]);
        else
            result = neighbours.Sum(points, i);
        // The second cube lies one step further along the first axis.
        if (grid.axes == 4) result += fraction * (neighbours.Sum(points + grid.steps[0], i) - result);
        for (int color = 0; color < 4; ++color)
            block.samples[color][i] = result[color];
    }
}

// Computes the function that Lab applies to XYZ relative to white. At the limit both branches give
// 6/29, so there is no jump.
VYK_VECTORIZED void Apply(const CubeRoots&, Block& block)
{
    constexpr float kLimit = 216.0F / 24389;
    for (int color = 0; color < 3; ++color)
        for (int x = 0; x < block.count; x += kLanes)
        {
            Floats& samples = At(block, color, x);
            // Dark lanes get the limit instead, because the estimate from the bits makes no sense
            // for 0 or negative numbers. Their roots are dropped at the end.
            const Floats bright = samples > kLimit ? samples : Floats{} + kLimit;
            // A third of the exponent is near, and two steps of Halley's method give all bits.
            const Floats third = __builtin_convertvector(reinterpret_cast<Integers>(bright), Floats) / 3;
            // A third of the bits holds only a third of the exponent's bias, and the constant adds
            // roughly the rest. For 1 the estimate is about 0.983, and the first step brings it to
            // about 0.999997.
            auto root = reinterpret_cast<Floats>(__builtin_convertvector(third, Integers) + 0x2A510000);
            for (int i = 0; i < 2; ++i)
            {
                const Floats cube = root * root * root;
                root *= (cube + 2 * bright) / (2 * cube + bright);
            }
            samples = samples > kLimit ? root : samples * (841.0F / 108) + 16.0F / 116;
        }
}

// The inverse of CubeRoots: 24/116 is the root at its limit, and 16/116 leads back to 0. Smaller
// values become negative and are not clamped here.
VYK_VECTORIZED void Apply(const Cubes&, Block& block)
{
    for (int color = 0; color < 3; ++color)
        for (int x = 0; x < block.count; x += kLanes)
        {
            Floats& roots = At(block, color, x);
            roots = roots > 24.0F / 116 ? roots * roots * roots : (roots - 16.0F / 116) * (108.0F / 841);
        }
}

// The half makes a later cut round to the nearest level: 0.5 becomes 32768, and 1 becomes 65535.5,
// which is cut to 65535. NaN ends as level 0.
VYK_VECTORIZED void ScaleToLevels(Block& block)
{
    for (int color = 0; color < 4; ++color)
        for (int x = 0; x < block.count; x += kLanes)
        {
            Floats& samples = At(block, color, x);
            ClampToUnit(samples);
            samples = samples * 65535 + 0.5F;
        }
}

}  // namespace PipelineSteps
