#pragma once

#include <cstdint>
#include <span>
#include <string_view>

// Some cameras append further images to a JPEG file, such as previews and gain maps. A segment lists them.

bool IsMultiPictureIndex(std::uint16_t marker, std::string_view data);

/// Adapts the list after the first image has grown, and the distance from the list to the others.
void UpdateMultiPictureIndex(std::span<char> data, std::uint32_t imageGrowth, std::uint32_t distanceGrowth);
