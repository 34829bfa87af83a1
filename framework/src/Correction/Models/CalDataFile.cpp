/*
 * Reads and writes a calibration file: an info header followed by a data store. Loading a store
 * goes through LoadInto, which reads the header, then the store, and publishes the store only once
 * it has been read whole. The file object keeps a plain pointer and does not delete the store, so
 * whoever takes it from a loaded file owns it. The functions that take a path add a log scope and
 * turn exceptions into false or null.
 */
#include <Vyk/Correction/Models/CalDataFile.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Files/SafeFileWriter.h"
#include "Foundation/Log/FileLog.h"

CalDataFile::~CalDataFile() = default;

const CParamsNaming* CalDataFile::GetParamsNaming() const
{
    const auto* store = dynamic_cast<const CalDataStoreImpl*>(store_);
    return store ? &store->GetCommonModel().GetParamsNaming() : nullptr;
}

bool CalDataFile::LoadCafInfo(InputStream& in)
{
    if (!in.IsUsable()) return false;
    // Forgets an earlier store without deleting it, so a header that fails to read leaves no stale
    // store behind.
    store_ = nullptr;
    in >> info_;
    return true;
}

bool CalDataFile::LoadInto(std::unique_ptr<CalDataStoreImpl> store, InputStream& in)
{
    if (!LoadCafInfo(in)) return false;
    in >> *store;
    // If reading throws, this is not reached: the half-read store is freed and store_ stays null.
    store_ = store.release();
    return true;
}

bool CalDataFile::Load_throws(InputStream& in) { return LoadInto(std::make_unique<CalDataStoreImpl>(), in); }

bool CalDataFile::Load(InputStream& in)
{
    try
    {
        return Load_throws(in);
    }
    catch (const StreamException&)
    {
        return false;
    }
}

bool CalDataFile::LoadCafInfoAndParamsNaming(InputStream& in)
{
    auto store = std::make_unique<CalDataStoreImpl>();
    // Must precede the read, which then stops after the naming and loads neither functions nor
    // records.
    store->PrepareForOnlyParamsNamingRead();
    return LoadInto(std::move(store), in);
}

bool CalDataFile::Save(OutputStream& out) const
{
    if (!store_ || !out.IsUsable()) return false;
    out << info_ << *store_;
    out.Flush();
    return true;
}

bool LoadCalDataFile(std::string path, CalDataFile& file)
{
    const Vyk::FileLogScope log(path);
    const auto load = [&] {
        InputFileStream in(path);
        return in.IsUsable() ? file.Load_throws(in) : Vyk::FailFmt("LoadCalDataFile: Cannot open the file");
    };
    return Vyk::CallAndLogExceptions("LoadCalDataFile", load).value_or(false);
}

bool SaveCalDataFile(std::string path, const CalDataFile& file)
{
    const Vyk::FileLogScope log(path, Vyk::FileLogScope::Errors::All);
    const auto save = [&] {
        // Serialises to memory first, so the target is not opened when the store fails to write.
        OutputMemoryStream memory;
        if (!file.Save(memory)) return false;
        const MemoryDataObject bytes = memory.GetMemoryDataObject();
        Vyk::SafeFileWriter writer(path);
        return writer.IsOpen() && writer.Write(bytes.GetData(), bytes.GetSize()) && writer.Commit();
    };
    return Vyk::CallAndLogExceptions("SaveCalDataFile", save).value_or(false);
}

const CalDataStore* LoadCalDataStore(const char* path)
{
    CalDataFile file;
    return path && LoadCalDataFile(path, file) ? file.GetCalDataStore() : nullptr;
}
