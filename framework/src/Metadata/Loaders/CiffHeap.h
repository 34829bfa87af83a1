#pragma once

#include <Vyk/Metadata/Exif/PropertyId.h>

#include <cstdint>
#include <optional>

class VYKExif;
class VYKStream;

/// Reads the records of a heap, and of the heaps in it, into the store. Those that a maker note has too go
/// there, the others below the path. Images are left out. False for a heap without a table of records.
bool ReadCiffHeap(VYKStream& stream, std::uint64_t start, std::uint64_t size, bool littleEndian,
                  const VYKPropertyID& path, VYKExif& exif);

/// Where the data of a record of the outermost heap begins in the file; empty when there is none.
std::optional<std::uint64_t> FindCiffRecord(VYKStream& stream, std::uint16_t tag);
