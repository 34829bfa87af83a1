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
    const std::string path = folder.File("part.jpg");
    const Rect rect(32, 16, 16, 8);
    VYKImageLocal part;
    VYKImage_Create(&part, 64, 32, kSampleType8u, kSampleLayoutY, &rect, "");
    const auto pixels = part.GetPixelData();
    std::memset(pixels->Buffer(0), 200, std::size_t(pixels->RowStride()) * (pixels->Height() - 1) + 16);
    part.GetExif().SetTagValue({0, 315}, "Author");
    ASSERT_TRUE(VYKImage_Save(part, path, 1));

    VYKImageLocal saved;
    ASSERT_TRUE(VYKImage_Load(saved, path, nullptr, nullptr));
    EXPECT_EQ(saved.GetSize(), Size(64, 32));
    EXPECT_EQ(saved.GetExif().GetTagValue({0, 315}).AsString(), "Author");
    const auto at = [&](int x, int y) {
        return static_cast<const unsigned char*>(
            saved.GetChannelBufferAddress(0))[y * saved.GetRowByteSize() + x];
    };
    EXPECT_NEAR(at(40, 20), 200, 2);
    EXPECT_NEAR(at(10, 10), 0, 2);
}

TEST(SaveFunctions, RefuseBeforeTheyTouchTheFile)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const VYKImageLocal image(8, 8, kSampleType8u, kSampleLayoutY);
    for (const char* name : {"photo.jpg", "photo.xyz"})
    {
        VykTest::WriteFile(folder.File(name), "old content");
        EXPECT_FALSE(VYKImage_Save(image, folder.File(name), 1)) << "without pixels";
        EXPECT_FALSE(VYKImage_Save(nullptr, folder.File(name).c_str(), 1));
        EXPECT_EQ(VykTest::ReadFile(folder.File(name)), "old content");
    }
    EXPECT_TRUE(log.Contains("unknown format in VYKImage_Save"));
    EXPECT_FALSE(VYKImage_Save(nullptr, static_cast<VYKStream*>(nullptr), VYK_FORMAT_JPEG, 1));
    EXPECT_TRUE(log.Contains("VYKImage_Save: null image provided"));
    EXPECT_FALSE(VYKImage_Save(&image, static_cast<VYKStream*>(nullptr), VYK_FORMAT_JPEG, 1));
    EXPECT_TRUE(log.Contains("VYKImage_Save: null stream provided"));
}
