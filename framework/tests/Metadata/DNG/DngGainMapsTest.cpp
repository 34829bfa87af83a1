/*
 * Checks how gain maps are read from the opcode lists of a DNG file and assigned to the four sites
 * of a Bayer pattern. MakeList writes Map descriptions as the bytes of such a list, and Load puts
 * one or two lists into the Exif data of a 200 x 100 image and returns the maps found. The refusal
 * cases also patch those bytes by offset, so they depend on the exact layout that MakeList writes.
 */
#include <Vyk/Metadata/DNG/DngGainMaps.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/TagSetters.h>

#include "Metadata/Streams/Archives.h"
#include "Support/LogCapture.h"

#include <gmock/gmock.h>

using namespace Vyk::DngOpcodes;
using testing::ElementsAre;
using testing::HasSubstr;

namespace
{

struct Map
{
    // Top and left modulo the pitch of 2 give the Bayer site of the map.
    std::int32_t top = 0;
    std::int32_t left = 0;
    std::int32_t pitch = 2;
    std::vector<float> gains{1, 2};  ///< of one row with two points
};

/// An opcode list as a file holds it.
std::vector<signed char> MakeList(const std::vector<Map>& maps)
{
    constexpr std::uint32_t kId = 9;
    constexpr std::uint32_t kVersion = 0x01030000;
    constexpr std::uint32_t kFlags = 0;
    // The parameters before the gains: ten integers, four doubles and the number of planes, 40 +
    // 32 + 4 = 76 bytes.
    constexpr std::uint32_t kFixedSize = 76;
    constexpr double kSpacing = 0.5;
    const std::int32_t one = 1;
    const std::int32_t two = 2;
    const std::int32_t zero = 0;
    VYKMutableStreamBuffer stream;
    // The archive has to put the high byte first, as opcode lists do; the patched offsets in
    // OtherMapsAreRefused count on it.
    WriteVYKStreamArchive archive(stream, false);
    archive(static_cast<std::uint32_t>(maps.size()));
    for (const Map& map : maps)
    {
        const auto size = static_cast<std::uint32_t>(kFixedSize + map.gains.size() * sizeof(float));
        archive(kId, kVersion, kFlags, size);
        // The corners 99 and 199 are the last row and column of the image in Load. The final one
        // and two are the rows and columns of points.
        archive(map.top, map.left, std::int32_t{99}, std::int32_t{199}, zero, one, map.pitch, map.pitch, one,
                two);
        // Each plane has two points, so eight gains make four planes.
        archive(kSpacing, kSpacing, 0.0, 0.0, static_cast<std::int32_t>(map.gains.size() / 2));
        for (const float gain : map.gains)
            archive(gain);
    }
    const auto* bytes = static_cast<const signed char*>(stream.GetBuffer());
    return {bytes, bytes + stream.GetSize()};
}

/// The maps that a file gives with these lists, and the number of the list that they come from.
std::pair<std::vector<GainMap>, int> Load(const std::vector<signed char>& list2,
                                          const std::vector<signed char>& list3 = {})
{
    VYKExifLocal exif;
    for (const auto& [tag, value] : {std::pair(254, 0), std::pair(256, 200), std::pair(257, 100)})
        exif.SetRawTagValue({0, tag}, kPropertyTypeShort, {static_cast<signed char>(value), 0});
    // An empty list leaves its tag out altogether, which is how a file without gain maps is made.
    if (!list2.empty()) exif.SetRawTagValue({0, 51009}, kPropertyTypeUndefined, list2);
    if (!list3.empty()) exif.SetRawTagValue({0, 51022}, kPropertyTypeUndefined, list3);
    OpcodeTagId list{};
    std::vector<GainMap> maps = GetDNGGainMap(Vyk::DngPropertyID(exif), list);
    return {maps, static_cast<int>(list)};
}

}  // namespace

TEST(DngGainMaps, StandInTheOrderOfTheirSites)
{
    // Written in the order (1, 1), (0, 1), (0, 0), (1, 0), where top 8 and left 4 are even and so
    // mean (0, 0). They come back sorted by row, then column.
    const auto [maps, list] = Load(MakeList({{1, 1, 2, {3, 4}}, {0, 1}, {8, 4, 2, {5, 6}}, {1, 0}}));
    EXPECT_EQ(list, 51009);
    ASSERT_EQ(maps.size(), 4);
    EXPECT_THAT(maps[0].gains, ElementsAre(5, 6));
    EXPECT_THAT(maps[3].gains, ElementsAre(3, 4));
    // Left 4 and top 8 up to and including 199 and 99 make 196 x 92 pixels.
    EXPECT_EQ(maps[0].GetImageROI(), Vyk::Rect(4, 8, 196, 92));
    EXPECT_EQ(maps[0].mapSpacingV, 0.5);
}

TEST(DngGainMaps, OneMapMayHoldAllSites)
{
    const auto [maps, list] =
        Load(MakeList({{}, {}, {}, {}}), MakeList({{0, 0, 1, {1, 2, 3, 4, 5, 6, 7, 8}}}));
    EXPECT_EQ(list, 51022);
    ASSERT_EQ(maps.size(), 4);
    // The planes are interleaved: the first point holds 1 2 3 4 and the second 5 6 7 8, so plane 1
    // gets 2 and 6.
    EXPECT_THAT(maps[1].gains, ElementsAre(2, 6));
}

TEST(DngGainMaps, OtherMapsAreRefused)
{
    struct Case
    {
        std::vector<signed char> list;
        const char* message;
    };
    std::vector<signed char> cut = MakeList({{}});
    // Drops the last gain. The size is lowered from 84 to 80 to match, so only the number of
    // points reveals the loss.
    cut.resize(cut.size() - 4);
    cut[19] = 80;  // the size of its parameters
    std::vector<signed char> huge = MakeList({{}});
    // Sets the high bytes, which makes over two billion rows and columns, whose product does not
    // fit into 32 bits. Reading must fail rather than trust the numbers.
    for (const int byte : {52, 56})  // the numbers of rows and columns
        huge[byte] = 0x7F;
    const Case cases[] = {
        {MakeList({{}, {}}), "Wrong number of GainMap opcode lists (2 is not expected)"},
        {MakeList({{0, 0, 2}}), "unsupported Bayer type in the DNG CLS map."},
        {MakeList({{}, {}, {0, 1}, {1, 0}}), "unsupported Bayer type in the DNG CLS map."},
        {cut, "The error is Failed to read value from stream"},
        {huge, "The error is Failed to read value from stream"},
    };
    for (const Case& c : cases)
    {
        // A new capture for each case, so that exactly one message is expected of it.
        const VykTest::LogCapture log;
        EXPECT_TRUE(Load(c.list).first.empty());
        EXPECT_THAT(log.Lines(), ElementsAre(HasSubstr(c.message)));
    }
    const VykTest::LogCapture log;
    EXPECT_TRUE(Load({}).first.empty());
    EXPECT_THAT(log.Lines(), ElementsAre());
}
