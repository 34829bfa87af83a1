/*
 * Pins down the stored bytes of values, framed objects and references to objects, and the error
 * codes for damaged input. Expected bytes are spelled by hand, read through the library and, where
 * it can write them, compared with its output. A number placed behind a frame shows whether
 * reading stopped exactly at the frame's end. Pair serves as the versioned object, and Nest reads
 * frames within frames.
 */
#include <Vyk/Correction/Serialization/ClassRegistry.h>

#include "Correction/Serialization/StoredBytes.h"
#include "Correction/Serialization/StoredLists.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace VykTest::Stored;

namespace
{

// Asks whether the expression compiles, so that the refusals below are checked without breaking
// the build.
template <class T>
concept Writable = requires(OutputStream& out, T value)
{
    out << value;
};
// long and std::size_t differ in width between platforms, and a const char* would convert to bool
// without a warning if nothing stopped it.
static_assert(Writable<int> && !Writable<long> && !Writable<std::size_t> && !Writable<const char*>);

template <class T>
void ExpectStoredAs(const T& value, const std::string& digits)
{
    SCOPED_TRACE(digits);
    OutputMemoryStream out;
    out << value;
    EXPECT_EQ(Contents(out), Hex(digits));

    auto in = Reader(Hex(digits));
    T read{};
    in >> read;
    EXPECT_EQ(read, value);
    EXPECT_TRUE(in.IsUsable());
    // Nothing may be left over: skipping one more byte has to fail with 1, and the failure leaves
    // the stream unusable.
    EXPECT_EQ(ErrorOf([&] { in.Skip(1); }), 1);
    EXPECT_FALSE(in.IsUsable());
}

/// Version 1.1 added the second number.
struct Pair : Serializable, DynObject
{
    unsigned int GetClassId() const override { return 7000; }
    void Write(OutputStream& out) const override { out << first << second; }
    // A body of version 1.0 ends after the first number; second then keeps the value it had.
    void Read(InputStream& in) override { in >> first >> second; }
    unsigned short GetSeVersion() const override { return MakeSeVersion(1, 1); }
    unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 0); }
    using Serializable::GetStreamVersion;

    // -1 shows that a field was not read.
    int first = -1, second = -1;
};

// Reads into itself again for each inner frame, so one object follows a nesting of any depth. A
// body is a flag, followed by another frame if the flag is set.
struct Nest : Pair
{
    void Read(InputStream& in) override
    {
        bool more = false;
        if (in >> more; more) in >> *this;
    }
};

}  // namespace

TEST(CorrectionStreams, ValuesHaveTheirStoredForms)
{
    ExpectStoredAs('a', "61");
    ExpectStoredAs<unsigned char>(200, "c8");
    ExpectStoredAs(true, "01");
    ExpectStoredAs<short>(-2, "feff");
    ExpectStoredAs<unsigned short>(0x1234, "3412");
    ExpectStoredAs(-1003, "15fcffff");
    ExpectStoredAs(0x80000001u, "01000080");
    ExpectStoredAs(1.0f, "0000803f");
    ExpectStoredAs(-2.5, "00000000000004c0");
    ExpectStoredAs(std::string(), "00000000");
    ExpectStoredAs(std::string("abc"), "04000000 00 9e9d9c");
    // The length is given because the text holds a zero byte. 255 - 0 is ff and 255 - 255 is 00,
    // and with the leading zero the size is 3.
    ExpectStoredAs(std::string("\0\xff", 2), "03000000 00 ff00");
}

TEST(CorrectionStreams, FormsThatAreNeverWrittenAreRead)
{
    std::string plain, marked = "old", empty = "old";
    bool flag = false;
    // Without the leading zero byte a text is taken as it stands. A zero byte alone and a size of
    // 0 both give an empty text, and a bool of 2 counts as true.
    Reader(Hex("03000000 616263  01000000 00  00000000  02")) >> plain >> marked >> empty >> flag;
    EXPECT_EQ(plain, "abc");
    EXPECT_EQ(marked, "");
    EXPECT_EQ(empty, "");
    EXPECT_TRUE(flag);
}

TEST(CorrectionStreams, LongBlobsAndSkipsCrossTheirChunks)
{
    // 120000 bytes in which each number differs, so a chunk lost or read twice would show.
    Bytes bytes;
    for (int i = 0; i < 30000; ++i)
        bytes += U32(i);
    auto in = Reader(bytes + Blob(bytes));
    in.Skip(0);
    in.Skip(bytes.size());
    MemoryDataObject blob;
    in >> blob;
    // Growing a blob keeps its content and fills the new bytes with zeros.
    blob.SetSize(bytes.size() + 2);
    EXPECT_TRUE(Bytes(blob.GetData(), blob.GetSize()) == bytes + U16(0));
}

TEST(CorrectionStreams, LyingSizesEndTheInputAndChangeNothing)
{
    // Claims 0xffffffff bytes or elements where five bytes follow. As a list that is one whole
    // element, 5, and a single byte too few for the next.
    const Bytes lie = U32(0xffffffff) + U32(5) + "x";
    std::string text = "old";
    MemoryDataObject blob("old");
    std::vector<int> list;
    EXPECT_EQ(ErrorOf([&] { Reader(lie) >> text; }), 1);
    EXPECT_EQ(ErrorOf([&] { Reader(lie) >> blob; }), 1);
    auto in = Reader(lie);
    EXPECT_EQ(ErrorOf([&] { ReadList(in, list); }), 1);
    EXPECT_EQ(text, "old");
    EXPECT_EQ(blob.GetSize(), 3u);
    // Unlike the text and the blob, a list keeps the elements read before the input ended.
    EXPECT_EQ(list, std::vector{5});
}

TEST(CorrectionStreams, FilesReportTheirFailures)
{
    const VykTest::TemporaryFolder folder;
    int number = 0;
    // Opening does not throw; the failure shows in IsUsable and raises its error at the first
    // read.
    InputFileStream missing(folder.File("none"));
    EXPECT_FALSE(missing.IsUsable());
    EXPECT_EQ(ErrorOf([&] { missing >> number; }), 2);
    EXPECT_EQ(ErrorOf([&] { InputFileStream(folder.Path().string()) >> number; }), 2);
    OutputFileStream nowhere(folder.File("none/file"));
    EXPECT_FALSE(nowhere.IsUsable());
    EXPECT_EQ(ErrorOf([&] { nowhere << 1; }), 4);
}

TEST(CorrectionStreams, MovedStreamsGoOnWithoutTheirSource)
{
    const VykTest::TemporaryFolder folder;
    // The source is destroyed when this returns, so the new stream may not lean on it.
    const auto moved = []<class Stream>(std::unique_ptr<Stream> source) {
        return Stream(std::move(*source));
    };
    Pair pair;
    pair.second = 9;

    auto first = std::make_unique<OutputFileStream>(folder.File("\xc3\xa9"));
    *first << 1;
    OutputFileStream out = moved(std::move(first));
    out << pair;
    // The file has to be closed before it is read back.
    out.CloseFile();
    auto memory = moved(std::make_unique<OutputMemoryStream>());
    memory << 1 << pair;
    EXPECT_EQ(VykTest::ReadFile(folder.File("\xc3\xa9")), Contents(memory));

    // Skips the leading int before the move, so the read succeeds only if the position moves
    // along.
    const auto secondOf = [&](auto source) {
        source->Skip(4);
        Pair read;
        moved(std::move(source)) >> read;
        return read.second;
    };
    // The same file under its wide name: c3 a9 is the UTF-8 form of U+00E9.
    EXPECT_EQ(secondOf(std::make_unique<InputFileStream>(folder.Path().wstring() + L"/\u00e9")), 9);
    EXPECT_EQ(secondOf(std::make_unique<InputMemoryStream>(memory.GetMemoryDataObject())), 9);
}

TEST(ObjectFrames, VersionsDecideHowMuchIsRead)
{
    const Bytes body = U32(5) + U32(6);
    // Pair reads as version 1.1. At the same version a false size does no harm, in an older frame
    // missing fields keep their values, and in a newer one the surplus is skipped. The last
    // version field decides refusal: a frame that demands 1.2 ends in 7. An older frame whose file
    // stops before its 64 bytes is an error, whereas a short body alone is not.
    const struct
    {
        const char* what;
        Bytes frame;
        int error, second;
    } cases[] = {
        {"same", Frame(body, 0x0101), kNoError, 6},
        {"same, the size lies", Hex("0200 0101 0001 01000000") + body, kNoError, 6},
        {"older", Frame(U32(5)), kNoError, -1},
        {"older, half a field", Frame(U32(5) + U16(6)), kNoError, -1},
        {"older, the file ends", Hex("0200 0001 0001 40000000") + U16(5), 1, -1},
        {"newer", Frame(body + "more", 0x0102, 0x0101), kNoError, 6},
        {"newer, but short", Frame(U32(5), 0x0102, 0x0101), 1, -1},
        {"too new", Frame(body, 0x0102, 0x0102), 7, -1},
        {"another model", Hex("0300 0101 0001 08000000") + body, 6, -1},
    };
    for (const auto& [what, frame, error, second] : cases)
    {
        SCOPED_TRACE(what);
        auto in = Reader(frame + U32(77));
        Pair pair;
        int next = 0;
        EXPECT_EQ(ErrorOf([&] { in >> pair; }), error);
        EXPECT_EQ(pair.second, second);
        if (error != kNoError) continue;
        in >> next;
        EXPECT_EQ(pair.first, 5);
        EXPECT_EQ(next, 77);
        // Bytes 2 and 3 of the frame hold its version, and the object reports that one, not its
        // own.
        EXPECT_EQ(U16(pair.GetStreamVersion()), frame.substr(2, 2));
    }
}

TEST(ObjectFrames, AnInnerFrameCannotLeaveAnOlderBody)
{
    // The inner frame is of version 1.2 and claims 255 bytes where one is left. Skipping its
    // surplus must stop at the end of the outer body, or the 77 would be swallowed.
    auto in = Reader(Frame("\1" + Hex("0200 0201 0001 ff000000 00")) + U32(77));
    Nest nest;
    int next = 0;
    in >> nest >> next;
    EXPECT_EQ(next, 77);
}

TEST(ObjectFrames, NestingIsBoundedInEveryVersion)
{
    for (const int version : {0x0100, 0x0101, 0x0102})
    {
        Bytes frames = Frame(Hex("00"), version);
        // One innermost frame and 199 around it make 200.
        for (int depth = 1; depth < 200; ++depth)
            frames = Frame("\1" + frames, version);
        Nest nest;
        // Two nests in a row show that the depth falls back after the first; one level more is
        // refused below.
        EXPECT_EQ(ErrorOf([&] { Reader(frames + frames) >> nest >> nest; }), kNoError);
        EXPECT_EQ(ErrorOf([&] { Reader(Frame("\1" + frames, version)) >> nest; }), 2);
    }
}

TEST(ClassRegistry, KnowsTheEngineUntilItIsUninitialized)
{
    const auto classOf = [](unsigned int id) {
        const std::unique_ptr<Serializable> object(CFRegistry::CreateObject(id));
        return object ? dynamic_cast<DynObject&>(*object).GetClassId() : 0;
    };
    const auto expectAll = [&] {
        for (const unsigned int id : {10, 200, 300, 301, 302, 303, 304, 305, 306, 307, 308, 309, 400})
            EXPECT_EQ(classOf(id), id);
    };
    // Pair would report 7000, so expecting 301 afterwards shows that this registration does not
    // displace the engine's class.
    CFRegistry::Register(new DynObjectCFImpl<Pair, 301>);
    expectAll();
    EXPECT_TRUE(UninitializeAPI());
    EXPECT_EQ(classOf(301), 0u);
    EXPECT_TRUE(InitializeAPI());
    // A second initialization is allowed, and the test leaves the engine initialized as it found
    // it.
    EXPECT_TRUE(InitializeAPI());
    expectAll();
}

TEST(ClassRegistry, ReferencesNameTheirClass)
{
    const DynObjectCFRegisterer<Pair, 7000> registerer;
    // A reference is the class id followed by the object's frame; a null pointer is the id 0
    // alone.
    const Bytes stored = U32(7000) + Frame(U32(5) + U32(6), 0x0101) + U32(0);
    auto in = Reader(stored);
    // One pointer starts empty and the other filled, so both have to change.
    std::unique_ptr<Pair> present, absent = std::make_unique<Pair>();
    ReadDynObject(in, present);
    ReadDynObject(in, absent);
    OutputMemoryStream out;
    WriteDynObject(out, present.get());
    WriteDynObject(out, absent.get());
    EXPECT_EQ(Contents(out), stored);

    // An unknown class gives 9, and a known class that is not a Pair gives 8. The cut at 20 bytes
    // falls in the middle of the second number: 4 for the id, 10 for the header, 4 for the first
    // number and 2 more.
    for (const auto& [bytes, error] :
         {std::pair(U32(999), 9), {U32(200) + Frame(""), 8}, {stored.substr(0, 20), 1}})
    {
        auto damaged = Reader(bytes);
        EXPECT_EQ(ErrorOf([&] { ReadDynObject(damaged, absent); }), error);
        EXPECT_EQ(absent, nullptr);
    }
}
