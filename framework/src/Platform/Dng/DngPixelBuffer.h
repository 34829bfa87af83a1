#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

inline namespace VykDng
{

/// The samples of an image in memory that somebody else owns.
struct dng_pixel_buffer
{
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    std::uint32_t planeCount = 0;
    std::array<std::uint16_t*, 4> planes{};
    std::ptrdiff_t rowStep = 0;  ///< in samples

    std::uint16_t* GetRow(std::uint32_t plane, std::uint32_t row) const
    {
        return planes[plane] + static_cast<std::ptrdiff_t>(row) * rowStep;
    }
};

}  // namespace VykDng
