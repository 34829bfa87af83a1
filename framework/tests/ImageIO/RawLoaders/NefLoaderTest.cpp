/*
 * Checks how NEF files load by building them in memory around a known mosaic and comparing the
 * result with that mosaic, with LibRaw or with an expected log message. A test makes samples with
 * MakeMosaic, codes them in one of several forms, wraps them with MakeNef and loads them through
 * LoadMosaic or LoadRaw. Decoding needs the thread pool, so the decoding tests hold a
 * ScopedFramework while they load; it is declared after the LogCapture and is therefore destroyed
 * before it. Previews are tested separately, with JPEG data in small TIFF files and without a
 * framework.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/RawLoaders/DifferenceDecoder.h"
#include "ImageIO/RawLoaders/NefHuffman.h"
#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/RawFormats.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Vyk;
using namespace std::string_literals;
using VykTest::LoadMosaic;
using VykTest::MakeNef;
using VykTest::MakeNefLinearization;
using VykTest::Mosaic;
using VykTest::Nef;

namespace
{

TEST(NefLoader, DecodesTheSampleFile)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    const ScopedFramework framework;
    // No mosaic is known in advance for a real file, so LibRaw's reading of the same bytes is the
    // measure.
    const std::string file = VykTest::ReadFile(VykTest::Sample("nef/nikon-d1.NEF"));
    EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_NEF), VykTest::DecodeWithLibRaw(file));
}

TEST(NefLoader, DecodesEachFormOfCompression)
{
    using enum NefCodes;
    const VykTest::LogCapture log;
    const ScopedFramework framework;
    // Half of the 40 rows, so the codes before and after the split both have rows to decode.
    constexpr int kSplitRow = 20;
    const struct
    {
        std::string linearization;
        std::uint16_t bits;
        NefCodes codes;
        int highest;  ///< sum of differences
        int splitRow = -1;
    } cases[] = {
        {MakeNefLinearization("\x46\x30"), 12, Lossless, 4095},
        {MakeNefLinearization("\x46\x30"), 14, Lossless, 16383},
        {MakeNefLinearization("\x44\x10"), 12, Lossy, 256},
        {MakeNefLinearization("\x49\x58" + std::string(2110, '\0')), 12, Lossy, 256},
        {MakeNefLinearization("\x44\x20", kSplitRow), 12, Lossy, 4095, kSplitRow},
        {MakeNefLinearization("\x44\x20", kSplitRow), 14, Lossy, 16383, kSplitRow},
        {MakeNefLinearization("\x44\x40"), 14, Lossy, 4095},
    };
    for (const auto& [linearization, bits, codes, highest, splitRow] : cases)
    {
        // The trace shows a distance counted in ints, so it is a multiple of the case's index and
        // not the index itself.
        SCOPED_TRACE(&highest - &cases[0].highest);
        Mosaic sums = VykTest::MakeMosaic(200, 40, 14);
        // Keeps the sums at least 64 away from both ends of the range. With highest 256 they lie
        // in 64 + 0..127, that is 64 to 191; with 4095 they lie in 64 to 4030.
        for (std::uint16_t& sum : sums.samples)
            sum = static_cast<std::uint16_t>(64 + sum % (highest - 128));
        const std::string data = VykTest::EncodeDifferences(sums, {MakeNefCodes(codes, bits),
                                                                   {{{2000, 2010}, {2020, 2030}}},
                                                                   splitRow,
                                                                   MakeNefCodes(LossyAfterSplit, bits)});
        const std::string file = MakeNef(sums, {.bits = bits, .linearization = linearization}, data);
        const Mosaic mosaic = LoadMosaic(file, VYK_FORMAT_NEF);
        EXPECT_EQ(mosaic, VykTest::DecodeWithLibRaw(file));
        // Lossless files must give back the sums themselves. For lossy files the result must
        // differ from the sums, so a loader that leaves out the conversion of the decoded values
        // fails here even if the differences were read correctly.
        EXPECT_EQ(mosaic == sums, codes == Lossless);
    }
}

TEST(NefLoader, UnpacksUncompressedSamples)
{
    using VykTest::PackHighestBitFirst;
    using VykTest::PackLowestBitFirst;
    const VykTest::LogCapture log;
    const ScopedFramework framework;
    const Mosaic mosaic = VykTest::MakeMosaic(404, 30, 12);
    const Mosaic precise = VykTest::MakeMosaic(404, 30, 14);
    const std::string packed = PackHighestBitFirst(mosaic.samples, 12);
    // Packs row by row, because the padding that pack adds belongs at the end of a row and not at
    // the end of the whole image.
    const auto packRows = [](const Mosaic& from, const auto& pack) {
        std::string rows;
        for (auto row = from.samples.begin(); row != from.samples.end(); row += from.width)
            rows += pack(std::vector<std::uint16_t>(row, row + from.width));
        return rows;
    };
    // A byte after every ten samples, and rows of 16 bytes each ten samples.
    const auto packWithGaps = [](const std::vector<std::uint16_t>& row) {
        std::string bytes = PackHighestBitFirst(row, 12);
        // Ten samples of 12 bits fill 15 bytes. The step is 16 because each inserted byte moves
        // the rest along by one.
        for (std::size_t i = 15; i < bytes.size(); i += 16)
            bytes.insert(i, 1, '\0');
        // A row of 404 samples has 606 bytes, grows to 646 with its 40 gaps and is filled up to 41
        // * 16 = 656, since the last four samples also take a full group.
        bytes.resize((row.size() + 9) / 10 * 16);
        return bytes;
    };
    const auto packAligned = [](int bits) {
        return [bits](const std::vector<std::uint16_t>& row) {
            std::string bytes = PackLowestBitFirst(row, bits);
            // Rounds a row up to a multiple of 16 bytes: 606 bytes become 608 with 12 bits, and
            // 707 become 720 with 14 bits.
            bytes.resize((bytes.size() + 15) / 16 * 16);
            return bytes;
        };
    };
    Mosaic fields = mosaic;
    // Puts the even rows into the upper half and the odd rows into the lower half. With 30 rows,
    // row 2 goes to place 1 and row 3 to 1 + 15 = 16.
    for (int y = 0; y < mosaic.height; ++y)
        std::copy_n(mosaic.samples.begin() + y * mosaic.width, mosaic.width,
                    fields.samples.begin() + (y / 2 + y % 2 * (mosaic.height / 2)) * mosaic.width);
    // The last two cases have the same settings and differ just in their data, 30 rows of 608
    // bytes against 30 rows of 606, so the loader has to tell padded rows from unpadded ones.
    const struct
    {
        Nef nef;
        std::string data;
        const Mosaic& mosaic;
    } cases[] = {
        {{.compression = 1}, packed, mosaic},
        {{.model = "E8800", .compression = 1}, PackHighestBitFirst(fields.samples, 12), mosaic},
        {{.nefCompression = 5}, VykTest::ReverseGroups(packed, 4), mosaic},
        {{.nefCompression = 6}, PackLowestBitFirst(mosaic.samples, 12), mosaic},
        {{.model = "NIKON D100", .nefCompression = 2}, packRows(mosaic, packWithGaps), mosaic},
        {{.nefCompression = 2}, packed, mosaic},
        {{.compression = 1, .bits = 14}, PackLowestBitFirst(precise.samples, 16), precise},
        {{.bits = 14}, packRows(precise, packAligned(14)), precise},
        {{.nefCompression = 9}, packRows(mosaic, packAligned(12)), mosaic},
        {{.nefCompression = 9}, PackLowestBitFirst(mosaic.samples, 12), mosaic},
    };
    for (const auto& [nef, data, expected] : cases)
    {
        SCOPED_TRACE(nef.nefCompression);
        VYKImageLocal image;
        ASSERT_TRUE(VykTest::LoadRaw(MakeNef(expected, nef, data), VYK_FORMAT_NEF, image, ConvertTo16s::Yes));
        EXPECT_EQ(VykTest::GetMosaic(image), VykTest::ScaleMosaic(expected, nef.bits));
    }
}

TEST(NefLoader, TellsWhatItCannotDecode)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(404, 30, 12);
    const std::string data = VykTest::PackHighestBitFirst(mosaic.samples, 12);
    // The load has to come first, as it writes the message that is then looked up. All calls share
    // one log, so each case expects a message of its own.
    const auto fails = [&](const Nef& nef, const std::string& samples, const char* message) {
        return LoadMosaic(MakeNef(mosaic, nef, samples), VYK_FORMAT_NEF) == Mosaic() && log.Contains(message);
    };
    // Must stay ahead of the ScopedFramework below, since it tests a load without a thread pool.
    EXPECT_TRUE(fails({.compression = 1}, data, "thread pool does not exist!"));
    const ScopedFramework framework;
    EXPECT_TRUE(fails({.nefCompression = 8}, data, "sRaw format is not supported."));
    EXPECT_TRUE(fails({.nefCompression = 3}, data, "Failed to read NefLinearizationTable tag."));
    // The settings are the defaults here; the text in front of the samples is what marks them as
    // TICO data.
    EXPECT_TRUE(fails({}, "0123456789ABCDEF_CONTACT_INTOPIX" + data, "No TICO decoder in this build."));
    EXPECT_TRUE(fails({.compression = 1}, "", "too little data"));
}

TEST(NefLoader, LoadsPreviewsOfWhichTheFileTellsLittle)
{
    const VykTest::LogCapture log;
    const std::string jpeg = VykTest::EncodeJpeg(VykTest::MakeJpegPixels(640, 480, 3));
    const std::vector<VykTest::RawTag> names{{"0:271", "NIKON"}, {"0:272", "NIKON D3S"}};
    // Places the JPEG behind the TIFF structure and stores its position in tag 513. That position
    // is the size of the structure, which is known only once it is built, so add runs twice: with
    // 0 to measure, then with the result. The size stays the same because the value takes four
    // bytes either way.
    const auto withPlace = [&](std::vector<VykTest::RawTag> tags) {
        tags.insert(tags.end(), names.begin(), names.end());
        const auto add = [&](std::uint32_t place) {
            const std::string bytes(reinterpret_cast<const char*>(&place), sizeof(place));
            auto all = tags;
            all.emplace_back("0:330:0:513", kPropertyTypeLong, bytes);
            return VykTest::MakeTiff(all);
        };
        return add(static_cast<std::uint32_t>(add(0).size())) + jpeg;
    };
    // Here the JPEG is the strip of the preview's directory instead of data that tag 513 points
    // to.
    const auto withStrip = [&](std::vector<VykTest::RawTag> tags) {
        tags.insert(tags.end(), names.begin(), names.end());
        return VykTest::MakeTiff(tags, "0:330:0", {jpeg});
    };
    // Compression 6, 7 or none at all is tried with both kinds of placement. One file states the
    // size of the preview in tags 256 and 257; for the others 640 x 480 has to come from the JPEG.
    for (const std::string& file :
         {withPlace({{"0:330:0:259", {6}}}), withPlace({{"0:330:0:259", {7}}}), withPlace({}),
          withPlace({{"0:330:0:256", {640}}, {"0:330:0:257", {480}}}), withStrip({{"0:330:0:259", {6}}}),
          withStrip({{"0:330:0:259", {7}}}), withStrip({})})
    {
        VYKStreamBuffer stream(file.data(), file.size());
        VYKImageLocal preview;
        EXPECT_TRUE(VYKImage_LoadScreennail(&preview, &stream, VYK_FORMAT_NEF, nullptr));
        EXPECT_EQ(preview.GetSize(), Size(640, 480));
    }
}

TEST(NefLoader, SurvivesDamagedFiles)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    const ScopedFramework framework;
    const Mosaic mosaic = VykTest::MakeMosaic(60, 40, 12);
    const DifferenceDecoder::RowStart start{2000, 2010};
    const std::string data =
        VykTest::EncodeDifferences(mosaic, {MakeNefCodes(NefCodes::Lossless, 12), {start, start}});
    // The loaded samples are not compared with anything, so the same lossless data can serve both
    // versions.
    for (const char* version : {"\x46\x30", "\x44\x20"})
        VykTest::LoadDamagedCopies(
            MakeNef(mosaic, {.linearization = MakeNefLinearization(version, 20)}, data), VYK_FORMAT_NEF);
}

}  // namespace
