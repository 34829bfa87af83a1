/*
 * Checks the byte layout of extended XMP segments by writing a segment, parsing the bytes and
 * comparing, and by trying sizes around that of the bare header.
 */
#include <Vyk/Metadata/Xmp/XmpExtension.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using Vyk::XmpHelpers::XmpExtensionSegment;

TEST(XmpExtensionTest, SegmentsComeBack)
{
    const XmpExtensionSegment segment{"0123456789ABCDEF0123456789ABCDEF", 0x1234, 0x89ABCDEF, {'a', -1}};
    const std::vector<std::int8_t> payload = segment.Serialize();
    // After the 32 characters of the digest come two big-endian numbers and then the data. The
    // bytes are signed, so 0x89 appears as 137 - 256 = -119.
    EXPECT_EQ(std::vector<std::int8_t>(payload.begin() + 32, payload.end()),
              (std::vector<std::int8_t>{0, 0, 0x12, 0x34, -119, -85, -51, -17, 'a', -1}));
    const auto parsed = XmpExtensionSegment::CreateByParsingData(payload);
    ASSERT_TRUE(parsed);
    EXPECT_EQ(parsed->Serialize(), payload);
    EXPECT_EQ(parsed->digest, segment.digest);
    EXPECT_EQ(parsed->offset, segment.offset);
}

TEST(XmpExtensionTest, HeadersHaveTheirSize)
{
    VykTest::LogCapture log;
    // The header takes 32 + 4 + 4 = 40 bytes, so 40 bytes make a valid segment without data and 39
    // are refused.
    EXPECT_TRUE(XmpExtensionSegment::CreateByParsingData(std::vector<std::int8_t>(40))->data.empty());
    EXPECT_FALSE(XmpExtensionSegment::CreateByParsingData(std::vector<std::int8_t>(39)));
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{"ERROR Vyk::XmpHelpers::XmpExtensionSegment::CreateByParsingData: "
                                        "Data segment is too small."}));
    XmpExtensionSegment segment;
    // A digest that is too long is cut to 32 characters; otherwise it would push the numbers
    // behind it out of place.
    segment.digest = std::string(50, 'd');
    EXPECT_EQ(segment.Serialize().size(), 40u);
    EXPECT_EQ(segment.Serialize()[32], 0);
}
