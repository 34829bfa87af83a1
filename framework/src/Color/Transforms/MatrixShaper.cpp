/*
 * Replaces a pipeline of curves, matrices and curves in Little CMS by a direct calculation on
 * samples of 16 bits. OptimizeMatrixShaper checks the formats and lets MakeShaper reduce the
 * stages to one Shaper, which it hands over to the pipeline. From then on Little CMS calls Convert
 * with that Shaper, and Copy and Delete when the pipeline is duplicated or freed.
 * MakeLevelsOfLight and FindLevel share one table layout, so they can only change together.
 */
#include "Color/Transforms/MatrixShaper.h"

#include <algorithm>
#include <array>
#include <bit>
#include <memory>
#include <new>
#include <optional>
#include <vector>

namespace
{

// One entry for each value of 16 bits, so Convert can index with a sample without a check.
constexpr int kLevelCount = 65536;

/// Light behind the first curve, for each level.
std::vector<float> MakeLightOfLevels(const cmsToneCurve* curve)
{
    std::vector<float> light(kLevelCount);
    for (int level = 0; level < kLevelCount; ++level)
        light[level] = cmsEvalToneCurveFloat(curve, static_cast<float>(level) / (kLevelCount - 1));
    return light;
}

// Curves rise steeply from black. So the table of levels has its entries at the numbers that share their
// upper bits, which lie the closer, the darker. Light from 0 to 1 goes from the smallest of these numbers
// to 1.
constexpr float kDarkest = 1.0F / 65536;
// Leaves 10 bits of the mantissa, thus 1024 entries for each doubling. From 1/65536 to 1 there are
// 16 doublings, which makes 16385 entries with the one for white.
constexpr int kLowerBits = 13;
constexpr std::uint32_t kFirstEntry = std::bit_cast<std::uint32_t>(kDarkest) >> kLowerBits;
constexpr std::uint32_t kLastEntry = std::bit_cast<std::uint32_t>(1.0F) >> kLowerBits;

/// NaN becomes 0.
float ClampToUnit(float value) { return std::min(std::max(0.0F, value), 1.0F); }

// Inverts the mapping of FindLevel: the first entry stands for light 0, the last for light 1. The
// results are levels from 0 to 65535, still with fractions, so that rounding happens once, after
// the interpolation.
std::vector<float> MakeLevelsOfLight(const cmsToneCurve* curve)
{
    std::vector<float> levels;
    for (std::uint32_t entry = kFirstEntry; entry <= kLastEntry; ++entry)
    {
        const float light = (std::bit_cast<float>(entry << kLowerBits) - kDarkest) / (1 - kDarkest);
        levels.push_back(ClampToUnit(cmsEvalToneCurveFloat(curve, light)) * (kLevelCount - 1));
    }
    levels.push_back(levels.back());  // white has a next entry too
    return levels;
}

// Interpolates in a table of MakeLevelsOfLight. Light of 0.5 becomes 0.5 + 1/131072, whose upper
// bits lead to entry 15360 and whose lower bits are 128 of 8192, so the result lies 1/64 of the
// way to the next entry. Clamping comes first, as other light would lead outside the table.
cmsUInt16Number FindLevel(const float* levels, float light)
{
    const auto bits = std::bit_cast<std::uint32_t>(ClampToUnit(light) * (1 - kDarkest) + kDarkest);
    const float* const entry = levels + ((bits >> kLowerBits) - kFirstEntry);
    const float fraction = static_cast<float>(bits & ((1U << kLowerBits) - 1)) / (1U << kLowerBits);
    // Adding 0.5 makes the cut round to the nearest level; white gives 65535.5 and still fits.
    return static_cast<cmsUInt16Number>(entry[0] + fraction * (entry[1] - entry[0]) + 0.5F);
}

// All that Convert needs for a pixel. The tables are shared and constant, so a copy costs little
// and colours with the same curve can use one table.
struct Shaper
{
    using Table = std::shared_ptr<const std::vector<float>>;

    std::array<Table, 3> lightOfLevels;
    std::array<std::array<float, 4>, 3> matrix;  ///< the last column is added
    std::array<Table, 3> levelsOfLight;
};

// Has the signature that Little CMS expects of an evaluation with 16 bits. All three inputs are
// read before the first output is written. Light beyond 0 to 1 passes through the matrix and is
// clamped only in FindLevel.
void Convert(const cmsUInt16Number* input, cmsUInt16Number* output, const void* data)
{
    const auto& shaper = *static_cast<const Shaper*>(data);
    const float red = (*shaper.lightOfLevels[0])[input[0]];
    const float green = (*shaper.lightOfLevels[1])[input[1]];
    const float blue = (*shaper.lightOfLevels[2])[input[2]];
    for (int i = 0; i < 3; ++i)
    {
        const std::array<float, 4>& row = shaper.matrix[i];
        output[i] = FindLevel(shaper.levelsOfLight[i]->data(),
                              row[0] * red + row[1] * green + row[2] * blue + row[3]);
    }
}

// Compares the tables of 16 bits that Little CMS keeps for a curve, by length and by content.
bool AreEqual(const cmsToneCurve* a, const cmsToneCurve* b)
{
    const cmsUInt16Number* const table = cmsGetToneCurveEstimatedTable(a);
    return std::equal(table, table + cmsGetToneCurveEstimatedTableEntries(a),
                      cmsGetToneCurveEstimatedTable(b),
                      cmsGetToneCurveEstimatedTable(b) + cmsGetToneCurveEstimatedTableEntries(b));
}

/// Most profiles have one curve for all colours.
template <class MakeTable>
std::array<Shaper::Table, 3> MakeTables(const cmsStage* stage, MakeTable makeTable)
{
    // The caller must have checked that this is a stage of curves with three channels, as the cast
    // relies on it.
    cmsToneCurve* const* const curves =
        static_cast<const _cmsStageToneCurvesData*>(cmsStageData(stage))->TheCurves;
    std::array<Shaper::Table, 3> tables;
    for (int i = 0; i < 3; ++i)
        tables[i] = i > 0 && AreEqual(curves[i], curves[i - 1])
                        ? tables[i - 1]
                        : std::make_shared<const std::vector<float>>(makeTable(curves[i]));
    return tables;
}

/// Empty unless the stages are curves, matrices and curves.
std::optional<Shaper> MakeShaper(const cmsPipeline* pipeline)
{
    // The channels are checked for every stage, because the loops below count on three curves and
    // on matrices of 3 by 3.
    std::vector<const cmsStage*> stages;
    for (const cmsStage* stage = cmsPipelineGetPtrToFirstStage(pipeline); stage; stage = cmsStageNext(stage))
    {
        if (cmsStageInputChannels(stage) != 3 || cmsStageOutputChannels(stage) != 3) return {};
        stages.push_back(stage);
    }
    const auto isCurves = [](const cmsStage* s) { return cmsStageType(s) == cmsSigCurveSetElemType; };
    const auto isMatrix = [](const cmsStage* s) { return cmsStageType(s) == cmsSigMatrixElemType; };
    if (stages.size() < 3 || !isCurves(stages.front()) || !isCurves(stages.back()) ||
        !std::all_of(stages.begin() + 1, stages.end() - 1, isMatrix))
        return {};

    // Starts with the identity and multiplies each matrix from the left, in the order of the
    // stages. Offsets pass through later matrices as well: an offset of 0.1 followed by a factor
    // of 2 and an offset of 0.3 ends as 0.5. The sums are kept in double and become float only at
    // the end.
    std::array<std::array<double, 4>, 3> product{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}}};
    for (auto stage = stages.begin() + 1; stage != stages.end() - 1; ++stage)
    {
        const auto& next = *static_cast<const _cmsStageMatrixData*>(cmsStageData(*stage));
        // A copy, since each sum needs the old values of a whole column while the product is being
        // overwritten.
        const auto previous = product;
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 4; ++column)
            {
                // Offset is null for a matrix without one.
                double sum = column == 3 && next.Offset ? next.Offset[row] : 0;
                for (int i = 0; i < 3; ++i)
                    sum += next.Double[3 * row + i] * previous[i][column];
                product[row][column] = sum;
            }
    }
    Shaper shaper{
        MakeTables(stages.front(), MakeLightOfLevels), {}, MakeTables(stages.back(), MakeLevelsOfLight)};
    for (int row = 0; row < 3; ++row)
        std::ranges::transform(product[row], shaper.matrix[row].begin(),
                               [](double value) { return static_cast<float>(value); });
    return shaper;
}

// Null tells Little CMS that memory ran out. Both Shapers then refer to the same tables, which go
// with the last of them.
void* Copy(cmsContext, const void* data)
{
    return new (std::nothrow) Shaper(*static_cast<const Shaper*>(data));
}

void Delete(cmsContext, void* data) { delete static_cast<Shaper*>(data); }

}  // namespace

// FALSE leaves the pipeline as it is, for Little CMS to optimize in another way. After TRUE the
// pipeline owns the Shaper and frees it by Delete.
cmsBool OptimizeMatrixShaper(cmsPipeline** pipeline, cmsUInt32Number, cmsUInt32Number* inputFormat,
                             cmsUInt32Number* outputFormat, cmsUInt32Number*)
try
{
    // Half floats have two bytes too, so the input is also tested for floating point. The output
    // may have any integer size, as Little CMS packs the 16 bits of Convert into it.
    if (T_BYTES(*inputFormat) != 2 || T_FLOAT(*inputFormat) || T_FLOAT(*outputFormat)) return FALSE;
    std::optional<Shaper> shaper = MakeShaper(*pipeline);
    if (!shaper) return FALSE;
    _cmsPipelineSetOptimizationParameters(*pipeline, Convert, new Shaper(std::move(*shaper)), Delete, Copy);
    return TRUE;
}
catch (const std::bad_alloc&)
{
    return FALSE;  // Little CMS is written in C
}
