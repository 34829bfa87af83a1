/*
 * Checks that images saved as DNG come back with the same samples, white level, ISO speed,
 * previews and metadata. The fixture holds what a save needs: Save writes a photo with preview_
 * and thumbnail_ to path_, Load reads that file again, and status_ keeps the last outcome. Several
 * tests go through more than one generation, each saving what the one before loaded, so that small
 * losses add up and show. MakeMosaic imitates the metadata of a raw file, against which the white
 * level of the developed copy is measured. Failures must leave an old file at path_ untouched.
 */
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Cameras/IterableCameraBodyList.h>
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/AbstractImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Version.h>
#include <Vyk/ImageIO/ImageStatus.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/ImageIO/PixelDataImage.h>
#include <Vyk/ImageIO/SaveFunctions.h>
#include <Vyk/Metadata/Exif/BlackLevels.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/Dng/TiffReader.h"
#include "Support/DngFile.h"
#include "Support/ExifTool.h"
#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>
#include <cmath>
#include <sstream>
#include <tuple>

#include <gtest/gtest.h>

using namespace Vyk;
using namespace VykTest;

namespace
{

using Samples = std::vector<std::int16_t>;

// In units of 14 bits. On the scale of the image, which has 15, it counts twice, hence the 2 *
// kBlack in the tests.
constexpr std::uint16_t kBlack = 512;
constexpr int kWidth = 300;
constexpr int kHeight = 270;

template <class T>
SharedPtr<Image> MakeImage(const std::vector<T>& samples, SampleType type, SampleLayout layout, int width,
                           const Exif& exif = {})
{
    // The pixel data only borrows the samples, so they must live until the image has been made.
    const void* const data = samples.data();
    // Counted in samples, not bytes. The thumbnail of 6 samples, 1 pixel wide with 3 channels, has
    // rows of 3 samples or 6 bytes and a height of 2.
    const int rowSize = width * GetNumChannelsOfSampleLayout(layout);
    const auto pixels = PixelData::CreateNoOwnership(
        &data, 1, type, layout, width, static_cast<int>(samples.size()) / rowSize, rowSize * sizeof(T));
    return SharedPtr(CreateImageFromPixelData(*pixels, exif));
}

/// Every value that there is, the negative ones too. The first two pixels are stored 32768 apart.
Samples MakeSamples()
{
    Samples samples(kWidth * kHeight * 3);
    // Stepping by an odd number meets all 65536 values before one repeats, and the 243,000 samples
    // are more than enough for that.
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] = static_cast<std::int16_t>(i * 7);
    samples[3] = 16384;
    samples[4] = 16384 + 7;
    return samples;
}

Samples GetSamples(const Image& image)
{
    // Three channels whatever the image has, so a gray preview is compared as RGB. Each pixel
    // takes 6 bytes.
    Samples samples(std::size_t{image.Width()} * image.Height() * 3);
    std::vector<void*> planes{samples.data()};
    EXPECT_TRUE(dynamic_cast<const TileImage&>(image).CopyPixelsIntoBuffers(
        planes, image.Width() * 6, kSampleType16s, kSampleLayoutRGB_Interlaced));
    return samples;
}

class SaveDng : public testing::Test
{
protected:
    /// Without an ISO speed, it has no calibrated white level.
    static Exif MakeExif(BodyType body = Canon5D)
    {
        Exif exif;
        exif.SetValue(Exif::kMetaDataMakerKey, "Canon");
        exif.SetValue(Exif::kMetaDataModelKey, "Canon EOS 5D");
        exif.SetValue(Exif::kMetaDataVykBodyTypeKey, static_cast<unsigned int>(body));
        return exif;
    }
    /// Of a raw file with 14 bits.
    static VYKExifLocal MakeMosaic(BodyType type, std::uint32_t iso, float green = 1,
                                   std::uint16_t white = 16383)
    {
        // The gains go into the tag as the raw bytes of three floats, and green is the one that
        // varies.
        const float gains[] = {1, green, 1};
        const std::string balance(reinterpret_cast<const char*>(gains), sizeof(gains));
        VYKExifLocal mosaic = MakeDng({{"0:258", {16}},
                                       {"0:50714", {kBlack}},
                                       {"0:50717", {white}},
                                       {"0:50727", kPropertyTypeFloat, balance}});
        // An ISO of 0 leaves the tag out instead of storing a 0.
        if (iso != 0) mosaic.SetTagValue({9, 53}, iso);
        mosaic.SetTagValue({9, 24}, static_cast<unsigned int>(type));
        mosaic.SetTagValue({9, 13}, 14U);
        // The black level is told twice, in the tag above and in the private tag.
        BlackLevels(kBlack).SaveToPrivateTag(mosaic);
        return mosaic;
    }
    static Exif LoadExif(const std::string& sample)
    {
        Exif exif;
        EXPECT_TRUE(exif.Load(Sample(sample), {}, nullptr, nullptr));
        return exif;
    }
    static SharedPtr<Image> MakePhoto(const Exif& exif = MakeExif())
    {
        return MakeImage(MakeSamples(), kSampleType16s, kSampleLayoutRGB_Interlaced, kWidth, exif);
    }

    // Takes the metadata from the image itself; tests that need other metadata call SaveAsDNG
    // directly.
    bool Save(Image& image, Progress* progress = nullptr)
    {
        const auto metadata = image.GetMetadata();
        return image.SaveAsDNG(path_, *metadata, *preview_, *thumbnail_, {}, &status_, progress);
    }
    SharedPtr<Image> Load() const { return SharedPtr(LoadFullImage(path_, {}, nullptr, nullptr)); }

    void ExpectSamplesSurvive(const Exif& exif, int white)
    {
        Samples clipped = MakeSamples();
        std::vector<std::uint16_t> stored;
        // The file holds values up to 65535, which stands for white. With a white of 31742, the
        // sample 31742 is stored as 65535 and those above are clipped to it; negative ones become
        // 0. With 32767, a sample of 7 is stored as 14.
        for (std::int16_t& sample : clipped)
        {
            sample = static_cast<std::int16_t>(std::clamp<int>(sample, 0, white));
            stored.push_back(static_cast<std::uint16_t>(std::lround(sample * 65535.0 / white)));
        }
        SharedPtr<Image> image = MakePhoto(exif);
        // The second generation starts from the loaded image, and must store the very same numbers
        // again.
        for (int generation = 0; generation < 2; ++generation)
        {
            ASSERT_TRUE(Save(*image)) << status_.fullMessage;
            EXPECT_TRUE(DecodeColorsWithLibRaw(ReadFile(path_)) == stored) << generation;
            image = Load();
            ASSERT_TRUE(image);
            EXPECT_TRUE(GetSamples(*image) == clipped) << generation;
        }
    }

    const ScopedFramework framework_;
    LogCapture log_;
    const TemporaryFolder folder_;
    const std::string path_ = folder_.File("photo.dng");
    // Of a single gray, which the JPEG compression does not change, so a test can ask for equal
    // samples.
    SharedPtr<Image> preview_ =
        MakeImage(std::vector<std::uint8_t>(90 * 60, 100), kSampleType8u, kSampleLayoutY, 90);
    SharedPtr<Image> thumbnail_ = MakeImage(std::vector<std::uint16_t>{0, 0x4040, 0xFFFF, 0xFFFF, 0, 0x2020},
                                            kSampleType16u, kSampleLayoutRGB_Interlaced, 1);
    ImageStatus status_;
};

TEST_F(SaveDng, KeepsTheSamples) { ExpectSamplesSurvive(MakeExif(), 32767); }

TEST_F(SaveDng, MakesTheCalibratedLevelWhite)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    Exif exif = LoadExif("arw/sony-zv-e10-head.arw");
    ExpectSamplesSurvive(exif, 31742);

    // A damaged packet stays, and cannot tell the level.
    const std::string packet = "<x:xmpmeta>keyword<";
    exif.GetInternalExif()->SetRawTagValue({0, 700}, kPropertyTypeByte, {packet.begin(), packet.end()});
    // Without a readable level, the full range up to 32767 counts again.
    ExpectSamplesSurvive(exif, 32767);
    // By now path_ holds the second generation, so the packet has come through two saves.
    EXPECT_NE(ReadFile(path_).find(packet), std::string::npos);
}

TEST_F(SaveDng, LoadsWithTheWhiteOfTheSensor)
{
    const struct
    {
        BodyType type;
        std::uint16_t iso;  ///< 0 for none
        float green = 1;    ///< what another program multiplied it by
        std::uint16_t white = 16383;
    } cases[] = {{Canon80D, 640},   {Canon1DMkIV, 100},     {Canon1DMkIV, 0}, {CanonR6, 51200},
                 {NikonD850, 0},    {FujiGFX100, 6400},     {SonyZVE10, 64},  {LeicaCL, 0},
                 {OlympusEP1, 125}, {Canon550D, 100, 0.5F}, {LeicaM10R, 100}, {LeicaM10R, 100, 1, 15000}};
    for (const auto& [type, iso, green, white] : cases)
    {
        SCOPED_TRACE(testing::Message() << type << " at ISO " << iso);
        const VYKExifLocal mosaic = MakeMosaic(type, iso, green, white);
        const ICameraBody* const body = CameraBodyInstance(type);
        const auto read = [&](const VYKExif& exif) {
            float saturation = 0;
            std::uint32_t speed = 0;
            // A type without a body fails here instead of following a null pointer.
            EXPECT_TRUE(body && body->GetSaturationCapteur(&exif, &saturation) &&
                        body->GetISO(&exif, &speed));
            return std::pair(saturation, speed);
        };
        const auto [saturation, speed] = read(mosaic);
        SharedPtr<Image> image = MakePhoto(Exif(mosaic));
        for (int generation = 0; generation < 2; ++generation)
        {
            ASSERT_TRUE(Save(*image)) << status_.fullMessage;
            image = Load();
            ASSERT_TRUE(image);
            const auto [loadedSaturation, loadedSpeed] = read(*image->GetExif()->GetInternalExif());
            // The black is gone from the developed image, so its white lies 1024 below that of the
            // mosaic. The second generation expects the same, so the black must not be taken off
            // twice.
            EXPECT_NEAR(loadedSaturation, saturation - 2 * kBlack, 1) << generation;
            EXPECT_EQ(loadedSpeed, speed) << generation;
        }
    }
}

TEST_F(SaveDng, KeepsTheHighlightsUpToTheWhiteOfTheSensor)
{
    const std::pair<BodyType, std::uint32_t> cameras[] = {{Canon80D, 100},   {Canon80D, 3200},
                                                          {NikonD800E, 100}, {OlympusEP3, 1600},
                                                          {LeicaM10, 100},   {PanasonicGH5S, 50}};
    for (const auto& [type, iso] : cameras)
    {
        SCOPED_TRACE(testing::Message() << type << " at ISO " << iso);
        const VYKExifLocal mosaic = MakeMosaic(type, iso);
        float saturation = 0;
        ASSERT_TRUE(CameraBodyInstance(type)->GetSaturationCapteur(&mosaic, &saturation));
        // The white of the developed image, as in the test above. Samples of exactly this value
        // must return unchanged, neither clipped below it nor stretched above it, also in a pixel
        // whose other channels are darker.
        const auto white = static_cast<std::int16_t>(saturation - 2 * kBlack);
        const Samples samples{white, white, white, 9000, static_cast<std::int16_t>(white * 0.95), white};
        SharedPtr<Image> image =
            MakeImage(samples, kSampleType16s, kSampleLayoutRGB_Interlaced, 2, Exif(mosaic));
        for (int generation = 0; generation < 2; ++generation)
        {
            ASSERT_TRUE(Save(*image)) << status_.fullMessage;
            image = Load();
            ASSERT_TRUE(image);
            EXPECT_EQ(GetSamples(*image), samples) << generation;
        }
    }
}

TEST_F(SaveDng, DevelopsAlikeWithoutMetadata)
{
    using DataToStrip = Metadata::Metadata::DataToStrip;
    const std::unordered_set<DataToStrip> kAll{DataToStrip::Exif, DataToStrip::Xmp, DataToStrip::Iptc};
    const struct
    {
        BodyType type;
        std::uint32_t iso;
        unsigned int dynamicRange = 100;
    } cases[] = {{Canon80D, 400},  {CanonR6, 102400},   {CanonR6, 0},
                 {LeicaM10, 3200}, {FujiXT2, 800, 400}, {FujiXT2, 0}};
    const VYKPropertyID kIso{9, 53};
    const VYKPropertyID kIsoInExif{0, 34665, 34855};  // the only place in the files of most cameras
    // The order counts: the ways before kStrippedImage hand over metadata of their own, the others
    // let the save take that of the image.
    enum Way
    {
        kStripped,
        kNoMetadata,
        kStrippedImage,
        kOption,
    };
    for (const auto& [type, iso, dynamicRange] : cases)
        for (const Way way : {kStripped, kNoMetadata, kStrippedImage, kOption})
        {
            SCOPED_TRACE(testing::Message() << type << " at ISO " << iso << ", way " << way);
            // Made without an ISO speed, which is then set in just one place: for Canon80D at
            // kIsoInExif, for the other bodies at kIso.
            VYKExifLocal mosaic = MakeMosaic(type, 0);
            mosaic.SetTagValue({9, 26}, dynamicRange);
            if (iso != 0) mosaic.SetTagValue(type == Canon80D ? kIsoInExif : kIso, iso);
            SetTags(mosaic, {{"0:315", "Ann Example"}, {"0:34665:42033", "SN1234"}});
            /// Speed, gain, and the sample that is white.
            const auto read = [type = type](const VYKExif& exif) {
                const ICameraBody& body = *CameraBodyInstance(type);
                std::uint32_t speed = 0;
                float gain = 0;
                float white = 0;
                EXPECT_TRUE(body.GetISO(&exif, &speed) && body.GetCoeffScales(&exif, &gain) &&
                            body.GetSaturationCapteur(&exif, &white));
                // Only raw metadata still counts the black. Taking it off there makes the mosaic
                // comparable with the developed copies.
                return std::tuple(speed, gain, white - (VYKExif_IsRaw(exif) ? 2 * kBlack : 0));
            };
            const auto expected = read(mosaic);
            SharedPtr<Image> image = MakePhoto(Exif(mosaic));
            // The first generation strips the metadata of the mosaic. Later ones start from a file
            // that has been stripped already, so the white level has to come from what the save
            // kept.
            for (int generation = 0; generation < 3; ++generation)
            {
                const auto stripped = way == kNoMetadata ? Metadata::Metadata::CreateEmptyMetadata()
                                                         : Metadata::Metadata::CreateUpdatedMetadata(
                                                               *image->GetMetadata(), kAll, {}, {});
                // Here the image itself loses its metadata before the save, so the save cannot
                // fall back on it.
                if (way == kStrippedImage) image->SetExif(*stripped->GetExifRepresentation());
                // Used for kOption alone: the image keeps its metadata, and the option has it left
                // out of the file.
                const Dictionary options{{kImageSaveOptionEXIFData, false}};
                ASSERT_TRUE(way < kStrippedImage
                                ? image->SaveAsDNG(path_, *stripped, *preview_, *thumbnail_, {}, &status_, {})
                                : image->SaveAsDNG(*preview_, *thumbnail_, path_, {},
                                                   way == kOption ? options : Dictionary(), &status_, {}));
                // The whole file is searched, so the texts may not remain in XMP or a private tag
                // either.
                for (const char* text : {"Ann Example", "SN1234"})
                    EXPECT_EQ(ReadFile(path_).find(text), std::string::npos);
                image = Load();
                ASSERT_TRUE(image);
                EXPECT_EQ(read(*image->GetExif()->GetInternalExif()), expected) << generation;
                // Sample 3 is 16384, and returns unchanged only when the save and the load agree
                // on the white level.
                EXPECT_EQ(GetSamples(*image)[3], MakeSamples()[3]) << generation;
                // The speed is expected at the EXIF place even when the source had it at kIso, and
                // no tag may appear where there was no speed.
                EXPECT_EQ(image->GetExif()->GetInternalExif()->HasTag(kIsoInExif), iso != 0);
            }
        }
}

TEST_F(SaveDng, KeepsTheHighlightsOfLinearImagesFromOtherPrograms)
{
    // The second pair is a file with a white level of 13583 and a black level of 1024. These
    // levels belong to the file that the metadata is from and must not clip the photo, which keeps
    // its samples up to 32767.
    for (const auto& [white, black] : {std::pair<std::uint16_t, std::uint16_t>(65535, 0), {13583, 1024}})
    {
        VYKExifLocal exif = MakeDng({{"0:34665:34855", {100}},
                                     {"0:258", {16, 16, 16}},
                                     {"0:50714", {black, black, black}},
                                     {"0:50717", {white, white, white}}},
                                    kLinearDNG);
        exif.SetTagValue({9, 24}, static_cast<unsigned int>(Canon80D));
        ExpectSamplesSurvive(Exif(exif), 32767);
        const auto getSaturation = [](const VYKExif& image) {
            float saturation = 0;
            EXPECT_TRUE(CameraBodyInstance(Canon80D)->GetSaturationCapteur(&image, &saturation));
            return saturation;
        };
        // path_ still holds the second generation that ExpectSamplesSurvive saved.
        EXPECT_EQ(getSaturation(*Load()->GetExif()->GetInternalExif()), getSaturation(exif));

        // So does a copy without metadata.
        using DataToStrip = Metadata::Metadata::DataToStrip;
        const SharedPtr<Image> image = MakePhoto(Exif(exif));
        const auto stripped = Metadata::Metadata::CreateUpdatedMetadata(
            *image->GetMetadata(), {DataToStrip::Exif, DataToStrip::Xmp}, {}, {});
        ASSERT_TRUE(image->SaveAsDNG(path_, *stripped, *preview_, *thumbnail_, {}, &status_, {}));
        EXPECT_EQ(getSaturation(*Load()->GetExif()->GetInternalExif()), getSaturation(exif));
    }
}

TEST_F(SaveDng, KeepsAllBitsOfUnsignedSamples)
{
    // 3072 samples in steps of 21 reach 64512, so none wraps around. About half of them are above
    // 32767, and the odd step changes the lowest bit each time, so a path of 15 bits would show.
    std::vector<std::uint16_t> samples(32 * 32 * 3);
    std::ranges::generate(samples, [value = 0]() mutable { return static_cast<std::uint16_t>(value += 21); });
    ASSERT_TRUE(Save(*MakeImage(samples, kSampleType16u, kSampleLayoutRGB_Interlaced, 32, MakeExif())));
    EXPECT_EQ(DecodeColorsWithLibRaw(ReadFile(path_)), samples);
}

TEST_F(SaveDng, HasPreviewAndThumbnail)
{
    Progress progress;
    const SharedPtr<Image> photo = MakePhoto();
    photo->SetColorSpace(ColorSpace::AdobeRGBColorSpace());
    ASSERT_TRUE(Save(*photo, &progress));
    EXPECT_NEAR(progress.ProgressValue(), 1, 1e-9);
    const SharedPtr<Image> preview(LoadPreviewImage(path_, nullptr, nullptr));
    const SharedPtr<Image> thumbnail(LoadSmallImage(path_, nullptr, nullptr));
    ASSERT_TRUE(preview && thumbnail);
    EXPECT_EQ(preview->Size(), Size(90, 60));
    EXPECT_EQ(GetSamples(*preview), GetSamples(*preview_));
    EXPECT_EQ(thumbnail->Size(), Size(1, 2));
    // The 16 bits of the thumbnail become 8, so 0x4040 is stored as 0x40. The length is given
    // because the text begins with a zero byte, where a plain string would end.
    EXPECT_EQ(ReadFirstBlockWithLibTiff(path_, 1), std::string("\0\x40\xFF\xFF\0\x20", 6));
    // Neither may take over the Adobe RGB of the photo.
    for (const Image* const image : {preview.Get(), thumbnail.Get()})
        EXPECT_TRUE(image->GetColorSpace().IsSame(ColorSpace::sRGBColorSpace()));

    // Whatever the photo has, and also for a profile that another program made.
    const ByteArray adobe = ColorSpace::AdobeRGBColorSpace().GetICCProfileData();
    const SharedPtr<ColorSpace> embedded(new ColorSpace(adobe.Bytes(), adobe.Count()));
    photo->SetColorSpace(ColorSpace::sRGBColorSpace());
    preview_->SetColorSpace(*embedded);
    ASSERT_TRUE(Save(*photo));
    EXPECT_TRUE(SharedPtr<Image>(LoadPreviewImage(path_, nullptr, nullptr))
                    ->GetColorSpace()
                    .IsSame(ColorSpace::AdobeRGBColorSpace()));
}

TEST_F(SaveDng, TurnsUprightThumbnailsBack)
{
    const std::string source = folder_.File("photo.jpg");
    const std::string copy = folder_.File("copy.tif");
    // The sides differ, so a turn by 90 degrees, as in the orientations 5 to 8, would show in the
    // size.
    const std::string jpeg = EncodeJpeg(MakeJpegPixels(320, 200, 3));
    for (std::uint16_t orientation = 1; orientation <= 8; ++orientation)
    {
        SCOPED_TRACE(orientation);
        WriteFile(source, AddExifToJpeg(jpeg, MakeTiff({{"0:274", {orientation}}})));
        const SharedPtr<Image> photo(LoadFullImage(source, {}, nullptr, nullptr));
        ASSERT_TRUE(photo && photo->SaveDeduceFormat(copy, {}, nullptr, nullptr));
        // Has to be loaded here, since the copy is written over with the thumbnail further down.
        preview_ = SharedPtr<Image>(LoadSmallImage(copy, nullptr, nullptr));
        thumbnail_ = SharedPtr<Image>(LoadSmallImage(source, nullptr, nullptr));
        ASSERT_TRUE(thumbnail_);
        Exif exif = MakeExif();
        exif.SetValue(Exif::kMetaDataOrientationKey, int{orientation});
        ASSERT_TRUE(Save(*MakePhoto(exif)));
        // The same size for each orientation, although the metadata of the photo asks for a turn.
        EXPECT_EQ(SharedPtr<Image>(LoadPreviewImage(path_, nullptr, nullptr))->Size(), Size(320, 200));

        // So are files of their own that get the metadata of the photo.
        const auto metadata = Metadata::Metadata::CreateMetadata_Legacy(exif);
        ASSERT_TRUE(thumbnail_->SaveAsTIFF(copy, *metadata, {}, nullptr, nullptr));
        for (const std::string& file : {path_, copy})
        {
            const SharedPtr<Image> saved(LoadSmallImage(file, nullptr, nullptr));
            ASSERT_TRUE(saved);
            EXPECT_EQ(saved->Size(), thumbnail_->Size());
            EXPECT_TRUE(GetSamples(*saved) == GetSamples(*thumbnail_)) << file;
        }
    }
}

TEST_F(SaveDng, LoadsAgainWhereTheRawFilesOfTheCameraAreUnusual)
{
    Exif exif = MakeExif(SonyA100);
    exif.SetValue(Exif::kMetaDataMakerKey, "SONY");
    exif.SetValue(Exif::kMetaDataModelKey, "DSLR-A100");
    exif.SetValue(Exif::kMetaDataSoftwareKey, "DSLR-A100 v1.04");
    ASSERT_TRUE(Save(*MakePhoto(exif)));
    EXPECT_TRUE(Load());
}

TEST_F(SaveDng, FollowsTheOptions)
{
    const SharedPtr<Image> image = MakePhoto();
    Dictionary dngOptions;
    // Does not fit into 16 bits: 70000 - 65536 = 4464, the number looked for in the file below.
    dngOptions.SetValueForKey("WhiteLevel", 70000);
    Dictionary options;
    options.SetValueForKey(kImageSaveOptionSoftwareTagOverwrite, true);
    ASSERT_TRUE(image->SaveAsDNG(*preview_, *thumbnail_, path_, dngOptions, options, nullptr, nullptr));
    EXPECT_EQ(Load()->GetExif()->GetValue(Exif::kMetaDataSoftwareKey).AsString(),
              GetDefaultApplicationName());

    options.SetValueForKey(kImageSaveOptionEXIFData, false);
    ASSERT_TRUE(image->SaveAsDNG(*preview_, *thumbnail_, path_, dngOptions, options, nullptr, nullptr));
    EXPECT_FALSE(Load()->GetExif()->HasKey(Exif::kMetaDataMakerKey));
    EXPECT_NE(ReadFile(path_).find("4464"), std::string::npos);
    EXPECT_EQ(DecodeColorsWithLibRaw(ReadFile(path_)).size(), MakeSamples().size());

    // The image tells the camera where the metadata does not.
    Exif other;
    other.SetValue(Exif::kMetaDataAuthorKey, "Author");
    other.SetValue("0:65006", "settings");
    const auto metadata = Metadata::Metadata::CreateMetadata_Legacy(other);
    ASSERT_TRUE(image->SaveAsDNG(path_, *metadata, dngOptions, *preview_, *thumbnail_, nullptr, nullptr));
    EXPECT_EQ(Load()->GetExif()->GetValue(Exif::kMetaDataAuthorKey).AsString(), "Author");
    // The save may read the camera from the image, but must not write the given metadata into it.
    EXPECT_FALSE(image->GetExif()->HasKey("0:65006"));
    EXPECT_FALSE(log_.Contains("other extension"));
}

TEST_F(SaveDng, LeavesTheOldFileAfterAFailure)
{
    WriteFile(path_, "old");
    const auto expectFailure = [&](const SharedPtr<Image>& image, const char* text,
                                   Progress* progress = nullptr) {
        // Reset, so that the code and the message are from this save.
        status_ = {};
        EXPECT_FALSE(Save(*image, progress));
        EXPECT_EQ(status_.code, ImageStatusCode::SaveImageError);
        EXPECT_EQ(status_.message, text);
        EXPECT_EQ(ReadFile(path_), "old");
        // The old file must be the only entry, so no partly written one stays behind.
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder_.Path()), {}), 1);
    };
    expectFailure(MakePhoto(MakeExif(UncalibratedDNG)), "DNGParams are missing for the current body.");
    // 16 samples at 2 pixels a row make 8 rows of gray or 2 of CMYK, so the size fits and the
    // layout is what the save refuses.
    for (const SampleLayout layout : {kSampleLayoutY, kSampleLayoutCMYK_Interlaced})
        expectFailure(MakeImage(Samples(16), kSampleType16s, layout, 2, MakeExif()), "Fatal save error");
    // Cancelled before the save starts, which counts as a failure like the others.
    Progress cancelled;
    cancelled.Cancel();
    expectFailure(MakePhoto(), "Fatal save error", &cancelled);
    // JPEG allows sides of up to 65535 pixels, so this preview cannot be compressed. It stays in
    // preview_, so cases that need a good preview must come before.
    preview_ = MakeImage(std::vector<std::uint8_t>(70000), kSampleType8u, kSampleLayoutY, 70000);
    expectFailure(MakePhoto(), "Fatal save error");
    EXPECT_TRUE(log_.Contains("JPEG Compression error"));
    // Has the description of the thumbnail but is no TileImage, and the message names the type it
    // got.
    preview_ = SharedPtr<Image>(new AbstractImage(thumbnail_->GetVYKImageInfo(), std::make_shared<Exif>()));
    expectFailure(MakePhoto(), "Fatal save error (Preview), got Vyk::AbstractImage");
}

TEST_F(SaveDng, RefusesWhatOffsetsCannotReach)
{
    /// Pretends that each piece is 100,000 times as large.
    struct GreedyStream : VYKMutableStreamBuffer
    {
        bool Tell(std::uint64_t& position) const override
        {
            // Offsets of 32 bits end at 4,294,967,295, which this position passes once 42,950
            // bytes are written, so no file of 4 GB is needed.
            position = GetSize() * 100000;
            return true;
        }
    } stream;
    const SharedPtr<Image> image = MakePhoto();
    const VYKTileImage* const tiles = dynamic_cast<TileImage&>(*image).GetVYKTileImage();
    const Exif exif = MakeExif();
    EXPECT_FALSE(VYKImage_SaveAs_Dng(*exif.GetInternalExif(), 0, tiles, tiles, tiles, &stream, 256));
    // 0x186ad is 100013, from the range of numbers that ToGRawExportErrorCode maps.
    EXPECT_TRUE(log_.Contains("error 0x000186ad"));
    EXPECT_FALSE(VYKImage_SaveAs_Dng(*exif.GetInternalExif(), 0, tiles, tiles, nullptr, &stream, 256));
    EXPECT_TRUE(log_.Contains("Null Thumbnail Image pointer in VYKImage_SaveAs_Dng"));
}

TEST_F(SaveDng, LeadsReadersThroughUnusualMakerNotes)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    VYK_SKIP_WITHOUT_EXIFTOOL();
    // Ends with an opening quote, which each call closes behind the path.
    const std::string facts = "-T -MakerNotes:LensType -MakerNotes:FocusMode -PictureWizardColor '";
    for (const char* name : {"canon/CanonEOS_KissX7i.jpg",    // moved without its offsets
                             "samsung/SamsungNX100.jpg",      // counts from its own start
                             "nikon/NikonCoolpixP7100.jpg"})  // ends within a directory
    {
        const std::filesystem::path source = SamplesFolder() / "../cases/bodies" / name;
        if (!exists(source)) GTEST_SKIP() << "The files of the camera bodies are not present.";
        Exif exif;
        ASSERT_TRUE(exif.Load(source, {}, nullptr, nullptr) && Save(*MakePhoto(exif))) << name;
        // The notes are compared as ExifTool understands them, since their bytes may have to move
        // in the copy.
        EXPECT_EQ(RunExifTool(facts + path_ + "'"), RunExifTool(facts + source.string() + "'"));
        EXPECT_EQ(DecodeColorsWithLibRaw(ReadFile(path_)).size(), MakeSamples().size()) << name;
    }
}

TEST_F(SaveDng, ExifToolFindsTheCameraAndNoFault)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    VYK_SKIP_WITHOUT_EXIFTOOL();
    const char* const samples[] = {"arw/sony-dslr-a200-head.ARW",
                                   "arw/sony-zv-e10-head.arw",
                                   "cr2/canon-eos-5d-head.CR2",
                                   "cr3/canon-eos-m50-header.cr3",
                                   "crw/canon-digital-rebel-header.crw",
                                   "pef/pentax-k-3-ii-head.pef",
                                   "rw2/panasonic-dmc-lx3-header.rw2",
                                   "jpeg/nikon/d70.jpg",
                                   "jpeg/sony/ilce-7r.jpg",
                                   "jpeg/apple/iphone-7-gps.jpg"};
    // Both lists grow in the same order, so that the lines ExifTool prints for them can be
    // compared as one text.
    std::string sources;
    std::string copies;
    for (const char* sample : samples)
    {
        // The second generation shows what either save loses.
        const Exif exif = LoadExif(sample);
        ASSERT_TRUE(Save(*MakePhoto(exif)) && Save(*Load())) << sample;
        // Must come before the file is renamed, as Load reads path_.
        for (const char* key : {"D:24", "D:51", "D:52", "D:53"})
            EXPECT_EQ(Load()->GetExif()->GetValue(key), exif.GetValue(key)) << sample << key;
        // Named after the length of the list so far, which grows with each copy: the first is
        // 0.dng, and no name comes twice.
        const std::string copy = folder_.File(std::to_string(copies.size()) + ".dng");
        std::filesystem::rename(path_, copy);
        sources += " '" + Sample(sample).string() + "'";
        copies += " '" + copy + "'";
    }
    const std::string facts =
        "-T -Model -LensID -ISO -DateTimeOriginal -GPSPosition -MakerNotes:FocusMode "
        "-MakerNotes:WhiteBalance "
        "-MakerNotes:InternalSerialNumber";
    EXPECT_EQ(RunExifTool(facts + copies), RunExifTool(facts + sources));

    const std::string validate = "-q -validate -warning -a -s3";
    const std::string oldWarnings = RunExifTool(validate + sources);
    std::istringstream warnings(RunExifTool(validate + copies));
    // A line passes if it is OK, if " Warning" starts at index 0 to 2, as in "2 Warnings", or if
    // the sources cause the same line. Where " Warning" does not occur, find gives npos, which is
    // not below 3.
    for (std::string line; std::getline(warnings, line);)
        EXPECT_TRUE(line == "OK" || line.find(" Warning") < 3 || oldWarnings.find(line) != std::string::npos)
            << line;
}

}  // namespace
