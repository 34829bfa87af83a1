#pragma once

#include <Vyk/Foundation/Samples/SampleFormat.h>

#include "ImageIO/Tiff/LibTiff.h"

#include <functional>

class Testable;
class VYKImage;
struct TiffImageTags;

// Strips and tiles are coded on the execution threads, each with a handle of its own.

/// Null when libtiff refuses the directory.
TiffHandle OpenTiffImage(TiffIOData& data, const TiffImageTags& tags);

/// Decodes the image of the handle's directory, which the tags describe, into planes of its size. The samples
/// are converted to the type of the image. A cancelled read fails without a message.
bool ReadTiffImageData(TIFF& handle, const TiffIOData& data, const TiffImageTags& tags, VYKImage& image,
                       const Testable* cancel);

/// Gives a handle for writing, with the tags of the image.
using TiffCreator = std::function<TiffHandle(TiffIOData&)>;

/// Encodes all strips of a handle that the function has made. The samples are converted to the given type.
bool WriteTiffImageData(const VYKImage& image, Vyk::SampleType outputType, TIFF& handle,
                        const TiffCreator& create);
