/*
 * Tests the list that blocks images by camera body and kind of image. Listed asks about four
 * sample images of one body and returns a letter for each that is blocked, so a short string shows
 * the state after each edit. The list works in two modes: bodies are listed one by one, or all are
 * listed and single bodies are exempted. The last test makes the same edits through free
 * functions, which act on the list of the current framework.
 */
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/CameraBodyBlackList.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Support/LogCapture.h"

#include <gmock/gmock.h>

using namespace Vyk;
using testing::ElementsAre;
using testing::StartsWith;

namespace
{

const Dictionary kRaw{{kCameraBodyBlacklistImageRaw, true}};
const Dictionary kJpeg{{kCameraBodyBlacklistImageJpeg, true}};
const Dictionary kBoth{{kCameraBodyBlacklistImageRaw, true}, {kCameraBodyBlacklistImageJpeg, true}};

// Stores the body number and the raw type directly, so no make or model has to be recognised.
VYKExifLocal MakeExif(BodyType body, RawType type)
{
    VYKExifLocal exif;
    exif.SetTagValue({9, 24}, static_cast<unsigned int>(body));
    exif.SetTagValue({9, 6}, static_cast<unsigned int>(type));
    return exif;
}

/// Which images of the camera are listed: "R" raw, "L" linear DNG, "J" JPEG, "T" TIFF.
std::string Listed(const CameraBodyBlackList& list, BodyType body = Canon5D)
{
    const VYKExifLocal raw = MakeExif(body, kRawCanonCR2);
    const VYKExifLocal linear = MakeExif(body, kLinearDNG);
    // One RGB image serves for JPEG and TIFF; just the format passed to IsListed tells them apart.
    const VYKExifLocal picture = MakeExif(body, kRGB);
    std::string kinds;
    if (list.IsListed(&raw, VYK_FORMAT_CR2)) kinds += 'R';
    if (list.IsListed(&linear, VYK_FORMAT_DNG)) kinds += 'L';
    if (list.IsListed(&picture, VYK_FORMAT_JPEG)) kinds += 'J';
    if (list.IsListed(&picture, VYK_FORMAT_TIFF)) kinds += 'T';
    return kinds;
}

}  // namespace

TEST(CameraBodyBlackList, ListsBodiesForKindsOfImages)
{
    CameraBodyBlackList list;
    EXPECT_EQ(Listed(list), "");
    EXPECT_TRUE(list.AddCameraBody(Canon5D, kBoth));
    // Linear DNG goes with the raw option. TIFF has no option here, so it stays out even with both
    // set.
    EXPECT_EQ(Listed(list), "RLJ");
    // Adding a body again replaces its options instead of joining them: JPEG is no longer listed.
    EXPECT_TRUE(list.AddCameraBody(Canon5D, kRaw));
    EXPECT_EQ(Listed(list), "RL");
    EXPECT_EQ(Listed(list, Canon6D), "");

    list.AddCameraBody(Canon5D, kBoth);
    // Naming the option is enough to remove it here. The value false works like the value true
    // that the last test uses for raw.
    EXPECT_TRUE(list.RemoveCameraBody(Canon5D, {{kCameraBodyBlacklistImageJpeg, false}}));
    EXPECT_EQ(Listed(list), "RL");
    EXPECT_TRUE(list.RemoveCameraBody(Canon5D));
    EXPECT_EQ(Listed(list), "");
    // The body is no longer in the list, so there is nothing to remove.
    EXPECT_FALSE(list.RemoveCameraBody(Canon5D));
}

TEST(CameraBodyBlackList, ExemptsBodiesWhenAllAreListed)
{
    CameraBodyBlackList list;
    list.AddCameraBody(Canon5D, kRaw);
    EXPECT_TRUE(list.AddAllCameraBodies());
    // Listing all bodies covers TIFF too, and the narrower entry made before does not limit it.
    EXPECT_EQ(Listed(list), "RLJT");
    EXPECT_TRUE(list.AddCameraBody(Canon5D, kRaw));
    // While all bodies are listed, a removal records an exemption: true frees that kind of image
    // for this body.
    EXPECT_TRUE(list.RemoveCameraBody(Canon5D, kJpeg));
    EXPECT_EQ(Listed(list), "RLT");
    // Exemptions add up: JPEG stays free when raw is freed as well, which leaves TIFF.
    list.RemoveCameraBody(Canon5D, kRaw);
    EXPECT_EQ(Listed(list), "T");
    // The value false takes the exemption back, so JPEG is listed again while raw stays free.
    list.RemoveCameraBody(Canon5D, {{kCameraBodyBlacklistImageJpeg, false}});
    EXPECT_EQ(Listed(list), "JT");
    // Exemptions hold for one body and leave the others listed.
    EXPECT_EQ(Listed(list, Canon6D), "RLJT");
    EXPECT_TRUE(list.RemoveAllCameraBodies());
    EXPECT_EQ(Listed(list), "");
}

TEST(CameraBodyBlackList, RefusesWrongArguments)
{
    const VykTest::LogCapture log;
    CameraBodyBlackList list;
    EXPECT_FALSE(list.AddCameraBody(Canon5D, {}));
    // Three options exceed the limit of two, whatever their names.
    EXPECT_FALSE(list.AddCameraBody(Canon5D, {{"a", true}, {"b", true}, {"c", true}}));
    EXPECT_FALSE(list.IsListed(nullptr, VYK_FORMAT_TIFF));
    EXPECT_THAT(
        log.Lines(),
        ElementsAre("ERROR For blacklisting a camera body, from 1 to 2 options must be specified. For "
                    "camera Body ID 1013 it's 0 actually.",
                    StartsWith("ERROR For blacklisting a camera body"),
                    "ERROR Checking if blacklisted: image Exif is invalid. Image format: 3."));
}

TEST(CameraBodyBlackList, HostsEditTheListOfTheFramework)
{
    const VykTest::LogCapture log(LogLevel::Error);
    // Without a framework there is no list to edit, so the call fails and logs an error.
    EXPECT_FALSE(RemoveAllCameraBodiesFromBlackList());
    EXPECT_THAT(log.Lines(), ElementsAre("ERROR Vyk::RemoveAllCameraBodiesFromBlackList: there is no "
                                         "framework object."));
    ScopedFramework framework(1);
    // A reference to the list itself, so the edits made by the free functions below show in it.
    const CameraBodyBlackList& list = framework.GetCameraBodyBlackList();
    AddCameraBodyToBlackList(Canon5D, kBoth);
    EXPECT_TRUE(RemoveCameraBodyFromBlackList(Canon5D, kRaw));
    EXPECT_EQ(Listed(list), "J");
    AddAllCameraBodiesToBlackList();
    // Without options both raw and JPEG are exempted, but TIFF stays listed.
    EXPECT_TRUE(RemoveCameraBodyFromBlackList(Canon5D));
    EXPECT_EQ(Listed(list), "T");
    EXPECT_TRUE(RemoveAllCameraBodiesFromBlackList());
    EXPECT_EQ(Listed(list), "");
}
