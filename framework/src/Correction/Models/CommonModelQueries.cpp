/*
 * Evaluates single functions of a store's common model and returns their values, with a fallback
 * when there is none. Each query makes its own copy of the model, bound to the parameters of one
 * image, builds the function by id, evaluates it and discards both. Constants go through
 * GetCommonModelConstant, optional values through ValueOr and lists through ListOf. The distortion
 * query differs: it looks into the models of the individual records. The overloads that take an
 * image build a temporary evaluator and forward to their namesakes.
 */
#include <Vyk/Correction/Functions/Function.h>
#include <Vyk/Correction/Models/CalDataStore.h>
#include <Vyk/Correction/Models/CommonModelQueries.h>

#include "Correction/Functions/WorkBudget.h"
#include "Correction/Models/ImageParameters.h"
#include "Correction/ToInteger.h"

namespace
{

constexpr int kFocusFromExif = -1010;
constexpr int kFocusRange = -1011;
constexpr int kIntegerConstant = -80041000;
constexpr int kFocalLength = -81000000;
constexpr int kFocalLengthAmbiguities = -81005200;
constexpr int kFocusDistance = -81030000;
constexpr int kDistortionRecordValue = 3011;

constexpr unsigned int kDistortionTypes = 3;
constexpr int kMaxListLength = 65536;
constexpr std::uint64_t kMaxListWork = 1 << 24;

/// A copy of the common model for one image; without functions when there is no store.
struct CommonModel : Model
{
    CommonModel(const CalDataStore* store, const GlobalParamEvaluator* evaluator)
    {
        // The copy is given its own address for resolving references, so it must be filled where
        // it will stay. A null store or one of another type fails the cast and leaves the model
        // empty.
        if (const auto* contents = dynamic_cast<const CalDataStoreImpl*>(store))
            contents->GetCommonModelThreadSafeCopy(*this, evaluator);
    }
};

template <class Action>
bool Succeeds(Action action)
{
    try
    {
        // Anything the action wrote before it threw stays written, so actions should assign their
        // result last.
        action();
        return true;
    }
    catch (...)
    {
        return false;
    }
}

/// False when the creation throws. The function may be null all the same.
bool TryCreate(const Model& model, int functionId, std::unique_ptr<const Function>& function)
{
    return Succeeds([&] { function.reset(model.CreateFunction(functionId)); });
}

bool Evaluate(const Model& model, int functionId, float& value)
{
    std::unique_ptr<const Function> function;
    if (!TryCreate(model, functionId, function)) return false;
    // A null function still counts as success and leaves value as the caller set it. Only the
    // creation is guarded; an exception from Eval reaches the caller.
    if (function) value = function->Eval();
    return true;
}

float ValueOr(float value, int functionId, const CalDataStore* store, const GlobalParamEvaluator* evaluator)
{
    // The result can be ignored because value already holds the fallback. For the focus distance,
    // a function that cannot be created gives -1.
    EvaluateCommonModelFunction(functionId, store, evaluator, value);
    return value;
}

int IntegerOf(int functionId, const CalDataStore* store, const GlobalParamEvaluator* evaluator)
{
    float value = 0;
    // A failure and a stored zero look the same to the caller: both give 0.
    return GetCommonModelConstant(functionId, store, evaluator, value) ? ToInteger(value) : 0;
}

/// A list function gives its length without an argument, and an element for its index.
std::vector<float> ListOf(int functionId, const CalDataStore* store, const GlobalParamEvaluator* evaluator)
{
    const CommonModel model(store, evaluator);
    std::unique_ptr<const Function> function;
    if (!TryCreate(model, functionId, function) || !function) return {};

    // The cost of building the function is charged again for each evaluation, so a function that
    // is expensive to build allows fewer elements. At 1000 units, and with evaluations that add
    // nothing, the 16778th evaluation passes the limit of 16777216.
    const std::uint64_t workOfCreation = WorkBudget::GetSpentWork();
    std::uint64_t work = 0;
    const auto evaluate = [&](auto... index) {
        const WorkBudget budget;  // counts what the function copies
        const float value = function->Eval(index...);
        work += workOfCreation + WorkBudget::GetSpentWork();
        return value;
    };
    const int length = ToInteger(evaluate());
    // A length of 65536 is still accepted; 65537, zero or a negative length gives an empty list.
    if (length <= 0 || length > kMaxListLength) return {};
    std::vector<float> list;
    for (int index = 0; index < length; ++index)
    {
        list.push_back(evaluate(index));
        // Too much work discards the whole list, so callers do not get a shortened one that looks
        // complete.
        if (work > kMaxListWork) return {};
    }
    return list;
}

}  // namespace

float GetCommonModelConstantValue(int functionId, const CalDataStore* store,
                                  const GlobalParamEvaluator* evaluator)
{
    // Throws when the function is unknown, cannot be built or fails to evaluate.
    // GetCommonModelConstant is the variant that reports this as false.
    return CommonModel(store, evaluator).GetConstantFunctionValue(functionId);
}

bool GetCommonModelConstant(int functionId, const CalDataStore* store, const GlobalParamEvaluator* evaluator,
                            float& value)
{
    // The assignment happens only after the evaluation has succeeded, so value is untouched on
    // failure.
    return Succeeds([&] { value = GetCommonModelConstantValue(functionId, store, evaluator); });
}

bool EvaluateCommonModelFunction(int functionId, const CalDataStore* store,
                                 const GlobalParamEvaluator* evaluator, float& value)
{
    // True does not prove that value was set: a function created as null leaves it alone. Callers
    // should give it a default first.
    return Evaluate(CommonModel(store, evaluator), functionId, value);
}

float GetCommonModelFocalLength(const CalDataStore* store, const GlobalParamEvaluator* evaluator)
{
    return ValueOr(0, kFocalLength, store, evaluator);
}

float GetCommonModelFocusDistance(const CalDataStore* store, const GlobalParamEvaluator* evaluator)
{
    return ValueOr(-1, kFocusDistance, store, evaluator);
}

std::vector<float> GetCommonModelFocalLengthAmbiguities(const CalDataStore* store,
                                                        const GlobalParamEvaluator* evaluator)
{
    return ListOf(kFocalLengthAmbiguities, store, evaluator);
}

std::vector<float> GetCommonModelFocusRange(const CalDataStore* store, const GlobalParamEvaluator* evaluator)
{
    return ListOf(kFocusRange, store, evaluator);
}

int GetCommonModelFocusFromExif(const CalDataStore* store, const GlobalParamEvaluator* evaluator)
{
    return IntegerOf(kFocusFromExif, store, evaluator);
}

int GetCommonModelIntegerConstant(const CalDataStore* store, const GlobalParamEvaluator* evaluator)
{
    return IntegerOf(kIntegerConstant, store, evaluator);
}

float GetDistortionRecordValue(const CalDataStore* store, const GlobalParamEvaluator*)
{
    const auto* contents = dynamic_cast<const CalDataStoreImpl*>(store);
    if (!contents) return 0;

    // When several records supply the value, the last one wins; when none does, the result is 0.
    float value = 0;
    for (const CalData* record : contents->GetCalDataVector())
    {
        // Tests the two lowest bits, so types 1, 2 and 3 pass while 4 is skipped.
        if (!(record->GetDefectType() & kDistortionTypes)) continue;
        CalAlgoData decoded;
        const CalAlgoData* data = record->GetAlgoData();
        // Without ready data the bytes are decoded into a local object, which leaves the record
        // unchanged. A record whose decoding throws is passed over.
        if (!data && Succeeds([&] { record->ReadAlgoData(decoded); })) data = &decoded;
        if (data) Evaluate(data->GetModel(), kDistortionRecordValue, value);
    }
    return value;
}

float GetDistortionRecordValue(const CalDataStore* store, const VYKImageBase*)
{
    // The cast selects the evaluator overload; a bare nullptr would fit both overloads and not
    // compile.
    return GetDistortionRecordValue(store, static_cast<const GlobalParamEvaluator*>(nullptr));
}

bool EvaluateCommonModelFunction(int functionId, const CalDataStore* store, const VYKImageBase* image,
                                 float& value)
{
    // The evaluator is a temporary that outlives the call, while the model copy that points to it
    // is gone by then. The overloads below depend on the same lifetime.
    return EvaluateCommonModelFunction(functionId, store, ImageParameters(store, image).get(), value);
}

float GetCommonModelFocalLength(const CalDataStore* store, const VYKImageBase* image)
{
    return GetCommonModelFocalLength(store, ImageParameters(store, image).get());
}

float GetCommonModelFocusDistance(const CalDataStore* store, const VYKImageBase* image)
{
    return GetCommonModelFocusDistance(store, ImageParameters(store, image).get());
}

std::vector<float> GetCommonModelFocalLengthAmbiguities(const CalDataStore* store, const VYKImageBase* image)
{
    return GetCommonModelFocalLengthAmbiguities(store, ImageParameters(store, image).get());
}

std::vector<float> GetCommonModelFocusRange(const CalDataStore* store, const VYKImageBase* image)
{
    return GetCommonModelFocusRange(store, ImageParameters(store, image).get());
}

int GetCommonModelFocusFromExif(const CalDataStore* store, const VYKImageBase* image)
{
    return GetCommonModelFocusFromExif(store, ImageParameters(store, image).get());
}

int GetCommonModelIntegerConstant(const CalDataStore* store, const VYKImageBase* image)
{
    return GetCommonModelIntegerConstant(store, ImageParameters(store, image).get());
}
