#pragma once

#include <Vyk/Correction/Models/Model.h>
#include <Vyk/Correction/Serialization/ClassRegistry.h>

#include <cstdint>
#include <memory>
#include <vector>

/// What one correction algorithm knows of a lens: its model.
class VYK_API CalAlgoData : public Serializable, public DynObject
{
public:
    static constexpr unsigned int _GetClassId() { return 10; }
    unsigned int GetClassId() const override { return _GetClassId(); }

    const Model& GetModel() const { return model_; }
    Model& GetModel() { return model_; }

protected:
    void Write(OutputStream& out) const override;
    void Read(InputStream& in) override;
    unsigned short GetSeVersion() const override { return MakeSeVersion(1, 3); }
    unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 3); }

private:
    Model model_;
};

/// The host's note on a record. It is never saved.
enum class CalAlgoStatus : std::int32_t
{
};

/// The record of one algorithm. Its data stay bytes, as WriteDynObject writes a CalAlgoData, until someone
/// asks for them.
class VYK_API CalData : public Serializable
{
public:
    CalData() = default;
    CalData(unsigned int defectType, unsigned int algoId) : defectType_(defectType), algoId_(algoId) {}

    /// A copy has the bytes, and not what was decoded of them.
    CalData(const CalData& other);
    CalData& operator=(const CalData& other);

    unsigned int GetDefectType() const { return defectType_; }
    unsigned int& GetDefectType() { return defectType_; }
    unsigned int GetAlgoID() const { return algoId_; }
    unsigned int GetCorAlgoClassId() const { return corAlgoClassId_; }
    CalAlgoStatus GetAlgoStatus() const { return status_; }
    const MemoryDataObject& GetAlgoDataBytes() const { return bytes_; }
    void SetDefectType(unsigned int type) { defectType_ = type; }
    void SetAlgoID(unsigned int id) { algoId_ = id; }
    void SetCorAlgoClassId(unsigned int id) { corAlgoClassId_ = id; }
    void SetAlgoStatus(CalAlgoStatus status) { status_ = status; }

    /// What was decoded before stays.
    void SetAlgoDataBytes(const MemoryDataObject& bytes) { bytes_ = bytes; }

    /// Decodes the bytes once and keeps the result. Null when they are damaged or hold no data.
    CalAlgoData* DeserializeAlgoData();

    /// Null until decoded.
    const CalAlgoData* GetAlgoData() const { return decoded_.get(); }
    CalAlgoData* GetAlgoData() { return decoded_.get(); }

    /// Decodes into the caller's object, whatever class the bytes name, and leaves the record alone. False
    /// when they hold no data; throws StreamException when they are damaged.
    bool ReadAlgoData(Serializable& data) const;

protected:
    void Write(OutputStream& out) const override;
    void Read(InputStream& in) override;
    unsigned short GetSeVersion() const override { return MakeSeVersion(1, 3); }
    unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 3); }

private:
    unsigned int defectType_ = 0;
    unsigned int algoId_ = 0;
    unsigned int corAlgoClassId_ = 0;
    MemoryDataObject bytes_;
    std::unique_ptr<CalAlgoData> decoded_;
    CalAlgoStatus status_{};
};

/// The contents of a calibration file behind its header.
class VYK_API CalDataStore : public Serializable
{
};

/// A model that all algorithms share, and a record for each of them. Threads may share it as long as none
/// changes or decodes a record.
class VYK_API CalDataStoreImpl : public CalDataStore
{
public:
    /// Takes the record over. It replaces and deletes one with the same algorithm id.
    void AddCalData(CalData* record);

    /// The records stay the store's.
    std::vector<CalData*> GetCalDataVector() const;
    std::vector<const CalData*> GetCalDataVector();

    /// The defect type of each record.
    std::vector<unsigned int> GetDefects() const;

    const Model& GetCommonModel() const { return common_; }
    Model& GetCommonModel() { return common_; }
    void GetCommonModelThreadSafeCopy(Model& copy, const GlobalParamEvaluator* evaluator) const;

    /// Reading then stops behind the naming table of the common model.
    void PrepareForOnlyParamsNamingRead() { readsOnlyNaming_ = true; }

protected:
    void Write(OutputStream& out) const override;

    /// Replaces the records.
    void Read(InputStream& in) override;
    unsigned short GetSeVersion() const override { return MakeSeVersion(2, 0); }
    unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(2, 0); }

private:
    Model common_;
    std::vector<std::unique_ptr<CalData>> records_;
    bool readsOnlyNaming_ = false;
};

// What stands in when no calibration file does: always active, on a sensor from -1 to 1. The caller owns the
// results.

/// The full list has the functions of a common model too.
VYK_API FunctionInfoList* CreateDefaultFunctionInfoList(bool full);
VYK_API CalDataStoreImpl* CreateDefaultCalDataStore();
VYK_API Model* CreateDefaultModel();
