/*
 * Converts metadata into the tags of a DNG file and checks their bytes and numbers. MakeExif
 * builds the source with a fixed camera body, Convert runs the two stages of the saver into file_,
 * and GetBytes and GetNumbers read from there. Each Convert starts file_ afresh, so a test may
 * convert many times but must read its results before the next call. The last test skips this path
 * and works on the XMP settings within the source metadata.
 */
#include <Vyk/Cameras/Dng/BodyDngParameters.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Metadata/Iptc/IptcRecords.h>
#include <Vyk/Metadata/Query/PrivateTags.h>
#include <Vyk/Metadata/Xmp/XmpHelpers.h>
#include <Vyk/Platform/DngCameraProfile.h>

#include "Metadata/DNG/DngXmpSettings.h"
#include "Metadata/Exif/TagValues.h"
#include "Metadata/Loaders/DngExifSaver.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"

#include <gtest/gtest.h>

using namespace std::string_literals;
using namespace Vyk;
using VykTest::RawTag;
using XmpNamespace::kCrs;

namespace
{

using Numbers = std::vector<double>;

// Writes each word in the byte order of the machine, and the expected bytes in the tests are
// little-endian. A rational takes two words, numerator first, which allows exact fractions: {~0U,
// 3} as a signed rational is -1/3.
RawTag Words(const char* path, std::uint16_t type, const std::vector<std::uint32_t>& words)
{
    return {path, type, std::string(reinterpret_cast<const char*>(words.data()), 4 * words.size())};
}

class DngExifSaver : public testing::Test
{
protected:
    // The body is set after the tags and directly, so the camera does not depend on a make or
    // model in the list.
    static VYKExifLocal MakeExif(const std::vector<RawTag>& tags, BodyType body = Canon5D)
    {
        VYKExifLocal exif;
        VykTest::SetTags(exif, tags);
        exif.SetTagValue({9, 24}, static_cast<unsigned int>(body));
        return exif;
    }

    // Returns false as soon as a stage fails; when the first one does, the second is not run and
    // file_ stays empty. The size {60, 40} shows up again as the crop size in the tests.
    bool Convert(const VYKExif& source, ExifSave exifSave = ExifSave::Yes)
    {
        VYKExifLocal prepared;
        // Without this, tags of an earlier conversion could pass for results of this one.
        file_ = VYKExifLocal();
        return VYKExifSaver_DNG::PrepareForOutput(source, exifSave, 32767, prepared) &&
               VYKExifSaver_DNG::CopyTagsFromExifToDNGStruct({60, 40}, exifSave, prepared, file_);
    }

    std::string GetBytes(const std::string& path) const
    {
        const auto bytes = file_.GetRawTagValue(VYKPropertyID(path));
        return {bytes.begin(), bytes.end()};
    }
    Numbers GetNumbers(const std::string& path) const
    {
        return ReadTagValues<double>(file_, VYKPropertyID(path));
    }

    // Members are built in this order and destroyed in reverse, so the framework is there before
    // the others and outlives them.
    const ScopedFramework framework_;
    const VykTest::LogCapture log_;
    VYKExifLocal file_;
};

TEST_F(DngExifSaver, CopiesTagsInTheirProperForm)
{
    constexpr auto kBytes = kPropertyTypeUndefined;
    const struct
    {
        // Several sources are malformed on purpose: a version of three bytes instead of four, a
        // latitude of two numbers instead of three, a 2 by 2 pattern with three cells, and an
        // identifier whose 32nd character is no hexadecimal digit.
        std::vector<RawTag> source;
        // The path may differ from that of the source, as some tags move: the date 36867 from the
        // main directory into the Exif one, 41492 to 37396, and the serial number 42033 to 50735.
        const char* path;
        // Empty where the tag is to be left out. Otherwise the exact bytes: Latin-1 E9 turns into
        // UTF-8 C3 A9, texts are trimmed, and the LONG values 102400, 2, 3, 4 become three shorts,
        // the first one capped at 65535. The big-endian pattern size 00 02 00 01 comes out as 02
        // 00 01 00.
        std::string bytes;
    } cases[] = {
        {{{"0:315", "Ren\xE9"}}, "0:315", "Ren\xC3\xA9\0"s},
        {{Words("0:282", kPropertyTypeRational, {300, 1}), Words("0:283", kPropertyTypeRational, {300, 1})},
         "0:283",
         "\x2C\1\0\0\1\0\0\0"s},
        {{{"0:50714", {512}}}, "0:50714", ""},
        {{{"0:274", {6}}}, "0:274", "\6\0"s},
        {{Words("E:34855", kPropertyTypeLong, {102400, 2, 3, 4})}, "E:34855", "\xFF\xFF\2\0\3\0"s},
        {{Words("E:37380", kPropertyTypeSRational, {~0U, 3})}, "E:37380", "\xFF\xFF\xFF\xFF\3\0\0\0"s},
        {{{"E:36864", kBytes, "023"}}, "E:36864", ""},
        {{Words("0:34853:2", kPropertyTypeRational, {1, 1, 2, 1})}, "0:34853:2", ""},
        {{{"0:34853:27", kBytes, "ASCII\0\0\0GPS"s}}, "0:34853:27", "ASCII\0\0\0GPS"s},
        {{{"E:37510", kBytes, "ascii\0\0\0Hi\0  "s}}, "E:37510", "ASCII\0\0\0Hi"s},
        {{{"0:36867", "2020:02:03 04:05:06"}}, "E:36867", "2020:02:03 04:05:06\0"s},
        {{{"E:36868", "2020:02:03 04:05:06"}, {"E:36882", "+02:00"}}, "E:36882", "+02:00\0"s},
        {{{"E:36868", "0000:00:00 00:00:00"}, {"E:37522", "5"}}, "E:37522", ""},
        {{{"E:41492", {1, 2}}}, "E:37396", "\1\0\2\0"s},
        {{{"E:41730", kBytes, "\0\2\0\1\1\2"s}}, "E:41730", "\2\0\1\0\1\2"s},
        {{{"E:41730", kBytes, "\2\0\2\0\0\1\1"s}}, "E:41730", ""},
        {{{"E:42016", "0123456789abcdefABCDEF012345678g"}}, "E:42016", ""},
        {{{"E:42036", " 50mm "}}, "E:42036", "50mm\0"s},
        {{{"E:42033", "A1"}}, "0:50735", "A1\0"s},
        {{{"E:42037", "B2"}}, "E:42037", "B2\0"s},
        {{{"0:40091", kPropertyTypeByte, "a\0\0\0"s}}, "0:40091", "a\0\0\0"s},
        {{{"D:15", "/photos/a.cr2"}, {"0:50827", "b.cr2"}}, "0:50827", "a.cr2\0"s},
        {{{"0:50827", "b.cr2"}}, "0:50827", "b.cr2\0"s},
    };
    for (const auto& [source, path, bytes] : cases)
    {
        ASSERT_TRUE(Convert(MakeExif(source)));
        // The path is the only hint at which case failed.
        EXPECT_EQ(GetBytes(path), bytes) << path;
    }
    // The lens data of the source is all 0/1 and says nothing, so the values of D:22 have to be
    // used, with 11/2 as 5.5.
    ASSERT_TRUE(Convert(MakeExif({Words("E:42034", kPropertyTypeRational, {0, 1, 0, 1, 0, 1, 0, 1}),
                                  Words("D:22", kPropertyTypeRational, {24, 1, 70, 1, 4, 1, 11, 2})})));
    EXPECT_EQ(GetNumbers("0:50736"), (Numbers{24, 70, 4, 5.5}));
}

TEST_F(DngExifSaver, WrapsTheMakerNoteUnlessADngHasPrivateData)
{
    // All three runs have private data in the source, but just the last has a DNG version, which
    // makes the data worth keeping. The second run changes an entry by its index, so the order
    // matters.
    std::vector<RawTag> tags{{"E:37500", kPropertyTypeUndefined, "note."},
                             {"P:1:10", {0x4D4D}},
                             Words("P:1:5", kPropertyTypeLong, {0x0102}),
                             {"0:50740", kPropertyTypeByte, "mine"}};
    ASSERT_TRUE(Convert(MakeExif(tags)));
    // The length 0x0B covers the byte order (2), the old offset of the note (4) and the note
    // itself (5). Since 11 is odd, a zero follows that is not counted.
    EXPECT_EQ(GetBytes("0:50740"), "Adobe\0MakN\0\0\0\x0BMM\0\0\1\2note.\0"s);
    // One that nobody can read has the byte order of its file.
    tags[1].path = VYKPropertyID("P:1:14");
    ASSERT_TRUE(Convert(MakeExif(tags)));
    EXPECT_EQ(GetBytes("0:50740"), "Adobe\0MakN\0\0\0\x0BMM\0\0\1\2note.\0"s);
    tags.emplace_back("0:50706", kPropertyTypeByte, "\1\4\0\0"s);
    ASSERT_TRUE(Convert(MakeExif(tags)));
    EXPECT_EQ(GetBytes("0:50740"), "mine");
}

TEST_F(DngExifSaver, KeepsTheIptcDataAmongPhotoshopsResources)
{
    // Some cameras write IPTC data of their own, which lie elsewhere and come first.
    const std::string resources = "8BIM\4\4\0\0\0\0\0\x0C\x1C\2\x78\0\7caption"s;
    // The record of the camera is the same caption field with a length of 0. If it won, the real
    // caption would be lost.
    VYKExifLocal source = MakeExif({{"0:33723", kPropertyTypeUndefined, "\x1C\2\x78\0\0\0\0\0"s},
                                    {"0:34377", kPropertyTypeByte, resources}});
    ParseIRBAndIPTCTags(source);
    ASSERT_TRUE(Convert(source));
    EXPECT_EQ(GetBytes("0:34377"), resources);
}

TEST_F(DngExifSaver, DescribesTheCamera)
{
    const RawTag neutral = Words("D:20", kPropertyTypeRational, {1, 1, 4, 1, 2, 1});
    const RawTag temperature("D:21", {6500, 0});
    VYKExifLocal exif = MakeExif({neutral, temperature, {"0:272", "Model"}, {"D:15", "a.cr2"}});
    for (const ExifSave exifSave : {ExifSave::Yes, ExifSave::No})
    {
        ASSERT_TRUE(Convert(exif, exifSave));
        // The name comes from the body and not from the tag 272, which says "Model".
        EXPECT_EQ(GetBytes("0:50708"), "Canon EOS 5D\0"s);
        // The neutral 1, 4, 2 is divided by its largest value.
        EXPECT_EQ(GetNumbers("0:50728"), (Numbers{0.25, 1, 0.5}));
        // A white point from the temperature is written only when there is no neutral, as a later
        // conversion shows.
        EXPECT_EQ(GetNumbers("0:50729"), Numbers());
        // The table holds the matrix in units of 1/10000.
        EXPECT_EQ(GetNumbers("0:50722").at(1),
                  GetDNGParamsForBody(Canon5D).ColorMatrices->at(1)[1] / 10000.0);
        EXPECT_EQ(GetNumbers("0:330:0:50720"), (Numbers{60, 40}));
        // These two tell about the photograph and go when Exif is not wanted; what is needed to
        // render the image stays in both runs.
        for (const char* path : {"0:272", "0:50827"})
            EXPECT_EQ(GetBytes(path).empty(), exifSave == ExifSave::No) << path;
    }

    const auto profile = std::make_shared<dng_camera_profile>();
    // Just one illuminant is filled, so a second matrix in the output could only be left from the
    // table of the body.
    profile->illuminants[0] = {.lightSource = 23, .colorMatrix = dng_matrix(3, 3)};
    profile->uniqueCameraModelRestriction = "Other";
    exif.SetCameraProfile(profile);
    ASSERT_TRUE(Convert(exif, ExifSave::No));
    EXPECT_EQ(GetNumbers("0:50778"), Numbers{23});
    EXPECT_EQ(GetNumbers("0:50722"), Numbers());
    // The restriction "Other" in the profile must not rename the camera.
    EXPECT_EQ(GetBytes("0:50708"), "Canon EOS 5D\0"s);
    EXPECT_EQ(GetBytes("0:700").find("Look"), std::string::npos);

    ASSERT_TRUE(Convert(MakeExif({temperature})));
    // The tolerance leaves room for the formula that turns 6500 into a white point.
    EXPECT_NEAR(GetNumbers("0:50729").at(0), 0.3135, 0.005);
    // An image that is already RGB gets no neutral, although the source has one.
    const RawTag rendered = Words("D:6", kPropertyTypeLong, {kRGB});
    ASSERT_TRUE(Convert(MakeExif({neutral, rendered})));
    EXPECT_EQ(GetNumbers("0:50728"), Numbers());
    // This body without any colour data makes the conversion fail as a whole.
    EXPECT_FALSE(Convert(MakeExif({}, UncalibratedDNG)));
}

TEST_F(DngExifSaver, ExposesTheFullSensorOfADroneOtherwise)
{
    // Body and D:53 stay the same in both calls, so the size alone makes the difference.
    const auto getExposure = [&](std::uint32_t width, std::uint32_t height) {
        EXPECT_TRUE(Convert(
            MakeExif({Words("D:53", kPropertyTypeSLong, {3200}), Words("D:63", kPropertyTypeSLong, {width}),
                      Words("D:64", kPropertyTypeSLong, {height})},
                     DJIMavicAir2)));
        return GetNumbers("0:50730");
    };
    EXPECT_EQ(getExposure(8000, 6000), Numbers{0.6});
    EXPECT_NE(getExposure(4000, 3000), Numbers{0.6});
}

TEST_F(DngExifSaver, AddsTheGainToTheExposureOnce)
{
    // Source exposure and gain are the same for both types. A gain of 2 is one stop, so the mosaic
    // gets 0.5 + 1 = 1.5, while linear data keeps 0.5.
    const auto getExposure = [&](RawType type) {
        EXPECT_TRUE(Convert(MakeExif({{"0:254", {0}},
                                      {"0:262", {32803}},
                                      Words("0:50730", kPropertyTypeSRational, {1, 2}),
                                      Words("D:61", kPropertyTypeRational, {2, 1}),
                                      Words("D:6", kPropertyTypeLong, {static_cast<std::uint32_t>(type)})},
                                     Ravlen)));
        return GetNumbers("0:50730");
    };
    EXPECT_EQ(getExposure(kRawDNGBayer), Numbers{1.5});
    EXPECT_EQ(getExposure(kLinearDNG), Numbers{0.5});
}

TEST_F(DngExifSaver, TellsExifWhatOnlyXmpKnowsAndBack)
{
    VYKExifLocal exif = MakeExif({{"0:274", {1}},
                                  {"0:18246", {0}},
                                  {"0:270", "   "},
                                  {"0:315", "Camera"},
                                  {"0:33432", "Mine"},
                                  {"0:33723", kPropertyTypeUndefined, "\x1C\2\x5A\0\4Oslo"s}});
    ASSERT_TRUE(ParseIPTCNAA(exif));
    const std::string packet =
        R"(<x:xmpmeta xmlns:x="adobe:ns:meta/"><rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
        <rdf:Description rdf:about="" xmlns:dc="http://purl.org/dc/elements/1.1/"
        xmlns:xmp="http://ns.adobe.com/xap/1.0/" xmlns:tiff="http://ns.adobe.com/tiff/1.0/"
        xmp:Rating="4" tiff:Orientation="6">
        <dc:description><rdf:Alt><rdf:li xml:lang="x-default">Dawn</rdf:li></rdf:Alt></dc:description>
        <dc:creator><rdf:Seq><rdf:li>Editor</rdf:li></rdf:Seq></dc:creator>
        </rdf:Description></rdf:RDF></x:xmpmeta>)";
    VykTest::SetTags(exif, {{"0:700", kPropertyTypeByte, packet}});
    ASSERT_TRUE(SetRawFormatType(exif, kRawCanon));
    ASSERT_TRUE(Convert(exif));
    // The packet wins over the Exif orientation, and it fills the blank description, but an author
    // in Exif stays as it is.
    EXPECT_EQ(GetNumbers("0:274"), Numbers{6});
    EXPECT_EQ(GetBytes("0:270"), "Dawn\0"s);
    EXPECT_EQ(GetBytes("0:315"), "Camera\0"s);
    for (const char* text : {"Editor", "Mine", "Oslo"})
        EXPECT_NE(GetBytes("0:700").find(text), std::string::npos) << text;
    EXPECT_EQ(XmpHelpers::GetRating(*XmpMeta::CreateFromExifOrEmpty(file_)), 4);

    ASSERT_TRUE(Convert(exif, ExifSave::No));
    // The orientation stays even without Exif, and still with the value of the packet.
    EXPECT_EQ(GetNumbers("0:274"), Numbers{6});
    EXPECT_EQ(GetBytes("0:270"), "");
}

TEST_F(DngExifSaver, ResetsTheSettingsOfRawConverters)
{
    XmpMeta xmp;
    const auto get = [&](const URI& ns, const char* path) {
        Value value;
        return xmp.GetProperty(ns, path, ValueType::String, value) ? value.AsString() : "none";
    };
    VYKExifLocal exif = MakeExif({{"0:18246", {4}}});
    // SetXMPTags works on the metadata, so xmp is written there first and read again afterwards;
    // otherwise get would see old settings. A failed ASSERT_TRUE leaves just this lambda and not
    // the test.
    const auto save = [&](std::optional<std::int16_t> white) {
        ASSERT_TRUE(xmp.SaveToExif(&exif) && SetXMPTags(exif, -2, white));
        xmp.LoadFromExif(&exif, nullptr);
    };
    xmp.SetProperty(kCrs, "LensProfileEnable", 1);
    xmp.SetProperty(kCrs, "WhiteBalance", "Custom");
    xmp.SetProperty(kCrs, "Tint", 5);
    save(30000);
    EXPECT_EQ(get(kCrs, "LensProfileEnable"), "0");
    EXPECT_EQ(get(kCrs, "AutoLateralCA"), "none");
    // The tint belongs to a custom white balance and survives here; with "As Shot" below it is
    // removed.
    EXPECT_EQ(get(kCrs, "Tint"), "5");
    // XMP counts array items from 1.
    EXPECT_EQ(get(kCrs, "Look/crs:Parameters/crs:ToneCurvePV2012[7]"), "255, 255");
    EXPECT_EQ(get(XmpNamespace::kXmp, "Rating"), "4");
    EXPECT_EQ(get(XmpNamespace::kVyk, "WhiteLevel"), "-2");
    EXPECT_EQ(ReadAdobeWhiteLevel(exif), 30000);

    // The second round starts from what the first one wrote, including its look and white level.
    xmp.SetProperty(kCrs, "WhiteBalance", "As Shot");
    xmp.SetProperty(kCrs, "Look/crs:Name", "Mine");
    save(std::nullopt);
    EXPECT_EQ(get(kCrs, "Tint"), "none");
    // A look with a name of its own is not replaced.
    EXPECT_EQ(get(kCrs, "Look/crs:Name"), "Mine");
    EXPECT_EQ(ReadAdobeWhiteLevel(exif), std::nullopt);
}

}  // namespace
