/*
 * Runs IPTC values through a store and checks both what is read back and the bytes that end up in
 * its two IPTC blocks, 0:33723 and 0:34377:1028. The tests set, read and remove values by tag, and
 * use GetBytes and SetBytes where the stored form itself matters. Log messages are part of the
 * checks, so a LogCapture is created before the calls that have to report something.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Iptc/IptcRecords.h>
#include <Vyk/Metadata/Iptc/IptcValues.h>

#include "Metadata/Iptc/IptcBytes.h"
#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace VykTest;
using Vyk::Value;

namespace
{

Value Array(std::initializer_list<const char*> texts)
{
    Vyk::ValueArray array;
    for (const char* text : texts)
        array.Append(text);
    return array;
}

/// A store with an empty IPTC block in both places.
VYKExifLocal MakeStore()
{
    VYKExifLocal exif;
    for (const VYKPropertyID& location : IptcLocations)
        CreateBinaryIptcIfMissing(location, exif);
    return exif;
}

}  // namespace

TEST(IptcValues, EachTagHasItsDataset)
{
    // The position is the number of the tag and the entry its dataset in record 2: tag 0 is 2:5,
    // tag 26 is 2:110. A change in the order of IPTCTag therefore breaks this table.
    const std::uint8_t datasets[] = {5,  55, 60,  62, 63, 22, 25, 40,  118, 80,  85,  105, 120, 15,
                                     20, 12, 122, 4,  92, 90, 95, 101, 103, 100, 115, 116, 110};
    for (int i = 0; i < 27; ++i)
        EXPECT_EQ(FindIptcTag(static_cast<IPTCTag>(i)), FindIptcTag(2, datasets[i])) << i;
    // Dataset 90 exists in record 2, so this shows that the record number takes part in the
    // search.
    EXPECT_EQ(FindIptcTag(1, 90), nullptr);

    LogCapture log;
    VYKExifLocal exif;
    // One past the last tag and one before the first, to test both ends of the range.
    for (const int number : {27, -1})
    {
        const auto tag = static_cast<IPTCTag>(number);
        EXPECT_FALSE(GetIptcTagValue(exif, tag).IsValid());
        // Removal runs only because setting has returned false.
        EXPECT_FALSE(SetIptcTagValue(exif, tag, "a") || RemoveIptcTagValue(exif, tag));
        EXPECT_TRUE(log.Contains("SetIptcTagValue: Missing tag id " + std::to_string(number)));
    }
}

TEST(IptcValues, ANewValueReplacesTheOldOneInEveryBlock)
{
    VYKExifLocal exif = MakeStore();
    // Three, one, then two items: a shorter list would show leftovers of the longer one before it.
    for (const Value& keywords : {Array({"a", "b", "c"}), Array({"d"}), Array({"e", "f"})})
    {
        EXPECT_TRUE(SetIptcTagValue(exif, IPTCTag::Keywords, keywords));
        EXPECT_EQ(GetIptcTagValue(exif, IPTCTag::Keywords), keywords);
    }
    // The blocks as a whole are compared after this call, which packs the single datasets into
    // them.
    EXPECT_TRUE(DumpIPTCNAA(exif));
    const std::string block = Dataset(2, 25, "e") + Dataset(2, 25, "f");
    EXPECT_EQ(GetBytes(exif, "0:33723"), block);
    EXPECT_EQ(GetBytes(exif, "0:34377:1028"), block);

    // A single text is read back as a list of one, because keywords can repeat.
    EXPECT_TRUE(SetIptcTagValue(exif, IPTCTag::Keywords, "alone"));
    EXPECT_EQ(GetIptcTagValue(exif, IPTCTag::Keywords), Array({"alone"}));
    // An invalid value leaves the tag readable, while the empty list below removes it.
    EXPECT_TRUE(SetIptcTagValue(exif, IPTCTag::Keywords, Value()));
    EXPECT_TRUE(GetIptcTagValue(exif, IPTCTag::Keywords).IsValid());
    EXPECT_TRUE(SetIptcTagValue(exif, IPTCTag::Keywords, Array({})));
    EXPECT_FALSE(GetIptcTagValue(exif, IPTCTag::Keywords).IsValid());

    // Only the second block gets a city, with its closing zero as fifth byte. Reading has to look
    // beyond the first block and drop the zero.
    SetBytes(exif, "0:34377:1028:2:90", std::string("Rome", 5), kPropertyTypeAscii);
    EXPECT_EQ(GetIptcTagValue(exif, IPTCTag::City), Value("Rome"));
    EXPECT_TRUE(RemoveIptcTagValue(exif, IPTCTag::City));
    EXPECT_FALSE(GetIptcTagValue(exif, IPTCTag::City).IsValid());
}

TEST(IptcValues, LongTextsAreCutBetweenCharacters)
{
    // The limit is 32 bytes, not characters. With 31 letters and a two-byte é the text has 33
    // bytes, and a cut at 32 would split the é, so 31 remain. The last text is not valid UTF-8 and
    // is simply cut at 32.
    const std::pair<std::string, std::string> cases[] = {
        {std::string(32, 'a'), std::string(32, 'a')},
        {std::string(40, 'a'), std::string(32, 'a')},
        {std::string(31, 'a') + "\u00E9", std::string(31, 'a')},
        {std::string(31, 'a') + "\xA9\xA9", std::string(31, 'a') + "\xA9"},  // old encoding
    };
    LogCapture log;
    VYKExifLocal exif = MakeStore();
    for (const auto& [text, stored] : cases)
    {
        EXPECT_TRUE(SetIptcTagValue(exif, IPTCTag::Credit, text));
        EXPECT_EQ(GetIptcTagValue(exif, IPTCTag::Credit), Value(stored));
    }
    EXPECT_TRUE(log.Contains("Binary IPTC tag 0:33723:2:110 was truncated."));

    // Far too long a text is refused instead of cut like the 40 letters above.
    EXPECT_FALSE(SetIptcTagValue(exif, IPTCTag::Credit, std::string(65536, 'a')));
    EXPECT_TRUE(log.Contains("its size is too big."));
    EXPECT_FALSE(SetIptcTagValue(exif, IPTCTag::Credit, 5));
    EXPECT_TRUE(log.Contains("its value cannot be converted to string."));
    EXPECT_TRUE(log.Contains("Failed to set tag item for IPTC tag 0:33723:2:110."));
}

TEST(IptcValues, SubjectCodesAreStoredAsReferences)
{
    LogCapture log;
    VYKExifLocal exif = MakeStore();
    EXPECT_TRUE(SetIptcTagValue(exif, IPTCTag::SubjectCode, Array({"04000000", "15000000"})));
    // Item 1 is the second code. The reference has 16 characters and a closing zero, hence 17.
    EXPECT_EQ(GetBytes(exif, "0:33723:2:12:1"), std::string("IPTC:15000000:::", 17));
    // Seven digits, a colon and a question mark: such codes are skipped, the call still succeeds
    // and the earlier list stays.
    for (const char* code : {"0400000", "04:00000", "0400000?"})
        EXPECT_TRUE(SetIptcTagValue(exif, IPTCTag::SubjectCode, Array({code})));
    EXPECT_EQ(GetIptcTagValue(exif, IPTCTag::SubjectCode), Array({"04000000", "15000000"}));

    // The parts after the code may be filled or missing, but the prefix and eight digits are
    // required. Item 0 stays good throughout, so one bad reference makes the whole value invalid.
    const std::pair<const char*, bool> references[] = {
        {"IPTC:04000000", true}, {"IPTC:04000000:a:b:c", true}, {"04000000", false}, {"IPTC:0400:::", false}};
    for (const auto& [reference, isValid] : references)
    {
        SetBytes(exif, "0:33723:2:12:1", reference + std::string(1, '\0'), kPropertyTypeAscii);
        EXPECT_EQ(GetIptcTagValue(exif, IPTCTag::SubjectCode).IsValid(), isValid) << reference;
    }
}
