/*
 * Reads the header before private maker data from short handmade streams, and checks its size, its
 * manufacturer and signature, and that incomplete ones are refused.
 */
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Metadata/MakerNotes/PrivateDataHeader.h"
#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

TEST(PrivateDataHeader, EndsWhereTheDataBegins)
{
    struct Case
    {
        std::string data;
        std::uint32_t size;  ///< 0 for a header that is refused
        const char* manufacturer;
        const char* signature;
    };
    // The first header has 6 + 4 + 4 + 2 + 4 = 20 bytes, the last four being the original offset,
    // which the second lacks. A name without an end is cut to 19 characters after 20 bytes, and
    // refused if there are fewer.
    const Case cases[] = {
        {"Adobe\0MakN\0\0\0\x09MM\0\0\0\x01..."s, 20, "Adobe", "MakN"},
        {"Adobe\0Pano\0\0\0\x09II..."s, 16, "Adobe", "Pano"},
        {"Adobe\0MakN\0\0\0\x09XY\0\0\0\x01"s, 0, "", ""},
        {"Adobe\0MakN\0\0\0\x09MM\0"s, 0, "", ""},
        {"Pentax\0data"s, 7, "Pentax", ""},
        {std::string(25, 'x'), 20, "xxxxxxxxxxxxxxxxxxx", ""},
        {"no end", 0, "", ""},
    };
    const VykTest::LogCapture log;
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.data);
        VYKStreamBuffer stream(test.data.data(), test.data.size());
        PrivateDataHeader header;
        ASSERT_EQ(header.Read(stream), test.size > 0);
        if (test.size == 0) continue;
        EXPECT_EQ(header.GetHeaderSize(), test.size);
        EXPECT_TRUE(header.CheckIdentifier(test.manufacturer, test.signature));
    }
}
