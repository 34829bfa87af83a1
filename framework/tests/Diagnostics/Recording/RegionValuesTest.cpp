/*
 * Checks the conversion between regions and nested value arrays, with one array of four numbers
 * for each rectangle. Reading is strict about shape and range but accepts numbers of other types.
 * A failure gives an empty region and a logged error, and since an empty region is also valid
 * input, only the log tells the two apart.
 */
#include <Vyk/Diagnostics/Recording/RegionValues.h>
#include <Vyk/Foundation/Values/Dictionary.h>

#include "Support/LogCapture.h"

#include <climits>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

ValueArray List(std::initializer_list<Value> values)
{
    ValueArray array;
    for (const Value& value : values)
        array.Append(value);
    return array;
}

}  // namespace

TEST(RegionValues, RegionsComeBackInTheirOrder)
{
    const Region region(std::vector<Rect>{{100, 200, 30, 40}, {-1, 2, 3, 4}});
    const ValueArray array = ToValueArray(region);
    EXPECT_EQ(array, List({List({100, 200, 30, 40}), List({-1, 2, 3, 4})}));
    EXPECT_EQ(ToRegion(array), region);

    const VykTest::LogCapture log(LogLevel::Info);
    EXPECT_TRUE(ToValueArray(Region()).Empty());
    EXPECT_TRUE(ToRegion(ValueArray()).IsEmpty());
    // An empty dictionary also reads as an empty region without an error, whereas a null value is
    // reported, as the damaged cases below show.
    EXPECT_TRUE(ToRegion(Dictionary()).IsEmpty());
    EXPECT_EQ(ToRegion(ToValueArray(Region::FullImageROISize())), Region::FullImageROISize());
    EXPECT_TRUE(log.Lines().empty());
}

TEST(RegionValues, RectanglesAreAnyFourNumbers)
{
    const VykTest::LogCapture log;
    bool ok = false;
    // 2.9 loses its fraction and becomes 2, and the negative width -5 becomes 0; neither counts as
    // a failure.
    EXPECT_EQ(ValueArrayToRect(List({2.9, 4u, -5, 6}), &ok), Rect(2, 4, 0, 6));
    EXPECT_TRUE(ok);
    EXPECT_EQ(ValueArrayToRect(List({1, 2, 3, 4, 5}), &ok), Rect());
    EXPECT_FALSE(ok);
    EXPECT_EQ(ValueArrayToRect(List({1, 2, 3, "4"}), nullptr), Rect());
}

TEST(RegionValues, ADamagedRegionIsEmpty)
{
    const Value good = List({1, 2, 3, 4});
    // One bad rectangle empties the whole region, even after a good one. 0x80000000 is 2147483648,
    // one above INT_MAX. In the last case each number fits, but the lower edge, 9 + 2147483647,
    // does not.
    const std::pair<Value, std::string> cases[] = {
        {Value(), "Cannot cast the Value as a ValueArray."},
        {good, "Cannot cast the Value as a ValueArray."},
        {List({good, List({1, 2, 3})}), "The ValueArray does not contain four elements."},
        {List({good, List({1, 2, 3, 0x80000000u})}), "The ValueArray does not contain four integers."},
        {List({good, List({INT_MIN, 0, 1, 1})}), "The rectangle lies outside the range of a Region."},
        {List({good, List({0, 9, 1, INT_MAX})}), "The rectangle lies outside the range of a Region."},
    };
    for (const auto& [value, message] : cases)
    {
        const VykTest::LogCapture log;
        EXPECT_TRUE(ToRegion(value).IsEmpty()) << value;
        ASSERT_FALSE(log.Lines().empty()) << value;
        EXPECT_EQ(log.Lines().back(), "ERROR " + message);
    }
}
