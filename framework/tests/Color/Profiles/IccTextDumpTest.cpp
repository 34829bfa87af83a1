/*
 * Builds ICC profiles and exif items byte by byte and compares the reports made from them with
 * fixed text. IccElement assembles the bytes, ItemOf wraps them without a copy and Report hands
 * them to the formatter, while ReadAs gives access to one parsed element. One test damages a real
 * profile in many places to see that reading stays in bounds. The last two tests read white point
 * and primaries, stored as pairs of numerator and denominator.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Metadata/Exif/PropertyItem.h>

#include "Color/Profiles/IccElement.h"
#include "Color/Profiles/IccTagTypes.h"
#include "Color/Profiles/IccTextDump.h"

#include <cstring>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

/// The item points to the bytes.
VYKPropertyItem ItemOf(const void* bytes, std::size_t size)
{
    VYKPropertyItem item;
    item.value = static_cast<std::uint8_t*>(const_cast<void*>(bytes));
    item.size = static_cast<std::uint32_t>(size);
    return item;
}

std::string Report(const std::string& profile)
{
    const VYKPropertyItem item = ItemOf(profile.data(), profile.size());
    return FormatICCProfileTag(&item);
}

// The object owns the parsed element and must outlive the returned reference. A wrong type makes
// dynamic_cast throw, which fails the test.
template <class Type>
const Type& ReadAs(const IccElement& element, std::unique_ptr<ICC_baseType>& object)
{
    object = CreateICCTagType(std::as_bytes(std::span(element.Bytes())));
    return dynamic_cast<const Type&>(*object);
}

// The fields add up to the 128 bytes of an ICC header, on which the tag offsets rely.
IccElement Header()
{
    IccElement header;
    header.U32(0).Text("lcms").U32(0x04300000).Text("mntrRGB XYZ ");
    header.U16(2021).U16(3).U16(7).U16(9).U16(5).U16(0).Text("acsp").Zeros(4);
    // Of 0xABCD0003 the report shows the two lowest bits: bit 0 gives Embedded=1, bit 1 gives
    // Independent=0. The attributes take 8 bytes, and the 3 at their end gives Transparency and
    // Matte.
    header.U32(0xABCD0003).Text("Vyk ").Zeros(4).U32(0).U32(3).U32(1);
    header.Fixed({0.9642, 1, -0.5}).Text("me").Zeros(2).Text("\x0A\xFF").Zeros(14 + 28);
    return header;
}

constexpr const char* kHeaderReport =
    "ICCProfile header\n-----------------\n\n"
    "        CMMTypeSignature: lcms\n"
    "          ProfileVersion: 4.3.0\n"
    "          ClassSignature: mntr\n"
    "     ColorSpaceSignature: RGB \n"
    "ConnectionSpaceSignature: XYZ \n"
    "                DateTime: 2021/03/07 09:05:00\n"
    "        ProfileSignature: acsp\n"
    "PrimaryPlatformSignature: \n"
    "            ProfileFlags: Embedded=1; Independent=0\n"
    "                   Maker: Vyk \n"
    "                   Model: \n"
    "              Attributes: Transparency; Matte\n"
    "         RenderingIntent: 1\n"
    "              Illuminant: CieX=0.964, CieY=1.000, CieZ=-0.500\n"
    "        CreatorSignature: me\n"
    "               ProfileID: 0AFF0000000000000000000000000000\n\n"
    "ICCProfile tags\n-----------------\n\n";

}  // namespace

TEST(IccTextDump, ReportsHeaderAndTags)
{
    // D2B0 is missing from the report, while chad is listed by its type alone. The count in a
    // description includes the closing zero: 5 for "Wide", 1 for an empty text.
    const std::pair<const char*, IccElement> tags[]{
        {"rTRC", IccElement("curv").U32(2).U16(0).U16(65535)},
        {"cprt", IccElement("text").Text("free")},
        {"desc", IccElement("desc").U32(5).Text("Wide").Zeros(1 + 4 + 4 + 3)},
        {"dmnd", IccElement("desc").U32(1).Zeros(1)},
        {"rXYZ", IccElement("XYZ ").Fixed({0.25, 0.5, 1, 7, 7, 7})},
        {"D2B0", IccElement("mpet").U32(0)},
        {"chad", IccElement("sf32").Fixed({1})},
    };
    IccElement profile = Header(), elements;
    profile.U32(std::size(tags));
    for (const auto& [signature, element] : tags)
    {
        // Offsets count from the start of the profile: 128 bytes of header, 4 for the count and 12
        // for each of the 7 entries put the first element at 216. The size of the elements so far
        // must be taken before the next one is added.
        profile.Text(signature).U32(132 + 12 * std::size(tags) + elements.Size()).U32(element.Size());
        elements.Text(element.Bytes());
    }
    EXPECT_EQ(Report(profile.Bytes() + elements.Bytes()),
              std::string(kHeaderReport) +
                  ">> rTRC ('curv')\n  (2 values)\n\n"
                  ">> cprt ('text')\n  \"free\"\n\n"
                  ">> desc ('desc')\n  Description=\"Wide\"\n\n"
                  ">> dmnd ('desc')\n  Description=\"\"\n\n"
                  ">> rXYZ ('XYZ ')\n  X=0.250, Y=0.500, Z=1.000\n\n"
                  ">> chad ('sf32')\n\n");
    EXPECT_EQ(Report(""), "ICCProfile is empty.");
    EXPECT_EQ(FormatICCProfileTag(nullptr), "ICCProfile is empty.");
}

TEST(IccTextDump, StaysInsideDamagedProfiles)
{
    const auto [data, size] = GetHardCodedICCProfile(VYKColorManagementProfileID::sRGB);
    const std::string profile(static_cast<const char*>(data), size);
    EXPECT_NE(Report(profile).find("Description=\"sRGB IEC61966-2.1\""), std::string::npos);
    for (std::size_t i = 0; i + 4 <= size; i += 4)
    {
        // A block of its own, so that the sanitizer sees each byte that is read past the end.
        Report(std::string(profile.data(), i));
        // The largest unsigned and signed 32-bit values overflow easily once a reader adds an
        // offset or multiplies by an entry size.
        for (const char* count : {"\xFF\xFF\xFF\xFF", "\x7F\xFF\xFF\xFF"})
        {
            std::string damaged = profile;
            damaged.replace(i, 4, count, 4);
            // A report that followed a damaged count would grow out of all proportion to the
            // profile.
            EXPECT_LT(Report(damaged).size(), 100 * size);
        }
    }
}

TEST(IccTagModel, ReadsTheTypesThatNoReportShows)
{
    std::unique_ptr<ICC_baseType> object;
    IccElement curve("para");
    // Function type 1 has three parameters, so the 9 is left out. Type 5 is not defined and gives
    // none.
    curve.U16(1).U16(0).Fixed({2.2, 1, -0.5, 9});
    const auto parameters = ReadEntries(ReadAs<_tag_ICC_parametricCurveType>(curve, object).parameters);
    ASSERT_EQ(parameters.size(), 3u);
    EXPECT_EQ(parameters[2].Value(), -0.5f);
    EXPECT_EQ(ReadAs<_tag_ICC_parametricCurveType>(IccElement("para").U16(5).U16(0).Fixed({1}), object)
                  .parameters.count,
              0u);

    IccElement lut("mft2");
    // Two inputs, one output and 3 grid points need 2 * 2 input values, 3 * 3 colors and 3 output
    // values. They are numbered from 0, so the first value of a table shows where it was read.
    lut.U8(2).U8(1).U8(3).U8(0).Zeros(36).U16(2).U16(3);
    for (int i = 0; i < 2 * 2 + 9 + 3; ++i)
        lut.U16(i);
    const auto& tables = ReadAs<_tag_ICC_lut16Type>(lut, object);
    EXPECT_EQ(ReadEntries(tables.inputTables), (std::vector<std::uint16_t>{0, 1, 2, 3}));
    EXPECT_EQ(ReadEntries(tables.colors).back(), 12);
    EXPECT_EQ(ReadEntries(tables.outputTables), (std::vector<std::uint16_t>{13, 14, 15}));

    IccElement name("mluc"), sequence("pseq");
    // The text starts at 28, after 8 bytes of type and reserve, 4 of count, 4 of record size and
    // one record of 12. Its length of 4 counts bytes, for two UTF-16 units.
    name.U32(1).U32(12).Text("enUS").U32(4).U32(28).U16('A').U16('b');
    sequence.U32(2);
    for (const char* maker : {"one ", "two "})
        sequence.Text(maker).Zeros(16).Text(name.Bytes()).Text(name.Bytes());
    const auto descriptions =
        ReadEntries(ReadAs<_tag_ICC_profileSequenceDescType>(sequence, object).descriptions);
    // The entries vary in length with their texts, so the second is found only if the first was
    // measured correctly.
    ASSERT_EQ(descriptions.size(), 2u);
    EXPECT_EQ(ICCSignatureToString(descriptions[1].manufacturer), "two ");
    EXPECT_EQ(descriptions[1].modelName.texts.size(), 4u);
}

TEST(ChromaticityDump, NamesTheWhitePoint)
{
    const struct
    {
        std::array<std::uint32_t, 4> value;
        const char *coordinates, *name;
    } points[]{
        {{3127, 10000, 3290, 10000},
         "x=0.3127, y=0.3290",
         "D65 (6504 K) Noon Daylight : Television, sRGB color space"},
        {{33333, 100000, 33333, 100000}, "x=0.3333, y=0.3333", "E (5454 K) Equal energy"},
        {{1, 3, 1, 3}, "x=0.3333, y=0.3333", "A (2856 K) Incandescent / Tungsten"},
        {{9, 10, 0, 10}, "x=0.9000, y=0.0000", "Unknown WhitePoint."},
    };
    for (const auto& [value, coordinates, name] : points)
    {
        const VYKPropertyItem item = ItemOf(value.data(), sizeof(value));
        EXPECT_EQ(FormatWhitePointTag(&item),
                  std::string("WhitePoint coordinates - 1931 CIE\n---------------------------------\n\n") +
                      coordinates + '\n' + name + '\n');
    }
    // A zero denominator makes the whole tag unusable, unlike the zero numerator above.
    const std::array<std::uint32_t, 4> invalid{1, 0, 1, 3};
    VYKPropertyItem item = ItemOf(invalid.data(), sizeof(invalid));
    EXPECT_EQ(FormatWhitePointTag(&item), "");
    // 12 bytes hold three of the four numbers.
    item = ItemOf(points[0].value.data(), 12);
    EXPECT_EQ(FormatWhitePointTag(&item), "");
    EXPECT_EQ(FormatWhitePointTag(nullptr), "");
}

TEST(ChromaticityDump, ListsThePrimaries)
{
    // Six pairs are used, x and y for red, green and blue; the seventh has a zero denominator and
    // is ignored. The second x, 3 / 10, becomes xG=0.300.
    const std::array<std::uint32_t, 14> value{64, 100, 33, 100, 3, 10, 6, 10, 15, 100, 0, 100, 1, 0};
    VYKPropertyItem item = ItemOf(value.data(), sizeof(value));
    EXPECT_EQ(FormatPrimaryChromaticitiesTag(&item),
              "Primaries coordinates - 1931 CIE\n---------------------------------\n\n"
              "xR=0.640\txG=0.300\txB=0.150\nyR=0.330\tyG=0.600\tyB=0.000\n\n");
    // Six pairs take 48 bytes, so one byte is missing.
    item.size = 47;
    EXPECT_EQ(FormatPrimaryChromaticitiesTag(&item), "");
}
