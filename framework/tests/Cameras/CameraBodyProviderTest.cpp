/*
 * Checks how a provider finds the body of a camera, either from the metadata of an image or
 * directly from a body type. The tests build metadata from a make and a model, at times with a
 * recorded body number or DNG tags, and ask a provider made for a data folder or for an empty
 * path. The order of the questions matters, because a body read from a file also changes later
 * answers of the same provider. The DNG test switches a global toggle as well and sets it back in
 * each round.
 */
#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Support/CameraBodyDocument.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace std::string_literals;
using testing::ElementsAre;
using testing::HasSubstr;

namespace
{

VYKExifLocal MakeExif(const std::string& make, const std::string& model)
{
    VYKExifLocal exif;
    exif.SetTagValue({0, 271}, make);
    exif.SetTagValue({0, 272}, model);
    return exif;
}

}  // namespace

TEST(CameraBodyProvider, KnowsCamerasByMakeAndModel)
{
    Vyk::CameraBodyProvider provider("");
    VYKExifLocal exif = MakeExif("SONY", "ILCE-9");
    EXPECT_EQ(provider.GetCameraBodyId(exif), SonyA9);
    // A space after the make must not matter.
    EXPECT_EQ(provider.GetCameraBodyId(MakeExif("SONY ", "ILCE-9")), SonyA9);

    // The number 1013 alone leads to Canon5D further down, so this conflict shows that make and
    // model win. The recorded number serves images that carry no name.
    exif.SetTagValue({9, 24}, 1013U);
    EXPECT_EQ(provider.GetCameraBodyId(exif), SonyA9) << "a known camera keeps its body";

    VYKExifLocal recorded;
    recorded.SetTagValue({9, 24}, 1013U);
    EXPECT_EQ(provider.GetCameraBodyId(recorded), Canon5D);
    EXPECT_EQ(provider.GetCameraBodyId(VYKExifLocal()), 0) << "another camera without a name";
}

TEST(CameraBodyProvider, KnowsCamerasOfDngFiles)
{
    struct Case
    {
        const char* model;
        // First byte of tag 50718. The two "Nikon Zero" images differ in this byte alone.
        char scale;
        BodyType body;
        BodyType withoutToggle;
    };
    for (const auto& [model, scale, body, withoutToggle] :
         {Case{"Hasselblad L2D-20c", 1, DJIMavic3, DJIMavic3},
          {"Nikon Zero", 1, UncalibratedDNG, UnidentifiedNikon},
          {"Nikon Zero", 2, UnknownOrUndefined, UnidentifiedNikon}})
    {
        VYKExifLocal exif = MakeExif("NIKON CORPORATION", "Zero");
        // The s suffix keeps the zero bytes, at which a plain literal would end when turned into a
        // string. Without it, scale + "..." would also move a pointer instead of joining text.
        VykTest::SetTags(exif,
                         {{"0:50706", kPropertyTypeByte, "\1\4\0\0"s},
                          {"0:50708", kPropertyTypeAscii, model + "\0"s},
                          {"0:254", {0}},
                          {"0:256", {60}},
                          {"0:257", {40}},
                          {"0:262", {32803}},
                          {"0:50718", kPropertyTypeRational, scale + "\0\0\0\1\0\0\0\1\0\0\0\1\0\0\0"s}});
        EXPECT_EQ(Vyk::CameraBodyProvider("").GetCameraBodyId(exif), withoutToggle) << model;
        Vyk::FeatureToggles::Enable(Vyk::FeatureToggles::Key::SupportUncalibratedDNG);
        Vyk::CameraBodyProvider provider("");
        // Asked first on purpose: the answer for this name without DNG tags must not be reused for
        // the DNG image, which has the same make and model.
        EXPECT_EQ(provider.GetCameraBodyId(MakeExif("NIKON CORPORATION", "Zero")), UnidentifiedNikon);
        EXPECT_EQ(provider.GetCameraBodyId(exif), body) << model << scale;
        exif.SetTagValue({0, 272}, "NIKON D2H");
        const ICameraBody* const described = provider.GetCameraBody(exif);
        // The body may be null, so && guards the call and also turns a missing body into false,
        // which is accepted for scale 2.
        EXPECT_EQ(described && described->UsesDNGColorSpec(), scale == 1) << "only its name is known";
        EXPECT_FALSE(provider.GetCameraBody(MakeExif("NIKON CORPORATION", "NIKON D2H")));
        // The toggle outlives the provider, so it is reset before the continue. Otherwise the next
        // round would start its check without the toggle while it is still on.
        Vyk::FeatureToggles::Disable(Vyk::FeatureToggles::Key::SupportUncalibratedDNG);
        if (body != UncalibratedDNG) continue;
        EXPECT_EQ(provider.GetCameraBodyId(MakeExif("NIKON CORPORATION", "Zero")), UnidentifiedNikon);
    }
}

TEST(CameraBodyProvider, PrefersTheFilesOfTheDataFolder)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    const VykTest::TemporaryFolder folder;
    std::filesystem::create_directory(folder.Path() / "CameraBody");
    VykTest::WriteFile(folder.File("CameraBody/CB_SONY_ILCE-9.json"),
                       VykTest::MakeCameraBodyDocument().dump());
    // One file breaks off and the other parses but lacks its keys. Both cameras must still get the
    // body that belongs to their name, with one error logged for each file.
    VykTest::WriteFile(folder.File("CameraBody/CB_SONY_ILCE-7.json"), "{");
    VykTest::WriteFile(folder.File("CameraBody/CB_SONY_ILCE-1.json"), "{}");
    // Lies beside CameraBody, not in it. The make "/../../CB_SONY" used below would form
    // CameraBody/CB_/../../CB_SONY_ILCE-9.json, which leads here, and must find nothing.
    VykTest::WriteFile(folder.File("CB_SONY_ILCE-9.json"), VykTest::MakeCameraBodyDocument().dump());

    const ICameraBody* body = nullptr;
    {
        Vyk::CameraBodyProvider provider(folder.Path().string());
        body = provider.GetCameraBody(MakeExif("SONY", "ILCE-9"));
        ASSERT_NE(body, nullptr);
        // The document read for the Sony name describes a Canon5D, so asking for that type returns
        // the same object.
        EXPECT_EQ(provider.GetCameraBody(Canon5D), body);
        EXPECT_EQ(provider.GetCameraBodyId(MakeExif("/../../CB_SONY", "ILCE-9")), 0);
        EXPECT_THAT(log.Lines(), ElementsAre());

        EXPECT_EQ(provider.GetCameraBodyId(MakeExif("SONY", "ILCE-7")), SonyA7);
        EXPECT_EQ(provider.GetCameraBodyId(MakeExif("SONY", "ILCE-1")), SonyA1);
        EXPECT_THAT(log.Lines(), ElementsAre(HasSubstr("Error reading json file"),
                                             HasSubstr("key 'DenoiseRawData' not found")));
    }
    // The provider is destroyed by now, so this read relies on the body outliving it.
    EXPECT_STREQ(body->GetCameraBodyName(), "Test 5D") << "callers keep bodies";
}

TEST(CameraBodyProvider, PrefersAFileWhateverWasAskedBefore)
{
    const VykTest::TemporaryFolder folder;
    std::filesystem::create_directory(folder.Path() / "CameraBody");
    VykTest::WriteFile(folder.File("CameraBody/CB_Canon_Five.json"),
                       VykTest::MakeCameraBodyDocument().dump());
    for (const bool isBodyRecorded : {false, true})
    {
        Vyk::CameraBodyProvider provider(folder.Path().string());
        // Asked before the file is read, this gives the built-in body. Once the file has been
        // found by name, it takes over the type, as the last check of the loop shows.
        EXPECT_STREQ(provider.GetCameraBody(Canon5D)->GetCameraBodyName(), "Canon EOS 5D");
        VYKExifLocal exif = MakeExif("Canon", "Five");
        if (isBodyRecorded) exif.SetTagValue({9, 24}, 1013U);
        const ICameraBody* body = provider.GetCameraBody(exif);
        EXPECT_STREQ(body->GetCameraBodyName(), "Test 5D");
        EXPECT_EQ(provider.GetCameraBody(exif), body);
        EXPECT_EQ(provider.GetCameraBody(Canon5D), body);
    }
}

TEST(CameraBodyProvider, SaysWhichCamerasItDoesNotKnow)
{
    const VykTest::LogCapture log;
    Vyk::CameraBodyProvider provider("");
    EXPECT_EQ(provider.GetCameraBodyId(VYKExifLocal()), 0);
    EXPECT_EQ(provider.GetCameraBody(MakeExif("Unheard", "Of")), nullptr);
    // Asking by type leaves no log line: the exact match below has lines for the first two
    // questions only.
    EXPECT_EQ(provider.GetCameraBody(UnknownOrUndefined), nullptr);
    EXPECT_THAT(log.Lines(), ElementsAre("DEBUG No camera body with empty maker and model",
                                         "DEBUG No camera body found for Unheard Of"));
}
