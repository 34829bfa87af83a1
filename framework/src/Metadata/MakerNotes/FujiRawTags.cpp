/*
 * Converts raw tags of Fuji files into black levels, crop margins and white balance scales for the
 * destination. The setters read from the source through small helpers, which return nothing when a
 * value is missing or has the wrong size. A file without the tags usually counts as success,
 * because many files never carry them, while a crop that is only partly recorded fails the step.
 * The layout of the sensor decides which form of black levels is read.
 */
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/BlackLevels.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/CfaLayouts.h>
#include <Vyk/Metadata/Query/PrivateTags.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/FujiMakerNote.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"

#include <algorithm>

// What the raw files record beside their maker note.

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

/// Two numbers, the vertical one first.
std::optional<std::array<unsigned int, 2>> ReadPair(const VYKExif& exif, const VYKPropertyID& tag)
{
    // The size must match exactly: two 16-bit numbers, high byte first.
    constexpr std::uint32_t kSize = 4;
    const VYKPropertyItem* item = FindTagBytes(exif, tag);
    if (item && item->size == kSize)
        return std::array<unsigned int, 2>{ReadWithByteOrder<std::uint16_t>(item->value, false),
                                           ReadWithByteOrder<std::uint16_t>(item->value + 2, false)};
    return Vyk::FailFmt<std::nullopt>("{}: unexpected size of tag {}: {} bytes instead of {} expected",
                                      "VYKExifProcessor_Fuji::VykCommonTags_Other_CropMargins",
                                      tag.ToString(), item ? item->size : 0, kSize);
}

// Unlike ReadPair, this accepts a longer value and reads only its beginning; three 32-bit numbers
// need at least 12 bytes.
template <class Number, std::size_t count>
std::optional<std::array<Number, count>> ReadNumbers(const VYKExif& exif, const VYKPropertyID& tag,
                                                     bool littleEndian)
{
    std::array<Number, count> numbers;
    const VYKPropertyItem* item = FindTagBytes(exif, tag);
    if (!item || item->size < sizeof(numbers)) return std::nullopt;
    CopyWithByteOrder<Number>(numbers.data(), count, item->value, littleEndian);
    return numbers;
}

/// 0 when a level is missing.
Rational Scale(std::uint32_t level, std::uint32_t reference)
{
    constexpr unsigned int kDenominator = 1000000;
    // The test for zero keeps the division defined.
    const float quotient = reference == 0 ? 0 : static_cast<float>(level) / static_cast<float>(reference);
    return {quotient, kDenominator};
}

}  // namespace

bool VYKExifProcessor_Fuji::SetBlackLevels()
{
    // The comparison relies on the order of the BodyType values, so a body inserted before this
    // one also skips the black levels.
    if (body_ <= FujiS100FS || Vyk::IsCFADngImage(Vyk::DngPropertyID(source_))) return true;
    if (HasFujiXTransLayoutTag(source_)) return SetXtransBlackLevels();
    std::array<short, 4> levels;
    if (!source_.GetTagValueAs(Tags::kFujiBlackLevels, levels)) return true;
    const auto& [red, green1, green2, blue] = levels;
    // The tag holds red, green, green, blue, but blue is passed third here, so the last two change
    // places.
    return BlackLevels(red, green1, blue, green2).SaveToPrivateTag(destination_);
}

bool VYKExifProcessor_Fuji::SetXtransBlackLevels()
{
    constexpr int kCellSize = 6;
    Vyk::XtransLayout layout{};
    std::array<int, kCellSize * kCellSize> levels;
    if (!ReadXtransLayoutTag(source_, Tags::kFujiXtransPattern, layout) ||
        !source_.GetTagValueAs(Tags::kFujiBlackLevels, levels))
        return Vyk::FailFmt("{}: Failed to get black level from {} tag",
                            "VYKExifProcessor_Fuji::VykCommonTags_Other", Tags::kFujiBlackLevels.ToString());
    // The layout is used as a position in the 6 by 6 cell, counted row by row. Position 8 gives
    // column 2 and row 1, hence the offset {-2, -1}.
    const int start = static_cast<int>(layout);
    Vyk::XtransBlackLevels blackLevels(0);
    blackLevels.patternOffset = {-(start % kCellSize), -(start / kCellSize)};
    blackLevels.levels = Vyk::ShiftXtransPattern(levels, blackLevels.patternOffset);
    return blackLevels.SaveToPrivateTag(destination_);
}

bool VYKExifProcessor_Fuji::SetCropMargins()
{
    const bool isAskedFor =
        body_ >= FujiXA5 || (body_ == UnidentifiedFuji && HasFujiXTransLayoutTag(source_));
    // Without the full size there is nothing to do, but once it exists the origin and the size
    // must be readable too.
    if (!isAskedFor || !FindTagBytes(source_, Tags::kFujiFullSize)) return true;
    const auto full = ReadPair(source_, Tags::kFujiFullSize);
    const auto origin = full ? ReadPair(source_, Tags::kFujiCropOrigin) : std::nullopt;
    const auto size = origin ? ReadPair(source_, Tags::kFujiCropSize) : std::nullopt;
    // Each read depends on the one before, so a size proves that the full size and the origin are
    // there as well.
    if (!size) return false;
    std::array<unsigned int, 4> margins{(*origin)[0], (*origin)[1]};
    for (std::size_t i = 0; i < 2; ++i)
    {
        const unsigned int end = (*origin)[i] + (*size)[i];
        // The margins are unsigned, so an end beyond the full size would wrap round to a huge
        // number in the subtraction below.
        if (end > (*full)[i])
            return Vyk::FailFmt("{}: failed to obtain valid crop values",
                                "VYKExifProcessor_Fuji::VykCommonTags_Other_CropMargins");
        // With a full height of 4000, an origin of 10 and a size of 3980, the end is 3990 and the
        // far margin 10. The order becomes top, left, bottom, right.
        margins[i + 2] = (*full)[i] - end;
    }
    return SetTag(Tags::kVykCropMargins, ToValueArray(margins));
}

bool VYKExifProcessor_Fuji::VykCommonTags_WhiteBalanceScales()
{
    if (const auto levels = ReadNumbers<std::uint32_t, 3>(source_, Tags::kFujiMosaicLevels, true))
    {
        const auto [green, red, blue] = *levels;
        // Dividing the smallest level by each one keeps the scales at 1 or below: green 400, red
        // 200 and blue 250 give 0.5, 1 and 0.8. If one level is 0, all three scales become 0.
        const std::uint32_t smallest = std::min({green, red, blue});
        return SetWhiteBalanceScales(
            std::array{Scale(smallest, red), Scale(smallest, green), Scale(smallest, blue)});
    }
    const auto levels = ReadNumbers<std::uint16_t, 4>(source_, Tags::kFujiLevels, false);
    if (!levels) return true;
    const auto [green1, red, green2, blue] = *levels;
    return SetWhiteBalanceScales(RggbLevels{red, green1, green2, blue});
}
