#include <Vyk/Correction/Functions/GridFunction.h>
#include <Vyk/Correction/Functions/Range.h>

#include "Correction/Functions/Fail.h"
#include "Correction/Functions/WorkBudget.h"
#include "Correction/Serialization/StoredLists.h"
#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include <boost/container/small_vector.hpp>

using vykFoundation::Range;
using enum FunctionException::Status;

namespace
{

using Axes = std::vector<std::vector<float>>;

/// a * b + c, or the largest number when that does not fit.
std::uint64_t MultiplyAdd(std::uint64_t a, std::uint64_t b, std::uint64_t c)
{
    std::uint64_t result = 0;
    const bool overflows =
        __builtin_mul_overflow(a, b, &result) || __builtin_add_overflow(result, c, &result);
    return overflows ? std::numeric_limits<std::uint64_t>::max() : result;
}

// The failures stand apart, which keeps the code that runs for each pixel small.

[[noreturn, gnu::cold, gnu::noinline]] void FailOnCount(std::size_t count, std::size_t dimension)
{
    Vyk::LogErrorFmt("{}:{} : Too {} parameters ({}) for Function_XMap with dimension {}",
                     "Function_XMap::Eval", __LINE__, count > dimension ? "many" : "few", count, dimension);
    Fail(count > dimension ? TooManyParameters : NotEnoughParameters);
}

[[noreturn, gnu::cold, gnu::noinline]] void FailOnIndex(std::uint64_t index, std::size_t size)
{
    Vyk::LogErrorFmt("{}:{} : Trying to access index {} of vector m_vfOutput with size {}",
                     "Function_XMap::GetOutput", __LINE__, index, size);
    Fail(BadParameter);
}

/// The coordinates of a look-up, without a copy that joins them.
struct Place
{
    float operator[](std::size_t axis) const
    {
        return axis < fixed.size() ? fixed[axis] : free[axis - fixed.size()];
    }

    std::span<const float> fixed, free;
};

/// The lower of the two neighbouring nodes around x, or nearest to it; 0 when there is only one.
[[gnu::always_inline]] inline std::size_t GetBilinearIndex(const std::vector<float>& nodes, float x)
{
    std::size_t low = 0, high = nodes.size() - 1;
    if (high < 2 || nodes[low] == x) return low;
    if (nodes[high] == x) return high - 1;
    while (high - low > 1)
    {
        const std::size_t middle = (low + high) / 2;
        if (nodes[middle] > x)
            high = middle;
        else if (nodes[middle] == x)
            return middle;
        else
            low = middle;
    }
    return low;
}

std::size_t GetNearestNeighbourIndex(const std::vector<float>& nodes, float x)
{
    const std::size_t low = GetBilinearIndex(nodes, x), high = std::min(low + 1, nodes.size() - 1);
    return x - nodes[low] > nodes[high] - x ? high : low;
}

float GetNearestNeighbour(const Axes& axes, const std::vector<float>& outputs, const Place& place)
{
    std::uint64_t index = 0;
    for (std::size_t d = 0; d < axes.size(); ++d)
    {
        if (axes[d].empty()) Fail(EvaluationFailed);
        index = MultiplyAdd(index, axes[d].size(), GetNearestNeighbourIndex(axes[d], place[d]));
    }
    if (index >= outputs.size()) FailOnIndex(index, outputs.size());
    return outputs[index];
}

/// The extent of a grid's cell along one axis.
struct Side
{
    std::size_t nodeCount, low;
    float weights[2];  ///< of the lower and the upper node, times the span
};

/// Sums the corners of the cell. The order of the sum decides its last bit: up to three axes the last one
/// varies fastest, beyond that the first.
template <class Cell>
[[gnu::always_inline]] inline float GetLinearInterpolation(const Cell& cell, const float* outputs)
{
    const std::size_t dimension = cell.size();
    const std::size_t cornerCount = std::size_t{1} << dimension;
    float sum = 0;
#pragma GCC unroll 8
    for (std::size_t corner = 0; corner < cornerCount; ++corner)
    {
        float weight = 1;
        std::size_t index = 0;
#pragma GCC unroll 3
        for (std::size_t d = 0; d < dimension; ++d)
        {
            const std::size_t isUpper = corner >> (dimension <= 3 ? dimension - 1 - d : d) & 1;
            weight *= cell[d].weights[isUpper];
            index = index * cell[d].nodeCount + cell[d].low + isUpper;
        }
        sum += weight * outputs[index];
    }
    return sum;
}

template <std::size_t Dimension>
auto MakeCell(std::size_t dimension)
{
    if constexpr (Dimension == std::dynamic_extent)
        return boost::container::small_vector<Side, 8>(dimension);
    else
        return std::array<Side, Dimension>();
}

/// A known dimension lets the loops unroll and the cell stay in registers.
template <std::size_t Dimension>
[[gnu::noinline]] float GetBilinear(const Axes& axes, const std::vector<float>& outputs, const Place& place)
{
    auto cell = MakeCell<Dimension>(axes.size());
    const std::size_t dimension = cell.size();
    std::uint64_t lastCorner = 0;
    float volume = 1;
    bool isFlat = false;
#pragma GCC unroll 3
    for (std::size_t d = 0; d < dimension; ++d)
    {
        const std::vector<float>& nodes = axes[d];
        if (nodes.empty()) Fail(EvaluationFailed);
        const float x = std::min(std::max(place[d], nodes.front()), nodes.back());
        const std::size_t low = GetBilinearIndex(nodes, x), high = std::min(low + 1, nodes.size() - 1);
        const float span = nodes[high] - nodes[low];
        cell[d] = {nodes.size(), low, {nodes[high] - x, x - nodes[low]}};
        lastCorner = MultiplyAdd(lastCorner, nodes.size(), high);
        volume *= span;
        isFlat |= !(std::abs(span) >= std::numeric_limits<float>::min());
    }

    // Past these two, the corners are distinct outputs: the file's size bounds their number.
    if (lastCorner >= outputs.size()) FailOnIndex(lastCorner, outputs.size());
    if (isFlat || volume == 0) Fail(DivideByZero);
    return GetLinearInterpolation(cell, outputs.data()) / volume;
}

/// What one evaluation reads at most.
std::uint64_t CornerCount(std::size_t dimension, std::size_t outputCount)
{
    return std::min<std::uint64_t>(std::uint64_t{1} << std::min<std::size_t>(dimension, 63), outputCount);
}

}  // namespace

Function_XMap::Function_XMap(eInterpolationType type, const Axes& axes, const std::vector<float>& outputs,
                             const std::vector<float>& fixedCoordinates)
    : Function_XMap(std::make_shared<Grid>(axes, outputs), type, fixedCoordinates)
{
}

Function_XMap::Function_XMap(std::shared_ptr<const Grid> grid, eInterpolationType type,
                             std::vector<float> fixedCoordinates)
    : grid_(std::move(grid)), type_(type), fixedCoordinates_(std::move(fixedCoordinates))
{
}

float Function_XMap::LookUp(std::span<const float> parameters) const
{
    const auto& [axes, outputs] = *grid_;
    if (axes.empty() && outputs.size() == 1) return outputs[0];
    const std::size_t count = fixedCoordinates_.size() + parameters.size();
    if (count != axes.size()) FailOnCount(count, axes.size());
    if (type_ != kNearestNeighbour && type_ != kMultilinear) Fail(NotImplemented);
    if (count == 0) return 0;

    const Place place{fixedCoordinates_, parameters};
    if (type_ == kNearestNeighbour) return GetNearestNeighbour(axes, outputs, place);
    switch (count)
    {
        case 1: return GetBilinear<1>(axes, outputs, place);
        case 2: return GetBilinear<2>(axes, outputs, place);
        case 3: return GetBilinear<3>(axes, outputs, place);
        default: return GetBilinear<std::dynamic_extent>(axes, outputs, place);
    }
}

float Function_XMap::Eval(float first, float second) const { return LookUp(std::array{first, second}); }
float Function_XMap::Eval(float x) const { return LookUp({&x, 1}); }
float Function_XMap::Eval(const std::vector<float>& parameters) const { return LookUp(parameters); }
float Function_XMap::Eval() const { return LookUp({}); }

const Function* Function_XMap::CreateReduced(int, float) const { Fail(CannotBeReduced); }

FunctionData_XMap::FunctionData_XMap() : grid_(std::make_shared<Function_XMap::Grid>()) {}

FunctionData_XMap::FunctionData_XMap(int dimensions, int nodeCount, Function_XMap::eInterpolationType type)
    : FunctionData_XMap()
{
    SetInterpolationType(type);
    SetDimensions(dimensions);
    nodeCount_ = nodeCount;
}

Function_XMap::Grid& FunctionData_XMap::OwnGrid()
{
    if (grid_.use_count() > 1) grid_ = std::make_shared<Function_XMap::Grid>(*grid_);
    return *grid_;
}

bool FunctionData_XMap::AddInput(float value, int index)
{
    // A stored grid may have fewer axes than it claims.
    const std::int64_t axisCount = std::min<std::int64_t>(dimensions_, std::ssize(grid_->axes));
    if (index < 0 || index >= axisCount)
        return Vyk::FailFmt("{}:{} : Cannot add input value {}: index {} is out of range [0, {}]",
                            "FunctionData_XMap::AddInput", __LINE__, value, index, axisCount - 1);
    std::vector<float>& nodes = OwnGrid().axes[index];
    if (std::ranges::find(nodes, value) == nodes.end()) nodes.push_back(value);
    return true;
}

void FunctionData_XMap::AddOutput(float value) { OwnGrid().outputs.push_back(value); }

void FunctionData_XMap::SetDimensions(int dimensions)
{
    if (dimensions < 0) Fail(BadParameter);
    OwnGrid().axes.resize(dimensions);
    dimensions_ = dimensions;
}

void FunctionData_XMap::SetInterpolationType(Function_XMap::eInterpolationType type)
{
    if (type < Function_XMap::kNearestNeighbour || type > Function_XMap::kReserved) Fail(BadParameter);
    type_ = type;
}

bool FunctionData_XMap::Validate(const InternalEvaluatorP* params, CheckType check, const Range* range) const
{
    constexpr const char* kName = "FunctionData_XMap::Validate";
    const auto where = [&] { return range ? "in range: " + range->GetInfo(params, true) : ""; };
    const auto& [axes, outputs] = *grid_;
    if (std::ssize(axes) != dimensions_)
        return Vyk::FailFmt(
            "{}:{}: Inconsistent values m_vvfInput.size() = {}, m_ulDimensions = {} for created "
            "FunctionData_XMap {}",
            kName, __LINE__, axes.size(), dimensions_, where());

    std::uint64_t nodeCount = 1;
    for (std::size_t d = 0; d < axes.size(); ++d)
    {
        if (axes[d].empty())
            return Vyk::FailFmt("{}:{}: Empty input line {} in m_vvInput for created FunctionData_XMap {}",
                                kName, __LINE__, d, where());
        nodeCount = MultiplyAdd(nodeCount, axes[d].size(), 0);
    }
    if (check == kExactOutputCount && outputs.size() != nodeCount)
        return Vyk::FailFmt(
            "{}:{}: m_vfOutput size ({}) != Mul_i(m_vvInput[i].size()) ({}) for created FunctionData_XMap {}",
            kName, __LINE__, outputs.size(), nodeCount, where());
    if (check == kWarnOfMissingOutputs && outputs.size() < nodeCount)
    {
        WorkBudget().Spend(WorkBudget::kWorkOfLogLine);
        Vyk::LogWarningFmt(
            "{}:{}: m_vfOutput size ({}) < Mul_i(m_vvInput[i].size()) ({}) for created FunctionData_XMap {}",
            kName, __LINE__, outputs.size(), nodeCount, where());
    }
    return true;
}

Function* FunctionData_XMap::CreateFunction(const InternalEvaluatorP* params, const EvaluatorF*,
                                            const Range* range) const
{
    // The grid is shared, not copied; but other descriptions evaluate it while they are created.
    WorkBudget budget;
    const auto& [axes, outputs] = *grid_;
    budget.Spend(GetGenericParamIdList().size() + axes.size());
    if (type_ == Function_XMap::kMultilinear) budget.Spend(CornerCount(axes.size(), outputs.size()));

    std::vector<GenericParamValue> values;
    if (!params || !params->GetGenericParamValueList(GetGenericParamIdList(), values))
    {
        Vyk::LogErrorFmt("{}:{}: Failed to get parameters value list", "FunctionData_XMap::CreateFunction",
                         __LINE__);
        Fail(CreationFailed);
    }
    if (!Validate(params, kWarnOfMissingOutputs, range)) Fail(CreationFailed);

    std::vector<float> fixedCoordinates;
    for (const GenericParamValue& value : values)
        if (value.IsBound()) fixedCoordinates.push_back(value.GetValue());
    return new Function_XMap(grid_, type_, std::move(fixedCoordinates));
}

void FunctionData_XMap::Write(OutputStream& stream) const
{
    FunctionData::Write(stream);
    stream << dimensions_ << nodeCount_ << static_cast<int>(type_);
    WriteList(stream, grid_->axes);
    WriteList(stream, grid_->outputs);
}

void FunctionData_XMap::Read(InputStream& stream)
{
    FunctionData::Read(stream);
    int type = 0;
    stream >> dimensions_ >> nodeCount_ >> type;
    type_ = static_cast<Function_XMap::eInterpolationType>(type);
    Function_XMap::Grid& grid = OwnGrid();
    ReadList(stream, grid.axes);
    ReadList(stream, grid.outputs);
}
