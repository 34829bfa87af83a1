#pragma once

#include <Vyk/Correction/Models/CafInfo.h>
#include <Vyk/Correction/Models/CalDataStore.h>

#include <string>

/// A calibration file (".caf"): a header and a store. It never deletes a store: the caller takes the one
/// that a load makes. Loading and saving give false for a stream that is not usable.
class VYK_API CalDataFile
{
public:
    CalDataFile() = default;
    CalDataFile(const CafInfo& info, CalDataStore* store) : info_(info), store_(store) {}
    CalDataFile(const CalDataFile&) = default;
    CalDataFile& operator=(const CalDataFile&) = default;
    virtual ~CalDataFile();

    const CafInfo& GetCafInfo() const { return info_; }
    CalDataStore* GetCalDataStore() const { return store_; }
    void SetCafInfo(const CafInfo& info) { info_ = info; }
    void SetCalDataStore(CalDataStore* store) { store_ = store; }

    /// That of the common model; null without a store.
    const CParamsNaming* GetParamsNaming() const;

    /// A damaged file gives false and no store.
    bool Load(InputStream& in);

    // These throw StreamException for a damaged file, and leave no store then.

    bool Load_throws(InputStream& in);

    /// Makes no store.
    bool LoadCafInfo(InputStream& in);

    /// Makes a store without functions and records.
    bool LoadCafInfoAndParamsNaming(InputStream& in);

    /// False without a store. Throws StreamException when not all could be written.
    bool Save(OutputStream& out) const;

    /// The format has nothing before its two objects.
    void ReadHeader(InputStream&) {}
    void WriteHeader(OutputStream&) const {}

private:
    bool LoadInto(std::unique_ptr<CalDataStoreImpl> store, InputStream& in);

    CafInfo info_;
    CalDataStore* store_ = nullptr;
};

/// Never throws.
VYK_API bool LoadCalDataFile(std::string path, CalDataFile& file);

/// Never throws. A failure leaves the old file as it was.
VYK_API bool SaveCalDataFile(std::string path, const CalDataFile& file);

/// The store alone, which the caller deletes; null when the file cannot be loaded.
VYK_API const CalDataStore* LoadCalDataStore(const char* path);
