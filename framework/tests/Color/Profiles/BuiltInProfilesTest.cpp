/*
 * Pins down the ICC profiles compiled into the library. For each entry of a table, the test
 * fetches the raw bytes and compares their size and hash, then builds a profile from the same
 * identifier and compares its description, class, version, primaries and tone curve. The
 * conversions in both directions are run against each other, so a matrix or curve that doesn't
 * match its inverse shows up too. One log capture spans the whole loop, and at the end it must be
 * empty.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>

#include "Support/LogCapture.h"

#include <cmath>

#include <gtest/gtest.h>
#include <lcms2.h>

using ID = VYKColorManagementProfileID;

namespace
{

struct Expected
{
    ID id;
    std::size_t size;
    int hash;  ///< 0 where the bytes hold a text that the build chooses
    double version;
    const char* description;
    // Columns 0 and 2 of the matrix from RGB to XYZ. Green needs no entry, as the three columns
    // add up to white, which is checked separately: for sRGB its X has to be 0.96420 - 0.43607 -
    // 0.14307 = 0.38506.
    cmsCIEXYZ red, blue;
    double middle;  ///< the curve at 0.5
};

}  // namespace

TEST(BuiltInProfiles, AreTheSameOnEveryBuildAndHoldWhatTheyName)
{
    const Expected profiles[]{
        {ID::sRGB,
         3144,
         1364890122,
         2.1,
         "sRGB IEC61966-2.1",
         {0.43607, 0.22249, 0.01392},
         {0.14307, 0.06061, 0.71410},
         0.21404},
        {ID::AdobeRGB,
         560,
         1805669715,
         2.1,
         "Adobe RGB (1998)",
         {0.60974, 0.31111, 0.01947},
         {0.14919, 0.06322, 0.74457},
         std::pow(0.5, 563 / 256.0)},
        {ID::Rec2020,
         692,
         0,
         4.3,
         "Rec. ITU-R BT.2020-2",
         {0.67348, 0.27904, -0.00194},
         {0.12505, 0.04561, 0.79686},
         0.26},
        {ID::ProPhotoRGB,
         564,
         266763424,
         4.0,
         "ROMM RGB: ISO 22028-2:2013",
         {0.79772, 0.28805, 0},
         {0.03132, 0.00008, 0.82489},
         std::pow(0.5, 1.8)},
        {ID::KorvaneProPhotoGamma10RGB,
         1024,
         1294424268,
         4.3,
         "RGB built-in",
         {0.797546, 0.288025, 0},
         {0.031342, 0.000076, 0.824921},
         0.5},
        {ID::KorvaneProPhotoGamma18RGB,
         1024,
         3445376,
         4.3,
         "RGB built-in",
         {0.797546, 0.288025, 0},
         {0.031342, 0.000076, 0.824921},
         std::pow(0.5, 1.8)},
        {ID::DisplayP3,
         536,
         2140080816,
         4.0,
         "Display P3",
         {0.51512, 0.24119, -0.00105},
         {0.15710, 0.06657, 0.78407},
         0.21404},
    };
    const VykTest::LogCapture log;
    for (const Expected& expected : profiles)
    {
        SCOPED_TRACE(expected.description);
        const auto [data, size] = Vyk::GetHardCodedICCProfile(expected.id);
        EXPECT_EQ(size, expected.size);
        const int hash = VYKColorManagementProfile::ComputeHash(data, size);
        // A listed hash of 0 accepts any bytes. On failure the computed hash is printed, ready to
        // compare with the table.
        EXPECT_TRUE(expected.hash == 0 || hash == expected.hash) << hash;

        const auto profile =
            VYKColorManagementProfile::Create_FromID(expected.id, VYKColorManagementAPI_ID::LCMS);
        ASSERT_TRUE(profile);
        EXPECT_EQ(profile->GetDescription(), expected.description);
        EXPECT_EQ(profile->GetIccProfileClass(), VYKIccProfileClass::Display);
        EXPECT_EQ(profile->GetVYKICCProfile().size, 0u);
        EXPECT_NEAR(cmsGetProfileVersion(profile->GetCMSProfile(VYKColorManagementAPI_ID::LCMS)),
                    expected.version, 1e-9);

        const auto toXYZ = profile->GetMatrixAndToneCurveRGB2XYZ();
        const auto toRGB = profile->GetMatrixAndToneCurveXYZ2RGB();
        // Both results are dereferenced below, so a missing one has to end the test here. That
        // also skips the profiles after it.
        ASSERT_TRUE(toXYZ && toRGB);
        const auto& [matrix, decode] = *toXYZ;
        const Vector3<float> red = matrix.Column(0), blue = matrix.Column(2);
        EXPECT_NEAR(red[0], expected.red.X, 5e-5);
        EXPECT_NEAR(red[1], expected.red.Y, 5e-5);
        EXPECT_NEAR(red[2], expected.red.Z, 5e-5);
        EXPECT_NEAR(blue[0], expected.blue.X, 5e-5);
        EXPECT_NEAR(blue[1], expected.blue.Y, 5e-5);
        EXPECT_NEAR(blue[2], expected.blue.Z, 2e-4);
        EXPECT_NEAR(decode(0.5f), expected.middle, 5e-4);
        // Encoding what was just decoded has to give 0.5 again, for whichever curve the profile
        // has.
        EXPECT_NEAR(std::get<1>(*toRGB)(decode(0.5f)), 0.5, 1e-3);

        // White is D50 to the last bit, and comes back as white.
        const Vector3<float> white = matrix * Vector3<float>(1, 1, 1);
        // The constants are fixed-point numbers with 16 fractional bits: 63190 / 65536 is about
        // 0.96420 and 54061 / 65536 about 0.82491.
        EXPECT_NEAR(white[0], 0xF6D6 / 65536.0, 1e-7);
        EXPECT_NEAR(white[1], 1, 1e-7);
        EXPECT_NEAR(white[2], 0xD32D / 65536.0, 1e-7);
        const Vector3<float> back = std::get<0>(*toRGB) * white;
        for (int i = 0; i < 3; ++i)
            EXPECT_NEAR(back[i], 1, 1e-5);
    }
    EXPECT_TRUE(log.Lines().empty());
}
