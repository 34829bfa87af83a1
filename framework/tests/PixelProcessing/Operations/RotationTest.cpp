/*
 * Checks the eight orientations of a rotation, its work on parts of larger planar images, and its
 * refusals. Small images are written and read back as text, one letter for each pixel, so the
 * expected results can be read directly. The larger case turns an image part and turns it back,
 * which needs no table of expected pixels.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Geometry/Orientation.h>
#include <Vyk/PixelProcessing/Operations/Rotation.h>

#include "Support/LogCapture.h"

#include <cstring>
#include <string>

#include <gtest/gtest.h>

using namespace Vyk;
using enum OrientationType;

namespace
{

/// A gray image with one letter for each pixel, its rows divided by blanks.
PixelData FromText(const std::string& rows)
{
    // The first blank gives the width, so the text needs at least two rows, all equally long: "abc
    // def" yields width 3 and height (7 + 1) / (3 + 1) = 2.
    const int width = static_cast<int>(rows.find(' '));
    const int height = static_cast<int>(rows.size() + 1) / (width + 1);
    PixelData pixels(kSampleType8u, kSampleLayoutY, width, height, "");
    for (int y = 0; y < height; ++y)
        std::memcpy(static_cast<char*>(pixels.Buffer(0)) + y * pixels.RowStride(), &rows[y * (width + 1)],
                    width);
    return pixels;
}

std::string ToRows(const PixelData& pixels)
{
    std::string rows;
    for (int y = 0; y < pixels.Height(); ++y)
        rows += (y ? " " : "") +
                std::string(static_cast<const char*>(pixels.Buffer(0)) + y * std::size_t(pixels.RowStride()),
                            pixels.Width());
    return rows;
}

}  // namespace

TEST(Rotation, MovesPixelsAsTheOrientationTells)
{
    const std::pair<OrientationType, const char*> cases[] = {
        {Turns0, "abc def"},       {Turns0FlipH, "cba fed"},  {Turns2, "fed cba"},
        {Turns0FlipV, "def abc"},  {Turns1FlipH, "ad be cf"}, {Turns1, "da eb fc"},
        {Turns3FlipH, "fc eb da"}, {Turns3, "cf be ad"},
    };
    const PixelData input = FromText("abc def");
    for (const auto& [orientation, expected] : cases)
    {
        // Eight characters mean three rows of two, the shape after a quarter turn. Dashes occur in
        // no expected text, so a pixel left unwritten shows.
        PixelData output = FromText(std::string(expected).size() == 8 ? "-- -- --" : "--- ---");
        EXPECT_TRUE(Rotate(input, output, orientation));
        EXPECT_EQ(ToRows(output), expected);
    }
}

TEST(Rotation, TurnsEveryPlaneOfPartsOfLargerImages)
{
    PixelData whole(kSampleType16s, kSampleLayoutRGB_Planar, 150, 90, "");
    // The product is cut to 16 bits. As 7919 is odd, two samples of a plane differ if their
    // indices are less than 65536 apart, so a misplaced one shows. Seed 0 leaves just the plane
    // number.
    const auto fill = [](PixelData& pixels, int seed) {
        for (int plane = 0; plane < 3; ++plane)
            for (int i = 0; i < pixels.Height() * pixels.RowStride() / 2; ++i)
                static_cast<std::int16_t*>(pixels.Buffer(plane))[i] =
                    static_cast<std::int16_t>(i * seed + plane);
    };
    fill(whole, 7919);
    const auto original = whole.GetSubBuffer(Rect(5, 3, 133, 71));
    PixelData turned(kSampleType16s, kSampleLayoutRGB_Planar, 71, 133, "");
    PixelData back(kSampleType16s, kSampleLayoutRGB_Planar, 200, 100, "");
    fill(back, 0);
    const auto target = back.GetSubBuffer(Rect(10, 10, 133, 71));
    // A quarter turn and its opposite cancel out, so the target must equal the source. Both are
    // parts of wider images, so stepping by their width instead of their row stride would go
    // wrong.
    ASSERT_TRUE(Rotate(*original, turned, Turns1));
    ASSERT_TRUE(Rotate(turned, *target, Turns3));
    EXPECT_EQ(ToString(*target), ToString(*original));
    EXPECT_EQ(static_cast<std::int16_t*>(back.Buffer(2))[9], 2) << "beside the part";
}

TEST(Rotation, RefusesWhatItCannotTurn)
{
    const VykTest::LogCapture log;
    const auto make = [](SampleType type, SampleLayout layout, int width = 3, int height = 3) {
        return PixelData(type, layout, width, height, "");
    };
    PixelData gray = make(kSampleType8u, kSampleLayoutY);
    PixelData gray16u = make(kSampleType16u, kSampleLayoutY);
    PixelData rgb = make(kSampleType8u, kSampleLayoutRGB_Planar);
    PixelData interlaced = make(kSampleType8u, kSampleLayoutRGB_Interlaced);
    PixelData wide = make(kSampleType8u, kSampleLayoutY, 4, 3);

    // These two also differ in layout, but the interlaced one must be reported.
    EXPECT_FALSE(Rotate(rgb, interlaced, Turns1));
    EXPECT_TRUE(
        log.Contains("'!IsInterlaced(input.SampleLayout()) && !IsInterlaced(output.SampleLayout())' "
                     "precondition failed."));
    EXPECT_FALSE(Rotate(gray, rgb, Turns1));
    EXPECT_TRUE(log.Contains("'input.SampleLayout() == output.SampleLayout()' precondition failed."));
    EXPECT_FALSE(Rotate(gray, gray16u, Turns1));
    EXPECT_TRUE(log.Contains("'input.SampleType() == output.SampleType()' precondition failed."));
    // One image in both roles is refused too, yet here the unsupported sample type must be named.
    EXPECT_FALSE(Rotate(gray16u, gray16u, Turns0));
    EXPECT_TRUE(log.Contains("SwitchOnExplicitType: Unsupported pixel type (SampleType16u)"));
    // A quarter turn of 4x3 needs 3x4, and this output has only three rows.
    EXPECT_FALSE(Rotate(wide, gray, Turns1)) << "a smaller output";
    EXPECT_FALSE(Rotate(rgb, rgb, Turns2));
    EXPECT_TRUE(log.Contains("Rotation and flip can not be applied in place"));
}
