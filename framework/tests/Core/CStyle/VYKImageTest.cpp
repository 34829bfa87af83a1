/*
 * Exercises how an image lays out, shares, moves and gives up its pixel memory and its properties.
 * Most tests create an image, write a byte or a tag through the helpers, change or hand over the
 * image, and then look at plane addresses and values to see whether memory was kept, copied or
 * dropped. Several keep the described size and the allocated memory apart on purpose, because the
 * size can be changed without allocating anything.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Values/Value.h>

#include "Support/LogCapture.h"

#include <cstring>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

constexpr VYKPropertyID kArtist = {0, 315};

// The address is that of pixel (0, 0) of the full image. When memory covers just a rectangle of
// it, this address lies before the allocated pixels, so add the offset of a valid pixel before
// reading or writing.
unsigned char& FirstByte(VYKImage& image, unsigned int plane = 0)
{
    return *static_cast<unsigned char*>(image.GetChannelBufferAddress(plane));
}

std::string GetArtist(const VYKImage& image) { return image.GetExif().GetTagValue(kArtist).AsString(); }

void SetArtist(VYKImage& image, const char* artist) { image.GetExif().SetTagValue(kArtist, Value(artist)); }

}  // namespace

TEST(VYKImage, AlignsRowsAndPlanes)
{
    // Rows are rounded up to the alignment: 10 * 3 = 30 bytes become 32, and three rows make 96.
    // An alignment of 0 gives the same result as 32. For 16-bit planes 10 * 2 = 20 also becomes
    // 32, and four planes in a single block take 4 * 96 = 384.
    const struct
    {
        SampleType type;
        SampleLayout layout;
        std::uint64_t alignment;
        bool multiBuffer;
        int rowSize;
        std::uint64_t blockSize;
    } cases[] = {
        {kSampleType8u, kSampleLayoutRGB_Interlaced, 32, true, 32, 96},
        {kSampleType8u, kSampleLayoutRGB_Interlaced, 1, true, 30, 90},
        {kSampleType8u, kSampleLayoutRGB_Interlaced, 0, true, 32, 96},
        {kSampleType16u, kSampleLayoutRGBA_Planar, 32, true, 32, 96},
        {kSampleType16u, kSampleLayoutRGBA_Planar, 32, false, 32, 384},
    };
    for (const auto& c : cases)
    {
        VYKImage image(10, 3, c.type, c.layout, c.alignment);
        image.SetMultiBufferAllocation(c.multiBuffer);
        EXPECT_TRUE(image.AllocatePixelBuffer("test"));
        EXPECT_EQ(image.GetRowByteSize(), c.rowSize);
        EXPECT_EQ(image.GetAllocatedBufferSize(0), c.blockSize);
        // The alignment is asked from the image because the requested one may be 0, which cannot
        // be a divisor.
        EXPECT_EQ(
            reinterpret_cast<std::uintptr_t>(image.GetChannelBufferAddress(0)) % image.GetRowAlignment(), 0u);
        // Subtracting addresses makes sense only inside one block, so the distance is not computed
        // when planes are allocated separately.
        EXPECT_TRUE(c.multiBuffer || &FirstByte(image, 3) - &FirstByte(image) == 3 * 96);
        EXPECT_THROW(image.GetAllocatedBufferSize(4), std::out_of_range);
    }
}

TEST(VYKImage, RefusesImpossibleAllocations)
{
    const VykTest::LogCapture log;
    EXPECT_FALSE(VYKImage(0, 3, kSampleType8u, kSampleLayoutY).AllocatePixelBuffer(""));
    EXPECT_TRUE(log.Contains(
        "'GetWidth() > 0 && GetHeight() > 0 && \"cannot allocate null size\"' precondition failed."));
    // 24 is a multiple of 8 but not a power of 2.
    EXPECT_FALSE(VYKImage(4, 3, kSampleType8u, kSampleLayoutY, 24).AllocatePixelBuffer(""));
    EXPECT_TRUE(log.Contains("\"row alignment must be a power of 2\""));
    // The product 4 * 10^18 still fits in 64 bits, so the multiplication does not overflow and the
    // allocation itself has to fail. In the next case a row of 2 * 10^9 * 4 bytes is already too
    // large for an int.
    EXPECT_FALSE(
        VYKImage(2'000'000'000, 2'000'000'000, kSampleType8u, kSampleLayoutY).AllocatePixelBuffer(""));
    EXPECT_FALSE(VYKImage(2'000'000'000, 1, kSampleType32f, kSampleLayoutY).AllocatePixelBuffer(""));

    VYKImage image(4, 3, kSampleType8u, kSampleLayoutY);
    EXPECT_FALSE(VYKImage_Create(&image, 0, 7, kSampleType16u, kSampleLayoutRGB_Planar, nullptr, ""));
    EXPECT_TRUE(
        log.Contains("VYKImage_Create Cannot create image of dimensions 0 x 7 - pixel format/size "
                     "SampleLayoutRGB_Planar / SampleType16u - ROI none"));
    // A failed creation leaves the image empty; the earlier 4 x 3 is gone.
    EXPECT_EQ(image.GetSize(), Size());
}

TEST(VYKImage, HoldsOnlyTheRectangleOfAVirtualImage)
{
    VYKImage image(100, 50, kSampleType8u, kSampleLayoutY, 32);
    const Rect rect(8, 4, 16, 2);
    ASSERT_TRUE(image.AllocatePixelBuffer(&rect, "tile"));
    // Memory is needed for the rectangle alone: 16 bytes per row, aligned to 32, times 2 rows.
    EXPECT_EQ(image.GetAllocatedBufferSize(0), 64u);
    EXPECT_EQ(image.GetValidRect(), rect);
    const auto pixels = image.GetPixelData();
    // The first held pixel is 4 rows of 32 bytes and 8 columns after the full image's origin. The
    // stride follows the rectangle's width, not the full width of 100.
    EXPECT_EQ(pixels->Buffer(0), &FirstByte(image) + 4 * 32 + 8);
    std::memset(pixels->Buffer(0), 7, 64);

    VYKImage clone;
    EXPECT_TRUE(VYKImage_Clone(&image, &clone));
    // Row 5, column 23 is the last pixel of the rectangle (4 + 2 - 1 and 8 + 16 - 1), so the clone
    // must keep both the offset and the whole content.
    EXPECT_EQ((&FirstByte(clone))[5 * 32 + 23], 7);
}

TEST(VYKImage, ForgetsTheOldPixelsWhenItIsReused)
{
    VYKImage image(4000, 4000, kSampleType8u, kSampleLayoutY);
    const Rect rect(3000, 3000, 500, 500);
    ASSERT_TRUE(image.Create(&rect, ""));
    // The rectangle started at (3000, 3000). If its offset survived Destroy, plane addresses of
    // the next, smaller image would point outside its memory.
    image.Destroy();
    EXPECT_EQ(image.GetValidRect(), Rect());
    image.SetSize(Size(1000, 1000));
    ASSERT_TRUE(image.Create(nullptr, ""));
    EXPECT_EQ(image.GetValidRect(), Rect(0, 0, 1000, 1000));
    EXPECT_EQ(&FirstByte(image), image.GetPixelData()->Buffer(0));

    // The sizes outgrow the first allocation in height, in width and in both, so a check of one
    // dimension is not enough.
    for (const Size& size : {Size(100, 4000), Size(2000, 100), Size(2000, 4000)})
    {
        ASSERT_TRUE(VYKImage_Create(&image, 100, 100, kSampleType8u, kSampleLayoutRGB_Planar, nullptr, ""));
        // This changes the description while the memory still fits 100 x 100. Moving the planes
        // now would copy more than was allocated, so the switch below must leave them in place.
        image.SetSize(size);
        const void* const plane = image.GetChannelBufferAddress(0);
        image.SetMultiBufferAllocation(!image.GetMultiBufferAllocation());
        EXPECT_EQ(image.GetChannelBufferAddress(0), plane) << "nothing to move";
        image.SetMultiBufferAllocation(true);
        ASSERT_TRUE(VYKImage_Create(&image, size, kSampleType8u, kSampleLayoutRGB_Planar, nullptr, ""));
        EXPECT_GE(image.GetAllocatedBufferSize(2),
                  std::uint64_t{1} * image.GetRowByteSize() * size.GetHeight());
        EXPECT_GE(image.GetRowByteSize(), size.GetWidth());
    }

    VYKImageLocal part(4000, 4000, kSampleType8u, kSampleLayoutY);
    ASSERT_TRUE(part.Create(&rect, ""));
    // The rectangle passed in belongs to the image being recreated. It has to be read before the
    // image is reset, or the new image would lose its offset. Reset with itself as source, below,
    // has the same condition.
    ASSERT_TRUE(VYKImage_Create(&part, part.GetSize(), kSampleType16s, kSampleLayoutY,
                                &part.GetVirtualFullResRect(), ""));
    EXPECT_EQ(part.GetValidRect(), rect);
    ASSERT_TRUE(part.Reset(part, &part.GetVirtualFullResRect()));
    EXPECT_EQ(part.GetValidRect(), rect);
}

TEST(VYKImage, KeepsPixelsWhenPlanesMove)
{
    VYKImage image;
    ASSERT_TRUE(VYKImage_Create(&image, 10, 3, kSampleType8u, kSampleLayoutRGB_Planar, nullptr, ""));
    FirstByte(image, 2) = 42;
    const void* plane = image.GetChannelBufferAddress(0);
    // Creating again with the same size and format reuses the memory.
    EXPECT_TRUE(VYKImage_Create(&image, 10, 3, kSampleType8u, kSampleLayoutRGB_Planar, nullptr, ""));
    EXPECT_EQ(image.GetChannelBufferAddress(0), plane);

    // The planes are now gathered into one block, and their content has to move with them. Each
    // takes 3 * 32 = 96 bytes, so plane 2 starts at 192.
    image.SetMultiBufferAllocation(false);
    EXPECT_EQ(FirstByte(image, 2), 42);
    EXPECT_EQ(image.GetAllocatedBufferSize(0), 3u * 96);
    EXPECT_EQ(&FirstByte(image, 2) - &FirstByte(image), 2 * 96);
}

TEST(VYKImage, CopiesSharePixelsButNotOwnedProperties)
{
    VYKImage image;
    ASSERT_TRUE(VYKImage_Create(&image, 10, 3, kSampleType8u, kSampleLayoutY, nullptr, ""));
    SetArtist(image, "Ada");
    FirstByte(image) = 1;

    VYKImage copy = image;
    VYKImage clone = image;
    // The clone starts out sharing its pixels with the source, so cloning has to give it new
    // memory first; writing into the current memory would leave the two tied together.
    ASSERT_TRUE(VYKImage_Clone(&image, &clone));
    SetArtist(image, "Bob");
    FirstByte(image) = 2;
    EXPECT_EQ(FirstByte(copy), 2);
    EXPECT_EQ(GetArtist(copy), "Ada");
    EXPECT_EQ(FirstByte(clone), 1);
    EXPECT_EQ(GetArtist(clone), "Ada");

    // Nothing of the former content may stay behind.
    copy = VYKImage();
    EXPECT_FALSE(copy.GetExif().HasTag(kArtist));
}

TEST(VYKImage, SharesBorrowedProperties)
{
    VYKImage owner;
    VYKImage borrower;
    SetArtist(owner, "Ada");
    EXPECT_TRUE(borrower.SetExifPointer(&owner.GetExif(), false));
    // Copying an image that borrows its properties passes on the link, not a snapshot, so the
    // owner's later change to "Bob" shows in the copy.
    const VYKImage copy = borrower;
    SetArtist(owner, "Bob");
    EXPECT_EQ(GetArtist(copy), "Bob");

    EXPECT_FALSE(borrower.UnsetExifPointer(true));
    EXPECT_FALSE(borrower.GetExif().IsValid());
    // The copy can still read the properties after their owner has let go of them, so their
    // lifetime does not depend on the owner.
    EXPECT_TRUE(owner.UnsetExifPointer(true));
    EXPECT_EQ(GetArtist(copy), "Bob");
}

TEST(VYKImage, LocalImagesTakeOverContent)
{
    VYKImage image;
    ASSERT_TRUE(VYKImage_Create(&image, 10, 3, kSampleType8u, kSampleLayoutY, nullptr, ""));
    SetArtist(image, "Ada");
    const void* plane = image.GetChannelBufferAddress(0);

    VYKImageLocal local;
    // Reset moves instead of sharing: the same plane address turns up in the target, and the
    // source is left without memory or tags.
    EXPECT_TRUE(local.Reset(image));
    EXPECT_EQ(local.GetChannelBufferAddress(0), plane);
    EXPECT_EQ(GetArtist(local), "Ada");
    EXPECT_FALSE(image.HasMemoryBuffers());
    EXPECT_FALSE(image.GetExif().HasTag(kArtist));

    // Resetting an image from itself must not empty it, as a plain move followed by clearing the
    // source would.
    EXPECT_TRUE(local.Reset(local, nullptr));
    EXPECT_EQ(local.GetSize(), Size(10, 3));
}

TEST(VYKImage, SubImagesKeepThePixelsAlive)
{
    VYKImage part;
    {
        VYKImage image;
        ASSERT_TRUE(VYKImage_Create(&image, 10, 3, kSampleType8u, kSampleLayoutY, nullptr, ""));
        (&FirstByte(image))[2 * 32 + 4] = 9;
        // The 100 x 100 request is clipped to what lies right of column 4 and below row 2, so 6 x
        // 1 pixels remain. The part is read after the source has gone out of scope and therefore
        // has to share ownership of the memory.
        EXPECT_TRUE(image.GetSubImage(part, 4, 2, 100, 100));
    }
    EXPECT_EQ(part.GetSize(), Size(6, 1));
    EXPECT_EQ(FirstByte(part), 9);
}

TEST(VYKImage, GivesNoPixelsBeyondItsMemory)
{
    const VykTest::LogCapture log;
    VYKImage image;
    ASSERT_TRUE(VYKImage_Create(&image, 10, 3, kSampleType8u, kSampleLayoutY, nullptr, ""));
    // The description now claims 300 rows while memory exists for 3, so whole-image and
    // whole-plane access is refused.
    image.SetSize(Size(10, 300));
    VYKImage part;
    VYKBuffer plane;
    image.GetChannelBuffer(plane, 0);
    EXPECT_TRUE(image.GetPixelData()->IsInvalid());
    EXPECT_EQ(plane.GetChannelBufferAddress(0), nullptr);
    // Row 2 is the last with memory, so the first request starts inside and runs out; the second
    // lies wholly beyond. Both fit the described size, which makes the memory the deciding limit.
    // Rows 1 and 2 are still available afterwards.
    for (const int y : {2, 200})
    {
        EXPECT_FALSE(image.GetSubImage(part, 0, y, 10, 2));
        EXPECT_EQ(image.GetSubPixelData(Rect(0, y, 10, 2)), nullptr);
        EXPECT_FALSE(image.GetVirtualFullResView(Rect(0, y, 10, 2)));
    }
    EXPECT_TRUE(image.GetSubImage(part, 0, 1, 10, 2));
}
