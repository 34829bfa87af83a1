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

/// What does not fit into one segment goes on in the next.
bool StoreJpegPhotoshopResources(const std::vector<std::string_view>& segments, VYKExif& exif);

/// Out of the store.
SegmentBlocks TakeSegmentBlocks(VYKExif& exif);
