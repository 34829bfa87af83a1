/*
 * Checks how a property path is turned into a name, from the built-in tables or from one that a
 * store brings for its maker note. It also covers the reverse step, from a bare tag number to a
 * full path, and the table lookups beneath both.
 */
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Exif/TagNames.h>

#include <sstream>

#include <gtest/gtest.h>

namespace
{

constexpr TagName kMakerNote[] = {{1, "Quality"}, {}};

}  // namespace

TEST(TagNames, NamesPropertiesByTheirPaths)
{
    // A number without a row is named by the last element of its path, so 0:65000:1 gives ID:1. An
    // empty path counts as number 0.
    const struct
    {
        VYKPropertyID path;
        const char* name;
    } cases[] = {
        {{9}, "Vyk Generated Private Tags"},
        {{9, 24}, "Body ID"},
        {{15, 1, 72}, "Exif Filter Used"},
        {{11, 1, 3}, "B Gain"},
        {{12, 1}, "Unit"},
        {{3, 271}, "Maker"},
        {{0, 34665, 33434}, "ExposureTime"},
        {{0, 34665, 40965, 1}, "InteroperabilityIndex"},
        {{0, 34853, 29}, "GPSDateStamp"},
        {{0, 330, 2, 256}, "ImageWidth"},
        {{0, 34377, 1028, 2, 25}, "Keywords"},
        {{0, 33723, 1, 90}, "Coded Character Set"},
        {{0, 65000}, "ID:65000"},
        {{0, 65000, 1}, "ID:1"},
        {{0, 34665, 37500}, "MakerNote"},
        {{0, -3}, "ID:-3"},
        {{}, "ID:0"},
    };
    for (const auto& [path, name] : cases)
        EXPECT_EQ(FindTagName(path, IFDNames), name) << path.ToString();
    // With a null table even a well-known tag falls back to its number.
    EXPECT_EQ(FindTagName({0, 34665, 33434}, nullptr), "ID:33434");

    std::ostringstream stream;
    // A streamed path is shortened first, 0:34665 becoming E, and the name follows after a slash.
    stream << VYKPropertyID{0, 34665, 37386};
    EXPECT_EQ(stream.str(), "E:37386/FocalLength");
}

TEST(TagNames, NamesTheMakerNoteByATableOfItsOwn)
{
    VYKExifLocal exif;
    // The table is set before the tags are stored. The items read back below carry the
    // interpretations that the name lookup starts from.
    exif.SetMakerNoteInterpretations(kMakerNote);
    ASSERT_TRUE(exif.SetRawTagValue({0, 34665, 37500, 1}, 1, {5}));
    ASSERT_TRUE(exif.SetRawTagValue({0, 271}, 2, {'M', 0}));
    for (const auto& [path, name] :
         {std::pair(VYKPropertyID{0, 34665, 37500, 1}, "Quality"), std::pair(VYKPropertyID{0, 271}, "Maker")})
    {
        const VYKPropertyItem* item = nullptr;
        ASSERT_TRUE(VYKExif_GetPropertyItemReference(&exif, path, &item));
        // The same call must still name 0:271 from the built-in tables, so the maker note's table
        // may not replace them.
        EXPECT_EQ(FindTagName(path, item->interpretations), name);
    }
}

TEST(TagNames, FindsTheUsualPlaceOfATagNumber)
{
    const struct
    {
        int tag;
        VYKPropertyID path;
    } cases[] = {
        {33437, {0, 34665, 33437}}, {271, {0, 271}},     {2, {0, 34665, 40965, 2}},
        {0, {0, 34853, 0}},         {65000, {0, 65000}},
    };
    // A bare number converts to the directory where the tag usually lives: 33437 goes below 34665,
    // and 0 goes below 34853. The unknown 65000 lands in the main directory.
    for (const auto& [tag, path] : cases)
        EXPECT_EQ(VYKPropertyID(tag), path);
}

TEST(TagNames, TheFirstOfEqualRowsCounts)
{
    EXPECT_STREQ(FindTag(50831, TiffTagNames)->name, "DNG_AsShotICCProfile");
    EXPECT_STREQ(FindTag(9, nullptr)->name, "Vyk Generated Private Tags");
    const TagInterpretation* compressions = FindTag(259, TiffTagNames)->interpretations;
    EXPECT_STREQ(FindInterpretation(3, compressions)->text, "CCITT-Fax");
    // A value without a row yields null, not a neighbouring row.
    EXPECT_EQ(FindInterpretation(12, compressions), nullptr);
    const TagInterpretation* colorSpaces = FindTag(9, GeneratedPrivateTagNames)->interpretations;
    // Values are looked up as unsigned numbers, so -2 is searched as 4294967294, the bytes FE FF
    // FF FF of a stored signed value.
    EXPECT_STREQ(FindInterpretation(static_cast<unsigned int>(-2), colorSpaces)->text, "Invalid");
    EXPECT_EQ(FindInterpretation(0, nullptr), nullptr);
}
