/*
 * Checks the two distance transforms, which write to each pixel its distance to the nearest zero
 * of a mask, in fifths of a pixel. The ip_ipp version must match the step costs of CountSteps
 * exactly, while ip_cpp must stay near the Euclidean distance and equal OpenCV's result. The
 * refusals share a set of input checks, whose log lines are compared in call order.
 */
#include <Vyk/PixelProcessing/Filters/DistanceTransform.h>

#include "PixelProcessing/OpenCVHelpers.h"
#include "Support/LogCapture.h"
#include "Support/PixelRegion.h"

#include <algorithm>
#include <cmath>

#include <gtest/gtest.h>
#include <opencv2/imgproc.hpp>

using namespace Vyk;
using VykTest::PixelRegion;

namespace
{

/// The cheapest way between pixels so far apart, by steps of 5, 7 and 11.
int CountSteps(int dx, int dy)
{
    // Signs and axes do not matter, so the offset is reduced to its longer and shorter side. An
    // offset of 5, 2 costs two knight moves and a straight step, 22 + 5 = 27; 3, 2 costs a knight
    // move and a diagonal, 11 + 7 = 18.
    const int longer = std::max(std::abs(dx), std::abs(dy)), shorter = std::min(std::abs(dx), std::abs(dy));
    // Up to half as high as wide, knight moves and straight steps; above it, diagonal steps replace these.
    return longer >= 2 * shorter ? 11 * shorter + 5 * (longer - 2 * shorter)
                                 : 11 * (longer - shorter) + 7 * (2 * shorter - longer);
}

}  // namespace

TEST(DistanceTransform, FindsTheNearestZero)
{
    constexpr int width = 45, height = 31;
    constexpr std::pair<int, int> zeros[] = {{0, 3}, {30, 30}, {31, 12}};
    const PixelRegion mask(kSampleType8u, kSampleLayoutY, width, height, [&](int x, int y, int) {
        // Other pixels hold 1 + x, from 1 to 45, since any nonzero value must count alike.
        return std::ranges::find(zeros, std::pair(x, y)) == std::end(zeros) ? 1 + x : 0;
    });
    const auto nearest = [&](const auto& measure) {
        return [=](int x, int y, int) {
            double distance = 1e9;
            for (const auto& [zeroX, zeroY] : zeros)
                distance = std::min<double>(distance, measure(x - zeroX, y - zeroY));
            return distance;
        };
    };
    PixelRegion output(kSampleType16u, kSampleLayoutY, width, height);
    ASSERT_TRUE(ip_ipp::DistanceTransform(*mask, *output, 2.3f));
    output.Expect(nearest(CountSteps));
    ASSERT_TRUE(ip_cpp::DistanceTransform(*mask, *output, 0));
    // The tolerance of 5 is one pixel; the comparison with OpenCV below is the exact one.
    output.Expect(nearest([](int dx, int dy) { return 5 * std::hypot(dx, dy); }), 5);
    cv::Mat precise, fifths;
    cv::distanceTransform(OpenCVHelpers::WrapPlane(*mask, 0), precise, cv::DIST_L2, cv::DIST_MASK_5);
    // Scales to fifths and rounds to 16 bits. The infinity norm is the largest difference, so 0
    // means identical images.
    precise.convertTo(fifths, CV_16U, 5);
    EXPECT_EQ(cv::norm(OpenCVHelpers::WrapPlane(*output, 0), fifths, cv::NORM_INF), 0);
}

TEST(DistanceTransform, SaysWhatItRefuses)
{
    const PixelRegion mask(kSampleType8u, kSampleLayoutY, 4, 4),
        planes(kSampleType8u, kSampleLayoutYA_Planar, 4, 4);
    const PixelRegion output(kSampleType16u, kSampleLayoutY, 4, 4),
        wide(kSampleType16u, kSampleLayoutY, 5, 4);
    const VykTest::LogCapture log;
    EXPECT_FALSE(ip_ipp::DistanceTransform(*planes, *output, 1));
    EXPECT_FALSE(ip_ipp::DistanceTransform(*output, *output, 1));
    EXPECT_FALSE(ip_cpp::DistanceTransform(*mask, *mask, 1));
    EXPECT_FALSE(ip_cpp::DistanceTransform(*mask, *wide, 1));
    // A negative last argument passes the shared checks and fails later, when borders are added.
    EXPECT_FALSE(ip_cpp::DistanceTransform(*mask, *output, -1));
    const std::string check = "ERROR Vyk::CheckInputData - ";
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{
                  check + "input pixel data is expected to have a one channel layout",
                  check + "input mask image should be 8U", check + "output distance image should be 16U",
                  check + "input mask and output image are expected to have the same size",
                  "ERROR Vyk::ip_cpp::DistanceTransform - failed to add borders on the input image"}));
}
