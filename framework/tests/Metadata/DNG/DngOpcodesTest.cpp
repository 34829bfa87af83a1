#include <Vyk/Metadata/DNG/DngOpcodes.h>

#include "Support/LogCapture.h"

#include <sstream>

#include <gtest/gtest.h>

using Vyk::DngOpcodes::GainMap;
using Vyk::DngOpcodes::Id;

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

TEST(DngOpcodes, GainsStandByRowColumnAndPlane)
{
    GainMap map;
    EXPECT_EQ(map.GetImageROI(), Vyk::Rect(0, 0, 1, 1));
    EXPECT_EQ(map.GetGain(0, 0, 0), 0);

    map.mapPointsV = 2;
    map.mapPointsH = 3;
    map.mapPlanes = 2;
    for (int i = 0; i < 12; ++i)
        map.gains.push_back(static_cast<float>(i));
    EXPECT_EQ(map.GetDataSize(), 12);
    EXPECT_EQ(map.GetGain(1, 2, 0), 10);
    EXPECT_EQ(map.GetGain(0, 1, 1), 3);
    EXPECT_EQ(map.GetGain(2, 0, 0), 0);
    EXPECT_EQ(map.GetGain(0, 3, 0), 0);
    EXPECT_EQ(map.GetGain(0, -1, 0), 0);

    map.gains.resize(5);
    EXPECT_EQ(map.GetGain(1, 2, 1), 0) << "the map has fewer gains than it claims";
}

TEST(DngOpcodes, GainMapAreaHasItsLastPixels)
{
    GainMap map;
    map.bottom = 99;
    map.right = 199;
    EXPECT_EQ(map.GetImageROI(), Vyk::Rect(0, 0, 200, 100));
    map.right = -2;
    EXPECT_EQ(map.GetImageROI().GetWidth(), 0);
}
