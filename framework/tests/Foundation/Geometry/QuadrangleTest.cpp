/*
 * Turns a rectangle into its four corners, scales them to an image size and passes them through a
 * dictionary. Failed reads are judged by their log lines and by what they leave in the target.
 */
#include <Vyk/Foundation/Geometry/Quadrangle.h>
#include <Vyk/Foundation/Values/Dictionary.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

TEST(Quadrangle, HoldsTheCornersOfARect)
{
    const Quadrangle quadrangle(Rect(2, 3, 4, 5));
    // The corners are the outermost pixels, so the right one is 2 + 4 - 1 = 5 and the bottom one 3
    // + 5 - 1 = 7.
    EXPECT_EQ(quadrangle, Quadrangle(2, 3, 2, 7, 5, 3, 5, 7));
    EXPECT_EQ(quadrangle.GetBoundingRect(), Rect(2, 3, 4, 5));

    const NormalizedQuadrangle normalized(quadrangle, Size(10, 10));
    EXPECT_EQ(normalized, NormalizedQuadrangle(0.2f, 0.3f, 0.2f, 0.7f, 0.5f, 0.3f, 0.5f, 0.7f));
    EXPECT_EQ(NormalizedQuadrangle(quadrangle, Size(1, 10)), NormalizedQuadrangle());

    float minX, minY, maxX, maxY;
    normalized.GetBoundingBox(minX, minY, maxX, maxY);
    EXPECT_EQ(std::tuple(minX, minY, maxX, maxY), std::tuple(0.2f, 0.3f, 0.5f, 0.7f));
}

TEST(Quadrangle, ConvertsToADictionaryAndBack)
{
    const NormalizedQuadrangle quadrangle(0.1f, 0.2f, 0.3f, 0.4f, 0.5f, 0.6f, 0.7f, 0.8f);
    Dictionary dictionary = quadrangle.ToDictionary();
    NormalizedQuadrangle back;
    EXPECT_TRUE(back.FromDictionary(dictionary));
    EXPECT_EQ(back, quadrangle);

    const VykTest::LogCapture log;
    // P3 now lacks its y, but its x is stored before the read fails, so a failed read can leave
    // the target partly changed.
    dictionary.SetValueForKey("P3", Dictionary{{"x", 0.9}});
    EXPECT_FALSE(back.FromDictionary(dictionary));
    EXPECT_EQ(back.P3().x, 0.9f);
    // Only P2 is reported, although P3 is still incomplete.
    dictionary.RemoveValueForKey("P2");
    EXPECT_FALSE(back.FromDictionary(dictionary));
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{
                  "ERROR Vyk::NormalizedQuadrangle::FromDictionary: missing or invalid y coordinate for the "
                  "point 2",
                  "ERROR Vyk::NormalizedQuadrangle::FromDictionary: missing or invalid value for key P2"}));
}
