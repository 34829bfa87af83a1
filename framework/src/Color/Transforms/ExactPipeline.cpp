/*
 * Replaces the way Little CMS runs a transform by steps in floating point. When a transform is
 * created, UseExactPipeline lets MakePipeline translate the stages one by one; if a stage doesn't
 * fit, it declines and Little CMS goes on as usual. Otherwise the ExactPipeline becomes the user
 * data of the transform, which frees it through Delete. Convert then reads pixels as 16-bit
 * levels, applies the steps to blocks of them and writes levels again. It doesn't change the
 * pipeline, so concurrent calls can share it.
 */
#include "Color/Transforms/ExactPipeline.h"

#include "Color/Transforms/PipelineSteps.h"

#include <algorithm>
#include <cstddef>
#include <new>
#include <optional>
#include <variant>

using namespace PipelineSteps;

namespace
{

constexpr int kLevelCount = 65536;
constexpr float kWhite = kLevelCount - 1;

// An input channel passes first through its table in levels, if it has one, and then through the
// steps in order. The tables cover a leading curve stage; later curves are steps, as their input
// is no longer a whole level.
struct ExactPipeline
{
    int inputs, outputs;
    std::array<Table, 4> levels;  ///< none when the first step is no curve
    std::vector<std::variant<Matrix, Curves, Grid, CubeRoots, Cubes>> steps;

    /// Matrices in sequence become one.
    void Add(const Matrix& matrix)
    {
        auto* const previous = steps.empty() ? nullptr : std::get_if<Matrix>(&steps.back());
        if (!previous) return static_cast<void>(steps.emplace_back(matrix));
        // A copy, since the loop overwrites the previous matrix while it still needs the old
        // values.
        const Matrix first = *previous;
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 4; ++column)
            {
                // The product applies the earlier matrix first, and column 3 holds the offsets. If
                // 2x + 1 is followed by 3y + 1, the factor is 3 * 2 = 6 and the offset 1 + 3 * 1 =
                // 4. Summing in double means that each element is rounded to float once.
                double sum = column == 3 ? matrix.rows[row][3] : 0;
                for (int i = 0; i < 3; ++i)
                    sum += double{matrix.rows[row][i]} * first.rows[i][column];
                previous->rows[row][column] = static_cast<float>(sum);
            }
    }

    /// Spares the last curves the slow formulas, as what follows clamps their results.
    void Clamp()
    {
        // Acts only if curves are the very last step so far, so it must be called before the
        // clamping step is added. Curves followed by a matrix keep their formulas.
        auto* const curves = steps.empty() ? nullptr : std::get_if<Curves>(&steps.back());
        if (curves) curves->formulas = {};
    }
};

void Convert(_cmstransform_struct* transform, const void* input, void* output, cmsUInt32Number width,
             cmsUInt32Number height, const cmsStride* stride)
{
    const auto& pipeline = *static_cast<const ExactPipeline*>(_cmsGetTransformUserData(transform));
    // Fetched at each call, since cmsChangeBuffersFormat may have exchanged them after the
    // transform was created.
    cmsFormatter16 read, write;
    _cmsGetTransformFormatters16(transform, &read, &write);
    // Has room for the largest pixel Little CMS knows, because the formatters go by the pixel
    // format and not by the four channels of a block.
    cmsUInt16Number levels[cmsMAXCHANNELS]{};
    Block block{};
    for (std::size_t y = 0; y < height; ++y)
    {
        // Each line starts from its stride, so padding at the end of a line is skipped. The
        // const_cast is there because formatters take a pointer to mutable bytes; the input is
        // only read.
        auto* from = static_cast<cmsUInt8Number*>(const_cast<void*>(input)) + y * stride->BytesPerLineIn;
        auto* to = static_cast<cmsUInt8Number*>(output) + y * stride->BytesPerLineOut;
        for (cmsUInt32Number start = 0; start < width; start += Block::kPixels)
        {
            // The last block of a line may be shorter, and the steps go by this count.
            block.count = static_cast<int>(std::min<cmsUInt32Number>(width - start, Block::kPixels));
            for (int x = 0; x < block.count; ++x)
            {
                from = read(transform, levels, from, stride->BytesPerPlaneIn);
                // A channel without a table is only scaled, so level 65535 becomes 1.
                for (int i = 0; i < pipeline.inputs; ++i)
                    block.samples[i][x] =
                        pipeline.levels[i] ? (*pipeline.levels[i])[levels[i]] : levels[i] / kWhite;
            }
            for (const auto& step : pipeline.steps)
                std::visit([&](const auto& kind) { Apply(kind, block); }, step);
            // Has to come before the cast below, which is defined only for values that fit into 16
            // bits.
            ScaleToLevels(block);
            for (int x = 0; x < block.count; ++x)
            {
                for (int i = 0; i < pipeline.outputs; ++i)
                    levels[i] = static_cast<cmsUInt16Number>(block.samples[i][x]);
                to = write(transform, levels, to, stride->BytesPerPlaneOut);
            }
        }
    }
}

template <class IsSo>
bool AreAll(const cmsStage* curves, IsSo isSo)
{
    const auto& data = *static_cast<const _cmsStageToneCurvesData*>(cmsStageData(curves));
    return std::all_of(data.TheCurves, data.TheCurves + data.nCurves, isSo);
}

// Tables of 16 bits have no segments and single formulas have one. Curves with more segments come
// from profiles with floats.
bool IsOfIntegers(const cmsToneCurve* curve) { return !cmsIsToneCurveMultisegment(curve); }

bool IsFormula(const cmsToneCurve* curve) { return cmsGetToneCurveParametricType(curve) != 0; }

bool IsIdentity(const cmsToneCurve* curve)
{
    // The type is tested first because only a formula has parameters to read. Type 1 is a plain
    // power, here with the exponent 1.
    return cmsGetToneCurveParametricType(curve) == 1 && *cmsGetToneCurveParams(curve) == 1;
}

// Compares the 16-bit tables that Little CMS keeps for formulas too. Curves that differ by less
// than a level therefore count as equal.
bool AreEqual(const cmsToneCurve* a, const cmsToneCurve* b)
{
    const cmsUInt16Number* const table = cmsGetToneCurveEstimatedTable(a);
    return std::equal(table, table + cmsGetToneCurveEstimatedTableEntries(a),
                      cmsGetToneCurveEstimatedTable(b),
                      cmsGetToneCurveEstimatedTable(b) + cmsGetToneCurveEstimatedTableEntries(b));
}

/// For each level.
std::vector<float> MakeTableOfLevels(const cmsToneCurve* curve)
{
    // One entry for each possible input, so Convert looks the result up without interpolation.
    std::vector<float> table(kLevelCount);
    for (int level = 0; level < kLevelCount; ++level)
        table[level] = cmsEvalToneCurveFloat(curve, static_cast<float>(level) / kWhite);
    return table;
}

/// Most profiles have one curve for all colours.
std::array<Table, 4> MakeTables(const cmsStage* stage, std::vector<float> makeTable(const cmsToneCurve*))
{
    const auto& data = *static_cast<const _cmsStageToneCurvesData*>(cmsStageData(stage));
    std::array<Table, 4> tables;
    // Only neighbours are compared: three equal curves share one table, while in the order A, B, A
    // the last gets its own. The index stays below 4 because MakePipeline has checked the number
    // of channels.
    for (cmsUInt32Number i = 0; i < data.nCurves; ++i)
        tables[i] = i > 0 && AreEqual(data.TheCurves[i], data.TheCurves[i - 1])
                        ? tables[i - 1]
                        : std::make_shared<const std::vector<float>>(makeTable(data.TheCurves[i]));
    return tables;
}

Curves MakeCurves(const cmsStage* stage)
{
    Curves curves{MakeTables(stage, PipelineSteps::MakeTable), {}};
    const auto& data = *static_cast<const _cmsStageToneCurvesData*>(cmsStageData(stage));
    // Formulas are kept beside the tables, as copies that don't depend on the stage. For a curve
    // that is a table the entry stays null.
    for (cmsUInt32Number i = 0; i < data.nCurves; ++i)
        if (IsFormula(data.TheCurves[i]))
            curves.formulas[i].reset(cmsDupToneCurve(data.TheCurves[i]), [](const cmsToneCurve* curve) {
                cmsFreeToneCurve(const_cast<cmsToneCurve*>(curve));
            });
    return curves;
}

Matrix MakeMatrix(const cmsStage* stage)
{
    const auto& data = *static_cast<const _cmsStageMatrixData*>(cmsStageData(stage));
    const cmsUInt32Number columns = cmsStageInputChannels(stage);
    Matrix matrix{};
    for (cmsUInt32Number row = 0; row < cmsStageOutputChannels(stage); ++row)
    {
        for (cmsUInt32Number column = 0; column < columns; ++column)
            matrix.rows[row][column] = static_cast<float>(data.Double[columns * row + column]);
        if (data.Offset) matrix.rows[row][3] = static_cast<float>(data.Offset[row]);
    }
    return matrix;
}

std::optional<Grid> MakeGrid(const cmsStage* stage)
{
    const auto& data = *static_cast<const _cmsStageCLutData*>(cmsStageData(stage));
    const cmsInterpParams& parameters = *data.Params;
    // An empty result makes MakePipeline give up the whole transform.
    if (parameters.nInputs < 3 || data.HasFloatValues) return {};
    Grid grid{};
    grid.axes = static_cast<int>(parameters.nInputs);
    grid.isTrilinear = (parameters.dwFlags & CMS_LERP_FLAGS_TRILINEAR) != 0;
    int count = 1;
    // The last axis varies fastest, so the steps are built from the back. A grid of 17 x 17 x 17
    // gets the steps 289, 17 and 1, the last point 16 on each axis, and 4913 points.
    for (int i = grid.axes - 1; i >= 0; --i)
    {
        if (parameters.nSamples[i] < 2) return {};
        grid.lastPoint[i] = static_cast<int>(parameters.nSamples[i]) - 1;
        grid.steps[i] = count;
        count *= static_cast<int>(parameters.nSamples[i]);
    }
    std::vector<Grid::Point> points(count);
    // The entries hold the outputs of a point side by side: with three outputs, entry 7 is output
    // 1 of point 2.
    for (std::size_t i = 0; i < data.nEntries; ++i)
        points[i / parameters.nOutputs][i % parameters.nOutputs] = data.Tab.T[i] / kWhite;
    grid.points = std::make_shared<const std::vector<Grid::Point>>(std::move(points));
    return grid;
}

// Little CMS hands XYZ on as 1/kBrightest of its value, and Lab as its integers of 16 bits.
constexpr double kBrightest = 1 + 32767.0 / 32768;

Matrix MakeScale(double x, double y, double z)
{
    return {{{{static_cast<float>(x)}, {0, static_cast<float>(y)}, {0, 0, static_cast<float>(z)}}}};
}

void AddXyzToLab(ExactPipeline& pipeline)
{
    // Undoes the scaling of Little CMS and divides by the white point in one go, so that D50 white
    // becomes (1, 1, 1). Add merges this with a matrix that comes just before.
    pipeline.Add(MakeScale(kBrightest / cmsD50X, kBrightest / cmsD50Y, kBrightest / cmsD50Z));
    pipeline.steps.emplace_back(CubeRoots{});
    constexpr float a = 500.0F / 255, b = 200.0F / 255, neutral = 128.0F / 255;
    // The usual Lab formulas, scaled to 0 to 1: lightness is 116 y - 16 over 100, and a and b are
    // shifted by 128 and divided by 255. White, with three roots of 1, gives lightness 1 and
    // 128/255 for both a and b.
    pipeline.Add({{{{0, 1.16F, 0, -0.16F}, {a, -a, 0, neutral}, {0, b, -b, neutral}}}});
}

void AddLabToXyz(ExactPipeline& pipeline)
{
    constexpr float light = 100.0F / 116, dark = 16.0F / 116;
    // The inverse of the matrix in AddXyzToLab, so the two must change together. Lightness 1 with
    // a and b at 128/255 gives 100/116 + 16/116 = 1 in all three rows, which is white again.
    pipeline.Add({{{{light, 255.0F / 500, 0, dark - 128.0F / 500},
                    {light, 0, 0, dark},
                    {light, 0, -255.0F / 200, dark + 128.0F / 200}}}});
    pipeline.steps.emplace_back(Cubes{});
    pipeline.Add(MakeScale(cmsD50X / kBrightest, cmsD50Y / kBrightest, cmsD50Z / kBrightest));
}

/// Empty for what hardly any profile has: curves and tables of floats, which leave the range from 0 to 1, and
/// tables of one axis.
std::optional<ExactPipeline> MakePipeline(const cmsPipeline* stages)
{
    ExactPipeline pipeline{static_cast<int>(cmsPipelineInputChannels(stages)),
                           static_cast<int>(cmsPipelineOutputChannels(stages)),
                           {},
                           {}};
    const cmsStage* const first = cmsPipelineGetPtrToFirstStage(stages);
    for (const cmsStage* stage = first; stage; stage = cmsStageNext(stage))
    {
        // Comes before the stage is looked at, as tables, formulas and points have room for four
        // channels only.
        if (cmsStageInputChannels(stage) > 4 || cmsStageOutputChannels(stage) > 4) return {};
        switch (cmsStageType(stage))
        {
            case cmsSigCurveSetElemType:
                if (!AreAll(stage, IsOfIntegers)) return {};
                // Curves that change nothing are left out. If they were the first stage, later
                // curves still become a step and not levels.
                if (AreAll(stage, IsIdentity)) break;
                if (stage == first)
                    pipeline.levels = MakeTables(stage, MakeTableOfLevels);
                else
                    pipeline.steps.emplace_back(MakeCurves(stage));
                break;
            case cmsSigMatrixElemType:
                // Tighter than the test above, because a Matrix has three rows and three columns
                // beside its offsets.
                if (cmsStageInputChannels(stage) > 3 || cmsStageOutputChannels(stage) > 3) return {};
                pipeline.Add(MakeMatrix(stage));
                break;
            case cmsSigCLutElemType:
                // Must precede the new step, since Clamp looks at the last one.
                pipeline.Clamp();
                if (const std::optional<Grid> grid = MakeGrid(stage))
                    pipeline.steps.emplace_back(*grid);
                else
                    return {};
                break;
            case cmsSigXYZ2LabElemType: AddXyzToLab(pipeline); break;
            case cmsSigLab2XYZElemType: AddLabToXyz(pipeline); break;
            // An unknown stage gives up the whole pipeline; a transform is never exact in part.
            default: return {};
        }
    }
    // The results go to 16-bit levels next, so curves at the end need no formulas either.
    pipeline.Clamp();
    return pipeline;
}

/// For cmsChangeBuffersFormat. Little CMS has no public name for it.
constexpr cmsUInt32Number kCanChangeFormats = 0x02000000;

void Delete(cmsContext, void* data) { delete static_cast<ExactPipeline*>(data); }

}  // namespace

cmsBool UseExactPipeline(_cmsTransform2Fn* convert, void** userData, _cmsFreeUserDataFn* freeUserData,
                         cmsPipeline** pipeline, cmsUInt32Number* inputFormat, cmsUInt32Number* outputFormat,
                         cmsUInt32Number* flags)
try
{
    // Convert works with the 16-bit formatters, so float pixels are left to Little CMS.
    if (T_FLOAT(*inputFormat) || T_FLOAT(*outputFormat)) return FALSE;
    // Everything that can fail comes before the first assignment to the caller's pointers. When
    // this returns FALSE, they are as they were.
    std::optional<ExactPipeline> exact = MakePipeline(*pipeline);
    if (!exact) return FALSE;
    *userData = new ExactPipeline(std::move(*exact));
    *freeUserData = Delete;
    *convert = Convert;
    *flags |= kCanChangeFormats;
    return TRUE;
}
catch (const std::bad_alloc&)
{
    return FALSE;  // Little CMS is written in C
}

bool IsExact(cmsHTRANSFORM transform)
{
    // Works because UseExactPipeline sets user data only when it accepts a transform, so any other
    // use of user data in our transforms would break this test.
    return _cmsGetTransformUserData(static_cast<_cmstransform_struct*>(transform)) != nullptr;
}
