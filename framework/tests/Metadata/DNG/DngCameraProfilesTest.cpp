/*
 * Checks that camera profiles keep their contents when they become bytes and DCP files, and that
 * damaged or empty input is refused. MakeProfile fills the fields that ExpectEqual later compares,
 * so both have to change together. The last test goes the other way and lets the library make a
 * profile from a colour matrix and the Exif data of a camera body. The tests write into a
 * temporary folder and read the library's messages through a log capture.
 */
#include <Vyk/Color/Profiles/DcpFiles.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/DNG/DngCameraProfiles.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Platform/DngCameraProfile.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

constexpr std::array<float, 9> kMatrix{0.7661F, -0.2417F, 0.0156F, -0.4637F, 1.2454F,
                                       0.2452F, -0.0759F, 0.1568F, 0.6513F};

dng_camera_profile MakeProfile()
{
    // A map of 1 x 2 x 1 divisions has two entries of three numbers (hue shift, saturation scale,
    // value scale), so it needs exactly these six.
    const std::vector<float> deltas{1, 2, 3, 4, 5, 6};
    const dng_matrix matrix = Matrix3fToDNGMatrix(kMatrix);
    dng_camera_profile profile;
    profile.name = "Portrait";
    profile.copyright = "Somebody";
    profile.uniqueCameraModelRestriction = "Camera 1";
    profile.illuminants[0] = {17, matrix, matrix, {}, dng_hue_sat_map(1, 2, 1, deltas)};
    profile.illuminants[1] = {21, matrix, matrix, {}, dng_hue_sat_map(1, 2, 1, deltas)};
    profile.hueSatMapEncoding = 1;
    profile.lookTable = dng_hue_sat_map(1, 2, 1, deltas);
    // The points are given vertical first: {0.75, 0.5} has h = 0.5, which ExpectEqual checks.
    // Unequal coordinates reveal a swap of the two.
    profile.toneCurve.fCoord = {{0, 0}, {0.75, 0.5}, {1, 1}};
    profile.baselineExposureOffset = -0.35;
    profile.defaultBlackRender = 1;
    profile.embedPolicy = 3;
    return profile;
}

void ExpectNear(const dng_matrix& matrix, const dng_matrix& expected)
{
    // Guards the indexing below against an empty matrix. A failed ASSERT leaves only this helper,
    // so the caller goes on to compare the other fields.
    ASSERT_EQ(matrix.Rows(), expected.Rows());
    for (std::size_t i = 0; i < 9; ++i)
        EXPECT_NEAR(matrix[i / 3][i % 3], expected[i / 3][i % 3], 1e-6);
}

void ExpectEqual(const dng_camera_profile& profile, const dng_camera_profile& expected)
{
    EXPECT_EQ(profile.name, expected.name);
    EXPECT_EQ(profile.copyright, expected.copyright);
    EXPECT_EQ(profile.uniqueCameraModelRestriction, expected.uniqueCameraModelRestriction);
    for (std::size_t i = 0; i < 2; ++i)
    {
        EXPECT_EQ(profile.illuminants[i].lightSource, expected.illuminants[i].lightSource);
        ExpectNear(profile.illuminants[i].colorMatrix, expected.illuminants[i].colorMatrix);
        ExpectNear(profile.illuminants[i].forwardMatrix, expected.illuminants[i].forwardMatrix);
        EXPECT_EQ(profile.illuminants[i].hueSatDeltas, expected.illuminants[i].hueSatDeltas);
    }
    EXPECT_EQ(profile.hueSatMapEncoding, expected.hueSatMapEncoding);
    EXPECT_EQ(profile.lookTable, expected.lookTable);
    // The curve is compared with the literals of MakeProfile and not with the expected profile, so
    // this helper fits only profiles that carry that curve.
    EXPECT_EQ(profile.toneCurve.fCoord.size(), 3);
    EXPECT_EQ(profile.toneCurve.fCoord[1].h, 0.5);
    EXPECT_NEAR(profile.baselineExposureOffset, expected.baselineExposureOffset, 1e-6);
    EXPECT_EQ(profile.defaultBlackRender, expected.defaultBlackRender);
    EXPECT_EQ(profile.embedPolicy, expected.embedPolicy);
}

TEST(DngCameraProfiles, SurviveAsBytesAndFiles)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    // The two escaped bytes are one accented letter in UTF-8, so saving and loading must both cope
    // with a path outside ASCII.
    const std::string path = folder.File("profil\xC3\xA9.dcp");
    const dng_camera_profile profile = MakeProfile();
    const ByteArray bytes = SerializeDNGCameraProfile(profile);
    const auto restored = DeserializeByteArrayToDNGCameraProfile(bytes);
    ASSERT_TRUE(restored);
    ExpectEqual(*restored, profile);
    ASSERT_TRUE(SaveDNGCameraProfileToFile(bytes, path));
    const auto loaded = LoadDCPProfile(path);
    ASSERT_TRUE(loaded);
    ExpectEqual(*loaded, profile);
    // A readable profile is not enough here: this one was filled by hand, while the one from
    // CreateDNGCameraProfile in the last test is recognised.
    EXPECT_FALSE(IsDNGCameraProfileFromVyk(path));
    EXPECT_FALSE(SaveDNGCameraProfile(profile, folder.File("missing/profile.dcp")));
}

TEST(DngCameraProfiles, RefuseOtherFiles)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("profile.dcp");
    EXPECT_FALSE(DeserializeByteArrayToDNGCameraProfile(ByteArray()));
    // The bytes are parsed before they are saved, so no file appears at the path. The check of
    // IsDNGCameraProfileFromVyk below relies on this to get its message about a failed load.
    EXPECT_FALSE(SaveDNGCameraProfileToFile(ByteArray("no profile", 10), path));
    EXPECT_TRUE(log.Contains("Could not deserialize bytearray to DCP"));
    EXPECT_FALSE(LoadDCPProfile(""));
    EXPECT_TRUE(log.Contains("Vyk::LoadDCPProfile DCP profile is not provided"));
    EXPECT_FALSE(IsDNGCameraProfileFromVyk(path));
    EXPECT_TRUE(log.Contains("Could not load the DCP at " + path));
    // An empty profile can be saved, yet loading refuses it: validity is checked on the way in.
    // This has to come after the checks that need the path to be unused.
    ASSERT_TRUE(SaveDNGCameraProfile(dng_camera_profile(), path));
    EXPECT_FALSE(LoadDCPProfile(path));
    EXPECT_TRUE(log.Contains("Loaded dcp camera profile is not valid"));

    const ByteArray bytes = SerializeDNGCameraProfile(MakeProfile());
    // Tries prefixes that lack at least five bytes: of 100 bytes, the sizes 0 to 95. The size is
    // streamed so that a failure names the prefix that was accepted.
    for (int size = 0; size + 4 < bytes.Count(); ++size)
        EXPECT_FALSE(DeserializeByteArrayToDNGCameraProfile(ByteArray(bytes.Bytes(), size))) << size;
}

TEST(DngCameraProfiles, AreMadeForABody)
{
    const VykTest::LogCapture log;
    const ScopedFramework framework;
    const auto exif = std::make_shared<Exif>();
    // Neither a null Exif nor one without entries gives a profile.
    EXPECT_FALSE(CreateDNGCameraProfile(kMatrix, nullptr, 21));
    EXPECT_FALSE(CreateDNGCameraProfile(kMatrix, exif, 21));
    EXPECT_TRUE(log.Contains("INFO No DNG params found"));

    exif->SetValue("0:271", Value("Canon"));
    exif->SetValue("0:272", Value("Canon EOS 40D"));
    exif->SetValue("D:24", Value(static_cast<unsigned int>(Canon40D)));
    const auto profile = CreateDNGCameraProfile(kMatrix, exif, 21);
    ASSERT_TRUE(profile);
    EXPECT_EQ(profile->name, "Canon EOS 40D");
    EXPECT_EQ(profile->uniqueCameraModelRestriction, "Canon EOS 40D");
    // The illuminant passed in takes the first place and the second stays without a matrix. The
    // comparison of the matrix element can be exact because no file lies in between.
    EXPECT_EQ(profile->illuminants[0].lightSource, 21);
    EXPECT_EQ(profile->illuminants[0].colorMatrix[0][2], kMatrix[2]);
    EXPECT_TRUE(profile->illuminants[1].colorMatrix.IsEmpty());

    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("profile.dcp");
    ASSERT_TRUE(SaveDNGCameraProfile(*profile, path));
    EXPECT_TRUE(IsDNGCameraProfileFromVyk(path));
}

}  // namespace
