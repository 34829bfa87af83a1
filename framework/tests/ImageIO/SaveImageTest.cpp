#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/AbstractImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Version.h>
#include <Vyk/ImageIO/ImageStatus.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/ImageIO/PixelDataImage.h>
#include <Vyk/ImageIO/SaveImage.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/StopAfter.h"
#include "Support/TemporaryFolder.h"

#include <filesystem>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

const VykTest::JpegPixels kPixels = VykTest::MakeJpegPixels(400, 300, 3);

std::unique_ptr<const PixelData> ViewPixels()
{
    const void* const samples = kPixels.samples.data();
    return PixelData::CreateNoOwnership(&samples, 1, kSampleType8u, kSampleLayoutRGB_Interlaced,
                                        kPixels.width, kPixels.height, kPixels.width * 3);
}

Exif MakeExif()
{
    Exif exif;
    exif.SetValue(Exif::kMetaDataMakerKey, "Maker");
    exif.SetValue(Exif::kMetaDataSoftwareKey, "Old program");
    exif.SetValue(Exif::kMetaDataDateTimeKey, "2001:02:03 04:05:06");
    exif.SetValue(Exif::kMetaDataOrientationKey, 6);
    exif.SetValue("0:65006", "settings");
    return exif;
}

SharedPtr<Image> MakeImage()
{
    return SharedPtr(CreateImageFromPixelData(*ViewPixels(), MakeExif(), ColorSpace::AdobeRGBColorSpace()));
}

/// A key and its value for each option.
Dictionary MakeOptions(const std::vector<std::pair<const char*, Value>>& values)
{
    Dictionary options;
    for (const auto& [key, value] : values)
        options.SetValueForKey(key, value);
    return options;
}

SharedPtr<Image> Load(const std::string& path)
{
    return SharedPtr(LoadFullImage(path, {}, nullptr, nullptr));
}

std::string GetText(const Image& image, const char* key) { return image.GetExif()->GetValue(key).AsString(); }

}  // namespace

TEST(SaveImage, KeepsMetadataAndProfile)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const SharedPtr<Image> image = MakeImage();
    for (const std::string name : {"photo.jpg", "photo.tif"})
    {
        SCOPED_TRACE(name);
        Progress progress;
        ImageStatus status;
        ASSERT_TRUE(image->SaveDeduceFormat(folder.File(name), {}, &status, &progress)) << status.fullMessage;
        EXPECT_EQ(status.code, ImageStatusCode::NoError);
        EXPECT_NEAR(progress.ProgressValue(), 1, 1e-9);
        const SharedPtr<Image> saved = Load(folder.File(name));
        ASSERT_TRUE(saved);
        EXPECT_EQ(saved->Size(), Size(400, 300));
        EXPECT_EQ(GetText(*saved, Exif::kMetaDataMakerKey), "Maker");
        EXPECT_EQ(GetText(*saved, Exif::kMetaDataDateTimeKey), "2001:02:03 04:05:06");
        EXPECT_EQ(saved->GetExif()->GetValue(Exif::kMetaDataOrientationKey).AsInt(), 6);
        EXPECT_EQ(saved->GetExif()->GetValue(Exif::kMetaDataExifImageWidthKey).AsInt(), 400);
        EXPECT_TRUE(saved->GetColorSpace().IsSame(ColorSpace::AdobeRGBColorSpace()));
    }
}

TEST(SaveImage, FollowsTheOptions)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("photo.jpg");
    const SharedPtr<Image> image = MakeImage();
    const auto save = [&](const std::vector<std::pair<const char*, Value>>& options) {
        EXPECT_TRUE(image->SaveDeduceFormat(path, MakeOptions(options), nullptr, nullptr));
        return Load(path);
    };
    const auto softwareWith = [&](const std::vector<std::pair<const char*, Value>>& options) {
        return GetText(*save(options), Exif::kMetaDataSoftwareKey);
    };
    EXPECT_EQ(softwareWith({}), "Old program");
    EXPECT_EQ(softwareWith({{kImageSaveOptionSoftwareTagOverwrite, Value(true)}}),
              GetDefaultApplicationName());
    EXPECT_EQ(softwareWith({{kImageSaveOptionCustomSoftwareTag, Value("Mine")}}), "Mine");
    EXPECT_EQ(softwareWith({{kImageSaveOptionCustomSoftwareTag, Value(5)}}), "Old program");
    EXPECT_EQ(softwareWith({{kImageSaveOptionCustomSoftwareTag, Value("Mine")},
                            {kImageSaveOptionSoftwareTagOverwrite, Value(false)}}),
              "Old program");

    EXPECT_EQ(save({{kImageSaveOptionAutoRotation, Value(true)}})->Size(), Size(300, 400));
    EXPECT_EQ(GetText(*save({{kImageSaveOptionEXIFData, Value(false)}}), Exif::kMetaDataMakerKey), "");
    EXPECT_TRUE(save({{kImageSaveOptionOutputColorProfile, Value(false)}})
                    ->GetColorSpace()
                    .IsSame(ColorSpace::sRGBColorSpace()));
    const auto sizeWith = [&](int quality) {
        save({{kImageSaveOptionJPEGQuality, Value(quality)}});
        return std::filesystem::file_size(path);
    };
    save({});
    const auto usualSize = std::filesystem::file_size(path);
    EXPECT_EQ(sizeWith(90), usualSize);
    EXPECT_LT(sizeWith(70), usualSize);
}

TEST(SaveImage, KeepsTheOldFileWhenItFails)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const SharedPtr<Image> image = MakeImage();
    const SharedPtr<Image> info(
        new AbstractImage(image->GetVYKImageInfo(), std::make_shared<const Exif>(MakeExif())));
    const struct
    {
        const Image& image;
        const char* file;
        FileFormat format;
        const char* message;
    } cases[] = {
        {*image, "photo.dng", FileFormat::OtherDng, "Special call is needed to save in DNG"},
        {*image, "photo.png", FileFormat::Png, "Unsupported image format"},
        {*info, "photo.jpg", FileFormat::Jpeg, "Cannot copy image"},
        {*image, "no folder/photo.jpg", FileFormat::Jpeg, "Cannot open file for writing"},
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.message);
        const std::string path = folder.File(c.file);
        const bool hasFolder = std::filesystem::exists(std::filesystem::path(path).parent_path());
        if (hasFolder) VykTest::WriteFile(path, "old content");
        ImageStatus status;
        EXPECT_FALSE(c.image.SaveWithoutFormatDeduction(path, c.format, {}, MakeExif(), &status, nullptr));
        EXPECT_EQ(status.code, ImageStatusCode::SaveImageError);
        EXPECT_EQ(status.message, c.message);
        EXPECT_FALSE(c.image.SaveWithoutFormatDeduction(path, c.format, {}, MakeExif(), nullptr, nullptr));
        EXPECT_EQ(hasFolder ? VykTest::ReadFile(path) : "old content", "old content");
    }
}

TEST(SaveImage, KeepsTheOldFileWhenItIsCancelled)
{
    const VykTest::LogCapture log(LogLevel::Warning);
    const VykTest::TemporaryFolder folder;
    const SharedPtr<Image> image = MakeImage();
    for (const std::string name : {"photo.jpg", "photo.tif"})
        for (const int questions : {0, 1, 3})
        {
            SCOPED_TRACE(name);
            const std::string path = folder.File(name);
            VykTest::WriteFile(path, "old content");
            VykTest::StopAfter test(questions);
            Progress progress(&test);
            ImageStatus status;
            EXPECT_FALSE(image->SaveDeduceFormat(path, {}, &status, &progress));
            EXPECT_EQ(status.code, ImageStatusCode::SaveImageError);
            EXPECT_EQ(VykTest::ReadFile(path), "old content");
        }
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Path()), {}), 2);
    EXPECT_EQ(log.Lines(), std::vector<std::string>());
}

TEST(SaveImage, WritesTheMetadataOfTheHost)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string jpeg = folder.File("photo.jpg");
    const std::string tiff = folder.File("photo.tif");
    const SharedPtr<Image> image = MakeImage();
    Exif exif = MakeExif();
    exif.SetValue(Exif::kMetaDataModelKey, "Model");
    const auto metadata = Metadata::Metadata::CreateMetadata_Legacy(exif);

    ASSERT_TRUE(
        image->SaveAsJPEG(jpeg, *metadata, {.autoRotation = JpegAutoRotation::Yes}, nullptr, nullptr));
    ASSERT_TRUE(image->SaveAsTIFF(tiff, *metadata, {.bits = TiffBits::Force16}, nullptr, nullptr));
    const SharedPtr<Image> savedJpeg = Load(jpeg);
    const SharedPtr<Image> savedTiff = Load(tiff);
    for (const SharedPtr<Image>& saved : {savedJpeg, savedTiff})
    {
        EXPECT_EQ(GetText(*saved, Exif::kMetaDataModelKey), "Model");
        EXPECT_GT(GetText(*saved, Exif::kMetaDataDateTimeKey), "2020") << "the time of the save";
    }
    EXPECT_EQ(savedJpeg->Size(), Size(300, 400));
    EXPECT_EQ(savedTiff->GetVYKImageInfo().GetChannelBitCount(), 16);
    EXPECT_FALSE(savedJpeg->GetExif()->HasKey("0:65006"));
    EXPECT_EQ(GetText(*savedTiff, "0:65006"), "settings");
}

TEST(SaveImage, SavesPixels)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("photo.jpg");
    const auto metadata = Metadata::Metadata::CreateMetadata_Legacy(MakeExif());
    const auto pixels = ViewPixels();
    ImageStatus status;
    ASSERT_TRUE(SavePixelDataWithExifDeduceFormat(*pixels, *metadata, path.c_str(), {}, &status, nullptr));
    EXPECT_EQ(GetText(*Load(path), Exif::kMetaDataMakerKey), "Maker");

    EXPECT_FALSE(SavePixelDataWithExifDeduceFormat(*pixels, *metadata, path.c_str(), {}, nullptr, nullptr));
    EXPECT_FALSE(SavePixelDataWithExifDeduceFormat(*pixels, *metadata, nullptr, {}, &status, nullptr));
    EXPECT_EQ(status.message, "NULL pointer given instead of a file path !");
    const PixelData none(kSampleTypeUnknown, kSampleLayoutUnknown, 0, 0, "");
    EXPECT_FALSE(SavePixelDataWithExifDeduceFormat(none, *metadata, path.c_str(), {}, &status, nullptr));
    EXPECT_EQ(status.code, ImageStatusCode::InternalError);
}

TEST(SaveImage, PassesOnXmpThatItCannotRead)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string packet = "<x:xmpmeta><dc:creator/name>Me";
    Exif exif = MakeExif();
    exif.GetInternalExif()->SetRawTagValue({0, 700}, kPropertyTypeByte, {packet.begin(), packet.end()});
    const auto metadata = Metadata::Metadata::CreateMetadata_Legacy(exif);
    const SharedPtr<Image> image = MakeImage();
    EXPECT_TRUE(image->SaveAsJPEG(folder.File("a.jpg"), *metadata, {}, nullptr, nullptr));
    EXPECT_TRUE(image->SaveAsTIFF(folder.File("a.tif"), *metadata, {}, nullptr, nullptr));
    for (const std::string& path : {folder.File("a.jpg"), folder.File("a.tif")})
    {
        EXPECT_NE(VykTest::ReadFile(path).find(packet), std::string::npos) << path;
        EXPECT_NE(GetText(*Load(path), Exif::kMetaDataDateTimeKey), "2001:02:03 04:05:06") << path;
    }

    // What is to be stripped may stand in it.
    const auto stripped =
        Metadata::Metadata::CreateUpdatedMetadata(*metadata, {Metadata::Metadata::DataToStrip::Iptc}, {}, {});
    EXPECT_TRUE(image->SaveAsJPEG(folder.File("a.jpg"), *stripped, {}, nullptr, nullptr));
    EXPECT_EQ(VykTest::ReadFile(folder.File("a.jpg")).find(packet), std::string::npos);
}
