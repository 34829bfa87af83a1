#include <Vyk/Correction/Functions/InterpolatedFunctions.h>
#include <Vyk/Correction/VykException.h>

#include "Correction/Functions/WorkBudget.h"
#include "Correction/Serialization/StoredLists.h"

#include <algorithm>

using vykFoundation::Range;
using enum FunctionException::Status;

namespace
{

using Points = std::vector<std::vector<float>>;

template <class ValueAt>
float Interpolate(const Interpolator* interpolator, const std::vector<float>& place, const Points& points,
                  const ValueAt& valueAt)
{
    struct Values : Interpolator::PointEvaluator
    {
        explicit Values(const ValueAt& at) : at(at) {}
        float GetPointValue(unsigned int index) const override { return at(index); }
        const ValueAt& at;
    };
    const Values values(valueAt);

    if (!interpolator) throw FunctionException(EvaluationFailed);
    float result = 0;
    switch (interpolator->Eval(place, points, &values, result))
    {
        case Interpolator::kSuccess: return result;
        case Interpolator::kBadParameter: throw FunctionException(BadParameter);
        default: throw FunctionException(EvaluationFailed);
    }
}

/// Reading accepts any numbers of points and values.
void CheckComplete(const Points& points, std::size_t valueCount, const Interpolator* interpolator)
{
    if (!interpolator || points.empty() || valueCount < points.size() ||
        std::ranges::any_of(points, &std::vector<float>::empty))
        throw FunctionException(CreationFailed);
}

}  // namespace

Function_InterpolationOfValue::Function_InterpolationOfValue(const Points& points,
                                                             const std::vector<float>& values,
                                                             const Interpolator* interpolator)
    : points_(&points), values_(&values), interpolator_(interpolator)
{
}

float Function_InterpolationOfValue::Eval(const std::vector<float>& parameters) const
{
    return Interpolate(interpolator_, parameters, *points_, [this](unsigned int index) {
        if (index >= values_->size()) throw FunctionException(EvaluationFailed);
        return (*values_)[index];
    });
}

float Function_InterpolationOfValue::Eval() const { return Eval(std::vector<float>()); }

const Function* Function_InterpolationOfValue::CreateReduced(int, float) const
{
    throw FunctionException(ReductionNotSupported);
}

Function_InterpolationOfFunction::Function_InterpolationOfFunction(const Points& points,
                                                                   const std::vector<Function*>& functions,
                                                                   const Interpolator* interpolator)
    : functions_(functions.begin(), functions.end()), points_(points), interpolator_(interpolator)
{
}

float Function_InterpolationOfFunction::Eval(const std::vector<float>& parameters) const
{
    if (points_.empty()) throw FunctionException(EvaluationFailed);
    if (parameters.size() < points_[0].size()) throw FunctionException(NotEnoughParameters);

    const WorkBudget budget(parameters.size());
    const auto place = parameters.end() - std::ssize(points_[0]);
    const std::vector<float> arguments(parameters.begin(), place);
    return Interpolate(interpolator_, {place, parameters.end()}, points_, [&](unsigned int index) {
        if (index >= functions_.size() || !functions_[index]) throw FunctionException(EvaluationFailed);
        return functions_[index]->Eval(arguments);
    });
}

float Function_InterpolationOfFunction::Eval() const { return Eval(std::vector<float>()); }

const Function* Function_InterpolationOfFunction::CreateReduced(int, float) const
{
    throw FunctionException(ReductionNotSupported);
}

void FunctionData_InterpolationOfValue::SetDatas(const Points& points, const std::vector<float>& values,
                                                 Interpolator* interpolator)
{
    if (interpolator != interpolator_.get()) interpolator_.reset(interpolator);
    points_ = points;
    values_ = values;
}

Function* FunctionData_InterpolationOfValue::CreateFunction(const InternalEvaluatorP*, const EvaluatorF*,
                                                            const Range*) const
{
    WorkBudget budget;
    budget.Spend(points_.size());
    CheckComplete(points_, values_.size(), interpolator_.get());
    return new Function_InterpolationOfValue(points_, values_, interpolator_.get());
}

void FunctionData_InterpolationOfValue::Write(OutputStream& stream) const
{
    FunctionData::Write(stream);
    WriteList(stream, points_);
    WriteList(stream, values_);
    WriteDynObject(stream, interpolator_.get());
}

void FunctionData_InterpolationOfValue::Read(InputStream& stream)
{
    FunctionData::Read(stream);
    ReadList(stream, points_);
    ReadList(stream, values_);
    ReadDynObject(stream, interpolator_);
}

void FunctionData_InterpolationOfFunction::SetDatas(const Points& points,
                                                    const std::vector<FunctionData*>& functions,
                                                    Interpolator* interpolator)
{
    if (interpolator != interpolator_.get()) interpolator_.reset(interpolator);
    functions_ = std::vector<std::unique_ptr<FunctionData>>(functions.begin(), functions.end());
    points_ = points;
}

void FunctionData_InterpolationOfFunction::SetDatasDim1(const std::vector<float>& xs,
                                                        const std::vector<FunctionData*>& functions,
                                                        Interpolator* interpolator)
{
    Points points;
    for (const float x : xs)
        points.push_back({x});
    SetDatas(points, functions, interpolator);
}

Function* FunctionData_InterpolationOfFunction::CreateFunction(const InternalEvaluatorP* params,
                                                               const EvaluatorF* functions,
                                                               const Range* range) const
{
    WorkBudget budget;
    CheckComplete(points_, functions_.size(), interpolator_.get());
    for (const std::vector<float>& point : points_)
        budget.Spend(point.size());

    std::vector<std::unique_ptr<Function>> created;
    created.reserve(functions_.size());
    for (const auto& description : functions_)
    {
        if (!description) throw FunctionException(CreationFailed);
        created.emplace_back(description->CreateFunction(params, functions, range));
    }
    std::vector<Function*> handedOver(created.size());
    std::ranges::transform(created, handedOver.begin(), &std::unique_ptr<Function>::release);
    return new Function_InterpolationOfFunction(points_, handedOver, interpolator_.get());
}

void FunctionData_InterpolationOfFunction::Write(OutputStream& stream) const
{
    FunctionData::Write(stream);
    WriteList(stream, points_);
    WriteList(stream, functions_);
    WriteDynObject(stream, interpolator_.get());
}

void FunctionData_InterpolationOfFunction::Read(InputStream& stream)
{
    FunctionData::Read(stream);
    ReadList(stream, points_);
    ReadList(stream, functions_);
    ReadDynObject(stream, interpolator_);
}
