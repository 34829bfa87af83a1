/*
 * Maps 16-bit samples through lookup tables: one function applies a table in place, the other
 * builds one that changes the white level.
 */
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

std::vector<std::uint16_t> MakeScalingTable(int fromWhite, int toWhite)
{
    std::vector<std::uint16_t> table(fromWhite + 1);
    // Adding half the divisor rounds to the nearest: from 4095 to 65535, sample 1 becomes (65535 +
    // 2047) / 4095 = 16. The counter has 64 bits because 65535 * 65535 would overflow an int.
    for (std::int64_t sample = 0; sample <= fromWhite; ++sample)
        table[sample] = static_cast<std::uint16_t>((sample * toWhite + fromWhite / 2) / fromWhite);
    return table;
}
