/*
 * Turns the white balance code, the colour levels and the colour data of a Canon maker note into
 * private tags and black levels. One word of the shot info drives both white balance steps: ToMode
 * has to know the code before scales are sought, and the raw code, not the mode, then picks the
 * block in tables that have one per setting. An absent or unknown code writes nothing and still
 * counts as success. Black levels come by two separate routes, from the colour data by its version
 * and size, or from a fixed table by body and ISO speed.
 */
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Query/WhiteBalanceMode.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"
#include "Metadata/MakerNotes/CanonExifProcessor.h"
#include "Metadata/MakerNotes/CanonTags.h"

// White balance and black levels, which each generation of cameras records elsewhere.

namespace
{

// Pairs of camera code and WBMode value. Several codes share a mode, as 6, 7 and 10 all give 8, so
// the code cannot be had back from the mode. Codes 13 and 22 have no row and count as invalid.
constexpr CodeRow kModes[] = {{0, 0},   {1, 1},  {2, 2},  {3, 3},  {4, 4},  {5, 5},   {6, 8},  {7, 8},
                              {8, 6},   {9, 7},  {10, 8}, {11, 8}, {12, 8}, {14, 10}, {15, 8}, {16, 8},
                              {17, 17}, {18, 8}, {19, 8}, {20, 8}, {21, 8}, {23, 0}};

/// By the length of the colour data, the first of the levels that the photograph was taken with.
constexpr CodeRow kLevelPositions[] = {
    {582, 25},  {653, 34},  {674, 63},  {692, 63},  {702, 63},   {796, 63},  {1227, 63}, {1250, 63},
    {1251, 63}, {1273, 63}, {1275, 63}, {1312, 63}, {1313, 63},  {1316, 63}, {1337, 63}, {1338, 63},
    {1346, 63}, {1353, 63}, {1506, 63}, {1560, 63}, {1592, 63},  {1602, 63}, {1816, 71}, {1820, 71},
    {1824, 71}, {5120, 71}, {2024, 85}, {3656, 85}, {3778, 105}, {3973, 105}};

/// Where the colour data of a version and size hold the black levels.
struct BlackLevelRow
{
    // Signed, because some versions are negative: the word 65533 in the file is version -3 here.
    std::int16_t version;
    // In bytes, unlike the lengths in kLevelPositions, which count values.
    std::uint32_t size;
    // Also in bytes from the start of the colour data, so 392 is word 196.
    std::size_t position;
};

// Version and size must both match. Versions 18 and 19 share the size 3632, and version 7 comes in
// three sizes, so neither of the two is enough alone.
constexpr BlackLevelRow kBlackLevelPositions[] = {
    {1, 1592, 392},  {2, 1348, 462},  {3, 1384, 462},  {4, 1404, 462},  {5, 2454, 462},  {6, 2500, 462},
    {7, 2502, 462},  {7, 2674, 462},  {7, 2676, 462},  {9, 2692, 462},  {-3, 5120, 528}, {-4, 5120, 666},
    {10, 2546, 502}, {10, 2550, 502}, {10, 2624, 552}, {10, 2626, 552}, {10, 2632, 552}, {11, 3012, 552},
    {12, 3120, 652}, {13, 3184, 652}, {15, 3204, 652}, {14, 2706, 652}, {16, 3640, 658}, {17, 3648, 658},
    {18, 3632, 658}, {19, 3632, 658}, {32, 4048, 686}, {33, 7312, 686}, {34, 7946, 726}, {48, 7556, 726}};

/// The black level up to an ISO speed.
struct IsoRow
{
    // Rows of one body must stand in ascending order of speed and end with kAny, since the first
    // row that fits is taken.
    BodyType body;
    // Inclusive: for Canon300D a speed of 1599 gives 128, 1600 gives 256 and 1601 gives 128 again.
    unsigned int iso;
    // In the camera's own sample scale; GetHardcodedBlackLevels shifts it for converted files.
    int level;
};

// The largest unsigned value, so that the comparison with the speed holds for whatever speed is
// left.
constexpr unsigned int kAny = 0xFFFFFFFF;
constexpr IsoRow kBlackLevels[] = {
    {Canon1DMkII, kAny, 128},   {Canon20D, kAny, 128},       {Canon1DMkIII, kAny, 1024},
    {Canon40D, kAny, 1024},     {Canon1DsMkIII, kAny, 1024}, {Canon5DMkII, kAny, 1024},
    {Canon1DsMkII, 1250, 128},  {Canon1DsMkII, 1600, 129},   {Canon1DsMkII, kAny, 130},
    {Canon10D, 800, 128},       {Canon10D, kAny, 243},       {Canon300D, 1599, 128},
    {Canon300D, 1600, 256},     {Canon300D, kAny, 128},      {Canon350D, kAny, 256},
    {Canon1000D, kAny, 256},    {CanonG9, 100, 128},         {CanonG9, 800, 129},
    {CanonG9, kAny, 259},       {Canon50D, 1000, 1024},      {Canon50D, 1250, 1028},
    {Canon50D, 3200, 1025},     {Canon50D, 6400, 1031},      {Canon50D, kAny, 1017},
    {Canon7D, kAny, 2050},      {Canon5DMkIII, kAny, 2050},  {Canon6D, kAny, 2050},
    {Canon1DMkIV, 25600, 2050}, {Canon1DMkIV, kAny, 2040},   {Canon60D, kAny, 2048},
    {CanonS95, 2000, 128},      {CanonS95, kAny, 126},       {CanonG12, 1600, 128},
    {CanonG12, 2000, 127},      {CanonG12, 2500, 125},       {CanonG12, kAny, 122},
    {CanonG15, 800, 127},       {CanonG15, 3200, 125},       {CanonG15, 6400, 128},
    {CanonG15, kAny, 511},      {Canon70D, kAny, 2049},      {Canon5DSR, kAny, 2047},
    {Canon5DS, kAny, 2047},
};

// Unknown codes are logged and give an empty result, which the callers treat as nothing to write.
std::optional<WBMode> ToMode(std::uint16_t code)
{
    const std::optional<int> mode = FindMeaning(kModes, code);
    if (mode) return static_cast<WBMode>(*mode);
    Vyk::LogInfoFmt("{}::{} Invalid WhiteBalance value in Canon MakerNote {}.",
                    "`anonymous-namespace'::CanonWBModeToWBMode", __LINE__, code);
    return std::nullopt;
}

}  // namespace

std::optional<std::uint16_t> VYKExifProcessor_Canon::ReadWhiteBalanceCode() const
{
    // The raw code is kept apart from the mode because the tables of levels are indexed by it.
    return ReadCanonWord(source_, Tags::Canon::kShotInfo, 7);
}

bool VYKExifProcessor_Canon::VykCommonTags_WhiteBalanceMode()
{
    const auto code = ReadWhiteBalanceCode();
    const std::optional<WBMode> mode = code ? ToMode(*code) : std::nullopt;
    // Only a tag that cannot be written is a failure; a missing code is not.
    return !mode || SetTag(Tags::kVykWhiteBalanceMode, static_cast<unsigned int>(*mode));
}

bool VYKExifProcessor_Canon::VykCommonTags_WhiteBalanceScales()
{
    const auto code = ReadWhiteBalanceCode();
    const std::optional<WBMode> mode = code ? ToMode(*code) : std::nullopt;
    if (!mode) return true;
    // This body goes first because its table holds three values a block, not the four levels that
    // the rest of the method expects.
    if (body_ == Canon1Ds) return SetScalesOf1Ds(*code, *mode);
    const std::optional<Levels> levels = ReadWhiteBalanceLevels(*code);
    if (!levels) return true;
    const auto& [red, green1, green2, blue] = *levels;
    // The scales take a single green, so the two greens are averaged as floats: 1024 and 1027 give
    // 1025.5.
    return SetWhiteBalanceScales(red, static_cast<float>(green1 + green2) / 2, blue);
}

std::optional<VYKExifProcessor_Canon::Levels> VYKExifProcessor_Canon::ReadWhiteBalanceLevels(
    std::uint16_t code) const
{
    constexpr Levels kRggb{0, 1, 2, 3};
    // Reads four words from the start, in the given order, and gives all of them or none, so that
    // a short array never yields half a set.
    const auto read = [&](const VYKPropertyID& tag, std::size_t start,
                          const Levels& order) -> std::optional<Levels> {
        Levels levels{};
        for (std::size_t i = 0; i < levels.size(); ++i)
        {
            const auto level = ReadCanonWord(source_, tag, start + order[i]);
            if (!level) return std::nullopt;
            levels[i] = *level;
        }
        return levels;
    };
    switch (body_)
    {
        case CanonG9: {
            // Indexed by the code, with block 0 for codes beyond the end. Code 14 gives block 5,
            // which starts at word 5 * 16 + 4 = 84; the order then takes red from 86, the greens
            // from 84 and 90, and blue from 88.
            static constexpr std::array kBlocks{0, 1, 2, 3, 4, 7, 8, 0, 0, 0, 0, 0, 0, 0, 5, 8, 9, 6};
            constexpr std::size_t kBlockSize = 16;
            const std::size_t block = code < kBlocks.size() ? static_cast<std::size_t>(kBlocks[code]) : 0;
            return read(Tags::Canon::kWhiteBalanceOfG9, block * kBlockSize + 4, {2, 0, 6, 4});
        }
        case CanonG10:
        case CanonG11:
        case CanonS90: return read(Tags::Canon::kColorData, 71, kRggb);
        case Canon10D:
        case Canon300D: {
            // The first word of the four levels for each code, not in steady steps: code 1 starts
            // at 5, code 2 at 13 and code 8 at 9. Codes from 10 on have no levels here.
            static constexpr std::array<std::size_t, 10> kStarts{1, 5, 13, 17, 21, 25, 29, 1, 9, 33};
            return code < kStarts.size() ? read(Tags::Canon::kWhiteBalanceTable, kStarts[code], kRggb)
                                         : std::nullopt;
        }
        default: {
            // The number of values tells the layout: 796 of them put the levels at word 63, 2024
            // at word 85. A length without a row gives no levels.
            const auto length = static_cast<int>(source_.GetTagValuesCount(Tags::Canon::kColorData));
            const std::optional<int> start = FindMeaning(kLevelPositions, length);
            return start ? read(Tags::Canon::kColorData, static_cast<std::size_t>(*start), kRggb)
                         : std::nullopt;
        }
    }
}

/// This camera has a table of scales for each mode, and records only the temperature of a manual one.
bool VYKExifProcessor_Canon::SetScalesOf1Ds(std::uint16_t code, WBMode mode)
{
    constexpr std::size_t kBlockSize = 24;
    constexpr std::uint16_t kCustom = 6;
    if (mode == WBMode::ManualTemp)
    {
        // No scales are written for this mode, and a missing temperature is no failure.
        const auto temperature = ReadCanonWord(source_, Tags::Canon::kColorInfo, 9);
        return !temperature || SetTag(Tags::kVykWhiteBalanceTemperature, int{*temperature});
    }
    // Each code has 24 words, of which the first three are red, green and blue: code 2 reads words
    // 48, 49 and 50.
    const std::size_t block = code * kBlockSize;
    const auto red = ReadCanonWord(source_, Tags::Canon::kWhiteBalanceTable, block);
    const auto green = ReadCanonWord(source_, Tags::Canon::kWhiteBalanceTable, block + 1);
    const auto blue = ReadCanonWord(source_, Tags::Canon::kWhiteBalanceTable, block + 2);
    // Blue has the highest index of the three, so when it can be read, red and green can too. No
    // table at all is fine, but one that does not reach this block is a failure.
    if (!blue) return !source_.HasTag(Tags::Canon::kWhiteBalanceTable);
    // The custom block is turned into reciprocals with green as 1, while the others are passed on
    // as they stand.
    return code == kCustom ? SetWhiteBalanceScales(1000.0F / *red, 1, 1024.0F / *blue)
                           : SetWhiteBalanceScales(*red, *green, *blue);
}

// True only for a CFA image in a DNG with a native precision of 16 bits whose first black level is
// at least 1024. A level of 2048 passes, one of 256 does not.
bool VYKExifProcessor_Canon::HasStretchedSamples() const
{
    constexpr unsigned int kStretchedPrecision = 16;
    constexpr int kAboveBlackOf12Bits = 1024;  // some files tell 16 bits for samples of 12
    const Vyk::DngPropertyID dng(source_);
    unsigned int precision = 0;
    if (!Vyk::IsCFADngImage(dng) || !Vyk::GetDNGNativePrecision(dng, body_, precision) ||
        precision != kStretchedPrecision)
        return false;
    const auto levels = Vyk::ReadTagValues<int>(source_, dng.Get(Vyk::DngTag::BlackLevel));
    return !levels.empty() && levels[0] >= kAboveBlackOf12Bits;
}

std::optional<BlackLevels> VYKExifProcessor_Canon::GetHardcodedBlackLevels() const
{
    constexpr unsigned int kConvertedPrecision = 16;
    constexpr int kConvertedShift = 4;
    // The private ISO tag has to be in the source already, since the table cannot be searched
    // without a speed.
    const auto iso = source_.GetTagValueIfPresent<unsigned int>(Tags::kVykIso);
    if (!iso)
    {
        Vyk::LogInfoFmt("{}: failed to get ISO value.", "VYKExifProcessor_Canon::GetHardcodedBlackLevels");
        return std::nullopt;
    }
    const auto* const row = std::ranges::find_if(kBlackLevels, [&](const IsoRow& candidate) {
        return candidate.body == body_ && *iso <= candidate.iso;
    });
    // Each body in the table ends with a kAny row, so this happens only for bodies that are not
    // listed.
    if (row == std::end(kBlackLevels)) return std::nullopt;
    const Vyk::DngPropertyID dng(source_);
    unsigned int precision = 0;
    const bool isConverted = Vyk::IsCFADngImage(dng) && Vyk::GetDNGNativePrecision(dng, body_, precision) &&
                             precision == kConvertedPrecision;
    // The table holds unconverted levels. At 16 bits they are multiplied by 16, so 128 becomes
    // 2048.
    return BlackLevels(row->level << (isConverted ? kConvertedShift : 0));
}

std::optional<BlackLevels> VYKExifProcessor_Canon::GetBlackLevelsFromExif() const
{
    const auto version = ReadCanonWord(source_, Tags::Canon::kColorData, 0);
    if (!version) return std::nullopt;
    // The size in bytes, to match the rows; the number of values would be half of it for words.
    const std::uint32_t size = source_.GetTagBytesCount(Tags::Canon::kColorData);
    const auto* const row = std::ranges::find_if(kBlackLevelPositions, [&](const BlackLevelRow& candidate) {
        return candidate.version == static_cast<std::int16_t>(*version) && candidate.size == size;
    });
    if (row == std::end(kBlackLevelPositions))
    {
        Vyk::LogDebugFmt("{}: Unknown Canon ColorData tag type.",
                         "VYKExifProcessor_Canon::GetBlackLevelsFromExif");
        return std::nullopt;
    }
    const auto read = [&](std::size_t index) {
        // The value can be taken without a check because the size has matched a row, and in each
        // row the four words end before that size.
        return int{
            *ReadNumberInTag<std::int16_t>(source_, Tags::Canon::kColorData, row->position + index * 2)};
    };
    // The last two words are swapped on the way in: the fourth in the file is the third argument.
    return BlackLevels(read(0), read(1), read(3), read(2));
}
