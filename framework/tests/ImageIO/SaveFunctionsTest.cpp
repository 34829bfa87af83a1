#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/ImageIO/SaveFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>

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
