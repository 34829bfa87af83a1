#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/ImageStatus.h>
#include <Vyk/ImageIO/PixelDataImage.h>
#include <Vyk/ImageIO/Tiff/NondestructiveTiff.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>

#include "Support/ImageSamples.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"
#include "Support/TiffFile.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

constexpr const char* kSettings = "<Preset>\n\t<Exposure/>\n</Preset>";

class NondestructiveTiff : public testing::Test
{
protected:
    static SharedPtr<Image> MakeImage(int width, const ColorSpace& colorSpace)
    {
        const std::vector<std::uint8_t> samples(std::size_t(width) * 40 * 3, 200);
        const void* const plane = samples.data();
        const auto pixels = PixelData::CreateNoOwnership(&plane, 1, kSampleType8u,
                                                         kSampleLayoutRGB_Interlaced, width, 40, width * 3);
        return SharedPtr(CreateImageFromPixelData(*pixels, Exif(), colorSpace));
    }

    std::shared_ptr<const Metadata::Metadata> MakeMetadata(const std::string& settings)
    {
        Exif exif;
        exif.SetValue(Exif::kMetaDataSoftwareKey, "Editor 7.1");
        if (!settings.empty()) exif.SetValue("0:65006", settings);
        return Metadata::Metadata::CreateMetadata_Legacy(exif);
    }

    bool Save(const std::string& settings = kSettings, const Dictionary& options = {},
              Progress* progress = nullptr)
    {
        return edited_->SaveAsTiffNondestructive(*original_, *MakeMetadata(settings), path_, options,
                                                 &status_, progress);
    }

    const VykTest::LogCapture log_;
    const VykTest::TemporaryFolder folder_;
    const std::string path_ = folder_.File("a.tif");
    const SharedPtr<Image> edited_ = MakeImage(60, ColorSpace::AdobeRGBColorSpace());
    const SharedPtr<Image> original_ = MakeImage(50, ColorSpace::sRGBColorSpace());
    ImageStatus status_;
};

TEST_F(NondestructiveTiff, GivesTheOriginalAndTheSettingsBack)
{
    Progress progress;
    ASSERT_TRUE(Save(kSettings, {}, &progress)) << status_.fullMessage;
    EXPECT_NEAR(progress.ProgressValue(), 1, 1e-9);
    EXPECT_EQ(VykTest::DecodeTiff(VykTest::ReadFile(path_)).width, 60u)
        << "other programs see the edited image";

    std::string software;
    EXPECT_TRUE(IsNondestructiveTiffImage(path_, {"Viewer", "Editor"}, software));
    EXPECT_EQ(software, "Editor");
    EXPECT_FALSE(IsNondestructiveTiffImage(path_, "Viewer"));

    std::string settings;
    const SharedPtr<Image> loaded(
        LoadNondestructiveTiffImage(path_, {}, "Editor", settings, &status_, &progress));
    ASSERT_TRUE(loaded) << status_.fullMessage;
    EXPECT_EQ(loaded->Size(), Size(50, 40));
    EXPECT_EQ(settings, "<Preset>\n\t<ImageSize width=\"50\" height=\"40\"/>\n\t<Exposure/>\n</Preset>");
}

TEST_F(NondestructiveTiff, KeepsTheColorsOfTheOriginal)
{
    const ColorSpace& wide = ColorSpace::KorvaneProPhotoGamma18RGBColorSpace();
    const std::pair<const ColorSpace&, const ColorSpace&> cases[] = {
        {ColorSpace::sRGBColorSpace(), wide},
        {wide, ColorSpace::sRGBColorSpace()},
        {ColorSpace::AdobeRGBColorSpace(), wide}};
    for (const auto& [editedColors, originalColors] : cases)
    {
        ASSERT_TRUE(MakeImage(60, editedColors)
                        ->SaveAsTiffNondestructive(*MakeImage(50, originalColors), *MakeMetadata(kSettings),
                                                   Image::TIFFSaveOptions(), path_, &status_, nullptr));
        std::string settings;
        const SharedPtr<Image> loaded(
            LoadNondestructiveTiffImage(path_, {}, "", settings, &status_, nullptr));
        ASSERT_TRUE(loaded);
        EXPECT_TRUE(loaded->GetColorSpace().IsSame(originalColors));
    }
}

TEST_F(NondestructiveTiff, CompressesTheEditedImageOnly)
{
    for (const bool compresses : {false, true})
    {
        Dictionary options;
        options.SetValueForKey(kImageSaveOptionTIFFCompression, Value(compresses));
        ASSERT_TRUE(Save(kSettings, options));
        Exif exif;
        ASSERT_TRUE(exif.Load(path_, {}, nullptr, nullptr));
        EXPECT_EQ(exif.GetValue("0:259").AsInt(), compresses ? 5 : 1);
        EXPECT_EQ(exif.GetValue("1:259").AsInt(), 1);
    }
}

TEST_F(NondestructiveTiff, TellsWhyItFails)
{
    VykTest::WriteFile(path_, "old");
    EXPECT_FALSE(Save(""));
    EXPECT_EQ(status_.message, "The metadata lacks the software or its settings");
    Progress cancelled;
    cancelled.Cancel();
    EXPECT_FALSE(Save(kSettings, {}, &cancelled));
    EXPECT_EQ(status_.code, ImageStatusCode::SaveImageError);
    EXPECT_EQ(VykTest::ReadFile(path_), "old");

    VykTest::WriteFile(path_, VykTest::EncodeTiff(VykTest::AddNoise({.width = 9, .height = 9})));
    EXPECT_FALSE(IsNondestructiveTiffImage(path_, "Editor"));
    std::string settings;
    status_ = {};
    EXPECT_EQ(LoadNondestructiveTiffImage(path_, {}, "Editor", settings, &status_, nullptr), nullptr);
    EXPECT_EQ(status_.code, ImageStatusCode::LoadImageError);
    EXPECT_TRUE(log_.Contains("trying to load a common image"));
}

TEST_F(NondestructiveTiff, LoadsOrdinaryFilesAsTheyAreStored)
{
    const VykTest::TiffFile file = VykTest::AddNoise({.width = 9, .height = 9, .bits = 16});
    VykTest::WriteFile(path_, VykTest::EncodeTiff(file));
    VYKImageLocal image;
    ASSERT_TRUE(
        VYKImage_LoadFrom_Tiff(path_, ConvertYToRGB::No, TiffSampleFormatPolicy::Keep, nullptr, image));
    EXPECT_EQ(VykTest::GetSamples(image), file.samples);
    ASSERT_TRUE(
        VYKImage_LoadFrom_Tiff(path_, ConvertYToRGB::Yes, TiffSampleFormatPolicy::Convert, nullptr, image));
    EXPECT_EQ(image.GetSampleType(), kSampleType16s);
    EXPECT_EQ(image.GetSampleLayout(), kSampleLayoutRGB_Planar);
}

}  // namespace
