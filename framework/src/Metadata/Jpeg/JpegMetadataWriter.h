#pragma once

#include "Metadata/Jpeg/LibJpeg.h"
#include "Metadata/Jpeg/SegmentBlocks.h"

#include <cstdint>
#include <vector>

class VYKExif;
enum BodyType : std::int32_t;

/// What a JPEG file holds beside the EXIF block.
struct BinaryBuffers : SegmentBlocks
{
    std::vector<signed char> colorProfile;
    OtherJpegSegments others;
};

namespace ExifIO_LibJpeg
{

// The compressor has been started and has no rows yet.

/// Nothing is written for an empty profile.
bool SaveICCProfile(const std::vector<signed char>& profile, jpeg_compress_struct& compressor);

/// Leaves out the thumbnail, and then the largest tags, where the EXIF block would not fit into its segment.
bool SaveMetaData(VYKExif& exif, const BinaryBuffers& buffers, BodyType body,
                  jpeg_compress_struct& compressor);

}  // namespace ExifIO_LibJpeg
