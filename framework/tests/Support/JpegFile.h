#pragma once

#include <cstddef>
#include <string>
#include <vector>

namespace VykTest
{

/// Interlaced samples, with 1 (gray), 3 (RGB) or 4 (CMYK) channels.
struct JpegPixels
{
    int width = 0;
    int height = 0;
    int channels = 0;
    std::vector<unsigned char> samples;
};

enum class JpegScans
{
    One,
    Progressive,
};

/// What libjpeg itself makes of a file, or of pixels. They throw std::runtime_error.
JpegPixels DecodeJpeg(const std::string& file);
std::string EncodeJpeg(const JpegPixels& pixels, JpegScans scans = JpegScans::One,
                       const std::string& colorProfile = {});

/// Smooth colours with some noise.
JpegPixels MakeJpegPixels(int width, int height, int channels);

}  // namespace VykTest
