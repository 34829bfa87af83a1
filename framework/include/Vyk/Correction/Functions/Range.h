#pragma once

#include <Vyk/Correction/Functions/Evaluators.h>
#include <Vyk/Correction/Functions/Interval.h>

#include <map>
#include <string>
#include <vector>

namespace vykFoundation
{

/// A domain of parameter values, in which one case of a function applies.
class VYK_API Range : public Serializable
{
public:
    using IntervalLists = std::map<GenericParamId, std::vector<Interval>>;
    using StringLists = std::map<GenericParamId, std::vector<std::string>>;
    using EvaluationErrors = std::map<GenericParamId, unsigned int>;

    /// An empty list adds no entry.
    void AddInterval(const GenericParamId& id, const Interval& interval);
    void AddIntervalList(const GenericParamId& id, const std::vector<Interval>& intervals);

    /// Values match whatever their case. "abc*" matches what starts with "ab": the character before the star
    /// does not count.
    void AddString(const GenericParamId& id, const std::string& pattern);
    void AddStringList(const GenericParamId& id, const std::vector<std::string>& patterns);

    /// The domain applies only when the parameter has no value.
    void SetEvaluationError(const GenericParamId& id);

    /// False when the id has no entry.
    bool GetIntervalList(const GenericParamId& id, std::vector<Interval>& intervals) const;
    bool GetStringList(const GenericParamId& id, std::vector<std::string>& patterns) const;

    const IntervalLists& GetGPID2IntervalList() const { return intervals_; }
    const StringLists& GetGPID2StringList() const { return strings_; }
    const EvaluationErrors& GetGPID2EvaluationError() const { return evaluationErrors_; }

    /// Polynomials map their inputs onto this interval unless it is empty.
    const Interval& GetNormalizedInterval() const { return normalizedInterval_; }
    void SetNormalizedInterval(const Interval& interval) { normalizedInterval_ = interval; }
    bool MustNormalize() const { return !normalizedInterval_.IsEmpty(); }

    /// Whether the argument lies inside this domain. Texts are compared exactly, not as patterns.
    bool IsIntervalIncluded(const GenericParamId& id, const Interval& interval) const;
    bool IsIntervalListIncluded(const GenericParamId& id, const std::vector<Interval>& intervals) const;
    bool IsStringIncluded(const GenericParamId& id, const std::string& text) const;
    bool IsStringListIncluded(const GenericParamId& id, const std::vector<std::string>& texts) const;
    bool IsRangeIncluded(const Range& other) const;

    /// Free variables are not tested. Throws RangeException when a value cannot be had.
    bool ContainsCurrentValues(const InternalEvaluatorP* evaluator) const;

    /// An id is listed once for each kind of entry that it has.
    std::vector<int> GetVKParamIds() const;
    std::vector<int> GetFunctionRefIds() const;

    /// One line for messages; with an evaluator it shows the current values too. Throws
    /// FunctionEvaluationException 3 rather than write megabytes.
    std::string GetInfo(const InternalEvaluatorP* evaluator, bool allTypes) const;

    /// Ignores the normalised interval.
    bool operator==(const Range& other) const;

protected:
    void Write(OutputStream& stream) const override;
    void Read(InputStream& stream) override;
    unsigned short GetSeVersion() const override { return MakeSeVersion(1, 0); }
    unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 0); }

private:
    bool ContainsCurrentValue(const GenericParamId& id, const InternalEvaluatorP* evaluator) const;
    std::vector<int> IdsOfType(unsigned short type) const;

    IntervalLists intervals_;
    StringLists strings_;
    EvaluationErrors evaluationErrors_;
    Interval normalizedInterval_;
};

}  // namespace vykFoundation
