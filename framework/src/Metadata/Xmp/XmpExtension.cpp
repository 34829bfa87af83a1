/*
 * Translates one segment of extended XMP between its raw bytes and its fields. CreateByParsingData
 * and Serialize share the header offsets below, so both directions change together.
 */
#include <Vyk/Metadata/Xmp/XmpExtension.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Memory/BigEndian.h"

#include <algorithm>
#include <span>

namespace Vyk::XmpHelpers
{

namespace
{

// A segment: digest, full length, offset, data. Numbers are big-endian.
constexpr std::size_t kDigestSize = 32;
// The full length starts at byte 32, the offset at 36 and the data at 40.
constexpr std::size_t kFullLengthAt = kDigestSize;
constexpr std::size_t kOffsetAt = kFullLengthAt + 4;
constexpr std::size_t kHeaderSize = kOffsetAt + 4;

}  // namespace

std::optional<XmpExtensionSegment> XmpExtensionSegment::CreateByParsingData(
    const std::vector<std::int8_t>& payload)
{
    // A payload of exactly 40 bytes passes and gives a segment with empty data.
    if (payload.size() < kHeaderSize)
        return FailFmt<std::nullopt>("{}: Data segment is too small.", VYK_FUNCTION);
    XmpExtensionSegment segment;
    segment.digest = {payload.begin(), payload.begin() + kDigestSize};
    const std::span numbers(payload);
    segment.fullLength = static_cast<std::uint32_t>(ReadBigEndian(numbers.subspan(kFullLengthAt, 4)));
    segment.offset = static_cast<std::uint32_t>(ReadBigEndian(numbers.subspan(kOffsetAt, 4)));
    segment.data.assign(payload.begin() + kHeaderSize, payload.end());
    return segment;
}

std::vector<std::int8_t> XmpExtensionSegment::Serialize() const
{
    // The digest field starts as 32 zero bytes. A shorter digest stays padded with zeros and a
    // longer one is cut, so the numbers behind it keep their places.
    std::vector<std::int8_t> payload(kDigestSize);
    payload.reserve(kHeaderSize + data.size());
    std::copy_n(digest.begin(), std::min(digest.size(), kDigestSize), payload.begin());
    AppendBigEndian(fullLength, 4, payload);
    AppendBigEndian(offset, 4, payload);
    payload.insert(payload.end(), data.begin(), data.end());
    return payload;
}

}  // namespace Vyk::XmpHelpers
