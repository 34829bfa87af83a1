/*
 * Checks that planar samples are interlaced into an OpenCV matrix whose size and element type
 * already match, and that mismatches are refused.
 */
#include <Vyk/PixelProcessing/Conversion/OpenCVConversion.h>

#include "Support/LogCapture.h"
#include "Support/PixelSamples.h"

#include <gtest/gtest.h>
#include <opencv2/core.hpp>

using namespace Vyk;
using OpenCVHelpers::ConvertPixelDataToCVMat;

TEST(OpenCVConversion, InterlacesIntoAMatrixThatFits)
{
    const VykTest::LogCapture log;
    const PixelData image =
        VykTest::MakePixels<std::int16_t>(kSampleType16s, kSampleLayoutRGB_Planar, 2, 1, {1, 2, 3, 4, 5, -6});
    cv::Mat matrix(1, 2, CV_16SC3), bytes(1, 2, CV_8UC3), wide(1, 3, CV_16SC3);
    ASSERT_TRUE(ConvertPixelDataToCVMat<std::int16_t>(image, matrix));
    // The second pixel takes the second sample of each plane, in plane order: 2, 4, -6.
    EXPECT_EQ(matrix.at<cv::Vec3s>(0, 1), cv::Vec3s(2, 4, -6));
    // Refused in turn: a template type that is not the image's, a matrix of another depth, and a
    // matrix with one column too many.
    EXPECT_FALSE(ConvertPixelDataToCVMat<std::uint8_t>(image, bytes));
    EXPECT_FALSE(ConvertPixelDataToCVMat<std::int16_t>(image, bytes));
    EXPECT_FALSE(ConvertPixelDataToCVMat<std::int16_t>(image, wide));
}
