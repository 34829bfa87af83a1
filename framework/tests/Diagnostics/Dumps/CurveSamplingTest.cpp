/*
 * Checks how a list of curve points becomes a table with one value per entry, and that points
 * which cannot be used leave the table as it was.
 */
#include <Vyk/Diagnostics/Dumps/CurveSampling.h>

#include "Support/LogCapture.h"
#include "Support/Luts.h"

#include <gmock/gmock.h>

using namespace Vyk;

namespace
{

std::vector<std::uint8_t> Sample(const std::vector<float>& x, const std::vector<float>& y)
{
    Lut lut(kSampleType8u, 256, Lut::kLutInitZeros);
    EXPECT_TRUE(ConvertCurveIntoTonecurve(x, y, lut));
    return VykTest::Entries<std::uint8_t>(lut);
}

}  // namespace

TEST(CurveSampling, DrawsLinesBetweenThePoints)
{
    Lut lut(kSampleType16s, 32768, Lut::kLutInitZeros);
    ASSERT_TRUE(ConvertCurveIntoTonecurve({0, 32767}, {0, 32767}, lut));
    EXPECT_EQ(lut, VykTest::Identity(kSampleType16s, 32768));

    // Entries before the first point hold its value. Entry 3 is 10 + 0.5 / 2 * 10 = 12.5 and
    // rounds to 13; entry 4 is 17.5 and gives 18. Two points at 4.5 make a step, so entry 5 starts
    // from 30. The 300 is clamped to 255.
    const auto entries = Sample({2.5f, 4.5f, 4.5f, 250}, {10, 20, 30, 300});
    EXPECT_THAT(std::vector(entries.begin(), entries.begin() + 6),
                testing::ElementsAre(10, 10, 10, 13, 18, 31));
    EXPECT_EQ(entries[255], 255);
}

TEST(CurveSampling, NeverDecreases)
{
    // A falling curve keeps the highest value so far, here 255 from entry 0 on.
    EXPECT_EQ(Sample({0, 255}, {255, 0}), std::vector<std::uint8_t>(256, 255));
    EXPECT_EQ(Sample({0, 255}, {-5, -1}), std::vector<std::uint8_t>(256, 0));
}

TEST(CurveSampling, RefusesCurvesAndTablesThatItCannotUse)
{
    const VykTest::LogCapture log;
    Lut lut(kSampleType8u, 256, Lut::kLutInitIdentity);
    EXPECT_FALSE(ConvertCurveIntoTonecurve({1}, {1}, lut));
    EXPECT_FALSE(ConvertCurveIntoTonecurve({1, 2}, {1, 2, 3}, lut));
    EXPECT_EQ(lut, VykTest::Identity(kSampleType8u, 256));
    Lut floats(kSampleType32f, 256, Lut::kLutInitIdentity);
    EXPECT_FALSE(ConvertCurveIntoTonecurve({0, 1}, {0, 1}, floats));
    EXPECT_EQ(log.Lines().back(), "ERROR Vyk::ConvertCurveIntoTonecurve: Unsupported format : SampleType32f");
}
