#pragma once

#include <Vyk/Correction/Functions/Evaluators.h>
#include <Vyk/Correction/Functions/FunctionInfo.h>
#include <Vyk/Correction/Properties/ParamsNaming.h>

#include <memory>

class GlobalParamEvaluator;

/// A set of functions and the names of the parameters they depend on. A stored model is only read; each
/// thread evaluates on a copy that is bound to its image. What a model is bound to must outlive it.
class VYK_API Model : public Serializable, protected InternalEvaluatorP, public EvaluatorF
{
public:
    Model() = default;
    Model(const CParamsNaming& naming, std::shared_ptr<const FunctionInfoList> functions);
    Model(const Model&) = delete;
    ~Model() override;

    void Set(const CParamsNaming& naming, std::shared_ptr<const FunctionInfoList> functions);
    const CParamsNaming& GetParamsNaming() const { return naming_; }

    /// May be null.
    const FunctionInfoList* GetFunctionInfoList() const { return functions_.get(); }

    /// Who resolves references to other functions; with null, the model itself.
    void SetExternalEvaluatorF(const EvaluatorF* evaluator) { references_ = evaluator; }

    /// With null, no parameter has a value.
    void SetGlobalParamEvaluator(const GlobalParamEvaluator* evaluator) { parameters_ = evaluator; }

    /// The copy shares the functions and resolves their references itself.
    void GetThreadSafeCopy(Model& copy, const GlobalParamEvaluator* evaluator) const;

    /// Reading then stops before the functions.
    void PrepareForOnlyParamsNamingRead() { readsOnlyNaming_ = true; }

    bool HasFunction(int functionId) const;

    /// Throws FunctionEvaluationException for an unknown id. The model must outlive the function.
    Function* CreateFunction(int functionId) const override;
    float GetConstantFunctionValue(int functionId) const override;

protected:
    bool GetGlobalParamFloat(int id, float& value) const override;
    bool GetGlobalParamString(int id, std::string& value) const override;
    bool IsGlobalParamEvaluationSucceeded(int id) const override;
    bool GetGenericParamFloat(const GenericParamId& id, float& value) const override;
    bool GetGenericParamValueList(const std::vector<GenericParamId>& ids,
                                  std::vector<GenericParamValue>& values) const override;
    bool IsConstantGenericParamEvaluationSucceeded(const GenericParamId& id) const override;
    std::string GetFunctionComment(int functionId) const override;

    /// Throws StreamException without a function list.
    void Write(OutputStream& out) const override;
    void Read(InputStream& in) override;
    unsigned short GetSeVersion() const override { return MakeSeVersion(1, 0); }
    unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 0); }

private:
    Model& operator=(const Model&) = default;
    const EvaluatorF& References() const { return references_ ? *references_ : *this; }

    CParamsNaming naming_;
    std::shared_ptr<const FunctionInfoList> functions_;
    const EvaluatorF* references_ = nullptr;
    const GlobalParamEvaluator* parameters_ = nullptr;
    bool readsOnlyNaming_ = false;
};
