/*
 * Checks how the sensor size in millimetres, and focal lengths derived from it, are found for an
 * image. A size listed for the body comes first, then what the image records, and finally a
 * default. The second test adds tags to one image step by step, so its order matters: each stage
 * still holds the tags of the one before.
 */
#include <Vyk/Cameras/SensorSize.h>
#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Cameras/Bodies/SensorSizes.h"
#include "Support/LogCapture.h"

#include <gtest/gtest.h>

namespace
{

VYKExifLocal MakeExif(unsigned body)
{
    VYKExifLocal exif;
    exif.SetTagValue({9, 24}, body);
    return exif;
}

// Writes into the Exif directory, which tag 34665 points to. A failed assertion ends only this
// helper, and the calling test goes on.
void SetExifTag(VYKExif& exif, int tag, const Vyk::Value& value)
{
    ASSERT_TRUE(exif.SetTagValue({0, 34665, tag}, value));
}

}  // namespace

TEST(SensorSize, OfKnownBodies)
{
    EXPECT_EQ(GetSensorWidthForBodyType(Ravlen), 13.536F);
    EXPECT_EQ(GetSensorHeightForBodyType(HasselbladX1DMk2), 33);
    // A body without a listed size gives 0, not an error.
    EXPECT_EQ(GetSensorWidthForBodyType(NikonD700), 0);
    EXPECT_EQ(GetSensorHeightForBodyType(UnknownOrUndefined), 0);

    VYKExifLocal exif = MakeExif(Canon1DMkII);
    // Tag 41989, the focal length on 35 mm film, would give another width. The listed 28.7 must
    // win.
    SetExifTag(exif, 41989, 50U);
    float size = 0;
    EXPECT_TRUE(GetWidthSensorMM(&exif, 2000, 3000, 35, size));
    EXPECT_EQ(size, 28.7F);
    EXPECT_FALSE(GetWidthSensorMM(nullptr, 2000, 3000, 35, size));
}

TEST(SensorSize, FromWhatTheImageRecords)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif = MakeExif(NikonD700);
    float width = 0;
    float height = 0;
    float focal = 0;
    // The return value says whether the size is known. On failure a default of 15 by 10 is still
    // written.
    EXPECT_FALSE(GetWidthSensorMM(&exif, 4000, 6000, 35, width));
    EXPECT_FALSE(GetHeightSensorMM(&exif, 4000, 6000, 35, height));
    EXPECT_EQ(width, 15);
    EXPECT_EQ(height, 10);
    EXPECT_TRUE(GetFocaleUC(&exif, 6000, 4000, focal));
    EXPECT_FLOAT_EQ(focal, 10 * 2 / 15.0F);
    EXPECT_FALSE(GetFocalePixels(&exif, 6000, 4000, focal));

    // The size now follows from the ratio of the real focal length to the film equivalent, applied
    // to a frame of 35 by 23.15: 35 * 35 / 50 = 24.5 and 23.15 * 35 / 50 = 16.205.
    SetExifTag(exif, 41989, 50U);
    EXPECT_TRUE(GetWidthSensorMM(&exif, 6000, 4000, 35, width));
    EXPECT_TRUE(GetHeightSensorMM(&exif, 6000, 4000, 35, height));
    EXPECT_FLOAT_EQ(width, 24.5F);
    EXPECT_FLOAT_EQ(height, 16.205F);

    // Focal plane resolution outranks the film equivalent, which is still set. Unit 3 is
    // centimetres, so 6000 pixels at 2000 per centimetre are 30 mm and 4000 are 20 mm.
    SetExifTag(exif, 41486, 2000.0);
    SetExifTag(exif, 41487, 2000.0);
    SetExifTag(exif, 41488, 3U);
    SetExifTag(exif, 37386, 60.0);
    EXPECT_TRUE(GetWidthSensorMM(&exif, 4000, 6000, 35, width));
    EXPECT_TRUE(GetHeightSensorMM(&exif, 4000, 6000, 35, height));
    EXPECT_FLOAT_EQ(width, 30);
    EXPECT_FLOAT_EQ(height, 20);
    EXPECT_TRUE(GetFocalePixels(&exif, 4000, 6000, focal));
    // 60 mm on a sensor 30 mm and 6000 pixels wide is 60 * 6000 / 30 = 12000 pixels.
    EXPECT_FLOAT_EQ(focal, 12000);
}
