/*
 * Recognises the headers of Olympus and OM System maker notes and turns their tags into the common
 * ones. The codec compares the start of the note with a table of signatures and checks the version
 * where the header has one. The processor then reads lens, white balance, focus, picture settings,
 * multiple exposure, crop and black levels, often with a second source for cameras that lack the
 * first. Tags are addressed as the base number of a directory plus the number within it.
 */
#include "Metadata/MakerNotes/OlympusMakerNote.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Metadata/MakerNotes/LensNameParser.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/WhiteBalanceMode.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"
#include "Metadata/MakerNotes/LensTables.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/MakerNotes/MultiExposureData.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <string_view>

using namespace std::string_view_literals;

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

/// The raw files of the first compact cameras have the same tags in another directory.
VYKPropertyID FindProcessingTag(const VYKExif& exif, int tag)
{
    // If neither directory has the tag, the result lies in kRawInfo, and reading it finds nothing.
    return (exif.HasTag(Tags::Olympus::kImageProcessing + tag) ? Tags::Olympus::kImageProcessing
                                                               : Tags::Olympus::kRawInfo) +
           tag;
}

struct Header
{
    // The suffix sv matters: it counts the zero bytes inside the literal, where a plain C string
    // would end at the first one.
    std::string_view signature;
    std::optional<std::uint16_t> version;  ///< follows a mark of the byte order
};

/// Maker notes of the first compact cameras are moved, but not read.
constexpr Header kFirstHeader{"OLYMP\0\1\0"sv, std::nullopt};

// No signature is the beginning of another, so the order of the rows does not affect the match.
constexpr Header kHeaders[] = {
    kFirstHeader,
    {"OLYMP\0\2\0"sv, std::nullopt},
    {"OLYMPUS\0"sv, 3},
    {"OM SYSTEM\0\0\0"sv, 4},
};

struct FixedLens
{
    BodyType body;
    // Shortest and longest focal length, then the f-number at each end: {60, 240, 18, 25} is 6-24
    // mm at f/1.8-2.5.
    std::array<unsigned int, 4> tenths;
};

/// Compact cameras whose maker note does not describe the lens.
constexpr FixedLens kFixedLenses[] = {
    {OlympusXZ2, {60, 240, 18, 25}}, {OlympusStylus1, {60, 643, 28, 28}}, {OlympusTG4, {45, 180, 20, 49}},
    {OlympusTG5, {45, 180, 20, 49}}, {OlympusTG6, {45, 180, 20, 49}},     {OMSystemTG7, {45, 180, 20, 49}},
};

// Logs the reason and returns the empty value, so that FindHeader can do both in one return
// statement.
std::nullopt_t Fail(const char* text)
{
    Vyk::LogInfoFmt("{}: {}", "VYKMakerNoteCodec_Olympus::ReadAndCheckHeader", text);
    return std::nullopt;
}

}  // namespace

// Refuses the first header before the common decoding starts and leaves the result untouched.
// FindHeader still accepts that header, as it is a row of kHeaders too.
bool VYKMakerNoteCodec_Olympus::DecodeInternal(unsigned int* result, const Testable* cancel)
{
    if (!CompareCurrent(kFirstHeader.signature.data(), static_cast<int>(kFirstHeader.signature.size())))
        return VYKMakerNoteCodec_Movable::DecodeInternal(result, cancel);
    Vyk::LogInfoFmt("VYKMakerNoteCodec_Olympus::{}: checking the makernote header failed.", __func__);
    return false;
}

std::optional<MakerNoteHeader> VYKMakerNoteCodec_Olympus::FindHeader(std::span<const std::uint8_t> note) const
{
    const std::string_view bytes(reinterpret_cast<const char*>(note.data()), note.size());
    const auto* row = std::ranges::find_if(
        kHeaders, [&](const Header& header) { return bytes.starts_with(header.signature); });
    if (row == std::end(kHeaders)) return std::nullopt;
    const auto size = static_cast<std::uint32_t>(row->signature.size());
    // Headers without a version consist of the signature alone.
    if (!row->version) return MakerNoteHeader{size};

    // The mark and the version are checked one after the other, so that the log tells which of
    // them the note is too short for.
    if (note.size() < size + 2) return Fail("No byte order data in makernote.");
    const auto mark = ReadWithByteOrder<std::uint16_t>(&note[size], true);
    if (note.size() < size + 4) return Fail("No header info in makernote.");
    // Read as little endian, whatever the mark says.
    const auto version = ReadWithByteOrder<std::uint16_t>(&note[size + 2], true);
    if (version != *row->version)
        return Fail(("Unexpected makernote version " + std::to_string(version) + ".").c_str());
    // The mark and the version add four bytes: the header takes 8 + 4 = 12 bytes for "OLYMPUS" and
    // 12 + 4 = 16 for "OM SYSTEM". A mark that is no byte order is passed on as 0.
    return MakerNoteHeader{size + 4, IsByteOrderMark(mark) ? mark : std::uint16_t{0}, 0};
}

std::span<const VYKMakerNoteCodec_Movable::Preview> VYKMakerNoteCodec_Olympus::GetPreviews() const
{
    static constexpr Preview kPreviews[] = {
        {Tags::Olympus::kCameraSettings + 257, Tags::Olympus::kCameraSettings + 258}};
    return kPreviews;
}

std::span<const int> VYKMakerNoteCodec_Olympus::GetDirectories() const
{
    static constexpr int kDirectories[] = {8208, 8224, 8240, 8241, 8256,  8272,  8448,  8704,  8960,
                                           9216, 9472, 9728, 9984, 10240, 10496, 12288, 16384, 20480};
    return kDirectories;
}

std::optional<std::string> VYKMakerNoteCodec_Olympus::GetSerialNumber() const
{
    return exif_.GetTagValueIfPresent<std::string>(Tags::Olympus::kEquipment + 257);
}

bool VYKExifProcessor_Olympus::VykCommonTags_LensInfos()
{
    const std::string name = ReadLensText(Tags::Olympus::kEquipment + 515);
    const auto type = Vyk::ReadTagValues<std::uint8_t>(
        source_, Tags::Olympus::kEquipment + 513);  // make, 0, model, variant
    // The second byte is left out of the identifier. With fewer than four bytes the identifier
    // stays empty, but the name and the ranges are still used.
    const std::string id =
        type.size() < 4 ? std::string() : FormatFourThirdsLensId(type[0], type[2], type[3]);
    return SetLensTags({id, name, GetLensInfo(name)});
}

// The table of fixed lenses goes first, then the recorded ranges, and the name is parsed only if
// both have nothing.
std::optional<LensInfo> VYKExifProcessor_Olympus::GetLensInfo(const std::string& name) const
{
    constexpr float kConverterFactor = 1.7f;
    const auto* fixedLens = std::ranges::find(kFixedLenses, body_, &FixedLens::body);
    std::optional<LensInfo> lens;
    if (fixedLens != std::end(kFixedLenses))
    {
        lens.emplace();
        std::ranges::transform(fixedLens->tenths, lens->begin(),
                               [](unsigned int value) { return Rational(value, 10); });
    }
    else
        lens = ReadLensRanges();
    if (!lens) lens = Vyk::LensNameParser().Parse(Vyk::LensNameFormat::FocalThenAperture, name);
    // Without a known lens there is nothing to extend, and a missing converter tag counts as no
    // converter.
    if (!lens || source_.GetTagValueIfPresent<std::string>(Tags::Olympus::kEquipment + 1027) != "TCON")
        return lens;

    const auto focalLength = source_.GetTagValueIfPresent<Rational>(Tags::kFocalLength);
    const Rational shortest((*lens)[0].ToFloat() * kConverterFactor, (*lens)[0].denominator);
    const Rational longest((*lens)[1].ToFloat() * kConverterFactor, (*lens)[1].denominator);
    // The range is stretched only if the focal length of the image fits the stretched one, ends
    // included. A lens of 4.5-18 mm becomes about 7.65-30.6 mm: an image at 20 mm changes the
    // range, one at 5 mm does not. The f-numbers stay as they are.
    if (focalLength && !(*focalLength < shortest) && !(longest < *focalLength))
    {
        (*lens)[0] = shortest;
        (*lens)[1] = longest;
    }
    return lens;
}

// Needs all four numbers; one that is missing or 0 makes the result empty, and GetLensInfo turns
// to the name.
std::optional<LensInfo> VYKExifProcessor_Olympus::ReadLensRanges() const
{
    constexpr unsigned int kDenominator = 10;
    constexpr float kApexUnit = 256;
    std::array<std::uint16_t, 4> numbers{};  // f-numbers as APEX values, then focal lengths
    for (int i = 0; i < 4; ++i)
        if (!source_.GetTagValueAs(Tags::Olympus::kEquipment + (517 + i),
                                   &numbers[static_cast<std::size_t>(i)]) ||
            numbers[static_cast<std::size_t>(i)] == 0)
            return std::nullopt;
    // Puts the focal lengths first, as LensInfo expects. An f-number of 768 is 768 / 256 = 3 in
    // APEX, which is about f/2.8.
    return LensInfo{Rational(numbers[2] * kDenominator, kDenominator),
                    Rational(numbers[3] * kDenominator, kDenominator),
                    Rational(APEX2Aperture(numbers[0] / kApexUnit), kDenominator),
                    Rational(APEX2Aperture(numbers[1] / kApexUnit), kDenominator)};
}

// Levels are relative to a green of 256, so a red of 512 stands for twice the green. Cameras
// without the pair have red and blue in tags of their own, and if one of these is missing too, the
// method succeeds without writing scales.
bool VYKExifProcessor_Olympus::VykCommonTags_WhiteBalanceScales()
{
    constexpr float kGreen = 256;
    const auto levels = ReadWords(FindProcessingTag(source_, 256));  // of red and blue, then others
    if (levels.size() >= 2) return SetWhiteBalanceScales(levels[0], kGreen, levels[1]);
    const auto red = ReadWords(Tags::Olympus::kRedBalance);
    const auto blue = ReadWords(Tags::Olympus::kBlueBalance);
    return red.empty() || blue.empty() || SetWhiteBalanceScales(red[0], kGreen, blue[0]);
}

bool VYKExifProcessor_Olympus::VykCommonTags_WhiteBalanceMode()
{
    using enum WBMode;
    static constexpr NamedCodeRow<WBMode> kModes[] = {
        {0, Auto},          {1, Auto},           {16, Shade},      {17, Cloudy},   {18, Daylight},
        {20, Tungsten},     {21, Tungsten},      {22, Auto},       {23, Flash},    {33, DaylightFluo},
        {34, DayWhiteFluo}, {35, CoolWhiteFluo}, {36, WhiteFluo},  {48, Tungsten}, {67, Underwater},
        {256, Custom},      {257, Custom},       {258, Custom},    {259, Custom},  {512, ManualTemp},
        {513, ManualTemp},  {514, ManualTemp},   {515, ManualTemp}};
    // The tables of kinds are matched by exact number, so a new code needs a row of its own.
    return SetWhiteBalanceMode(
        FindMeaning(kModes, source_.GetTagValueIfPresent<int>(Tags::Olympus::kCameraSettings + 1280)));
}

bool VYKExifProcessor_Olympus::VykCommonTags_Focus()
{
    constexpr unsigned int kMillimetres = 1000;
    constexpr std::uint32_t kInfinity = 0xFFFFFFFF;
    // The denominator means nothing.
    const std::uint32_t distance =
        ReadNumberInTag<std::uint32_t>(source_, Tags::Olympus::kFocusInfo + 773, 0).value_or(0);
    // A missing distance counts as 0 and, like infinity, writes no tag. The numerator is in
    // millimetres: 1500 becomes 1500/1000, or 1.5 m.
    return distance == 0 || distance == kInfinity ||
           SetFocusingDistanceTag(destination_, {distance, kMillimetres});
}

bool VYKExifProcessor_Olympus::VykCommonTags_Other()
{
    const std::optional<RggbLevels> black = ReadLevels(FindProcessingTag(source_, 1536));
    // No speed from the maker note is offered here. The steps run in order and the first failure
    // ends them, so black levels come last.
    return SetIsoUnlessInExif(std::nullopt) && SetPictureSettings() && SetMultiExposure() &&
           SetCropMargins() && SetBlackLevels(black ? black : ReadLevels(Tags::Olympus::kBlackLevels));
}

bool VYKExifProcessor_Olympus::SetPictureSettings()
{
    using enum NoiseReduction;
    static constexpr NamedCodeRow<NoiseReduction> kStrengths[] = {
        {-2, Off}, {-1, Low}, {0, Standard}, {1, High}};
    // A setting comes with the ends of its range, which is empty where the camera lacks it.
    const auto read = [&](int tag) -> std::optional<int> {
        // {1, -2, 2} gives 1, whereas {0, 0, 0} has an empty range and gives nothing, which keeps
        // a missing feature apart from a setting of 0.
        const auto setting = Vyk::ReadTagValues<int>(source_, Tags::Olympus::kCameraSettings + tag);
        return setting.size() == 3 && setting[1] < setting[2] ? std::optional(setting[0]) : std::nullopt;
    };
    return SetSharpening(read(1286)) && SetNoiseReduction(FindMeaning(kStrengths, read(1319)));
}

bool VYKExifProcessor_Olympus::SetMultiExposure()
{
    using enum MultiExposureData::Type;
    static constexpr NamedCodeRow<MultiExposureData::Type> kStacks[] = {
        {1, kBright}, {5, kHdr}, {6, kHdr}, {8, kPixelShift}, {11, kPixelShift}};
    const auto stack =
        Vyk::ReadTagValues<int>(source_, Tags::Olympus::kCameraSettings + 2052);  // kind, shots
    // A listed kind with its number of shots settles the matter: {11, 8} is a pixel shift of 8
    // shots. Other kinds fall through to the plain count of frames.
    if (const auto type = stack.size() == 2 ? FindMeaning(kStacks, stack[0]) : std::nullopt)
        return SetVYKPrivateTag_MultiExposure({EMakerNoteCodecsID::Olympus, type, stack[1]});
    const auto frames = ReadWords(Tags::Olympus::kImageProcessing + 4124);
    // More than one frame proves a multiple exposure but not its kind, hence kUnknown. A count of
    // 1 is handed on without a type.
    return frames.empty() || SetVYKPrivateTag_MultiExposure(
                                 {EMakerNoteCodecsID::Olympus,
                                  frames[0] > 1 ? std::optional(kUnknown) : std::nullopt, frames[0]});
}

bool VYKExifProcessor_Olympus::SetCropMargins()
{
    const auto read = [&](int tag) {
        const auto numbers = Vyk::ReadTagValues<int>(source_, Tags::Olympus::kImageProcessing + tag);
        // A missing margin becomes -1, since 0 can be a real one.
        return numbers.empty() ? -1 : numbers[0];
    };
    return SetCrop(read(1554), read(1555), read(1556), read(1557));
}
