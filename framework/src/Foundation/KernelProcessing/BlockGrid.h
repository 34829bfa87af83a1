#pragma once

#include <Vyk/Foundation/KernelProcessing/CPUKernelThread.h>

#include "Foundation/Math/DivideUp.h"

#include <algorithm>

namespace Vyk::Foundation::KernelProcessing
{

/// A work area cut into blocks, numbered from left to right and then downwards.
class BlockGrid
{
public:
    BlockGrid(int width, int height) : width_(std::max(width, 0)), height_(std::max(height, 0)) {}

    std::int64_t Count() const { return Columns() * DivideUp(height_, kHeight); }

    ThreadBlock operator[](std::int64_t index) const
    {
        const std::int64_t x = index % Columns() * kWidth;
        const std::int64_t y = index / Columns() * kHeight;
        return {static_cast<int>(x), static_cast<int>(y), static_cast<int>(std::min(kWidth, width_ - x)),
                static_cast<int>(std::min(kHeight, height_ - y))};
    }

private:
    static constexpr std::int64_t kWidth = 1024;
    static constexpr std::int64_t kHeight = 64;

    std::int64_t Columns() const { return DivideUp(width_, kWidth); }

    std::int64_t width_;
    std::int64_t height_;
};

}  // namespace Vyk::Foundation::KernelProcessing
