#pragma once

#include <Vyk/Foundation/Samples/SampleFormat.h>

#include "Metadata/Jpeg/LibJpeg.h"

#include <optional>

class Testable;
class VYKImage;

/// The layout that pixels of a colour space are decoded to; empty, with a logged error, for an unknown one.
std::optional<Vyk::SampleLayout> GetJpegSampleLayout(J_COLOR_SPACE colorSpace);

/// Decodes the image whose header was read, in the size that scale_num and scale_denom of the decompressor
/// ask for. A cancelled load fails without a message.
bool DecodeJpegImage(jpeg_decompress_struct& decompressor, const Testable* cancel, VYKImage& image);
