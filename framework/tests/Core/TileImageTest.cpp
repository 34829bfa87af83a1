/*
 * Checks who owns the tiles of a TileImage, how its additional images keep to the main one, and
 * what copying and averaging do with pixels that are not valid. MakeRamp() supplies images whose
 * samples tell their position, so a single value shows where a copied pixel came from. Failures
 * are told by a return value and a log line, which is why the tests hold a LogCapture. The raw
 * test also sets the global cameraFactsHook and must take it out again.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Core/Color.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Foundation/Samples/ColorFilterArray.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include "Core/CameraFactsHook.h"
#include "Support/LogCapture.h"

#include <functional>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

/// A gray image whose samples count from the first one.
VYKTileImage* MakeRamp(int width, int height, int first, SampleType type = kSampleType8u)
{
    VYKImageLocal image(width, height, type, kSampleLayoutY);
    EXPECT_TRUE(VYKImage_Create(&image, ""));
    // A sample is first + y * width + x. In 8 bits it wraps at 256, so tests that compare values
    // use small images or look at the first sample.
    for (int y = 0; y < height; ++y)
    {
        // The row size counts bytes, so the row address is worked out on a byte pointer before
        // 16-bit samples are written through a cast.
        auto* row = static_cast<std::uint8_t*>(image.GetChannelBufferAddress(0)) + y * image.GetRowByteSize();
        for (int x = 0; x < width; ++x)
            if (type == kSampleType8u)
                row[x] = static_cast<std::uint8_t>(first + y * width + x);
            else
                reinterpret_cast<std::int16_t*>(row)[x] = static_cast<std::int16_t>(first + y * width + x);
    }
    // The caller has to give the result an owner: a TileImage that accepts it, or a unique_ptr.
    return VYKSimpleTileImage::CreateTileImage(nullptr, image, 4);
}

// Reads one byte, so it suits 8-bit images. A result of -1, which no such sample can have, means
// that the callback did not run.
int FirstSample(const VYKTileImage& image)
{
    int sample = -1;
    image.LockingImage_throws(0, VYKTileImage::Read, [&](VYKImage& tile) {
        sample = *static_cast<std::uint8_t*>(tile.GetChannelBufferAddress(0));
    });
    return sample;
}

Ref<const ColorSpace> SRgb() { return Ref(&ColorSpace::sRGBColorSpace()); }

}  // namespace

TEST(TileImage, OwnsItsTilesUnlessToldOtherwise)
{
    const VykTest::LogCapture log;
    const std::unique_ptr<VYKTileImage> kept(MakeRamp(5, 5, 0));
    {
        const SharedPtr<TileImage> image(new TileImage(100, 50, kSampleType8u, kSampleLayoutRGB_Interlaced));
        EXPECT_EQ(image->Size(), Size(100, 50));
        EXPECT_EQ(image->GetVYKTileImage()->TileSize(), 128);
        EXPECT_EQ(image->GetVYKImageInfo(),
                  VYKImageInfo(100, 50, kSampleType8u, kSampleLayoutRGB_Interlaced));
        EXPECT_TRUE(image->AddAdditionalImage(MakeRamp(100, 50, 0), std::make_shared<Exif>(), SRgb()));
        // Must leave `kept` alive when the scope ends, while `image` takes its own tiles and the
        // additional ones along.
        const SharedPtr<TileImage> borrowed(new TileImage(kept.get(), TileImage::OwnsTileImage::No));
    }
    // Three tile images lived in the scope: the one of `image`, the additional one and `kept`. The
    // count is static, so an instance left behind by an earlier test in the same process would
    // show here too.
    EXPECT_EQ(VYKTileImage::GetInstancesCount(), 1);
    EXPECT_EQ(FirstSample(*kept), 0);
    // When a constructor throws, the language frees the memory of the `new` expression, so nothing
    // leaks here.
    EXPECT_THROW(new TileImage(1, 1, kSampleType16f, kSampleLayoutY), std::runtime_error);
}

TEST(TileImage, KeepsAdditionalImagesInStep)
{
    const VykTest::LogCapture log;
    const SharedPtr<TileImage> image(new TileImage(MakeRamp(100, 2, 0)));
    // Stays in a unique_ptr because a refused image remains the caller's: if AddAdditionalImage()
    // deleted it, it would be freed twice.
    const std::unique_ptr<VYKTileImage> narrow(MakeRamp(99, 2, 0));
    EXPECT_FALSE(image->AddAdditionalImage(nullptr, AdditionalMetadata()));
    EXPECT_TRUE(log.Contains("NULL additional image"));
    EXPECT_FALSE(image->AddAdditionalImage(narrow.get(), AdditionalMetadata()));
    EXPECT_TRUE(
        log.Contains("Additional image 0 : VYKTileImage size 99x2 incompatible with the main image 100x2!"));
    EXPECT_FALSE(image->HasAdditionalImages());

    EXPECT_TRUE(image->AddAdditionalImage(MakeRamp(100, 2, 7), AdditionalMetadata()));
    const VYKTileImage* const additional = image->GetAdditionalVYKTileImage(0);
    EXPECT_EQ(FirstSample(*additional), 7);
    EXPECT_EQ(image->GetAdditionalMetadata().size(), 1u);
    EXPECT_EQ(image->GetAdditionalImage(1), nullptr);
    EXPECT_TRUE(log.Contains("GetAdditionalImage - imageId 1 >= 1 (# of additional images)"));
    EXPECT_THROW(image->GetAdditionalMetadata(-1), std::out_of_range);

    image->Validate();
    // Empties the valid patch of the main image alone; the additional image keeps its 100x2.
    image->Invalidate();
    Region valid;
    image->GetValidPatch(valid);
    EXPECT_TRUE(valid.IsEmpty());
    additional->GetValidPatch(valid);
    EXPECT_EQ(valid, Region(0, 0, 100, 2));
}

TEST(TileImage, CopiesIntoBuffersOfTheCaller)
{
    const VykTest::LogCapture log;
    const SharedPtr<TileImage> image(new TileImage(MakeRamp(9, 3, 1)));
    image->AddAdditionalImage(MakeRamp(9, 3, 101), AdditionalMetadata());
    // In bytes: a row needs 9 * 2 = 18, so 4 bytes, or two samples, lie between rows. They are
    // filled with 7 to show a copy that writes too far.
    constexpr std::size_t stride = 22;
    std::vector<std::uint16_t> plane(stride / 2 * 3, 7);
    std::vector<void*> buffers{plane.data()};
    EXPECT_TRUE(image->CopyPixelsIntoBuffers(buffers, stride, kSampleType16u, kSampleLayoutY));
    // Going from 8 to 16 bits multiplies by 257, which maps 255 to 65535.
    EXPECT_EQ(plane[0], 257);
    // The index counts samples, not bytes: 22 is two rows of 11, so this is the last pixel of the
    // last row, 1 + 2 * 9 + 8 = 27.
    EXPECT_EQ(plane[8 + stride], 27 * 257);
    EXPECT_EQ(plane[9], 7) << "between two rows";
    EXPECT_TRUE(image->CopyAdditionalPixelsIntoBuffers(buffers, stride, kSampleType16u, kSampleLayoutY, 0));
    EXPECT_EQ(plane[0], 101 * 257);

    const auto copy = [&](std::vector<void*> planes, std::size_t step, SampleLayout layout) {
        return image->CopyPixelsIntoBuffers(planes, step, kSampleType16u, layout);
    };
    void* const data = plane.data();
    EXPECT_FALSE(copy({data, data}, stride, kSampleLayoutRGB_Planar));
    EXPECT_TRUE(log.Contains("found 2 buffers but 3 were expected"));
    EXPECT_FALSE(copy({nullptr}, stride, kSampleLayoutY));
    EXPECT_TRUE(log.Contains("one of the input buffers is NULL"));
    // One byte less than the 18 that a row takes.
    EXPECT_FALSE(copy({data}, 17, kSampleLayoutY));
    EXPECT_TRUE(log.Contains("the provided stride is too small"));
    EXPECT_FALSE(image->CopyAdditionalPixelsIntoBuffers(buffers, stride, kSampleType16u, kSampleLayoutY, 1));
    EXPECT_TRUE(log.Contains("imageId 1 >= 1 (# of multi-images)"));
}

TEST(TileImage, CopiesNoInksAsColors)
{
    const VykTest::LogCapture log;
    // Both layouts have four channels, so comparing channel counts would not tell them apart; a
    // copy must work between equal layouts and fail between the others.
    const SampleLayout layouts[] = {kSampleLayoutCMYK_Planar, kSampleLayoutRGBA_Planar};
    for (const SampleLayout from : layouts)
        for (const SampleLayout to : layouts)
        {
            const SharedPtr<TileImage> source(new TileImage(9, 3, kSampleType8u, from));
            const SharedPtr<TileImage> target(new TileImage(9, 3, kSampleType8u, to));
            Exif exif;
            exif.SetValue(Exif::kMetaDataMakerKey, "Maker");
            source->SetExif(exif);
            target->SetExif(exif);
            // Copy() fails when nothing in the source is valid, which would hide the reason tested
            // here.
            source->Validate();
            VYKImageLocal copy;
            EXPECT_EQ(target->Copy(*source), from == to) << from << to;
            EXPECT_EQ(source->CopyToNewVYKImage(copy, kSampleType16s, to), from == to) << from << to;
        }
}

TEST(TileImage, CopiesWhatIsValid)
{
    const VykTest::LogCapture log;
    const SharedPtr<TileImage> source(new TileImage(MakeRamp(8, 8, 1)));
    const SharedPtr<TileImage> target(new TileImage(MakeRamp(8, 8, 100)));
    source->AddAdditionalImage(MakeRamp(8, 8, 2), AdditionalMetadata());
    // Source and target must have the same number of additional images, here 1 against 0, with or
    // without a region.
    EXPECT_FALSE(target->Copy(*source));
    EXPECT_FALSE(target->Copy(*source, Region(0, 0, 8, 8)));
    EXPECT_TRUE(
        log.Contains("WARNING Vyk::TileImage::Copy source has 1 additional images, while destination has 0"));

    target->AddAdditionalImage(MakeRamp(8, 8, 200), AdditionalMetadata());
    EXPECT_FALSE(target->Copy(*source)) << "nothing is valid";
    source->Validate(Rect(1, 1, 7, 7));
    Exif exif;
    // Set on the source alone, so the images disagree. Copy() logs that as an error but still
    // copies.
    exif.SetValue(Exif::kMetaDataExifColorSpaceKey, 1u);
    source->SetExif(exif);
    // The region is in source coordinates and the offset leads to the target. Of the source's
    // columns and rows 0 to 2, those from 1 on are valid, and they land on 0 and 1.
    EXPECT_TRUE(target->Copy(*source, Region(0, 0, 3, 3), {-1, -1}));
    EXPECT_TRUE(
        log.Contains("ERROR Vyk::TileImage::Copy:: Source and destination image don't have the same"));
    // Source pixel (1, 1) holds 1 + 8 + 1 = 10, and in the additional image 2 + 8 + 1 = 11.
    EXPECT_EQ(FirstSample(*target->GetVYKTileImage()), 10);
    EXPECT_EQ(FirstSample(*target->GetAdditionalVYKTileImage(0)), 11);
    EXPECT_TRUE(target->Copy(*source, Region(0, 0, 3, 3), {-2, -2})) << "partly beyond the edge";
    Region valid;
    target->GetValidPatch(valid);
    // The second copy reached just target pixel (0, 0), from source (2, 2), so the patch is still
    // the 2x2 of the first copy.
    EXPECT_EQ(valid, Region(0, 0, 2, 2));
}

TEST(TileImage, MeasuresWhatIsValid)
{
    const VykTest::LogCapture log;
    const SharedPtr<TileImage> image(new TileImage(MakeRamp(10, 10, 0)));
    // Starts as white to show that a measurement without valid pixels resets the color to zeros
    // and does not leave it as it was.
    Color color = Color::sRGB_White();
    EXPECT_EQ(image->GetColorAtPoint(5, 5, 1, color), 0u);
    EXPECT_EQ(color.AsArray(), (std::array<float, 3>{}));
    EXPECT_EQ(image->GetPointFromGrayLevel(0.2f, {5, 5}, 0.1f), std::nullopt);

    image->Validate(Rect(0, 5, 10, 5));
    // Radius 1 spans 3x3 pixels, but row 4 is not valid. The six that remain, 54 to 56 and 64 to
    // 66, average 60.
    EXPECT_EQ(image->GetColorAtPoint(5, 5, 1, color), 6u);
    EXPECT_NEAR(color.Green(), 60 / 255.0f, 1e-6f);
    EXPECT_NEAR(image->GetGrayLevelAtPoint(5, 5, 1).value(), 60 / 255.0f, 1e-6f);
    // A level of 0.2 is 51 of 255, which the ramp holds at (1, 5), now within the valid rows.
    EXPECT_TRUE(image->GetPointFromGrayLevel(0.2f, {5, 5}, 0.1f));

    const SharedPtr<TileImage> deep(new TileImage(MakeRamp(10, 10, 0, kSampleType16s)));
    EXPECT_EQ(deep->GetGrayLevelAtPoint(5, 5, 1), std::nullopt);
    EXPECT_TRUE(log.Contains(
        "ERROR Vyk::TileImage::GetAverageGrayLevelInRect - expected SampleType8u, but got SampleType16s"));
}

TEST(TileImage, AveragesTheMosaicOfRawImages)
{
    const VykTest::LogCapture log;
    Exif exif;
    exif.SetValue(Exif::kMetaDataVykRawTypeKey, 16u);
    exif.SetValue(Exif::kMetaDataVykBayerPhaseKey, static_cast<unsigned>(BayerLayout::RGrGbB));
    const SharedPtr<TileImage> image(new TileImage(MakeRamp(10, 10, 1000, kSampleType16s)));
    image->SetExif(exif);
    Color color = Color::sRGB_White();
    // No hook is set yet, so the camera facts are missing and no pixel may be counted.
    EXPECT_EQ(image->GetColorAtPoint(1, 1, 0.5f, color), 0u);
    EXPECT_TRUE(log.Contains("cannot retrieve camera body info."));

    // The rectangle is the crop that points are relative to; the three numbers are subtracted from
    // red, green and blue.
    cameraFactsHook = [](const std::shared_ptr<const Exif>&) -> std::optional<CameraFacts> {
        return CameraFacts{Rect(2, 2, 6, 6), {10, 20, 30}};
    };
    // With red at (2, 2), the mosaic has 1022 for red, 1023 and 1032 for green, which are
    // averaged, and 1033 for blue.
    EXPECT_EQ(image->GetColorAtPoint(0, 0, 0.5f, color), 4u);  // from pixel (2, 2)
    EXPECT_NEAR(color.Red() * 32767, 1022 - 10, 0.5);
    EXPECT_NEAR(color.Green() * 32767, (1023 + 1032) / 2.0 - 20, 0.5);
    EXPECT_NEAR(color.Blue() * 32767, 1033 - 30, 0.5);
    // The crop is 6 wide. Half a pixel around 6 still touches it but leaves too little to average,
    // while around 7 lies wholly outside.
    EXPECT_EQ(image->GetColorAtPoint(6, 6, 0.5f, color), 0u);
    EXPECT_TRUE(log.Contains("input surface is too small"));
    EXPECT_EQ(image->GetColorAtPoint(7, 7, 0.5f, color), 0u);
    EXPECT_TRUE(log.Contains("surface is outside jpg-crop valid region"));
    // The hook outlives the test. EXPECT macros go on after a failure, so a failed check above
    // does not skip this line.
    cameraFactsHook = nullptr;
}
