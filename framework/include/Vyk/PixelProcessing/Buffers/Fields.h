#pragma once

#include <Vyk/Foundation/Export.h>

class ImageTools;
class VYKImage;

// The even field of an 8u frame holds its rows 0, 2, 4 and so on, the odd field the others. A field has half
// the height, or the whole with each line doubled. One of the fields may be null. What is written may be
// larger than needed and have more planes; every image has all its pixels.

/// The frame's height is even.
VYK_API bool DeInterlaceImage8u(const ImageTools* tools, const VYKImage* input, VYKImage* evenField,
                                VYKImage* oddField, bool lineDoubled);

/// The rows of a missing field become 0.
VYK_API bool InterlaceImage8u(const ImageTools* tools, const VYKImage* evenField, const VYKImage* oddField,
                              VYKImage* output, bool lineDoubled);
