#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/ImageIO/SaveFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>

#include "Support/HostBitmap.h"
#include "Support/ImageSamples.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <cstring>

#include <gtest/gtest.h>

using namespace Vyk;

TEST(SaveFunctions, PutPartsOfAnImageInTheirPlace)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("part.jpg"), tiff = folder.File("part.tif"),
                      png = folder.File("part.png"), cfa = folder.File("part.cfa");
    const Rect rect(32, 16, 16, 8);
    const auto makePart = [&](SampleType type) {
        VYKImageLocal part;
        VYKImage_Create(&part, 64, 32, type, kSampleLayoutY, &rect, "");
        const auto pixels = part.GetPixelData();
        const int rowSize = pixels->Width() * pixels->PixelStride();
        std::memset(pixels->Buffer(0), 100,
                    std::size_t(pixels->RowStride()) * (pixels->Height() - 1) + rowSize);
        part.GetExif().SetTagValue({0, 315}, "Author");
        return part;
    };
    const VYKImageLocal part = makePart(kSampleType8u);
    VYKImageLocal mosaic = makePart(kSampleType16s);
    mosaic.GetExif().SetTagValue({9, 12}, 0u);
    mosaic.GetExif().SetTagValue({9, 13}, 14u);
    ASSERT_TRUE(VYKImage_Save(part, path, 1));
    ASSERT_TRUE(VYKImage_Save(part, png, 1));
    ASSERT_TRUE(VYKImage_SaveAs_Tiff(&part, tiff, 1, TiffCompression::Lzw, TiffSampleFormatPolicy::Keep,
                                     TiffBits::Keep, ThumbnailSave::Yes));
    ASSERT_TRUE(VYKImage_SaveAs_CFA(mosaic, cfa, ConvertTo16s::Yes));

    for (const std::string& file : {path, tiff, png})
    {
        VYKImageLocal saved;
        ASSERT_TRUE(VYKImage_Load(saved, file, nullptr, nullptr));
        EXPECT_EQ(saved.GetSize(), Size(64, 32));
        EXPECT_TRUE(file == png || saved.GetExif().GetTagValue({0, 315}).AsString() == "Author");
        const auto at = [&](int x, int y) {
            return static_cast<const unsigned char*>(
                saved.GetChannelBufferAddress(0))[y * saved.GetRowByteSize() + x];
        };
        EXPECT_NEAR(at(40, 20), 100, 2);
        EXPECT_NEAR(at(10, 10), 0, 2);
    }
    const std::string samples = VykTest::ReadFile(cfa).substr(128);
    ASSERT_EQ(samples.size(), 2u * 64 * 32);
    EXPECT_EQ(samples[2 * (20 * 64 + 40)], 100);
    EXPECT_EQ(samples[2 * (20 * 64 + 31)], 0);
}

TEST(SaveFunctions, TakeBitmapsOfTheHost)
{
    struct Case
    {
        const char* name;
        SampleType type;
        SampleLayout layout;
    };
    const Case cases[] = {
        {"gray.bmp", kSampleType8u, kSampleLayoutY},
        {"planes.bmp", kSampleType8u, kSampleLayoutRGB_Planar},
        {"gray.jpg", kSampleType8u, kSampleLayoutY},
        {"planes.jpg", kSampleType8u, kSampleLayoutRGB_Planar},
        {"alpha.png", kSampleType8u, kSampleLayoutRGBA_Planar},
        {"pixels.png", kSampleType8u, kSampleLayoutRGB_Interlaced},
        {"words.tif", kSampleType16s, kSampleLayoutRGB_Planar},
        {"floats.tif", kSampleType32f, kSampleLayoutRGB_Interlaced},
        {"inks.tif", kSampleType8u, kSampleLayoutCMYK_Planar},
        {"mosaic.cfa", kSampleType16s, kSampleLayoutY},
        {"split.cfa", kSampleType16u, kSampleLayoutRGBG_Planar},
    };
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const auto save = [&](const VYKImage& image, const std::string& name) {
        const std::string path = folder.File(name);
        const bool isSaved = name.ends_with(".cfa") ? VYKImage_SaveAs_CFA(image, path, ConvertTo16s::Yes)
                                                    : VYKImage_Save(image, path, 1);
        return isSaved ? VykTest::ReadFile(path) : "";
    };
    for (const Case& c : cases)
    {
        VYKImageLocal image;
        ASSERT_TRUE(VYKImage_Create(&image, 301, 202, c.type, c.layout, nullptr, ""));
        std::vector<std::uint8_t> samples(VykTest::GetSamples(image).size());
        for (std::size_t i = 0; i < samples.size(); ++i)
            samples[i] = static_cast<std::uint8_t>(i * i / 1000 % 63);
        VykTest::SetSamples(image, samples);
        image.GetExif().SetTagValue({9, 12}, 0u);
        image.GetExif().SetTagValue({9, 13}, 14u);
        for (const Rect& rect : {Rect(0, 0, 301, 202), Rect(20, 30, 200, 101)})
        {
            const auto part = image.GetVirtualFullResView(rect);
            const std::string expected = save(*part, c.name);
            EXPECT_NE(expected, "") << c.name;
            for (const auto order : {VykTest::RowOrder::Packed, VykTest::RowOrder::BottomUp})
                EXPECT_TRUE(save(VykTest::HostBitmap(*part, order).image, c.name) == expected)
                    << c.name << rect << static_cast<int>(order);
        }
    }
}

TEST(SaveFunctions, RefuseBeforeTheyTouchTheFile)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const VYKImageLocal image(8, 8, kSampleType8u, kSampleLayoutY);
    for (const char* name : {"photo.jpg", "photo.png", "photo.xyz"})
    {
        VykTest::WriteFile(folder.File(name), "old content");
        EXPECT_FALSE(VYKImage_Save(image, folder.File(name), 1)) << "without pixels";
        EXPECT_FALSE(VYKImage_Save(nullptr, folder.File(name).c_str(), 1));
        EXPECT_FALSE(VYKImage_SaveAs_CFA(image, folder.File(name), ConvertTo16s::Yes));
        EXPECT_FALSE(VYKImage_SaveAs_Tiff(&image, folder.File(name), 1, TiffCompression::None,
                                          TiffSampleFormatPolicy::Keep, TiffBits::Keep, ThumbnailSave::No));
        EXPECT_EQ(VykTest::ReadFile(folder.File(name)), "old content");
    }
    EXPECT_TRUE(log.Contains("unknown format in VYKImage_Save"));
    EXPECT_FALSE(VYKImage_Save(nullptr, static_cast<VYKStream*>(nullptr), VYK_FORMAT_JPEG, 1));
    EXPECT_TRUE(log.Contains("VYKImage_Save: null image provided"));
    EXPECT_FALSE(VYKImage_Save(&image, static_cast<VYKStream*>(nullptr), VYK_FORMAT_JPEG, 1));
    EXPECT_TRUE(log.Contains("VYKImage_Save: null stream provided"));
}
