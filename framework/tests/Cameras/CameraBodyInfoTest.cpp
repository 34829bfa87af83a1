/*
 * Creates CameraBodyInfo objects from Exif tags and checks what they gather, what they refuse and
 * what they can do without. The fixture writes a camera body document into a temporary folder and
 * starts the framework on that folder, so the make and model tags find the body in it. MakeRaw
 * adds the tags of a raw image, and without it the image counts as already rendered. Tests then
 * remove or replace tags and call Create, which copies the store and therefore sees the changes
 * made so far.
 */
#include <Vyk/Cameras/CameraBody.h>
#include <Vyk/Cameras/CameraBodyInfo.h>
#include <Vyk/Cameras/IterableCameraBodyList.h>
#include <Vyk/Cameras/Noise/IDenoiseRawCameraBody.h>
#include <Vyk/Cameras/Noise/NoiseCurve.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Query/CfaLayouts.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/PrivateTags.h>

#include "Core/CameraFactsHook.h"
#include "Support/CameraBodyDocument.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using Vyk::ValueArray;

namespace
{

class CameraBodyInfoTest : public testing::Test
{
protected:
    CameraBodyInfoTest()
    {
        std::filesystem::create_directory(folder_.Path() / "CameraBody");
        VykTest::WriteFile(folder_.File("CameraBody/CB_Canon_Test.json"),
                           VykTest::MakeCameraBodyDocument().dump());
        // The framework starts after the document has been written, which is why the member is
        // optional and filled here. It is declared after the folder and so is destroyed before it.
        framework_.emplace(1, folder_.Path().string());
        exif_.SetTagValue({0, 271}, "Canon");
        exif_.SetTagValue({0, 272}, "Test");
        exif_.SetTagValue({9, 63}, 103U);
        exif_.SetTagValue({9, 64}, 60U);
        exif_.SetTagValue({9, 53}, 200U);
        exif_.SetTagValue({9, 19}, 1U);
    }

    // Supplies what Create requires of a raw image, except the speed, which the constructor has
    // already set. Tests take single tags away again afterwards.
    void MakeRaw()
    {
        SetRawFormatType(exif_, kRawCanonCR2);
        exif_.SetTagValue({9, 8}, true);
        std::uint32_t grid = 0;
        Vyk::BayerPhaseToBayerGrid(Vyk::BayerPhase::R, grid);
        SetBayerInfoByGrid(exif_, grid);
        exif_.SetTagValue({9, 13}, 14U);
        exif_.SetTagValue({9, 47}, ValueArray().Append(512).Append(513).Append(514).Append(515));
        // Stored as the inverse of the scales: 0.4, 1 and 0.5 stand for scales of 2.5, 1 and 2.
        exif_.SetTagValue({9, 20}, ValueArray().Append(0.4).Append(1.0).Append(0.5));
    }

    std::shared_ptr<CameraBodyInfo> Create() const
    {
        return CameraBodyInfo::Create(std::make_shared<Vyk::Exif>(exif_));
    }

    VykTest::LogCapture log_;
    VykTest::TemporaryFolder folder_;
    std::optional<Vyk::ScopedFramework> framework_;
    VYKExifLocal exif_;
};

}  // namespace

TEST_F(CameraBodyInfoTest, GathersWhatRawImagesNeed)
{
    MakeRaw();
    const auto info = Create();
    EXPECT_EQ(info->imageKind, CameraBodyInfo::Raw);
    EXPECT_EQ(info->cfaType, Vyk::CFAType::Bayer);
    EXPECT_EQ(info->bodyName, "Test 5D");
    EXPECT_EQ(info->iso, 200U);
    // Gain and saturation are those the document lists for speed 200.
    EXPECT_EQ(info->fakeIsoExposureGain, 4);
    EXPECT_EQ(info->sensorSaturation, 32000);
    // The 14-bit levels are doubled to fit a 15-bit scale, so the red 512 becomes 1024.
    EXPECT_THAT(info->linearizationOffsets, ElementsAre(1024, 1028, 1028));

    // The margins 1, 3, 2, 4 leave 103 - 3 = 100 by 60 - 7 = 53 pixels. In the even variant the
    // origin moves up to 2, 4 and the height drops to 52. Scale 1 halves the size and rounds up,
    // 53 to 27.
    EXPECT_EQ(info->jpegCrop, Vyk::Rect(1, 3, 100, 53));
    EXPECT_THAT(info->GetCropMarginsAsArray(), ElementsAre(1, 3, 2, 4));
    EXPECT_EQ(info->GetJpegCropAdjustedToEvenValues(), Vyk::Rect(2, 4, 100, 52));
    EXPECT_EQ(info->GetJpegCropAtScale(1), Vyk::Size(50, 27));
    Vyk::Size output;
    EXPECT_TRUE(info->GetOutputImageSize({103, 60}, output));
    EXPECT_EQ(output, Vyk::Size(100, 53));

    // Half way between 3000 and 6000 kelvin.
    ASSERT_TRUE(info->asShotColorInfo);
    const ColorInfo& colors = *info->asShotColorInfo;
    EXPECT_EQ(colors.whiteBalance.stringPresetId, StringPresetID::Daylight);
    EXPECT_EQ(info->GetTempTintFromScales({3, 1, 2.5F})->temperature, 4500);
    EXPECT_EQ(colors.toneCurve.BufferAs<short>()[1000], 1000);
    EXPECT_EQ(colors.GetInversedRegularizedToneCurve().BufferAs<short>()[1000], 1000);
    Vyk::Lut curve(Vyk::kSampleType8u, 256, Vyk::Lut::kLutInitZeros);
    // A table of 256 entries of 8 bits cannot take the curve, and this is reported by an
    // exception, not by a return value.
    EXPECT_THROW(info->GetToneCurveForTemperature(5000, curve), std::runtime_error);

    // The hook has to report the same offsets as the info object, since both describe one image.
    const auto facts = Vyk::cameraFactsHook(info->exif);
    ASSERT_TRUE(facts);
    EXPECT_THAT(facts->linearizationOffsets, ElementsAre(1024, 1028, 1028));

    // CreateFromExif returns a raw pointer that the caller owns, so it is wrapped at once.
    const std::unique_ptr<NoiseCurvesContainer> noise(NoiseCurvesContainer::CreateFromExif(exif_));
    ASSERT_TRUE(noise);
    EXPECT_EQ(noise->GetNoiseCurve(NoiseCurve::kNewRawNoiseCoefs, Vyk::RGBChannel::B).GetSlope(), 3);
}

TEST_F(CameraBodyInfoTest, TakesTheBaseSpeedForADngFileWithoutOne)
{
    MakeRaw();
    exif_.RemoveTag({9, 53});
    SetRawFormatType(exif_, kRawDNGBayer);
    exif_.SetRawTagValue({0, 50706}, kPropertyTypeByte, {1, 4, 0, 0});
    // The removed speed is replaced by 100 for a DNG file. For the CR2 file in
    // ThrowsForWhatRawImagesLack the same gap is an error.
    EXPECT_EQ(Create()->iso, 100U);
}

TEST_F(CameraBodyInfoTest, NeedsNoMakerNoteForADngFile)
{
    MakeRaw();
    exif_.RemoveTag({0, 271});
    exif_.RemoveTag({0, 272});
    SetRawFormatType(exif_, kRawDNGBayer);
    for (const ICameraBody* body : IterableCameraBodyList())
    {
        // Skips bodies that take their colours from the file, as this store has no colour
        // matrices, and the custom body.
        if (body->UsesDNGColorSpec() || body->GetCameraBodyName() == std::string("RGB Custom Body")) continue;
        // Names the body directly, which replaces the lookup by the make and model removed above.
        exif_.SetTagValue({9, 24}, static_cast<unsigned>(body->GetBodyType()));
        EXPECT_NO_THROW(EXPECT_TRUE(Create()->asShotColorInfo)) << body->GetCameraBodyName();
    }
}

TEST_F(CameraBodyInfoTest, ThrowsForWhatRawImagesLack)
{
    // Returns an empty string when nothing is thrown, so a missing exception shows up as a failed
    // comparison.
    const auto getError = [&] {
        try
        {
            Create();
        }
        catch (const std::runtime_error& error)
        {
            return std::string(error.what());
        }
        return std::string();
    };
    MakeRaw();
    exif_.RemoveTag({9, 53});
    EXPECT_EQ(getError(), "We must have ISO for RAW images");
    // The gaps add up, and each new one hides the one before: the body is checked first, then the
    // colours, then the speed. Changing that order would change the messages expected here.
    exif_.RemoveTag({9, 20});
    EXPECT_EQ(getError(), "We must have asShotColorInfo for RAW images");
    exif_.SetTagValue({0, 272}, "Other");
    EXPECT_EQ(getError(),
              "We must have camera body object for RAW images: unknown camera \"Canon\" \"Other\"");
    EXPECT_EQ(DenoiseRawCameraBodyCreate(&exif_), nullptr);
}

TEST_F(CameraBodyInfoTest, NeedsNoBodyForRenderedImages)
{
    exif_.SetTagValue({0, 272}, "Other");
    // MakeRaw was not called, so an unknown camera is no error here. The crop is the full image
    // and the saturation the maximum. What needs a real body then fails: the search for a
    // temperature returns nothing, and the vignetting type throws.
    const auto info = Create();
    EXPECT_EQ(info->imageKind, CameraBodyInfo::NonRaw);
    EXPECT_TRUE(info->isUncalibrated);
    EXPECT_EQ(info->jpegCrop, Vyk::Rect(0, 0, 103, 60));
    EXPECT_EQ(info->sensorSaturation, 32767);
    EXPECT_FALSE(info->GetTempTintFromScales({2, 1, 2}));
    EXPECT_THROW(info->GetBodyTypeForVignettingLegacy(), std::runtime_error);
}

TEST_F(CameraBodyInfoTest, HandlesNameTheBody)
{
    MakeRaw();
    const Vyk::CameraBody body{Vyk::Exif(exif_)};
    EXPECT_TRUE(body.IsValid());
    EXPECT_EQ(body.GetBodyType(), Canon5D);
    int width = 0;
    int height = 0;
    // The width loses 1 + 2 pixels. A height of -1 would become -8 and is clamped to 0, and the
    // call still succeeds.
    EXPECT_TRUE(body.GetRGBImageSize(103, -1, width, height, Vyk::Exif(exif_)));
    EXPECT_EQ(width, 100);
    EXPECT_EQ(height, 0);
    EXPECT_THAT(body.GetAllSupportedWhiteBalancePresetID(),
                ElementsAre(StringPresetID::Cloudy, StringPresetID::Daylight, StringPresetID::Tungsten));

    // The flag alone decides whether a handle for this type is valid, so a valid handle made with
    // false says less than one made with true.
    EXPECT_FALSE(Vyk::CameraBody(GoProHero1, true).IsValid());
    EXPECT_TRUE(Vyk::CameraBody(GoProHero1, false).IsValid());
    EXPECT_FALSE(Vyk::CameraBody().IsValid());
}
