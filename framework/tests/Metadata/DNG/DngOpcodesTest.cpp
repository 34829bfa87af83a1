/*
 * Checks how DNG opcode lists are printed and parsed, and how a gain map is indexed, split by
 * plane and turned into an image area. The parsing test builds an Exif by hand, reads its raw
 * opcode list through a DngPropertyID and then has a summary of it written to a private tag of a
 * second Exif.
 */
#include <Vyk/Metadata/DNG/DngOpcodes.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/TagSetters.h>
#include <Vyk/Metadata/Query/PrivateTags.h>

#include "Support/LogCapture.h"

#include <sstream>

#include <gtest/gtest.h>

using Vyk::DngOpcodes::GainMap;
using Vyk::DngOpcodes::Id;
using Vyk::DngOpcodes::OpcodeTagId;

TEST(DngOpcodes, PrintTheirNameAndDescription)
{
    std::ostringstream stream;
    stream << Id::GainMap;
    EXPECT_EQ(stream.str(),
              "GainMap:\nThis opcode multiplies a specified area and plane range of an image by a gain map.");

    const VykTest::LogCapture log;
    std::ostringstream unknown;
    unknown << Id{0} << Id{14};
    EXPECT_EQ(unknown.str(), "");
    EXPECT_TRUE(log.Contains("Vyk::DngOpcodes::operator <<"));
    EXPECT_TRUE(log.Contains("Unknown opcodeId: 14"));
}

TEST(DngOpcodes, ListsAreReadWholeOrNotAtAll)
{
    // Big-endian: a count of 2, then for each opcode its id, version, flags, payload size and
    // payload. The first takes 16 + 3 bytes and the second 16 without payload, so the list has 4 +
    // 19 + 16 = 39 bytes.
    const std::vector<signed char> list = {0, 0, 0, 2,  // opcodes
                                           0, 0, 0, 9,  1, 3, 0, 0, 0, 0, 0, 1, 0, 0, 0, 3,
                                           7, 8, 9,  // gain map
                                           0, 0, 0, 14, 1, 3, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0};
    VYKExifLocal exif;
    AddValueToExif(exif, {0, 254}, std::array<std::uint32_t, 1>{0}.data(), 1, "type");
    AddValueToExif(exif, {0, 256}, std::array<std::uint32_t, 1>{10}.data(), 1, "width");
    AddValueToExif(exif, {0, 257}, std::array<std::uint32_t, 1>{10}.data(), 1, "height");
    const auto parse = [&](std::size_t size) {
        exif.SetRawTagValue({0, 51009}, kPropertyTypeUndefined, {list.begin(), list.begin() + size});
        return ParseOpcodesData(Vyk::DngPropertyID(exif), OpcodeTagId::OpcodeList2);
    };
    const VykTest::LogCapture log;
    for (std::size_t size = 1; size < list.size(); ++size)
        EXPECT_TRUE(parse(size).empty());
    // Sizes 1, 2 and 3 cannot hold the four-byte count, hence three lines. Longer cuts also give
    // an empty result, but log nothing.
    EXPECT_EQ(log.Lines(),
              std::vector(3, std::string("ERROR Vyk::DngOpcodes::ParseOpcodesData: Failed to get the "
                                         "number of opcodes.")));
    const auto opcodes = parse(list.size());
    ASSERT_EQ(opcodes.size(), 2);
    EXPECT_EQ(opcodes[0], std::pair(Id::GainMap, std::vector<signed char>{7, 8, 9}));
    EXPECT_EQ(opcodes[1], std::pair(Id{14}, std::vector<signed char>()));

    VYKExifLocal target;
    EXPECT_TRUE(SetDngOpcodeListTag(target, Vyk::DngPropertyID(exif)));
    std::array<std::uint32_t, 4> ids{};
    EXPECT_TRUE(target.GetTagValueAs({9, 33}, ids));
    // Tag number of the list, count of opcodes, then their ids.
    EXPECT_EQ(ids, (std::array<std::uint32_t, 4>{51009, 2, 9, 14}));
}

TEST(DngOpcodes, GainsStandByRowColumnAndPlane)
{
    GainMap map;
    EXPECT_EQ(map.GetImageROI(), Vyk::Rect(0, 0, 1, 1));
    EXPECT_EQ(map.GetGain(0, 0, 0), 0);

    map.mapPointsV = 2;
    map.mapPointsH = 3;
    map.mapPlanes = 2;
    // Planes vary fastest, then columns, then rows: the index is (row * 3 + column) * 2 + plane,
    // so (1, 2, 0) finds gain 10.
    for (int i = 0; i < 12; ++i)
        map.gains.push_back(static_cast<float>(i));
    EXPECT_EQ(map.GetDataSize(), 12);
    EXPECT_EQ(map.GetGain(1, 2, 0), 10);
    EXPECT_EQ(map.GetGain(0, 1, 1), 3);
    EXPECT_EQ(map.GetGain(2, 0, 0), 0);
    // Each coordinate is checked by itself. As a flat index, column 3 would be 6 and hit the next
    // row.
    EXPECT_EQ(map.GetGain(0, 3, 0), 0);
    EXPECT_EQ(map.GetGain(0, -1, 0), 0);

    const std::vector<GainMap> planes = map.SplitByPlanes();
    ASSERT_EQ(planes.size(), 2);
    EXPECT_EQ(planes[1].gains, (std::vector<float>{1, 3, 5, 7, 9, 11}));
    EXPECT_EQ(planes[1].GetPlanesCount(), 1);

    map.gains.resize(5);
    const VykTest::LogCapture log;
    EXPECT_TRUE(map.SplitByPlanes().empty());
    EXPECT_EQ(map.GetGain(1, 2, 1), 0) << "the map has fewer gains than it claims";
}

TEST(DngOpcodes, GainMapAreaHasItsLastPixels)
{
    GainMap map;
    // The bottom and right edges are inclusive, so 199 makes a width of 200.
    map.bottom = 99;
    map.right = 199;
    EXPECT_EQ(map.GetImageROI(), Vyk::Rect(0, 0, 200, 100));
    // Counted the same way this would be a width of -1; it is held at 0.
    map.right = -2;
    EXPECT_EQ(map.GetImageROI().GetWidth(), 0);
}
