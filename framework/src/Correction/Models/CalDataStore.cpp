/*
 * Holds the calibration records and the common model they share, and streams both. Each record
 * keeps its algorithm data as raw bytes and decodes them on demand, either into a cache inside the
 * record or into an object of the caller. The store owns its records and hands out plain pointers,
 * which stay valid until the record is replaced or the store is read again or destroyed.
 */
#include <Vyk/Correction/Models/CalDataStore.h>

#include "Correction/Serialization/StoredLists.h"

#include <algorithm>

void CalAlgoData::Write(OutputStream& out) const { out << model_; }
void CalAlgoData::Read(InputStream& in) { in >> model_; }

CalData::CalData(const CalData& other) : CalData() { *this = other; }

CalData& CalData::operator=(const CalData& other)
{
    if (this == &other) return *this;
    Serializable::operator=(other);
    defectType_ = other.defectType_;
    algoId_ = other.algoId_;
    corAlgoClassId_ = other.corAlgoClassId_;
    bytes_ = other.bytes_;
    // The decoded object is not shared between records: the copy drops its own and decodes the new
    // bytes when asked.
    decoded_.reset();
    status_ = other.status_;
    return *this;
}

CalAlgoData* CalData::DeserializeAlgoData()
{
    // Decodes once; later calls return the same object, which still belongs to the record.
    if (decoded_) return decoded_.get();
    try
    {
        InputMemoryStream in(bytes_);
        ReadDynObject(in, decoded_);
        return decoded_.get();
    }
    catch (const StreamException&)
    {
        return nullptr;
    }
}

bool CalData::ReadAlgoData(Serializable& data) const
{
    InputMemoryStream in(bytes_);
    unsigned int classId = 0;
    in >> classId;
    // Class id 0 marks an absent object, so nothing follows it to read.
    if (classId == 0) return false;
    in >> data;
    return true;
}

void CalData::Write(OutputStream& out) const { out << defectType_ << algoId_ << corAlgoClassId_ << bytes_; }
void CalData::Read(InputStream& in) { in >> defectType_ >> algoId_ >> corAlgoClassId_ >> bytes_; }

void CalDataStoreImpl::AddCalData(CalData* record)
{
    const auto isRecord = [&](const auto& held) { return held.get() == record; };
    // Adding a held record again must stop here, or two unique_ptrs would own it and the
    // replacement below would delete it.
    if (!record || std::ranges::any_of(records_, isRecord)) return;

    std::unique_ptr<CalData> owned(record);
    // Algorithm ids stay unique: a newcomer with a known id destroys the old record and takes its
    // place in the order.
    const auto same = std::ranges::find(records_, record->GetAlgoID(), &CalData::GetAlgoID);
    if (same == records_.end())
        records_.push_back(std::move(owned));
    else
        *same = std::move(owned);
}

std::vector<CalData*> CalDataStoreImpl::GetCalDataVector() const
{
    std::vector<CalData*> records;
    for (const auto& record : records_)
        records.push_back(record.get());
    return records;
}

std::vector<const CalData*> CalDataStoreImpl::GetCalDataVector()
{
    // The const overload is the one that returns writable pointers; this one narrows them to
    // const.
    const std::vector<CalData*> records = std::as_const(*this).GetCalDataVector();
    return {records.begin(), records.end()};
}

std::vector<unsigned int> CalDataStoreImpl::GetDefects() const
{
    std::vector<unsigned int> defects;
    for (const auto& record : records_)
        defects.push_back(record->GetDefectType());
    return defects;
}

void CalDataStoreImpl::GetCommonModelThreadSafeCopy(Model& copy, const GlobalParamEvaluator* evaluator) const
{
    common_.GetThreadSafeCopy(copy, evaluator);
}

// Records are never absent, so they are stored without the class id that a list of pointers would get.
void CalDataStoreImpl::Write(OutputStream& out) const
{
    out << common_;
    WriteCount(out, records_.size());
    for (const auto& record : records_)
        out << *record;
}

void CalDataStoreImpl::Read(InputStream& in)
{
    if (readsOnlyNaming_) common_.PrepareForOnlyParamsNamingRead();
    in >> common_;
    // The common model has stopped before its functions, so the stream does not stand at the
    // record count here.
    if (readsOnlyNaming_) return;

    records_.clear();
    for (std::uint32_t left = ReadCount(in); left > 0; --left)
        in >> *records_.emplace_back(std::make_unique<CalData>());
}
