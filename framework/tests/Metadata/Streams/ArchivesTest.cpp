/*
 * Checks that TIFF headers and directory entries survive reading and writing in both byte orders.
 * The header reader learns the order from the first two bytes, whereas entries need the caller to
 * pass it. Memory buffers serve as streams, so results are compared byte by byte.
 */
#include "Metadata/Streams/Archives.h"
#include "Metadata/Tiff/TiffValues.h"
#include "Support/LogCapture.h"

#include <cstring>
#include <string>

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace
{

std::string Written(const VYKMutableStreamBuffer& stream)
{
    return {static_cast<const char*>(stream.GetBuffer()), stream.GetSize()};
}

}  // namespace

TEST(Archives, HeadersFollowTheirOwnMark)
{
    // The s suffix keeps the zero bytes, at which a plain C string would end.
    const std::string bigEndian = "MM\0\x2A\0\0\0\x08"s;
    const std::string littleEndian = "II\x2A\0\x08\0\0\0"s;
    for (const std::string& bytes : {bigEndian, littleEndian})
    {
        VYKStreamBuffer input(bytes.data(), bytes.size());
        TiffHeader header;
        ASSERT_TRUE(ReadTiffHeader(input, header));
        EXPECT_EQ(header.magic, 42);
        EXPECT_EQ(header.firstIfdOffset, 8u);
        EXPECT_TRUE(header.IsValid());

        VYKMutableStreamBuffer output;
        ASSERT_TRUE(WriteTiffHeader(output, bytes == littleEndian));
        // The writer leaves the offset of the first directory at zero.
        EXPECT_EQ(Written(output), bytes.substr(0, 4) + "\0\0\0\0"s);
    }
    TiffHeader other{0x4949, 43, 8};
    EXPECT_FALSE(other.IsValid());
}

TEST(Archives, EntriesKeepWhatWasReadBeforeTheEnd)
{
    // Big-endian: tag 0x010F is 271, then type 2, count 6 and offset 0x9E, which is 158.
    const std::string bytes = "\x01\x0F\0\x02\0\0\0\x06\0\0\0\x9E"s;
    VYKStreamBuffer input(bytes.data(), bytes.size());
    TiffField field;
    ASSERT_TRUE(ReadNumbers(input, false, field.tag, field.type, field.count, field.valueOrOffset));
    EXPECT_EQ(field.tag, 271);
    EXPECT_EQ(field.type, 2);
    EXPECT_EQ(field.count, 6u);
    EXPECT_EQ(field.valueOrOffset, 158u);

    VYKMutableStreamBuffer output;
    ASSERT_TRUE(WriteTiffEntry(output, field, false));
    EXPECT_EQ(Written(output), bytes);

    const VykTest::LogCapture log;
    // Nine bytes cover tag, type and count, 2 + 2 + 4 = 8, and leave one of the four offset bytes.
    // The count is kept and the offset stays 0.
    VYKStreamBuffer cut(bytes.data(), 9);
    TiffField partial;
    EXPECT_FALSE(ReadNumbers(cut, false, partial.tag, partial.type, partial.count, partial.valueOrOffset));
    EXPECT_EQ(partial.count, 6u);
    EXPECT_EQ(partial.valueOrOffset, 0u);
    EXPECT_EQ(log.Lines().at(0),
              "ERROR Error while serializing: Failed to read value from stream: iostream stream error");
}
