/*
 * Makes evaluators for constants, lists of constants, global parameters, references and calls with
 * leading arguments. Parameters and arguments are resolved during creation, so the evaluators hold
 * plain floats and do not ask for them again. References and calls get their target from the
 * function evaluator. Each CreateFunction keeps a WorkBudget alive until it returns, so that
 * nested creations are counted together.
 */
#include <Vyk/Correction/Functions/SimpleFunctions.h>
#include <Vyk/Correction/VykException.h>

#include "Correction/Functions/WorkBudget.h"
#include "Correction/Serialization/StoredLists.h"

#include <cmath>

using vykFoundation::Range;
using enum FunctionException::Status;

namespace
{

/// The one global parameter that counts as 1 when the image does not have it.
constexpr int kParamThatDefaultsToOne = 203;

std::vector<float> Joined(const std::vector<float>& first, const std::vector<float>& second)
{
    std::vector<float> both;
    both.reserve(first.size() + second.size());
    both.insert(both.end(), first.begin(), first.end());
    both.insert(both.end(), second.begin(), second.end());
    return both;
}

// Creates an evaluator, asks it once without parameters and throws it away. Just Eval stands
// inside the try block: what CreateFunction throws, such as the failure of a spent budget, passes
// on unchanged.
float ValueOfArgument(const FunctionData* argument, const InternalEvaluatorP* params,
                      const EvaluatorF* functions, const Range* range)
{
    const std::unique_ptr<Function> function(argument ? argument->CreateFunction(params, functions, range)
                                                      : nullptr);
    if (!function) throw FunctionException(CreationFailed);
    try
    {
        return function->Eval();
    }
    catch (...)
    {
        throw FunctionException(CreationFailed);
    }
}

}  // namespace

float Function_Constant::Eval(const std::vector<float>& parameters) const
{
    if (!parameters.empty()) throw FunctionException(TooManyParameters);
    return value_;
}

float Function_Constant::Eval() const { return value_; }

const Function* Function_Constant::CreateReduced(int, float) const
{
    throw FunctionException(CannotBeReduced);
}

float Function_ConstantList::Eval(const std::vector<float>& parameters) const
{
    if (parameters.size() > 1) throw FunctionException(TooManyParameters);
    if (parameters.empty()) throw FunctionException(NotEnoughParameters);
    // The fraction is cut off, so 2.9 picks element 2 and -0.5 picks element 0.
    const double index = std::trunc(parameters[0]);
    // Written as a negation so that NaN is refused too. The test has to precede the cast, because
    // converting a value outside the range of size_t is undefined.
    if (!(index >= 0 && index < static_cast<double>(values_.size()))) throw FunctionException(BadParameter);
    return values_[static_cast<std::size_t>(index)];
}

// Without an index the answer is the number of elements, from which a caller can tell the valid
// indices.
float Function_ConstantList::Eval() const { return static_cast<float>(values_.size()); }

const Function* Function_ConstantList::CreateReduced(int, float) const
{
    throw FunctionException(ReductionNotSupported);
}

// Keeps the address of the inner function, not a copy, so that function must live as long as this
// one is evaluated.
Function_DefaultParameters::Function_DefaultParameters(const Function& inner,
                                                       const std::vector<float>& defaults)
    : inner_(&inner), defaults_(defaults)
{
}

float Function_DefaultParameters::Eval(const std::vector<float>& parameters) const
{
    // Stays alive during the inner Eval, so that wrappers around wrappers add up in depth and in
    // copied values.
    const WorkBudget budget(parameters.size() + defaults_.size());
    // The defaults fill the end: parameters (1, 2) with the default (3) reach the inner function
    // as (1, 2, 3).
    return inner_->Eval(Joined(parameters, defaults_));
}

float Function_DefaultParameters::Eval() const { return Eval(std::vector<float>()); }

const Function* Function_DefaultParameters::CreateReduced(int, float) const
{
    throw FunctionException(ReductionNotSupported);
}

Function_Call::Function_Call(const Function* callee, const std::vector<float>& leadingArguments)
    : callee_(callee), leadingArguments_(leadingArguments)
{
}

float Function_Call::Eval(const std::vector<float>& parameters) const
{
    if (!callee_) throw FunctionException(EvaluationFailed);
    const WorkBudget budget(leadingArguments_.size() + parameters.size());
    // The stored arguments go in front, the other way round from default parameters: stored (5)
    // and given (2) become (5, 2).
    const std::vector<float> arguments = Joined(leadingArguments_, parameters);
    // Whatever the callee throws, a wrong parameter count included, comes out as EvaluationFailed.
    try
    {
        return callee_->Eval(arguments);
    }
    catch (...)
    {
        throw FunctionException(EvaluationFailed);
    }
}

float Function_Call::Eval() const { return Eval(std::vector<float>()); }

const Function* Function_Call::CreateReduced(int, float) const { throw FunctionException(CannotBeReduced); }

Function* FunctionData_Constant::CreateFunction(const InternalEvaluatorP*, const EvaluatorF*,
                                                const Range*) const
{
    const WorkBudget budget;
    return new Function_Constant(value_);
}

void FunctionData_Constant::Write(OutputStream& stream) const
{
    FunctionData::Write(stream);
    stream << value_;
}

void FunctionData_Constant::Read(InputStream& stream)
{
    FunctionData::Read(stream);
    stream >> value_;
}

Function* FunctionData_ConstantList::CreateFunction(const InternalEvaluatorP*, const EvaluatorF*,
                                                    const Range*) const
{
    WorkBudget budget;
    // Paid before the copy is made, one unit per value.
    budget.Spend(values_.size());
    return new Function_ConstantList(values_);
}

void FunctionData_ConstantList::Write(OutputStream& stream) const
{
    FunctionData::Write(stream);
    WriteList(stream, values_);
}

void FunctionData_ConstantList::Read(InputStream& stream)
{
    FunctionData::Read(stream);
    ReadList(stream, values_);
}

Function* FunctionData_VKParamId::CreateFunction(const InternalEvaluatorP* params, const EvaluatorF*,
                                                 const Range*) const
{
    const WorkBudget budget;
    if (!params) throw FunctionException(CreationFailed);
    // The value is read now and frozen in a constant; a change of the parameter afterwards needs a
    // new evaluator.
    if (float value = 0; params->GetGlobalParamFloat(paramId_, value)) return new Function_Constant(value);
    // A missing value gives null, not an exception. As an argument of a call, that null becomes
    // CreationFailed in ValueOfArgument.
    return paramId_ == kParamThatDefaultsToOne ? new Function_Constant(1) : nullptr;
}

void FunctionData_VKParamId::Write(OutputStream& stream) const
{
    FunctionData::Write(stream);
    stream << paramId_;
}

void FunctionData_VKParamId::Read(InputStream& stream)
{
    FunctionData::Read(stream);
    stream >> paramId_;
}

Function* FunctionData_Ref::CreateFunction(const InternalEvaluatorP*, const EvaluatorF* functions,
                                           const Range*) const
{
    // Held while the other function is created. A reference that leads back to itself thus reaches
    // the limit on depth and fails instead of overflowing the stack.
    const WorkBudget budget;
    if (!functions) throw FunctionException(NeedFunctionEvaluator);
    return functions->CreateFunction(functionId_);
}

void FunctionData_Ref::Write(OutputStream& stream) const
{
    FunctionData::Write(stream);
    stream << functionId_;
}

void FunctionData_Ref::Read(InputStream& stream)
{
    FunctionData::Read(stream);
    stream >> functionId_;
}

// The pointers pass into owning elements, so the caller must not delete them.
FunctionData_Call::FunctionData_Call(int functionId, const std::vector<FunctionData*>& parameters)
    : functionId_(functionId), parameters_(parameters.begin(), parameters.end())
{
}

std::vector<FunctionData*> FunctionData_Call::GetParameters() const
{
    std::vector<FunctionData*> parameters;
    for (const auto& parameter : parameters_)
        parameters.push_back(parameter.get());
    return parameters;
}

Function* FunctionData_Call::CreateFunction(const InternalEvaluatorP* params, const EvaluatorF* functions,
                                            const Range* range) const
{
    const WorkBudget budget;
    if (!functions) throw FunctionException(NeedFunctionEvaluator);
    // Owned here because an argument may throw below; the callee is handed over once the arguments
    // are complete.
    std::unique_ptr<Function> callee(functions->CreateFunction(functionId_));
    if (!callee) throw FunctionException(CreationFailed);

    std::vector<float> arguments;
    // Each argument is evaluated here, once per creation, and in the stored order, which is the
    // order in which the callee gets them.
    for (const auto& parameter : parameters_)
        arguments.push_back(ValueOfArgument(parameter.get(), params, functions, range));
    return new Function_Call(callee.release(), arguments);
}

void FunctionData_Call::Write(OutputStream& stream) const
{
    FunctionData::Write(stream);
    stream << functionId_;
    WriteList(stream, parameters_);
}

void FunctionData_Call::Read(InputStream& stream)
{
    FunctionData::Read(stream);
    stream >> functionId_;
    ReadList(stream, parameters_);
}
