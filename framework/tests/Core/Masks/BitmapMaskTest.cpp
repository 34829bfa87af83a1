/*
 * Checks masks whose weights come from stored bytes or from a bitmap of the host, and the buffer
 * of RasterizedMask. Dictionaries built by MakeBitmap go through a factory, which returns a mask,
 * or null together with a log message. The mask classes are also constructed directly, and there a
 * wrong image or region shows as a std::runtime_error. Weights are then read back by pixel
 * position, inside and just outside the covered area.
 */
#include <Vyk/Core/Masks/BitmapMask.h>
#include <Vyk/Core/Masks/RasterizedMask.h>
#include <Vyk/Diagnostics/PixelAccess.h>
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Core/Masks/MaskInput.h"
#include "Support/HostBitmap.h"
#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

// The dimensions are width, then height, and the bytes are the raw floats row by row. Nothing here
// compares the two, so tests can build dictionaries that contradict themselves.
Dictionary MakeBitmap(const char* type, const std::vector<int>& dimensions, const std::vector<float>& weights)
{
    ValueArray lengths;
    for (const int length : dimensions)
        lengths.Append(length);
    return {{"Type", type},
            {"Dimensions", lengths},
            {"Bytes", ByteArray(weights.data(), static_cast<int>(weights.size() * sizeof(float)))}};
}

std::shared_ptr<VYKImage> MakeImage(int width, int height, SampleType type, SampleLayout layout)
{
    // Created as VYKImageLocal and returned as a pointer to VYKImage. The shared pointer remembers
    // the type it was made with and destroys the object as such.
    auto image = std::make_shared<VYKImageLocal>();
    VYKImage_Create(image.get(), width, height, type, layout, nullptr, "");
    return image;
}

}  // namespace

TEST(BitmapMasks, ShowTheirBytes)
{
    for (const char* type : {"Bitmap", "BitmapWithLumaXStrength"})
    {
        const auto mask =
            InternalMaskFactory().Create(MakeBitmap(type, {2, 2}, {0.25f, 1, -0.5f, 1.5f}), {2, 2}, 0);
        ASSERT_NE(mask, nullptr);
        EXPECT_EQ(mask->GetType(), type);
        // The first entry fixes the element type that the braced ones after it take, so it has to
        // stay a written-out std::pair. The weights -0.5 and 1.5 must come back unclamped, and
        // positions outside the 2 x 2 bitmap read as 0.
        for (const auto& [position, weight] : {std::pair(Point2D_T<int>{0, 0}, 0.25f),
                                               {{1, 0}, 1.0f},
                                               {{0, 1}, -0.5f},
                                               {{1, 1}, 1.5f},
                                               {{2, 0}, 0.0f},
                                               {{0, -1}, 0.0f}})
            EXPECT_EQ(mask->ComputeWeight(position), weight);
        EXPECT_EQ(mask->ComputeLumaXStrength({1, 0}), 0);
        // This rectangle shares pixel (1, 1) with the bitmap, while the next one starts at column
        // 2, just past the last column.
        EXPECT_TRUE(mask->TestIntersection({1, 1, 5, 5}));
        EXPECT_FALSE(mask->TestIntersection({2, 0, 5, 5}));
    }
}

TEST(BitmapMasks, RefuseWrongDictionaries)
{
    const std::vector<float> weights(6);
    Dictionary withoutBytes = MakeBitmap("Bitmap", {3, 2}, weights);
    withoutBytes.RemoveValueForKey("Bytes");
    // The first dictionary breaks two rules, as 3 * 3 is neither the 6 pixels of the input nor the
    // number of floats, and the message about the input is the one expected. In the last case 5
    // floats make 20 bytes where 3 * 2 * 4 = 24 are declared.
    for (const auto& [dictionary, message] :
         {std::pair(MakeBitmap("Bitmap", {3, 3}, weights),
                    "dimension mismatch between bitmap fetched from params dictionary and input image "
                    "dimensions: got 3 * 3 expect 6"),
          {MakeBitmap("Bitmap", {3}, weights), "got unexpected number of values for dimensions"},
          {{{"Type", "Bitmap"}, {"Dimensions", 6}}, "can't extract the Dimensions parameter"},
          {withoutBytes, "can't extract the Bytes parameter"},
          {MakeBitmap("Bitmap", {3, 2}, std::vector<float>(5)),
           "got unexpected number of bytes compared to declared dimensions"}})
    {
        // A new capture for each case, so that a message from an earlier one cannot satisfy the
        // check.
        VykTest::LogCapture log;
        EXPECT_EQ(MaskBitmapFactory().Create(dictionary, {3, 2}, 0), nullptr);
        EXPECT_TRUE(log.Contains(std::string("Vyk::Utils::CreateFromByteArray ") + message)) << message;
    }
}

TEST(BitmapMasks, ShareTheHostsMask)
{
    const auto bitmap = MakeImage(1, 1, kSampleType32f, kSampleLayoutY);
    *static_cast<float*>(bitmap->GetChannelBufferAddress(0)) = 1;
    const auto mask = std::make_shared<AbsoluteBitmapMask>(bitmap, Region(0, 0, 1, 1), 0.8f);
    EXPECT_EQ(mask->ComputeLumaXStrength({0, 0}), 0.8f);

    Dictionary dictionary{{"Type", "Bitmap"}, {"AbsoluteBitmapMask", VykTest::Share(mask)}};
    // The factory hands back the very same mask object, even though the requested 7 x 7 size
    // differs from its 1 x 1 region.
    EXPECT_EQ(MaskBitmapFactory().Create(dictionary, {7, 7}, 0), mask);

    VykTest::LogCapture log;
    dictionary = MakeBitmap("Bitmap", {1, 1}, {0});
    // The Bytes in this dictionary are valid, but a value of the wrong type under
    // AbsoluteBitmapMask makes creation fail instead of falling back on them.
    dictionary.SetValueForKey("AbsoluteBitmapMask", 3);
    EXPECT_EQ(MaskBitmapFactory().Create(dictionary, {1, 1}, 0), nullptr);
    EXPECT_TRUE(log.Contains("Vyk::Utils::CreateFromImage - Unable to extract bitmap mask."));
}

TEST(BitmapMasks, TakeBitmapsOfTheHost)
{
    // The weights run from 1 to 12 row by row, so swapped or shifted rows give a wrong number, and
    // none equals the 0 of a position outside.
    const auto weights = MakeImage(3, 4, kSampleType32f, kSampleLayoutY);
    for (int i = 0; i < 12; ++i)
        SetImagePixel(*weights, i % 3, i / 3, i + 1, 0);
    for (const auto order : {VykTest::RowOrder::Packed, VykTest::RowOrder::BottomUp})
    {
        const VykTest::HostBitmap host(*weights, order);
        const AbsoluteBitmapMask mask(std::make_shared<VYKImage>(host.image), Region(0, 0, 3, 4), 1);
        for (int i = 0; i < 12; ++i)
            EXPECT_EQ(mask.ComputeWeight({i % 3, i / 3}), static_cast<float>(i + 1));
    }
}

TEST(BitmapMasks, ReadOnlyWeights)
{
    const auto bytes = MakeImage(1, 1, kSampleType8u, kSampleLayoutY);
    const auto colors = MakeImage(1, 1, kSampleType32f, kSampleLayoutRGB_Planar);
    // Without the strength variant an 8-bit image is accepted by the constructor and merely weighs
    // 0. The class tested below throws for it.
    EXPECT_EQ(AbsoluteBitmapMask(bytes, Region(0, 0, 1, 1), 1).ComputeWeight({0, 0}), 0);
    for (const auto& [image, condition] :
         {std::pair(std::shared_ptr<VYKImage>(), "m_data ; condition failed."),
          {bytes, "m_data->GetSampleType() == kSampleType32f ; condition failed."},
          {colors, "m_data->GetSampleLayout() == kSampleLayoutY ; condition failed."}})
        try
        {
            // Caught by hand because EXPECT_THROW would not compare the text. The cases follow the
            // conditions in turn: no image, a wrong sample type, then a right type with a wrong
            // layout.
            AbsoluteBitmapMaskWithLumaXStrength(image, {});
            ADD_FAILURE() << condition;
        }
        catch (const std::runtime_error& error)
        {
            EXPECT_STREQ(error.what(), condition);
        }
}

TEST(RasterizedMask, ReadsStrengthsInItsRegion)
{
    // Two separate rectangles, the second being the single pixel (5, 4).
    const Region region(std::vector<Rect>{{2, 1, 2, 2}, {5, 4, 1, 1}});
    for (const NeedsLumaXStrength needed : {NeedsLumaXStrength::No, NeedsLumaXStrength::Yes})
    {
        RasterizedMask mask(region, {8, 6}, needed, 0.25f);
        // Kept as char* because the row size is in bytes: four rows down and then float 5 is pixel
        // (5, 4), counted from the image's corner and not from the region's.
        auto* const plane = static_cast<char*>(mask.GetBuffer().GetChannelBufferAddress(
            needed == NeedsLumaXStrength::Yes ? RasterizedMask::kLumaXStrengthChannel
                                              : RasterizedMask::kWeightChannel));
        reinterpret_cast<float*>(plane + 4 * mask.GetBuffer().GetRowByteSize())[5] = 1;
        // With a strength channel the stored 1 is read back. Without one, a weight of 1 gives the
        // constant 0.25 from the constructor.
        EXPECT_FLOAT_EQ(mask.LumaXStrength({5, 4}), needed == NeedsLumaXStrength::Yes ? 1 : 0.25f);
        EXPECT_EQ(mask.LumaXStrength({6, 4}), 0);
        EXPECT_EQ(mask.LumaXStrength({2, 0}), 0);
    }
    EXPECT_EQ(RasterizedMask({}, {8, 6}, NeedsLumaXStrength::No, 1).LumaXStrength({0, 0}), 0);
    // The region is 9 pixels wide and the image 8, which the constructor must refuse.
    EXPECT_THROW(RasterizedMask(Region(0, 0, 9, 6), {8, 6}, NeedsLumaXStrength::No, 1), std::runtime_error);
}
