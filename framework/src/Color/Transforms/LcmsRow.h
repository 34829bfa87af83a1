#pragma once

#include <Vyk/Core/Pixels/PixelData.h>

#include <cstddef>
#include <vector>

/// One row of an image in the form that is the fastest for Little CMS: interlaced unsigned integers. An image
/// that has this form itself can go without the copy.
class LcmsRow
{
public:
    static bool NeedsCopy(const Vyk::PixelData& image);
    LcmsRow(const Vyk::PixelData& image, bool copies);

    const std::byte* Read(const Vyk::PixelData& image, int y);

    /// Where to write the row, for Write to bring it into the image. Alpha is opaque in a copy.
    std::byte* Begin(Vyk::PixelData& image, int y);
    void Write(Vyk::PixelData& image, int y) const;

private:
    std::vector<std::byte> copy_;
};
