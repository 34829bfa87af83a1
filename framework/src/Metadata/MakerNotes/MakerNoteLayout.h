#pragma once

#include <Vyk/Metadata/Streams/TiffRecords.h>

#include "Metadata/Tiff/TiffImageData.h"

#include <cstdint>
#include <span>
#include <vector>

/// The entries of the directory, as far as they lie in the maker note.
std::vector<TiffField> ReadMakerNoteEntries(std::span<const std::uint8_t> note, std::int64_t position,
                                            bool littleEndian);

/// Some cameras state a size that ends before the last values. Answers where those lie behind the end, in the
/// TIFF structure that has the maker note at this offset.
std::vector<TiffRange> FindValuesBehindMakerNote(std::span<const std::uint8_t> note, std::uint32_t offset);
