/*
 * Turns pixel buffers into images and copies rectangles of images back into buffers, checking the
 * samples, the metadata and the refusals. Most tests fill a buffer with known samples through
 * MakePixels, create an image from it, copy part of that image into a second buffer and read this
 * with GetSamples. A refused creation yields a null pointer and a refused copy yields false, and
 * in several cases the reason is then looked up in the captured log. The capture therefore has to
 * exist before the calls whose messages are wanted.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/AbstractImage.h>
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/PixelDataImage.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Support/LogCapture.h"

#include <climits>
#include <numeric>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

/// Samples count from 1.
PixelData MakePixels(SampleType type, SampleLayout layout, int width, int height)
{
    // Only 8-bit buffers get the counting samples. For other types the caller may rely on type,
    // layout and size, but not on the contents.
    PixelData pixels(type, layout, width, height, "");
    for (int plane = 0; plane < pixels.NumBuffers(); ++plane)
        if (type == kSampleType8u)
        {
            auto* samples = static_cast<std::uint8_t*>(pixels.Buffer(plane));
            // The count restarts at 1 in each plane and runs over whole row strides, so padding
            // would be numbered too. It wraps to 0 after 255.
            std::iota(samples, samples + height * pixels.RowStride(), 1);
        }
    return pixels;
}

// Reads the buffer as bytes, so it suits 8-bit samples only. The result holds ints so that it can
// be compared with vectors of plain int literals.
std::vector<int> GetSamples(const PixelData& pixels, int plane = 0)
{
    const auto* samples = static_cast<const std::uint8_t*>(pixels.Buffer(plane));
    return {samples, samples + pixels.Height() * pixels.RowStride()};
}

}  // namespace

TEST(PixelDataImage, MakesImagesFromPixels)
{
    const VykTest::LogCapture log;
    const PixelData rgb = MakePixels(kSampleType8u, kSampleLayoutRGB_Interlaced, 2, 1);
    const SharedPtr<Image> image(CreateImageFromPixelData(rgb));
    ASSERT_TRUE(image);
    // A count of 1 shows that the creation hands over its own reference and that the smart pointer
    // adds no second one, which would keep the image alive for good.
    EXPECT_EQ(image->GetRefCount(), 1);
    // The image splits the interlaced samples into planes. The copy below asks for the interlaced
    // layout again, so equal samples prove both directions.
    EXPECT_EQ(image->GetSampleLayout(), kSampleLayoutRGB_Planar);
    EXPECT_EQ(image->GetExif()->GetValue(Exif::kMetaDataVykImageWidthKey).AsInt(), 2);
    PixelData copy(kSampleType8u, kSampleLayoutRGB_Interlaced, 2, 1, "");
    EXPECT_TRUE(CopySubImageToPixelData(image.Get(), Rect(0, 0, 2, 1), copy));
    EXPECT_EQ(GetSamples(copy), GetSamples(rgb));

    Exif exif;
    exif.SetValue(Exif::kMetaDataMakerKey, "Maker");
    const ColorSpace& wideGamut = ColorSpace::VykWideGamutColorSpace();
    const SharedPtr<Image> wide(CreateImageFromPixelData(rgb, exif, wideGamut, kSampleLayoutBGRA_Planar));
    ASSERT_TRUE(wide);
    EXPECT_TRUE(wide->GetColorSpace().IsSame(wideGamut));
    EXPECT_STREQ(wide->GetExif()->GetValue(Exif::kMetaDataMakerKey).AsCStr(), "Maker");
    EXPECT_EQ(wide->GetSampleLayout(), kSampleLayoutBGRA_Planar);

    // MakePixels leaves this type unfilled, so only the change of sample type from 16x to 16s is
    // checked here.
    const SharedPtr<Image> halves(CreateImageFromPixelData(MakePixels(kSampleType16x, kSampleLayoutY, 2, 1)));
    EXPECT_EQ(halves->GetSampleType(), kSampleType16s);
    EXPECT_EQ(CreateImageFromPixelData(MakePixels(kSampleType8u, kSampleLayoutBGR_Interlaced, 2, 1)),
              nullptr);
    EXPECT_EQ(CreateImageFromPixelData(PixelData(kSampleType8u, kSampleLayoutY, 0, 0, "")), nullptr);
}

TEST(PixelDataImage, TakesNoInksForColors)
{
    const VykTest::LogCapture log;
    const SampleLayout layouts[] = {kSampleLayoutCMYK_Planar, kSampleLayoutRGBA_Planar, kSampleLayoutY};
    for (const SampleLayout from : layouts)
        for (const SampleLayout to : layouts)
        {
            // Of the nine pairs four fit: the three equal ones, and gray into RGBA. Gray out of
            // RGBA is refused, as is CMYK to or from either of the others. Copying and creating
            // have to follow the same rule.
            const bool fits = from == to || (from == kSampleLayoutY && to == kSampleLayoutRGBA_Planar);
            const PixelData pixels = MakePixels(kSampleType8u, from, 2, 1);
            PixelData copy = MakePixels(kSampleType8u, to, 2, 1);
            const SharedPtr<Image> image(CreateImageFromPixelData(pixels));
            EXPECT_EQ(CopySubImageToPixelData(image.Get(), Rect(0, 0, 2, 1), copy), fits) << from << to;
            // The smart pointer releases an image that was made, which a bare comparison with null
            // would leak.
            EXPECT_EQ(SharedPtr<Image>(CreateImageFromPixelData(pixels, to)) != nullptr, fits) << from << to;
        }
}

TEST(PixelDataImage, CopiesAllOfAnImageOrMakesNone)
{
    const VykTest::LogCapture log;
    // This is 2^23 - 1, the longest side that is accepted. A single row of gray samples reaches it
    // with about 8 MB.
    constexpr int longest = 8'388'607;
    PixelData row(kSampleType8u, kSampleLayoutY, longest, 1, "");
    // Only the last sample is set, because it is the only one read back. Its index of 8388606
    // shows that positions stay exact up to the very end of the row.
    static_cast<std::uint8_t*>(row.Buffer(0))[longest - 1] = 7;
    const SharedPtr<Image> image(CreateImageFromPixelData(row));
    ASSERT_TRUE(image);
    const int last = longest - 1;
    PixelData copy(kSampleType8u, kSampleLayoutY, 1, 1, "");
    EXPECT_TRUE(CopySubImageToPixelData(image.Get(), Rect(last, 0, 1, 1), copy));
    EXPECT_EQ(*static_cast<std::uint8_t*>(copy.Buffer(0)), 7);

    // Two above the limit gives 8388609 columns, which has to end in a null image and a message
    // rather than in a shortened image.
    PixelData tooLong(kSampleType8u, kSampleLayoutRGBA_Planar, longest + 2, 1, "");
    EXPECT_EQ(CreateImageFromPixelData(tooLong), nullptr);
    EXPECT_TRUE(log.Contains("no side may exceed 8388607"));
    // The rectangle is as large as the buffer, and gray fits into RGBA, so neither the size nor
    // the layout can be the cause of the refusal.
    for (const auto copySubImage : {CopySubImageToPixelData, CopySubImageToPixelDataAndForceValidAlphaToMax})
        EXPECT_FALSE(copySubImage(image.Get(), Rect(0, 0, longest + 2, 1), tooLong));
    // Here the height is one above the limit. The constructor has no result to return and reports
    // the problem by an exception.
    EXPECT_THROW(VYKSimpleTileImage({1, longest + 1}, kSampleType8u, kSampleLayoutY, 256,
                                    VYKTileImage::LeaveUninitialized),
                 std::runtime_error);
}

TEST(PixelDataImage, HidesWhatIsNotValid)
{
    const VykTest::LogCapture log;
    const SharedPtr<Image> image(
        CreateImageFromPixelData(MakePixels(kSampleType8u, kSampleLayoutRGB_Planar, 4, 1)));
    // The columns hold 1, 2, 3 and 4 in each color plane. Invalidating columns 2 and 3 leaves only
    // 1 and 2 valid.
    static_cast<TileImage&>(*image).Invalidate(Region(2, 0, 2, 1));
    const Rect rect(1, 0, 3, 1);
    for (const auto copySubImage : {CopySubImageToPixelData, CopySubImageToPixelDataAndForceValidAlphaToMax})
    {
        // The buffer starts with nonzero samples, so the zeros expected below must have been
        // written by the copy.
        PixelData copy = MakePixels(kSampleType8u, kSampleLayoutRGBA_Planar, 3, 1);
        EXPECT_TRUE(copySubImage(image.Get(), rect, copy));
        // The rectangle covers columns 1 to 3: column 1 gives 2, and the two invalid ones give 0.
        // Alpha marks the same difference with 255 for valid and 0 for invalid pixels.
        EXPECT_EQ(GetSamples(copy, 0), (std::vector{2, 0, 0}));
        EXPECT_EQ(GetSamples(copy, 3), (std::vector{255, 0, 0}));
        // A rectangle at INT_MAX with a width of 3 has a right edge that does not fit into an int.
        // Both extremes lie wholly outside the image, which counts as success with empty pixels.
        for (const int far : {INT_MIN, INT_MAX})
        {
            // Filled again, since the previous copy left zeros that would hide a copy that writes
            // nothing.
            copy = MakePixels(kSampleType8u, kSampleLayoutRGBA_Planar, 3, 1);
            EXPECT_TRUE(copySubImage(image.Get(), Rect(far, 0, 3, 1), copy));
            EXPECT_EQ(GetSamples(copy), (std::vector{0, 0, 0}));
        }

        EXPECT_FALSE(copySubImage(image.Get(), Rect(0, 0, 4, 1), copy));
        EXPECT_TRUE(log.Contains("size ((width=4, height=1) != (width=3, height=1))"));
        // This image has the same description but no tiles, so it passes for an image while
        // offering nothing to copy from.
        const SharedPtr<Image> info(new AbstractImage(image->GetVYKImageInfo(), std::make_shared<Exif>()));
        EXPECT_FALSE(copySubImage(info.Get(), rect, copy));
        EXPECT_TRUE(log.Contains("Can't convert input Image into a TileImage"));
    }
    PixelData deep(kSampleType16u, kSampleLayoutRGB_Planar, 3, 1, "");
    EXPECT_FALSE(CopySubImageToPixelDataAndForceValidAlphaToMax(image.Get(), rect, deep));
    EXPECT_TRUE(log.Contains("cannot handle pixel type SampleType16u"));
}
