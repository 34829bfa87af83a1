/*
 * Recognises the headers of Pentax and Ricoh maker notes and turns the tags behind them into
 * common ones. The header tells the codec where the directory starts, which byte order holds and
 * what offsets count from. The codec also supplies a speed that Exif can't express, and names
 * lenses for display. The processor maps the camera's codes through constant tables. Codec and
 * processor look lenses up by the same key, made from the two numbers of the lens type.
 */
#include "Metadata/MakerNotes/PentaxMakerNote.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/TagNames.h>
#include <Vyk/Metadata/Query/WhiteBalanceMode.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"
#include "Metadata/MakerNotes/LensTables.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/MakerNotes/MultiExposureData.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <map>
#include <string_view>

using namespace std::string_view_literals;

namespace
{

struct Header
{
    std::string_view signature;
    std::uint16_t byteOrder;              ///< 0 when a mark follows
    std::optional<std::uint32_t> origin;  ///< of the offsets
};

// The signatures include their NULs, and two more bytes follow each one, so "AOC\0" makes a header
// of 6 bytes and "PENTAX \0" one of 10. None is the start of another, so the order of the rows
// doesn't matter.
constexpr Header kHeaders[] = {
    {"AOC\0"sv, 0, std::nullopt},
    {"PENTAX \0"sv, 0, 0},
    {"Ricoh\0"sv, kTiffBigEndian, std::nullopt},
    {"RICOH\0"sv, 0, 0},
};

/// Speeds of codes that follow each other.
struct IsoSeries
{
    std::uint16_t firstCode;
    std::span<const std::uint32_t> speeds;
};

// The place in the list is the code, so a speed may only be added at the end. The codes run from 3
// to 45, short of 50, the first plain speed.
constexpr std::uint32_t kThirdStops[] = {
    50,     64,     80,     100,    125,    160,    200,    250,    320,    400,   500,
    640,    800,    1000,   1250,   1600,   2000,   2500,   3200,   4000,   5000,  6400,
    8000,   10000,  12800,  16000,  20000,  25600,  32000,  40000,  51200,  64000, 80000,
    102400, 128000, 160000, 204800, 256000, 320000, 409600, 512000, 640000, 819200};
constexpr std::uint32_t kHalfStops[] = {50,     70,     100,    140,    200,   280,   400,    560,
                                        800,    1100,   1600,   2200,   3200,  4500,  6400,   9000,
                                        12800,  18000,  25600,  36000,  51200, 72000, 102400, 144000,
                                        204800, 288000, 409600, 576000, 819200};
// Code 6 is the fourth third-stop, 100, and code 260 the third half-stop, also 100.
constexpr IsoSeries kIsoSeries[] = {{3, kThirdStops}, {258, kHalfStops}};

/// These codes are the speeds themselves.
constexpr std::uint16_t kPlainSpeeds[] = {50, 100, 200, 400, 800, 1600, 3200};

/// 0 for an unknown code.
std::uint32_t FindIso(std::uint16_t code)
{
    if (std::ranges::find(kPlainSpeeds, code) != std::end(kPlainSpeeds)) return code;
    // The first test keeps the index from going negative. The series don't overlap each other or
    // the plain speeds, so the order of the lookups is free.
    for (const auto& [firstCode, speeds] : kIsoSeries)
        if (code >= firstCode && code - firstCode < static_cast<int>(speeds.size()))
            return speeds[static_cast<std::size_t>(code - firstCode)];
    return 0;
}

std::span<const LensTableRow> FindLens(std::uint32_t first, std::uint32_t second)
{
    // The key packs both numbers: 8 and 3 give 8 * 256 + 3 = 2051. It is unique only while the
    // second number stays below 256.
    return FindLenses(GetPentaxLenses(), first * 256 + second);
}

const std::map<unsigned int, Vyk::SLensInfo>& GetLensesByType()
{
    // Built on first use and never freed, so references to its entries stay valid until the
    // program ends, even while other statics are destroyed.
    static const auto& kLenses = *new auto([] {
        std::map<unsigned int, Vyk::SLensInfo> lenses;
        for (const LensTableRow& row : GetPentaxLenses())
            lenses.emplace(row.id, Vyk::SLensInfo{row.name, row.GetLensInfo()});
        return lenses;
    }());
    return kLenses;
}

std::string FormatLensType(const VYKPropertyItem* item)
{
    // Two values are needed to form the key. A missing item or an unknown lens gives an empty
    // string.
    if (!item || !item->value || item->size < 2) return {};
    const std::span<const LensTableRow> lens = FindLens(item->value[0], item->value[1]);
    return lens.empty() ? std::string() : lens.front().name;
}

}  // namespace

// A note without a known signature gets a default header, not a failure. An empty result means
// that the signature is known but what follows it is not valid.
std::optional<MakerNoteHeader> FindPentaxHeader(std::span<const std::uint8_t> note)
{
    const std::string_view bytes(reinterpret_cast<const char*>(note.data()), note.size());
    const auto* row = std::ranges::find_if(
        kHeaders, [&](const Header& header) { return bytes.starts_with(header.signature); });
    if (row == std::end(kHeaders)) return MakerNoteHeader();
    const std::size_t markPosition = row->signature.size();
    // Guards the read of the mark. A note that ends right after its signature is turned down
    // below.
    const bool hasMark = note.size() >= markPosition + 2;
    // A row with a fixed order ignores the two bytes after the signature, though they must be
    // there and still count as part of the header.
    const std::uint16_t order = row->byteOrder != 0 || !hasMark
                                    ? row->byteOrder
                                    : ReadWithByteOrder<std::uint16_t>(&note[markPosition], true);
    constexpr std::uint16_t kNoMark = 0x2020;  // blanks
    // Blanks instead of a mark are accepted and passed on as order 0. 0x2020 reads the same in
    // either byte order.
    if (hasMark && (IsByteOrderMark(order) || order == kNoMark))
        return MakerNoteHeader{static_cast<std::uint32_t>(markPosition + 2),
                               order == kNoMark ? std::uint16_t{0} : order, row->origin};
    Vyk::LogInfoFmt("{}: byte order is invalid.", "VYKMakerNoteCodec_Pentax::ReadAndCheckHeader");
    return std::nullopt;
}

std::span<const VYKMakerNoteCodec_Movable::Preview> VYKMakerNoteCodec_Pentax::GetPreviews() const
{
    // Static, because the returned span only points at the rows.
    static constexpr Preview kPreviews[] = {{Tags::Pentax::kPreviewOffset, Tags::Pentax::kPreviewSize}};
    return kPreviews;
}

std::optional<std::string> VYKMakerNoteCodec_Pentax::GetSerialNumber() const
{
    return exif_.GetTagValueIfPresent<std::string>(Tags::Pentax::kSerialNumber);
}

const TagName* VYKMakerNoteCodec_Pentax::GetInterpretationTable(const void*, std::size_t) const
{
    // The empty row ends the table, as only a pointer is returned and no length.
    static constexpr TagName kTagNames[] = {{63, "Lens ID", FormatLensType}, {}};
    return kTagNames;
}

// Visits each type once, in ascending order, as the map is sorted.
void VYKMakerNoteCodec_Pentax::EnumerateKnownPentaxLensInfos(
    const std::function<void(unsigned int, const Vyk::SLensInfo&)>& visit)
{
    for (const auto& [type, lens] : GetLensesByType())
        visit(type, lens);
}

std::vector<std::reference_wrapper<const Vyk::SLensInfo>> VYKMakerNoteCodec_Pentax::GetLensInfos(
    unsigned int lensType)
{
    const auto lens = GetLensesByType().find(lensType);
    if (lens == GetLensesByType().end()) return {};
    // At most one entry, since the map keeps a single lens for each type. The reference stays
    // valid after the call.
    return {lens->second};
}

bool VYKMakerNoteCodec_Pentax::UpdateExifTags()
{
    constexpr std::uint32_t kIsoBeyondExif = 65535;
    const auto known = exif_.GetTagValueIfPresent<std::uint32_t>(Tags::kIsoSpeedRatings).value_or(0);
    // The Exif speed is kept from 1 to 65534. 65535 is the most that 16 bits hold and may stand
    // for any higher speed, so the camera's code is asked: 36 gives 102400.
    if (known > 0 && known < kIsoBeyondExif) return true;
    const auto code = exif_.GetTagValueIfPresent<std::uint16_t>(Tags::Pentax::kIso);
    const std::uint32_t speed = code ? FindIso(*code) : 0;
    // An unknown or missing code leaves the tags as they are and still succeeds.
    return speed == 0 || exif_.SetTagValue(Tags::kVykIso, speed);
}

bool VYKExifProcessor_Pentax::VykCommonTags_LensInfos()
{
    const auto type = Vyk::ReadTagValues<std::uint32_t>(source_, Tags::Pentax::kLensType);
    if (type.size() < 2) return true;

    // The ID is the two numbers with a blank between them, such as "8 3". It is set even if no row
    // names the lens.
    MakerNoteLens lens{.id = std::to_string(type[0]) + ' ' + std::to_string(type[1])};
    const std::span<const LensTableRow> rows = FindLens(type[0], type[1]);
    if (rows.empty())
        Vyk::LogInfoFmt("{}: Cannot find lenses for lensId: {}.",
                        "VYKExifProcessor_Pentax::VykCommonTags_LensInfos", type[0] * 256 + type[1]);
    else
        lens = {lens.id, rows.front().name, rows.front().GetLensInfo()};
    return SetLensTags(lens);
}

bool VYKExifProcessor_Pentax::VykCommonTags_WhiteBalanceScales()
{
    constexpr float kGreenOfCompacts = 256;
    // Levels in the maker note come first. Without them, tag 28 gives the first scale and tag 27
    // the last, against the order of their numbers, around a fixed green of 256. A missing one
    // counts as 0.
    if (const auto levels = ReadLevels(Tags::Pentax::kWhiteBalanceLevels))
        return SetWhiteBalanceScales(levels);
    const auto read = [&](int tag) {
        return source_.GetTagValueIfPresent<float>(Vyk::kMakerNoteDirectory + tag).value_or(0);
    };
    return SetWhiteBalanceScales(read(28), kGreenOfCompacts, read(27));
}

bool VYKExifProcessor_Pentax::VykCommonTags_WhiteBalanceMode()
{
    using enum WBMode;
    static constexpr NamedCodeRow<WBMode> kModes[] = {{0, Auto},         {1, Daylight},
                                                      {2, Shade},        {3, Fluo},
                                                      {4, Tungsten},     {5, Custom},
                                                      {6, DaylightFluo}, {7, DayWhiteFluo},
                                                      {8, WhiteFluo},    {9, Flash},
                                                      {10, Cloudy},      {11, WarmWhiteFluo},
                                                      {14, MultiAuto},   {15, ColorTemperatureEnhancement},
                                                      {17, ManualTemp},  {65535, Custom}};
    // Read as int, so that 65535 stays positive and finds its row.
    return SetWhiteBalanceMode(
        FindMeaning(kModes, source_.GetTagValueIfPresent<int>(Tags::Pentax::kWhiteBalance)));
}

bool VYKExifProcessor_Pentax::VykCommonTags_Other()
{
    const auto origin = ReadWords(Tags::Pentax::kCropOrigin);
    const auto size = ReadWords(Tags::Pentax::kCropSize);
    // The highest speeds have no code.
    const auto iso = source_.GetTagValueIfPresent<unsigned int>(Tags::Pentax::kSensorIso);
    // Unlike Panasonic's steps, these stop at the first failure, and the later ones are then not
    // run. A missing speed is no failure, and the crop is set only if origin and size both hold
    // exactly two numbers.
    return (!iso || SetIsoUnlessInExif(iso)) && SetPictureSettings() && SetMultiExposure() &&
           (origin.size() != 2 || size.size() != 2 || SetCrop(origin[0], origin[1], size[0], size[1])) &&
           SetBlackLevels(ReadLevels(Tags::Pentax::kBlackLevels));
}

bool VYKExifProcessor_Pentax::SetPictureSettings()
{
    using enum NoiseReduction;
    // The codes don't rise with the strength: 3 is High, but 4 is Standard.
    static constexpr NamedCodeRow<NoiseReduction> kStrengths[] = {{0, Off},  {1, Low},      {2, Low},
                                                                  {3, High}, {4, Standard}, {255, Standard}};
    // The codes were not given in order of sharpness: 1 is the neutral 0, while 7 and 8 are the
    // extremes -4 and 4.
    static constexpr NamedCodeRow<int> kSharpness[] = {{0, -2}, {1, 0}, {2, 2},  {3, -1}, {4, 1},
                                                       {5, -3}, {6, 3}, {7, -4}, {8, 4}};
    const auto strength = ReadNumberInTag<std::uint8_t>(source_, Tags::Pentax::kHighIsoNoiseReduction, 0);
    const auto sharpness = ReadNumberInTag<std::uint16_t>(source_, Tags::Pentax::kSharpness, 0);
    return SetNoiseReduction(FindMeaning(kStrengths, strength)) &&
           SetSharpening(FindMeaning(kSharpness, sharpness));
}

bool VYKExifProcessor_Pentax::SetMultiExposure()
{
    using enum MultiExposureData::Type;
    static constexpr NamedCodeRow<MultiExposureData::Type> kTypes[] = {
        {1, kUnknown},   {2, kAverage}, {3, kAdditive}, {4, kBright}, {10, kAverage},
        {11, kAdditive}, {12, kBright}, {16, kHdr},     {32, kHdr},   {48, kHdr},
        {64, kHdr},      {80, kHdr},    {224, kHdr}};
    // Only the number at index 3 of the drive mode tells how exposures were combined. If the tag
    // is too short for it, no record is written.
    const auto driveMode = ReadNumberInTag<std::uint8_t>(source_, Tags::Pentax::kDriveMode, 3);
    return !driveMode ||
           SetVYKPrivateTag_MultiExposure({EMakerNoteCodecsID::Pentax, FindMeaning(kTypes, driveMode)});
}
