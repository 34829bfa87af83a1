#pragma once

#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Streams/TiffRecords.h>

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

// How tables and values stand in TIFF files, for all that read or write them.

// The first bytes tell the byte order: "II" or "MM".
inline constexpr std::uint16_t kTiffLittleEndian = 0x4949;
inline constexpr std::uint16_t kTiffBigEndian = 0x4D4D;
constexpr std::uint16_t GetByteOrderMark(bool littleEndian)
{
    return littleEndian ? kTiffLittleEndian : kTiffBigEndian;
}
constexpr bool IsByteOrderMark(std::uint16_t mark)
{
    return mark == kTiffLittleEndian || mark == kTiffBigEndian;
}

inline constexpr std::uint32_t kTiffHeaderSize = 8;

/// In the order that its own mark tells.
bool ReadTiffHeader(VYKStream& stream, TiffHeader& header);

/// The link to the first table is written later.
bool WriteTiffHeader(VYKStream& stream, bool littleEndian);

// A table is the count of its entries, the entries, and the offset of the next table.
inline constexpr int kTiffCountSize = 2;
inline constexpr int kTiffEntrySize = 12;
inline constexpr int kTiffLinkSize = 4;

/// Values of up to this size stand in the entry itself.
inline constexpr std::uint32_t kInlineSize = 4;

/// What claims to have more entries is no table.
inline constexpr std::uint16_t kMostTiffEntries = 512;

/// Where the value of an entry stands, or the offset that leads to it.
constexpr std::uint64_t GetTiffValuePosition(std::uint64_t table, std::size_t entry)
{
    return table + kTiffCountSize + (entry + 1) * kTiffEntrySize - kInlineSize;
}

// Of a table that begins at the position.

/// Where it may have another byte order than expected: there are few entries, so the smaller count is the
/// right one.
bool IsTiffTableLittleEndian(std::span<const std::uint8_t> bytes, std::uint64_t position, bool expected);

/// The end of its entries; none when the bytes hold no table, or a part of one.
std::optional<std::uint64_t> FindTiffTableEnd(std::span<const std::uint8_t> bytes, std::uint64_t position,
                                              bool littleEndian);

/// Its entries, as far as they lie in the bytes.
std::vector<TiffField> ReadTiffTable(std::span<const std::uint8_t> bytes, std::uint64_t position,
                                     bool littleEndian);

/// Bytes of all values of an entry.
inline std::uint64_t GetValueSize(const TiffField& entry)
{
    return std::uint64_t{VYKPropertyType_GetSize(entry.type)} * entry.count;
}

/// Turns the numbers of a TIFF type into the other byte order.
void ReverseNumbers(std::uint8_t* bytes, std::uint64_t size, std::uint16_t type);

/// The same for the value of a tag, which may hold other numbers than its type says.
void ReverseValue(const VYKPropertyID& path, std::uint8_t* bytes, std::uint64_t size, std::uint16_t type);

/// Writes the values.
bool WriteTagValue(VYKStream& stream, const VYKPropertyItem& item, bool machineByteOrder);

/// Writes the zero that brings what follows a value to an even offset.
bool WritePadding(VYKStream& stream, std::uint64_t valueSize);

/// Puts values that are small enough into their entry.
bool SetInlineValue(TiffField& entry, const VYKPropertyItem& item, bool machineByteOrder);

bool WriteTiffEntry(VYKStream& stream, const TiffField& entry, bool machineByteOrder);

/// Writes the table of a directory.
bool WriteTiffTable(VYKStream& stream, const std::vector<TiffField>& entries, std::uint32_t nextLink,
                    bool machineByteOrder);
