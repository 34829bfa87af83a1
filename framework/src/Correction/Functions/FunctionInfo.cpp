#include <Vyk/Correction/Functions/FunctionInfo.h>
#include <Vyk/Correction/Functions/SimpleFunctions.h>
#include <Vyk/Correction/Functions/SwitchFunction.h>
#include <Vyk/Correction/VykException.h>

#include "Correction/Serialization/StoredLists.h"

#include <ranges>

FunctionInfo::FunctionInfo(int id, FunctionData* data, const std::string& comment, bool usableByCorAlgo)
    : comment_(comment), functionId_(id), isUsableByCorAlgo_(usableByCorAlgo), data_(data)
{
}

void FunctionInfo::SetFunctionData(FunctionData* data)
{
    if (data != data_.get()) data_.reset(data);
}

Function* FunctionInfo::CreateFunction(const InternalEvaluatorP* params, const EvaluatorF* functions,
                                       const vykFoundation::Range* range) const
{
    if (!data_) throw FunctionException(FunctionException::CreationFailed);
    return data_->CreateFunction(params, functions, range);
}

void FunctionInfo::Write(OutputStream& stream) const
{
    stream << comment_ << functionId_ << isUsableByCorAlgo_;
    WriteDynObject(stream, data_.get());
}

void FunctionInfo::Read(InputStream& stream)
{
    stream >> comment_ >> functionId_ >> isUsableByCorAlgo_;
    ReadDynObject(stream, data_);
}

bool FunctionInfoList::Add(const FunctionInfo* info)
{
    if (!info || info->GetFunctionId() == 0) return false;
    auto& record = records_[info->GetFunctionId()];
    if (info != record.get()) record.reset(info);
    return true;
}

const FunctionInfo* FunctionInfoList::Find(int id) const
{
    const auto found = records_.find(id);
    return found == records_.end() ? nullptr : found->second.get();
}

Function* FunctionInfoList::CreateFunction(int id, const InternalEvaluatorP* params,
                                           const EvaluatorF* functions) const
{
    const FunctionInfo* info = Find(id);
    if (!info) throw FunctionEvaluationException(FunctionEvaluationException::UnknownFunction);
    return info->CreateFunction(params, functions, nullptr);
}

std::vector<int> FunctionInfoList::GetFunctionIds() const
{
    const auto ids = std::views::keys(records_);
    return {ids.begin(), ids.end()};
}

/// Kind is the description that stands for one parameter of that type.
template <class Kind>
std::vector<int> FunctionInfoList::CollectIds(unsigned short type) const
{
    std::vector<int> ids;
    for (const auto& record : std::views::values(records_))
    {
        const FunctionData* data = record ? record->GetFunctionData() : nullptr;
        if (!data) continue;
        for (const GenericParamId& id : data->GetGenericParamIdList())
            if (id.GetType() == type) ids.push_back(id.GetId());

        if (const auto* single = dynamic_cast<const Kind*>(data))
            ids.push_back(single->Get());
        else if (const auto* choice = dynamic_cast<const FunctionData_Switch*>(data))
        {
            const std::vector<int> ofRanges =
                type == GenericParamId::kVKParam ? choice->GetVKParamIds() : choice->GetFunctionRefIds();
            ids.insert(ids.end(), ofRanges.begin(), ofRanges.end());
        }
    }
    return ids;
}

std::vector<int> FunctionInfoList::GetVKParamIds() const
{
    return CollectIds<FunctionData_VKParamId>(GenericParamId::kVKParam);
}

std::vector<int> FunctionInfoList::GetFunctionRefIds() const
{
    return CollectIds<FunctionData_Ref>(GenericParamId::kFunctionRef);
}

void FunctionInfoList::Write(OutputStream& stream) const { WriteMap(stream, records_); }

void FunctionInfoList::Read(InputStream& stream)
{
    Records stored;
    ReadMap(stream, stored);
    records_.merge(stored);
}
