#pragma once

#include <Vyk/Metadata/Exif/PropertyItem.h>

#include "Metadata/Streams/Archives.h"

#include <cstdint>
#include <vector>

// How values stand in TIFF files, for all that read or write them.

/// Values of up to this size stand in the entry itself.
inline constexpr std::uint32_t kInlineSize = 4;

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

/// Writes the table of a directory.
bool WriteTiffTable(VYKStream& stream, const std::vector<TiffField>& entries, std::uint32_t nextLink,
                    bool machineByteOrder);
