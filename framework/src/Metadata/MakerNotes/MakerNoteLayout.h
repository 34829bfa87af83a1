#pragma once

#include "Metadata/Tiff/TiffImageData.h"

#include <cstdint>
#include <vector>

class VYKExif;
class VYKStream;

/// Some cameras state a size that ends before the last tables or values, which may lie far away. Answers
/// where those lie behind the end, in the TIFF structure that has the maker note at this place. The stream
/// stands at its start.
std::vector<TiffRange> FindValuesBehindMakerNote(VYKStream& stream, const TiffRange& place,
                                                 const VYKExif& exif);
