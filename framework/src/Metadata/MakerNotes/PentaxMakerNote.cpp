#include "Metadata/MakerNotes/PentaxMakerNote.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/TagNames.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagValues.h"
#include "Metadata/MakerNotes/LensTables.h"

#include <algorithm>
#include <string_view>

using namespace std::string_view_literals;

namespace
{

constexpr std::uint16_t kLittleEndianMark = 0x4949;
constexpr std::uint16_t kBigEndianMark = 0x4D4D;
constexpr VYKPropertyID kLensType = Vyk::kMakerNoteDirectory + 63;

struct Header
{
    std::string_view signature;
    std::uint16_t byteOrder;              ///< 0 when a mark follows
    std::optional<std::uint32_t> origin;  ///< of the offsets
};

constexpr Header kHeaders[] = {
    {"AOC\0"sv, 0, std::nullopt},
    {"PENTAX \0"sv, 0, 0},
    {"Ricoh\0"sv, kBigEndianMark, std::nullopt},
    {"RICOH\0"sv, 0, 0},
};

/// Speeds of codes that follow each other.
struct IsoSeries
{
    std::uint16_t firstCode;
    std::span<const std::uint32_t> speeds;
};

constexpr std::uint32_t kThirdStops[] = {
    50,     64,     80,     100,    125,    160,    200,    250,    320,    400,   500,
    640,    800,    1000,   1250,   1600,   2000,   2500,   3200,   4000,   5000,  6400,
    8000,   10000,  12800,  16000,  20000,  25600,  32000,  40000,  51200,  64000, 80000,
    102400, 128000, 160000, 204800, 256000, 320000, 409600, 512000, 640000, 819200};
constexpr std::uint32_t kHalfStops[] = {50,     70,     100,    140,    200,   280,   400,    560,
                                        800,    1100,   1600,   2200,   3200,  4500,  6400,   9000,
                                        12800,  18000,  25600,  36000,  51200, 72000, 102400, 144000,
                                        204800, 288000, 409600, 576000, 819200};
constexpr IsoSeries kIsoSeries[] = {{3, kThirdStops}, {258, kHalfStops}};

/// These codes are the speeds themselves.
constexpr std::uint16_t kPlainSpeeds[] = {50, 100, 200, 400, 800, 1600, 3200};

/// 0 for an unknown code.
std::uint32_t FindIso(std::uint16_t code)
{
    if (std::ranges::find(kPlainSpeeds, code) != std::end(kPlainSpeeds)) return code;
    for (const auto& [firstCode, speeds] : kIsoSeries)
        if (code >= firstCode && code - firstCode < static_cast<int>(speeds.size()))
            return speeds[static_cast<std::size_t>(code - firstCode)];
    return 0;
}

std::span<const LensTableRow> FindLens(std::uint32_t first, std::uint32_t second)
{
    return FindLenses(GetPentaxLenses(), first * 256 + second);
}

std::string FormatLensType(const VYKPropertyItem* item)
{
    if (!item || !item->value || item->size < 2) return {};
    const std::span<const LensTableRow> lens = FindLens(item->value[0], item->value[1]);
    return lens.empty() ? std::string() : lens.front().name;
}

}  // namespace

std::optional<MakerNoteHeader> FindPentaxHeader(std::span<const std::uint8_t> note)
{
    const std::string_view bytes(reinterpret_cast<const char*>(note.data()), note.size());
    const auto* row = std::ranges::find_if(
        kHeaders, [&](const Header& header) { return bytes.starts_with(header.signature); });
    if (row == std::end(kHeaders)) return MakerNoteHeader();
    const std::size_t markPosition = row->signature.size();
    const bool hasMark = note.size() >= markPosition + 2;
    const std::uint16_t order = row->byteOrder != 0 || !hasMark
                                    ? row->byteOrder
                                    : ReadWithByteOrder<std::uint16_t>(&note[markPosition], true);
    if (hasMark && (order == kLittleEndianMark || order == kBigEndianMark))
        return MakerNoteHeader{static_cast<std::uint32_t>(markPosition + 2), order, row->origin};
    Vyk::LogErrorFmt("{}: byte order is invalid.", "VYKMakerNoteCodec_Pentax::ReadAndCheckHeader");
    return std::nullopt;
}

std::span<const VYKMakerNoteCodec_Movable::Preview> VYKMakerNoteCodec_Pentax::GetPreviews() const
{
    static constexpr Preview kPreviews[] = {{Vyk::kMakerNoteDirectory + 4, Vyk::kMakerNoteDirectory + 3}};
    return kPreviews;
}

std::optional<std::string> VYKMakerNoteCodec_Pentax::GetSerialNumber() const
{
    return exif_.GetTagValueIfPresent<std::string>(Vyk::kMakerNoteDirectory + 553);
}

const TagName* VYKMakerNoteCodec_Pentax::GetInterpretationTable(const void*, std::size_t) const
{
    static constexpr TagName kTagNames[] = {{63, "Lens ID", FormatLensType}, {}};
    return kTagNames;
}

bool VYKMakerNoteCodec_Pentax::UpdateExifTags()
{
    constexpr VYKPropertyID kExifIso{0, 34665, 34855};
    constexpr VYKPropertyID kIso{9, 53};
    constexpr std::uint32_t kIsoBeyondExif = 65535;
    const auto known = exif_.GetTagValueIfPresent<std::uint32_t>(kExifIso).value_or(0);
    if (known > 0 && known < kIsoBeyondExif) return true;
    const auto code = exif_.GetTagValueIfPresent<std::uint16_t>(Vyk::kMakerNoteDirectory + 20);
    const std::uint32_t speed = code ? FindIso(*code) : 0;
    return speed == 0 || exif_.SetTagValue(kIso, speed);
}

bool VYKExifProcessor_Pentax::VykCommonTags_LensInfos()
{
    const auto type = Vyk::ReadTagValues<std::uint32_t>(source_, kLensType);
    if (type.size() < 2) return true;

    MakerNoteLens lens{.id = std::to_string(type[0]) + ' ' + std::to_string(type[1])};
    const std::span<const LensTableRow> rows = FindLens(type[0], type[1]);
    if (rows.empty())
        Vyk::LogWarningFmt("{}: Cannot find lenses for lensId: {}.",
                           "VYKExifProcessor_Pentax::VykCommonTags_LensInfos", type[0] * 256 + type[1]);
    else
        lens = {lens.id, rows.front().name, rows.front().GetLensInfo()};
    return SetLensTags(lens);
}

bool VYKExifProcessor_Pentax::VykCommonTags_WhiteBalanceScales()
{
    std::array<float, 4> levels{};  // red, green, green, blue
    return !source_.GetTagValueAs(Vyk::kMakerNoteDirectory + 513, levels) ||
           SetWhiteBalanceScales(levels[0], levels[1], levels[3]);
}
