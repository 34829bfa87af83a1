#pragma once

#include <cstdint>
#include <cstdio>
#include <type_traits>

#include <jpeglib.h>

class VYKStream;

/// Lets libjpeg work on streams. It reports errors by a jump, so every call that can fail stands in
/// RunGuarded.
namespace ExifIO_LibJpeg
{

enum class LoadType : std::int32_t
{
    AllMetadata = 0,
    ExifOnly = 1,
};

// The stream must outlive the codec. Each codec that was opened must be closed.

bool Open(jpeg_decompress_struct& decompressor, VYKStream& stream);
bool Open(jpeg_compress_struct& compressor, VYKStream& stream);
void Close(jpeg_decompress_struct& decompressor);
void Close(jpeg_compress_struct& compressor);

/// Adds the segments of the marker to the codec's list. With jpeg_save_markers, each of them costs a walk
/// through all before it.
void SaveSegments(jpeg_decompress_struct& decompressor, int marker);

/// Reads up to the first scan and keeps the segments that hold metadata.
bool ReadHeader(jpeg_decompress_struct& decompressor, LoadType type);

bool RunGuarded(j_common_ptr codec, void (*body)(void*), void* context);

/// Runs the calls of libjpeg in the body. After an error, which is logged, it returns false at once: the body
/// must not hold objects with destructors.
template <class Codec, class Body>
bool RunGuarded(Codec& codec, Body&& body)
{
    using Plain = std::remove_reference_t<Body>;
    return RunGuarded(
        reinterpret_cast<j_common_ptr>(&codec), [](void* context) { (*static_cast<Plain*>(context))(); },
        &body);
}

}  // namespace ExifIO_LibJpeg
