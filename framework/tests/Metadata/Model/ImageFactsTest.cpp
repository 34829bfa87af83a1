/*
 * Checks facts that a metadata object derives from several tags at once: the kind of image,
 * whether it comes straight from a camera, whether its field of view is known, its sizes and its
 * editing settings. Each test lists small sets of EXIF properties, turns them into a metadata
 * object with MakeMetadata and compares one answer. Many cases differ in a single property, which
 * shows which tag tips the decision. Sizes and settings that cannot be derived must also leave a
 * message in the log.
 */
#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>

#include "Support/LogCapture.h"

#include <gmock/gmock.h>

using namespace Vyk::Metadata;
using Vyk::Rational_T;
using Vyk::Value;

namespace
{

using Properties = std::vector<std::pair<const char*, Value>>;

// A property that the EXIF refuses fails the test without stopping it; the object is then built
// from the remaining ones.
std::shared_ptr<const Metadata> MakeMetadata(const Properties& properties)
{
    Vyk::Exif exif;
    for (const auto& [key, value] : properties)
        EXPECT_TRUE(exif.SetValue(key, value)) << key;
    return Metadata::CreateMetadata_Legacy(exif);
}

Value Ratio(unsigned int numerator, unsigned int denominator = 1)
{
    return Rational_T<unsigned int>(numerator, denominator);
}

constexpr unsigned int kCanonRaw = 16;

}  // namespace

TEST(ImageFacts, TellWhatKindOfImageItIs)
{
    const VykTest::LogCapture log;
    // The cases show an order of precedence: a raw or linear value in D:6 wins over D:32, which
    // alone means grayscale, and D:70 wins over the raw value in D:6.
    const std::pair<Properties, ImageType> cases[] = {
        {{}, ImageType::RGB},
        {{{"D:32", 1}}, ImageType::Grayscale},
        {{{"D:32", 1}, {"D:6", kCanonRaw}}, ImageType::Raw},
        {{{"D:32", 1}, {"D:6", 209u}}, ImageType::LinearDNG},
        {{{"D:70", 1}, {"D:6", kCanonRaw}}, ImageType::SuperRaw},
    };
    for (const auto& [properties, type] : cases)
    {
        EXPECT_EQ(MakeMetadata(properties)->GetImageType(), type);
        EXPECT_EQ(MakeMetadata(properties)->IsGrayscale(), type == ImageType::Grayscale);
    }
}

TEST(ImageFacts, TellWhetherTheFileComesStraightFromACamera)
{
    const VykTest::LogCapture log;
    // The maker "Apple" is enough unless the software names Adobe, and that comparison heeds the
    // case, so "adobe" changes nothing. "GoPro" needs a matching model. For a raw image no maker
    // is needed, but D:24 must not be 0.
    const std::pair<Properties, bool> cases[] = {
        {{}, false},
        {{{"0:271", "Apple"}}, true},
        {{{"0:271", "Apple"}, {"0:305", "Adobe Photoshop 22"}}, false},
        {{{"0:271", "Apple"}, {"0:305", "adobe"}}, true},
        {{{"0:271", "GoPro"}}, false},
        {{{"0:271", "GoPro"}, {"0:272", "YHDC5170"}}, true},
        {{{"0:271", "Canon"}, {"D:24", 1000}}, false},
        {{{"D:6", kCanonRaw}, {"D:24", 1000}}, true},
        {{{"D:6", kCanonRaw}, {"D:24", 0}}, false},
    };
    for (const auto& [properties, isOriginal] : cases)
        EXPECT_EQ(MakeMetadata(properties)->IsOriginalFromCamera(), isOriginal)
            << &properties - &cases[0].first;
}

TEST(ImageFacts, TellWhetherTheFieldOfViewIsKnown)
{
    const VykTest::LogCapture log;
    // A focal length (E:37386) is needed together with one more source: a D:24 other than 0, the
    // 35 mm equivalent (E:41989), or the focal plane resolution. The last one needs both axes, so
    // the final case without E:41487 fails.
    const std::pair<Properties, bool> cases[] = {
        {{{"D:24", 1000}}, false},
        {{{"E:37386", Ratio(50)}, {"D:24", 1000}}, true},
        {{{"E:37386", Ratio(50)}, {"D:24", 0}}, false},
        {{{"E:37386", Ratio(50)}, {"D:24", 0}, {"E:41989", 75}}, true},
        {{{"E:37386", Ratio(50)}, {"D:24", 0}, {"E:41486", Ratio(9)}, {"E:41487", Ratio(9)}, {"E:41488", 2}},
         true},
        {{{"E:37386", Ratio(50)}, {"D:24", 0}, {"E:41486", Ratio(9)}, {"E:41488", 2}}, false},
    };
    for (const auto& [properties, isKnown] : cases)
        EXPECT_EQ(MakeMetadata(properties)->IsFieldOfViewWellEstimated(), isKnown);
    EXPECT_TRUE(MakeMetadata({{"D:24", 17001}})->IsRavlen());
    EXPECT_TRUE(MakeMetadata({{"E:41990", 3}})->IsNightMode());
    EXPECT_FALSE(MakeMetadata({{"E:34850", 8}})->IsNightMode());
}

TEST(ImageFacts, TellTheSizes)
{
    VykTest::LogCapture log;
    const Properties size = {{"D:63", 3000u}, {"D:64", 2000u}};
    // Gives both axes the same resolution, so that a result depends on the pixel counts 3000 and
    // 2000 and on the unit.
    const auto measure = [&](const Value& resolution, int unit) {
        Properties properties = size;
        properties.insert(properties.end(), {{"0:282", resolution}, {"0:283", resolution}, {"0:296", unit}});
        return MakeMetadata(properties)->GetPhysicalSizeInMillimeters();
    };
    // 3000 pixels at 100 per centimeter are 30 cm, that is 300 mm, and 2000 pixels are 200 mm.
    EXPECT_EQ(measure(Ratio(100), 3), (Vyk::FloatingSize{300, 200}));
    // 3000 pixels at 300 per inch are 10 inches, that is 254 mm. Unit 1 means no unit and is taken
    // as inches as well, but with a message.
    EXPECT_EQ(measure(Ratio(300), 2)->width, 254);
    EXPECT_EQ(measure(Ratio(300), 1)->width, 254);
    EXPECT_TRUE(log.Contains("ResolutionUnit None, consider as Inches"));
    EXPECT_FALSE(measure(Ratio(300), 4));
    EXPECT_TRUE(log.Contains("Unexpected ResolutionUnit tag value 4."));
    // The size is pixels divided by resolution, so a resolution of 0 has to be refused first.
    EXPECT_FALSE(measure(Ratio(0), 2));
    EXPECT_TRUE(log.Contains("0:282 must be strictly positive: 0"));

    EXPECT_EQ(MakeMetadata(size)->GetRGBImageSize(), Vyk::Size(3000, 2000));
    EXPECT_EQ(MakeMetadata({})->GetRGBImageSize(), Vyk::Size());
    EXPECT_TRUE(log.Contains("Could not get info about image size, returning 0"));

    // A missing compression tag counts like the value 1, which stands for no compression in TIFF.
    EXPECT_FALSE(MakeMetadata({})->IsTiffMainImageCompressed());
    EXPECT_FALSE(MakeMetadata({{"0:259", 1}})->IsTiffMainImageCompressed());
    EXPECT_TRUE(MakeMetadata({{"0:259", 5}})->IsTiffMainImageCompressed());
}

TEST(ImageFacts, CompleteTheEditingSettings)
{
    VykTest::LogCapture log;
    // An object in the list that lacks ImageSize gets the size of the image; one that has it keeps
    // it, even without a height, and the number 7 passes through. The word may also stand
    // elsewhere in the text: an array is then returned as it is, and an object receives an empty
    // list. Without the word, or with broken JSON, there are no settings.
    const std::pair<const char*, std::optional<std::string>> cases[] = {
        {R"({"VykNonDestructiveData": [{"a": 0.1, "b": null}, {"ImageSize": {"width": 5}}, 7]})",
         R"({"VykNonDestructiveData":[{"ImageSize":{"height":2000,"width":3000},"a":0.1,"b":null},)"
         R"({"ImageSize":{"width":5}},7]})"},
        {R"(["VykNonDestructiveData"])", R"(["VykNonDestructiveData"])"},
        {R"({"a": "VykNonDestructiveData"})", R"({"VykNonDestructiveData":[],"a":"VykNonDestructiveData"})"},
        {R"({"other": 1})", std::nullopt},
        {R"({"VykNonDestructiveData")", std::nullopt},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(
            MakeMetadata({{"D:63", 3000u}, {"D:64", 2000u}, {"0:65006", text}})->GetEnginePresetSettings(),
            expected);
    EXPECT_TRUE(log.Contains("Could not find VykNonDestructiveData valued"));
    EXPECT_TRUE(log.Contains("Could not parse VykNonDestructiveData"));
    EXPECT_FALSE(MakeMetadata({})->GetEnginePresetSettings());
    EXPECT_TRUE(log.Contains("Could not get info about image engine preset settings"));
}
