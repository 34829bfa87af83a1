#pragma once

#include <Vyk/Foundation/Export.h>

class Testable;
class VYKExif;
class VYKImage;
class VYKStream;

/// Fills the mosaic, which has its size already, with the samples of a Panasonic file that stores their
/// differences in strips. The test may be null. False when cancelled, or with a logged error.
VYK_API bool DecodeFlexDiffRawData(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                   const Testable* cancel);
