/*
 * Drives the CR3 codestream decoder through its function table, first with headers that differ
 * from a valid one in a field or two, then by decoding a generated file at four sizes. Decoding
 * follows a fixed order: open a handle with the header, set the codestream, choose a level, decode
 * the planes, fetch the samples and finally release the handle. Calls made too early, too late or
 * with bad arguments must return a status that tells these cases apart.
 */
#include <Vyk/ImageIO/CR3Decoder/CodestreamDecoder.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Support/Cr3File.h"
#include "Support/LogCapture.h"

#include <functional>
#include <memory>

#include <gtest/gtest.h>

namespace
{

// Each test gets a fresh fixture and with it a decoder object of its own, released in the
// destructor.
class CodestreamDecoder : public testing::Test
{
protected:
    CodestreamDecoder()
    {
        // Fills the function table, through which the next line and the destructor make their
        // calls.
        EXPECT_EQ(CreateObject(&functions_), kXlaseSuccess);
        EXPECT_EQ(functions_.CreateXlase(&xlase_), kXlaseSuccess);
    }
    ~CodestreamDecoder() override { EXPECT_EQ(functions_.ReleaseXlase(xlase_), kXlaseSuccess); }

    // The decoder is reached through xlase_ and must not be used after the fixture has released
    // that object.
    IXlaseDecoderInternal& GetDecoder() { return *xlase_->GetDecoder(); }

private:
    XlaseFunctionTable functions_{};
    IXlase* xlase_ = nullptr;
};

// A header the decoder accepts: two tiles of 3000x4000 side by side, four planes and one level.
// Each case changes a fresh copy, so a refusal can come only from that change.
XlaseMainHeader MakeHeader()
{
    XlaseMainHeader header;
    header.version = 0x100;
    header.width = 6000;
    header.height = 4000;
    header.tileWidth = 3000;
    header.tileHeight = 4000;
    header.sampleBits = 14;
    header.planeCount = 4;
    header.levelCount = 1;
    header.codestreamHeaderSize = 100;
    return header;
}

TEST_F(CodestreamDecoder, ChecksTheHeader)
{
    using Header = XlaseMainHeader;
    struct Case
    {
        std::function<void(Header&)> change;
        XlaseStatus expected;
    };
    // The cases sit close to the limits. A tile width of 5960 leaves a last tile of only 6000 -
    // 5960 = 40, and tiles 42 wide are refused where 44 are accepted. With tiles 44 wide, 255 in a
    // row pass and 256 do not. A width of 65534 passes and 65536 does not. Version 0x300 is
    // reported as unsupported and not as a bad argument, and the extension with median bits passes
    // with version 0x100 but not with 0x200.
    const Case cases[] = {
        {[](Header&) {}, kXlaseSuccess},
        {[](Header& header) { header.version = 0x300; }, kXlaseUnsupported},
        {[](Header& header) { header.levelCount = 4; }, kXlaseInvalidArgument},
        {[](Header& header) { header.tileWidth = 2999; }, kXlaseInvalidArgument},
        {[](Header& header) { header.planeCount = 1; }, kXlaseInvalidArgument},
        {[](Header& header) { header.encodingType = 2; }, kXlaseInvalidArgument},
        {[](Header& header) { header.sampleBits = 15; }, kXlaseInvalidArgument},
        {[](Header& header) { header.tileWidth = 7000; }, kXlaseInvalidArgument},
        {[](Header& header) { header.tileWidth = 5960; }, kXlaseInvalidArgument},
        {[](Header& header) { header.width = 65536; }, kXlaseInvalidArgument},
        {[](Header& header) { header.width = 65534, header.tileWidth = 65534; }, kXlaseSuccess},
        {[](Header& header) { header.width = 256 * 44, header.tileWidth = 44; }, kXlaseInvalidArgument},
        {[](Header& header) { header.width = 255 * 44, header.tileWidth = 44; }, kXlaseSuccess},
        {[](Header& header) { header.width = 100 * 42, header.tileWidth = 42; }, kXlaseInvalidArgument},
        {[](Header& header) { header.hasExtension = header.hasMedianBits = 1; }, kXlaseSuccess},
        {[](Header& header) { header.version = 0x200, header.hasExtension = header.hasMedianBits = 1; },
         kXlaseInvalidArgument},
    };
    for (const Case& test : cases)
    {
        Header header = MakeHeader();
        test.change(header);
        std::uint64_t handle = 0;
        // The pointer difference is the index of the case, printed on failure.
        EXPECT_EQ(GetDecoder().OpenHandle(&header, &handle), test.expected) << &test - cases;
    }
}

TEST_F(CodestreamDecoder, DecodesSmallerSizes)
{
    const VykTest::LogCapture log;
    // An even mosaic looks the same at each size, so every level must return 5000 throughout.
    const VykTest::Mosaic mosaic{214, 158, std::vector<std::uint16_t>(std::size_t{214} * 158, 5000)};
    const std::string file = VykTest::MakeCr3(mosaic, {.levels = 3, .tileWidth = 112, .tileHeight = 96});
    VYKStreamBuffer stream(file.data(), file.size());
    XlaseMainHeader header;
    ASSERT_TRUE(LoadXlaseMainHeader(stream, header));
    // The codestream begins right after the four letters of the box type. The pointer below leads
    // into file, which has to stay alive while the decoder reads from it.
    const std::size_t start = file.find("mdat") + 4;
    const auto* const data = reinterpret_cast<const std::uint8_t*>(file.data() + start);

    IXlaseDecoder& decoder = GetDecoder();
    std::uint64_t handle = 0;
    ASSERT_EQ(decoder.OpenHandle(&header, &handle), kXlaseSuccess);
    // The handle is open but has no data yet, which is a wrong order of calls and not a wrong
    // argument.
    EXPECT_EQ(decoder.DecodePlane(handle, 0), kXlaseInvalidCall);
    ASSERT_EQ(decoder.SetCodestream(handle, data, file.size() - start), kXlaseSuccess);
    // Three levels give the sizes 0 to 3, so 4 is the first one out of range.
    EXPECT_EQ(decoder.SetDecodeLevel(handle, 4), kXlaseInvalidArgument);
    // Tiles of 56x48, 51x48, 56x31 and 51x31 samples per plane.
    const std::pair<std::uint32_t, std::uint32_t> sizes[] = {{107, 79}, {54, 40}, {27, 20}, {14, 10}};
    // Each level halves the tiles, rounding up, and a plane is the sum of its tiles. Across, 56 +
    // 51 = 107 becomes 28 + 26 = 54, then 14 + 13 = 27, then 7 + 7 = 14. The codestream is set
    // once and decoded anew for each level.
    for (std::uint32_t level = 0; level < 4; ++level)
    {
        ASSERT_EQ(decoder.SetDecodeLevel(handle, level), kXlaseSuccess);
        std::uint32_t width = 0;
        std::uint32_t height = 0;
        EXPECT_EQ(decoder.GetPlaneSize(handle, level, &width, &height), kXlaseSuccess);
        EXPECT_EQ(std::pair(width, height), sizes[level]);
        for (std::uint32_t plane = 0; plane < 4; ++plane)
            EXPECT_EQ(decoder.DecodePlane(handle, plane), kXlaseSuccess);
        // Room for all four planes at the size of this level.
        std::vector<std::uint16_t> samples(std::size_t{4} * width * height);
        auto* const output = reinterpret_cast<std::uint8_t*>(samples.data());
        const std::size_t size = samples.size() * sizeof(samples[0]);
        // A buffer that is one byte short is refused outright.
        EXPECT_EQ(decoder.GetDecodedData(handle, 0, height, output, size - 1), kXlaseInvalidArgument);
        // Starting at row 1, height rows would run one past the end, so the argument after the
        // first row is a count.
        EXPECT_EQ(decoder.GetDecodedData(handle, 1, height, output, size), kXlaseInvalidArgument);
        EXPECT_EQ(decoder.GetDecodedData(handle, 0, height, output, size), kXlaseSuccess);
        EXPECT_EQ(samples, std::vector<std::uint16_t>(samples.size(), 5000)) << level;
    }
    EXPECT_EQ(decoder.ReleaseHandle(handle), kXlaseSuccess);
    // A released handle is an unknown one, hence a bad argument where the early call above was a
    // bad order.
    EXPECT_EQ(decoder.DecodePlane(handle, 0), kXlaseInvalidArgument);
}

}  // namespace
