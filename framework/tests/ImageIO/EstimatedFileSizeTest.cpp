/*
 * Pins the size ranges estimated for DNG, JPEG and TIFF files, and the log messages that explain a
 * missing estimate. Each call takes the pixel size and a dictionary with the noise removal method,
 * and the JPEG and TIFF ones also take save options. The exact numbers guard the formulas, so a
 * deliberate change to an estimate has to change them too.
 */
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/EstimatedFileSize.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

Dictionary Make(const std::string& key, const Value& value)
{
    Dictionary dictionary;
    dictionary.SetValueForKey(key, value);
    return dictionary;
}

}  // namespace

TEST(EstimatedFileSize, FollowsMethodAndOptions)
{
    const Size photo(6000, 4000);
    const Dictionary standard = Make("NoiseRemovalMethod", Value("standard"));
    const Dictionary deep = Make("NoiseRemovalMethod", Value("DeepRaw2RGBv2"));
    EXPECT_EQ(GetEstimatedFileSizeDNG(photo, standard), (FileSizeRange{79548341, 129266055}));
    EXPECT_EQ(GetEstimatedFileSizeJpeg(photo, deep, Make(kImageSaveOptionJPEGQuality, Value(100))),
              (FileSizeRange{3867131, 19335655}));
    EXPECT_EQ(
        GetEstimatedFileSizeTiff(Size(1000, 1000), deep, Make(kImageSaveOptionTIFFForce8bits, Value(true))),
        (FileSizeRange{2856944, 3157675}));
    EXPECT_EQ(
        GetEstimatedFileSizeTiff(Size(1000, 1000), deep, Make(kImageSaveOptionTIFFCompression, Value(true))),
        (FileSizeRange{717534, 1674246}));
    // This image has 2^32 pixels, one more than 32 bits can count, so a product in 32 bits would
    // wrap to 0. The bound asks for more than two bytes per pixel.
    EXPECT_GT(GetEstimatedFileSizeDNG(Size(65536, 65536), standard).value()[0], 1ull << 33);
}

TEST(EstimatedFileSize, NeedsPixelsMethodAndQuality)
{
    const VykTest::LogCapture log;
    const Dictionary standard = Make("NoiseRemovalMethod", Value("standard"));
    EXPECT_FALSE(GetEstimatedFileSizeDNG(Size(0, 4000), standard));
    EXPECT_TRUE(log.Contains("Vyk::GetEstimatedFileSizeDNG:: Image can't be empty "));
    // Method names are case-sensitive: "standard" is known, "Standard" is not.
    EXPECT_FALSE(GetEstimatedFileSizeTiff(Size(1, 1), Make("NoiseRemovalMethod", Value("Standard")), {}));
    EXPECT_TRUE(log.Contains("Vyk::GetEstimatedFileSizeTiff:: NoiseRemovalMethod incorrect or not present"));
    // The values just outside the range from 1 to 100.
    for (const int quality : {0, 101})
    {
        EXPECT_FALSE(
            GetEstimatedFileSizeJpeg(Size(), standard, Make(kImageSaveOptionJPEGQuality, Value(quality))));
        EXPECT_TRUE(log.Contains("Vyk::GetEstimatedFileSizeJpeg:: Incorrect jpeg save quality"));
    }
}
