#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

class VYKBuffer;
class VYKImage;

/// Converts all pixels into the type and layout of a target of the same size. Channel counts decide what
/// fits: gray becomes colour, colour gains or loses its fourth channel, gray with alpha loses its alpha.
///
/// Each may be a bottom-up bitmap, whose row size is below 0 and whose addresses are those of its last row in
/// memory. Such an image can also be saved; the other functions for buffers refuse it.
VYK_API bool ConvertImageFormat(const VYKBuffer* src, VYKBuffer* dst);

/// The same for Y and interlaced layouts only, without a message.
VYK_API bool CopyInterlacingBufferToBuffer(const VYKBuffer* src, VYKBuffer* dst);

/// Creates the target with the source's size, then converts into it.
VYK_API bool InterlacingImageToImage(const VYKImage* src, VYKImage* dst, Vyk::SampleType type,
                                     Vyk::SampleLayout layout);
VYK_API bool InterlacingImageToImage(const VYKImage* src, VYKImage* dst);
