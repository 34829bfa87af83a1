#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

/// The result of a transform for every gray level. Little CMS would interpolate between 33 of them, which
/// darkens the shadows of linear images.
class GrayTable
{
public:
    /// The transform must be one that is not optimised, between these interlaced formats.
    GrayTable(void* transform, std::uint32_t inputFormat, std::uint32_t outputFormat);

    /// Like Little CMS it leaves the alpha of the output as it is.
    void LookUp(const std::byte* input, std::byte* output, int count) const;

private:
    template <class Level>
    void Fill(void* transform);
    template <class Level, class Sample>
    void LookUpAs(const std::byte* input, std::byte* output, int count) const;

    std::uint32_t inputFormat_;
    std::uint32_t outputFormat_;
    std::vector<std::byte> pixels_;
};
