/*
 * Finds the white balance and the black levels in whichever record the camera wrote. The gains in
 * a plain tag come first, then the record of compact cameras, then the versioned color balance,
 * whose table gives the position, the order and the start of encrypted data. Each reader returns
 * its levels as red, two greens and blue, or nothing if the record is absent, too short or of an
 * unknown kind.
 */
#include <Vyk/Metadata/Exif/TypedValues.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/MakerNotes/NikonCipher.h"
#include "Metadata/MakerNotes/NikonMakerNote.h"
#include "Metadata/MakerNotes/WhiteBalanceNames.h"

#include <algorithm>

// White balance and black levels, which each generation of cameras records elsewhere.

namespace
{

/// The places of red, the greens and blue among four levels.
using Order = std::array<std::size_t, 4>;
constexpr Order kRggb{0, 1, 2, 3};
constexpr Order kRbgg{0, 2, 3, 1};
constexpr Order kRgbg{0, 1, 3, 2};
// Red is second, the greens are first and last, and blue is third.
constexpr Order kGrbg{1, 0, 3, 2};

// Rows must stay sorted by version, because ReadColorBalance searches them by halves. Version 0206
// has no row of its own and uses that of 0208; 0218 lies behind the last row and is not read.
struct ColorBalanceLayout
{
    std::string_view lastVersion;  ///< it holds for those since the row before
    std::size_t cipherStart;       ///< 0 for plain data
    // Counted in bytes from the start of the record, its version included.
    std::size_t position;
    Order order;
};

// Cameras with later versions have the levels in a plain tag too.
constexpr ColorBalanceLayout kLayouts[] = {
    {"0100", 0, 72, kRbgg},    {"0102", 0, 10, kRggb},    {"0103", 0, 20, kRgbg},
    {"0204", 284, 290, kRggb}, {"0205", 4, 18, kRggb},    {"0208", 284, 290, kRggb},
    {"0209", 284, 294, kGrbg}, {"0210", 284, 290, kRggb}, {"0211", 284, 300, kGrbg},
    {"0212", 284, 294, kGrbg}, {"0213", 284, 294, kRggb}, {"0214", 284, 294, kGrbg},
    {"0217", 284, 288, kGrbg},
};

}  // namespace

bool VYKExifProcessor_Nikon::VykCommonTags_WhiteBalanceMode()
{
    const auto name = source_.GetTagValueIfPresent<std::string>(Tags::Nikon::kWhiteBalance);
    return SetWhiteBalanceMode(FindWhiteBalanceModeByName(name.value_or("")));
}

bool VYKExifProcessor_Nikon::VykCommonTags_WhiteBalanceScales()
{
    std::array<float, 4> gains{};  // of red and blue, where green has 1
    if (source_.GetTagValueAs(Tags::Nikon::kWhiteBalanceGains, gains) &&
        IsWhiteBalance(gains[0], 1, gains[1]))
        return SetWhiteBalanceScales(gains[0], 1, gains[1]);
    const std::optional<RggbLevels> levels = ReadCompactColorBalance();
    return SetWhiteBalanceScales(levels ? levels : ReadColorBalance());
}

std::optional<RggbLevels> VYKExifProcessor_Nikon::ReadColorBalance() const
{
    constexpr std::size_t kVersionSize = 4;
    constexpr std::size_t kLevelSize = sizeof(std::uint16_t);
    const std::string_view record = ViewTagBytes(source_, Tags::Nikon::kColorBalance);
    const auto* layout = std::ranges::lower_bound(kLayouts, record.substr(0, kVersionSize), {},
                                                  &ColorBalanceLayout::lastVersion);
    // The search also returns a row for an empty or foreign record that sorts before a known
    // version, so the prefix has to be checked as well.
    if (layout == std::end(kLayouts) || !(record.starts_with("01") || record.starts_with("02")))
        return std::nullopt;
    RggbLevels levels{};
    const std::size_t end = layout->position + levels.size() * kLevelSize;
    if (record.size() < end) return std::nullopt;

    // Decryption changes the bytes in place, so it works on a copy. The copy ends behind the
    // fourth level, as nothing after it is needed.
    std::vector<std::uint8_t> bytes(record.begin(), record.begin() + end);
    if (layout->cipherStart > 0)
        DecryptNikonData(std::span(bytes).subspan(layout->cipherStart), body_, source_);
    // For version 0209 the levels start at byte 294, so red comes from 296, the greens from 294
    // and 300, and blue from 298.
    std::ranges::transform(layout->order, levels.begin(), [&](std::size_t place) {
        return ReadWithByteOrder<std::uint16_t>(&bytes[layout->position + place * kLevelSize], littleEndian_);
    });
    return levels;
}

/// Only the raw files of compact cameras have this record.
std::optional<RggbLevels> VYKExifProcessor_Nikon::ReadCompactColorBalance() const
{
    constexpr std::size_t kSizeOfFirstRecord = 2560;
    constexpr int kGreenOfFirstRecord = 256;
    const std::string_view record = ViewTagBytes(source_, Tags::Nikon::kCompactRawData);
    if (!record.starts_with("NRW "))
    {
        // Without the signature, the exact size is all that identifies the older record. It holds
        // only red and blue, in big endian, and green is taken as 256.
        if (record.size() != kSizeOfFirstRecord) return std::nullopt;
        const auto read = [&](std::size_t position) {
            return ReadWithByteOrder<std::uint16_t>(&record[position], false);
        };
        return RggbLevels{read(1248), kGreenOfFirstRecord, kGreenOfFirstRecord, read(1250)};
    }
    const std::size_t position = record.starts_with("NRW 0100") ? 5096 : 56;
    // Starts with the factors and multiplies the recorded levels into them: a red of 300 becomes
    // 600, a green of 256 stays.
    RggbLevels levels{2, 1, 1, 2};  // red and blue are halved
    for (std::size_t i = 0; i < levels.size(); ++i)
    {
        const auto level = ReadNumberInTag<std::uint32_t>(source_, Tags::Nikon::kCompactRawData,
                                                          position + i * sizeof(std::uint32_t));
        // One missing or oversized level discards all four. The limit also keeps the doubled
        // value, at most 131070, within an int.
        if (!level || *level > UINT16_MAX) return std::nullopt;
        levels[i] *= static_cast<int>(*level);
    }
    return levels;
}

std::optional<RggbLevels> VYKExifProcessor_Nikon::ReadBlackLevels() const
{
    constexpr int kRecordedPrecision = 14;
    constexpr int kLowPrecision = 12;
    // For Nikon raw files of 12 bits the levels lose 14 - 12 = 2 bits, so 600 becomes 150.
    if (std::optional<RggbLevels> levels = ReadLevels(Tags::Nikon::kBlackLevels))
    {
        // Cameras that offer both precisions record the levels of the higher one.
        if (GetRawFormatType(source_) == kRawNikon && GetPrecision() == kLowPrecision)
            for (int& level : *levels)
                level >>= kRecordedPrecision - kLowPrecision;
        return levels;
    }
    const std::string_view record = ViewTagBytes(source_, Tags::Nikon::kCompactRawData);
    const auto level = ReadNumberInTag<std::uint16_t>(source_, Tags::Nikon::kCompactRawData, 32);
    // A single number serves all four places. Records that begin with "NRW 0100" are left out.
    if (!level || !record.starts_with("NRW ") || record.starts_with("NRW 0100")) return std::nullopt;
    return RggbLevels{*level, *level, *level, *level};
}
