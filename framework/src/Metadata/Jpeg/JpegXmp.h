#pragma once

#include <string>
#include <string_view>
#include <vector>

/// The XMP packet of a JPEG file: that of its XMP segment, with what its extension segments add. Extensions
/// that are incomplete or belong to another packet are left out.
std::string JoinJpegXmp(std::string_view packet, const std::vector<std::string_view>& extensionSegments);

/// The segments, with their signatures, that hold the packet. Empty when it cannot be split.
std::vector<std::string> SplitJpegXmp(std::string_view packet);
