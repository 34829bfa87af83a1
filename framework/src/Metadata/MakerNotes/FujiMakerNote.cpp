/*
 * Decodes the maker notes of Fujifilm cameras and translates their codes into the private tags
 * shared by all brands. The codec recognises the note by its signature and finds the directory in
 * it; the processor then reads single codes through ReadCode and looks them up in small tables. A
 * code without a row mostly leaves its tag unwritten. Several choices compare body_ by size, so
 * they depend on the order of the BodyType enumeration. Lens data missing from the note comes from
 * a table of cameras with built-in lenses.
 */
#include "Metadata/MakerNotes/FujiMakerNote.h"

#include <Vyk/Metadata/Exif/TagNames.h>
#include <Vyk/Metadata/MakerNotes/ColorRendering.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"

#include <algorithm>
#include <string_view>

using Vyk::kMakerNoteDirectory;

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

struct FixedLens
{
    BodyType body;
    LensInfo lens;
};

constexpr LensInfo kLensOfX20{Rational(280, 10), {1120, 10}, {20, 10}, {28, 10}};
constexpr LensInfo kLensOfX70{Rational(183, 10), {183, 10}, {28, 10}, {28, 10}};
constexpr LensInfo kLensOfX100{Rational(230, 10), {230, 10}, {20, 10}, {20, 10}};

/// Cameras whose maker note may not describe the lens.
constexpr FixedLens kFixedLenses[] = {
    {FujiS100FS, {Rational(2800, 100), {40000, 100}, {280, 100}, {530, 100}}},
    {FujiS9500, {Rational(62, 10), {667, 10}, {28, 10}, {49, 10}}},
    {FujiX20, kLensOfX20},
    {FujiX30, kLensOfX20},
    {FujiX70, kLensOfX70},
    {FujiXF10, kLensOfX70},
    {FujiX100, kLensOfX100},
    {FujiX100S, kLensOfX100},
    {FujiX100T, kLensOfX100},
    {FujiX100F, kLensOfX100},
    {FujiX100V, kLensOfX100},
};

// Both the subject distance and the middle of the sharpness scale depend on this list.
constexpr BodyType kCompactBodies[] = {FujiXA5, FujiXT100, FujiXT200, FujiXA7, FujiXF10, FujiX20, FujiX30};

bool IsCompact(BodyType body) { return std::ranges::find(kCompactBodies, body) != std::end(kCompactBodies); }

}  // namespace

// The table is static because its address is handed out. The pointer carries no length, so an
// empty entry closes the table.
const TagName* VYKMakerNoteCodec_Fuji::GetInterpretationTable(const void*, std::size_t) const
{
    static constexpr TagName kNames[] = {
        {0x0000, "Version"},
        {0x1000, "QualityMode"},
        {0x1001, "Sharpness"},
        {0x1002, "WhiteBalance"},
        {0x1003, "Color"},
        {0x1004, "ImageAdjustment"},
        {0x1010, "FlashMode"},
        {0x1011, "FlashStrength"},
        {0x1020, "MacroMode"},
        {0x1021, "FocusMode"},
        {0x1030, "SlowSync"},
        {0x1031, "Mode"},
        {0x1100, "SequenceMode"},
        {0x1300, "BlurringWarning"},
        {0x1301, "FocusStatus"},
        {0x1302, "ExposureStatus"},
        {0x1444, "DRangePriorityFixed"},
        {0x1445, "DRangePriorityAuto"},
        {},
    };
    return kNames;
}

std::optional<MakerNoteHeader> VYKMakerNoteCodec_Fuji::FindHeader(std::span<const std::uint8_t> note) const
{
    constexpr std::string_view kSignature = "FUJIFILM";
    constexpr std::size_t kHeaderSize = kSignature.size() + sizeof(std::uint32_t);
    if (note.size() < kHeaderSize || !std::ranges::equal(kSignature, note.first(kSignature.size())))
        return std::nullopt;
    // The directory lies near, so the smaller reading of its offset is the right one.
    const std::uint8_t* const offset = &note[kSignature.size()];
    // With the bytes 0C 00 00 00 the two readings are 12 and 201326592, and 12 is taken.
    const std::uint32_t start = std::min(ReadWithByteOrder<std::uint32_t>(offset, true),
                                         ReadWithByteOrder<std::uint32_t>(offset, false));
    // The subtraction cannot wrap, because a note shorter than the header was turned away above.
    return start < note.size() - kHeaderSize ? std::optional(MakerNoteHeader{start, 0, 0}) : std::nullopt;
}

// Empty when the tag is absent, which callers must tell from a code of 0, since 0 has a meaning in
// several tables.
std::optional<int> VYKExifProcessor_Fuji::ReadCode(int tag) const
{
    return source_.GetTagValueIfPresent<unsigned short>(kMakerNoteDirectory + tag);
}

bool VYKExifProcessor_Fuji::VykCommonTags_LensInfos()
{
    const std::optional<LensInfo> lens = ReadLensRanges();
    // The name is written even if the ranges are unknown, but the step then reports failure.
    return SetLensTags({.name = ReadLensText(Tags::kLensModel), .info = lens}) && lens;
}

// The ranges lie in four tags in a row, 0x1404 to 0x1407. If one of them cannot be read, the
// others are dropped and the body's built-in lens is used, or nothing if the body has none in the
// table.
std::optional<LensInfo> VYKExifProcessor_Fuji::ReadLensRanges() const
{
    constexpr int kShortestFocalLength = 0x1404;
    LensInfo lens;
    for (int i = 0; i < 4; ++i)
        if (!source_.GetTagValueAs(kMakerNoteDirectory + (kShortestFocalLength + i),
                                   &lens[static_cast<std::size_t>(i)]))
        {
            const auto* row = std::ranges::find(kFixedLenses, body_, &FixedLens::body);
            return row == std::end(kFixedLenses) ? std::nullopt : std::optional(row->lens);
        }
    // The first cameras record only one end for lenses that do not zoom.
    for (const std::size_t i : {0, 2})
        if (lens[i + 1].IsZero()) lens[i + 1] = lens[i];
    // One lens calls itself another.
    const bool is10mm = lens[0] == Rational(14, 1) && lens[1] == Rational(14, 1) &&
                        source_.GetTagValueIfPresent<Rational>(Tags::kFocalLength) == Rational(10, 1);
    // Replaces the lens only when both ends say 14 mm and the image was taken at 10 mm. A missing
    // focal length does not match, so the recorded ranges then stay.
    return is10mm ? LensInfo{Rational(1000, 100), {1000, 100}, {280, 100}, {280, 100}} : lens;
}

bool VYKExifProcessor_Fuji::VykCommonTags_Focus()
{
    constexpr std::size_t kDistancePosition = 132;
    if (!IsCompact(body_)) return true;
    const auto millimetres = ReadNumberInTag<std::uint16_t>(source_, Tags::Fuji::kFocus, kDistancePosition);
    if (!millimetres) return true;
    // The denominator turns millimetres into metres: 1500 is stored as 1500/1000, which is 1.5.
    const Rational distance(*millimetres, 1000);
    return SetFocusingDistanceTag(destination_, distance) && SetSubjectDistanceTag(destination_, distance);
}

bool VYKExifProcessor_Fuji::VykCommonTags_Other()
{
    const std::optional<int> range = ReadDynamicRange();
    // The parts are joined by a logical and, so the first write that fails skips those after it.
    // An unknown dynamic range is passed over and does not stop them.
    return SetTag(Tags::kVykSuperCcdThresholds, ToValueArray(std::array{30080U, 29440U})) &&
           (!range || SetTag(Tags::kVykFujiDynamicRange, *range)) && SetBlackLevels() && SetPictureTags() &&
           SetCropMargins();
}

// The setting in 0x1402 decides which tag holds the range: 0 leads to 0x140B and 1 to 0x1403,
// while other settings give none. Only without that tag are the priority tags consulted, where a
// priority of 2 means a range of 400.
std::optional<int> VYKExifProcessor_Fuji::ReadDynamicRange() const
{
    static constexpr CodeRow kPriorities[] = {{1, 200}, {2, 400}, {3, 100}};
    constexpr int kAuto = 0;
    constexpr int kManual = 1;
    if (const std::optional<int> setting = ReadCode(0x1402))
    {
        if (*setting == kAuto) return ReadCode(0x140B);
        return *setting == kManual ? ReadCode(0x1403) : std::nullopt;
    }
    const std::optional<int> fixed = ReadCode(0x1444);
    // The fixed priority wins over the automatic one when both are present.
    const std::optional<int> priority = fixed ? fixed : ReadCode(0x1445);
    if (!priority) return std::nullopt;
    const std::optional<int> range = FindMeaning(kPriorities, *priority);
    if (!range)
        Vyk::LogInfoFmt("{}: Unexpected Fuji DRange Priority value {}.",
                        "`anonymous-namespace'::GetDynamicRangeFromDRangePriority", *priority);
    return range;
}

bool VYKExifProcessor_Fuji::SetPictureTags()
{
    static constexpr CodeRow kSharpness[] = {{0, -4},   {1, -3}, {2, -2}, {0x82, -1}, {3, 0},
                                             {0x84, 1}, {4, 2},  {5, 3},  {6, 4}};
    static constexpr CodeRow kNoiseReduction[] = {{0x000, 0},  {0x180, 1},  {0x100, 2},
                                                  {0x1C0, 3},  {0x1E0, 4},  {0x280, -1},
                                                  {0x200, -2}, {0x2C0, -3}, {0x2E0, -4}};
    // A missing tag becomes -1, which has no row, so it ends up as unknown and is not written.
    const std::optional<int> sharpness = FindMeaning(kSharpness, ReadCode(0x1001).value_or(-1));
    // Shifts the scale, which runs from -4 to 4, to the middle of the body's own. Code 0x84 means
    // 1, so it gives 3 for a compact body, 1 for one from FujiS9500 to FujiX100 and 5 for the
    // rest. The compact test comes first and so wins if a body meets both.
    const int middle = IsCompact(body_) ? 2 : body_ >= FujiS9500 && body_ <= FujiX100 ? 0 : 4;
    if (sharpness && !SetTag(Tags::kVykSharpening, *sharpness + middle)) return false;

    // Bodies from FujiGFX100 on in the enumeration get no noise reduction tag.
    if (body_ >= FujiGFX100) return true;
    const std::optional<int> reduction = FindMeaning(kNoiseReduction, ReadCode(0x100E).value_or(-1));
    // These two bodies use a scale from 0 to 8, so -4 becomes 0; for the others the value stays
    // between -4 and 4.
    const int offset = body_ == FujiGFX50R || body_ == FujiGFX50S ? 4 : 0;
    return !reduction || SetTag(Tags::kVykNoiseReduction, *reduction + offset);
}

bool VYKExifProcessor_Fuji::VykCommonTags_WhiteBalanceMode()
{
    static constexpr CodeRow kModes[] = {{0x000, 0},  {0x001, 22}, {0x002, 23}, {0x100, 1},  {0x300, 10},
                                         {0x301, 11}, {0x302, 13}, {0x303, 16}, {0x304, 16}, {0x400, 3},
                                         {0x500, 5},  {0x600, 17}, {0xFF0, 7}};
    constexpr int kShadeOrCloudy = 0x200;
    constexpr int kCustom = 8;
    const std::optional<int> code = ReadCode(0x1002);
    if (!code) return true;
    // Code 0x200 has two meanings, and the body decides which applies. A code without a row
    // becomes the custom mode, unlike in the other tables, where it is dropped.
    const int mode = *code == kShadeOrCloudy ? (body_ <= FujiGFX100 ? 6 : 2)
                                             : FindMeaning(kModes, *code).value_or(kCustom);
    return SetTag(Tags::kVykWhiteBalanceMode, static_cast<unsigned int>(mode));
}

// The film tag goes first, and the saturation tag is read only if it is absent. The tag also picks
// the table, because the two share codes: 0x500 is 1854 as a film but 1861 as a saturation. An
// unknown film is logged and gives nothing, without a second try through the saturation.
std::optional<ColorRenderingType> VYKExifProcessor_Fuji::GetNativeCameraRendering() const
{
    static constexpr CodeRow kFilms[] = {{0x000, 1858}, {0x120, 1857}, {0x200, 1859}, {0x500, 1854},
                                         {0x501, 1853}, {0x600, 1851}, {0x700, 1856}, {0x800, 1855},
                                         {0x900, 1860}, {0xA00, 1882}};
    static constexpr CodeRow kMonochromes[] = {{0x300, 1865}, {0x301, 1867}, {0x302, 1868},
                                               {0x303, 1866}, {0x310, 1869}, {0x500, 1861},
                                               {0x501, 1863}, {0x502, 1864}, {0x503, 1862}};
    const std::optional<int> film = ReadCode(0x1401);
    const std::optional<int> code = film ? film : ReadCode(0x1003);
    if (!code) return std::nullopt;
    const std::optional<int> rendering = film ? FindMeaning(kFilms, *code) : FindMeaning(kMonochromes, *code);
    if (rendering) return static_cast<ColorRenderingType>(*rendering);
    Vyk::LogInfoFmt("{}: Fuji {} {} is not supported by Vyk",
                    "VYKExifProcessor_Fuji::GetNativeCameraRendering", film ? "FilmMode" : "Saturation",
                    *code);
    return std::nullopt;
}
