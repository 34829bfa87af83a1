/*
 * Gathers what a Sony maker note says about the lens and stores it as lens tags. The name, the
 * ranges and the recorded lens type are read first. A type that merely says "E-mount" leads to a
 * second number, whose place depends on the body, and that number may replace the type, the name
 * or the ranges. The result then goes through the general lens matching before the tags are set,
 * so corrections must come before that step.
 */
#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/LensTables.h"
#include "Metadata/MakerNotes/SonyMakerNote.h"

#include <algorithm>
#include <string_view>

using Vyk::kMakerNoteDirectory;

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

// Stands for E-mount lenses in general, so the recorded type does not tell which one it is.
constexpr std::uint32_t kEMountLens = 0xFFFF;

/// Where the maker note keeps the number of a lens with an E-mount.
struct Location
{
    int tag;
    std::uint32_t position;
    std::initializer_list<BodyType> bodies;
};

Location FindLensType2(BodyType body)
{
    static constexpr Location kLocations[] = {
        {0x0114,
         1015,
         {SonyA550, SonyA500, SonyA450, SonyNEX5, SonyNEX3, SonyA33, SonyA55, SonyA580, SonyNEXC3, SonyA35}},
        {0x2010,
         6291,
         {SonyRX100, SonyNEX5R, SonyNEX6, SonyA99, SonyRX1, SonyNEX3N, SonyA58, SonyRX1R, SonyNEX5T,
          SonyA3000}},
        {0x9405, 96, {SonyA7R,      SonyA7,     SonyRX10,    SonyA5000,   SonyA6000,   SonyA77II, SonyA7S,
                      SonyRX100III, SonyA5100,  SonyA7II,    SonyRX100IV, SonyRX10II,  SonyA7RII, SonyA7SII,
                      SonyA6300,    SonyA68,    SonyRX10III, SonyRX100V,  SonyA6500,   SonyA99II, SonyA9,
                      SonyRX10IV,   SonyA7RIII, SonyA7III,   SonyRX100VI, SonyRX100VA, SonyA6400, SonyA7RIV,
                      SonyA6100,    SonyA6600,  SonyA7RIIIA, SonyA7RIVA}},
        {0x9401, 7159, {SonyA1, SonyA7RV, SonyA7CR}},
    };
    // The first row that lists the body counts, so a body belongs in one row.
    const auto* row = std::ranges::find_if(kLocations, [&](const Location& location) {
        return std::ranges::find(location.bodies, body) != location.bodies.end();
    });
    // Bodies that no row lists share this place, so a new body needs a row if its number lies
    // elsewhere.
    return row == std::end(kLocations) ? Location{0x9050, 263, {}} : *row;
}

}  // namespace

// Gives 0 when the body is not from Sony, the item is missing or it is too short.
std::uint16_t VYKExifProcessor_Sony::GetLensType2Id() const
{
    if (!IsBodyOfMaker(body_, MakerType::Sony)) return 0;
    const Location location = FindLensType2(body_);
    const VYKPropertyItem* item = nullptr;
    // Both bytes must lie inside the item: at position 96 it needs at least 98 bytes.
    if (!VYKExif_GetPropertyItemReference(&source_, kMakerNoteDirectory + location.tag, &item) ||
        !item->value || item->size < location.position + sizeof(std::uint16_t))
        return 0;
    return ReadWithByteOrder<std::uint16_t>(item->value + location.position, true);
}

/// Focal lengths in four decimal digits each, f-numbers in two. A single one stands for both ends.
std::optional<LensInfo> VYKExifProcessor_Sony::ReadLensRanges() const
{
    // Bytes 1 to 6 hold the ranges. For example 00 24 00 70 28 28 gives 24 to 70 mm at f/2.8
    // throughout.
    const std::vector<signed char> bytes = source_.GetRawTagValue(Tags::Sony::kLensSpecification);
    if (bytes.size() != 8) return ReadLensSpecification();
    const auto read = [&](std::size_t position) {
        // The bytes are signed, so without the cast one from 0x80 up would be shifted as a
        // negative number.
        const auto byte = static_cast<std::uint8_t>(bytes[position]);
        return (byte >> 4) * 10u + (byte & 15u);
    };
    const unsigned int shortest = read(1) * 100 + read(2);
    const unsigned int longest = read(3) * 100 + read(4);
    const unsigned int fNumber = read(5);
    const unsigned int lastFNumber = read(6);
    // Without a shortest focal length or a first f-number the ranges say nothing, so the general
    // specification is read instead.
    if (shortest == 0 || fNumber == 0) return ReadLensSpecification();
    return LensInfo{Rational(shortest * 10, 10u), Rational((longest == 0 ? shortest : longest) * 10, 10u),
                    Rational(fNumber, 10u), Rational(lastFNumber == 0 ? fNumber : lastFNumber, 10u)};
}

bool VYKExifProcessor_Sony::VykCommonTags_LensInfos()
{
    MakerNoteLens lens{.name = ReadLensText(Tags::kLensModel), .info = ReadLensRanges()};
    // A missing type becomes 0xFFFFFF, which is not the E-mount value, so the second number is not
    // asked for and no id is set.
    const auto recordedType = source_.GetTagValueIfPresent<std::uint32_t>(Tags::Sony::kLensType);
    std::uint32_t type = recordedType.value_or(0xFFFFFF);
    // Must come before the id is set, since it may change the type. A type that is still 0xFFFF
    // afterwards gives no id.
    if (type == kEMountLens) TakeEMountLens(type, lens);
    if (recordedType && type != kEMountLens) lens.id = std::to_string(type);
    TakeMatchingLens(type, lens);
    return SetLensTags(lens);
}

// Changes the type to 128 for an adapted lens and to the lens number for a teleconverter;
// otherwise the type stays as it was.
void VYKExifProcessor_Sony::TakeEMountLens(std::uint32_t& type, MakerNoteLens& lens) const
{
    constexpr std::uint16_t kLoxia85 = 0xC053;
    constexpr std::uint16_t kNamedByTable[] = {kLoxia85, 0xC731, 0xC549};  // cameras describe them wrongly
    constexpr std::uint16_t kAdaptedLens = 0xC531;
    constexpr std::uint32_t kOtherMakers = 128;
    const std::uint16_t number = GetLensType2Id();
    if (number == kAdaptedLens) type = kOtherMakers;
    const std::span<const LensTableRow> rows = FindLenses(GetSonyEMountLenses(), number);
    // For a number outside the table the name and ranges stay as they were read.
    if (rows.empty()) return;
    const LensTableRow& row = rows.front();
    if (std::ranges::count(kNamedByTable, number) > 0)
    {
        lens.info = row.GetLensInfo();
        // A name that already contains "Loxia" is kept for that one lens; its ranges still come
        // from the table.
        if (number != kLoxia85 || lens.name.find("Loxia") == std::string::npos) lens.name = row.name;
    }
    // The camera leaves a teleconverter out of the name.
    else if (rows.size() == 1 && std::string_view(row.name).find("Teleconverter") != std::string_view::npos)
    {
        type = number;
        lens.name = row.name;
    }
}
