#include "Metadata/Streams/Archives.h"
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
    const std::string bigEndian = "MM\0\x2A\0\0\0\x08"s;
    const std::string littleEndian = "II\x2A\0\x08\0\0\0"s;
    for (const std::string& bytes : {bigEndian, littleEndian})
    {
        for (const bool machineByteOrder : {true, false})
        {
            VYKStreamBuffer input(bytes.data(), bytes.size());
            TiffHeader header;
            ASSERT_TRUE(DeserializeFromStream(input, header, machineByteOrder));
            EXPECT_EQ(header.magic, 42);
            EXPECT_EQ(header.firstIfdOffset, 8u);
            EXPECT_TRUE(header.IsValid());

            VYKMutableStreamBuffer output;
            ASSERT_TRUE(SerializeToStream(output, header, machineByteOrder));
            EXPECT_EQ(Written(output), bytes);
        }
    }
    TiffHeader other{0x4949, 43, 8};
    EXPECT_FALSE(other.IsValid());
}

TEST(Archives, EntriesKeepWhatWasReadBeforeTheEnd)
{
    const std::string bytes = "\x01\x0F\0\x02\0\0\0\x06\0\0\0\x9E"s;
    VYKStreamBuffer input(bytes.data(), bytes.size());
    TiffField field;
    ASSERT_TRUE(DeserializeFromStream(input, field, false));
    EXPECT_EQ(field.tag, 271);
    EXPECT_EQ(field.type, 2);
    EXPECT_EQ(field.count, 6u);
    EXPECT_EQ(field.valueOrOffset, 158u);

    VYKMutableStreamBuffer output;
    ASSERT_TRUE(SerializeToStream(output, field, false));
    EXPECT_EQ(Written(output), bytes);

    const VykTest::LogCapture log;
    VYKStreamBuffer cut(bytes.data(), 9);
    TiffField partial;
    EXPECT_FALSE(DeserializeFromStream(cut, partial, false));
    EXPECT_EQ(partial.count, 6u);
    EXPECT_EQ(partial.valueOrOffset, 0u);
    EXPECT_EQ(log.Lines().at(0),
              "ERROR Error while serializing: Failed to read value from stream: iostream stream error");
}

TEST(Archives, ArraysOfWordsChangeTheirOrder)
{
    const std::string bytes = "\0\0\0\x01\0\0\0\x02\0\0\0\x03"s;
    struct Case
    {
        std::size_t available;
        bool machineByteOrder;
        bool succeeds;
    };
    for (const Case& c :
         {Case{12, false, true}, Case{9, false, true}, Case{8, false, false}, Case{8, true, true}})
    {
        VYKStreamBuffer input(bytes.data(), c.available);
        std::uint32_t words[3] = {};
        EXPECT_EQ(ReadUInt32ArrayFromStreamWithByteOrder(input, words, 3, c.machineByteOrder), c.succeeds);
        EXPECT_EQ(words[1], c.machineByteOrder ? 0x02000000u : c.succeeds ? 2u : 0x02000000u);
    }
    const std::uint32_t words[] = {1, 2, 3};
    VYKMutableStreamBuffer output;
    EXPECT_TRUE(WriteUInt32ArrayToStreamWithByteOrder(output, words, 3, false));
    EXPECT_EQ(Written(output), bytes);
}
