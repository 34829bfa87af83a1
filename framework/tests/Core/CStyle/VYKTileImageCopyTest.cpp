/*
 * Copies, pastes, converts, transforms and measures images stored as tiles, and compares the
 * results with values computed pixel by pixel. Most copy tests fill a gray image with samples that
 * encode their position, cut it into tiles, run one operation, and read the tiles back into a
 * plain image. The same calls are repeated without a thread pool, with one, from many threads at
 * once and with a fully occupied pool. Tile sizes vary between source and target so that tile
 * borders do not line up.
 */
#include <Vyk/Core/CStyle/VYKFormatConverterTileImage.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Threads/Semaphore.h>
#include <Vyk/Foundation/Threads/ThreadPool.h>

#include "Foundation/Threads/RowBands.h"
#include "Support/LogCapture.h"

#include <climits>
#include <cmath>
#include <numeric>
#include <random>
#include <thread>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

using Tiles = std::unique_ptr<VYKTileImage>;

// Neither side is a multiple of the tile sizes used with it, so border tiles are cut: with 32, the
// last column is 150 - 4 * 32 = 22 wide and the last row 110 - 3 * 32 = 14 high.
constexpr int kWidth = 150, kHeight = 110;
constexpr Rect kBounds(0, 0, kWidth, kHeight);

/// Gray pixels that tell where they come from.
std::uint16_t SampleAt(int x, int y, int image)
{
    // Coordinates stay below 200, so samples within an image differ. Image 0 ends at 109 * 200 +
    // 149 = 21949 and image 1 runs from 40000 to 61949, so the two never share a value. Image 2
    // exceeds 16 bits and wraps into the range of image 0, so it must not be told apart from that
    // one by value.
    return static_cast<std::uint16_t>((image * 200 + y) * 200 + x);
}

// A plain image that owns its pixels, used both as input and as the readable form of a tiled
// result. It is often a temporary, so tiles made from it have to outlive it.
class Gray16u
{
public:
    explicit Gray16u(int image) : image_(kWidth, kHeight, kSampleType16u, kSampleLayoutY)
    {
        VYKImage_Create(&image_, "");
        for (int y = 0; y < kHeight; ++y)
            for (int x = 0; x < kWidth; ++x)
                (*this)(x, y) = SampleAt(x, y, image);
    }
    // Delegating first gives the image memory for the copy to write into. The copy then replaces
    // the samples of image 0.
    explicit Gray16u(const VYKTileImage& tiles) : Gray16u(0)
    {
        EXPECT_TRUE(tiles.CopySubImageSync(nullptr, kBounds, image_));
    }

    std::uint16_t& operator()(int x, int y) const
    {
        auto* const bytes = static_cast<std::byte*>(const_cast<void*>(image_.GetChannelBufferAddress(0)));
        // Rows are stepped in bytes because padding may follow the 300 bytes of samples; indexing
        // by y * kWidth would drift.
        return reinterpret_cast<std::uint16_t*>(bytes + std::ptrdiff_t{y} * image_.GetRowByteSize())[x];
    }

    VYKImage& Get() { return image_; }
    Tiles MakeTiles(int tileSize) const
    {
        return Tiles(VYKSimpleTileImage::CreateTileImage(nullptr, image_, tileSize));
    }

private:
    VYKImageLocal image_;
};

/// Where the patch lies, pixels come from one image, elsewhere from the other.
void ExpectPixels(const Gray16u& result, const VYKPatch& patch, const Point2D_T<int>& offset, int inside,
                  int outside)
{
    // The walk goes over the target and looks back to the source: with offset (-4, 35), target
    // pixel (1, 42) comes from (5, 7). The bounds test is needed because a patch may reach past
    // the image, where there is nothing to copy. The assertion leaves the function at the first
    // mismatch, which avoids thousands of messages.
    for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kWidth; ++x)
        {
            const Rect from(x - offset.x, y - offset.y, 1, 1);
            const bool isInside = kBounds.Includes(from) && patch.TestIntersection(from);
            const std::uint16_t expected =
                isInside ? SampleAt(from.GetX(), from.GetY(), inside) : SampleAt(x, y, outside);
            ASSERT_EQ(result(x, y), expected) << x << ", " << y;
        }
}

/// Two rectangles with a gap between them, across several tiles and beyond the image.
VYKPatch MakePatch()
{
    // The first rectangle ends before x = 65 and the second starts at 70, reaching to 270, far
    // past the width of 150. The hole covers 30 to 32 in both directions, so with tiles of 32 it
    // touches four of them.
    VYKPatch patch(Rect(5, 7, 60, 50));
    patch.Add(Rect(70, 20, 200, 40));
    patch.Remove(Rect(30, 30, 3, 3));
    return patch;
}

}  // namespace

TEST(VYKTileImageCopy, MovesPatchesBetweenImages)
{
    const VYKPatch patch = MakePatch();
    // Shifted by this offset, the patch still lies inside the target: its left edge moves from 5
    // to 1 and its lowest row from 59 to 94.
    const Point2D_T<int> none, offset{-4, 35};
    for (const bool withPool : {false, true})
    {
        const VykTest::LogCapture log;
        std::optional<ScopedFramework> framework;
        // Without a framework there is no pool to hand work to, and the copies still have to
        // succeed.
        if (withPool) framework.emplace(3);
        const Tiles source = Gray16u(1).MakeTiles(32);

        Gray16u copied(0);
        EXPECT_TRUE(source->CopySubImage(nullptr, patch, copied.Get()));
        ExpectPixels(copied, patch, none, 1, 0);

        const Tiles pasted = Gray16u(0).MakeTiles(40);
        EXPECT_TRUE(pasted->PasteSubImage(nullptr, patch, Gray16u(1).Get()));
        ExpectPixels(Gray16u(*pasted), patch, none, 1, 0);

        const Tiles moved = Gray16u(0).MakeTiles(50);
        EXPECT_TRUE(source->Copy(nullptr, patch, *moved, offset));
        ExpectPixels(Gray16u(*moved), patch, offset, 1, 0);

        // Source and target are the same tiles, and the shifted patch overlaps the original.
        // Samples must be read before another part of the copy overwrites them, or shifted pixels
        // would be shifted again. This changes the source, so it has to be the last step of the
        // pass.
        EXPECT_TRUE(source->Copy(nullptr, patch, *source, offset));
        ExpectPixels(Gray16u(*source), patch, offset, 1, 1);
    }
}

TEST(VYKTileImageCopy, ReachesTheEdgesOfTheImage)
{
    const VykTest::LogCapture log;
    const Tiles source = Gray16u(1).MakeTiles(32);
    constexpr int far = INT_MAX;
    // 5 + INT_MAX overflows an int, so the right edge cannot simply be added up before clipping.
    // The third rectangle starts far to the left but still covers the whole image. The last three
    // hold no image pixel; the final one ends exactly at x = 0.
    for (const Rect& rect :
         {Rect(5, 7, far, far), Rect(-5, 7, far, 3), Rect(-(1 << 30), -(1 << 30), far, far),
          Rect(far, far, far, far), Rect(1 << 24, 0, 5, 5), Rect(-9, 0, 9, 9)})
    {
        const Rect inside = rect.GetIntersection(kBounds);
        Gray16u copied(0);
        EXPECT_TRUE(source->CopySubImageSync(nullptr, rect, copied.Get()));
        ExpectPixels(copied, inside, {}, 1, 0);

        const Tiles pasted = Gray16u(0).MakeTiles(40);
        EXPECT_TRUE(pasted->PasteSubImageSync(nullptr, rect, Gray16u(1).Get()));
        ExpectPixels(Gray16u(*pasted), inside, {}, 1, 0);

        const std::unique_ptr<VYKTileImage> part(source->CreateSubTileImage(rect));
        // An empty cut gives no tile image at all, which is counted here as an empty size.
        EXPECT_EQ(part ? part->Size() : Size(), inside.GetSize());

        std::array<float, 3> average, expected;
        // The arrays start uninitialised, so comparing them also requires that a result is written
        // when nothing was measured.
        EXPECT_EQ(source->GetAverageRGB(rect, average), source->GetAverageRGB(inside, expected));
        EXPECT_EQ(average, expected);
    }
}

TEST(VYKTileImageCopy, ConvertsOnTheWay)
{
    VYKImageLocal colour(3, 1, kSampleType8u, kSampleLayoutRGB_Interlaced);
    ASSERT_TRUE(VYKImage_Create(&colour, ""));
    auto* samples = static_cast<std::uint8_t*>(colour.GetChannelBufferAddress(0));
    // The nine bytes are 100 to 108, so the pixel at x = 2 is 106, 107, 108. With tiles of 2 it is
    // in the second tile.
    std::iota(samples, samples + 9, 100);
    const Tiles tiles(VYKSimpleTileImage::CreateTileImage(nullptr, colour, 2));
    ASSERT_TRUE(tiles);

    VYKImageLocal planar;
    ASSERT_TRUE(tiles->CreateCopySubImageSync(nullptr, Rect(1, 0, 2, 1), planar, kSampleType32f,
                                              kSampleLayoutRGBA_Planar));
    // The new image keeps the source's coordinates although it holds two pixels. That is why the
    // samples below are read at index 2 and not at 1.
    EXPECT_EQ(planar.GetValidRect(), Rect(1, 0, 2, 1));
    // 8-bit samples become fractions of 255. The source has no alpha, so that plane is filled with
    // the opaque value 1.
    const float expected[] = {106 / 255.0f, 107 / 255.0f, 108 / 255.0f, 1.0f};
    for (int plane = 0; plane < 4; ++plane)
        EXPECT_FLOAT_EQ(static_cast<float*>(planar.GetChannelBufferAddress(plane))[2], expected[plane]);

    // This conversion also reverses the colour order. Widening to 16 bits multiplies by 257, which
    // maps 255 exactly to 65535.
    const Tiles wider(VYKSimpleTileImage::CreateTileImage(
        {3, 1}, kSampleType16u, kSampleLayoutBGRA_Interlaced, 2, VYKTileImage::LeaveUninitialized));
    EXPECT_TRUE(wider->PasteSync(nullptr, *tiles, Rect(0, 0, 3, 1)));
    wider->LockingImage_throws(1, VYKTileImage::Read, [](VYKImage& image) {
        // Addresses count from the full image's origin even inside a locked tile, so x = 2 is
        // reached by skipping two pixels of four samples.
        const auto* pixel = static_cast<std::uint16_t*>(image.GetChannelBufferAddress(0)) + 2 * 4;
        EXPECT_EQ(std::vector<int>(pixel, pixel + 4),
                  (std::vector<int>{108 * 257, 107 * 257, 106 * 257, 65535}));
    });
}

TEST(VYKTileImageCopy, PadsWithBlack)
{
    const Tiles tiles = Gray16u(1).MakeTiles(32);
    VYKImageLocal padded;
    // The first rectangle says which pixels to copy, the second how large the result is. The
    // second runs to x = 238, past the source's width, so padding must not depend on source tiles
    // being there.
    ASSERT_TRUE(tiles->CreateCopySubImageSync_Padded(nullptr, Rect(40, 40, 10, 10), Rect(38, 39, 200, 12),
                                                     padded, kSampleType16u, kSampleLayoutY));
    const auto pixels = padded.GetSubPixelData(Rect(38, 39, 200, 12));
    ASSERT_TRUE(pixels);
    for (int y = 39; y < 51; ++y)
        for (int x = 38; x < 238; ++x)
        {
            // The pixel data starts at the corner of the padded rectangle, so both coordinates are
            // reduced by (38, 39) before indexing.
            const auto* row = static_cast<std::byte*>(pixels->Buffer(0)) + (y - 39) * pixels->RowStride();
            const bool isInside = Rect(40, 40, 10, 10).Contains(Point2D_T<int>{x, y});
            ASSERT_EQ(reinterpret_cast<const std::uint16_t*>(row)[x - 38], isInside ? SampleAt(x, y, 1) : 0);
        }
}

TEST(VYKTileImageCopy, CutsOutAnImage)
{
    const VykTest::LogCapture log;
    const Tiles tiles = Gray16u(1).MakeTiles(32);
    // 50 x 50 is cut to what is left of the image, 150 - 140 and 110 - 100, so 10 x 10.
    const Tiles part(tiles->CreateSubTileImage(Rect(140, 100, 50, 50)));
    ASSERT_TRUE(part);
    EXPECT_EQ(part->Size(), Size(10, 10));
    part->LockingImage_throws(0, VYKTileImage::Read, [](VYKImage& image) {
        // The cut-out has coordinates of its own: its pixel (0, 0) is the source's (140, 100).
        EXPECT_EQ(*static_cast<std::uint16_t*>(image.GetChannelBufferAddress(0)), SampleAt(140, 100, 1));
    });
    // Column 150 is the first one past the image, so nothing remains to cut out.
    EXPECT_EQ(tiles->CreateSubTileImage(Rect(150, 0, 5, 5)), nullptr);
}

TEST(VYKTileImageCopy, ReportsWhatItDoesNotCopy)
{
    const VykTest::LogCapture log;
    const Tiles tiles = Gray16u(1).MakeTiles(32);
    const Tiles other = Gray16u(0).MakeTiles(32);
    Gray16u image(0);
    VYKImageLocal created;
    // Copying or pasting an empty region counts as success and is merely logged. Creating an image
    // for it fails, because an image without pixels cannot be allocated.
    const Rect outside(kWidth, 0, 5, 5);
    const struct
    {
        std::function<bool()> call;
        bool result;
        const char* message;
    } cases[] = {
        {[&] { return tiles->CopySubImage(nullptr, outside, image.Get()); }, true,
         "DEBUG VYKTileImage::CreateCopySubImageJobs:"},
        {[&] { return tiles->PasteSubImage(nullptr, outside, image.Get()); }, true,
         "WARNING VYKTileImage::CreatePasteSubImageJobs:"},
        {[&] { return tiles->Copy(nullptr, outside, *other, {}); }, true,
         "WARNING VYKTileImage::CreateCopyJobs:"},
        {[&] { return tiles->CreateCopySubImageSync(nullptr, outside, created); }, false, " empty region"},
        {[&] {
             // Nine columns shifted by 145 would end at 154, past the target's 150. The part that
             // fits is not reported as success.
             return tiles->CopySubImage(nullptr, Rect(0, 0, 9, 9), image.Get(), {kWidth - 5, 0});
         },
         false, " cannot copy tile"},
    };
    for (const auto& c : cases)
    {
        EXPECT_EQ(c.call(), c.result);
        EXPECT_TRUE(log.Contains(c.message)) << c.message;
    }
    // A failed copy leaves its tiles free.
    VYKImage* tile = nullptr;
    // Tile 0 contains the whole 9 x 9 rectangle of the last case, so a lock left behind by that
    // copy would block this one.
    EXPECT_TRUE(tiles->LockImage(0, VYKTileImage::WriteFull, tile));
}

/// Threads copy their own bands back and forth between two images, whose tiles they share.
TEST(VYKTileImageCopy, GivesTheSameOnManyThreads)
{
    // Each band has 11 rows while tiles are 32 or 48 high, so several threads lock the same tile
    // but write different rows of it. Since the bands do not overlap, the order of the threads
    // must not affect the result.
    constexpr int bandCount = 10, bandHeight = kHeight / bandCount;
    const auto work = [](VYKTileImage& first, VYKTileImage& second, int band, int rounds) {
        const VYKPatch patch(Rect(0, band * bandHeight, kWidth, bandHeight));
        // The start column differs per band. The furthest shifted pixel is below 9 + 75 + 3 = 87,
        // so nothing is lost at the right edge.
        const VYKPatch half(Rect(band, band * bandHeight, kWidth / 2, bandHeight));
        VYKImageLocal copy;
        for (int round = 0; round < rounds; ++round)
        {
            EXPECT_TRUE(first.Copy(nullptr, patch, second, {}));
            EXPECT_TRUE(second.Copy(nullptr, half, first, {3, 0}));
            // Going through 8 bits loses precision, so samples change from round to round. The
            // final values cannot be written down as a formula, which is why a sequential run
            // supplies them.
            EXPECT_TRUE(second.CreateCopySubImageSync(nullptr, patch, copy, kSampleType8u, kSampleLayoutY));
            EXPECT_TRUE(first.PasteSubImage(nullptr, half, copy, {1, 0}));
        }
    };
    const auto run = [&](bool inParallel) {
        const Tiles first = Gray16u(1).MakeTiles(32);
        const Tiles second(VYKSimpleTileImage::CreateTileImage(kBounds.GetSize(), kSampleType32f,
                                                               kSampleLayoutY, 48, VYKTileImage::FillBlack));
        std::vector<std::thread> threads;
        for (int band = 0; band < bandCount; ++band)
            if (inParallel)
                threads.emplace_back([&, band] { work(*first, *second, band, 20); });
            else
                work(*first, *second, band, 20);
        // The threads refer to the tiles by reference, so they have to end before the result is
        // read and the tiles are destroyed.
        for (std::thread& thread : threads)
            thread.join();
        const Gray16u result(*first);
        std::vector<std::uint16_t> samples;
        // Rows are appended one at a time to leave out padding, whose bytes would make equal
        // images differ.
        for (int y = 0; y < kHeight; ++y)
            samples.insert(samples.end(), &result(0, y), &result(0, y) + kWidth);
        return samples;
    };
    // The reference runs band after band on this thread, before any pool or toggle is involved.
    const std::vector<std::uint16_t> expected = run(false);
    for (const bool createTogether : {false, true})
        for (const bool withPool : {false, true})
        {
            const VykTest::LogCapture log(LogLevel::Warning);
            std::optional<ScopedFramework> framework;
            if (withPool) framework.emplace(4);
            const auto key = FeatureToggles::Key::EnableMultiThreadFriendlyAllocation;
            if (createTogether) FeatureToggles::Enable(key);
            EXPECT_EQ(run(true), expected);
            // Toggles stay set beyond this scope, so it is switched off even when it was not
            // enabled, to keep later passes and tests unaffected.
            FeatureToggles::Disable(key);
        }
}

TEST(VYKFormatConverterTileImage, ConvertsTilesWhenTheyAreLocked)
{
    const VykTest::LogCapture log;
    // Two tiles of two pixels. The converter takes this image by reference and reads from it
    // later, so the source is declared first and destroyed last.
    VYKSimpleTileImage source({4, 1}, kSampleType8u, kSampleLayoutY, 2, VYKTileImage::FillBlack);
    VYKFormatConverterTileImage converter(source, kSampleType16u, kSampleLayoutYA_Planar);
    const auto setFirst = [&](std::uint8_t value) {
        source.LockingImage_throws(0, VYKTileImage::WriteFull, [=](VYKImage& image) {
            *static_cast<std::uint8_t*>(image.GetChannelBufferAddress(0)) = value;
        });
    };
    const auto expectPixel = [&](int x, int gray) {
        // Dividing by the tile width finds the tile; x itself stays the index, because addresses
        // count from the image's origin.
        converter.LockingImage_throws(x / 2, VYKTileImage::Read, [=](VYKImage& image) {
            EXPECT_EQ(static_cast<std::uint16_t*>(image.GetChannelBufferAddress(0))[x], gray);
            EXPECT_EQ(static_cast<std::uint16_t*>(image.GetChannelBufferAddress(1))[x], 65535);
        });
    };
    setFirst(1);
    expectPixel(0, 257);
    expectPixel(3, 0);
    // The first tile was already converted and is kept, so the new source value does not show
    // until Purge discards it. Then 2 * 257 = 514 appears.
    setFirst(2);
    expectPixel(0, 257);
    converter.Purge();
    expectPixel(0, 514);

    source.Validate(Rect(0, 0, 2, 1));
    // The converter takes over the source's valid area: the first tile, not the whole image.
    converter.Validate();
    Region valid;
    converter.GetValidPatch(valid);
    EXPECT_EQ(valid, Region(0, 0, 2, 1));

    VYKImage* tile = nullptr;
    const VYKFormatConverterTileImage impossible(source, kSampleType8u, kSampleLayoutCMYK_Planar);
    // Conversion happens on locking, so an unsupported target format is not noticed at
    // construction but makes the lock fail.
    EXPECT_FALSE(impossible.LockImage(1, VYKTileImage::Read, tile));
    EXPECT_TRUE(log.Contains("cannot copy convert tile 1"));
}

TEST(VYKTileImageTransform, FillsANewImage)
{
    const VYKSimpleTileImage source({100, 70}, kSampleType8u, kSampleLayoutY, 32, VYKTileImage::FillBlack);
    // Source and target have different sample sizes and may have different strides, so each row is
    // located separately on both sides. Black input gives 0 + 0.5 for each pixel.
    const auto fill = [](const VYKImage& input, VYKImage& output) {
        const auto from = input.GetPixelData();
        const auto to = output.GetPixelData();
        for (int y = 0; y < to->Height(); ++y)
            for (int x = 0; x < to->Width(); ++x)
                reinterpret_cast<float*>(static_cast<std::byte*>(to->Buffer(0)) + y * to->RowStride())[x] =
                    static_cast<const std::uint8_t*>(from->Buffer(0))[y * from->RowStride() + x] + 0.5f;
    };
    const auto expectHalf = [](const Tiles& tiles) {
        std::array<float, 3> average;
        // The count is 100 * 70 pixels, which shows that no tile was skipped. Exact comparison
        // works because 0.5 has an exact float form, and a gray image reports its level in all
        // three channels.
        EXPECT_EQ(tiles->GetAverageRGB(Rect(0, 0, 100, 70), average), 7000u);
        EXPECT_EQ(average, (std::array{0.5f, 0.5f, 0.5f}));
    };
    const VykTest::LogCapture log;
    expectHalf(source.TransformedImage_throws(kSampleType32f, kSampleLayoutY, fill));
    // The parallel variant needs a pool and throws while no framework exists, so this check must
    // come before the framework is created.
    EXPECT_THROW(source.ParallelTransformedImage_throws(kSampleType32f, kSampleLayoutY, fill),
                 std::runtime_error);
    const ScopedFramework framework(2);
    expectHalf(source.ParallelTransformedImage_throws(kSampleType32f, kSampleLayoutY, fill));
    const auto fail = [](const VYKImage&, VYKImage&) { throw std::runtime_error("no"); };
    // The exception is thrown inside a tile's work and has to reach the caller, whichever thread
    // ran it.
    EXPECT_THROW(source.ParallelTransformedImage_throws(kSampleType32f, kSampleLayoutY, fail),
                 std::runtime_error);
    // Just the source is left, so the results, including the one abandoned after the exception,
    // have been released.
    EXPECT_EQ(VYKTileImage::GetInstancesCount(), 1);
}

TEST(VYKTileImageTransform, MayReadNeighbours)
{
    constexpr auto parallelCreation = FeatureToggles::Key::EnableMultiThreadFriendlyAllocation;
    const ScopedFramework framework(4);
    for (const bool inParallel : {false, true})
    {
        if (inParallel) FeatureToggles::Enable(parallelCreation);
        const Tiles source = Gray16u(1).MakeTiles(16);
        // The callback itself starts a copy that may use the pool, while pool threads are running
        // the callback. If the inner copy waited for a free thread, all of them could end up
        // waiting for each other.
        const auto blur = [&](const VYKImage&, VYKImage& output) {
            Gray16u around(0);
            const Rect tile = output.GetValidRect();
            // A tile of 16 grown by 9 on each side needs 34 x 34 pixels and so reads from its
            // neighbours. At the image's border the grown rectangle sticks out and is clipped. The
            // samples read here are not used; the copy below fills the output.
            ASSERT_TRUE(source->CopySubImage(nullptr, tile.GetInflatedRect(9), around.Get()));
            ASSERT_TRUE(source->CopySubImageSync(nullptr, tile, output));
        };
        const Tiles copy = source->ParallelTransformedImage_throws(kSampleType16u, kSampleLayoutY, blur);
        ExpectPixels(Gray16u(*copy), kBounds, {}, 1, 0);
        FeatureToggles::Disable(parallelCreation);
    }
}

TEST(VYKTileImageCopy, NeedsNoFreeThread)
{
    const ScopedFramework framework(2);
    ThreadPool& pool = framework.GetInstance()->GetExecutionThreadPool();
    const Gray16u gray(1);
    const Tiles source = gray.MakeTiles(32);
    const Tiles target = Gray16u(2).MakeTiles(32);
    Gray16u pixels(0);

    // All threads wait until this one has finished.
    VYKSemaphore begun, done;
    std::atomic<int> released = 0;
    // Waiting for each task to begin before adding the next makes sure that each one holds a
    // different thread.
    for (unsigned i = 0; i < pool.Count(); ++i)
    {
        pool.Add(std::make_unique<RunnableFunction>([&] {
                     begun.Post(1);
                     // The wait adds 1 if it was ended by a post and 0 if it timed out. The limit
                     // makes a blocked copy fail the test after a while instead of hanging it.
                     released += done.TimedWait(std::chrono::seconds(5));
                 }),
                 0);
        begun.Wait();
    }
    // From here on no pool thread is available, so the calling thread has to do the work of each
    // call itself.
    EXPECT_TRUE(source->CopySubImage(nullptr, kBounds, pixels.Get()));
    EXPECT_TRUE(source->Copy(nullptr, kBounds, *target, {}));
    EXPECT_TRUE(target->PasteSubImage(nullptr, kBounds, pixels.Get(), {}));
    EXPECT_TRUE(source->ParallelTransformedImage_throws(kSampleType16u, kSampleLayoutY,
                                                        [](const VYKImage&, VYKImage&) {}));
    EXPECT_TRUE(ProcessRowBands(100, 10, [](int, int) { return true; }));
    done.Post(2);
    // Stopping first lets the tasks finish: they use the semaphores and the counter of this scope.
    // A sum of 2 then shows that the copies ended before either wait ran out.
    pool.Stop();
    EXPECT_EQ(released, 2);
}

TEST(VYKTileImageStatistics, MeasuresRectangles)
{
    VYKImageLocal gray(100, 80, kSampleType8u, kSampleLayoutY);
    ASSERT_TRUE(VYKImage_Create(&gray, ""));
    // The upper 40 rows have level 51 / 255 = 0.2, the lower 40 have 102 / 255 = 0.4.
    for (int y = 0; y < 80; ++y)
        std::fill_n(static_cast<std::uint8_t*>(gray.GetChannelBufferAddress(0)) + y * gray.GetRowByteSize(),
                    100, y < 40 ? 51 : 102);
    const Tiles tiles(VYKSimpleTileImage::CreateTileImage(nullptr, gray, 32));

    std::array<float, 3> rgb;
    // Clipping leaves 10 columns by 20 rows, 200 pixels. Half lie above row 40 and half below, so
    // the mean of 0.2 and 0.4 is 0.3.
    EXPECT_EQ(tiles->GetAverageRGB(Rect(90, 30, 50, 20), rgb), 200u);
    EXPECT_FLOAT_EQ(rgb[1], 0.3f);
    EXPECT_FLOAT_EQ(tiles->GetAverageGrayLevel(Rect(0, 0, 10, 10)).value(), 0.2f);
    float hue = 0;
    EXPECT_TRUE(tiles->GetAverageHue(Rect(0, 50, 10, 10), hue));
    // In a gray image the level is read as a part of the full circle: 0.4 * 360 = 144.
    EXPECT_NEAR(hue, 144, 0.01);

    // Positions count from the image's corner, whatever rectangle is searched.
    const auto found = tiles->GetPositionFromGrayLevel(Rect(20, 10, 50, 60), 0.4f, {30, 12}, 0.01f);
    ASSERT_TRUE(found);
    EXPECT_EQ(*found, (Point2D_T<float>{30, 40}));

    const VykTest::LogCapture log;
    // With no pixels to measure, the count is 0 and the earlier average is overwritten with zeros.
    EXPECT_EQ(tiles->GetAverageRGB(Rect(200, 0, 5, 5), rgb), 0u);
    EXPECT_EQ(rgb, (std::array<float, 3>{}));
    EXPECT_TRUE(log.Contains("ERROR VYKTileImage::GetAverageRGB:"));
    const VYKSimpleTileImage colour({5, 5}, kSampleType8u, kSampleLayoutRGB_Planar, 5,
                                    VYKTileImage::FillBlack);
    // A gray level needs a gray image, so three colour planes give no value, even though they are
    // all black.
    EXPECT_FALSE(colour.GetAverageGrayLevel(colour.Bounds()));
    EXPECT_TRUE(log.Contains("can't copy subimage"));
    // The rectangle has level 0.2, a hue of 72, which is far outside 10 plus or minus 1.
    EXPECT_FALSE(tiles->GetPositionFromHueValue(Rect(0, 0, 5, 5), 10, {}, 1));
}
