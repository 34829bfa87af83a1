/*
 * Builds small CR2 files in memory from generated mosaics and checks that the loader returns the
 * same samples, or refuses with the expected message in the log. MakeFile encodes a mosaic and
 * wraps it with the same Cr2 settings, so a test can vary slices, components, precision or tags
 * and still compare sample by sample. Where a tag has to hold a position inside the file, the file
 * is built twice: once to measure it, and again with the real value.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/RawFormats.h"

#include <gtest/gtest.h>

using namespace std::string_literals;
using VykTest::Cr2;
using VykTest::EncodeCr2;
using VykTest::LoadMosaic;
using VykTest::Mosaic;

namespace
{

// Gives the number as the four bytes of a long tag, in the byte order of the machine; higher bits
// are dropped. The length does not depend on the value, so a file can be measured with a 0 in the
// tag and built again with the real offset without moving anything.
std::string Bytes(std::size_t number)
{
    const auto value = static_cast<std::uint32_t>(number);
    return {reinterpret_cast<const char*>(&value), sizeof(value)};
}

std::string MakeFile(const Mosaic& mosaic, const Cr2& cr2 = {})
{
    return VykTest::MakeCr2(mosaic, cr2, EncodeCr2(mosaic, cr2));
}

TEST(Cr2Loader, PutsTheSlicesTogether)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(240, 90, 14);
    // Slice widths, where given, add up to the mosaic width of 240, as in 64 + 64 + 64 + 48.
    for (const Cr2& cr2 : {Cr2{}, Cr2{.slices = {120, 120}}, Cr2{.slices = {64, 64, 64, 48}, .components = 4},
                           Cr2{.components = 4, .rowsInRow = 2}})
    {
        const std::string file = MakeFile(mosaic, cr2);
        // LibRaw has to agree first. If this fails, the test file is wrong rather than the loader.
        EXPECT_EQ(VykTest::DecodeWithLibRaw(file), mosaic);
        EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_CR2), mosaic);
    }
}

TEST(Cr2Loader, FindsThePrecisionOfDataInSeveralStrips)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(240, 90, 12);
    VYKImageLocal image;
    ASSERT_TRUE(VykTest::LoadRaw(MakeFile(mosaic, {.precision = 12, .strips = 3}), VYK_FORMAT_CR2, image,
                                 ConvertTo16s::Yes));
    // The conversion to 16 bits depends on the precision, so a precision wrongly found would show
    // up as another scale.
    EXPECT_EQ(VykTest::GetMosaic(image), VykTest::ScaleMosaic(mosaic, 12));
}

TEST(Cr2Loader, LeavesOutTheEdgesOfSomeSensors)
{
    const VykTest::LogCapture log;
    const Mosaic sensor = VykTest::MakeMosaic(240, 90, 14);
    const Mosaic mosaic =
        LoadMosaic(MakeFile(sensor, {.model = "Canon EOS 7D", .slices = {120, 120}}), VYK_FORMAT_CR2);
    // This model loses 158 columns on the left and 51 rows at the top, which leaves 82 x 39. The
    // first sample of the result is thus number 51 * 240 + 158 = 12398 of the sensor.
    ASSERT_EQ(mosaic.width, 240 - 158);
    ASSERT_EQ(mosaic.height, 90 - 51);
    for (int y = 0; y < mosaic.height; ++y)
        for (int x = 0; x < mosaic.width; ++x)
            ASSERT_EQ(mosaic.samples[y * mosaic.width + x], sensor.samples[(y + 51) * 240 + x + 158]);
}

TEST(Cr2Loader, LoadsTheSecondMosaicOfAFile)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(60, 40, 12);
    const std::string data = EncodeCr2(mosaic, {.precision = 12});
    std::size_t offset = 0;
    std::size_t size = data.size();
    // Reads offset and size through references at the time of the call, so changing either
    // variable changes the next file.
    const auto make = [&] {
        return VykTest::MakeCr2(mosaic,
                                {.tags = {{"4:273", kPropertyTypeLong, Bytes(offset)},
                                          {"4:279", kPropertyTypeLong, Bytes(size)}}},
                                data);
    };
    // The encoded data ends the file, so its start is the whole length less its own. The offset is
    // still 0 in this first build.
    offset = make().size() - data.size();
    const auto load = [&](VYKAdditionalImages* images) {
        const std::string file = make();
        VYKStreamBuffer stream(file.data(), file.size());
        VYKImageLocal image;
        return VYKImage_Load_FullOptions(&image, &stream, VYK_FORMAT_CR2, ConvertYToRGB::No,
                                         SeparateChannels::No, ConvertTo16s::Yes, nullptr, images);
    };
    VYKAdditionalImages images(2);
    ASSERT_TRUE(load(&images));
    ASSERT_EQ(images.size(), 1u);
    EXPECT_EQ(VykTest::GetMosaic(*images[0]), VykTest::ScaleMosaic(mosaic, 12));

    // Halves only the size in the tag; the main mosaic stays whole. A load without a list of
    // additional images therefore still succeeds, while one with a list fails as a whole and
    // leaves the list empty.
    size /= 2;
    EXPECT_TRUE(load(nullptr));
    EXPECT_FALSE(load(&images));
    EXPECT_TRUE(images.empty());
    EXPECT_TRUE(log.Contains("Failed to load additional image."));
}

TEST(Cr2Loader, TellsWhatItCannotDecode)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(60, 40, 14);
    // The log gathers the messages of the earlier cases too, so each case needs a text of its own.
    // The message is looked up only if the load gave no mosaic.
    const auto fails = [&](const Cr2& cr2, const std::string& data, const char* message) {
        return LoadMosaic(MakeCr2(mosaic, cr2, data), VYK_FORMAT_CR2) == Mosaic() && log.Contains(message);
    };
    const std::string data = EncodeCr2(mosaic, {});
    EXPECT_TRUE(fails({.tags = {{"3:50885", {4}}}}, data, "sRaw/mRaw format is not supported."));
    EXPECT_TRUE(fails({.tags = {{"3:50885", {9}}}}, data, "Unexpected CR2 type: 9"));
    EXPECT_TRUE(fails({}, data.substr(0, data.size() / 2), "The JPEG data is cut short."));
    // 16383 is the highest value of 14 bits, while 13 bits end at 8191.
    EXPECT_TRUE(fails({}, EncodeCr2(mosaic, {.precision = 13}), "Size of 16383 value is more than 13 bits"));
    // The file promises 60 x 40 = 2400 samples, but the data was encoded from 60 x 20 = 1200.
    EXPECT_TRUE(
        fails({}, EncodeCr2(VykTest::MakeMosaic(60, 20, 14), {}), "The file holds only 1200 samples."));
}

TEST(Cr2Loader, LoadsThePreviews)
{
    const VykTest::LogCapture log;
    const std::string preview = VykTest::EncodeJpeg(VykTest::MakeJpegPixels(640, 480, 3));
    const std::string thumbnail = VykTest::EncodeJpeg(VykTest::MakeJpegPixels(160, 120, 3));
    const auto make = [&](std::size_t offset) {
        return VykTest::MakeTiff({{"0:271", "Canon"},
                                  {"0:272", "Canon EOS 5D"},
                                  {"1:513", kPropertyTypeLong, Bytes(offset)}},
                                 "0", {preview}) +
               thumbnail;
    };
    // The inner call measures the part before the thumbnail, which is where the thumbnail begins
    // in the final file.
    const std::string file = make(make(0).size() - thumbnail.size());
    VYKStreamBuffer stream(file.data(), file.size());
    VYKImageLocal image;
    EXPECT_TRUE(VYKImage_LoadScreennail(&image, &stream, VYK_FORMAT_CR2, nullptr));
    EXPECT_EQ(image.GetSize(), Vyk::Size(640, 480));
    EXPECT_TRUE(VYKImage_LoadThumbnail(&image, &stream, VYK_FORMAT_CR2, nullptr));
    EXPECT_EQ(image.GetSize(), Vyk::Size(160, 120));
}

TEST(Cr2Loader, SurvivesDamagedFiles)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    VykTest::LoadDamagedCopies(MakeFile(VykTest::MakeMosaic(60, 40, 14), {.slices = {32, 28}}),
                               VYK_FORMAT_CR2);
}

}  // namespace
