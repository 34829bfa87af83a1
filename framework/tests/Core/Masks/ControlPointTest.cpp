/*
 * The tests read control points and control lines from dictionaries, build masks from them and
 * check the weights pixel by pixel. MakeControls and With assemble the dictionaries, and MakeMask
 * adds a small two-coloured estimate image before calling the factory. The geometry tests stay at
 * the level of dictionaries and plain structures, while the mask tests look at weights, luma
 * strengths and regions. Coordinates in dictionaries are fractions of the image, whereas
 * ComputeWeight takes mask pixels, so an expected value depends on both the mask size and the
 * estimate size.
 */
#include <Vyk/Core/Masks/ControlPointMask.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Core/Masks/MaskInput.h"
#include "Support/LogCapture.h"

#include <cmath>

#include <gtest/gtest.h>

using namespace Vyk;
using VykTest::Rgb;

namespace
{

Value MakePoint(double x, double y) { return ValueArray().Append(x).Append(y); }

Dictionary MakeControls(const char* key, const std::vector<Dictionary>& entries)
{
    // An empty list of entries still yields the key with an empty array, which is how a test gets
    // a dictionary that holds no controls.
    ValueArray controls;
    for (const Dictionary& entry : entries)
        controls.Append(entry);
    return {{"Type", "ControlPoint"}, {key, controls}};
}

// The dictionary is taken by value, so the shared constants kPoint and kLine stay unchanged and
// calls can be nested to set several keys.
Dictionary With(Dictionary dictionary, const char* key, const Value& value)
{
    dictionary.SetValueForKey(key, value);
    return dictionary;
}

const Dictionary kPoint{{"Center", MakePoint(0.5, 0.5)}, {"Radius", 4}};
// In the 200 pixel wide mask of MakeMask this line runs from x = 50 to x = 150 at mid-height.
const Dictionary kLine{{"FullCorrectionPoint", MakePoint(0.75, 0.5)},
                       {"NoCorrectionPoint", MakePoint(0.25, 0.5)}};

/// The left half is gray, the right half red.
std::shared_ptr<MaskInterface> MakeMask(const Dictionary& dictionary, unsigned int scale = 0)
{
    // Built on the first call and shared by later ones, whatever their scale. The estimate has
    // half the width of the mask, so mask column 112 looks up estimate column 56, which is red,
    // and column 90 looks up column 45, which is gray.
    static const auto image = VykTest::MakeEstimate(100, 100, [](int x, int) {
        return x < 50 ? Rgb{0.5f, 0.5f, 0.5f} : Rgb{0.5f, 0, 0};
    });
    return MaskControlPointFactory().Create(VykTest::WithEstimate(dictionary, image, scale), {200, 200}, 0);
}

}  // namespace

TEST(ControlPointGeometry, ConvertsSliders)
{
    // The upper half fits a straight line of 0.14 per step: 51 gives 1 + 0.14 and 100 gives 1 + 50
    // * 0.14 = 8.
    for (const auto& [slider, value] : {std::pair(0, 0.0f), {50, 1.0f}, {51, 1.14f}, {100, 8.0f}})
        EXPECT_FLOAT_EQ(GetValueFromSelectivitySlider(slider), value);
    // A higher intensity gives a lower factor. Intensity 100 lands exactly on 1, the lowest factor
    // accepted, which is why NamesTheFault sees 101 refused.
    EXPECT_EQ(GetFeatheringFactorFromIntensityValue(100), 1);
    EXPECT_EQ(GetFeatheringFactorFromIntensityValue(10), 11);
    // Each whole slider position has to survive the trip to a float and back, so the inverse
    // functions must round rather than truncate a value that falls just short.
    for (int slider = 0; slider <= 100; ++slider)
    {
        EXPECT_EQ(SetSelectivitySliderFromValue(GetValueFromSelectivitySlider(slider)), slider);
        EXPECT_EQ(ConvertFeatheringFactorToFeatheringIntensity(GetFeatheringFactorFromIntensityValue(slider)),
                  slider);
    }
}

TEST(ControlPointGeometry, IsWrittenAsItWasRead)
{
    Dictionary point = With(kPoint, "RadiusOfSecondAxis", 8);
    point.SetValueForKey("RadiusUnit", "normalizedByDiagonal");
    // The point goes into the negative list, so the checks below also show that its sign is kept:
    // nothing may come back under the positive key.
    const Dictionary dictionary =
        With(MakeControls("NegativeControlPoints", {point}), "BackgroundOpacity", 0.5);
    std::vector<ControlPointBase> points;
    std::vector<ControlLineBase> lines;
    float background = 0;
    ASSERT_TRUE(ExtractControlGeometriesFromDictionnary(dictionary, points, lines, background));
    Dictionary written;
    FormatControlGeometriesToDictionnary(points, lines, background, written);
    EXPECT_EQ(written["BackgroundOpacity"], Value(0.5));
    EXPECT_EQ(written["PositiveControlPoints"].AsValueArray().Count(), 0);
    const Dictionary& entry = written["NegativeControlPoints"].AsValueArray()[0].AsDictionary();
    for (const char* key : {"Center", "Radius", "RadiusUnit", "RadiusOfSecondAxis"})
        EXPECT_EQ(entry[key], point[key]) << key;
    // The source point sets none of these three keys, so the values written here are the defaults
    // filled in while reading.
    EXPECT_EQ(entry["Opacity"], Value(0));
    EXPECT_EQ(entry["FeatheringIntensity"], Value(100));
    EXPECT_EQ(entry["LuminanceSelectivity"], Value(50));
}

TEST(ControlPointGeometry, NamesTheFault)
{
    // A sound point comes before the faulty one, so the reader has already accepted an entry when
    // it meets the fault.
    const auto point = [](const char* key, const Value& value) {
        return MakeControls("PositiveControlPoints", {kPoint, With(kPoint, key, value)});
    };
    const auto line = [](const char* key, const Value& value) {
        return MakeControls("NegativeControlLines", {With(kLine, key, value)});
    };
    // The first entry spells out std::pair so that the type of the list can be deduced. The value
    // 1e300 is finite as a double but beyond the range of a float, about 3.4e38, and is therefore
    // reported as not finite. Center excludes 1 itself, since the range is half open.
    for (const auto& [dictionary, message] :
         {std::pair(point("Center", 3), "Unable to extract 'Center' key."),
          {point("Center", MakePoint(1, 0.5)),
           "Invalid ControlPoint 'Center' which must be in the range [0., 1.[."},
          {point("Radius", "x"), "Unable to extract 'Radius' key."},
          {point("Radius", -1), "Invalid ControlPoint Radius which must be positive."},
          {point("Radius", 1e300), "Invalid 'Radius' which must be finite."},
          {point("RadiusOfSecondAxis", -1e300), "Invalid 'RadiusOfSecondAxis' which must be finite."},
          {point("AngleOfSecondAxis", 1e300), "Invalid 'AngleOfSecondAxis' which must be finite."},
          {point("Opacity", NAN), "Invalid 'Opacity' which must be finite."},
          {point("Opacity", INFINITY), "Invalid 'Opacity' which must be finite."},
          {line("Opacity", NAN), "Invalid 'Opacity' which must be finite."},
          {line("Opacity", INFINITY), "Invalid 'Opacity' which must be finite."},
          {line("NoCorrectionPoint", MakePoint(0, 1e300)),
           "Invalid 'NoCorrectionPoint' which must be finite."},
          {With(MakeControls("PositiveControlPoints", {}), "BackgroundOpacity", NAN),
           "Invalid 'BackgroundOpacity' which must be finite."},
          {point("RadiusUnit", "inches"), "Invalid ControlPoint RadiusUnit [inches]."},
          {point("FeatheringIntensity", 101), "featheringFactor >= 1.f ; condition failed."},
          {line("FullCorrectionPoint", MakePoint(0.25, 0.5)),
           "Invalid ControlPoint FullCorrectionPoint and NoCorrectionPoint must be distinct."},
          {line("ReferenceColorPoint", MakePoint(0.25, 1)),
           "Invalid ControlLine : ReferenceColorPoint must be in the range [0., 1.[."}})
    {
        VykTest::LogCapture log;
        std::vector<ControlPointBase> points;
        std::vector<ControlLineBase> lines;
        float background = 0;
        EXPECT_FALSE(ExtractControlGeometriesFromDictionnary(dictionary, points, lines, background));
        EXPECT_TRUE(log.Contains(
            std::string("Exception caught while calling ExtractControlPointsFromDictionnary : ") + message))
            << message;
        // The sound first point may remain in the output after a failure, but the faulty one must
        // not be added. A caller can't take a false result to mean that the vectors are empty.
        EXPECT_LE(points.size(), 1);
    }
}

TEST(ControlPoint, SelectsItsColorNearby)
{
    const auto mask = MakeMask(MakeControls("PositiveControlPoints", {With(kPoint, "Radius", 10)}));
    ASSERT_NE(mask, nullptr);
    const float atCenter = mask->ComputeWeight({101, 101});
    // The weight comes very close to 1 at the centre without reaching it, hence two bounds instead
    // of an equality.
    EXPECT_GT(atCenter, 0.999f);
    EXPECT_LT(atCenter, 1);
    EXPECT_GT(mask->ComputeWeight({112, 101}), 0.8f);
    // As far away on the other side, but gray.
    EXPECT_LT(mask->ComputeWeight({90, 101}), 0.1f);
    // The reference colour is the red (0.5, 0, 0) under the centre. Its mean is 1/6, and 32767 / 6
    // = 5461.17 is stored as 5461.
    EXPECT_FLOAT_EQ(mask->GetReferenceLuminance(), 5461 / 32767.0f);
}

TEST(ControlPoint, ActsInItsRegionOnly)
{
    const Dictionary small = MakeControls("PositiveControlPoints", {With(kPoint, "Radius", 4)});
    const auto mask = MakeMask(small, 2);  // a radius of 1 in the reduced image
    ASSERT_NE(mask, nullptr);
    // The region spans 84 to 115 in both directions, 16 pixels to either side of the centre at
    // 100.
    EXPECT_EQ(mask->GetValidRegion(), Region(84, 84, 32, 32));
    EXPECT_EQ(mask->ComputeWeight({20, 20}), 0);
    EXPECT_EQ(mask->ComputeLumaXStrength({20, 20}), 0);
    // This rectangle ends at column 83, directly beside the region, so an off-by-one in the test
    // for intersection would show here.
    EXPECT_FALSE(mask->TestIntersection({0, 0, 84, 200}));

    // A background opacity gives weight to pixels far from any control, so the valid region has to
    // grow to the whole image.
    const auto withBackground = MakeMask(With(small, "BackgroundOpacity", 0.3));
    EXPECT_EQ(withBackground->ComputeWeight({20, 20}), 0.3f);
    EXPECT_EQ(withBackground->GetValidRegion(), Region(0, 0, 200, 200));

    // The line starts at x = -1, left of the image. Unlike the Center of a point, the end of a
    // line may lie outside the range from 0 to 1.
    const auto everywhere =
        MakeMask(With(small, "PositiveControlLines",
                      ValueArray().Append(With(kLine, "NoCorrectionPoint", MakePoint(-1, 0.5)))));
    EXPECT_EQ(everywhere->GetValidRegion(), Region(0, 0, 200, 200));
}

TEST(ControlPoint, RisesAlongALine)
{
    const auto mask = MakeMask(MakeControls("PositiveControlLines", {kLine}));
    ASSERT_NE(mask, nullptr);
    // Column 49 is one pixel before the start of the line at 50, and column 151 is one past its
    // end at 150.
    EXPECT_EQ(mask->ComputeWeight({49, 100}), 0);
    EXPECT_GT(mask->ComputeLumaXStrength({151, 100}), mask->ComputeLumaXStrength({120, 100}));
    EXPECT_NEAR(mask->ComputeWeight({151, 100}), 0.975, 0.001);
}

TEST(ControlPoint, WeighsTilesLikeTheWholeImage)
{
    // The tile covers columns 60 to 89 and rows 50 to 89. It must contain the pixels that give the
    // reference colours: (70, 60) for the point and (75, 50), on the top row of the tile, for the
    // end of the line.
    const Rect tile(60, 50, 30, 40);
    const auto getColor = [](int x, int y) { return Rgb{0.005f * x, 0.004f * y, 0.3f}; };
    const auto whole = VykTest::MakeEstimate(100, 100, getColor);
    const auto part = VykTest::MakeEstimate(100, 100, getColor, &tile);
    const Dictionary point = With(With(kPoint, "Center", MakePoint(0.7, 0.6)), "Radius", 9);
    for (const Dictionary& controls :
         {MakeControls("PositiveControlPoints", {point}), MakeControls("PositiveControlLines", {kLine})})
    {
        // Mask and estimate are both 100 by 100 here, so a mask pixel and an estimate pixel share
        // the same coordinates.
        const auto create = [&](const auto& estimate) {
            return MaskControlPointFactory().Create(VykTest::WithEstimate(controls, estimate), {100, 100}, 0);
        };
        const auto expected = create(whole), mask = create(part);
        // This guards the loop below, which would also pass if both masks weighed nothing
        // everywhere.
        EXPECT_GT(mask->ComputeWeight({72, 62}), 0.5f);
        EXPECT_TRUE(mask->TestIntersection(tile));
        // The comparison is exact, without tolerance: a difference between tile and whole image
        // would show as a seam where tiles meet. GetBottom and GetRight are inclusive.
        for (int y = tile.GetTop(); y <= tile.GetBottom(); ++y)
            for (int x = tile.GetLeft(); x <= tile.GetRight(); ++x)
                ASSERT_EQ(mask->ComputeWeight({x, y}), expected->ComputeWeight({x, y})) << x << ' ' << y;
    }
}

TEST(ControlPoint, StaysANumberForFlatEllipses)
{
    // An ellipse with a zero axis invites a division by zero, and row 100 passes through its
    // centre, where 0 / 0 would give NaN.
    const Dictionary flat = With(With(kPoint, "RadiusOfSecondAxis", 0), "Radius", 10);
    const auto mask = MakeMask(MakeControls("PositiveControlPoints", {flat}));
    ASSERT_NE(mask, nullptr);
    for (int x = 90; x < 110; ++x)
        EXPECT_TRUE(std::isfinite(mask->ComputeWeight({x, 100}))) << x;
}

TEST(ControlPoint, ActsAtHugeAngles)
{
    const Dictionary ellipse = With(With(kPoint, "RadiusOfSecondAxis", 20), "Radius", 10);
    // The angle lies just below the largest float, so it passes the check for finite values that
    // refuses 1e300, and must still give a usable rotation.
    const auto mask =
        MakeMask(MakeControls("PositiveControlPoints", {With(ellipse, "AngleOfSecondAxis", 3.4e38)}));
    ASSERT_NE(mask, nullptr);
    EXPECT_GT(mask->ComputeWeight({105, 100}), 0.5f);
}

TEST(ControlPoint, ReachesTheLastRowAndColumn)
{
    // The size of the estimate does not divide that of the mask.
    const Size size(6024, 4020);
    const auto image = VykTest::MakeEstimate(753, 503, [](int, int) { return Rgb{0.5f, 0.5f, 0.5f}; });
    // Moving the start by 0.01 changes how the line falls on the estimate pixels, and the radius
    // of the point grows along with it from 7 to about 40.
    for (double start = 0.05; start < 0.9; start += 0.01)
    {
        const Dictionary down{{"NoCorrectionPoint", MakePoint(0.5, start)},
                              {"FullCorrectionPoint", MakePoint(0.5, start + 0.05)}};
        const Dictionary point{{"Center", MakePoint(0.99, 0.99)}, {"Radius", 5 + 40 * start}};
        for (const Dictionary& controls :
             {MakeControls("PositiveControlLines", {down}), MakeControls("PositiveControlPoints", {point})})
        {
            const auto mask =
                MaskControlPointFactory().Create(VykTest::WithEstimate(controls, image), size, 0);
            ASSERT_NE(mask, nullptr);
            const float inside = mask->ComputeWeight({6021, 4017});
            // Without this lower bound, two zero weights would satisfy the comparison with the
            // corner pixel (6023, 4019) that follows.
            ASSERT_GT(inside, 0.1f);
            ASSERT_NEAR(mask->ComputeWeight({6023, 4019}), inside, 0.05) << start;
        }
    }
}
