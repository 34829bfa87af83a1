/*
 * Pairs small evaluators, derived from Function, with descriptions derived from FunctionData. A
 * description keeps a number, a list or an id, is stored through Write and Read, and builds an
 * evaluator in CreateFunction. Two evaluators wrap another function and fix part of its parameters
 * from opposite ends: Function_DefaultParameters supplies the last ones, Function_Call the first.
 * The wrappers own what they wrap, and FunctionData_Call owns its parameter descriptions, whereas
 * functions and global parameters of the model are named by id only.
 */
#pragma once

#include <Vyk/Correction/Functions/FunctionData.h>

#include <cstdint>
#include <memory>
#include <vector>

/// Takes no parameter.
class VYK_API Function_Constant : public Function
{
public:
    explicit Function_Constant(float value) : value_(value) {}

    using Function::Eval;
    // Function also has forms for one and two floats. The using line keeps them callable on this
    // type; without it, the two overrides here would hide them.
    float Eval(const std::vector<float>& parameters) const override;
    float Eval() const override;
    const Function* CreateReduced(int index, float value) const override;

private:
    // The evaluator's own copy, so it does not depend on the object that the number came from.
    float value_;
};

/// Its one parameter is the index of a value. Eval() alone gives their number.
class VYK_API Function_ConstantList : public Function
{
public:
    explicit Function_ConstantList(const std::vector<float>& values) : values_(values) {}

    using Function::Eval;
    float Eval(const std::vector<float>& parameters) const override;
    // The count is returned as a float, which is exact up to 16777216; above that, odd counts are
    // rounded.
    float Eval() const override;
    const Function* CreateReduced(int index, float value) const override;

private:
    std::vector<float> values_;
};

/// Another function whose last parameters are given.
class VYK_API Function_DefaultParameters : public Function
{
public:
    /// Takes the function over, which must come from new.
    Function_DefaultParameters(const Function& inner, const std::vector<float>& defaults);

    using Function::Eval;
    float Eval(const std::vector<float>& parameters) const override;
    float Eval() const override;
    const Function* CreateReduced(int index, float value) const override;

private:
    // The constructor's reference ends up here and is deleted with this object, so a local
    // variable or a shared function must not be passed. The unique_ptr also makes the evaluator
    // impossible to copy.
    std::unique_ptr<const Function> inner_;
    std::vector<float> defaults_;
};

/// Another function whose first parameters are given. Whatever it throws becomes FunctionException 0.
class VYK_API Function_Call : public Function
{
public:
    /// Takes the function over.
    Function_Call(const Function* callee, const std::vector<float>& leadingArguments);

    using Function::Eval;
    float Eval(const std::vector<float>& parameters) const override;
    float Eval() const override;
    const Function* CreateReduced(int index, float value) const override;

private:
    std::unique_ptr<const Function> callee_;
    // If the callee takes three parameters and two values stand here, the caller gives one, and it
    // becomes the third.
    std::vector<float> leadingArguments_;
};

// Describes a fixed number, which is 0 until the constructor, Set or Read gives another.
class VYK_API FunctionData_Constant : public FunctionData
{
public:
    FunctionData_Constant() = default;
    explicit FunctionData_Constant(float value) : value_(value) {}

    // Static, so that the id can be had without an object; GetClassId returns the same number for
    // an object known only as a FunctionData. It must differ from the ids of the other
    // descriptions, such as 300 for the polynomial and 304 for the switch.
    static constexpr unsigned int _GetClassId() { return 301; }
    unsigned int GetClassId() const override { return _GetClassId(); }
    // Virtual with one signature for these descriptions, so that a holder of a FunctionData
    // pointer, such as a switch case, can build the evaluator without knowing the class.
    Function* CreateFunction(const InternalEvaluatorP* params, const EvaluatorF* functions,
                             const vykFoundation::Range* range) const override;

    float Get() const { return value_; }
    void Set(float value) { value_ = value; }

protected:
    // Write and Read must treat the same fields in the same order. The version methods are not
    // overridden here, so the inherited ones apply.
    void Write(OutputStream& stream) const override;
    void Read(InputStream& stream) override;

private:
    float value_ = 0;
};

// Describes a list that grows only at its end, so an index once given to a value stays valid until
// Read.
class VYK_API FunctionData_ConstantList : public FunctionData
{
public:
    static constexpr unsigned int _GetClassId() { return 307; }
    unsigned int GetClassId() const override { return _GetClassId(); }
    Function* CreateFunction(const InternalEvaluatorP* params, const EvaluatorF* functions,
                             const vykFoundation::Range* range) const override;

    void AddConstant(float value) { values_.push_back(value); }
    std::uint32_t GetCount() const { return static_cast<std::uint32_t>(values_.size()); }
    // Indices start at 0, and at() checks them: with three values, 0 to 2 work and 3 throws
    // std::out_of_range. An empty list throws for index 0 too.
    float GetConstant(std::uint32_t index) const { return values_.at(index); }

protected:
    void Write(OutputStream& stream) const override;
    void Read(InputStream& stream) override;

private:
    std::vector<float> values_;
};

/// The value of a global parameter; no evaluator when the image has none.
class VYK_API FunctionData_VKParamId : public FunctionData
{
public:
    FunctionData_VKParamId() = default;
    explicit FunctionData_VKParamId(int paramId) : paramId_(paramId) {}

    static constexpr unsigned int _GetClassId() { return 302; }
    unsigned int GetClassId() const override { return _GetClassId(); }
    Function* CreateFunction(const InternalEvaluatorP* params, const EvaluatorF* functions,
                             const vykFoundation::Range* range) const override;

    int Get() const { return paramId_; }
    void Set(int paramId) { paramId_ = paramId; }

protected:
    void Write(OutputStream& stream) const override;
    void Read(InputStream& stream) override;

private:
    int paramId_ = 0;
};

/// Stands for another function of the model.
class VYK_API FunctionData_Ref : public FunctionData
{
public:
    FunctionData_Ref() = default;
    explicit FunctionData_Ref(int functionId) : functionId_(functionId) {}

    static constexpr unsigned int _GetClassId() { return 303; }
    unsigned int GetClassId() const override { return _GetClassId(); }
    Function* CreateFunction(const InternalEvaluatorP* params, const EvaluatorF* functions,
                             const vykFoundation::Range* range) const override;

    int Get() const { return functionId_; }
    // Only the number is stored. Nothing here checks that the model has such a function.
    void Set(int functionId) { functionId_ = functionId; }

protected:
    void Write(OutputStream& stream) const override;
    void Read(InputStream& stream) override;

private:
    int functionId_ = 0;
};

/// Another function of the model, with the values of descriptions as its first parameters.
class VYK_API FunctionData_Call : public FunctionData
{
public:
    FunctionData_Call() = default;

    /// Takes the descriptions over.
    FunctionData_Call(int functionId, const std::vector<FunctionData*>& parameters);
    // The parameters have a single owner, so the call cannot be copied. Declaring these also keeps
    // the compiler from adding moves, so pass the object by pointer or reference.
    FunctionData_Call(const FunctionData_Call&) = delete;
    FunctionData_Call& operator=(const FunctionData_Call&) = delete;

    static constexpr unsigned int _GetClassId() { return 309; }
    unsigned int GetClassId() const override { return _GetClassId(); }
    Function* CreateFunction(const InternalEvaluatorP* params, const EvaluatorF* functions,
                             const vykFoundation::Range* range) const override;

    int Get() const { return functionId_; }
    void Set(int functionId) { functionId_ = functionId; }

    /// They stay the call's.
    std::vector<FunctionData*> GetParameters() const;

protected:
    void Write(OutputStream& stream) const override;
    void Read(InputStream& stream) override;

private:
    int functionId_ = 0;
    // Deleted with the call, which leaves pointers from GetParameters dangling. Their order
    // matters, because they fill the called function's first parameters.
    std::vector<std::unique_ptr<FunctionData>> parameters_;
};
