#pragma once

#include <Vyk/Foundation/Export.h>

#include <vector>

class CPolynome_nd;
class ParameterNormalizationInfo;

/// Evaluates one function of a model for one image: what was known of the image is folded in, the parameters
/// are the variables that stay free. Failures throw FunctionException. The engine's evaluators never change,
/// so several threads may share one.
class VYK_API Function
{
public:
    virtual ~Function();

    virtual float Eval(float first, float second) const;
    virtual float Eval(float x) const;
    virtual float Eval(const std::vector<float>& parameters) const = 0;
    virtual float Eval() const = 0;
    float Eval(int x) const { return Eval(static_cast<float>(x)); }
    float Eval(unsigned int x) const { return Eval(static_cast<float>(x)); }

    /// The function of the other parameters when one has the value; only for polynomials. The caller deletes
    /// it.
    virtual const Function* CreateReduced(int index, float value) const = 0;

    /// Null except for polynomials.
    virtual const CPolynome_nd* GetPolynom() const;
    virtual CPolynome_nd* GetPolynom();
    virtual const ParameterNormalizationInfo* GetParameterNormalizationInfo() const;
};
