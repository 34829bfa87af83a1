#include <Vyk/Metadata/Xmp/XmpExtension.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>

namespace Vyk::XmpHelpers
{

namespace
{

// A segment: digest, full length, offset, data. Numbers are big-endian.
constexpr std::size_t kDigestSize = 32;
constexpr std::size_t kFullLengthAt = kDigestSize;
constexpr std::size_t kOffsetAt = kFullLengthAt + 4;
constexpr std::size_t kHeaderSize = kOffsetAt + 4;

std::uint32_t ReadNumber(const std::vector<std::int8_t>& payload, std::size_t at)
{
    std::uint32_t number = 0;
    for (std::size_t i = 0; i < 4; ++i)
        number = number << 8 | static_cast<std::uint8_t>(payload[at + i]);
    return number;
}

void WriteNumber(std::vector<std::int8_t>& payload, std::size_t at, std::uint32_t number)
{
    for (std::size_t i = 0; i < 4; ++i)
        payload[at + i] = static_cast<std::int8_t>(number >> (24 - 8 * i));
}

}  // namespace

std::optional<XmpExtensionSegment> XmpExtensionSegment::CreateByParsingData(
    const std::vector<std::int8_t>& payload)
{
    if (payload.size() < kHeaderSize)
    {
        LogErrorFmt("{}: Data segment is too small.", VYK_FUNCTION);
        return {};
    }
    XmpExtensionSegment segment;
    segment.digest = {payload.begin(), payload.begin() + kDigestSize};
    segment.fullLength = ReadNumber(payload, kFullLengthAt);
    segment.offset = ReadNumber(payload, kOffsetAt);
    segment.data.assign(payload.begin() + kHeaderSize, payload.end());
    return segment;
}

std::vector<std::int8_t> XmpExtensionSegment::Serialize() const
{
    std::vector<std::int8_t> payload(kHeaderSize + data.size());
    std::copy_n(digest.begin(), std::min(digest.size(), kDigestSize), payload.begin());
    WriteNumber(payload, kFullLengthAt, fullLength);
    WriteNumber(payload, kOffsetAt, offset);
    std::copy(data.begin(), data.end(), payload.begin() + kHeaderSize);
    return payload;
}

}  // namespace Vyk::XmpHelpers
