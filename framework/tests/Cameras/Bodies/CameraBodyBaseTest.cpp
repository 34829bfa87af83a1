/*
 * Queries a camera body parsed from a JSON document for image facts, preset indices and a curve.
 * The fixture parses a new body for each test and starts with an empty Exif store, so a test adds
 * tags and sees the answers change. Queries such as GetISO report success by their return value
 * and pass the result back through a pointer.
 */
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Cameras/Bodies/CameraBodyFromFile.h"
#include "Support/CameraBodyDocument.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"

#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

using testing::ElementsAre;

namespace
{

/// Its presets are Cloudy, Daylight and Tungsten.
class CameraBodyBaseTest : public testing::Test
{
protected:
    const VykTest::LogCapture log_;
    const CameraBodyFromFile body_{ParseCameraBodyFile(VykTest::MakeCameraBodyDocument())};
    VYKExifLocal exif_;
};

}  // namespace

TEST_F(CameraBodyBaseTest, ReadsTheImage)
{
    std::uint32_t iso = 0;
    EXPECT_FALSE(body_.GetISO(&exif_, &iso));
    VykTest::SetTags(exif_, {{"0:34665:34855", {6400, 1}}});
    EXPECT_TRUE(body_.GetISO(&exif_, &iso));
    EXPECT_EQ(iso, 6400U);
    // The 34855 tag is still present here, so reading 100 shows that this value takes precedence
    // over it.
    exif_.SetTagValue({9, 53}, 100U);
    EXPECT_TRUE(body_.GetISO(&exif_, &iso));
    EXPECT_EQ(iso, 100U);

    float scales[3];
    EXPECT_FALSE(body_.GetWBLambdaScalesAsShot(&exif_, scales));
    // The gains come out as reciprocals, 1 / 2.0 = 0.5 and 1 / 0.5 = 2. The near-zero green yields
    // 1 instead of 2000.
    exif_.SetTagValue({9, 20}, Vyk::ValueArray().Append(2.0).Append(0.0005).Append(0.5));
    EXPECT_TRUE(body_.GetWBLambdaScalesAsShot(&exif_, scales));
    EXPECT_THAT(scales, ElementsAre(0.5F, 1, 2));

    Vyk::Size size;
    // The crop margins are 1 and 2 across, 3 and 4 down. The width 2 - 3 is clamped to 0, and the
    // height is 100 - 7 = 93.
    EXPECT_TRUE(body_.GetRGBImageSize({2, 100}, size, &exif_));
    EXPECT_EQ(size, Vyk::Size(0, 93)) << "never negative";
}

TEST_F(CameraBodyBaseTest, FindsPresets)
{
    auto document = VykTest::MakeCameraBodyDocument();
    document["WBPresets"].erase("Cloudy");
    document["WBPresetsFidelity"].erase("Cloudy");
    // Without Cloudy, Daylight moves from index 1 to 0. A preset the other body lacks still counts
    // as success, with index -1.
    const CameraBodyFromFile other(ParseCameraBodyFile(document));
    int index = 1;
    int otherIndex = 7;
    EXPECT_TRUE(body_.WBPresetIdBodyToBody(&other, &index, &otherIndex));
    EXPECT_EQ(otherIndex, 0);
    index = 0;
    EXPECT_TRUE(body_.WBPresetIdBodyToBody(&other, &index, &otherIndex));
    EXPECT_EQ(otherIndex, -1);
    EXPECT_FALSE(body_.WBPresetIdBodyToBody(nullptr, &index, &otherIndex));

    EXPECT_TRUE(body_.GetStringID(StringPresetID::Tungsten, &index));
    EXPECT_EQ(index, 2);
    EXPECT_FALSE(body_.GetStringID(StringPresetID::Shade, &index));
    EXPECT_EQ(body_.StringPresetIDFromPresetIndex(-1), StringPresetID::None);
}

TEST_F(CameraBodyBaseTest, HasACurve)
{
    for (const auto& [x, y] : {std::pair(-5, 128), {10, 128}, {21, 96}, {77, 48}, {1000, 48}})
        EXPECT_EQ(body_.EvaluateBodyCurve(static_cast<float>(x)), static_cast<float>(y)) << x;
    // 112 is the mean of 128 and 96, so the curve interpolates between its points and does not
    // step.
    EXPECT_EQ(body_.EvaluateBodyCurve(14.5F), 112);
}
