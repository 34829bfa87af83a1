/*
 * Loads small text files that name other image files, and checks that the named images arrive in
 * order. The fixture writes both kinds into a temporary folder and loads by name: the first image
 * goes into image_ and the others into additionalImages_. A caller that passes no list for the
 * others gets a failure from a full load if there are any. Lists that lead back to themselves are
 * refused.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/ImageLoader.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/ImageIO/LoaderRegistry.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/RawPixels.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace std::string_literals;
using VykTest::Mosaic;
using VykTest::WriteFile;

namespace
{

/// The framework's own file of a mosaic, which tells its precision.
std::string MakeCfa(const Mosaic& mosaic, int bits)
{
    // The header has four letters, a version, half the width and half the height as 32-bit
    // numbers, a layout byte and the precision. The s suffix keeps the zero bytes, at which a
    // plain literal would end. Halves get one byte here, so sides must stay below 512.
    std::string file = " AFC\1\0\0\0"s + static_cast<char>(mosaic.width / 2) + "\0\0\0"s +
                       static_cast<char>(mosaic.height / 2) + "\0\0\0\0"s + static_cast<char>(bits);
    // The rest of the header is zero, and the samples start at byte 128.
    file.resize(128);
    return file.append(reinterpret_cast<const char*>(mosaic.samples.data()), 2 * mosaic.samples.size());
}

// Both image members keep their contents from one load to the next within a test, so a test that
// counts the additional images clears them before loading again.
class ContainerImages : public testing::Test
{
protected:
    void Write(const char* name, const std::string& content) { WriteFile(folder_.Path() / name, content); }

    bool Load(const char* name, VYKAdditionalImages* additionalImages,
              ConvertTo16s convertTo16s = ConvertTo16s::No)
    {
        return VYKImage_Load_FullOptions(image_, (folder_.Path() / name).string(), ConvertYToRGB::No,
                                         SeparateChannels::No, convertTo16s, nullptr, additionalImages);
    }

    const VykTest::LogCapture log_;
    const VykTest::TemporaryFolder folder_;
    VYKImageLocal image_;
    VYKAdditionalImages additionalImages_;
};

TEST_F(ContainerImages, HoldMosaicsOfOtherFiles)
{
    const Mosaic first = VykTest::MakeMosaic(60, 40, 12);
    const Mosaic second = VykTest::MakeMosaic(50, 40, 14);
    Write("first.cfa", MakeCfa(first, 12));
    Write("second.cfa", MakeCfa(second, 14));
    Write("one.vykbayer", "image = { path = 'first.cfa' } exif = { ['0:272'] = 'X' }");
    Write("two.vykbayer", R"(image = { path = 'first.cfa', bitsPerSample = 12 }
                             additionalImages = { { path = 'second.cfa', bitsPerSample = 14 } }
                             exif = { ['0:272'] = 'X' })");
    // With only one image named, the missing list is no reason to fail.
    EXPECT_TRUE(Load("one.vykbayer", nullptr));
    EXPECT_EQ(VykTest::GetMosaic(image_), first);
    for (const ConvertTo16s convertTo16s : {ConvertTo16s::No, ConvertTo16s::Yes})
    {
        additionalImages_.clear();
        ASSERT_TRUE(Load("two.vykbayer", &additionalImages_, convertTo16s));
        // With the precision given in the text file, the samples are scaled whether or not the
        // conversion is requested. The first file states none, and its samples stay as they are.
        EXPECT_EQ(VykTest::GetMosaic(image_), VykTest::ScaleMosaic(first, 12));
        ASSERT_EQ(additionalImages_.size(), 1U);
        EXPECT_EQ(VykTest::GetMosaic(*additionalImages_[0]), VykTest::ScaleMosaic(second, 14));
        // The tag still tells the precision of 14 bits from the file, although the samples have
        // been scaled.
        EXPECT_EQ(additionalImages_[0]->GetExif().GetTagValue({9, 13}), Vyk::Value(14U));
    }
    // The second image would have nowhere to go, so the load fails instead of dropping it.
    EXPECT_FALSE(Load("two.vykbayer", nullptr));
}

TEST_F(ContainerImages, ListImages)
{
    for (const int width : {30, 40, 50})
        Write((std::to_string(width) + ".jpg").c_str(),
              VykTest::EncodeJpeg(VykTest::MakeJpegPixels(width, 20, 3)));
    Write("list.vykmultiimages", "images = { '30.jpg', '40.jpg', '50.jpg' }");
    // Thumbnails may have another size.
    const auto getWidthOf20Rows = [](const VYKImage& image) {
        // Scales the width to a height of 20, so that size does not matter as long as the shape is
        // kept: 15 by 10 gives 15 * 20 / 10 = 30. The three widths thus identify the images.
        return image.GetWidth() * 20 / image.GetHeight();
    };
    const auto expectWidths = [&] {
        EXPECT_EQ(getWidthOf20Rows(image_), 30);
        // The size is asserted first, because the next lines index the list. A failed assertion
        // leaves only this lambda.
        ASSERT_EQ(additionalImages_.size(), 2U);
        EXPECT_EQ(getWidthOf20Rows(*additionalImages_[0]), 40);
        EXPECT_EQ(getWidthOf20Rows(*additionalImages_[1]), 50);
    };
    EXPECT_TRUE(Load("list.vykmultiimages", &additionalImages_));
    expectWidths();
    EXPECT_FALSE(Load("list.vykmultiimages", nullptr));

    additionalImages_.clear();
    const auto loader = GetVYKImageLoaderInstance(VYK_FORMAT_VYKMULTIIMAGES);
    const auto exifLoader = GetVYKExifLoaderInstance_Legacy(VYK_FORMAT_VYKMULTIIMAGES);
    VYKStreamFile stream((folder_.Path() / "list.vykmultiimages").wstring(), VYKStreamFile::kRead);
    EXPECT_TRUE(loader->LoadThumbnail(*exifLoader, image_, stream, nullptr, &additionalImages_));
    expectWidths();
    // Unlike the full load above, a thumbnail can be had without a list, since the first image is
    // enough for it.
    EXPECT_TRUE(loader->LoadThumbnail(*exifLoader, image_, stream, nullptr, nullptr));
}

TEST_F(ContainerImages, DoNotListThemselves)
{
    // The two files name each other. Loading has to end with an error from either side instead of
    // going round without end.
    Write("loop.vykbayer", "image = { path = 'loop.vykmultiimages' } exif = { ['0:272'] = 'X' }");
    Write("loop.vykmultiimages", "images = { 'loop.vykbayer' }");
    EXPECT_FALSE(Load("loop.vykbayer", &additionalImages_));
    EXPECT_FALSE(Load("loop.vykmultiimages", &additionalImages_));
    EXPECT_TRUE(log_.Contains("is a list itself."));
}

}  // namespace
