/*
 * Tests how colour profiles are created from identifiers, files, raw bytes and Exif tags, and what
 * they then report. The helpers turn a built-in profile into bytes and bytes back into a profile
 * through ColorSpace, so that tests can patch, cut or damage real data in between. Many checks
 * compare with IsSameAs, which looks past where a profile came from. Failures are partly seen
 * through exceptions and null results and partly through a LogCapture, which has to be created
 * before the calls whose messages it should hold.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Color/Profiles/CmykProfile.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <lcms2.h>

using ID = VYKColorManagementProfileID;
using testing::ElementsAre;
using testing::HasSubstr;
using Vyk::Value;

namespace
{

constexpr auto kLCMS = VYKColorManagementAPI_ID::LCMS;

std::string BuiltInBytes(ID id)
{
    const auto [data, size] = Vyk::GetHardCodedICCProfile(id);
    // The length is passed along because the bytes are binary and may contain zeros.
    return {static_cast<const char*>(data), size};
}

VYKColorManagementProfile::Pointer FromBytes(const std::string& bytes)
{
    // The ColorSpace lives only as long as this function, while callers go on using the profile
    // through the returned pointer. The pointer is null if the bytes were refused.
    const Vyk::SharedPtr<Vyk::ColorSpace> space(new Vyk::ColorSpace(bytes.data(), bytes.size()));
    return space->GetVYKColorManagementProfile();
}

Vyk::ByteArray ToByteArray(const std::string& bytes)
{
    return {bytes.data(), static_cast<int>(bytes.size())};
}

}  // namespace

TEST(ColorManagementProfile, HashesBytes)
{
    const auto hash = [](const std::string& text) {
        return VYKColorManagementProfile::ComputeHash(text.data(), text.size());
    };
    EXPECT_EQ(hash(""), -2);
    // Null gives the same -2 as an empty text, even with a length of 10, so the pointer must be
    // checked before anything is read.
    EXPECT_EQ(VYKColorManagementProfile::ComputeHash(nullptr, 10), -2);
    EXPECT_EQ(hash("a"), 703514648);
    EXPECT_EQ(hash("twelve bytes"), 3133936);
    EXPECT_EQ(hash("The quick brown fox jumps over the lazy dog"), 65709858);
}

TEST(ColorManagementProfile, RefusesIdentifiersOfOtherSources)
{
    // These values say where a profile came from or mark the limits of the enumeration, so there
    // is nothing to build from them.
    for (const ID id : {ID::Invalid, ID::File, ID::Embedded, ID::Count})
        EXPECT_THROW(VYKColorManagementProfile::Create_FromID(id, kLCMS), std::runtime_error);
    try
    {
        // Nothing here fails if no exception comes, but the loop above already demands one for
        // File. This block is about the exact text.
        VYKColorManagementProfile::Create_FromID(ID::File, kLCMS);
    }
    catch (const std::runtime_error& error)
    {
        EXPECT_STREQ(error.what(),
                     "VYKColorManagementProfile::Create_FromID: Cannot create ColorSpace with ID "
                     "VYKColorManagementProfileID: File using this function");
    }
    // None and an unknown API are answered with a null pointer instead of an exception, so callers
    // have to handle both ways of failing.
    EXPECT_FALSE(VYKColorManagementProfile::Create_FromID(ID::None, kLCMS));
    EXPECT_FALSE(VYKColorManagementProfile::Create_FromID(ID::sRGB, VYKColorManagementAPI_ID{1}));
}

TEST(ColorManagementProfile, FilesAreTheSameAsTheirBytes)
{
    const VykTest::TemporaryFolder folder;
    const std::string bytes = BuiltInBytes(ID::DisplayP3);
    VykTest::WriteFile(folder.File("p3.icc"), bytes);
    const Vyk::SharedPtr<Vyk::ColorSpace> file(new Vyk::ColorSpace(folder.File("p3.icc")));
    ASSERT_TRUE(file->IsProfileCreated());
    EXPECT_EQ(file->GetICCProfilePath(), folder.File("p3.icc"));
    const auto profile = file->GetVYKColorManagementProfile();
    EXPECT_EQ(profile->GetID(), ID::File);
    // The identifier is File, yet the profile equals the one made from bytes and the one made from
    // DisplayP3.
    EXPECT_TRUE(profile->IsSameAs(*FromBytes(bytes)));
    EXPECT_TRUE(profile->IsSameAs(*VYKColorManagementProfile::Create_FromID(ID::DisplayP3, kLCMS)));
    EXPECT_FALSE(profile->IsSameAs(*VYKColorManagementProfile::Create_FromID(ID::sRGB, kLCMS)));

    const VykTest::LogCapture log;
    const Vyk::SharedPtr<Vyk::ColorSpace> missing(new Vyk::ColorSpace(folder.File("none.icc")));
    EXPECT_FALSE(missing->IsProfileCreated());
    EXPECT_FALSE(missing->IsValidForExportingData());
    EXPECT_TRUE(log.Contains("File does not exist or not valid. " + folder.File("none.icc")));
}

TEST(ColorManagementProfile, WideGamutFollowsItsToggle)
{
    // The toggle is read when a profile is created: this one is made before the switch and the
    // next one after it, and both keep their own bytes.
    const auto plain = VYKColorManagementProfile::Create_FromID(ID::VykWideGamut, kLCMS);
    Vyk::FeatureToggles::Enable(Vyk::FeatureToggles::Key::WideGamutIsProPhoto);
    const auto proPhoto = VYKColorManagementProfile::Create_FromID(ID::VykWideGamut, kLCMS);
    // Fetched while the toggle is on, but expected below to have the hash of the plain profile.
    // The shared space therefore doesn't follow the toggle.
    const Vyk::ColorSpace& shared = Vyk::ColorSpace::VykWideGamutColorSpace();
    // Switched back before the first check, so that an assertion that leaves the test can't leave
    // the toggle on for others. The profile created for the hash comparison below also relies on
    // it being off.
    Vyk::FeatureToggles::Disable(Vyk::FeatureToggles::Key::WideGamutIsProPhoto);

    EXPECT_EQ(plain->GetDescription(), "Vyk WideGamut RGB");
    EXPECT_EQ(plain->GetHash(), VYKColorManagementProfile::Create_FromID(ID::VykWideGamut, kLCMS)->GetHash());
    EXPECT_NE(plain->GetHash(), proPhoto->GetHash());
    // The hashes differ, yet both count as the same profile, so equality here can't rest on the
    // hash alone.
    EXPECT_TRUE(plain->IsSameAs(*proPhoto));
    EXPECT_EQ(shared.GetVYKColorManagementProfile()->GetHash(), plain->GetHash());
    const auto toXYZ = plain->GetMatrixAndToneCurveRGB2XYZ();
    ASSERT_TRUE(toXYZ);
    EXPECT_NEAR(std::get<1>(*toXYZ)(0.5f), std::pow(0.5, 2.2), 1e-4);
}

TEST(ColorManagementProfile, TellsWhatItSuits)
{
    const Vyk::ScopedFramework framework(1);
    std::string scanner = BuiltInBytes(ID::sRGB), printer = scanner, link = scanner, lab = scanner;
    // In an ICC header, bytes 12 to 15 hold the device class and bytes 16 to 19 the colour space.
    // Each replacement has exactly four characters, which keeps all later offsets valid.
    scanner.replace(12, 4, "scnr");
    printer.replace(12, 4, "prtr");
    link.replace(12, 4, "link");
    lab.replace(16, 4, "Lab ");
    // An RGB printer profile may be read from while the CMYK one may only be exported to, so for
    // printers the colour space makes the difference. Device links and Lab data suit neither,
    // although they still load.
    const struct
    {
        std::string bytes;
        bool supportsReading, supportsExporting, isValidForReading, isValidForExporting;
    } cases[]{
        {BuiltInBytes(ID::sRGB), true, true, true, true},
        {scanner, true, false, true, false},
        {printer, true, true, true, true},
        {VykTest::MakeCmykProfile(), false, true, false, true},
        {link, false, false, false, false},
        {lab, false, false, false, false},
    };
    for (const auto& c : cases)
    {
        const VykTest::LogCapture log;
        const Vyk::SharedPtr<Vyk::ColorSpace> space(new Vyk::ColorSpace(c.bytes.data(), c.bytes.size()));
        const auto profile = space->GetVYKColorManagementProfile();
        ASSERT_TRUE(profile);
        // Names the case by its class and colour space, such as "scnrRGB ".
        SCOPED_TRACE(c.bytes.substr(12, 8));
        EXPECT_EQ(profile->IsSupportedForReadingData(), c.supportsReading);
        EXPECT_EQ(profile->IsSupportedForExportingData(), c.supportsExporting);
        EXPECT_EQ(space->IsValidForReadingData(), c.isValidForReading);
        EXPECT_EQ(space->IsValidForExportingData(), c.isValidForExporting);
    }
}

TEST(ColorManagementProfile, DeducesTheProfileOfAnImage)
{
    // Embedded bytes win over E:40961, and a single "x" is enough, so deducing doesn't look into
    // them. The value 65535 means Adobe RGB unless E:40965:1 says R98. No tag and the unknown
    // value 3 both leave the identifier empty.
    const struct
    {
        std::vector<std::pair<const char*, Value>> tags;
        std::optional<ID> id;
    } cases[]{
        {{}, {}},
        {{{"E:40961", Value(1)}}, ID::sRGB},
        {{{"E:40961", Value(2)}}, ID::AdobeRGB},
        {{{"E:40961", Value(3)}}, {}},
        {{{"E:40961", Value(65535)}}, ID::AdobeRGB},
        {{{"E:40961", Value(1)}, {"0:34675", Value(ToByteArray("x"))}}, ID::Embedded},
        {{{"E:40961", Value(65535)}, {"E:40965:1", Value("R03")}}, ID::AdobeRGB},
        {{{"E:40961", Value(65535)}, {"E:40965:1", Value("R98")}}, ID::sRGB},
    };
    for (const auto& c : cases)
    {
        VYKExifLocal exif;
        for (const auto& [path, value] : c.tags)
            ASSERT_TRUE(exif.SetTagValue(VYKPropertyID(path), value)) << path;
        const VykTest::LogCapture log;
        EXPECT_EQ(DeduceICCProfileIDFromExif_NoDefault(exif), c.id);
        EXPECT_EQ(DeduceICCProfileIDFromExif(exif), c.id.value_or(ID::sRGB));
        // Compares both ways: the message must appear if nothing was found and must be absent
        // otherwise.
        EXPECT_EQ(log.Contains("Can't retrieve any clue"), !c.id);
    }
}

TEST(ColorManagementProfile, ComesBackFromTheImageItWasSetTo)
{
    for (const ID id : {ID::sRGB, ID::AdobeRGB, ID::Rec2020, ID::KorvaneProPhotoGamma18RGB, ID::VykWideGamut})
    {
        // A new store for each identifier, so that tags left by the previous profile can't decide
        // the result.
        VYKExifLocal exif;
        const auto profile = VYKColorManagementProfile::Create_FromID(id, kLCMS);
        ASSERT_TRUE(profile->SetToVYKExif(exif));
        const auto result = VYKColorManagementProfile::Create_FromExif(exif, kLCMS);
        EXPECT_TRUE(result->IsSameAs(*profile)) << profile->GetDescription();
    }
    // The bytes of sRGB are not embedded, wherever they come from.
    VYKExifLocal exif;
    ASSERT_TRUE(FromBytes(BuiltInBytes(ID::sRGB))->SetToVYKExif(exif));
    EXPECT_FALSE(exif.HasTag(VYKPropertyID("0:34675")));
}

TEST(ColorManagementProfile, FallsBackToSRGBForImagesWithoutUsableProfile)
{
    VYKExifLocal exif;
    const VykTest::LogCapture log;
    // Holds the store by reference, so each call sees the tags set up to then. The steps build on
    // each other.
    const auto expectSRGB = [&exif](const char* step) {
        EXPECT_EQ(VYKColorManagementProfile::Create_FromExif(exif, kLCMS)->GetID(), ID::sRGB) << step;
    };
    expectSRGB("no tag");
    ASSERT_TRUE(exif.SetTagValue(VYKPropertyID("D:9"), Value(5u)));
    expectSRGB("unexpected identifier");
    // Replaces the 5 of the previous step, so that this one fails because of the profile bytes and
    // not because of the identifier.
    ASSERT_TRUE(exif.SetTagValue(VYKPropertyID("D:9"), Value(9u)));
    ASSERT_TRUE(exif.SetTagValue(VYKPropertyID("0:34675"), Value(ToByteArray("no profile"))));
    expectSRGB("damaged profile");
    EXPECT_TRUE(log.Contains("Unexpected color space value: 5."));
    EXPECT_TRUE(log.Contains("ICCProfile tag is empty or corrupted"));
}

TEST(ColorManagementProfile, SurvivesDamage)
{
    const Vyk::ScopedFramework framework(1);
    std::vector<std::string> profiles{BuiltInBytes(ID::AdobeRGB), VykTest::MakeCmykProfile()};
    for (const auto& path : VykTest::SamplesIn("icc", {".icc"}))
        profiles.push_back(VykTest::ReadFile(path));
    for (const auto& path : VykTest::SamplesIn("damaged", {".icc"}))
        profiles.push_back(VykTest::ReadFile(path));

    const VykTest::LogCapture log;
    // Results are ignored on purpose: the test passes if nothing crashes and no exception other
    // than the runtime_error of the matrix conversion gets out.
    const auto tryOut = [](const std::string& bytes) {
        const auto profile = FromBytes(bytes);
        if (!profile) return;
        profile->GetDescription();
        profile->ComputeICCProfileData();
        VYKColorManagementProfile::IsValidForReadingData(profile);
        try
        {
            profile->GetMatrixAndToneCurveXYZ2RGB();
        }
        catch (const std::runtime_error&)
        {
        }
    };
    for (const std::string& profile : profiles)
    {
        // The ICC header takes 128 bytes, the tag count the next 4 and each tag entry 12. So 127
        // cuts the header, 131 the count and 140 the first entry.
        for (const std::size_t size : {0, 1, 127, 128, 131, 140, 200, 400})
            if (size < profile.size()) tryOut(profile.substr(0, size));
        // Inverts one byte at a time, at 0, 17, 34 and so on up to 391, which makes at most 24
        // variants per profile. As 17 is odd, the position within a four-byte field changes from
        // step to step.
        for (std::size_t i = 0; i < std::min<std::size_t>(profile.size(), 400); i += 17)
        {
            std::string damaged = profile;
            damaged[i] = static_cast<char>(~damaged[i]);
            tryOut(damaged);
        }
    }
}

TEST(ColorManagementProfile, RefusesWhatIsNoProfile)
{
    const VykTest::LogCapture log;
    EXPECT_FALSE(FromBytes("This text is no profile."));
    // Exactly three lines in this order, from the innermost layer outwards: Little CMS, the
    // profile loader, then the colour space. The code in the first line is left open.
    EXPECT_THAT(
        log.Lines(),
        ElementsAre(HasSubstr("DEBUG `anonymous-namespace'::LCMSLogger - LCMS error (code "),
                    "ERROR VYKColorManagementProfileLCMS::Create_FromICCProfile - Failed loading profile "
                    "from buffer",
                    HasSubstr("Could not create ICC profile from given raw binary data")));
}
