/*
 * Parses the start of a DNG's private data: a zero-terminated manufacturer and, if that is
 * "Adobe", a signature, a data size, a byte order mark and, for "MakN", the maker note's old
 * offset. Read runs the steps in the order of the bytes, as each continues where the last one
 * stopped. It leaves behind the header size that GetMakerNoteSize subtracts, so Read has to
 * succeed before the getters mean anything.
 */
#include "Metadata/MakerNotes/PrivateDataHeader.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Tiff/TiffValues.h"

#include <array>
#include <cstring>

namespace
{

constexpr std::size_t kManufacturerSize = 20;
constexpr std::size_t kSignatureSize = 4;
constexpr const char* kReadName = "PrivateDataHeader::Read";

// Copies raw bytes without swapping, so Field must be trivially copyable. A short read counts as a
// failure.
template <class Field>
bool ReadField(VYKStream& stream, Field& field)
{
    std::uint64_t readCount = 0;
    return stream.Read(&field, sizeof(field), readCount) && readCount == sizeof(field);
}

bool LogReadError(const char* text) { return Vyk::FailFmt("{}: {}", kReadName, text); }

}  // namespace

bool PrivateDataHeader::Read(VYKStream& stream)
{
    std::uint64_t start = 0;
    if (!stream.Tell(start))
        return LogReadError("failed to get the stream position (before doing anything else).");
    if (!ReadManufacturer(stream)) return false;
    // The 1 is the terminating zero: a name of 6 characters gives a header of 7 bytes.
    headerSize_ = static_cast<std::uint32_t>(manufacturer_.size() + 1);
    if (manufacturer_ != "Adobe") return true;

    if (!ReadMakerNoteFields(stream)) return false;
    std::uint64_t end = 0;
    if (!stream.Tell(end))
        return LogReadError("failed to get the stream position (after everything has been done)");
    // The difference is taken because the header need not begin at position 0. For "MakN" it is 6
    // + 4 + 4 + 2 + 4 = 20 bytes.
    headerSize_ = static_cast<std::uint32_t>(end - start);
    return true;
}

bool PrivateDataHeader::ReadManufacturer(VYKStream& stream)
{
    manufacturer_.clear();
    for (std::size_t i = 0; i < kManufacturerSize; ++i)
    {
        char character = 0;
        if (!ReadField(stream, character))
            return Vyk::FailFmt("{}::{} : Failed to read the manufacturer.", kReadName, 464);
        if (character == 0) return true;
        manufacturer_ += character;
    }
    Vyk::LogDebugFmt("{}::{} : PrivateData manufacturer value is too big.", kReadName, 478);
    // Without a terminator all 20 bytes were read as characters. Dropping the last leaves 19, so
    // that the size plus 1 in Read still matches the 20 bytes consumed.
    manufacturer_.pop_back();
    return true;
}

bool PrivateDataHeader::ReadMakerNoteFields(VYKStream& stream)
{
    std::array<char, kSignatureSize> signature;
    if (!ReadField(stream, signature)) return LogReadError("failed to read the signature.");
    // Four characters fill the field without a terminator, so the length has to be bounded.
    signature_.assign(signature.data(), strnlen(signature.data(), signature.size()));

    std::array<char, sizeof(std::uint32_t)> dataSize;
    if (!ReadField(stream, dataSize)) return LogReadError("failed to read the data size.");
    // Both TIFF marks consist of two equal bytes, so this raw read gives the same number on any
    // machine.
    if (!ReadField(stream, byteOrder_)) return LogReadError("failed to read the byte order.");
    if (!IsByteOrderMark(byteOrder_)) return LogReadError("incorrect byte order.");
    if (signature_ != "MakN") return true;
    std::array<char, sizeof(makerNoteOffset_)> offset;
    if (!ReadField(stream, offset)) return false;
    // The sizes and offsets are big-endian whatever the mark says; the mark applies to the maker
    // note itself.
    makerNoteOffset_ = ReadWithByteOrder<std::uint32_t>(offset.data(), false);
    constexpr std::uint32_t kOtherFields = sizeof(byteOrder_) + sizeof(makerNoteOffset_);
    const auto size = ReadWithByteOrder<std::uint32_t>(dataSize.data(), false);
    // The stored size also counts the mark and the offset: 1006 means 1000 bytes of maker note. A
    // size of 6 or less becomes the maximum, which GetMakerNoteSize cuts down to the rest of the
    // private data.
    makerNoteSize_ = size > kOtherFields ? size - kOtherFields : UINT32_MAX;
    return true;
}

bool PrivateDataHeader::CheckIdentifier(const char* manufacturer, const char* signature) const
{
    constexpr const char* kName = "PrivateDataHeader::CheckIdentifier";
    if (!manufacturer || !signature) return Vyk::FailFmt("{}::{} : invalid arguments.", kName, 413);
    // The limit includes the terminator, so 19 characters are the most; a signature may fill all
    // 4.
    if (std::strlen(manufacturer) >= kManufacturerSize)
        return Vyk::FailFmt("{}::{} : Manufacturer size is too big: {}. The manufacturer string is: \"{}\"",
                            kName, 420, static_cast<unsigned int>(std::strlen(manufacturer)), manufacturer);
    if (std::strlen(signature) > kSignatureSize)
        return Vyk::FailFmt("{}::{} : Signature size is too big: {}. The signature string is: \"{}\"", kName,
                            427, static_cast<unsigned int>(std::strlen(signature)), signature);
    return manufacturer_ == manufacturer && signature_ == signature;
}
