#pragma once

#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <cstdint>

class VYKStream;

// To be asked before anything is allocated whose size a file dictates. They log what is wrong.

namespace Vyk
{

/// Whether an image can have this size, and fits into memory twice: as it is loaded, and in tiles.
bool IsAcceptableImageSize(std::uint64_t width, std::uint64_t height, SampleType type, SampleLayout layout);

/// With the padding of the rows, which is nearly all of a narrow image.
std::uint64_t GetImageMemorySize(std::uint64_t width, std::uint64_t height, SampleType type,
                                 SampleLayout layout);

/// Whether so much memory is reasonable for the data of one image.
bool IsAcceptableMemorySize(std::uint64_t byteCount);
std::uint64_t LargestAcceptableMemorySize();

/// Whether the stream is long enough to hold such data, counted from its start.
bool IsInsideStream(VYKStream& stream, std::uint64_t offset, std::uint64_t byteCount);

}  // namespace Vyk
