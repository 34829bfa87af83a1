#pragma once

#include <Vyk/Foundation/Geometry/Size.h>

#include "Metadata/Jpeg/JpegSegments.h"
#include "Metadata/Jpeg/LibJpeg.h"
#include "Metadata/Jpeg/SegmentBlocks.h"

#include <memory>
#include <string_view>
#include <vector>

class VYKExif;
class VYKStreamBuffer;

namespace ExifIO_LibJpeg
{

/// The contents of the segments of one kind, in file order. They live as long as the decompressor, whose
/// header must have been read.
std::vector<std::string_view> GetSegmentContents(const jpeg_decompress_struct& decompressor, JpegMarkerId id);

/// Those that are kept in new files.
OtherJpegSegments GetOtherSegments(const jpeg_decompress_struct& decompressor);

/// Stores the colour profile. False when the file has none, or not all of it.
bool LoadICCProfile(jpeg_decompress_struct& decompressor, VYKExif& exif);

/// Reads the header of a JPEG stream. The colour space is the one that pixels are decoded to.
bool ExtractImageInfo(VYKStream& stream, Vyk::Size& size, int& componentCount, J_COLOR_SPACE& colorSpace);

/// The thumbnail in the EXIF segment, at an offset from its TIFF header; null unless it is a JPEG. The store
/// gets the colour profile of the main image.
std::unique_ptr<VYKStreamBuffer> ExtractThumbnailStreamBuffer(jpeg_decompress_struct& decompressor,
                                                              std::uint32_t offset, std::uint32_t length,
                                                              VYKExif& exif);

}  // namespace ExifIO_LibJpeg
