/*
 * Checks the guided filter that works on several scales, in its full, partial and approximate
 * form. The full filter is compared with a pyramid built from OpenCV calls, and with the plain
 * guided filter for a single scale. The other tests mostly compare tiles with the whole image: a
 * filter first tells which input pixels it needs for a region, gets a tile with just those, and
 * must give the same result to within one level. The region lists passed to Apply hold one
 * rectangle per scale and come from the filter itself. Wrong lists, images or parameters must be
 * refused.
 */
#include <Vyk/PixelProcessing/Guided/GaussianLaplacianPyramid.h>
#include <Vyk/PixelProcessing/Guided/GuidedFilter.h>
#include <Vyk/PixelProcessing/Guided/MGFFilter.h>

#include "PixelProcessing/Guided/GrayImages.h"
#include "Support/LogCapture.h"

#include <gmock/gmock.h>
#include <opencv2/imgproc.hpp>
#include <opencv2/ximgproc/edge_filter.hpp>

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;
using Parameters = MGFFilterBase::Parameters;

namespace
{

constexpr Size kSize(160, 120);
constexpr Rect kAll = Rect::FromSize(kSize);
const Parameters kParameters(0.1f, 3, 2);

/// Gives the filter no more pixels than it asks for.
template <class Filter, class... Means>
bool ApplyToTile(const Filter& filter, const VYKImage& input, const VYKImage& guide, const Rect& roi,
                 VYKImage& output, const Means&... means)
{
    // Both tiles have memory for this rectangle only, so a filter that asks for too little cannot
    // silently use pixels beyond it. The means are passed on for the approximate filter and are
    // left out for the others.
    const Rect read = filter.ComputeInputROI(roi);
    return filter.Apply(TileOf(input, read), TileOf(guide, read), means..., filter.ComputeInputROIs(roi),
                        filter.ComputeOutROIs(roi), output);
}

/// For sides that stay even.
cv::Mat FilterWithOpenCV(const cv::Mat& input, const cv::Mat& guide, int nScales)
{
    const auto resized = [](const cv::Mat& image, double factor) {
        cv::Mat result;
        // With a factor of 0.5, linear interpolation averages blocks of 2 by 2 pixels. That holds
        // only for even sides, and 160 by 120 stays even down to the third scale of 40 by 30.
        cv::resize(image, result, {}, factor, factor);
        return result;
    };
    cv::Mat rebuilt = input.clone(), result;
    if (nScales > 1)
    {
        const cv::Mat coarse = resized(input, 0.5);
        // Adds the enlarged change that filtering made to the coarse image. This equals a
        // Laplacian pyramid, where the detail, input minus enlarged coarse image, is added to the
        // enlarged filtered one, because enlarging is linear.
        rebuilt += resized(FilterWithOpenCV(coarse, resized(guide, 0.5), nScales - 1) - coarse, 2);
    }
    // The radius is the same at each scale, so it covers twice as many original pixels with each
    // halving.
    cv::ximgproc::guidedFilter(guide, rebuilt, result, kParameters.radius, std::pow(kParameters.epsilon, 2));
    return result;
}

TEST(MGFFilter, AgreesWithAPyramidMadeOfOpenCV)
{
    const VYKImage input = Scene(kSampleType32f, kSize), other = Scene(kSampleType32f, kSize, 2);
    const MGFFilter filter(kParameters, kSize);
    for (const VYKImage* guide : {&input, &other})
    {
        VYKImage output = Blank(kSampleType32f, kSize);
        ASSERT_TRUE(
            filter.Apply(input, *guide, filter.ComputeInputROIs(kAll), filter.ComputeOutROIs(kAll), output));
        EXPECT_LE(cv::norm(MatOf(output), FilterWithOpenCV(MatOf(input), MatOf(*guide), 3), cv::NORM_INF),
                  2e-4);
    }
}

TEST(MGFFilter, OneScaleIsTheGuidedFilterOrNothing)
{
    const VYKImage input = Scene(kSampleType16s, kSize), guide = Scene(kSampleType16s, kSize, 2);
    VYKImage output = Blank(kSampleType16s, kSize), expected = Blank(kSampleType16s, kSize);
    ASSERT_TRUE(GuidedFilter(input, guide, expected, kAll, 2, 0.1f, nullptr));
    ASSERT_TRUE(ApplyToTile(MGFFilter({0.1f, 1, 2}, kSize), input, guide, kAll, output));
    EXPECT_EQ(LargestDifference(output, expected), 0);
    // The partial filter leaves out the last guided filter at full size. With one scale there is
    // nothing else to do, and the input comes back unchanged.
    ASSERT_TRUE(ApplyToTile(PartialMGFFilter({0.1f, 1, 2}, kSize), input, guide, kAll, output));
    EXPECT_EQ(LargestDifference(output, input), 0);
}

TEST(MGFFilter, MayOverwriteItsInputOrItsGuide)
{
    const struct
    {
        Rect roi;
        float epsilon;
        int shift = 0;  ///< the result comes to lie over pixels so many rows further down
    } cases[] = {{kAll, 0.1f}, {kAll, 0.001f}, {{30, 20, 70, 60}, 0.1f}, {{30, 20, 70, 60}, 0.1f, 9}};
    for (const auto& [roi, epsilon, shift] : cases)
        for (const bool isSelfGuided : {true, false})
            for (const bool overwritesGuide : {true, false})
            {
                SCOPED_TRACE(testing::Message()
                             << roi << epsilon << shift << isSelfGuided << overwritesGuide);
                VYKImage input = Scene(kSampleType16s, kSize), other = Scene(kSampleType16s, kSize, 2);
                VYKImage& guide = isSelfGuided ? input : other;
                const MGFFilter filter({epsilon, 3, 2}, kSize);
                const auto apply = [&](VYKImage output) {
                    EXPECT_TRUE(filter.Apply(input, guide, filter.ComputeInputROIs(roi),
                                             filter.ComputeOutROIs(roi), output));
                    return output;
                };
                // Computed into separate memory, and before the call that overwrites the input or
                // the guide.
                const VYKImage expected = apply(Blank(kSampleType16s, kSize, roi));
                // A view with roi as its rectangle that uses the memory of the image to be
                // overwritten.
                VYKImage output = *(overwritesGuide ? guide : input).GetVirtualFullResView(roi);
                output.SetChannelBufferAddress(static_cast<std::byte*>(output.GetChannelBufferAddress(0)) +
                                                   shift * output.GetRowByteSize(),
                                               0);
                EXPECT_EQ(LargestDifference(apply(output), expected), 0);
            }
}

TEST(MGFFilter, TilesOfAllThreeFiltersEqualTheWholeImage)
{
    // A fixed seed, so that each run tests the same 60 rounds. The upper bounds are exclusive:
    // sides run from 1 to 199, scales from 2 to 6 and radii from 1 to 3.
    cv::RNG random(5);
    for (int round = 0; round < 60; ++round)
    {
        const Size size(random.uniform(1, 200), random.uniform(1, 200));
        const Rect all = Rect::FromSize(size);
        const auto point = [&] {
            return Point2D_T<int>{random.uniform(0, size.GetWidth()), random.uniform(0, size.GetHeight())};
        };
        const Rect roi = Rect::FromPoints(point(), point());
        const Parameters parameters(0.1f, random.uniform(2, 7), random.uniform(1, 4));
        const auto [epsilon, nScales, radius] = parameters;
        SCOPED_TRACE(testing::Message() << size << roi << nScales << " scales, radius " << radius);
        const VYKImage input = Scene(kSampleType16s, size), guide = Scene(kSampleType16s, size, 2);
        const MGFFilter filter(parameters, size);
        VYKImage whole = Blank(kSampleType16s, size), tile = Blank(kSampleType16s, size, roi);
        ASSERT_TRUE(ApplyToTile(filter, input, guide, all, whole));

        ASSERT_TRUE(ApplyToTile(filter, input, guide, roi, tile));
        EXPECT_LE(LargestDifference(tile, whole, roi), 1);

        // The guided filter that completes the partial result reads 2 * radius pixels around roi,
        // so the partial output has to include them, except where the image ends.
        VYKImage partial = Blank(kSampleType16s, size, roi.GetInflatedRect(2 * radius).GetIntersection(all));
        // Made anew for each filter, or the pixels of the previous one could pass for a result.
        tile = Blank(kSampleType16s, size, roi);
        ASSERT_TRUE(ApplyToTile(PartialMGFFilter(parameters, size), input, guide, roi, partial));
        ASSERT_TRUE(GuidedFilter(partial, guide, tile, roi, radius, epsilon, nullptr));
        EXPECT_LE(LargestDifference(tile, whole, roi), 1);

        const std::vector<Size>& sizes = filter.GetMultiScaleData().GetSizes();
        // Gives the smallest level of the Gaussian pyramid. GaussianOnly asks for no detail
        // images, hence the check that there are none.
        const auto coarsest = [&](const VYKImage& image) {
            std::vector<std::unique_ptr<VYKImage>> levels;
            std::vector<std::unique_ptr<VYKImageLocal>> details;
            EXPECT_TRUE(ComputeGaussianLaplacianPyramid(
                image, sizes, LaplacianPyramid::GaussianOnly, filter.ComputeInputROIs(all),
                filter.ComputeOutROIs(all), parameters, levels, details));
            EXPECT_TRUE(details.empty());
            return *levels.back();
        };
        VYKImage a = Blank(kSampleType32f, sizes.back()), b = Blank(kSampleType32f, sizes.back());
        tile = Blank(kSampleType16s, size, roi);
        // Computes the means at the coarsest size from the whole image. The approximate filter
        // takes them instead of working them out from its tile, and should still match the full
        // filter.
        ASSERT_TRUE(GuidedFilterExecuteOnlyMeans(coarsest(input), coarsest(guide), a.GetValidRect(), radius,
                                                 epsilon, a, b, nullptr));
        ASSERT_TRUE(
            ApplyToTile(ApproxMGFFilter(parameters, size, sizes.back()), input, guide, roi, tile, a, b));
        EXPECT_LE(LargestDifference(tile, whole, roi), 1);
    }
}

TEST(MGFFilter, AsksForEnoughPixelsWhateverTheLowestSize)
{
    const VYKImage input = Scene(kSampleType16s, kSize);
    // The sizes halve unevenly in width and height, and the last one is even taller than the
    // image.
    for (const Size lowest : {Size(7, 5), Size(54, 4), Size(90, 11), Size(8, 59), Size(150, 200)})
    {
        const ApproxMGFFilter filter(kParameters, kSize, lowest);
        // The means need not belong to the input here, since the tile and the whole image get the
        // same ones.
        const VYKImage a = Scene(kSampleType32f, lowest), b = Blank(kSampleType32f, lowest);
        VYKImage whole = Blank(kSampleType16s, kSize);
        ASSERT_TRUE(ApplyToTile(filter, input, input, kAll, whole, a, b)) << lowest;
        // Regions at 0, 55 and 110: the first and the last touch edges of the image, as 110 + 10
        // is its height, and the middle one has neighbours on all sides.
        for (int corner = 0; corner <= 110; corner += 55)
        {
            const Rect roi(corner, corner, 10, 10);
            VYKImage tile = Blank(kSampleType16s, kSize, roi);
            ASSERT_TRUE(ApplyToTile(filter, input, input, roi, tile, a, b)) << lowest << roi;
            EXPECT_LE(LargestDifference(tile, whole, roi), 1) << lowest << roi;
        }
    }
}

TEST(MGFFilter, KnowsItsScales)
{
    // Sides are halved and rounded up, 5 to 3 to 2 to 1, and stay at 1 from there on.
    EXPECT_THAT(MGFFilter({1, 5, 1}, {5, 4}).GetMultiScaleData().GetSizes(),
                ElementsAre(Size(5, 4), Size(3, 2), Size(2, 1), Size(1, 1), Size(1, 1)));
    EXPECT_EQ(ApproxMGFFilter(kParameters, kSize, {16, 12}).GetMultiScaleData().GetSizes().back(),
              Size(16, 12));
    // With radius 2 the region grows by 4 on each side. Columns -3 to 9 are cut off at 0, which
    // leaves 10, and rows 5 to 17 are 13.
    EXPECT_EQ(MGFFilter({1, 1, 2}, kSize).ComputeInputROI({1, 9, 5, 5}), Rect(0, 5, 10, 13));
    // Given means at full size, nothing is left to average, so the region needs no margin.
    EXPECT_EQ(ApproxMGFFilter({1, 1, 2}, kSize, kSize).ComputeInputROI({1, 9, 5, 5}), Rect(1, 9, 5, 5));
    // The shorter side goes from 12 to 6 to 3. Two of these are at least 6, and three are at least
    // 3.
    EXPECT_EQ(MGFFilterBase::ComputeNbScaleMax({20, 12}, 3, 6), 2);
    EXPECT_EQ(MGFFilterBase::ComputeNbScaleMax({20, 12}, 1, 3), 3);
    EXPECT_EQ(MGFFilterBase::ComputeNbScaleMax({20, 12}, 7, 6), 0);
    EXPECT_EQ(MGFFilterBase::ComputeNbScaleMax({20, 12}, 3, -1), 0);
    // Parameters are compared exactly, without a tolerance for small differences.
    EXPECT_NE(kParameters, Parameters(0.1f + 1e-7f, 3, 2));
}

TEST(MGFFilter, RefusesWhatDoesNotFitAndLeavesTheOutput)
{
    LogCapture log;
    const VYKImage input = Scene(kSampleType16s, kSize);
    const MGFFilter filter(kParameters, kSize);
    const Rect roi(70, 50, 10, 10);
    const std::vector<Rect> in = filter.ComputeInputROIs(roi), out = filter.ComputeOutROIs(roi);
    VYKImage output = Blank(kSampleType16s, kSize);
    const auto expectRefusal = [&](bool result, const char* message) {
        EXPECT_TRUE(!result && log.Contains(message)) << message;
        log.Clear();
    };
    const auto applyWith = [&](const Parameters& parameters) {
        const MGFFilter odd(parameters, kSize);
        // The regions cover the whole image, as the output does, so the parameters are the only
        // reason to refuse.
        return odd.Apply(input, input, odd.ComputeInputROIs(kAll), odd.ComputeOutROIs(kAll), output);
    };
    expectRefusal(applyWith({0.1f, -1, 2}), "Invalid MultiScaleData");
    expectRefusal(applyWith({0.1f, 0, 2}), "Must have at least 1 scale");
    expectRefusal(applyWith({0, 3, 2}), "epsilon must be positive");
    expectRefusal(applyWith({0.1f, 3, -2}), "radius must be positive");
    expectRefusal(applyWith({0.1f, 3, INT_MAX}), "Cannot do GuidedFilter on the lowest resolution");
    // The lists were computed for a region of 10 by 10 pixels, but the output has memory for the
    // whole image and does not match.
    expectRefusal(filter.Apply(input, input, in, out, output), "RunMGFFilter_T: Cannot copy filtered image");
    // One rectangle for three scales. The next call has all three, but the first is roi itself,
    // without the margin that the coarser scales need.
    expectRefusal(filter.Apply(input, input, {roi}, out, output), "Cannot compute gaussian and laplacian");
    expectRefusal(filter.Apply(input, input, {roi, in[1], in[2]}, out, output), "inRois[scale].Includes");
    expectRefusal(filter.Apply(input, TileOf(input, roi), in, out, output), "pyramid for guide");
    expectRefusal(filter.Apply(input, Blank(kSampleType8u, {9, 9}), in, out, output),
                  "must have the same size");
    expectRefusal(
        ApplyToTile(ApproxMGFFilter(kParameters, kSize, {40, 30}), input, input, kAll, output, input, input),
        "CheckPixelDataTypesLayouts(meanAFullscale");
    EXPECT_EQ(cv::countNonZero(MatOf(output)), 0);
}

}  // namespace
