#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

class VYKBuffer;
class VYKImage;

// Mirror pixels of 8 or 16 bits. Of a buffer the first plane counts. Where only a part of an image has
// pixels, that part moves to its mirrored place.

// Into the top left of another image, which may be larger. FlipNone copies between images that are alike.

VYK_API bool FlipBuffer(const ImageTools* tools, const VYKBuffer* src, VYKBuffer* dst,
                        ImageTools::FlipType type);
VYK_API bool FlipImage(const ImageTools* tools, const VYKImage* src, VYKImage* dst,
                       ImageTools::FlipType type);

// Half a turn. A buffer's part with pixels stays in its place.

VYK_API bool BothFlipBufferInplace(const ImageTools* tools, VYKBuffer* buffer);
VYK_API bool BothFlipImageInplace(const ImageTools* tools, VYKImage* image);
