/*
 * Checks how tile images hand out, keep and drop their tiles, also under several threads. The lock
 * tests run twice, with the toggle for parallel creation off and on, because both ways must behave
 * alike. Two helper classes hook into tile creation and keep a weak pointer to the newest tile,
 * which shows when it is destroyed without prolonging its life. The other tests cover the memory
 * behind a tile, valid regions, accepted sample types and the leak count. An image of 100 by 100
 * pixels in tiles of 64 has four tiles, 0 to 3.
 */
#include <Vyk/Core/CStyle/VYKFormatConverterTileImage.h>
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Framework.h>

#include "Core/CStyle/LockedTile.h"
#include "Support/LogCapture.h"

#include <barrier>
#include <chrono>
#include <thread>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

constexpr auto kParallelCreation = FeatureToggles::Key::EnableMultiThreadFriendlyAllocation;

/// Runs with tiles created one after the other, and with tiles created by several threads.
class TileLocks : public testing::TestWithParam<bool>
{
protected:
    void SetUp() override
    {
        if (GetParam()) FeatureToggles::Enable(kParallelCreation);
    }
    // The toggle is global and KeepPixelsWhenTheWayOfCreationChanges flips it midway, so it is
    // switched off here whatever the parameter was.
    void TearDown() override { FeatureToggles::Disable(kParallelCreation); }
};

INSTANTIATE_TEST_SUITE_P(Tiles, TileLocks, testing::Bool(),
                         [](const auto& info) { return info.param ? "CreatedTogether" : "CreatedInTurn"; });

/// Fails to create tiles as often as it is told to.
class FailingTileImage : public VYKTileImage
{
public:
    explicit FailingTileImage(int failures)
        : VYKTileImage(VYKTiler2D(100, 100, 64), kSampleType8u, kSampleLayoutY), failures_(failures)
    {
    }

    mutable std::atomic<int> creations = 0;
    mutable std::weak_ptr<LockedTile> lastCreated;

private:
    bool OperationOnCreation(std::uint32_t, const std::shared_ptr<LockedTile>& tile) const override
    {
        lastCreated = tile;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));  // let the others wait for this tile
        // Creations count from 0. With failures_ = 3, number 0 throws, 1 and 2 return false and 3
        // succeeds; with failures_ = 1, number 0 just returns false.
        const int creation = creations++;
        if (creation == 0 && failures_ > 1) throw std::bad_alloc();
        return creation >= failures_;
    }

    const int failures_;
};

/// Somebody purges it whenever a tile was locked.
class PurgedTileImage : public VYKSimpleTileImage
{
public:
    PurgedTileImage() : VYKSimpleTileImage({100, 100}, kSampleType8u, kSampleLayoutY, 64, FillBlack) {}

    // The purge comes between locking and the caller's use of the image, so the tile must live on
    // through the lock. The cast is needed because LockImage is const.
    bool LockImage(std::uint32_t tile, LockMode mode, VYKImage*& image) const override
    {
        const bool isLocked = VYKTileImage::LockImage(tile, mode, image);
        const_cast<PurgedTileImage*>(this)->Purge();
        EXPECT_FALSE(lastCreated_.expired());
        return isLocked;
    }

private:
    bool OperationOnCreation(std::uint32_t, const std::shared_ptr<LockedTile>& tile) const override
    {
        lastCreated_ = tile;
        return true;
    }

    mutable std::weak_ptr<LockedTile> lastCreated_;
};

// x counts bytes, not pixels, so 16-bit RGB needs x * 6. Coordinates are those of the whole image,
// but only the tile's valid rectangle has memory behind it.
unsigned char& PixelAt(VYKImage& image, int x, int y)
{
    return static_cast<unsigned char*>(image.GetChannelBufferAddress(0))[y * image.GetRowByteSize() + x];
}

}  // namespace

TEST_P(TileLocks, KeepOthersOut)
{
    const VYKSimpleTileImage tiles({100, 100}, kSampleType8u, kSampleLayoutY, 64, VYKTileImage::FillBlack);
    const struct
    {
        VYKTileImage::LockMode held, wanted;
    } cases[] = {
        {VYKTileImage::WriteFull, VYKTileImage::Read},
        {VYKTileImage::WritePartial, VYKTileImage::WriteFull},
        {VYKTileImage::Read, VYKTileImage::WritePartial},
    };
    for (const auto& c : cases)
    {
        VYKImage* image = nullptr;
        ASSERT_TRUE(tiles.LockImage(0, c.held, image));
        std::atomic<bool> isFree = false;
        std::thread other([&] {
            VYKImage* same = nullptr;
            EXPECT_TRUE(tiles.LockImage(0, c.wanted, same));
            // Fails if the lock was granted while the main thread still held its own.
            EXPECT_TRUE(isFree);
            EXPECT_EQ(same, image);
            EXPECT_TRUE(tiles.UnlockImage(0, c.wanted, same));
        });
        // Gives the other thread time to reach its lock. If it is late, the test proves less but
        // does not fail.
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        // Must be set before unlocking, or the other thread could get the lock and still read
        // false.
        isFree = true;
        EXPECT_TRUE(tiles.UnlockImage(0, c.held, image));
        other.join();
    }
}

TEST_P(TileLocks, AreSharedByReaders)
{
    const VYKSimpleTileImage tiles({100, 100}, kSampleType8u, kSampleLayoutY, 64, VYKTileImage::FillBlack);
    // Each thread holds a tile that the other one asks for, too.
    std::barrier bothHold(2);
    // The barrier lets neither thread go on before both hold their first tile. If readers kept
    // each other out, both would now wait for each other, and the test would hang instead of
    // failing.
    const auto read = [&](std::uint32_t held, std::uint32_t wanted) {
        tiles.LockingImage_throws(held, VYKTileImage::Read, [&](VYKImage&) {
            bothHold.arrive_and_wait();
            tiles.LockingImage_throws(wanted, VYKTileImage::Read, [](VYKImage&) {});
            tiles.LockingImage_throws(held, VYKTileImage::NoLock, [](VYKImage&) {});
        });
    };
    std::thread other([&] { read(1, 0); });
    read(0, 1);
    other.join();
}

TEST_P(TileLocks, KeepATileThatIsPurged)
{
    VYKSimpleTileImage tiles({100, 100}, kSampleType8u, kSampleLayoutY, 64, VYKTileImage::FillBlack);
    for (const auto mode : {VYKTileImage::WriteFull, VYKTileImage::Read})
    {
        VYKImage *held = nullptr, *anew = nullptr;
        ASSERT_TRUE(tiles.LockImage(0, mode, held));
        PixelAt(*held, 5, 5) = 7;
        // The image forgets the tile here, but the lock keeps its pixels.
        tiles.Purge();
        // Unlocking with NoLock succeeds but releases nothing, so held stays readable below.
        EXPECT_TRUE(tiles.UnlockImage(0, VYKTileImage::NoLock, held));
        // Does not wait for the lock on the purged tile, because index 0 now gets a new tile,
        // filled with black.
        ASSERT_TRUE(tiles.LockImage(0, VYKTileImage::WriteFull, anew));
        EXPECT_EQ(PixelAt(*held, 5, 5), 7);
        EXPECT_EQ(PixelAt(*anew, 5, 5), 0);
        // Two tiles of index 0 are locked at this point; the image pointer tells which one is
        // meant.
        EXPECT_TRUE(tiles.UnlockImage(0, mode, held));
        EXPECT_TRUE(tiles.UnlockImage(0, VYKTileImage::WriteFull, anew));
        tiles.Purge();
        const VykTest::LogCapture log;
        EXPECT_FALSE(tiles.UnlockImage(0, mode, held)) << "the tile is gone";
    }
}

TEST_P(TileLocks, LetGoOfATileThatWasOnlyAskedFor)
{
    FailingTileImage tiles(0);
    VYKImage* image = nullptr;
    // NoLock through LockImage creates the tile but holds nothing, so the purge destroys it
    // without any unlock.
    ASSERT_TRUE(tiles.LockImage(0, VYKTileImage::NoLock, image));
    tiles.Purge();
    EXPECT_TRUE(tiles.lastCreated.expired());

    // It remains for those who do use it.
    tiles.LockingImage_throws(0, VYKTileImage::NoLock, [&](VYKImage&) {
        VYKImage* read = nullptr;
        ASSERT_TRUE(tiles.LockImage(0, VYKTileImage::Read, read));
        ASSERT_TRUE(tiles.LockImage(0, VYKTileImage::NoLock, image));
        tiles.Purge();
        EXPECT_TRUE(tiles.UnlockImage(0, VYKTileImage::NoLock, image));
        EXPECT_TRUE(tiles.UnlockImage(0, VYKTileImage::Read, read));
        EXPECT_FALSE(tiles.lastCreated.expired());
    });
    // The purge had already dropped the tile from the image; the last hold on it ended with the
    // callback.
    EXPECT_TRUE(tiles.lastCreated.expired());
}

TEST_P(TileLocks, KeepATileThatIsPurgedWhileItIsRead)
{
    // The copy, the callback and the converter each have to work on a tile that the image has
    // already forgotten. The copied rectangle lies in tile 0; the other calls take tiles 1 and 2.
    const PurgedTileImage tiles;
    VYKImageLocal copy(100, 100, kSampleType8u, kSampleLayoutY);
    ASSERT_TRUE(copy.Create(nullptr, ""));
    EXPECT_TRUE(tiles.CopySubImageSync(nullptr, Rect(0, 0, 9, 9), copy));
    tiles.LockingImage_throws(1, VYKTileImage::NoLock, [](VYKImage&) {});
    VYKImage* converted = nullptr;
    EXPECT_TRUE(VYKFormatConverterTileImage(tiles, kSampleType16s, kSampleLayoutY)
                    .LockImage(2, VYKTileImage::NoLock, converted));
}

// Each failed creation must refuse exactly one caller and let a waiting one try again. Of eight
// threads three are refused; the fourth creation succeeds and its tile serves the other five. The
// exception of the first creation must reach its caller as false, since nothing in the threads
// catches it.
TEST_P(TileLocks, SurviveFailedCreations)
{
    constexpr int threadCount = 8;
    constexpr int failures = 3;
    const VykTest::LogCapture log;
    const FailingTileImage tiles(failures);
    std::barrier start(threadCount);
    std::atomic<int> refused = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < threadCount; ++i)
        threads.emplace_back([&] {
            start.arrive_and_wait();
            VYKImage* image = nullptr;
            if (!tiles.LockImage(1, VYKTileImage::WriteFull, image))
                ++refused;
            else
                EXPECT_TRUE(tiles.UnlockImage(1, VYKTileImage::WriteFull, image));
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(refused, failures);
    EXPECT_EQ(tiles.creations, failures + 1);
    EXPECT_TRUE(log.Contains(": Failed operation on creation"));
}

TEST_P(TileLocks, KeepPixelsWhenTheWayOfCreationChanges)
{
    const VYKSimpleTileImage tiles({100, 100}, kSampleType8u, kSampleLayoutY, 64, VYKTileImage::FillBlack);
    tiles.LockingImage_throws(3, VYKTileImage::WriteFull,
                              [](VYKImage& image) { PixelAt(image, 99, 99) = 7; });
    // The tile made under the first setting must be found under the second. A newly created one
    // would be black and give 0 instead of 7.
    GetParam() ? FeatureToggles::Disable(kParallelCreation) : FeatureToggles::Enable(kParallelCreation);
    tiles.LockingImage_throws(3, VYKTileImage::Read,
                              [](VYKImage& image) { EXPECT_EQ(PixelAt(image, 99, 99), 7); });
}

TEST_P(TileLocks, ReportWhatCannotBeLocked)
{
    const VykTest::LogCapture log;
    VYKSimpleTileImage tiles({100, 100}, kSampleType8u, kSampleLayoutY, 64, VYKTileImage::FillBlack);
    VYKImage* image = nullptr;
    EXPECT_FALSE(tiles.UnlockImage(0, VYKTileImage::Read, nullptr));
    EXPECT_TRUE(log.Contains("ERROR VYKTileImage::UnlockImage: Can't find tile"));
    EXPECT_FALSE(tiles.LockImage(4, VYKTileImage::Read, image));
    EXPECT_TRUE(log.Contains(": Failed creating image"));
    EXPECT_THROW(tiles.LockingImage_throws(4, VYKTileImage::Read, [](VYKImage&) {}), std::runtime_error);

    // An exception on the way leaves the tile free.
    EXPECT_THROW(tiles.LockingImage_throws(0, VYKTileImage::WriteFull, [](VYKImage&) { throw 1; }), int);
    // Would not be granted if the exception had left the write lock in place.
    EXPECT_TRUE(tiles.LockImage(0, VYKTileImage::WriteFull, image));
}

TEST(VYKTileImage, BacksOnlyTheFrameOfATile)
{
    VYKSimpleTileImage tiles({100, 90}, kSampleType16u, kSampleLayoutRGB_Interlaced, 64,
                             VYKTileImage::FillBlack);
    EXPECT_EQ(tiles.TileCount(), 4u);
    // Tile 3 starts at 64, 64 and keeps 100 - 64 = 36 columns and 90 - 64 = 26 rows. At 6 bytes a
    // pixel that is 5616 bytes, below the limit of 6656, while the whole image would take 54000.
    tiles.LockingImage_throws(3, VYKTileImage::WriteFull, [](VYKImage& image) {
        EXPECT_EQ(image.GetSize(), Size(100, 90));
        EXPECT_EQ(image.GetValidRect(), Rect(64, 64, 36, 26));
        EXPECT_LT(image.GetAllocatedBufferSize(0), 26u * 256);
        EXPECT_EQ(PixelAt(image, 99 * 6, 89), 0);
        PixelAt(image, 99 * 6, 89) = 1;
    });
    // Nothing writes the tile back, so the purge loses the 1 and the tile is filled with black
    // again.
    tiles.Purge();
    tiles.LockingImage_throws(3, VYKTileImage::Read,
                              [](VYKImage& image) { EXPECT_EQ(PixelAt(image, 99 * 6, 89), 0); });
}

TEST(VYKTileImage, RemembersWhatIsValid)
{
    VYKSimpleTileImage tiles({100, 100}, kSampleType8u, kSampleLayoutY, 64, VYKTileImage::FillBlack);
    const Rect left(0, 0, 50, 100), middle(25, 0, 50, 100), right(75, 0, 25, 100);
    const Region all(tiles.Bounds());
    Region region;
    tiles.GetInvalidPatch(region);
    EXPECT_EQ(region, all);
    // The answer is -1 as long as nothing in the region is valid.
    EXPECT_EQ(tiles.GetLatestUpdateForRegion(left), -1);

    tiles.Validate(Rect(3, 3, 0, 5));
    EXPECT_EQ(tiles.GetLatestUpdateForRegion(tiles.Bounds()), -1);

    tiles.Validate(left);
    const int first = tiles.GetLatestUpdateForRegion(left);
    // Left covers columns 0 to 49 and middle 25 to 74, so asking for left finds the later number
    // from the overlap, while columns 0 to 24 keep the first one.
    tiles.Validate(Region(middle));
    EXPECT_GT(tiles.GetLatestUpdateForRegion(left), first);
    EXPECT_EQ(tiles.GetLatestUpdateForRegion(Rect(0, 0, 25, 100)), first);
    EXPECT_EQ(tiles.GetLatestUpdateForRegion(Region(right)), -1);

    // Columns 60 to 74 are valid through middle, which leaves 75 to 99 of the patch. The result
    // replaces what region held.
    tiles.GetInvalidPatch(region, Region(60, 0, 40, 10));
    EXPECT_EQ(region, Region(75, 0, 25, 10));
    tiles.GetValidPatch(region, Region(right));
    EXPECT_TRUE(region.IsEmpty());

    tiles.Validate();
    tiles.GetInvalidPatch(region);
    EXPECT_TRUE(region.IsEmpty());
    tiles.Invalidate(Region(right));
    tiles.GetInvalidPatch(region);
    EXPECT_EQ(region, Region(right));
    tiles.Invalidate();
    EXPECT_EQ(tiles.GetLatestUpdateForRegion(all), -1);
}

TEST(VYKTileImage, HoldsCommonSamplesOnly)
{
    const VykTest::LogCapture log;
    const struct
    {
        SampleType type;
        SampleLayout layout;
        bool isValid;
    } cases[] = {
        {kSampleType8u, kSampleLayoutRGB_Interlaced, true},
        {kSampleType32f, kSampleLayoutCMYK_Planar, true},
        {kSampleType8u, kSampleLayoutRGBG_Planar, false},
        {kSampleType16f, kSampleLayoutY, false},
        {kSampleType16x, kSampleLayoutY, false},
        {kSampleType32s, kSampleLayoutY, false},
    };
    for (const auto& c : cases)
    {
        // The width of -5 becomes 0 and does not prevent creation, so only type and layout decide
        // about the result.
        const std::unique_ptr<VYKTileImage> tiles(
            VYKSimpleTileImage::CreateTileImage(-5, 9, c.type, c.layout, 4, VYKTileImage::FillBlack));
        EXPECT_EQ(tiles != nullptr, c.isValid);
        EXPECT_EQ(tiles ? tiles->Size() : Size(0, 9), Size(0, 9));
    }
    EXPECT_TRUE(log.Contains("Impossible to create a TileImage"));
    // Unlike a negative image size, a tile size below 1 is refused.
    for (const int tileSize : {0, -1})
        EXPECT_EQ(VYKSimpleTileImage::CreateTileImage(5, 9, kSampleType8u, kSampleLayoutY, tileSize,
                                                      VYKTileImage::FillBlack),
                  nullptr);
}

TEST(VYKTileImage, CountsAsALeakAtTheEnd)
{
    // Tile images left over from earlier tests would be counted too, so make sure there are none
    // at the start.
    ASSERT_NO_THROW(ScopedFramework::SanityChecksOnClosure_throws());
    const VYKSimpleTileImage first({1, 1}, kSampleType8u, kSampleLayoutY, 1, VYKTileImage::FillBlack);
    // The converter is a tile image itself and counts beside its source, hence 2.
    const VYKFormatConverterTileImage second(first, kSampleType16u, kSampleLayoutY);
    try
    {
        ScopedFramework::SanityChecksOnClosure_throws();
        FAIL();
    }
    catch (const std::runtime_error& error)
    {
        EXPECT_STREQ(error.what(), "Memory leak: 2 VYKTileImage(s) have not been deleted");
    }
}
