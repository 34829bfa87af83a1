/*
 * Checks the byte streams over fixed memory, growing memory and files, and the bit reader on top
 * of them. The streams share one contract: a refused seek leaves the position alone, and a plain
 * read near the end succeeds with fewer bytes. The file test repeats this contract with random
 * blocks and compares against a string in memory. Write errors on a file may surface only when it
 * is closed, so the result of Close matters.
 */
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <cstring>
#include <numeric>
#include <random>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <tl/expected.hpp>

using testing::HasSubstr;
using VykTest::ReadFile;
using VykTest::WriteFile;

namespace
{

std::uint64_t PositionOf(const VYKStream& stream)
{
    std::uint64_t position = 0;
    EXPECT_TRUE(stream.Tell(position));
    return position;
}

// Reading fewer bytes than asked still counts as success, so the text is cut to the reported
// count. An empty result therefore means the end of the data.
std::string ReadUpTo(VYKStream& stream, std::uint64_t size)
{
    std::string text(size, '?');
    std::uint64_t count = 0;
    EXPECT_TRUE(stream.Read(text.data(), size, count));
    text.resize(count);
    return text;
}

}  // namespace

TEST(StreamBuffer, StaysInsideItsData)
{
    struct Case
    {
        std::int64_t offset;
        VYKStream::Whence origin;
        int position;  // -1 for a refusal
        const char* message;
    };
    // All rows start from position 5. Offset 10, just behind the last byte, is allowed, but 11 is
    // not. From the current position, -6 would give -1, and INT64_MAX would overflow when 5 is
    // added, so both must be caught before the position changes.
    const Case cases[] = {
        {10, VYKStream::kFromStart, 10, ""},
        {11, VYKStream::kFromStart, -1, "Cannot seek outside non-mutable stream buffer"},
        {-3, VYKStream::kFromEnd, 7, ""},
        {1, VYKStream::kFromEnd, -1, "Stream buffer offset is out of data"},
        {-11, VYKStream::kFromEnd, -1, "Stream buffer offset is out of data"},
        {INT64_MIN, VYKStream::kFromEnd, -1, "Stream buffer offset is out of data"},
        {-6, VYKStream::kFromCurrent, -1, "Stream buffer offset cannot be negative"},
        {INT64_MAX, VYKStream::kFromCurrent, -1, "Cannot seek outside non-mutable stream buffer"},
    };
    for (const Case& c : cases)
    {
        const VykTest::LogCapture log;
        VYKStreamBuffer stream("0123456789", 10);
        ASSERT_TRUE(stream.Seek(5, VYKStream::kFromStart));
        EXPECT_EQ(stream.Seek(c.offset, c.origin), c.position >= 0) << c.offset;
        EXPECT_EQ(PositionOf(stream), c.position >= 0 ? c.position : 5) << c.offset;
        EXPECT_EQ(log.Contains(c.message), c.position < 0) << c.offset;
    }
    VYKStreamBuffer stream("0123456789", 10);
    stream.Seek(7, VYKStream::kFromStart);
    EXPECT_EQ(ReadUpTo(stream, 20), "789");
    EXPECT_EQ(ReadUpTo(stream, 20), "");
}

TEST(StreamBuffer, RestoresSavedPositions)
{
    const VykTest::LogCapture log;
    VYKStreamBuffer stream("0123456789", 10);
    // Popping with nothing saved is refused without a log line, as the check for an empty log
    // below confirms.
    EXPECT_FALSE(stream.PopOffset());
    {
        // The poppers are destroyed in reverse order: inner goes back from 8 to 4, then outer from
        // 4 to 0. Each one saves the position it finds, so they must be nested like this.
        const StreamOffsetAutoPopper outer(stream, 4, VYKStream::kFromStart);
        const StreamOffsetAutoPopper inner(stream, 8, VYKStream::kFromStart);
        EXPECT_FALSE(!inner);
        EXPECT_EQ(PositionOf(stream), 8u);
    }
    EXPECT_EQ(PositionOf(stream), 0u);
    EXPECT_TRUE(log.Lines().empty());
    // A popper whose seek fails reports it through operator!, so callers have to test it before
    // relying on the position.
    EXPECT_TRUE(!StreamOffsetAutoPopper(stream, 11, VYKStream::kFromStart));
    EXPECT_TRUE(log.Contains(
        "ERROR StreamOffsetAutoPopper::StreamOffsetAutoPopper: failed to push offset to stream."));
}

TEST(StreamBuffer, GivesItsWholeTextOnlyFromTheStart)
{
    const VykTest::LogCapture log;
    VYKStreamBuffer stream("hello", 5);
    EXPECT_EQ(VYKStream::ReadString(stream), "hello");
    // ReadString asks for the full size of 5 from wherever the stream stands. From position 2 only
    // three bytes are left, and the partial text is dropped in favour of an empty string.
    stream.Seek(2, VYKStream::kFromStart);
    EXPECT_EQ(VYKStream::ReadString(stream), "");
    EXPECT_THAT(log.Lines().at(0), "ERROR Read 3 bytes while asked for 5");
    EXPECT_THAT(log.Lines().at(1), HasSubstr("Failed to read input stream"));
}

TEST(MutableStreamBuffer, GrowsAndFillsGapsWithZeros)
{
    VYKMutableStreamBuffer stream;
    EXPECT_TRUE(stream.WriteExactly("0123456789", 10));
    // A growing buffer may be positioned past its end. The later write fills the 9000 - 10 = 8990
    // bytes between with zeros.
    EXPECT_TRUE(stream.Seek(9000, VYKStream::kFromStart));
    EXPECT_TRUE(stream.WriteExactly("end", 3));
    const std::string expected = "0123456789" + std::string(8990, '\0') + "end";
    ASSERT_EQ(stream.GetSize(), expected.size());
    EXPECT_EQ(std::memcmp(stream.GetBuffer(), expected.data(), expected.size()), 0);

    VYKMutableStreamBuffer moved(std::move(stream));
    EXPECT_EQ(moved.GetSize(), expected.size());
    // The source of the move is left empty and not ready, but a write gives it a new buffer that
    // starts at 0.
    EXPECT_FALSE(stream.IsReady());
    EXPECT_TRUE(stream.WriteExactly("again", 5));
    EXPECT_EQ(stream.GetSize(), 5u);
}

TEST(MutableStreamBuffer, NeverLeavesTheCallersBlock)
{
    const VykTest::LogCapture log;
    // The ninth byte is the terminator. The stream is told of eight bytes only, so EXPECT_STREQ
    // would also notice a write past the block.
    char block[9] = "........";
    VYKMutableStreamBuffer stream(block, 8);
    stream.Seek(6, VYKStream::kFromStart);
    // Four bytes at position 6 would end at 10, beyond the 8 available, and none of them is
    // written. The position stays at 6 through this and the refused seek, which is why "ab" lands
    // in the last two places.
    EXPECT_FALSE(stream.WriteExactly("abcd", 4));
    EXPECT_TRUE(log.Contains("Cannot reallocate non-reallocable stream buffer"));
    EXPECT_TRUE(log.Contains("Cannot write data outside of non-reallocable stream buffer"));
    EXPECT_FALSE(stream.Seek(9, VYKStream::kFromStart));
    EXPECT_TRUE(stream.WriteExactly("ab", 2));
    EXPECT_STREQ(block, "......ab");
}

TEST(StreamFile, ReadsAndWritesLikeMemory)
{
    const VykTest::TemporaryFolder folder;
    // The name has a letter outside ASCII, so the conversion between the file system's text and
    // wide strings is tested as well.
    const std::string name = folder.File("ä.bin");
    const std::wstring path = Vyk::FromFileSystem(name);
    std::string content(200'000, '\0');
    // A fixed seed makes each run use the same content, offsets and sizes.
    std::mt19937 random(1);
    for (char& c : content)
        c = static_cast<char>(random());

    // Blocks of all sizes, written in disorder and with overlaps.
    {
        VYKStreamFile file(path, VYKStreamFile::kWrite);
        // Every tenth block may be nearly 80,000 bytes long, the others stay below 100, so large
        // and small writes alternate. The size is cut at the end of the content to keep the source
        // pointer in range.
        for (std::size_t i = 0; i < 300; ++i)
        {
            const std::size_t start = random() % content.size();
            const std::size_t size =
                std::min<std::size_t>(random() % (i % 10 == 0 ? 80'000 : 100), content.size() - start);
            ASSERT_TRUE(file.Seek(static_cast<std::int64_t>(start), VYKStream::kFromStart));
            ASSERT_TRUE(file.WriteExactly(content.data() + start, size));
        }
        // A file opened for writing refuses to read.
        std::uint64_t ignored = 0;
        EXPECT_FALSE(file.Read(content.data(), 1, ignored));
        ASSERT_TRUE(file.Seek(0, VYKStream::kFromStart));
        // Random blocks may leave parts of the file unwritten, so the whole content is written
        // once more before the comparison.
        ASSERT_TRUE(file.WriteExactly(content.data(), content.size()));
        ASSERT_TRUE(file.Seek(-5, VYKStream::kFromEnd));
        ASSERT_TRUE(file.WriteExactly("12345", 5));
        EXPECT_TRUE(file.Close());
    }
    content.replace(content.size() - 5, 5, "12345");
    ASSERT_EQ(ReadFile(name), content);

    VYKStreamFile file(path, VYKStreamFile::kRead);
    // Opening an open stream again is refused, and the reads below show that the first file
    // remains usable.
    EXPECT_FALSE(file.Open(path, VYKStreamFile::kRead));
    for (std::size_t i = 0; i < 1000; ++i)
    {
        // The start may lie up to nine bytes past the end, where a seek is allowed and a read
        // gives nothing. Beyond the end substr would throw, hence the condition in the comparison.
        const std::size_t start = random() % (content.size() + 10);
        const std::size_t size = random() % (i % 10 == 0 ? 80'000 : 100);
        ASSERT_TRUE(file.Seek(static_cast<std::int64_t>(start), VYKStream::kFromStart));
        ASSERT_EQ(ReadUpTo(file, size), start > content.size() ? "" : content.substr(start, size)) << start;
    }
    EXPECT_FALSE(file.Seek(-1, VYKStream::kFromStart));
    std::uint64_t size = 0;
    EXPECT_TRUE(file.Size(size));
    EXPECT_EQ(size, content.size());
    EXPECT_EQ(VYKStreamFile::GetFolderPath(file), folder.Path().string() + "/");
}

TEST(StreamFile, ReportsWhatCannotBeOpenedReadOrWritten)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::wstring missing = Vyk::FromFileSystem(folder.File("missing"));
    EXPECT_FALSE(VYKStreamFile::OpenFileStream(missing, VYKStreamFile::kRead).has_value());
    // Error 2 is ENOENT. The debug line from Open comes first, followed by the error from
    // OpenFileStream, which names the path.
    EXPECT_THAT(log.Lines().at(0), HasSubstr("DEBUG VYKStreamFile::Open() failed with error: 2 ("));
    EXPECT_EQ(log.Lines().at(1), "ERROR VYKStreamFile::OpenFileStream: Failed to open file " +
                                     folder.File("missing") + " for reading.");

    VYKStreamFile file;
    EXPECT_FALSE(file.Open(missing, static_cast<VYKStreamFile::OpenMode>(0)));
    EXPECT_TRUE(log.Contains("VYKStreamFile::Open - unsupported mode for opening: 0"));

    // A directory has no bytes to read, so the failure must show at the latest in ReadExactly.
    VYKStreamFile directory(Vyk::FromFileSystem(folder.Path().string()), VYKStreamFile::kRead);
    char byte = 0;
    EXPECT_FALSE(directory.ReadExactly(&byte, 1));

    // On Linux, /dev/full fails each write with "no space left". The single byte is accepted at
    // first because it is held back, and the error appears when Close passes it on.
    VYKStreamFile full(L"/dev/full", VYKStreamFile::kWrite);
    EXPECT_TRUE(full.WriteExactly("x", 1));
    EXPECT_FALSE(full.Close());
}

TEST(BitStream, TakesEachByteFromItsLowestBit)
{
    const std::string bytes = "\x06\xF0\x12\x9A\x55\xC3\x7E\x81\x0F\xFF";
    VYKStreamBuffer stream(bytes.data(), bytes.size());
    VYKBitStream bits(stream);
    std::size_t next = 0;
    // The counts add up to 80 bits, exactly the ten bytes, and several reads cross byte borders.
    // Bits leave a byte from the lowest up, but the first one read becomes the highest of the
    // result: 0x06 yields 0, 1, 1 for the first three bits, which is 3.
    for (const unsigned int count : {3u, 1u, 4u, 32u, 31u, 9u})
    {
        std::uint32_t expected = 0;
        for (unsigned int i = 0; i < count; ++i, ++next)
            expected = expected << 1 | (static_cast<unsigned char>(bytes[next / 8]) >> next % 8 & 1);
        EXPECT_EQ(bits.ReadBits(count), static_cast<int>(expected)) << count;
    }

    const VykTest::LogCapture log;
    VYKStreamBuffer shortStream("x", 1);
    VYKBitStream few(shortStream);
    // Zero and 33 lie outside the range, and 16 is more than the 8 bits available. None of these
    // refusals uses up data, so the full byte can still be read afterwards.
    for (const unsigned int count : {0u, 33u, 16u})
        EXPECT_FALSE(few.ReadBits(count).has_value());
    EXPECT_TRUE(log.Contains("The amount of bits read (33) is out of range[1;32]."));
    EXPECT_TRUE(log.Contains("VYKBitStream::ReadBits: Failed to read 16 bits as only 8 ones left."));
    EXPECT_TRUE(few.ReadBits(8).has_value());
}
