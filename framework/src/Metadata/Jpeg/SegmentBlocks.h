#pragma once

#include <string>
#include <string_view>
#include <vector>

class VYKExif;

/// What JPEG files keep in segments of their own, and TIFF files in tags of the main directory.
struct SegmentBlocks
{
    std::string xmp;
    std::string photoshop;
};

// Into the store, where TIFF files have them. Each does nothing for a file without such segments.

bool StoreJpegXmp(const std::vector<std::string_view>& packets,
                  const std::vector<std::string_view>& extensionSegments, VYKExif& exif);

/// What does not fit into one segment goes on in the next. Some programs write further resources into the
/// EXIF block.
bool StoreJpegPhotoshopResources(const std::vector<std::string_view>& segments, VYKExif& exif);

/// Out of the store.
SegmentBlocks TakeSegmentBlocks(VYKExif& exif);

/// Segments that only JPEG files have. Each begins with the last byte of its marker.
using OtherJpegSegments = std::vector<std::string>;

inline constexpr char kJpegComment = '\xFE';

/// Whether it tells something of the photograph that holds in a new file too: a comment, or what some cameras
/// write. Previews, thermal images and the index of several pictures belong to the old file.
bool IsKeptInNewFiles(char marker, std::string_view content);

bool StoreOtherJpegSegments(const OtherJpegSegments& segments, VYKExif& exif);
OtherJpegSegments GetOtherJpegSegments(const VYKExif& exif);
