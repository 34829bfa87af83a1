/*
 * Fills in white balance, black levels, crop, sharpness, noise reduction and multiple exposure for
 * Sony cameras. Most values can stand in several places, which are tried in a fixed order until
 * one has them: as a rule the raw directory, then the deciphered directory, then records whose
 * layout depends on the body. The shot record is read as plain bytes, so the codec must have
 * deciphered it before. Data that a camera does not record is no failure; a step fails when a
 * setter does.
 */
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/WhiteBalanceMode.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/MakerNotes/MinoltaWhiteBalance.h"
#include "Metadata/MakerNotes/MultiExposureData.h"
#include "Metadata/MakerNotes/SonyMakerNote.h"

#include <algorithm>

// White balance, black levels, crop and the settings of the picture.

using Vyk::kMakerNoteDirectory;

namespace
{

constexpr VYKPropertyID kRawDirectory = Tags::kSubIfds + 0;

/// Where the deciphered record of the shot holds the levels of red, green and blue.
std::optional<std::size_t> FindLevelsInShotRecord(BodyType body)
{
    struct Row
    {
        std::size_t position;
        std::initializer_list<BodyType> bodies;
    };
    // Positions count bytes from the start of the record. The first row that names the body wins,
    // so a body should stand in one row only.
    static constexpr Row kRows[] = {
        {4476, {SonyNEX5N}},
        {4480, {SonyA65, SonyA77, SonyNEX7}},
        {4444, {SonyA37, SonyA57, SonyNEXF3}},
        {4532,
         {SonyA58, SonyA99, SonyA3000, SonyNEX3N, SonyNEX5R, SonyNEX5T, SonyNEX6, SonyRX100, SonyRX1,
          SonyRX1R}},
        {4204, {SonyRX100II}},
        {612, {SonyRX10,    SonyRX100III, SonyA7,    SonyA7R,   SonyA7S,    SonyA7II,   SonyA5000,
               SonyA5100,   SonyA6000,    SonyA68,   SonyA77II, SonyRX1RII, SonyRX10II, SonyRX10III,
               SonyRX100IV, SonyRX100V,   SonyA6300, SonyA6500, SonyA7RII,  SonyA7SII,  SonyA99II}},
        {594,
         {SonyA6100, SonyA6400, SonyA6600, SonyA7C, SonyA7III, SonyA7RIII, SonyA7RIIIA, SonyA7RIV, SonyA7RIVA,
          SonyA9, SonyA9Mk2, SonyRX10IV, SonyRX100VI, SonyRX100VA, SonyRX100VII, SonyZV1, SonyZVE10}},
    };
    const auto* row = std::ranges::find_if(
        kRows, [&](const Row& entry) { return std::ranges::count(entry.bodies, body) > 0; });
    // Nullopt for a body in no row, which VykCommonTags_WhiteBalanceScales takes as nothing to
    // set.
    return row == std::end(kRows) ? std::nullopt : std::optional(row->position);
}

// The records of the A100 are big-endian in every file.

std::optional<WBMode> ReadModeOfA100(const VYKExif& exif)
{
    using enum WBMode;
    static constexpr NamedCodeRow<WBMode> kModes[] = {{0, Auto},  {1, Daylight},     {2, Cloudy},
                                                      {3, Shade}, {4, Tungsten},     {5, Fluo},
                                                      {6, Flash}, {256, ManualTemp}, {512, Custom}};
    return FindMeaning(kModes,
                       ReadNumberInTag<std::uint16_t>(exif, Tags::Sony::kMinoltaNoteOfA100 + 276, 22, false));
}

RggbLevels ReadLevelsOfA100(const VYKExif& exif)
{
    const auto read = [&](std::size_t position) -> int {
        return ReadNumberInTag<std::uint16_t>(exif, Tags::Sony::kMinoltaNoteOfA100 + 32, position, false)
            .value_or(0);
    };
    // The record holds green, blue, red, green from byte 174 on; this puts them in the order red,
    // green, green, blue. A number that cannot be read counts as 0.
    return {read(178), read(174), read(180), read(176)};
}

}  // namespace

bool VYKExifProcessor_Sony::VykCommonTags_WhiteBalanceMode()
{
    using enum WBMode;
    static constexpr NamedCodeRow<WBMode> kModesOfCompacts[] = {
        {0, Auto},         {4, Custom},       {5, Daylight},    {6, Cloudy},         {7, CoolWhiteFluo},
        {8, DayWhiteFluo}, {9, DaylightFluo}, {10, Tungsten},   {11, WarmWhiteFluo}, {14, Tungsten},
        {15, Flash},       {17, Underwater},  {18, Underwater}, {19, Underwater}};
    // The table of the compacts is consulted only when this finds no mode, so it cannot overrule
    // the Minolta settings.
    const std::optional<WBMode> mode =
        body_ == SonyA100 ? ReadModeOfA100(source_) : ReadMinoltaWhiteBalanceMode(source_);
    return SetWhiteBalanceMode(
        mode ? mode
             : FindMeaning(kModesOfCompacts, source_.GetTagValueIfPresent<int>(Tags::Sony::kWhiteBalance)));
}

/// Newer cameras repeat the enciphered tags in the directory of the mosaic.
std::optional<RggbLevels> VYKExifProcessor_Sony::ReadRawLevels(int tag) const
{
    // The same number is looked up in both directories, and the one of the mosaic wins.
    const std::optional<RggbLevels> levels = ReadLevels(kRawDirectory + tag);
    return levels ? levels : ReadLevels(Tags::kSonyCipheredDirectory + tag);
}

bool VYKExifProcessor_Sony::VykCommonTags_WhiteBalanceScales()
{
    // These levels are already in the order red, green, green, blue and need no sorting.
    if (const auto levels = ReadRawLevels(0x7313)) return SetWhiteBalanceScales(levels);
    if (const auto levels = ReadRawLevels(0x7303))
    {
        // This tag starts with a green: 1024, 2000, 1500, 1024 becomes 2000, 1024, 1024, 1500.
        const auto [green1, red, blue, green2] = *levels;
        return SetWhiteBalanceScales(RggbLevels{red, green1, green2, blue});
    }
    if (const auto scales = ReadMinoltaScales(source_, body_)) return SetWhiteBalanceScales(*scales);
    // Must come before the shot record, whose table has no row for the A100.
    if (body_ == SonyA100) return SetWhiteBalanceScales(ReadLevelsOfA100(source_));

    const std::optional<std::size_t> position = FindLevelsInShotRecord(body_);
    // May be called only when a position was found, as it dereferences it. The colours are 16-bit
    // numbers in a row: for the A7, red is at byte 612, green at 614 and blue at 616.
    const auto read = [&](std::size_t colour) -> float {
        return ReadNumberInTag<std::uint16_t>(source_, Tags::Sony::kRecord2010, *position + colour * 2)
            .value_or(0);
    };
    // The test for the position comes first, so a body without one succeeds with nothing written
    // and read is not called.
    return !position || SetWhiteBalanceScales(read(0), read(1), read(2));
}

bool VYKExifProcessor_Sony::VykCommonTags_Other()
{
    // The steps run in this order and the first that fails ends the chain. No ISO is offered from
    // the maker note.
    return SetIsoUnlessInExif(std::nullopt) && SetPictureSettings() && SetMultiExposure() &&
           SetCropMargins() && SetBlackLevels(ReadBlackLevels());
}

bool VYKExifProcessor_Sony::SetPictureSettings()
{
    using enum NoiseReduction;
    static constexpr NamedCodeRow<NoiseReduction> kStrengths[] = {
        {0, Off}, {1, Low}, {2, Standard}, {3, High}, {256, Standard}};
    // The codes differ from those above: here 0 is standard and 3 is off, so the tables must not
    // be swapped.
    static constexpr NamedCodeRow<NoiseReduction> kFirstStrengths[] = {
        {0, Standard}, {1, Low}, {2, High}, {3, Off}};
    constexpr std::size_t kSizeOfFirstSettings = 280;
    constexpr int kNormalSharpness = 10;
    const auto read = [&](int tag) { return source_.GetTagValueIfPresent<int>(kMakerNoteDirectory + tag); };
    // The size alone tells the two layouts apart, whatever the body.
    if (ViewTagBytes(source_, Tags::Sony::kCameraSettings).size() != kSizeOfFirstSettings)
        return SetSharpening(read(0x2006)) && SetNoiseReduction(FindMeaning(kStrengths, read(0x2009)));

    // The first cameras have no tags for them. Their settings are big-endian in every file.
    const auto readSetting = [&](std::size_t index) -> int {
        // Dereferenced without a test because the settings are known to have 280 bytes, or 140
        // words; the indices 28 and 44 lie within them.
        return *ReadNumberInTag<std::uint16_t>(source_, Tags::Sony::kCameraSettings,
                                               index * sizeof(std::uint16_t), false);
    };
    // The recorded sharpness is centred on 10, so 12 gives 2 and 8 gives -2.
    return SetSharpening(readSetting(28) - kNormalSharpness) &&
           SetNoiseReduction(FindMeaning(kFirstStrengths, readSetting(44)));
}

std::optional<RggbLevels> VYKExifProcessor_Sony::ReadBlackLevels() const
{
    // At 12 bits, a first level above 256 marks levels with 14 bits, and all four are divided by
    // 4: 512 becomes 128. A first level of 128 leaves them as they are.
    constexpr int kLowPrecision = 12;
    constexpr int kHighestLowLevel = 256;
    std::optional<RggbLevels> levels = ReadRawLevels(0x7310);
    if (!levels) levels = ReadRawLevels(0x7300);
    // Cameras that can also compress record the level of that form, which has two more bits.
    if (levels && GetPrecision() == kLowPrecision && levels->front() > kHighestLowLevel)
        for (int& level : *levels)
            level /= 4;
    return levels;
}

bool VYKExifProcessor_Sony::SetCropMargins()
{
    const auto origin = Vyk::ReadTagValues<int>(source_, kRawDirectory + 50719);
    const auto size = Vyk::ReadTagValues<int>(source_, kRawDirectory + 50720);
    // Both tags must have exactly two numbers; otherwise the edges are used instead.
    if (origin.size() == 2 && size.size() == 2) return SetCrop(origin[0], origin[1], size[0], size[1]);
    const auto edges = ReadWords(Tags::kSonyCipheredDirectory + 0x74C3);  // left, top, right, bottom
    // The edges give the far corner and not the size, so it has to be subtracted: 32, 24, 6032,
    // 4024 makes a crop of 6000 by 4000 at 32, 24. Without four edges no crop is set.
    return edges.size() != 4 || SetCrop(edges[0], edges[1], edges[2] - edges[0], edges[3] - edges[1]);
}

bool VYKExifProcessor_Sony::SetMultiExposure()
{
    const auto hdr = ReadNumberInTag<std::uint16_t>(source_, Tags::Sony::kHdr, 0);
    const int shiftedShots = ReadNumberInTag<std::uint8_t>(source_, Tags::Sony::kPixelShift, 5).value_or(0);
    // Pixel shift is tested first, so it wins over HDR when both are recorded.
    if (shiftedShots > 0)
        return SetVYKPrivateTag_MultiExposure(
            {EMakerNoteCodecsID::Sony, MultiExposureData::kPixelShift, shiftedShots});
    // A missing HDR tag writes nothing, whereas one that holds 0 writes the private tag without a
    // kind.
    return !hdr ||
           SetVYKPrivateTag_MultiExposure(
               {EMakerNoteCodecsID::Sony, *hdr != 0 ? std::optional(MultiExposureData::kHdr) : std::nullopt});
}
