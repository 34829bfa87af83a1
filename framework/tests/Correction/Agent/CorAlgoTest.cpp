/*
 * Checks when a correction algorithm may keep its output image and which image a shared allocator
 * hands out next. The first test drives one algorithm through a chain of requests, so each
 * expectation depends on the image the request before it left behind. The allocator tests do the
 * same with the order of turns, comparing image pointers and shared buffers.
 */
#include <Vyk/Correction/Agent/CorAlgo.h>
#include <Vyk/Correction/Agent/OutputImageAllocator.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

struct TileAlgo : CCorAlgoBase
{
    ~TileAlgo() override { delete image; }
    bool Correct(VYKImage*, VYKImage*&, const Rect*) override { return false; }
    bool IsVFRSupported() const override { return true; }
    bool IsInPlace() const override { return isInPlace; }

    /// Whether the image of the call before served again.
    bool Reuses(const VYKImageInfo& info, const Rect* outputROI = nullptr, const Rect* inputROI = nullptr)
    {
        // The copy shares the buffers instead of duplicating pixels, otherwise the comparison
        // after the allocation could not succeed.
        const VYKImage before = image ? *image : VYKImage();
        EXPECT_TRUE(AllocateOutputImage(image, info, outputROI, inputROI));
        return image && ShareSameBuffers(before, *image);
    }

    VYKImage* image = nullptr;
    bool isInPlace = false;
};

TEST(CorAlgo, KeepsItsImageWhileFormatAndRegionFit)
{
    const VykTest::LogCapture log;
    TileAlgo algo;
    const VYKImageInfo gray(200, 200, kSampleType8u, kSampleLayoutY);
    const Rect large(0, 0, 100, 100), inside(10, 10, 50, 50), across(90, 90, 20, 20);
    EXPECT_FALSE(algo.Reuses(gray, &large));
    // The region spans 10 to 60 and lies within the 0 to 100 already held.
    EXPECT_TRUE(algo.Reuses(gray, &inside));
    // This region reaches 110, past the 100 held, so new buffers are needed.
    EXPECT_FALSE(algo.Reuses(gray, &across, &large));
    EXPECT_EQ(algo.image->GetValidRect(), across);
    // In place, the valid region follows the input region instead of the output region.
    algo.isInPlace = true;
    EXPECT_FALSE(algo.Reuses(gray, &across, &large));
    EXPECT_EQ(algo.image->GetValidRect(), large);

    // Without regions the whole 200 by 200 is needed, although the info passed is the image that
    // covers only the large region.
    EXPECT_FALSE(algo.Reuses(*algo.image));
    EXPECT_FALSE(algo.image->IsVirtualFullRes());
    EXPECT_TRUE(algo.Reuses(gray, &across, &across));
    EXPECT_FALSE(algo.Reuses({200, 200, kSampleType8u, kSampleLayoutRGB_Interlaced}));
    EXPECT_FALSE(algo.Reuses({200, 200, kSampleType16u, kSampleLayoutRGB_Interlaced}));

    // An empty description still counts as success but leaves no image, so the result of Reuses
    // says nothing here.
    algo.Reuses({});
    EXPECT_EQ(algo.image, nullptr);
}

TEST(OutputImageAllocator, TakesTurnsButNeverGivesTheImageBeingRead)
{
    CorAlgoOutputImageAllocator allocator;
    const VYKImageInfo info(8, 8, kSampleType8u, kSampleLayoutY);
    const auto next = [&] {
        VYKImage* image = nullptr;
        EXPECT_TRUE(allocator.Allocate(&info, image));
        return image;
    };
    VYKImage* const a = next();
    VYKImage* const b = next();
    EXPECT_NE(a, b);
    EXPECT_EQ(next(), a);
    EXPECT_EQ(next(), b);

    // It would be the turn of a, so b serves twice running, and then a third image has to step in.
    allocator.SetImageBeingRead(a);
    EXPECT_EQ(next(), b);
    VYKImage* const second = next();
    EXPECT_TRUE(second != a && second != b);
    EXPECT_TRUE(allocator.Owns(second));
    EXPECT_FALSE(allocator.Owns(nullptr));
}

TEST(OutputImageAllocator, GivesInterlacedPixelsTheirRoom)
{
    CorAlgoOutputImageAllocator allocator;
    const VYKImageInfo gray(8, 8, kSampleType16u, kSampleLayoutY);
    const VYKImageInfo interlaced(8, 8, kSampleType16u, kSampleLayoutRGB_Interlaced);
    VYKImage* image = nullptr;
    ASSERT_TRUE(allocator.Allocate(&gray, image) && allocator.Allocate(&gray, image));
    EXPECT_EQ(image->GetSampleType(), kSampleType16s);
    ASSERT_TRUE(allocator.Allocate(&interlaced, image));
    EXPECT_TRUE(*image == interlaced);
    EXPECT_FALSE(allocator.Allocate(nullptr, image));

    const VYKImage before = *image;
    // Gray takes the other image's turn, so the interlaced request returns to the image copied
    // above.
    ASSERT_TRUE(allocator.Allocate(&gray, image) && allocator.Allocate(&interlaced, image));
    EXPECT_TRUE(ShareSameBuffers(before, *image));

    // Equally many bits are not enough: the samples would be read with a wrong sign.
    const VYKImageInfo signedSamples(8, 8, kSampleType16s, kSampleLayoutRGB_Interlaced);
    ASSERT_TRUE(allocator.Allocate(&gray, image) && allocator.Allocate(&signedSamples, image));
    EXPECT_EQ(image->GetSampleType(), kSampleType16s);
}

}  // namespace
