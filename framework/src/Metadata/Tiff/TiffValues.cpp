/*
 * Reads and writes the parts of a TIFF file, which are the header, the tables of entries and the
 * values, in either byte order. The table functions that take a span get the entry count through
 * one bounds-checked helper, where 0 means no table; the writers pass a failure of the stream on
 * as false. The flag machineByteOrder goes where other calls pass littleEndian, so the code counts
 * on a little-endian machine.
 */
#include "Metadata/Tiff/TiffValues.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Metadata/Exif/TypedValues.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Streams/Archives.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <vector>

namespace
{

std::uint16_t Reverse(std::uint16_t number) { return __builtin_bswap16(number); }
std::uint32_t Reverse(std::uint32_t number) { return __builtin_bswap32(number); }
std::uint64_t Reverse(std::uint64_t number) { return __builtin_bswap64(number); }

// Goes through memcpy because the bytes need not be aligned for the number. A rest shorter than
// one number stays as it is.
template <class Number>
void ReverseAll(std::uint8_t* bytes, std::uint64_t size)
{
    for (std::uint64_t i = 0; i + sizeof(Number) <= size; i += sizeof(Number))
    {
        Number number;
        std::memcpy(&number, bytes + i, sizeof(Number));
        number = Reverse(number);
        std::memcpy(bytes + i, &number, sizeof(Number));
    }
}

/// 0 behind the end.
std::size_t ReadEntryCount(std::span<const std::uint8_t> bytes, std::uint64_t position, bool littleEndian)
{
    // The size is tested first so that the subtraction can't wrap, and a huge position can't
    // overflow a sum.
    const bool isInside = bytes.size() >= kTiffCountSize && position <= bytes.size() - kTiffCountSize;
    return isInside ? ReadWithByteOrder<std::uint16_t>(&bytes[position], littleEndian) : 0;
}

}  // namespace

bool TiffHeader::IsValid() const
{
    return IsByteOrderMark(byteOrder) && (magic == 42 || magic == 85 || magic == 20306);
}

TiffField::TiffField(const VYKPropertyItem& item, std::uint32_t valueOrOffset)
    : TiffField(static_cast<std::uint16_t>(item.path.GetTag()), item.type, VYKPropertyItem_GetCount(&item),
                valueOrOffset)
{
}

bool ReadTiffHeader(VYKStream& stream, TiffHeader& header)
{
    // Both bytes of a mark are equal, so it reads the same in either order. The mark must be read
    // before the second call, which takes its order from it; any other mark than "II" counts as
    // big-endian here, and IsValid rejects it if it isn't "MM".
    return ReadNumbers(stream, true, header.byteOrder) &&
           ReadNumbers(stream, header.byteOrder == kTiffLittleEndian, header.magic, header.firstIfdOffset);
}

bool WriteTiffHeader(VYKStream& stream, bool littleEndian)
{
    return WriteNumbers(stream, littleEndian, GetByteOrderMark(littleEndian), std::uint16_t{42},
                        std::uint32_t{0});
}

bool IsTiffTableLittleEndian(std::span<const std::uint8_t> bytes, std::uint64_t position, bool expected)
{
    // The bytes 03 00 read as 3 or as 768, so the table is little-endian. Equal counts, such as
    // two zeros behind the end, tell nothing and leave the expected order.
    const std::size_t littleEndianCount = ReadEntryCount(bytes, position, true);
    const std::size_t bigEndianCount = ReadEntryCount(bytes, position, false);
    return littleEndianCount == bigEndianCount ? expected : littleEndianCount < bigEndianCount;
}

std::optional<std::uint64_t> FindTiffTableEnd(std::span<const std::uint8_t> bytes, std::uint64_t position,
                                              bool littleEndian)
{
    const std::size_t count = ReadEntryCount(bytes, position, littleEndian);
    // A table at 8 with 3 entries ends at 8 + 2 + 36 = 46. The link behind the entries is not
    // included, so a caller must check for it separately.
    const std::uint64_t end = position + kTiffCountSize + count * kTiffEntrySize;
    const bool isWhole = count > 0 && count <= kMostTiffEntries && end <= bytes.size();
    return isWhole ? std::optional(end) : std::nullopt;
}

std::vector<TiffField> ReadTiffTable(std::span<const std::uint8_t> bytes, std::uint64_t position,
                                     bool littleEndian)
{
    const std::size_t count = ReadEntryCount(bytes, position, littleEndian);
    // A count above 0 also proves that the position lies inside, which subspan relies on.
    if (count == 0 || count > kMostTiffEntries) return {};
    bytes = bytes.subspan(position + kTiffCountSize);
    // A table that is cut off keeps its whole entries: 30 bytes hold 2 of them, whatever the count
    // says.
    std::vector<TiffField> entries(std::min(count, bytes.size() / kTiffEntrySize));
    VYKStreamBuffer stream(bytes.data(), bytes.size());
    for (TiffField& entry : entries)
        ReadNumbers(stream, littleEndian, entry.tag, entry.type, entry.count, entry.valueOrOffset);
    return entries;
}

void ReverseNumbers(std::uint8_t* bytes, std::uint64_t size, std::uint16_t type)
{
    const std::uint32_t valueSize = VYKPropertyType_GetSize(type);
    if (valueSize == 2) return ReverseAll<std::uint16_t>(bytes, size);
    // Must come before the test for 4 bytes and more, which would turn the halves of a double
    // separately.
    if (type == kPropertyTypeDouble) return ReverseAll<std::uint64_t>(bytes, size);
    if (valueSize >= 4) ReverseAll<std::uint32_t>(bytes, size);  // a rational has two of them
}

void ReverseValue(const VYKPropertyID& path, std::uint8_t* bytes, std::uint64_t size, std::uint16_t type)
{
    constexpr std::uint64_t kCodeSize = 8;
    if (path == Tags::kIptc) return;  // bytes, whatever type it has
    // The character code in the first 8 bytes is text and keeps its order; of 12 bytes, the last 4
    // are turned as two UTF-16 units.
    const bool isUtf16 = path == Tags::kUserComment && size > kCodeSize &&
                         Vyk::CompareStringNoCase({bytes, bytes + kCodeSize}, "UNICODE", kCodeSize) == 0;
    if (isUtf16) return ReverseAll<std::uint16_t>(bytes + kCodeSize, size - kCodeSize);
    ReverseNumbers(bytes, size, type);
}

bool WriteTagValue(VYKStream& stream, const VYKPropertyItem& item, bool machineByteOrder)
{
    const std::uint64_t size = GetValueSize(TiffField(item));
    if (size == 0) return true;
    if (machineByteOrder) return stream.WriteExactly(item.value, size);
    // The item is const, so the bytes are turned in a copy.
    std::vector<std::uint8_t> bytes(item.value, item.value + size);
    ReverseValue(item.path, bytes.data(), size, item.type);
    return stream.WriteExactly(bytes.data(), size);
}

bool WritePadding(VYKStream& stream, std::uint64_t valueSize)
{
    const std::uint8_t zero = 0;
    return valueSize % 2 == 0 || stream.WriteExactly(&zero, sizeof(zero));
}

bool SetInlineValue(TiffField& entry, const VYKPropertyItem& item, bool machineByteOrder)
{
    // Zeros fill what a short value leaves free.
    std::array<std::uint8_t, kInlineSize> bytes{};
    VYKMutableStreamBuffer stream(bytes.data(), bytes.size());
    if (!WriteTagValue(stream, item, machineByteOrder)) return false;
    // Reads the bytes in the order in which WriteTiffEntry writes them again, so they reach the
    // file unchanged. A big-endian short 5 gives 00 05 00 00, thus 0x00050000.
    entry.valueOrOffset = ReadUInt32WithByteOrder(bytes.data(), machineByteOrder);
    return true;
}

bool WriteTiffEntry(VYKStream& stream, const TiffField& entry, bool machineByteOrder)
{
    return WriteNumbers(stream, machineByteOrder, entry.tag, entry.type, entry.count, entry.valueOrOffset);
}

bool WriteTiffTable(VYKStream& stream, const std::vector<TiffField>& entries, std::uint32_t nextLink,
                    bool machineByteOrder)
{
    const auto writeEntry = [&](const TiffField& entry) {
        return WriteTiffEntry(stream, entry, machineByteOrder);
    };
    // Stops at the first failure. Entries are written in the order given, so the caller must have
    // sorted them by tag, as TIFF asks.
    return WriteNumbers(stream, machineByteOrder, static_cast<std::uint16_t>(entries.size())) &&
           std::ranges::all_of(entries, writeEntry) && WriteNumbers(stream, machineByteOrder, nextLink);
}
