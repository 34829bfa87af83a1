/*
 * Checks the conversion between points and two-element value arrays, where numbers and booleans
 * serve as coordinates but strings and infinities do not, and each refusal logs its reason.
 */
#include <Vyk/Foundation/Values/PointValue.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Support/LogCapture.h"

#include <limits>

#include <gmock/gmock.h>

using namespace Vyk;

TEST(PointValue, ReadsWhatItWrites)
{
    const Value value = WritePointToValue(Point2D_T<float>{1.5f, -2.25f});
    // Both numbers are exact in binary, so float and double write equal values.
    EXPECT_EQ(value, WritePointToValue(Point2D_T<double>{1.5, -2.25}));
    Point2D_T<float> point;
    ASSERT_TRUE(ReadPointFromValue(value, point));
    EXPECT_EQ(point, (Point2D_T<float>{1.5f, -2.25f}));
    ASSERT_TRUE(ReadPointFromValue(ValueArray().Append(true).Append(3), point));
    EXPECT_EQ(point, (Point2D_T<float>{1, 3}));
}

TEST(PointValue, RefusesOtherValues)
{
    const double infinity = std::numeric_limits<double>::infinity();
    const std::pair<Value, const char*> cases[] = {
        {Value(), "0 coordinates given for the point instead of 2"},
        {ValueArray().Append(1), "1 coordinates given for the point instead of 2"},
        {ValueArray().Append("1").Append(1), "could not fetch x-coordinate"},
        {ValueArray().Append(1).Append(infinity), "could not fetch y-coordinate"},
    };
    for (const auto& [value, message] : cases)
    {
        const VykTest::LogCapture log;
        Point2D_T<float> point{5, 6};
        EXPECT_FALSE(ReadPointFromValue(value, point));
        // A refusal leaves the point as it was. In the last case x is readable and only y fails,
        // so x must not be stored before both are known.
        EXPECT_EQ(point, (Point2D_T<float>{5, 6}));
        EXPECT_EQ(log.Lines().back(), std::string("ERROR Vyk::ReadPointFromValue: ") + message);
    }
}
