#include "ImageIO/Dng/DngLinearization.h"

#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/RawLoaders/RawRows.h"

#include <algorithm>

namespace
{

bool Fail(const char* text) { return Vyk::FailFmt("ApplyLinearizationInfo: {}", text); }

}  // namespace

bool ApplyLinearizationInfo(std::span<const std::uint16_t> table, VYKBuffer& image)
{
    if (table.empty()) return Fail("Invalid linearization table pointer.");
    if (image.GetChannelBitCount() != 16) return Fail("Image must be 16-bits.");
    if (image.GetNbInterlacingChannels() != 1) return Fail("Unexpected pixel format.");
    const std::size_t last = table.size() - 1;
    for (int plane = 0; plane < image.GetNbChannels(); ++plane)
    {
        if (!image.GetChannelBufferAddress(plane)) return Fail("Buffer is nullptr.");
        for (int y = 0; y < image.GetHeight(); ++y)
            for (std::uint16_t& sample : Vyk::GetRawRow(image, y, plane))
                sample = table[std::min<std::size_t>(sample, last)];
    }
    return true;
}
