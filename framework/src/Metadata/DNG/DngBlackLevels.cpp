/*
 * Reads the black levels of a DNG and brings them from the order of the file into the one the
 * callers use. The number of values in the tag decides the path: none means zero, one holds for
 * the whole image, three belong to a linear image, and more form a pattern that must be aligned
 * with the layout and its origin. The linear variant builds on the general one and picks a single
 * channel.
 */
#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Metadata/DNG/DngBlackLevels.h>
#include <Vyk/Metadata/DNG/DngGeometry.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Query/CfaLayouts.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagValues.h"

#include <algorithm>

namespace Vyk
{

namespace
{

constexpr std::uint32_t kBayerSites = 4;
constexpr std::uint32_t kDualPixelLevels = 2 * kBayerSites;
constexpr std::uint32_t kXtransSites = 36;

// Returns nullopt, so that a function with an optional result can log and leave in one statement.
std::nullopt_t Fail(const char* function, const char* text)
{
    return FailFmt<std::nullopt>("{}: {}", function, text);
}

/// Empty, with a logged error, for levels that are no numbers.
std::vector<int> ReadLevels(const DngPropertyID& dng, const char* function)
{
    std::vector<int> levels = ReadTagValues<int>(dng.GetExif(), dng.Get(DngTag::BlackLevel));
    if (levels.empty()) Fail(function, "failed to get DNG black levels tag.");
    return levels;
}

std::optional<BlackLevels> ArrangeByPhase(const DngPropertyID& dng, const std::vector<int>& levels,
                                          const char* function)
{
    // The levels are stored from the pattern origin, while the layout is that of the image, so an
    // odd origin swaps columns or rows. Origin (3, 2) gives 0 * 2 + 1 = 1, which turns layout 2
    // into 3; an even origin changes nothing.
    BayerLayout layout{};
    if (!GetBayerLayout(dng.GetExif(), layout)) return Fail(function, "GetBayerLayout fails");
    const auto origin = GetDNGPatternOrigin(dng);
    if (!origin) return Fail(function, "GetDNGActiveArea fails");
    layout = static_cast<BayerLayout>(static_cast<int>(layout) ^ ((origin->y & 1) * 2 + (origin->x & 1)));

    BlackLevels arranged(0);
    for (std::size_t phase = 0; phase < arranged.levels.size(); ++phase)
    {
        const auto site = BayerHelper::GetBayerOffsets(layout, static_cast<BayerPhase>(phase));
        // The file stores a cell row by row: site (1, 0) reads level 1 and site (0, 1) reads level
        // 2. For sites of a 2 by 2 cell the index ends at 3, so of eight levels the first four are
        // used.
        arranged.levels[phase] = levels[static_cast<std::size_t>(site.x + 2 * site.y)];
    }
    return arranged;
}

}  // namespace

std::optional<BlackLevels> GetDNGBlackLevel(const DngPropertyID& dng)
{
    // Must outlive the name, which points into it.
    const std::string function = VYK_FUNCTION;
    const char* const name = function.c_str();
    if (!dng.GetRawIFD()) return std::nullopt;
    const std::uint32_t count = dng.GetTagValuesCount(DngTag::BlackLevel);
    if (count == 0) return BlackLevels(0);

    const bool isMosaic = VYKExif_IsRaw(dng.GetExif());
    // Eight levels are accepted for Canon dual pixel images only; elsewhere that count is an
    // error.
    const bool isPattern =
        count == kBayerSites || (count == kDualPixelLevels && IsCanonDualPixelDngImage(dng));
    if (count != 1 && count != 3 && !isPattern)
        return FailFmt<std::nullopt>(
            "{}: Black levels tag size is {}. 3 (for linear dng) or 4 (for cfa dng) is expected.", name,
            count);
    if (count == 3 && isMosaic) return Fail(name, "inconcistency: CFA layout but got 3 black levels");
    if (isPattern && !isMosaic) return Fail(name, "inconcistency: RGB layout but for 4 black levels");
    const std::vector<int> levels = ReadLevels(dng, name);
    if (levels.empty()) return std::nullopt;
    if (count == 1) return BlackLevels(levels[0]);
    // Green fills two places: levels 10, 20, 30 are passed as 10, 20, 30, 20.
    if (count == 3) return BlackLevels(levels[0], levels[1], levels[2], levels[1]);
    return ArrangeByPhase(dng, levels, name);
}

std::optional<XtransBlackLevels> GetDNGXtransBlackLevel(const DngPropertyID& dng)
{
    const std::string function = VYK_FUNCTION;
    const char* const name = function.c_str();
    if (!IsCFADngXtransImage(dng)) return Fail(name, "only supports raw dng X-trans image.");
    const std::uint32_t count = dng.GetTagValuesCount(DngTag::BlackLevel);
    if (count == 0) return XtransBlackLevels(0);
    if (count != 1 && count != kXtransSites)
        return FailFmt<std::nullopt>("{}: Black levels tag size is {}. The expected value is 0, 1 or 36.",
                                     name, count);
    const std::vector<int> levels = ReadLevels(dng, name);
    if (levels.empty()) return std::nullopt;
    // A uniform level is the same at each site, so neither origin nor layout is needed.
    if (count == 1) return XtransBlackLevels(levels[0]);

    const auto origin = GetDNGPatternOrigin(dng);
    if (!origin) return Fail(name, "GetDNGActiveArea fails");
    XtransLayout layout{};
    if (!GetXtransLayout(dng.GetExif(), layout)) return Fail(name, "failed to get XtransLayout");
    XtransBlackLevels shifted(0);
    // The layout number encodes a position in the 6 by 6 pattern, column by remainder and row by
    // quotient. Layout 8 gives 8 % 6 = 2 and 8 / 6 = 1, hence the offset (-2, -1).
    shifted.patternOffset = {-(static_cast<int>(layout) % 6), -(static_cast<int>(layout) / 6)};
    std::ranges::copy(levels, shifted.levels.begin());
    const Vector2D_T<int> toImage(-origin->x, -origin->y);
    // Two shifts are needed: the first undoes the origin of the pattern, the second applies the
    // offset of the layout, which is also kept in the result.
    shifted.levels = ShiftXtransPattern(ShiftXtransPattern(shifted.levels, toImage), shifted.patternOffset);
    return shifted;
}

// The level is written on success only; after a failure the caller's value is unchanged.
bool GetLinearDNGBlackLevel(const DngPropertyID& dng, BodyType body, RGBChannel channel, std::int16_t& level)
{
    const auto fail = [](const char* text) {
        Fail("Vyk::GetLinearDNGBlackLevel", text);
        return false;
    };
    if (!VYKExif_IsLinearDNG(dng.GetExif())) return fail("only support linear DNG image");
    const std::optional<BlackLevels> levels = GetDNGBlackLevel(dng);
    if (!levels) return fail("Failed to get DNG black level.");
    unsigned int precision = 0;
    if (!GetDNGNativePrecision(dng, body, precision)) return fail("Failed to get DNG raw precision");
    const unsigned int imageBits = std::min(precision, 16U);
    const std::optional<int> found = levels->GetBlackLevel(channel, imageBits);
    if (!found)
        return FailFmt("{}: Failed to get black level for channel {}.", VYK_FUNCTION,
                       static_cast<int>(channel));
    // Precision beyond 16 bits is scaled down to 16. At 20 bits a level of 4096 becomes 4096 >> 4
    // = 256, while at 14 bits the shift is 0.
    level = static_cast<std::int16_t>(std::int64_t{*found} >> (precision - imageBits));
    return true;
}

bool GetDNGDeltaBlackLevels(const DngPropertyID& dng, DngTag tag, std::vector<float>& deltas)
{
    deltas = ReadTagValues<float>(dng.GetExif(), dng.Get(tag));
    // An absent tag is a success with no deltas. Only a tag that is there but gives no values is
    // an error.
    if (!deltas.empty() || !dng.HasTag(tag)) return true;
    return FailFmt("{}: Failed when extracting the tag {}", VYK_FUNCTION, ToTagID(tag));
}

}  // namespace Vyk
