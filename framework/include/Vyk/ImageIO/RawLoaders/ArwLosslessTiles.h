#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

class VYKImage;
class VYKStream;

/// Fills the mosaic, which has its size already, with the samples of an ARW file that holds lossless JPEG
/// data. False, with a logged error, when they do not fit or are damaged.
VYK_API bool DecodeLosslessJpeg(VYKImage& image, VYKStream& stream);

/// Whether the stored mosaic can be arranged in the image: both have the same size, a width that is a
/// multiple of 512, and an even height. Logs an error when not.
VYK_API bool CheckImageParamsBeforeConversion(const VYKImage& stored, const VYKImage& image);

/// Puts the samples of such a file where the sensor had them. False without a source.
VYK_API bool RearrangePixels(const std::int16_t* source, std::uint32_t sourceRowStep, VYKImage& image);
