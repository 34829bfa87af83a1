/*
 * Tests ColorSpace as the owner of a profile: writing it to disk, telling its type, giving its
 * name in UTF-8 and being shared by reference count. Profiles come from the built-in set, from the
 * CMYK helper or from MakeProfile, which puts a chosen name into an sRGB profile. Most tests go
 * through the bytes, so loading and serializing are exercised along the way.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/AdditionalMetadata.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include "Color/Profiles/CmykProfile.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <lcms2.h>

using namespace Vyk;

namespace
{

/// The name is given as UTF-16. Versions before 4 also hold it in bytes, into which Little CMS cuts it.
std::string MakeProfile(const wchar_t* name, double version)
{
    cmsHPROFILE profile = cmsCreate_sRGBProfile();
    // Has to come before the tag is written, since Little CMS picks the type of the description
    // tag by the profile version at that moment.
    cmsSetProfileVersion(profile, version);
    cmsMLU* const description = cmsMLUalloc(nullptr, 1);
    cmsMLUsetWide(description, "en", "US", name);
    cmsWriteTag(profile, cmsSigProfileDescriptionTag, description);
    cmsMLUfree(description);
    cmsUInt32Number size = 0;
    cmsSaveProfileToMem(profile, nullptr, &size);
    std::string bytes(size, '\0');
    cmsSaveProfileToMem(profile, bytes.data(), &size);
    cmsCloseProfile(profile);
    return bytes;
}

}  // namespace

TEST(ColorSpace, WritesItsProfileAndTheFoldersAboveIt)
{
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("a/b/profile.icc");
    ASSERT_TRUE(ColorSpace::AdobeRGBColorSpace().Dump(path));
    const SharedPtr<ColorSpace> copy(new ColorSpace(path));
    ASSERT_TRUE(copy->IsProfileCreated());
    EXPECT_EQ(copy->GetDescription(), "Adobe RGB (1998)");
    ASSERT_TRUE(copy->Dump(folder.File("again.icc")));
    EXPECT_EQ(VykTest::ReadFile(folder.File("again.icc")), VykTest::ReadFile(path));

    const VykTest::LogCapture log;
    // The path names a file, so no folder can be created below it. The message names that file and
    // not the full target.
    EXPECT_FALSE(copy->Dump(path + "/below/a/file.icc"));
    EXPECT_TRUE(log.Contains("Vyk::ColorSpace::Dump: failed to create " + path));
}

TEST(ColorSpace, KnowsItsType)
{
    const SharedPtr<ColorSpace> plain(new ColorSpace);
    EXPECT_EQ(plain->GetProfileType(), ColorSpace::kProfileTypeRGB);
    EXPECT_TRUE(plain->IsSame(ColorSpace::sRGBColorSpace()));
    EXPECT_FALSE(plain->IsSame(ColorSpace::AdobeRGBColorSpace()));
    const std::string cmyk = VykTest::MakeCmykProfile();
    const SharedPtr<ColorSpace> printer(new ColorSpace(cmyk.data(), cmyk.size()));
    EXPECT_EQ(printer->GetProfileType(), ColorSpace::kProfileTypeCMYK);
    EXPECT_EQ(printer->GetICCProfilePath(), "UnusedFilenameParamWeCreateFromEmbeddedExifData");

    // The checks above need no sample files and run in either case.
    VYK_SKIP_WITHOUT_SAMPLES();
    const SharedPtr<ColorSpace> gray(new ColorSpace(VykTest::Sample("icc/sGrey-v2-micro.icc").string()));
    try
    {
        gray->GetProfileType();
        // Without this, a call that returns normally would pass unnoticed.
        FAIL();
    }
    catch (const std::runtime_error& error)
    {
        // The number is the colour space signature, the ASCII letters GRAY.
        EXPECT_STREQ(error.what(), "unsupported profile type 0x47524159");
    }
}

TEST(ColorSpace, HasItsNameInUtf8)
{
    const auto [data, size] = GetHardCodedICCProfile(VYKColorManagementProfileID::sRGB);
    std::string withBytes(static_cast<const char*>(data), size);
    // Octal 311 is É in Latin-1, and alone it is not valid UTF-8. An octal escape ends after three
    // digits, whereas a hexadecimal one would swallow the following c. Four bytes replace four, so
    // the offsets in the profile stay right.
    withBytes.replace(withBytes.find("sRGB IEC"), 4, "\311cra");
    // In the last name, D83D and DCF7 are a surrogate pair for the single character U+1F4F7, which
    // has to come out as one UTF-8 sequence and not as two.
    for (const auto& [bytes, name] : {std::pair(withBytes, "Écra IEC61966-2.1"),
                                      {MakeProfile(L"Écran 画面", 2.1), "Écran 画面"},
                                      {MakeProfile(L"Écran 画面 \xD83D\xDCF7", 4.3), "Écran 画面 📷"}})
    {
        const SharedPtr<ColorSpace> space(new ColorSpace(bytes.data(), bytes.size()));
        EXPECT_EQ(space->GetDescription(), name);
    }
}

TEST(ColorSpace, HasTheSameBytesBeforeAndAfterItWasRead)
{
    const auto profile = VYKColorManagementProfile::Create_FromID(VYKColorManagementProfileID::Rec2020,
                                                                  VYKColorManagementAPI_ID::LCMS);
    const SharedPtr<ColorSpace> space(new ColorSpace(profile));
    const ByteArray bytes = space->GetICCProfileData();
    // Little CMS keeps a tag in parsed form once it was read and saves it from there, so reading
    // the name could change the bytes.
    space->GetDescription();
    EXPECT_EQ(space->GetICCProfileData(), bytes);
}

TEST(ColorSpace, AdditionalMetadataSharesIt)
{
    const SharedPtr<const ColorSpace> space(new ColorSpace);
    {
        AdditionalMetadata metadata(nullptr, Ref<const ColorSpace>(space.Get()));
        const AdditionalMetadata copy = metadata;
        // One reference each for space, metadata and copy. Assigning a new object to metadata
        // drops one, and the end of the block drops that of copy.
        EXPECT_EQ(space->GetRefCount(), 3);
        metadata = AdditionalMetadata();
        EXPECT_TRUE(metadata.GetExif());
        // Default metadata isn't empty: it has Exif data and a colour space equal to the default
        // one.
        EXPECT_TRUE(metadata.GetColorSpace()->IsSame(*space));
        EXPECT_EQ(space->GetRefCount(), 2);
    }
    EXPECT_EQ(space->GetRefCount(), 1);
}
