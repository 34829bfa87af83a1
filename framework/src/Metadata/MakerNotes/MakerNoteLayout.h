#pragma once

#include <Vyk/Metadata/Streams/TiffRecords.h>

#include "Metadata/Tiff/TiffImageData.h"

#include <cstdint>
#include <span>
#include <vector>

class VYKExif;
class VYKStream;

/// The entries of the directory, as far as they lie in the maker note.
std::vector<TiffField> ReadMakerNoteEntries(std::span<const std::uint8_t> note, std::int64_t position,
                                            bool littleEndian);

/// Some cameras state a size that ends before the last tables or values, which may lie far away. Answers
/// where those lie behind the end, in the TIFF structure that has the maker note at this place. The stream
/// stands at its start.
std::vector<TiffRange> FindValuesBehindMakerNote(VYKStream& stream, const TiffRange& place,
                                                 const VYKExif& exif);
