/*
 * Checks the table that shifts the hue and scales the saturation and value of colours. The tests
 * build tables with DNGHSV3DLut::Create, often from one delta that Repeat copies into all entries,
 * and then run colours through Execute or read entries back with GetDelta. Colour channels go up
 * to 32767 and hue shifts are in degrees. Create returns null for sizes it refuses, so a table has
 * to be checked before it is used.
 */
#include <Vyk/Metadata/DNG/DngHsvLut.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Platform/DngCameraProfile.h>

#include "Support/LogCapture.h"

#include <cmath>
#include <stdexcept>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

using Color = std::array<float, 3>;

// The count is that of entries and not of floats; it must be the product of the three divisions.
std::vector<float> Repeat(const DNGHSVDelta& delta, int count)
{
    std::vector<float> data;
    for (int i = 0; i < count; ++i)
        data.insert(data.end(), {delta.fHueShift, delta.fSatScale, delta.fValScale});
    return data;
}

// Source and destination are the same array, so this also tests that the table works in place. The
// caller's colour is a copy and stays as it was.
Color Execute(const DNGHSV3DLut& lut, Color color)
{
    lut.Execute(color.data(), color.data());
    return color;
}

void ExpectNear(const Color& color, const Color& expected)
{
    for (std::size_t i = 0; i < color.size(); ++i)
        EXPECT_NEAR(color[i], expected[i], 0.05) << i;
}

TEST(DngHsvLut, ChangesColors)
{
    // Saturation and value are clipped. Doubling the saturation 2/3 of (30000, 20000, 10000) stops
    // at 1, so the lowest channel becomes 0 and the middle one 15000. A value scale of 4 stops at
    // 32767. Grey has no hue or saturation to change.
    const struct
    {
        DNGHSVDelta delta;
        int encoding;
        Color input;
        Color output;
    } cases[] = {
        {{0, 1, 1}, 0, {100, 20000, 32767}, {100, 20000, 32767}},
        {{120, 1, 1}, 0, {30000, 10000, 0}, {0, 30000, 10000}},
        {{-120, 1, 1}, 0, {30000, 10000, 0}, {10000, 0, 30000}},
        {{0, 0, 1}, 0, {30000, 10000, 0}, {30000, 30000, 30000}},
        {{0, 2, 1}, 0, {30000, 20000, 10000}, {30000, 15000, 0}},
        {{0, 1, 0.5F}, 0, {30000, 10000, 0}, {15000, 5000, 0}},
        {{0, 1, 4}, 0, {30000, 15000, 0}, {32767, 16383.5F, 0}},
        {{90, 3, 1}, 0, {700, 700, 700}, {700, 700, 700}},
        {{0, 1, 1}, 1, {30000, 10000, 0}, {30000, 10000, 0}},
    };
    for (const auto& [delta, encoding, input, output] : cases)
    {
        // 6 * 2 * 3 = 36 equal entries: wherever a colour falls between them, the blend is the
        // same delta.
        const auto lut = DNGHSV3DLut::Create(6, 2, 3, Repeat(delta, 36), encoding);
        ASSERT_TRUE(lut);
        ExpectNear(Execute(*lut, input), output);
    }
    // With a single value division the scale acts on the linear value even under encoding 1: 30000
    // becomes 15000.
    const auto withoutValues = DNGHSV3DLut::Create(6, 2, 1, Repeat({0, 1, 0.5F}, 12), 1);
    ExpectNear(Execute(*withoutValues, {30000, 10000, 0}), {15000, 5000, 0});
}

TEST(DngHsvLut, BlendsBetweenItsEntries)
{
    // The value scale grows with the hue, the saturation and the value.
    std::vector<float> data;
    // The order of the data: value outermost, then hue, then saturation innermost.
    for (int val = 0; val < 2; ++val)
        for (int hue = 0; hue < 3; ++hue)
            for (int sat = 0; sat < 2; ++sat)
                data.insert(data.end(), {0, 1,
                                         0.1F * static_cast<float>(hue) + 0.2F * static_cast<float>(sat) +
                                             0.3F * static_cast<float>(val)});
    const auto lut = DNGHSV3DLut::Create(3, 2, 2, data, 0);
    ASSERT_TRUE(lut);
    // Red is the largest channel of the colours below and hue and saturation are left alone, so
    // the ratio of red is the value scale. Red must not be 0.
    const auto getScale = [&](const Color& color) { return Execute(*lut, color)[0] / color[0]; };
    EXPECT_NEAR(getScale({32767, 0, 0}), 0.5, 1e-4);                // hue 0
    // Three hue divisions lie 120 degrees apart. Yellow at 60 is halfway from 0 to 1, which adds
    // 0.05 to 0.5; magenta at 300 is halfway from 2 round to 0 and adds 0.1.
    EXPECT_NEAR(getScale({32767, 32767, 0}), 0.55, 1e-4);           // between 0 and 1
    EXPECT_NEAR(getScale({32767, 0, 32767}), 0.6, 1e-4);            // between 2 and 0
    EXPECT_NEAR(getScale({16383.5F, 0, 0}), 0.35, 1e-4);            // half the value
    EXPECT_NEAR(getScale({32767, 16383.5F, 16383.5F}), 0.4, 1e-4);  // half the saturation
    EXPECT_EQ(lut->GetDelta(2, 1, 0), (DNGHSVDelta{0, 1, 0.1F * 2 + 0.2F}));
}

TEST(DngHsvLut, RefusesDataOfOtherSizes)
{
    const VykTest::LogCapture log;
    // Zero value divisions count as one: 2 * 2 * 1 entries of three floats make 12.
    EXPECT_TRUE(DNGHSV3DLut::Create(2, 2, 0, std::vector<float>(12), 0));
    EXPECT_FALSE(DNGHSV3DLut::Create(0, 2, 1, {}, 0));
    EXPECT_FALSE(DNGHSV3DLut::Create(2, 1, 1, std::vector<float>(6), 0));
    EXPECT_TRUE(
        log.Contains("Too small lut dimensions [hueDivisions x satDivisions x valDivisions] = [2 x 1 x 1]"));
    // Eleven floats hold only three whole entries, the 3 in the message, where four are needed.
    EXPECT_FALSE(DNGHSV3DLut::Create(2, 2, 1, std::vector<float>(11), 0));
    EXPECT_TRUE(log.Contains("Size of the data buffer 3 is not matching"));
    // The product of these divisions is 2 to the power of 90, beyond 64 bits, and must not wrap
    // round to a size that seems to match.
    EXPECT_FALSE(DNGHSV3DLut::Create(1 << 30, 1 << 30, 1 << 30, std::vector<float>(12), 0));

    const auto lut = DNGHSV3DLut::Create(1, 2, 1, std::vector<float>(6), 0);
    EXPECT_FALSE(lut->GetDelta(0, 0, 1));
    EXPECT_FALSE(lut->GetDelta(-1, 0, 0));
    EXPECT_THROW(Execute(*lut, {NAN, 0, 0}), std::runtime_error);
}

TEST(DngHsvLut, IsWeakenedAndMixed)
{
    const VykTest::LogCapture log;
    const auto lut = DNGHSV3DLut::Create(1, 2, 1, Repeat({40, 3, 0.5F}, 2), 0);
    const auto other = DNGHSV3DLut::Create(1, 2, 1, Repeat({0, 1, 1.5F}, 2), 0);
    // The weight belongs to the first table: hue 0.25 * 40 = 10, saturation 0.25 * 3 + 0.75 * 1 =
    // 1.5, value 0.25 * 0.5 + 0.75 * 1.5 = 1.25.
    EXPECT_EQ(DNGHSV3DLut::Interpolate(*lut, *other, 0.25)->GetDelta(0, 1, 0),
              (DNGHSVDelta{10, 1.5F, 1.25F}));
    EXPECT_EQ(*DNGHSV3DLut::Interpolate(*lut, *other, 1), *lut);
    // Tables mix only if they agree in encoding and in divisions; here first the one differs, then
    // the other.
    EXPECT_FALSE(DNGHSV3DLut::Interpolate(*lut, *DNGHSV3DLut::Create(1, 2, 1, Repeat({}, 2), 1), 0.5));
    EXPECT_FALSE(DNGHSV3DLut::Interpolate(*lut, *DNGHSV3DLut::Create(2, 2, 1, Repeat({}, 4), 0), 0.5));

    DNGHSV3DLut weakened = *lut;
    // Halfway to the identity (0, 1, 1), the delta (40, 3, 0.5) becomes (20, 2, 0.75). This
    // changes the table itself, hence the copy.
    EXPECT_TRUE(weakened.BlendWithIdentity(0.5F));
    EXPECT_EQ(weakened.GetDelta(0, 0, 0), (DNGHSVDelta{20, 2, 0.75F}));
    EXPECT_EQ(lut->GetDelta(0, 0, 0), (DNGHSVDelta{40, 3, 0.5F})) << "copies are independent";
}

}  // namespace
