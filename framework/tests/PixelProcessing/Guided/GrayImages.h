#pragma once

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>

#include "PixelProcessing/OpenCVHelpers.h"

namespace VykTest
{

/// The pixels of an image, all of them or those of a rectangle.
inline cv::Mat MatOf(const VYKImage& image, const std::optional<Vyk::Rect>& rect = {})
{
    return Vyk::OpenCVHelpers::WrapPlane(*image.GetSubPixelData(rect.value_or(image.GetValidRect())), 0);
}

/// Black, with memory for the rectangle only.
inline VYKImage Blank(Vyk::SampleType type, const Vyk::Size& size, const std::optional<Vyk::Rect>& rect = {})
{
    VYKImage image;
    VYKImage_Create(&image, size, type, Vyk::kSampleLayoutY, rect ? &*rect : nullptr, "");
    MatOf(image).setTo(0);
    return image;
}

inline double FullScale(Vyk::SampleType type)
{
    return type == Vyk::kSampleType8u ? 255 : type == Vyk::kSampleType16s ? 32767 : 1;
}

/// Noisy squares: edges to keep, and grain to smooth.
inline VYKImage Scene(Vyk::SampleType type, const Vyk::Size& size, int seed = 1)
{
    cv::Mat_<float> levels(size.GetHeight(), size.GetWidth());
    cv::RNG(seed).fill(levels, cv::RNG::UNIFORM, 0.2, 0.3);
    for (int y = 0; y < levels.rows; ++y)
        for (int x = 0; x < levels.cols; ++x)
            levels(y, x) += (x / 11 + y / 13) % 3 * 0.2f;
    VYKImage image = Blank(type, size);
    levels.convertTo(MatOf(image), MatOf(image).type(), FullScale(type));
    return image;
}

/// A copy with memory for the rectangle only, so that reading beyond it shows.
inline VYKImage TileOf(const VYKImage& image, const Vyk::Rect& rect)
{
    VYKImage tile = Blank(image.GetSampleType(), image.GetSize(), rect);
    MatOf(image, rect).copyTo(MatOf(tile));
    return tile;
}

inline double LargestDifference(const VYKImage& a, const VYKImage& b,
                                const std::optional<Vyk::Rect>& rect = {})
{
    return cv::norm(MatOf(a, rect), MatOf(b, rect), cv::NORM_INF);
}

}  // namespace VykTest
