#pragma once

#include <Vyk/Correction/Functions/GenericParamId.h>

#include <string>
#include <vector>

class Function;

/// Gives function descriptions the values of their parameters for one image.
class VYK_API InternalEvaluatorP
{
public:
    virtual ~InternalEvaluatorP();

    virtual bool GetGlobalParamFloat(int id, float& value) const = 0;
    virtual bool GetGlobalParamString(int id, std::string& value) const = 0;
    virtual bool IsGlobalParamEvaluationSucceeded(int id) const = 0;
    virtual bool GetGenericParamFloat(const GenericParamId& id, float& value) const = 0;

    /// One value for each id; 0 for a free variable.
    virtual bool GetGenericParamValueList(const std::vector<GenericParamId>& ids,
                                          std::vector<GenericParamValue>& values) const = 0;
    virtual bool IsConstantGenericParamEvaluationSucceeded(const GenericParamId& id) const = 0;
    virtual std::string GetFunctionComment(int functionId) const = 0;
};

/// Gives function descriptions the other functions of their model.
class VYK_API EvaluatorF
{
public:
    virtual ~EvaluatorF();

    virtual float GetConstantFunctionValue(int functionId) const = 0;

    /// The caller deletes it. May be null.
    virtual Function* CreateFunction(int functionId) const = 0;
};
