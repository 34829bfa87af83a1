/*
 * Covers the wrapper that gives access to an EXIF store by text keys: setting, reading, describing
 * and removing values, copying the whole object, and the colour space told by its tags. Text that
 * does not parse as a path finds nothing, and of the calls by key removal alone answers it with an
 * exception.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Foundation/Errors/Exceptions.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include "Support/LogCapture.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;
using Vyk::Exif;

TEST(Exif, HoldsValuesByKey)
{
    const VykTest::LogCapture log;
    Exif exif;
    EXPECT_TRUE(exif.SetValue(Exif::kMetaDataMakerKey, "ABC"));
    EXPECT_TRUE(exif.SetValue(Exif::kMetaDataApertureKey, Vyk::Rational_T<unsigned int>(28, 10)));
    EXPECT_STREQ(exif.GetValue("0:271").AsCStr(), "ABC");
    // The fraction 28/10 is read back as the number 2.8.
    EXPECT_EQ(exif.GetValue("E:33437"), Vyk::Value(2.8));
    EXPECT_EQ(exif.GetDescriptionForKey("E:33437"), "F2.8");
    // Two values were set, and the directories 0 and 0:34665 above them count too.
    EXPECT_EQ(exif.GetCount(), 4u);

    std::set<std::string> keys{"X"};
    // The keys are added to the set without clearing it, which is why X is still there.
    exif.GetAllKeys(keys);
    EXPECT_THAT(keys, ElementsAre("0", "0:271", "0:34665", "E:33437", "X"));

    EXPECT_TRUE(log.Lines().empty());
    // 0:271 takes text, so a number is refused and logged.
    EXPECT_FALSE(exif.SetValue("0:271", 5));
    EXPECT_EQ(log.Lines().back(), "ERROR Vyk::Exif::SetValue: failed to set tag 0:271");
}

TEST(Exif, TakesABadKeyForNoProperty)
{
    const VykTest::LogCapture log;
    Exif exif;
    exif.SetValue("0:271", "ABC");
    for (const char* key : {"", "maker", "0:maker"})
    {
        EXPECT_FALSE(exif.HasKey(key)) << key;
        EXPECT_FALSE(exif.GetValue(key).IsValid()) << key;
        EXPECT_EQ(exif.GetDescriptionForKey(key), "") << key;
        EXPECT_FALSE(exif.SetValue(key, "x")) << key;
        EXPECT_THROW(exif.RemoveValue(key), Vyk::RuntimeFailureException) << key;
    }
    EXPECT_TRUE(exif.HasKey("0:271"));
    // Removing a directory takes everything below it along.
    exif.RemoveValue("0");
    EXPECT_FALSE(exif.HasKey("0:271"));
}

TEST(Exif, AssignmentLeavesNoTagOfTheFormerImage)
{
    Exif one;
    Exif other;
    one.SetValue("0:34853:1", "N");
    other.SetValue("0:271", "ABC");
    const Exif copy(one);
    one = other;
    EXPECT_FALSE(one.HasKey("0:34853:1"));
    EXPECT_TRUE(one.HasKey("0:271"));
    // The copy has its own tree, so replacing the contents of one does not reach it.
    EXPECT_TRUE(copy.HasKey("0:34853:1"));
    // The right side has no tree. The assignment throws before it changes anything, so one keeps
    // its tags.
    EXPECT_THROW(one = Exif(VYKExif()), Vyk::RuntimeFailureException);
    EXPECT_TRUE(one.HasKey("0:271"));
}

TEST(Exif, TellsTheColorSpace)
{
    Exif exif;
    const auto expect = [&](const Vyk::ColorSpace& colorSpace) {
        const Vyk::SharedPtr<const Vyk::ColorSpace> copy(exif.GetICCProfileCopy());
        ASSERT_TRUE(copy);
        EXPECT_TRUE(copy->IsSame(colorSpace));
    };
    const Vyk::ColorSpace& wideGamut = Vyk::ColorSpace::VykWideGamutColorSpace();
    // With no tag that tells a colour space the answer is sRGB.
    expect(Vyk::ColorSpace::sRGBColorSpace());
    EXPECT_TRUE(exif.SetICCProfile(Vyk::ColorSpace::AdobeRGBColorSpace()));
    expect(Vyk::ColorSpace::AdobeRGBColorSpace());
    EXPECT_TRUE(exif.SetICCProfile(wideGamut));
    expect(wideGamut);
}
