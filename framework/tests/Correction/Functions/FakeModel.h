/*
 * Provides the helpers for testing functions without a real correction model. The fake model
 * serves as both evaluators a function needs: it supplies parameter values from maps that a test
 * fills by hand, and creates other functions by id from its list. Since it passes itself on at
 * each creation, nested functions come back to it for their own parameters and references. The
 * free helpers shorten the writing of ids and intervals, turn exceptions into comparable numbers,
 * and store and restore objects in memory.
 */
#pragma once

#include <Vyk/Correction/Functions/FunctionInfo.h>
#include <Vyk/Correction/Functions/Range.h>

#include <map>
#include <memory>
#include <string>

namespace VykTest
{

using Floats = std::vector<float>;
using FunctionPointer = std::unique_ptr<const Function>;

inline GenericParamId Global(int id) { return {GenericParamId::kVKParam, id}; }
inline GenericParamId Free(int id) { return {GenericParamId::kFreeVariable, id}; }
inline GenericParamId Reference(int id) { return {GenericParamId::kFunctionRef, id}; }
inline Interval Closed(float min, float max) { return {min, max, true, true}; }

inline vykFoundation::Range RangeOf(const GenericParamId& id, const Interval& interval)
{
    vykFoundation::Range range;
    range.AddInterval(id, interval);
    return range;
}

/// -1 when nothing is thrown.
template <class Exception = FunctionException, class Work>
int ThrownStatus(Work work)
{
    // Only the requested exception type is turned into a status. Others pass through to the
    // caller, so a wrong type is not mistaken for the expected failure.
    try
    {
        work();
        return -1;
    }
    catch (const Exception& exception)
    {
        return exception.GetError();
    }
}

inline int EvalStatus(const Function& function, const Floats& parameters)
{
    // The value is dropped, as only the way the evaluation ends matters.
    return ThrownStatus([&] { function.Eval(parameters); });
}

inline MemoryDataObject Stored(const Serializable& object)
{
    OutputMemoryStream out;
    out << object;
    return out.GetMemoryDataObject();
}

inline void Restore(const MemoryDataObject& bytes, Serializable& object)
{
    // Reads in the format Stored writes, so the two together make a round trip.
    InputMemoryStream in(bytes);
    in >> object;
}

/// A model whose global parameters are set by hand.
struct FakeModel : InternalEvaluatorP, EvaluatorF
{
    void Add(int id, FunctionData* data, const std::string& comment = "")
    {
        // Callers hand over newly made data and do not delete it themselves.
        functions.Add(new FunctionInfo(id, data, comment, true));
    }

    FunctionPointer Create(const FunctionData& data, const vykFoundation::Range* range = nullptr) const
    {
        // The pointer may be null, because some data yields no function when a parameter is
        // missing.
        return FunctionPointer(data.CreateFunction(this, this, range));
    }

    bool GetGlobalParamFloat(int id, float& value) const override
    {
        // A missing parameter leaves the caller's value untouched, and only the result tells that
        // it is missing.
        if (numbers.contains(id)) value = numbers.at(id);
        return numbers.contains(id);
    }

    bool GetGlobalParamString(int id, std::string& value) const override
    {
        if (texts.contains(id)) value = texts.at(id);
        return texts.contains(id);
    }

    bool IsGlobalParamEvaluationSucceeded(int id) const override
    {
        return numbers.contains(id) || texts.contains(id);
    }

    bool GetGenericParamFloat(const GenericParamId& id, float& value) const override
    {
        switch (id.GetType())
        {
            case GenericParamId::kVKParam: return GetGlobalParamFloat(id.GetId(), value);
            // The value is computed on the spot, so a function that refers to itself comes back
            // here while it is still being created.
            case GenericParamId::kFunctionRef: value = GetConstantFunctionValue(id.GetId()); return true;
            case GenericParamId::kFunctionCall: value = Create(*id.GetFunctionCall())->Eval(); return true;
            // Free variables have no value in the model, as they come with each evaluation.
            default: return false;
        }
    }

    bool GetGenericParamValueList(const std::vector<GenericParamId>& ids,
                                  std::vector<GenericParamValue>& values) const override
    {
        for (const GenericParamId& id : ids)
        {
            float value = 0;
            // A free variable is listed with 0 as a placeholder, whereas any other id without a
            // value ends the whole query. Entries appended before that stay in the list.
            if (id.GetType() != GenericParamId::kFreeVariable && !GetGenericParamFloat(id, value))
                return false;
            values.emplace_back(id, value);
        }
        return true;
    }

    bool IsConstantGenericParamEvaluationSucceeded(const GenericParamId& id) const override
    {
        return IsGlobalParamEvaluationSucceeded(id.GetId());
    }

    std::string GetFunctionComment(int id) const override
    {
        return functions.Find(id) ? functions.Find(id)->GetComment() : "";
    }

    float GetConstantFunctionValue(int id) const override
    {
        // The model keeps no result, so each query creates and evaluates the function anew. The
        // temporary pointer frees it after the value is read.
        return FunctionPointer(CreateFunction(id))->Eval();
    }
    Function* CreateFunction(int id) const override { return functions.CreateFunction(id, this, this); }

    // Tests fill these directly. An id counts as evaluated once it is in either map, whatever its
    // value.
    std::map<int, float> numbers;
    std::map<int, std::string> texts;
    FunctionInfoList functions;
};

}  // namespace VykTest
