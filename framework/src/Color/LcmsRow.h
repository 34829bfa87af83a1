#pragma once

#include <Vyk/Core/PixelData.h>

#include <cstddef>
#include <vector>

/// One row of an image in the form that Little CMS reads and writes: unsigned integers, the planes one after
/// the other. An image that has this form itself can go without the copy.
class LcmsRow
{
public:
    static bool NeedsCopy(const Vyk::PixelData& image);
    LcmsRow(const Vyk::PixelData& image, bool copies);

    const std::byte* Read(const Vyk::PixelData& image, int y);

    /// Where to write the row, for Write to bring it into the image. Alpha is opaque in a copy.
    std::byte* Begin(Vyk::PixelData& image, int y);
    void Write(Vyk::PixelData& image, int y) const;

    /// Bytes from the start of the row to the first sample of a channel, and from one sample to the next.
    std::size_t OffsetOf(int channel) const { return channel * (isPlanar_ ? lineBytes_ : sampleBytes_); }
    std::size_t Step() const { return step_; }

private:
    bool isPlanar_;
    std::size_t sampleBytes_;
    std::size_t step_;
    std::size_t lineBytes_;  ///< of one plane
    std::vector<std::byte> copy_;
};
