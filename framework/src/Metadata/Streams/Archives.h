/*
 * Packs numbers into bytes and back over a VYKStream, in either byte order. An archive call
 * gathers its fields in one local array without padding, so it costs a single stream call, and
 * CopyField flips the bytes of a field where the order differs. Failures leave the archives as
 * exceptions; ReadNumbers and WriteNumbers wrap a temporary archive and turn them into a logged
 * false.
 */
#pragma once

#include <Vyk/Metadata/Streams/ByteStreams.h>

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

    // Takes effect from the next field on, so the order can change between two calls on one
    // archive.
    void SetByteOrder(bool machineByteOrder) { machineByteOrder_ = machineByteOrder; }

protected:
    // Reversing is its own inverse, so reading and writing share this. The bytes 00 00 01 02 in
    // the other order become 02 01 00 00, which is 258 as a 32-bit number. A field is reversed as
    // a whole, so it has to be a single number, not an array or a struct.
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
        // The types of the arguments set the layout: two 16-bit fields and a 32-bit one take 8
        // bytes. A call without fields doesn't compile, as the fold needs at least one.
        std::array<std::byte, (sizeof(Fields) + ...)> bytes;
        std::uint64_t available = 0;
        const bool read = stream_.Read(bytes.data(), bytes.size(), available);
        std::size_t end = 0;
        const auto take = [&](auto& field) {
            end += sizeof(field);
            // If 5 of those 8 bytes arrive, the 16-bit fields end at 2 and 4 and are stored; the
            // last ends at 8 and is refused. The && fold below then stops.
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

    // Held by reference, so the stream must outlive the archive.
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
        // The comma fold runs from left to right, so the fields land in argument order.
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

bool LogArchiveFailure(const std::exception& error);

// The same in one step: false, with a logged error, when bytes are missing.

template <class... Numbers>
bool ReadNumbers(VYKStream& stream, bool machineByteOrder, Numbers&... numbers)
try
{
    ReadVYKStreamArchive(stream, machineByteOrder)(numbers...);
    return true;
}
catch (const std::exception& error)
{
    return LogArchiveFailure(error);
}

template <class... Numbers>
bool WriteNumbers(VYKStream& stream, bool machineByteOrder, const Numbers&... numbers)
try
{
    // Other exceptions end up as false too, such as the std::bad_alloc of a VYKMutableStreamBuffer
    // that cannot grow.
    WriteVYKStreamArchive(stream, machineByteOrder)(numbers...);
    return true;
}
catch (const std::exception& error)
{
    return LogArchiveFailure(error);
}
