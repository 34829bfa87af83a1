#pragma once

#include "Foundation/Math/DivideUp.h"
#include "Platform/MiniDumpFormat.h"

#include <array>
#include <cstddef>
#include <cstdint>

#include <sys/syscall.h>
#include <unistd.h>

namespace Vyk
{

/// Appends records to a minidump file. The head, which tells where they are, is written last.
class DumpWriter
{
public:
    explicit DumpWriter(int file) : file_(file) {}

    MiniDump::Location Append(const void* data, std::size_t size)
    {
        position_ = Vyk::DivideUp(position_, 8) * 8;
        const MiniDump::Location location{static_cast<std::uint32_t>(size), position_};
        Write(data, size);
        return location;
    }

    template <class Record>
    MiniDump::Location Append(const Record& record)
    {
        return Append(&record, sizeof(record));
    }

    /// A list is its length with the records behind it.
    template <class Record>
    MiniDump::Location AppendList(const Record* records, std::uint32_t count)
    {
        MiniDump::Location location = Append(count);
        Write(records, count * sizeof(Record));
        location.size = position_ - location.offset;
        return location;
    }

    void AddStream(MiniDump::StreamType type, MiniDump::Location location)
    {
        directory_[streamCount_++] = {type, location};
    }

    /// True when the whole file was written.
    bool Finish(std::uint32_t time)
    {
        MiniDump::Header header{};
        header.streamCount = streamCount_;
        header.directoryOffset = sizeof(header);
        header.time = time;
        position_ = 0;
        Write(&header, sizeof(header));
        Write(directory_.data(), streamCount_ * sizeof(directory_[0]));
        return good_;
    }

private:
    void Write(const void* data, std::size_t size)
    {
        const char* bytes = static_cast<const char*>(data);
        while (good_ && size > 0)
        {
            // Past the library's function, for which the sanitizers forbid reading a whole stack.
            const long written = syscall(SYS_pwrite64, file_, bytes, size, static_cast<long>(position_));
            good_ = written > 0;
            if (!good_) return;
            bytes += written;
            size -= static_cast<std::size_t>(written);
            position_ += static_cast<std::uint32_t>(written);
        }
    }

    int file_;
    bool good_ = true;
    std::uint32_t streamCount_ = 0;
    std::array<MiniDump::DirectoryEntry, 6> directory_{};
    std::uint32_t position_ = sizeof(MiniDump::Header) + sizeof(directory_);
};

}  // namespace Vyk
