#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/MakerNotes/NikonMakerNote.h"
#include "Metadata/MakerNotes/NikonSharpening.h"

#include <algorithm>
#include <array>
#include <string_view>

#include <fmt/format.h>

using Vyk::kMakerNoteDirectory;

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

constexpr VYKPropertyID kLensType = kMakerNoteDirectory + 131;
constexpr VYKPropertyID kLensRanges = kMakerNoteDirectory + 132;
constexpr VYKPropertyID kLensData = kMakerNoteDirectory + 152;
constexpr VYKPropertyID kFocalLength{0, 34665, 37386};

struct ZLens
{
    std::uint16_t number;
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

constexpr SamyangLens kSamyangLenses[] = {
    {"4A 40 11 11 2C 0C 4D 02", "Samyang 8mm f/3.5 Fish-Eye CS", 8, 35},
    {"4A 48 24 24 24 0C 4D 02", "Samyang 10mm 1:2.8 ED AS NCS CS", 10, 28},
    {"4A 48 1E 1E 24 0C 4D 02", "Samyang 12mm f/2.8 ED AS NCS Fish-eye", 12, 28},
};

const ZLens* FindZLens(BodyType body, const std::vector<signed char>& lensData)
{
    if (!Vyk::MountNikonZ::IsBodyWith(body)) return nullptr;
    const auto number = Vyk::MountNikonZ::GetLensId(lensData);
    const ZLens* lens = std::ranges::find(kZLenses, number, &ZLens::number);
    return lens == std::end(kZLenses) ? nullptr : lens;
}

bool HasRanges(const ZLens& lens, const LensInfo& info)
{
    return std::ranges::equal(lens.hundredths, info, [](std::uint16_t value, const Rational& other) {
        return Rational(value, 100u) == other;
    });
}

/// What is known as the identifier of a lens: seven bytes of the lens data and its type.
std::string FormatLensId(const std::vector<signed char>& lensData, std::uint8_t lensType)
{
    static constexpr std::pair<std::string_view, std::size_t> kPositions[] = {
        {"0100", 6}, {"0101", 11}, {"0204", 12}, {"02", 11}, {"08", 13}};
    constexpr std::size_t kLength = 7;
    const std::string_view text(reinterpret_cast<const char*>(lensData.data()), lensData.size());
    const auto* position =
        std::ranges::find_if(kPositions, [&](const auto& row) { return text.starts_with(row.first); });
    if (position == std::end(kPositions) || text.size() < position->second + kLength) return {};
    std::string id;
    for (const char byte : text.substr(position->second, kLength))
        id += fmt::format("{:02X} ", static_cast<std::uint8_t>(byte));
    return id + fmt::format("{:02X}", lensType);
}

}  // namespace

bool Vyk::MountNikonZ::IsBodyWith(BodyType body)
{
    return std::string_view(BodyNameFromBodyType(body)).starts_with("NikonZ");
}

std::optional<std::uint16_t> Vyk::MountNikonZ::GetLensId(const std::vector<signed char>& lensData)
{
    constexpr std::size_t kPosition = 48;
    if (lensData.size() < kPosition + sizeof(std::uint16_t)) return std::nullopt;
    return ReadWithByteOrder<std::uint16_t>(&lensData[kPosition], true);
}

bool VYKExifProcessor_Nikon::VykCommonTags_LensInfos()
{
    const std::vector<signed char> lensData = source_.GetRawTagValue(kLensData);
    const ZLens* zLens = FindZLens(body_, lensData);
    const auto lensType = source_.GetTagValueIfPresent<std::uint8_t>(kLensType);
    MakerNoteLens lens;
    if (!zLens && lensType) lens.id = FormatLensId(lensData, *lensType);

    const auto focalLength = source_.GetTagValueIfPresent<Rational>(kFocalLength);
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
    lens.info = source_.GetTagValueAs(kLensRanges, ranges) ? ranges : ReadLensSpecification();
    if (zLens && lens.info && HasRanges(*zLens, *lens.info))
        lens.id = std::to_string(zLens->number);
    else if (zLens)
        Vyk::LogDebugFmt("{}: the lens ID does not correspond to lens info.",
                         "VYKExifProcessor_Nikon::SetLensInfo");
    return SetLensTags(lens);
}

bool VYKExifProcessor_Nikon::VykCommonTags_WhiteBalanceScales()
{
    std::array<float, 4> levels{};  // of red and blue, where green has 1
    return !source_.GetTagValueAs(kMakerNoteDirectory + 12, levels) ||
           SetWhiteBalanceScales(levels[0], 1, levels[1]);
}

bool VYKExifProcessor_Nikon::VykCommonTags_Other_Sharpen()
{
    constexpr VYKPropertyID kSharpening{9, 46};
    const std::optional<int> sharpening = ReadNikonSharpening(body_, source_);
    return !sharpening || SetTag(kSharpening, *sharpening);
}
