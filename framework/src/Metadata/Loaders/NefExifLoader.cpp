/*
 * Finds out how a Nikon raw file stores its samples. The compression comes from its own tag or, if
 * that is missing, from the shooting data, and it decides which of two raw types the file has. The
 * size of the colour pattern comes from the raw directory, and is repaired if its bytes were
 * swapped.
 */
#include "Metadata/Loaders/NefExifLoader.h"

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"

#include <array>
#include <cstring>
#include <string_view>

namespace
{

constexpr int kLargestCompression = 10;
// The one compression value that makes a file kRawNikonSRaw.
constexpr int kSmallRaw = 8;

/// The newer place of the compression.
std::optional<int> ReadFromShootingData(const VYKExif& exif)
{
    constexpr std::string_view kVersion = "01000400";
    constexpr std::size_t kOffset = 10;
    const std::vector<signed char> bytes = exif.GetRawTagValue(Tags::Nikon::kShootingData);
    std::uint16_t compression = 0;
    // The length is tested first, since the comparison reads eight bytes and the value ends at
    // byte 12. Shorter data, or another version, gives no compression.
    if (bytes.size() < kOffset + sizeof(compression) ||
        std::memcmp(bytes.data(), kVersion.data(), kVersion.size()) != 0)
        return std::nullopt;
    std::memcpy(&compression, &bytes[kOffset], sizeof(compression));
    return compression;
}

}  // namespace

std::optional<int> NEF::GetNefCompression(const VYKExif& exif)
{
    auto compression = exif.GetTagValueIfPresent<int>(Tags::Nikon::kCompression);
    if (!compression) compression = ReadFromShootingData(exif);
    if (!compression)
    {
        Vyk::LogDebugFmt("{}: NEF compression tag value is missing.", VYK_FUNCTION);
        return std::nullopt;
    }
    // The value 0 is valid and differs from a missing tag, which was dealt with above.
    if (*compression >= 0 && *compression <= kLargestCompression) return compression;
    return Vyk::FailFmt<std::nullopt>("{}: Unexpected NEF compression value {}.", VYK_FUNCTION, *compression);
}

std::optional<std::pair<int, int>> NEF::GetCFAPatternDim(const VYKExif& exif,
                                                         const VYKPropertyID& rawDirectory)
{
    std::array<std::uint16_t, 2> stored{};
    if (!exif.GetTagValueAs(rawDirectory + TagNumber::kCfaRepeatPatternDim, stored)) return std::nullopt;
    const std::pair<int, int> size(stored[0], stored[1]);
    if (size == std::pair(2, 2)) return size;
    // A 2 stored in the wrong byte order arrives as 0x0200 = 512, and 512 >> 8 is 2 again.
    const std::pair<int, int> swapped(stored[0] >> 8, stored[1] >> 8);
    // Numbers below 256 become 0 here, so a pair such as (6, 6) is refused. So is a pattern of
    // more than four sites, while (512, 512) passes as 2 x 2.
    if (swapped.first * swapped.second == 0 || swapped.first * swapped.second > 4) return std::nullopt;
    Vyk::LogWarningFmt("{}:{} : Incorrect CFA Pattern ({}, {}). We will try to use ({},{}) instead.",
                       VYK_FUNCTION, __LINE__, size.first, size.second, swapped.first, swapped.second);
    return swapped;
}

RawType VYKExifPrivateTagGenerator_NEF::GetFormatRawType() const
{
    // An empty result is not equal to any number, so a file with no usable compression value
    // counts as kRawNikon.
    return NEF::GetNefCompression(exif_) == kSmallRaw ? kRawNikonSRaw : kRawNikon;
}
