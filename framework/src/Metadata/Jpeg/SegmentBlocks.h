#pragma once

#include <string>
#include <string_view>
#include <vector>

class VYKExif;

// JPEG files keep the XMP packet and the Photoshop resources in segments of their own. The store gets them
// where TIFF files have them. Each does nothing for a file without such segments.

bool StoreJpegXmp(const std::vector<std::string_view>& packets,
                  const std::vector<std::string_view>& extensionSegments, VYKExif& exif);

/// What does not fit into one segment goes on in the next.
bool StoreJpegPhotoshopResources(const std::vector<std::string_view>& segments, VYKExif& exif);
