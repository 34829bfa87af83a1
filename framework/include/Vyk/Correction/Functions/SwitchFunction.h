#pragma once

#include <Vyk/Correction/Functions/FunctionData.h>
#include <Vyk/Correction/Functions/Range.h>

#include <memory>
#include <string>
#include <vector>

/// The function of the first case whose range holds the image's parameters, or else the default. It owns
/// both.
class VYK_API FunctionData_Switch : public FunctionData
{
public:
    /// Never deletes its function, and copies share it.
    class VYK_API Case : public Serializable
    {
    public:
        Case() = default;
        Case(const vykFoundation::Range& range, FunctionData* function) : range_(range), function_(function)
        {
        }

        const vykFoundation::Range& GetRange() const { return range_; }
        const FunctionData* GetFunctionData() const { return function_; }

    protected:
        void Write(OutputStream& stream) const override;
        void Read(InputStream& stream) override;
        unsigned short GetSeVersion() const override { return MakeSeVersion(1, 0); }
        unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 0); }

    private:
        vykFoundation::Range range_;
        FunctionData* function_ = nullptr;
    };

    FunctionData_Switch() = default;
    FunctionData_Switch(const FunctionData_Switch&) = delete;
    FunctionData_Switch& operator=(const FunctionData_Switch&) = delete;
    ~FunctionData_Switch() override;

    static constexpr unsigned int _GetClassId() { return 304; }
    unsigned int GetClassId() const override { return _GetClassId(); }

    /// A case without a function ends the search with null. FunctionEvaluationException 2 when nothing
    /// applies.
    Function* CreateFunction(const InternalEvaluatorP* params, const EvaluatorF* functions,
                             const vykFoundation::Range* range) const override;

    void AddCase(const Case& added) { cases_.push_back(added); }
    void AddCase(const vykFoundation::Range& range, FunctionData* function);
    const std::vector<Case>& GetCaseList() const { return cases_; }

    /// An earlier default is not deleted: it is the caller's again.
    void SetDefaultFunctionData(FunctionData* function);
    const FunctionData* GetDefault() const { return default_.get(); }

    /// Those of the cases' ranges.
    std::vector<int> GetVKParamIds() const;
    std::vector<int> GetFunctionRefIds() const;

protected:
    /// A line for each case.
    std::string GetInfo(const InternalEvaluatorP* params, bool allTypes) const;

    void Write(OutputStream& stream) const override;
    void Read(InputStream& stream) override;

private:
    void DeleteCases();

    std::vector<Case> cases_;
    std::unique_ptr<FunctionData> default_;
};
