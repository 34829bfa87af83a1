#include "Metadata/Streams/Archives.h"

#include <Vyk/Metadata/Exif/TypedValues.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Math/DivideUp.h"

#include <string>
#include <type_traits>
#include <vector>

namespace
{

constexpr std::uint16_t kLittleEndianMark = 0x4949;
constexpr std::uint16_t kBigEndianMark = 0x4D4D;

/// Its text is the one that the logs know, not the standard library's own.
class StreamFailure : public std::ios_base::failure
{
public:
    explicit StreamFailure(const char* text)
        : failure(text, std::io_errc::stream), text_(std::string(text) + ": iostream stream error")
    {
    }
    const char* what() const noexcept override { return text_.c_str(); }

private:
    std::string text_;
};

void SeekOrThrow(VYKStream& stream, std::uint64_t position)
{
    if (!stream.Seek(static_cast<std::int64_t>(position), VYKStream::kFromStart))
        throw StreamFailure("Failed to seek the stream.");
}

template <class Archive, class Header>
void Transfer(Archive& archive,
              Header& header) requires std::is_same_v<std::remove_const_t<Header>, TiffHeader>
{
    archive(header.byteOrder);
    archive.SetEndianness(header.byteOrder);
    archive(header.magic, header.firstIfdOffset);
}

template <class Archive, class Field>
void Transfer(Archive& archive, Field& field) requires std::is_same_v<std::remove_const_t<Field>, TiffField>
{
    archive(field.tag, field.type, field.count, field.valueOrOffset);
}

template <class Archive, class Record>
bool TransferAndLog(VYKStream& stream, Record& record, bool machineByteOrder)
{
    try
    {
        Archive archive(stream, machineByteOrder);
        Transfer(archive, record);
        return true;
    }
    catch (const std::exception& error)
    {
        return Vyk::FailFmt("Error while serializing: {}", error.what());
    }
}

}  // namespace

ReadVYKStreamArchive::ReadVYKStreamArchive(VYKStream& stream, bool machineByteOrder, std::uint64_t position)
    : ReadVYKStreamArchive(stream, machineByteOrder)
{
    SeekOrThrow(stream, position);
}

void ReadVYKStreamArchive::ReadBytes(void* bytes, std::uint64_t size)
{
    std::uint64_t available = 0;
    if (!stream_.Read(bytes, size, available) || available < size) ThrowReadFailure();
}

std::vector<signed char> ReadVYKStreamArchive::ReadBytes(std::uint64_t size)
{
    std::uint64_t end = 0;
    std::uint64_t position = 0;
    if (!stream_.Size(end) || !stream_.Tell(position) || position > end || size > end - position)
        ThrowReadFailure();
    std::vector<signed char> bytes(size);
    if (size > 0) ReadBytes(bytes.data(), size);
    return bytes;
}

void ReadVYKStreamArchive::ThrowReadFailure() { throw StreamFailure("Failed to read value from stream"); }

WriteVYKStreamArchive::WriteVYKStreamArchive(VYKStream& stream, bool machineByteOrder, std::uint64_t position)
    : WriteVYKStreamArchive(stream, machineByteOrder)
{
    SeekOrThrow(stream, position);
}

void WriteVYKStreamArchive::WriteBytes(const void* bytes, std::uint64_t size)
{
    std::uint64_t written = 0;
    if (!stream_.Write(bytes, size, written) || written < size) ThrowWriteFailure();
}

void WriteVYKStreamArchive::ThrowWriteFailure() { throw StreamFailure("Failed to write value to stream."); }

bool TiffHeader::IsValid() const
{
    return (byteOrder == kLittleEndianMark || byteOrder == kBigEndianMark) &&
           (magic == 42 || magic == 85 || magic == 20306);
}

TiffField::TiffField(const VYKPropertyItem& item, std::uint32_t valueOrOffset)
    : TiffField(static_cast<std::uint16_t>(item.path.GetTag()), item.type, VYKPropertyItem_GetCount(&item),
                valueOrOffset)
{
}

template <>
bool DeserializeFromStream(VYKStream& stream, TiffHeader& header, bool machineByteOrder)
{
    return TransferAndLog<ReadVYKStreamArchive>(stream, header, machineByteOrder);
}

template <>
bool DeserializeFromStream(VYKStream& stream, TiffField& field, bool machineByteOrder)
{
    return TransferAndLog<ReadVYKStreamArchive>(stream, field, machineByteOrder);
}

template <>
bool SerializeToStream(VYKStream& stream, const TiffHeader& header, bool machineByteOrder)
{
    return TransferAndLog<WriteVYKStreamArchive>(stream, header, machineByteOrder);
}

template <>
bool SerializeToStream(VYKStream& stream, const TiffField& field, bool machineByteOrder)
{
    return TransferAndLog<WriteVYKStreamArchive>(stream, field, machineByteOrder);
}

bool ReadUInt32FromStreamWithByteOrder(VYKStream& stream, std::uint32_t& value, bool machineByteOrder)
{
    std::uint64_t readCount = 0;
    const bool read = stream.Read(&value, sizeof(value), readCount);
    value = ReadUInt32WithByteOrder(&value, machineByteOrder);
    return read && readCount == sizeof(value);
}

bool ReadUInt32ArrayFromStreamWithByteOrder(VYKStream& stream, void* buffer, std::uint64_t count,
                                            bool machineByteOrder)
{
    std::uint64_t readCount = 0;
    if (!stream.Read(buffer, count * sizeof(std::uint32_t), readCount)) return false;
    if (machineByteOrder) return true;
    if (Vyk::DivideUp(readCount, 4) < count) return false;
    CopyUInt32ArrayWithByteOrder(buffer, count, buffer, machineByteOrder);
    return true;
}

bool WriteUInt32ArrayToStreamWithByteOrder(VYKStream& stream, const void* buffer, std::uint64_t count,
                                           bool machineByteOrder)
{
    if (count == 0) return true;
    std::vector<std::uint32_t> words(count);
    CopyUInt32ArrayWithByteOrder(words.data(), count, buffer, machineByteOrder);
    const std::uint64_t size = count * sizeof(std::uint32_t);
    std::uint64_t written = 0;
    return stream.Write(words.data(), size, written) && written == size;
}
