/*
 * Checks that rectangles, points and matrices are written to JSON in a fixed form, that values are
 * converted on reading, and that malformed input throws.
 */
#include <Vyk/Foundation/Geometry/GeometryJson.h>

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace Vyk;
using nlohmann::json;

TEST(GeometryJson, WritesAndReadsValues)
{
    const json written = Rect(1, 2, 3, 4);
    // nlohmann::json sorts object keys, which puts height before width.
    EXPECT_EQ(written.dump(), R"({"origin":{"x":1,"y":2},"size":{"height":4,"width":3}})");
    EXPECT_EQ(written.get<Rect>(), Rect(1, 2, 3, 4));
    EXPECT_EQ(json(Matrix33<float>()).dump(), "[1.0,0.0,0.0,0.0,1.0,0.0,0.0,0.0,1.0]");

    // A negative width becomes 0, whereas the negative origin is kept.
    EXPECT_EQ(json::parse(R"({"origin": {"x": -5, "y": 7}, "size": {"width": -3, "height": 2}})").get<Rect>(),
              Rect(-5, 7, 0, 2));
    EXPECT_EQ(json::parse(R"({"x": 1.9, "y": true})").get<Point2D_T<int>>(), Point2D_T<int>(1, 1));
}

TEST(GeometryJson, ReadingThrowsAndLeavesTheRect)
{
    // Some of the inputs hold readable parts, so reading must be complete before the rect is
    // touched.
    Rect rect(1, 2, 3, 4);
    EXPECT_THROW(json::parse(R"({"origin": {"x": 1}, "size": {"width": 3, "height": 2}})").get_to(rect),
                 json::out_of_range);
    EXPECT_THROW(json::parse(R"({"origin": [1, 2], "size": {"width": 3, "height": 2}})").get_to(rect),
                 json::type_error);
    EXPECT_THROW(
        json::parse(R"({"origin": {"x": 1, "y": 2}, "size": {"width": "3", "height": 2}})").get_to(rect),
        json::type_error);
    EXPECT_EQ(rect, Rect(1, 2, 3, 4));
}
