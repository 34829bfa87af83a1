#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/ImageIO/PixelDataImage.h>
#include <Vyk/ImageIO/SaveFunctions.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

/// Whether the host sees how a long operation gets on.
template <class Operation>
void ExpectSteps(Operation&& operation)
{
    std::vector<double> totals;
    ProgressWithCallback progress([&](double, double total) { totals.push_back(total); });
    ASSERT_TRUE(operation(&progress));
    EXPECT_GT(totals.size(), 10u);
    EXPECT_LT(totals.size(), 200u);
    EXPECT_TRUE(std::ranges::is_sorted(totals));
    EXPECT_NEAR(totals.back(), 1, 1e-9);
}

TEST(ImageProgress, IsReportedInSteps)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::vector<std::uint8_t> samples(1600 * 1200 * 3);
    const void* const plane = samples.data();
    const auto pixels = PixelData::CreateNoOwnership(&plane, 1, kSampleType8u, kSampleLayoutRGB_Interlaced,
                                                     1600, 1200, 1600 * 3);
    const SharedPtr<Image> image(CreateImageFromPixelData(*pixels));
    const std::string path = folder.File("a.tif");
    ExpectSteps([&](Progress* progress) { return image->SaveDeduceFormat(path, {}, nullptr, progress); });
    ExpectSteps(
        [&](Progress* progress) { return SharedPtr(LoadFullImage(path, {}, nullptr, progress)).Get(); });

    // Several threads read the mosaic.
    const ScopedFramework framework(4);
    const std::string raw = folder.File("a.cfa");
    VYKImageLocal mosaic;
    ASSERT_TRUE(VYKImage_Create(&mosaic, Size(2000, 1600), kSampleType16s, kSampleLayoutY, nullptr, ""));
    mosaic.GetExif().SetTagValue({9, 12}, 0u);
    mosaic.GetExif().SetTagValue({9, 13}, 14u);
    ASSERT_TRUE(VYKImage_SaveAs_CFA(mosaic, raw, ConvertTo16s::Yes));
    ExpectSteps(
        [&](Progress* progress) { return SharedPtr(LoadFullImage(raw, {}, nullptr, progress)).Get(); });
}

}  // namespace
