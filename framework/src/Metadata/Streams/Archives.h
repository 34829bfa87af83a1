#pragma once

#include <Vyk/Metadata/Exif/PropertyItem.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Streams/TiffRecords.h>

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <ios>
#include <vector>

/// Whether the data is in the machine's byte order, little-endian.
class ByteOrderedArchive
{
public:
    explicit ByteOrderedArchive(bool machineByteOrder) : machineByteOrder_(machineByteOrder) {}

    /// 0x4949 ("II") stands for little-endian.
    void SetEndianness(std::uint16_t mark) { machineByteOrder_ = mark == 0x4949; }

protected:
    void CopyField(void* destination, const void* source, std::size_t size) const
    {
        if (machineByteOrder_)
            std::memcpy(destination, source, size);
        else
            std::reverse_copy(static_cast<const std::byte*>(source),
                              static_cast<const std::byte*>(source) + size,
                              static_cast<std::byte*>(destination));
    }

private:
    bool machineByteOrder_;
};

/// Reads numbers from a stream: archive(tag, type, count). Throws std::ios_base::failure when bytes are
/// missing.
class ReadVYKStreamArchive : public ByteOrderedArchive
{
public:
    ReadVYKStreamArchive(VYKStream& stream, bool machineByteOrder)
        : ByteOrderedArchive(machineByteOrder), stream_(stream)
    {
    }
    ReadVYKStreamArchive(VYKStream& stream, bool machineByteOrder, std::uint64_t position);

    /// Fields that were read before the failure keep their new values.
    template <class... Fields>
    void operator()(Fields&... fields)
    {
        std::array<std::byte, (sizeof(Fields) + ...)> bytes;
        std::uint64_t available = 0;
        const bool read = stream_.Read(bytes.data(), bytes.size(), available);
        std::size_t end = 0;
        const auto take = [&](auto& field) {
            end += sizeof(field);
            if (!read || end > available) return false;
            CopyField(&field, bytes.data() + end - sizeof(field), sizeof(field));
            return true;
        };
        if (!(take(fields) && ...)) ThrowReadFailure();
    }

    void ReadBytes(void* bytes, std::uint64_t size);

    /// Takes memory only when all the bytes are there.
    std::vector<signed char> ReadBytes(std::uint64_t size);

private:
    [[noreturn]] static void ThrowReadFailure();

    VYKStream& stream_;
};

/// Writes numbers to a stream: archive(tag, type, count). Throws std::ios_base::failure.
class WriteVYKStreamArchive : public ByteOrderedArchive
{
public:
    WriteVYKStreamArchive(VYKStream& stream, bool machineByteOrder)
        : ByteOrderedArchive(machineByteOrder), stream_(stream)
    {
    }
    WriteVYKStreamArchive(VYKStream& stream, bool machineByteOrder, std::uint64_t position);

    template <class... Fields>
    void operator()(const Fields&... fields)
    {
        std::array<std::byte, (sizeof(Fields) + ...)> bytes;
        std::byte* next = bytes.data();
        ((CopyField(next, &fields, sizeof(fields)), next += sizeof(fields)), ...);
        std::uint64_t written = 0;
        if (!stream_.Write(bytes.data(), bytes.size(), written) || written < bytes.size())
            ThrowWriteFailure();
    }

    void WriteBytes(const void* bytes, std::uint64_t size);

private:
    [[noreturn]] static void ThrowWriteFailure();

    VYKStream& stream_;
};

// False, with a logged error, when bytes are missing. A header is read and written in the order of its own
// mark.
template <class Record>
bool DeserializeFromStream(VYKStream& stream, Record& record, bool machineByteOrder);
template <class Record>
bool SerializeToStream(VYKStream& stream, const Record& record, bool machineByteOrder);

template <>
bool DeserializeFromStream(VYKStream& stream, TiffHeader& header, bool machineByteOrder);
template <>
bool DeserializeFromStream(VYKStream& stream, TiffField& field, bool machineByteOrder);
template <>
bool SerializeToStream(VYKStream& stream, const TiffHeader& header, bool machineByteOrder);
template <>
bool SerializeToStream(VYKStream& stream, const TiffField& field, bool machineByteOrder);

bool ReadUInt32FromStreamWithByteOrder(VYKStream& stream, std::uint32_t& value, bool machineByteOrder);

/// In the machine's byte order a short read counts as success.
bool ReadUInt32ArrayFromStreamWithByteOrder(VYKStream& stream, void* buffer, std::uint64_t count,
                                            bool machineByteOrder);
bool WriteUInt32ArrayToStreamWithByteOrder(VYKStream& stream, const void* buffer, std::uint64_t count,
                                           bool machineByteOrder);
