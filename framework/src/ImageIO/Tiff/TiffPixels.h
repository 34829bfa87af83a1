#pragma once

#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <tiffio.h>

class Testable;
class VYKImage;
struct TiffImageTags;

/// Decodes the image of the handle's directory, which the tags describe, into planes of its size. The samples
/// are converted to the type of the image. A cancelled read fails without a message.
bool ReadTiffImageData(TIFF& handle, const TiffImageTags& tags, VYKImage& image, const Testable* cancel);

/// Encodes all strips of a handle whose tags are set. The samples are converted to the given type.
bool WriteTiffImageData(const VYKImage& image, Vyk::SampleType outputType, TIFF& handle);
