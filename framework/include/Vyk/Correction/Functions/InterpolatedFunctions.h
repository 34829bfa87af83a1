#pragma once

#include <Vyk/Correction/Functions/FunctionData.h>
#include <Vyk/Correction/Functions/Interpolator.h>

#include <memory>
#include <vector>

/// Interpolates between values; its parameters are the coordinates of the place.
class VYK_API Function_InterpolationOfValue : public Function
{
public:
    /// All three must outlive it.
    Function_InterpolationOfValue(const std::vector<std::vector<float>>& points,
                                  const std::vector<float>& values, const Interpolator* interpolator);

    using Function::Eval;
    float Eval(const std::vector<float>& parameters) const override;
    float Eval() const override;
    const Function* CreateReduced(int index, float value) const override;

private:
    const std::vector<std::vector<float>>* points_;
    const std::vector<float>* values_;
    const Interpolator* interpolator_;
};

/// Interpolates between functions. Its last parameters are the coordinates of the place, those before them go
/// to the functions.
class VYK_API Function_InterpolationOfFunction : public Function
{
public:
    /// Takes the functions over. The interpolator must outlive it.
    Function_InterpolationOfFunction(const std::vector<std::vector<float>>& points,
                                     const std::vector<Function*>& functions,
                                     const Interpolator* interpolator);
    Function_InterpolationOfFunction(const Function_InterpolationOfFunction&) = delete;
    Function_InterpolationOfFunction& operator=(const Function_InterpolationOfFunction&) = delete;

    using Function::Eval;
    float Eval(const std::vector<float>& parameters) const override;
    float Eval() const override;
    const Function* CreateReduced(int index, float value) const override;

private:
    std::vector<std::unique_ptr<Function>> functions_;
    std::vector<std::vector<float>> points_;
    const Interpolator* interpolator_;
};

class VYK_API FunctionData_InterpolationOfValue : public FunctionData
{
public:
    static constexpr unsigned int _GetClassId() { return 305; }
    unsigned int GetClassId() const override { return _GetClassId(); }
    Function* CreateFunction(const InternalEvaluatorP* params, const EvaluatorF* functions,
                             const vykFoundation::Range* range) const override;

    /// One value for each point. Takes the interpolator over; copies of the description share it.
    void SetDatas(const std::vector<std::vector<float>>& points, const std::vector<float>& values,
                  Interpolator* interpolator);

protected:
    void Write(OutputStream& stream) const override;
    void Read(InputStream& stream) override;

private:
    std::vector<std::vector<float>> points_;
    std::vector<float> values_;
    std::shared_ptr<const Interpolator> interpolator_;
};

class VYK_API FunctionData_InterpolationOfFunction : public FunctionData
{
public:
    static constexpr unsigned int _GetClassId() { return 306; }
    unsigned int GetClassId() const override { return _GetClassId(); }
    Function* CreateFunction(const InternalEvaluatorP* params, const EvaluatorF* functions,
                             const vykFoundation::Range* range) const override;

    /// One function for each point. Takes them and the interpolator over.
    virtual void SetDatas(const std::vector<std::vector<float>>& points,
                          const std::vector<FunctionData*>& functions, Interpolator* interpolator);

    /// For points of one coordinate.
    virtual void SetDatasDim1(const std::vector<float>& xs, const std::vector<FunctionData*>& functions,
                              Interpolator* interpolator);

protected:
    void Write(OutputStream& stream) const override;
    void Read(InputStream& stream) override;

private:
    std::vector<std::vector<float>> points_;
    std::vector<std::unique_ptr<FunctionData>> functions_;
    std::unique_ptr<Interpolator> interpolator_;
};
