/*
 * Fills the common tags for lens, focus distance, ISO, noise reduction, sharpening, multiple
 * exposure, crop and black levels from the Nikon maker note. Helpers pick byte positions by the
 * version text that opens the lens data, and the processor's methods hand the results to setters
 * that write the tags. A value that cannot be read comes back empty and is passed on or skipped
 * without an error, whereas a setter that returns false ends its method with false. Lens data of Z
 * bodies is looked up by lens number first; the identifier built from bytes serves where that
 * finds nothing.
 */
#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/MakerNotes/MultiExposureData.h"
#include "Metadata/MakerNotes/NikonMakerNote.h"
#include "Metadata/MakerNotes/NikonSharpening.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string_view>

#include <fmt/format.h>

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

struct ZLens
{
    std::uint16_t number;
    // Shortest and longest focal length, then the f-number at each end: {1400, 3000, 400, 400} is
    // 14-30 mm at f/4.
    std::array<std::uint16_t, 4> hundredths;  ///< of its ranges
};

constexpr ZLens kZLenses[] = {
    {1, {2400, 7000, 400, 400}},   {2, {1400, 3000, 400, 400}},   {4, {3500, 3500, 180, 180}},
    {8, {5800, 5800, 95, 95}},     {9, {5000, 5000, 180, 180}},   {11, {1600, 5000, 350, 630}},
    {12, {5000, 25000, 450, 630}}, {13, {2400, 7000, 280, 280}},  {14, {8500, 8500, 180, 180}},
    {15, {2400, 2400, 180, 180}},  {16, {7000, 20000, 280, 280}}, {17, {2000, 2000, 180, 180}},
    {18, {2400, 20000, 400, 630}}, {21, {5000, 5000, 120, 120}},  {22, {2400, 5000, 400, 630}},
    {23, {1400, 2400, 280, 280}},
};

/// Manual lenses with a chip that tells little.
struct SamyangLens
{
    std::string_view id;
    std::string_view name;
    unsigned int focalLength;
    unsigned int fNumber;  ///< in tenths
};

// A row applies when both the identifier and the focal length of the image match, so the
// identifiers must have the exact spelling that FormatLensId produces.
constexpr SamyangLens kSamyangLenses[] = {
    {"4A 40 11 11 2C 0C 4D 02", "Samyang 8mm f/3.5 Fish-Eye CS", 8, 35},
    {"4A 48 24 24 24 0C 4D 02", "Samyang 10mm 1:2.8 ED AS NCS CS", 10, 28},
    {"4A 48 1E 1E 24 0C 4D 02", "Samyang 12mm f/2.8 ED AS NCS Fish-eye", 12, 28},
};

// Null for other bodies, for lens data too short to hold a number and for numbers not in the
// table. The result points into the static table, so nobody has to free it.
const ZLens* FindZLens(BodyType body, const std::vector<signed char>& lensData)
{
    if (!Vyk::MountNikonZ::IsBodyWith(body)) return nullptr;
    const auto number = Vyk::MountNikonZ::GetLensId(lensData);
    const ZLens* lens = std::ranges::find(kZLenses, number, &ZLens::number);
    return lens == std::end(kZLenses) ? nullptr : lens;
}

// The four values must agree in the order of the table, so 2400 matches a recorded focal length of
// 24 mm.
bool HasRanges(const ZLens& lens, const LensInfo& info)
{
    return std::ranges::equal(lens.hundredths, info, [](std::uint16_t value, const Rational& other) {
        return Rational(value, 100u) == other;
    });
}

/// What is known as the identifier of a lens: seven bytes of the lens data and its type.
std::string FormatLensId(const std::vector<signed char>& lensData, std::uint8_t lensType)
{
    // The first matching prefix wins, so "0204" has to stand before "02": version 0204 starts at
    // byte 12, version 0203 at byte 11.
    static constexpr std::pair<std::string_view, std::size_t> kPositions[] = {
        {"0100", 6}, {"0101", 11}, {"0204", 12}, {"02", 11}, {"08", 13}};
    constexpr std::size_t kLength = 7;
    const std::string_view text(reinterpret_cast<const char*>(lensData.data()), lensData.size());
    const auto* position =
        std::ranges::find_if(kPositions, [&](const auto& row) { return text.starts_with(row.first); });
    // An unknown version or a record that ends too early gives an empty identifier. Version 0100,
    // for instance, needs 6 + 7 = 13 bytes.
    if (position == std::end(kPositions) || text.size() < position->second + kLength) return {};
    std::string id;
    // The cast keeps bytes above 7F from being formatted as negative numbers. Seven pairs of
    // digits and the lens type make eight groups, as in "4A 40 11 11 2C 0C 4D 02", where 02 is the
    // type.
    for (const char byte : text.substr(position->second, kLength))
        id += fmt::format("{:02X} ", static_cast<std::uint8_t>(byte));
    return id + fmt::format("{:02X}", lensType);
}

/// In metres. Lenses report it in logarithmic steps, and 0 when they cannot.
std::optional<float> ReadDistance(const VYKExif& exif)
{
    static constexpr std::pair<std::string_view, std::size_t> kPositions[] = {
        {"0101", 9}, {"0204", 10}, {"02", 9}, {"08", 11}};
    const std::string_view data = ViewTagBytes(exif, Tags::Nikon::kLensData);
    // A nonzero word at byte 48, where GetLensId finds the lens number, selects the finer distance
    // at byte 78. If that one is 0, the result is empty and the older byte is not tried.
    if (data.starts_with("08") &&
        ReadNumberInTag<std::uint16_t>(exif, Tags::Nikon::kLensData, 48).value_or(0) != 0)
    {
        // The word counts 1/256 steps, twelve steps double the distance and step 80 is one metre.
        // So 20480 / 256 = 80 gives 1 m, and step 92 gives 2 m.
        const float steps =
            ReadNumberInTag<std::uint16_t>(exif, Tags::Nikon::kLensData, 78).value_or(0) / 256.0F;
        return steps > 0 ? std::optional(std::exp2((steps - 80) / 12)) : std::nullopt;
    }
    const auto* row =
        std::ranges::find_if(kPositions, [&](const auto& entry) { return data.starts_with(entry.first); });
    if (row == std::end(kPositions)) return std::nullopt;
    // Forty steps are a factor of ten here: 80 gives 0.01 * 10^2 = 1 m and 120 gives 10 m. A byte
    // that is missing counts as 0, hence as unknown.
    const float steps = ReadNumberInTag<std::uint8_t>(exif, Tags::Nikon::kLensData, row->second).value_or(0);
    return steps > 0 ? std::optional(0.01F * std::pow(10.0F, steps / 40)) : std::nullopt;
}

}  // namespace

bool Vyk::MountNikonZ::IsBodyWith(BodyType body)
{
    return std::string_view(BodyNameFromBodyType(body)).starts_with("NikonZ");
}

// Reads the number as little endian whatever the order of the maker note, and needs at least 50
// bytes of lens data.
std::optional<std::uint16_t> Vyk::MountNikonZ::GetLensId(const std::vector<signed char>& lensData)
{
    constexpr std::size_t kPosition = 48;
    if (lensData.size() < kPosition + sizeof(std::uint16_t)) return std::nullopt;
    return ReadWithByteOrder<std::uint16_t>(&lensData[kPosition], true);
}

// Tries a table of manual lenses before it combines the identifier with the recorded ranges. A
// lens found by FindZLens gets no identifier of bytes, so it cannot match that table.
bool VYKExifProcessor_Nikon::VykCommonTags_LensInfos()
{
    const std::vector<signed char> lensData = source_.GetRawTagValue(Tags::Nikon::kLensData);
    const ZLens* zLens = FindZLens(body_, lensData);
    const auto lensType = source_.GetTagValueIfPresent<std::uint8_t>(Tags::Nikon::kLensType);
    MakerNoteLens lens;
    if (!zLens && lensType) lens.id = FormatLensId(lensData, *lensType);

    const auto focalLength = source_.GetTagValueIfPresent<Rational>(Tags::kFocalLength);
    // An image without a focal length matches no row, because an empty optional differs from every
    // value.
    const auto* samyang = std::ranges::find_if(kSamyangLenses, [&](const SamyangLens& row) {
        return row.id == lens.id && focalLength == Rational(row.focalLength, 1u);
    });
    if (samyang != std::end(kSamyangLenses))
    {
        const Rational focal(samyang->focalLength * 10, 10u);
        const Rational fNumber(samyang->fNumber, 10u);
        return SetLensTags({lens.id, std::string(samyang->name), LensInfo{focal, focal, fNumber, fNumber}});
    }
    LensInfo ranges;
    lens.info = source_.GetTagValueAs(Tags::Nikon::kLensRanges, ranges) ? ranges : ReadLensSpecification();
    // The number becomes the identifier only if the recorded ranges confirm it: 13 needs 24-70 mm
    // at f/2.8. Otherwise the identifier stays empty and the ranges are still handed on.
    if (zLens && lens.info && HasRanges(*zLens, *lens.info))
        lens.id = std::to_string(zLens->number);
    else if (zLens)
        Vyk::LogDebugFmt("{}: the lens ID does not correspond to lens info.",
                         "VYKExifProcessor_Nikon::SetLensInfo");
    return SetLensTags(lens);
}

// An unknown distance counts as success and writes no tag.
bool VYKExifProcessor_Nikon::VykCommonTags_Focus()
{
    constexpr unsigned int kMillimetres = 1000;
    const std::optional<float> metres = ReadDistance(source_);
    return !metres || SetFocusingDistanceTag(destination_, Rational(*metres, kMillimetres));
}

bool VYKExifProcessor_Nikon::VykCommonTags_Other()
{
    using enum NoiseReduction;
    static constexpr NamedCodeRow<NoiseReduction> kStrengths[] = {
        {0, Off}, {1, Low}, {2, Low}, {3, Low}, {4, Standard}, {5, High}, {6, High}};
    const std::vector<std::uint16_t> crop = ReadWords(Tags::Nikon::kCropArea);
    // The setters run from left to right and the first failure skips the rest. A crop area that
    // does not have four numbers is passed over without failing.
    return SetIsoUnlessInExif(ReadIso()) && VykCommonTags_Other_Sharpen() &&
           SetNoiseReduction(FindMeaning(
               kStrengths, source_.GetTagValueIfPresent<int>(Tags::Nikon::kHighIsoNoiseReduction))) &&
           SetMultiExposure() && (crop.size() != 4 || SetCrop(crop[0], crop[1], crop[2], crop[3])) &&
           SetBlackLevels(ReadBlackLevels());
}

bool VYKExifProcessor_Nikon::VykCommonTags_Other_Sharpen()
{
    return SetSharpening(ReadNikonSharpening(body_, source_));
}

/// The first cameras record it nowhere else, the later ones leave it out of EXIF beyond their usual range.
std::optional<unsigned int> VYKExifProcessor_Nikon::ReadIso() const
{
    constexpr float kStepsPerStop = 12;
    constexpr float kStopsTo100 = 5;
    const std::vector<std::uint16_t> setting = ReadWords(Tags::Nikon::kIsoSetting);  // range, speed
    // 0 and the largest value of the word are not taken as speeds; the logarithmic value below is
    // used instead.
    if (setting.size() == 2 && setting[1] > 0 && setting[1] < UINT16_MAX) return setting[1];
    const auto steps = ReadNumberInTag<std::uint8_t>(source_, Tags::Nikon::kIsoInfo, 0).value_or(0);
    if (steps == 0) return std::nullopt;
    // Sixty steps are ISO 100 and twelve more double it, so 72 gives 100 * 2^(72 / 12 - 5) = 200.
    return static_cast<unsigned int>(std::lround(100 * std::exp2(steps / kStepsPerStop - kStopsTo100)));
}

// The record is a row of 32-bit numbers after four characters of version: the mode, the number of
// shots, and last either the gain or the kind of overlay, depending on the version.
bool VYKExifProcessor_Nikon::SetMultiExposure()
{
    using enum MultiExposureData::Type;
    static constexpr NamedCodeRow<MultiExposureData::Type> kModes[] = {
        {1, kUnknown}, {2, kImageOverlay}, {3, kHdr}};
    static constexpr NamedCodeRow<MultiExposureData::Type> kOverlays[] = {
        {0, kAdditive}, {1, kAverage}, {2, kBright}, {3, kDark}};
    const std::string_view record = ViewTagBytes(source_, Tags::Nikon::kMultiExposure);
    // Version 0101 is little endian even if the rest of the maker note is not.
    const bool littleEndian = littleEndian_ || record.starts_with("0101");
    const auto read = [&](std::size_t index) {
        return ReadNumberInTag<std::int32_t>(source_, Tags::Nikon::kMultiExposure,
                                             index * sizeof(std::int32_t), littleEndian);
    };
    // Once the last number can be read, the ones before it can too, so the later dereferences of
    // read(2) and read(3) hold a value.
    if (!read(3)) return true;
    const bool tellsGain = record.starts_with("0100") || record.starts_with("0101");
    auto type = FindMeaning(kModes, read(1));
    // Mode 1 alone does not tell how the shots were blended. Where the last number is the overlay,
    // 3 refines it to kDark, and a number not listed leaves kUnknown.
    if (type == kUnknown && !tellsGain) type = FindMeaning(kOverlays, read(3)).value_or(kUnknown);
    MultiExposureData data(EMakerNoteCodecsID::Nikon, type, *read(2));
    if (type && tellsGain) data.SetValue(MultiExposureData::kAutoGain, *read(3));
    return SetVYKPrivateTag_MultiExposure(data);
}
