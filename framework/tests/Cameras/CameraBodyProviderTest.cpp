#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Foundation/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Support/LogCapture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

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
    EXPECT_EQ(provider.GetCameraBodyId(MakeExif("SONY ", "ILCE-9")), SonyA9);

    exif.SetTagValue({9, 24}, 1013U);
    EXPECT_EQ(provider.GetCameraBodyId(exif), SonyA9) << "a known camera keeps its body";

    VYKExifLocal recorded;
    recorded.SetTagValue({9, 24}, 1013U);
    EXPECT_EQ(provider.GetCameraBodyId(recorded), Canon5D);
}

TEST(CameraBodyProvider, SaysWhichCamerasItDoesNotKnow)
{
    const VykTest::LogCapture log;
    Vyk::CameraBodyProvider provider("");
    EXPECT_EQ(provider.GetCameraBodyId(VYKExifLocal()), 0);
    EXPECT_EQ(provider.GetCameraBody(MakeExif("Unheard", "Of")), nullptr);
    EXPECT_EQ(provider.GetCameraBody(UnknownOrUndefined), nullptr);
    EXPECT_THAT(log.Lines(), ElementsAre("DEBUG No camera body with empty maker and model",
                                         "DEBUG No camera body found for Unheard Of"));
}
