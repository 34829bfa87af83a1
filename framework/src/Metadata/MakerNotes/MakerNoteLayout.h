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

/// The longest part of a maker note that may lie behind the end of its first part.
inline constexpr std::uint32_t kLongestMakerNoteRest = 1024;

/// Some cameras state a size that ends before the last tables or values. Answers where those lie behind the
/// end, in the TIFF structure that has the maker note at this place. The stream stands at its start.
std::vector<TiffRange> FindValuesBehindMakerNote(VYKStream& stream, const TiffRange& place,
                                                 const VYKExif& exif);
