/*
 * Loads a raw file through the full path of the framework and holds the result against LibRaw:
 * first the pixels, then the bit count in the Exif data and the camera body found for it. The file
 * goes to a temporary folder first, because LoadFullImage takes a path.
 */
#include "ImageIO/RawLoaders/RealHeader.h"

#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include "Support/LogCapture.h"
#include "Support/RawPixels.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>

#include <gtest/gtest.h>

namespace VykTest
{

// Failed ASSERTs leave this function but not the test that called it.
void ExpectLoadsLikeLibRaw(const std::string& file, const char* name, const Vyk::Size& size, int bits,
                           bool isKnownBody)
{
    const LogCapture log(Vyk::LogLevel::Error);
    Vyk::ScopedFramework framework;
    const TemporaryFolder folder;
    WriteFile(folder.File(name), file);
    const Vyk::SharedPtr<Vyk::Image> image(Vyk::LoadFullImage(folder.File(name), {}, nullptr, nullptr));
    // Loading has to succeed without a single line in the captured log.
    EXPECT_EQ(log.Lines(), std::vector<std::string>());
    ASSERT_TRUE(image);
    VYKImage pixels;
    ASSERT_TRUE(dynamic_cast<const Vyk::TileImage&>(*image).CopyToNewVYKImage(pixels, Vyk::kSampleType16s,
                                                                              Vyk::kSampleLayoutY));
    ASSERT_EQ(pixels.GetSize(), size);
    const Mosaic mosaic = GetMosaic(pixels);
    // LibRaw gives samples of the given number of bits, so they are scaled before the comparison.
    EXPECT_TRUE(mosaic == ScaleMosaic(DecodeWithLibRaw(file), bits));

    const VYKExif& exif = *image->GetExif()->GetInternalExif();
    EXPECT_EQ(exif.GetTagValueIfPresent<int>({9, 13}), bits);
    const ICameraBody* const body = framework.GetCameraBodyProvider().GetCameraBody(exif);
    // Works both ways: a known body must be found, and an unknown one must not be taken for
    // another.
    ASSERT_EQ(body != nullptr, isKnownBody);
    if (!body) return;
    float saturation = 0;
    ASSERT_TRUE(body->GetSaturationCapteur(&exif, &saturation));
    // The saturation is measured on the same scale as the loaded samples. If the brightest is
    // 30000, it must lie above 21000, and it may not exceed 32767, the highest value of a signed
    // 16-bit sample.
    EXPECT_GT(saturation, 0.7 * std::ranges::max(mosaic.samples));
    EXPECT_LE(saturation, 32767);
}

}  // namespace VykTest
