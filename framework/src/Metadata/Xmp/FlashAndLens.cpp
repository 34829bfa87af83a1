/*
 * Reads lens data from a packet and carries the flash state between XMP and one packed number. The
 * lens text is split at spaces, and a piece goes through the number reader twice, for numerator
 * and denominator. The two flash functions share the bit constants, so a change to one of these
 * alters both directions.
 */
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Metadata/Xmp/FlashAndLens.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <charconv>
#include <cstddef>
#include <string_view>

namespace Vyk
{

namespace
{

/// Takes the next number off the text; empty when it is negative or too large.
std::optional<unsigned int> TakeNumber(std::string_view& text)
{
    // Skips whatever stands before the digits, so for "24/1" the first call yields 24 and leaves
    // "/1", from which the second yields 1. The view moves on only after success.
    const std::size_t start = text.find_first_of("0123456789");
    if (start == text.npos || (start > 0 && text[start - 1] == '-')) return {};
    unsigned int number = 0;
    const char* end = text.data() + text.size();
    const auto [next, error] = std::from_chars(text.data() + start, end, number);
    if (error != std::errc()) return {};
    text.remove_prefix(static_cast<std::size_t>(next - text.data()));
    return number;
}

}  // namespace

std::optional<LensInfo> GetXmpLensInfo(const XmpMeta& packet)
{
    Value value;
    if (!packet.GetProperty(XmpNamespace::kAux, "LensInfo", value)) return {};
    const std::string text = value.AsString();
    const std::vector<std::string> pieces = Split(text, ' ');
    LensInfo info;
    if (pieces.size() != info.size())
    {
        LogWarningFmt("{}: Failed to split LensInfo tag {}", VYK_FUNCTION, text);
        return {};
    }
    for (std::size_t i = 0; i < info.size(); ++i)
    {
        std::string_view rest = pieces[i];
        const std::optional<unsigned int> numerator = TakeNumber(rest);
        // The first call has moved rest past the numerator. A zero denominator is accepted, so
        // "0/0" gives the pair 0 and 0.
        const std::optional<unsigned int> denominator = numerator ? TakeNumber(rest) : std::nullopt;
        if (!denominator)
        {
            LogWarningFmt("{}: Failed to read rational value {}", VYK_FUNCTION, pieces[i]);
            return {};
        }
        info[i] = {*numerator, *denominator};
    }
    return info;
}

}  // namespace Vyk

namespace Vyk::Metadata
{

namespace
{

constexpr unsigned int kFired = 1;
constexpr unsigned int kReturnShift = 1;
constexpr unsigned int kModeShift = 3;
constexpr unsigned int kNoFunction = 1 << 5;
constexpr unsigned int kRedEye = 1 << 6;

}  // namespace

std::optional<FlashMode> GetExifFlashValueFromXmp(const XMP::FullSchema& schema)
{
    const std::optional<XMP::Flash>& flash = schema.exif.exif_Flash;
    if (!flash) return {};
    // Missing fields count as 0 or false. Fired with Return 3 and Mode 2 gives 1 + 6 + 16 = 23.
    // The masks keep a larger number from spilling into the neighbouring bits.
    unsigned int value = (flash->exif_Return.value_or(0) & 3u) << kReturnShift |
                         (flash->exif_Mode.value_or(0) & 3u) << kModeShift;
    if (flash->exif_Fired.value_or(false)) value |= kFired;
    if (flash->exif_Function.value_or(false)) value |= kNoFunction;
    if (flash->exif_RedEyeMode.value_or(false)) value |= kRedEye;
    return static_cast<FlashMode>(value);
}

bool SetExifFlashValueToXmp(XmpMeta& packet, FlashMode value)
{
    // The reverse split: 23 gives Fired, 23 >> 1 & 3 = 3 for Return and 23 >> 3 & 3 = 2 for Mode.
    const std::pair<const char*, Value> fields[] = {
        {"Flash/exif:Fired", (value & kFired) != 0},
        {"Flash/exif:Return", static_cast<int>(value >> kReturnShift & 3)},
        {"Flash/exif:Mode", static_cast<int>(value >> kModeShift & 3)},
        {"Flash/exif:Function", (value & kNoFunction) != 0},
        {"Flash/exif:RedEyeMode", (value & kRedEye) != 0},
    };
    // Stops at the first failure; fields set before it stay in the packet.
    for (const auto& [path, field] : fields)
        if (!packet.SetProperty(XmpNamespace::kExif, path, field)) return false;
    return true;
}

}  // namespace Vyk::Metadata
