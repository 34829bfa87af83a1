/*
 * Runs three predicates over a table of raw style numbers, most of them at the edges of a group,
 * so a shifted range limit fails here.
 */
#include <Vyk/Metadata/MakerNotes/ColorRendering.h>

#include <gtest/gtest.h>

TEST(ColorRendering, TellsStylesByTheirNumbers)
{
    // The answers are independent: 1869 is monochromatic without being black and white, and 4102
    // is all three at once. 3999 and 4103 belong to no group.
    const struct
    {
        int type;
        bool isBlackAndWhite, isMonochromatic, isVykLook;
    } cases[] = {
        {0, false, false, false},  {5, true, true, false},      {1749, false, false, false},
        {1750, true, true, false}, {1790, true, true, false},   {1791, false, false, false},
        {1868, true, true, false}, {1869, false, true, false},  {1870, true, true, false},
        {1892, true, true, false}, {3999, false, false, false}, {4000, false, false, true},
        {4102, true, true, true},  {4103, false, false, false},
    };
    for (const auto& c : cases)
    {
        const auto type = static_cast<ColorRenderingType>(c.type);
        EXPECT_EQ(IsBlackAndWhite(type), c.isBlackAndWhite) << c.type;
        EXPECT_EQ(IsMonochromatic(type), c.isMonochromatic) << c.type;
        EXPECT_EQ(IsVykLook(type), c.isVykLook) << c.type;
    }
}
