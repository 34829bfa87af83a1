/*
 * Checks the functions that write tags into a store and the copying of selected tags between
 * stores. The first tests pin which sizes and types are refused, how a missing type is found from
 * the path, and that a refusal logs a message and leaves the store unchanged. The later ones build
 * a source and a target store, copy, and compare what was overwritten, kept or left out.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/TagSetters.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Metadata/Exif/CalibratedTags.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"

#include <gtest/gtest.h>

namespace
{

const VYKPropertyItem* Find(const VYKExif& exif, const char* path)
{
    const VYKPropertyItem* item = nullptr;
    // The result is ignored on purpose: for a missing tag item stays null, and callers test for
    // that.
    VYKExif_GetPropertyItemReference(&exif, VYKPropertyID(path), &item);
    return item;
}

}  // namespace

TEST(TagSetters, RefuseWhatDoesNotFitTheTag)
{
    struct Case
    {
        const char* path;
        std::uint32_t size;
        std::uint16_t type;
        const char* message;
    };
    // Three bytes cannot hold whole two-byte numbers, and one rational of type 5 needs eight bytes
    // where four are given. For 0:34853 the eight bytes are a valid multiple of four, yet the tag
    // expects another size.
    const Case cases[] = {
        {"0:1", 3, 3, "as the data size (3) is not a multiple of 2 (data type is unsigned short)."},
        {"0:1", 4, 5, "as the data size is too small (4 bytes), at least 8 bytes is expected"},
        {"0:34853", 8, 4, "as the data size differs from the one expected."},
        {"0:1", 4, 0, "as the data type is invalid."},
        {"0:1", 4, 14, "as the data type is invalid."},
    };
    // The buffer is larger than the largest size in the cases, so no setter can read past its end.
    const char data[16] = {};
    for (const Case& c : cases)
    {
        const VykTest::LogCapture log;
        VYKExifLocal exif;
        EXPECT_FALSE(SetExifTag(exif, VYKPropertyID(c.path), c.size, data, c.type, kTiffTag));
        EXPECT_EQ(log.Lines().at(0),
                  std::string("ERROR SetExifTag: failed to set tag ") + c.path + " " + c.message);
        EXPECT_FALSE(exif.HasTag(VYKPropertyID(c.path)));
    }
}

TEST(TagSetters, FindTheTypeOfTheTag)
{
    struct Case
    {
        const char* path;
        std::uint16_t type;  // 0 for a refusal
        bool isPrivate;
    };
    // No type is passed to the setter, so it has to come from the path. The number 256 is known in
    // the main directory and in image directories such as 0:330:0, but not below D or 0:34853,
    // where the tag is refused.
    const Case cases[] = {
        {"0:256", 4, false},       {"0:330:0:256", 4, false},
        {"E:256", 4, false},       {"1:256", 4, false},
        {"D:6", 4, true},          {"P:1:7", 4, true},
        {"D:256", 0, true},        {"0:34853:65000", 0, false},
        {"0:34853:256", 0, false}, {"D:29", 0, true},
    };
    const std::uint32_t number = 7;
    for (const Case& c : cases)
    {
        const VykTest::LogCapture log;
        VYKExifLocal exif;
        EXPECT_EQ(SetExifTag(exif, VYKPropertyID(c.path), sizeof(number), &number), c.type != 0) << c.path;
        const VYKPropertyItem* item = Find(exif, c.path);
        // The assertion ties a missing item to an expected refusal, so the continue below skips
        // just the refused cases.
        ASSERT_EQ(item != nullptr, c.type != 0) << c.path;
        if (!item) continue;
        EXPECT_EQ(item->type, c.type) << c.path;
        EXPECT_EQ(item->isPrivate, c.isPrivate) << c.path;

        // Copying a whole item must carry the private flag along with the value.
        VYKExifLocal copy;
        EXPECT_TRUE(SetExifTag(copy, *item));
        EXPECT_EQ(Find(copy, c.path)->isPrivate, c.isPrivate) << c.path;
    }
}

TEST(TagSetters, StoreTextsNumbersAndNothing)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    EXPECT_TRUE(AddValueToExif(exif, {0, 50936}, "profile", "name"));
    // The seven letters of the text and its closing zero make eight bytes.
    EXPECT_EQ(Find(exif, "0:50936")->size, 8u);
    // Four 16-bit numbers take 8 bytes and are stored as type 8. Three of them are refused below,
    // and the size of 8 checked afterwards shows that the earlier value survived.
    const std::int16_t levels[] = {1, 2, 3, 4};
    EXPECT_TRUE(AddValueToExif(exif, {9, 47}, levels, 4, "levels"));
    EXPECT_EQ(Find(exif, "D:47")->type, 8);
    EXPECT_FALSE(AddValueToExif(exif, {9, 47}, levels, 3, "levels"));
    EXPECT_EQ(log.Lines().back(),
              "ERROR `anonymous-namespace'::AddValueToExif: failed to set tag D:47 (levels).");
    EXPECT_EQ(Find(exif, "D:47")->size, 8u);

    // Null data with a size is accepted: the tag then exists but holds no value.
    EXPECT_TRUE(SetExifTag(exif, {0, 5}, 4, nullptr, 4, kTiffTag));
    EXPECT_FALSE(Find(exif, "0:5")->holdsValue);
    EXPECT_EQ(Find(exif, "0:5")->value, nullptr);
}

TEST(TagSetters, ImportantTagsAreCopied)
{
    VYKExifLocal source;
    source.SetTagValue({0, 274}, 6U);
    source.SetTagValue({0, 271}, "SONY");
    source.SetTagValue({9, 24}, 4065U);
    source.SetTagValue({9, 6}, 64U);
    source.SetTagValue({15, 1, 14}, 0x4949U);
    // Damaged tags, and a calibrated value.
    SetExifTag(source, {15, 1, 100}, "0:33434", kPropertyTypeAscii, kPrivateTag);
    // This value is written under 9:23, but after the copy with private tags it is read at
    // 15:1:101:23, where 9/2 comes back as 4.5.
    Vyk::SetCalibratedTag(source, {9, 23}, Vyk::Rational_T<unsigned int>(9, 2));

    VYKExifLocal target;
    // The target starts with an orientation that the source must overwrite, and with a tag 296
    // that the source lacks and that must therefore survive.
    target.SetTagValue({0, 274}, 1U);
    target.SetTagValue({0, 296}, 2U);
    ASSERT_TRUE(CopyImportantTags(source, CopyPrivateTags::No, target));
    EXPECT_EQ(target.GetTagValue({0, 274}), Vyk::Value(6U));
    EXPECT_EQ(target.GetTagValue({0, 296}), Vyk::Value(2U));
    // Tag 9:24 is copied even without private tags, whereas 9:6 has to wait for the second call.
    EXPECT_EQ(target.GetTagValue({9, 24}), Vyk::Value(4065U));
    EXPECT_FALSE(target.HasTag({9, 6}));

    ASSERT_TRUE(CopyImportantTags(source, CopyPrivateTags::Yes, target));
    EXPECT_EQ(target.GetTagValue({9, 6}), Vyk::Value(64U));
    EXPECT_EQ(target.GetTagValue({15, 1, 14}), Vyk::Value(0x4949U));
    EXPECT_EQ(target.GetTagValue({15, 1, 100}), Vyk::Value("0:33434"));
    EXPECT_EQ(target.GetTagValue({15, 1, 101, 23}).AsDouble(), 4.5);
    // The maker's name is in the source but belongs to neither kind of copy.
    EXPECT_FALSE(target.HasTag({0, 271}));
}

TEST(TagSetters, TheOrientationThatIsShownIsCopied)
{
    Vyk::XmpMeta turned;
    turned.SetProperty(Vyk::XmpNamespace::kTiff, "Orientation", 8);
    const struct
    {
        RawType type;
        std::vector<VykTest::RawTag> tags;
        unsigned int expected;
    } cases[] = {
        {kRawDNGBayer, {{"0:274", {6}}}, 8},
        {kRawDNGBayer, {}, 8},
        {kRGB, {{"0:274", {6}}}, 6},
        {kRGB, {}, 8},
    };
    for (const auto& [type, tags, expected] : cases)
    {
        VYKExifLocal source = VykTest::MakeDng(tags, type);
        ASSERT_TRUE(turned.SaveToExif(&source));
        VYKExifLocal target;
        // The target starts with 3, which no case expects, so a copy that did nothing would be
        // noticed.
        target.SetTagValue({0, 274}, 3U);
        EXPECT_TRUE(CopyImportantTags(source, CopyPrivateTags::No, target));
        EXPECT_EQ(target.GetTagValue({0, 274}), Vyk::Value(expected)) << type << ' ' << tags.size();
    }
}
