/*
 * Pairs a naming of parameters with a shared list of functions, and creates and evaluates those
 * functions by id. A model serves as the context of the functions it creates: they get it for
 * looking up parameters, and a second object, References(), for functions they refer to.
 * GetThreadSafeCopy prepares a model for one image by giving the copy its own parameters and
 * references. Reading can stop after the naming when nothing else is needed.
 */
#include <Vyk/Correction/Functions/Function.h>
#include <Vyk/Correction/Models/Model.h>
#include <Vyk/Correction/Properties/GlobalParamEvaluator.h>
#include <Vyk/Correction/Serialization/Streams.h>

#include "Foundation/Log/FrameworkLog.h"

namespace
{

std::unique_ptr<const Function> Created(const Function* function)
{
    // Takes ownership of the raw pointer and makes null an exception, so callers can evaluate the
    // result at once.
    if (!function) throw FunctionEvaluationException(FunctionEvaluationException::CreationFailed);
    return std::unique_ptr<const Function>(function);
}

}  // namespace

Model::Model(const CParamsNaming& naming, std::shared_ptr<const FunctionInfoList> functions)
    : naming_(naming), functions_(std::move(functions))
{
}

Model::~Model() = default;

void Model::Set(const CParamsNaming& naming, std::shared_ptr<const FunctionInfoList> functions)
{
    naming_ = naming;
    functions_ = std::move(functions);
}

void Model::GetThreadSafeCopy(Model& copy, const GlobalParamEvaluator* evaluator) const
{
    // Must come first, since it overwrites the two members set below. The function list is shared,
    // not duplicated; the evaluator is only borrowed and must outlive its use by the copy.
    copy = *this;
    copy.parameters_ = evaluator;
    copy.references_ = &copy;
}

bool Model::HasFunction(int functionId) const { return functions_ && functions_->Find(functionId); }

Function* Model::CreateFunction(int functionId) const
{
    if (!functions_) throw FunctionEvaluationException(FunctionEvaluationException::UnknownFunction);
    return functions_->CreateFunction(functionId, this, &References());
}

float Model::GetConstantFunctionValue(int functionId) const
{
    // Asks References() rather than this model, so the function may come from another object than
    // this one.
    return Created(References().CreateFunction(functionId))->Eval(std::vector<float>());
}

bool Model::GetGlobalParamFloat(int id, float& value) const
{
    return parameters_ && parameters_->GetGlobalParamFloat(id, value);
}

bool Model::GetGlobalParamString(int id, std::string& value) const
{
    return parameters_ && parameters_->GetGlobalParamString(id, value);
}

bool Model::IsGlobalParamEvaluationSucceeded(int id) const
{
    return parameters_ && parameters_->IsGlobalParamEvaluationSucceeded(id);
}

bool Model::GetGenericParamFloat(const GenericParamId& id, float& value) const
{
    switch (id.GetType())
    {
        case GenericParamId::kVKParam: return GetGlobalParamFloat(id.GetId(), value);
        // A reference that cannot be resolved throws, whereas a missing parameter just gives
        // false.
        case GenericParamId::kFunctionRef: value = GetConstantFunctionValue(id.GetId()); return true;
        case GenericParamId::kFunctionCall:
            if (!id.GetFunctionCall()) return false;
            value = Created(id.GetFunctionCall()->CreateFunction(this, this, nullptr))->Eval();
            return true;
        default: return false;
    }
}

bool Model::GetGenericParamValueList(const std::vector<GenericParamId>& ids,
                                     std::vector<GenericParamValue>& values) const
{
    values.clear();
    for (const GenericParamId& id : ids)
    {
        // Unlike a single value, a list takes free variables and no calls.
        float value = 0;
        if (id.GetType() == GenericParamId::kFunctionCall ||
            (id.GetType() != GenericParamId::kFreeVariable && !GetGenericParamFloat(id, value)))
        {
            // The list is all or nothing: one id that fails also discards the values gathered
            // before it.
            values.clear();
            return false;
        }
        // A free variable has no value yet and is entered with 0.
        values.emplace_back(id, value);
    }
    return true;
}

bool Model::IsConstantGenericParamEvaluationSucceeded(const GenericParamId& id) const
{
    if (id.GetType() == GenericParamId::kVKParam) return IsGlobalParamEvaluationSucceeded(id.GetId());
    float ignored = 0;
    // Evaluates the function only to see whether it works, so a broken reference throws here too.
    // Calls and free variables give false.
    return id.GetType() == GenericParamId::kFunctionRef && GetGenericParamFloat(id, ignored);
}

std::string Model::GetFunctionComment(int functionId) const
{
    if (HasFunction(functionId)) return functions_->Find(functionId)->GetComment();
    constexpr int kLocation = 186;
    Vyk::LogWarningFmt("{}:{} : Wrong function id: {}", "Model::GetFunctionComment", kLocation, functionId);
    return {};
}

void Model::Write(OutputStream& out) const
{
    if (!functions_) throw StreamException(StreamException::OutputCannotWrite);
    out << naming_ << *functions_;
}

void Model::Read(InputStream& in)
{
    in >> naming_;
    // Leaves the stream before the function list and keeps the functions already held.
    if (readsOnlyNaming_) return;
    // Reads into a new list, so copies of this model that share the old one are unaffected. It is
    // attached before reading, so a failed read leaves it partly filled.
    const auto functions = std::make_shared<FunctionInfoList>();
    functions_ = functions;
    in >> *functions;
}
