/*
 * Joins a common model and an algorithm's model so that they answer as one. A function id is
 * looked up in the algorithm model first and in the common model second, so the algorithm can
 * override shared functions. SetModels copies both models and ties them to one object for
 * resolving references; Build then creates functions from whichever copy owns the id. On top of
 * that, the code derives the conversion between pixels and sensor units from bounds and
 * orientation flags stored as constant functions.
 */
#include <Vyk/Correction/Functions/Function.h>
#include <Vyk/Correction/Models/CompositeModel.h>
#include <Vyk/Correction/VykException.h>

#include "Correction/EngineLog.h"
#include "Correction/ToInteger.h"

namespace
{

using Conversion = CConversionPixelUniteCapteur;

constexpr int kSensorMinX = 2100;
constexpr int kSensorMaxX = 2101;
constexpr int kSensorMinY = 2102;
constexpr int kSensorMaxY = 2103;
constexpr int kRotationFlipFlags = 2104;
constexpr int kImageWidth = -81072000;
constexpr int kImageHeight = -81073000;

constexpr const char* kCreateFunction = "CompositeModel::CreateFunction";

/// Asks for the orientation last, so that a missing bound is what gets reported.
template <class Orientation>
Conversion ConversionOf(const CompositeModel& model, int width, int height, Orientation orientation)
{
    const float minX = model.GetConstantFunctionValue(kSensorMinX);
    const float maxX = model.GetConstantFunctionValue(kSensorMaxX);
    const float minY = model.GetConstantFunctionValue(kSensorMinY);
    const float maxY = model.GetConstantFunctionValue(kSensorMaxY);
    return {width, height, minX, maxX, minY, maxY, orientation()};
}

Vyk::ImageOrientation StoredOrientation(const CompositeModel& model)
{
    const int flags = ToInteger(model.GetConstantFunctionValue(kRotationFlipFlags));
    return Conversion::ConvertImageOrientation(static_cast<Conversion::RotationFlipFlags>(flags));
}

}  // namespace

CompositeModel::CompositeModel(const Model* common, const Model* algo, Vyk::ImageOrientation orientation)
    : orientation_(orientation)
{
    SetModels(common, algo);
}

CompositeModel::~CompositeModel() = default;

void CompositeModel::Adopt(const Model* model, Model& copy)
{
    // Stands in for a null model, so that the copy is emptied instead of keeping functions from an
    // earlier SetModels.
    const Model absent;
    (model ? *model : absent).GetThreadSafeCopy(copy, nullptr);
    // Has to follow the copying, which points the model's references at itself.
    copy.SetExternalEvaluatorF(&references_);
}

void CompositeModel::SetModels(const Model* common, const Model* algo)
{
    // Copying resets the parameter evaluator to null, so SetGlobalParamEvaluator must be called
    // again after each SetModels.
    Adopt(common, common_);
    Adopt(algo, algo_);
}

void CompositeModel::SetGlobalParamEvaluator(const GlobalParamEvaluator* evaluator)
{
    common_.SetGlobalParamEvaluator(evaluator);
    algo_.SetGlobalParamEvaluator(evaluator);
}

const Model* CompositeModel::OwnerOf(int functionId) const
{
    if (algo_.HasFunction(functionId)) return &algo_;
    return common_.HasFunction(functionId) ? &common_ : nullptr;
}

bool CompositeModel::HasFunction(int functionId) const { return OwnerOf(functionId) != nullptr; }

std::string CompositeModel::GetFunctionComment(int functionId) const
{
    const Model* owner = OwnerOf(functionId);
    // An owner is known to hold the function, so neither its list nor the result of Find can be
    // null here.
    return owner ? owner->GetFunctionInfoList()->Find(functionId)->GetComment() : std::string();
}

Function* CompositeModel::Build(int functionId) const
{
    const auto logFailure = [&](const std::string& reason) {
        LogEngine(VYKLog::ERROR_LEVEL, "%s: Cannot create function for id=%i: %s", kCreateFunction,
                  functionId, reason.c_str());
    };

    try
    {
        // May return null, which is the one failure that Build passes on without logging or
        // throwing.
        if (const Model* owner = OwnerOf(functionId)) return owner->CreateFunction(functionId);
        LogEngine(VYKLog::ERROR_LEVEL, "%s: Function \"%i\" was not found in common and algo models.",
                  kCreateFunction, functionId);
    }
    catch (const RangeException& exception)
    {
        logFailure("Range exception caught: " + exception.GetDescription());
    }
    catch (const VykException& exception)
    {
        logFailure(exception.GetDescription());
    }
    catch (...)
    {
        logFailure("Unknown exception caught.");
    }
    // Reached when the id is unknown and after each catch above, so callers see one exception type
    // whatever the cause; the log tells them apart.
    throw FunctionEvaluationException(FunctionEvaluationException::CreationFailed);
}

Function* CompositeModel::CreateFunction(int functionId) const
{
    // Turns the null that Build may return into an exception, so callers of this method get a
    // function or a throw.
    if (Function* const function = Build(functionId)) return function;
    LogEngine(VYKLog::INFO_LEVEL, "%s: The image lacks a value that function %i needs.", kCreateFunction,
              functionId);
    throw FunctionEvaluationException(FunctionEvaluationException::CreationFailed);
}

float CompositeModel::GetConstantFunctionValue(int functionId) const
{
    const std::unique_ptr<const Function> function(Build(functionId));
    // Uses Build directly to report a null function as UnknownFunction. An id that neither model
    // has arrives as CreationFailed instead.
    if (!function) throw FunctionEvaluationException(FunctionEvaluationException::UnknownFunction);
    return function->Eval(std::vector<float>());
}

Conversion CompositeModel::GetConversionPixelUniteCapteur(int width, int height) const
{
    // Zero asks for the size stored in the model, separately for each side: with 0 and 3000 only
    // the width is evaluated.
    if (width == 0) width = ToInteger(GetConstantFunctionValue(kImageWidth));
    if (height == 0) height = ToInteger(GetConstantFunctionValue(kImageHeight));
    return ConversionOf(*this, width, height,
                        [&] { return orientation_.ComposeWith(StoredOrientation(*this)); });
}

Conversion GetConversionPixelUniteCapteur(const CompositeModel* model, int width, int height,
                                          bool ignoreOrientation)
{
    // The sizes are used as given, so a zero is not replaced here, and model must not be null.
    // When the orientation is ignored its function is not evaluated, so a model without it still
    // works.
    return ConversionOf(*model, width, height, [&] {
        return ignoreOrientation ? Vyk::ImageOrientation() : StoredOrientation(*model);
    });
}
