/*
 * Saves and loads images with a progress object that records the total after each report, and
 * checks that the totals rise to 1 in a limited number of steps. The progress object plays a host
 * that may be reached only from its own thread and that uses the library's thread pool while it
 * shows progress. A report from another thread, or one that arrives during another, therefore
 * fails the test. The first save and load come before the framework with four threads is set up,
 * the rest after.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Threads/ThreadPool.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/ImageIO/PixelDataImage.h>
#include <Vyk/ImageIO/SaveFunctions.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <chrono>
#include <thread>
#include <utility>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

/// Of a host whose objects only its own thread may reach.
class HostProgress : public Progress
{
public:
    // Only the address is handed over, because test_ is constructed after the base class. The base
    // constructor must not call it.
    HostProgress() : Progress(&test_) {}

    void AddCurrentProgress(double delta) override
    {
        test_.Test();
        Progress::AddCurrentProgress(delta);
        totals.push_back(ProgressValue());
        // The flag is still set if a report arrives while ShowProgress runs, which is how a nested
        // report is noticed.
        EXPECT_FALSE(std::exchange(isInside_, true));
        ShowProgress();
        isInside_ = false;
    }

    std::vector<double> totals;

private:
    /// With the library, which must not report meanwhile.
    static void ShowProgress()
    {
        // There may be no pool, and then nothing is shown. The task lasts 15 ms to leave time for
        // a stray report, and the comma lets the lambda return true after the void sleep.
        if (ThreadPool* const pool = ThreadPool::ExecutionThreadPool())
            pool->Process({[] { return std::this_thread::sleep_for(std::chrono::milliseconds(15)), true; }},
                          0);
    }

    bool isInside_ = false;
    struct OwnTest : Testable
    {
        bool Test() const override
        {
            EXPECT_EQ(std::this_thread::get_id(), host);
            return false;
        }
        // The thread that creates the progress object becomes the host thread.
        const std::thread::id host = std::this_thread::get_id();
    } test_;
};

/// Whether the host sees how a long operation gets on.
template <class Operation>
void ExpectSteps(std::size_t least, Operation&& operation)
{
    HostProgress progress;
    ASSERT_TRUE(operation(&progress));
    EXPECT_GT(progress.totals.size(), least);
    // Bounds the cost for the host: one report for each of the 1200 rows would be far too many.
    EXPECT_LT(progress.totals.size(), 200u);
    EXPECT_TRUE(std::ranges::is_sorted(progress.totals));
    EXPECT_NEAR(progress.totals.back(), 1, 1e-9);
}

TEST(ImageProgress, IsReportedInSteps)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::vector<std::uint8_t> samples(1600 * 1200 * 3);
    // The pixel data does not own the samples, so both the buffer and this pointer outlive it.
    const void* const plane = samples.data();
    const auto pixels = PixelData::CreateNoOwnership(&plane, 1, kSampleType8u, kSampleLayoutRGB_Interlaced,
                                                     1600, 1200, 1600 * 3);
    const SharedPtr<Image> image(CreateImageFromPixelData(*pixels));
    const std::string path = folder.File("a.tif");
    // The inner lambda keeps its own copy of the path. Its temporary SharedPtr is gone on return,
    // so the result may only be tested for null.
    const auto load = [](const std::string& file) {
        return [file](Progress* progress) {
            return SharedPtr(LoadFullImage(file, {}, nullptr, progress)).Get();
        };
    };
    ExpectSteps(10, [&](Progress* progress) { return image->SaveDeduceFormat(path, {}, nullptr, progress); });
    ExpectSteps(10, load(path));

    // Several threads read and write from here on.
    const ScopedFramework framework(4);
    const std::string raw = folder.File("a.cfa");
    VYKImageLocal mosaic;
    ASSERT_TRUE(VYKImage_Create(&mosaic, Size(2000, 1600), kSampleType16s, kSampleLayoutY, nullptr, ""));
    // The CFA saver needs the phase and the precision; CfaSaverTest.cpp names these tags
    // kBayerPhase and kPrecision.
    mosaic.GetExif().SetTagValue({9, 12}, 0u);
    mosaic.GetExif().SetTagValue({9, 13}, 14u);
    ASSERT_TRUE(VYKImage_SaveAs_CFA(mosaic, raw, ConvertTo16s::Yes));
    ExpectSteps(1, load(raw));
    Dictionary compressed;
    compressed.SetValueForKey(kImageSaveOptionTIFFCompression, true);
    ExpectSteps(
        1, [&](Progress* progress) { return image->SaveDeduceFormat(path, compressed, nullptr, progress); });
    // The path now holds the compressed file, so this covers another way of reading than the first
    // load.
    ExpectSteps(1, load(path));
}

}  // namespace
