#pragma once

#include <Vyk/Correction/Functions/FunctionData.h>

#include <map>
#include <memory>
#include <string>
#include <vector>

/// One function of a model: its id and its description.
class VYK_API FunctionInfo : public Serializable, public DynObject
{
public:
    FunctionInfo() = default;

    /// Takes the description over.
    FunctionInfo(int id, FunctionData* data, const std::string& comment, bool usableByCorAlgo);
    FunctionInfo(const FunctionInfo&) = delete;
    FunctionInfo& operator=(const FunctionInfo&) = delete;

    static constexpr unsigned int _GetClassId() { return 400; }
    unsigned int GetClassId() const override { return _GetClassId(); }

    const std::string& GetComment() const { return comment_; }
    void SetComment(std::string comment) { comment_ = std::move(comment); }
    int GetFunctionId() const { return functionId_; }
    void SetFunctionId(int id) { functionId_ = id; }
    bool GetIsUsableByCorAlgo() const { return isUsableByCorAlgo_; }
    void SetIsUsableByCorAlgo(bool usable) { isUsableByCorAlgo_ = usable; }
    const FunctionData* GetFunctionData() const { return data_.get(); }
    FunctionData* GetFunctionData() { return data_.get(); }

    /// Takes the description over and deletes the one that it replaces.
    void SetFunctionData(FunctionData* data);

    /// That of the description; FunctionException 9 without one.
    Function* CreateFunction(const InternalEvaluatorP* params, const EvaluatorF* functions,
                             const vykFoundation::Range* range) const;

protected:
    void Write(OutputStream& stream) const override;
    void Read(InputStream& stream) override;
    unsigned short GetSeVersion() const override { return MakeSeVersion(1, 0); }
    unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 0); }

private:
    std::string comment_;
    int functionId_ = 0;
    bool isUsableByCorAlgo_ = true;
    std::unique_ptr<FunctionData> data_;
};

/// The functions of a model by their ids.
class VYK_API FunctionInfoList : public Serializable
{
public:
    FunctionInfoList() = default;
    FunctionInfoList(const FunctionInfoList&) = delete;
    FunctionInfoList& operator=(const FunctionInfoList&) = delete;

    /// Takes the record over and deletes the one that had its id. False for null and for the id 0: the record
    /// then stays the caller's.
    bool Add(const FunctionInfo* info);
    const FunctionInfo* Find(int id) const;

    /// That of the record, without a range; FunctionEvaluationException 0 when there is none.
    Function* CreateFunction(int id, const InternalEvaluatorP* params, const EvaluatorF* functions) const;

    /// Ascending.
    std::vector<int> GetFunctionIds() const;

    /// What the descriptions and their cases' ranges name, repeats included. Nested descriptions are not
    /// visited.
    std::vector<int> GetVKParamIds() const;
    std::vector<int> GetFunctionRefIds() const;

protected:
    void Write(OutputStream& stream) const override;

    /// Adds to the list: of two records with one id, the first stays.
    void Read(InputStream& stream) override;
    unsigned short GetSeVersion() const override { return MakeSeVersion(1, 0); }
    unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 0); }

private:
    using Records = std::map<int, std::unique_ptr<const FunctionInfo>>;

    template <class Kind>
    std::vector<int> CollectIds(unsigned short type) const;

    Records records_;  ///< a file may hold null
};
