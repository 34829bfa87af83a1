#pragma once

#include <Vyk/Correction/Functions/Evaluators.h>
#include <Vyk/Correction/Functions/Function.h>
#include <Vyk/Correction/Functions/GenericParamId.h>
#include <Vyk/Correction/Serialization/ClassRegistry.h>

#include <vector>

namespace vykFoundation
{
class Range;
}

/// The stored description of a function, from which an evaluator is made for each image.
class VYK_API FunctionData : public Serializable, public DynObject
{
public:
    /// The caller deletes the evaluator, before the description. The range is the domain in which the
    /// description is used, if any. Gives null or throws when there is no evaluator for the image:
    /// - FunctionException 7 when the kind needs the functions, 9 when it needs the parameters or the
    ///   description is incomplete;
    /// - FunctionEvaluationException 3 when references run in a circle or ask for unreasonable work.
    virtual Function* CreateFunction(const InternalEvaluatorP* params, const EvaluatorF* functions,
                                     const vykFoundation::Range* range) const = 0;

    /// In the order of the function's variables. The free ones come last.
    const std::vector<GenericParamId>& GetGenericParamIdList() const { return paramIds_; }
    void SetGenericParamIdList(const std::vector<GenericParamId>& ids) { paramIds_ = ids; }

protected:
    /// What the stored form of every kind starts with.
    void Write(OutputStream& stream) const override;
    void Read(InputStream& stream) override;
    unsigned short GetSeVersion() const override { return MakeSeVersion(1, 0); }
    unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 0); }

private:
    std::vector<GenericParamId> paramIds_;
};
