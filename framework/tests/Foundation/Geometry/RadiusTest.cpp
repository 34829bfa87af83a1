/*
 * Converts radii between pixels and fractions of the image diagonal, and units to their names and
 * back.
 */
#include <Vyk/Foundation/Geometry/Radius.h>

#include <stdexcept>

#include <gtest/gtest.h>

using namespace Vyk;
using namespace Vyk::Radius;

TEST(Radius, ConvertsByTheDiagonal)
{
    using enum RadiusUnit;
    const Size size(3000, 4000);
    // The diagonal of 3000 by 4000 is 5000, and 0.01 * 5000 = 50.
    EXPECT_FLOAT_EQ(ConvertRadius(0.01f, size, normalizedByDiagonal, pixelsAtScale0), 50);
    EXPECT_FLOAT_EQ(ConvertRadius(50, size, pixelsAtScale0, normalizedByDiagonal), 0.01f);

    const auto unknown = static_cast<RadiusUnit>(5);
    // Equal units give the value back even when the unit is unknown; a real conversion throws.
    EXPECT_EQ(ConvertRadius(7, size, unknown, unknown), 7);
    EXPECT_THROW(ConvertRadius(7, size, pixelsAtScale0, unknown), std::out_of_range);
}

TEST(Radius, UnitsHaveNames)
{
    for (const auto unit : {RadiusUnit::pixelsAtScale0, RadiusUnit::normalizedByDiagonal})
        EXPECT_EQ(StringToRadiusUnit(ToString(unit)), unit);
    EXPECT_EQ(ToString(RadiusUnit::normalizedByDiagonal), "normalizedByDiagonal");
    // The names are case-sensitive.
    EXPECT_FALSE(StringToRadiusUnit("NormalizedByDiagonal"));
    EXPECT_THROW(ToString(static_cast<RadiusUnit>(2)), std::out_of_range);
}
