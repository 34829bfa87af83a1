/*
 * Tests the wrapper around LibRaw at two levels. LibRawProcessor has to give the whole sensor,
 * stop when asked, and refuse files that are cut, damaged or of another kind, even where LibRaw
 * itself would go on. LibRawDataStreamWrapper, the stream that LibRaw reads from, has to follow
 * the return values LibRaw expects and to remember when reads past the end mean that the result
 * was made up. The Load helper runs the usual order: open, create an image of the raw size, then
 * decode.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/ImageIO/RawLoaders/LibRawProcessor.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/RawLoaders/LibRawDataStream.h"
#include "Support/Cr3File.h"
#include "Support/ForkedProcess.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/StopAfter.h"
#include "Support/TemporaryFolder.h"

#include <array>
#include <string_view>
#include <tuple>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

// Tells whether the whole file was decoded. The image takes its size from the processor, as
// LoadBayer requires. The constructor may throw on an unsuitable file, and Load passes that on, so
// EXPECT_FALSE(Load(...)) also demands that the file could be opened.
bool Load(std::string_view file, const Testable* cancel = nullptr)
{
    VYKStreamBuffer stream(file.data(), file.size());
    LibRawProcessor processor(stream);
    VYKImageLocal image;
    return VYKImage_Create(&image, processor.GetRawSize(), kSampleType16s, kSampleLayoutY, nullptr, "") &&
           processor.LoadBayer(image, cancel);
}

TEST(LibRawProcessor, DecodesTheWholeSensor)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    LibRawProcessor processor(VykTest::Sample("crw/canon-powershot-s40.CRW").c_str());
    EXPECT_EQ(processor.GetRawSize(), Size(2376, 1728));
    EXPECT_EQ(processor.GetContentSize(), Size(2312, 1720));
    // The black borders account for the difference of the two sizes: 2376 - 12 - 52 = 2312 and
    // 1728 - 6 - 2 = 1720. They overlap in the corners.
    EXPECT_THAT(processor.GetOPBs(), testing::ElementsAre(Rect(0, 0, 12, 1728), Rect(0, 0, 2376, 6),
                                                          Rect(2324, 0, 52, 1728), Rect(0, 1726, 2376, 2)));

    // Has the size of the content rather than of the whole sensor, which LoadBayer must reject.
    VYKImageLocal small(2312, 1720, kSampleType16s, kSampleLayoutY);
    EXPECT_FALSE(processor.LoadBayer(small, nullptr));
    EXPECT_TRUE(log.Contains("'image.GetSize() == GetRawSize()' precondition failed."));

    VYKImageLocal image(2376, 1728, kSampleType16s, kSampleLayoutY);
    ASSERT_TRUE(VYKImage_Create(&image, ""));
    const VykTest::StopAfter stop(0);
    EXPECT_FALSE(processor.LoadBayer(image, &stop));
    EXPECT_TRUE(log.Contains("terminated by a user."));
    EXPECT_TRUE(log.Contains("failed to unpack the stream."));
}

/// LibRaw decodes these files on several threads, where its exceptions would end the process.
TEST(LibRawProcessor, SurvivesAnEndWhileThreadsDecode)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    const std::string file = VykTest::ReadFile(VykTest::Sample("../cases/stalling/raf-load-cancelled.raf"));
    const auto load = [&](std::size_t size, const Testable* cancel) {
        return Load({file.data(), size}, cancel);
    };
    EXPECT_TRUE(load(file.size(), nullptr));
    // Cuts the file at 10 to 90 percent, so the data ends at different stages of the decoding.
    for (std::size_t tenths = 1; tenths < 10; ++tenths)
        EXPECT_FALSE(load(file.size() * tenths / 10, nullptr)) << tenths;
    // Cancels at different moments, as a larger number lets more questions pass before the stop.
    for (int questions = 0; questions < 3; ++questions)
    {
        const VykTest::StopAfter stop(questions);
        EXPECT_FALSE(load(file.size(), &stop)) << questions;
    }

    // Where those threads are gone.
    EXPECT_EQ(VykTest::ResultInFork([&] { return load(file.size(), nullptr); }), 1);
}

/// LibRaw would call most of these decoded, each for another reason.
TEST(LibRawProcessor, RefusesFilesThatEndEarly)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    // These files lie outside the usual samples and may be missing even where the samples are
    // present.
    if (VykTest::Sample("../whole/LIST.md").empty()) GTEST_SKIP() << "The whole raw files are not there.";
    const VykTest::LogCapture log;
    // Before the samples of each begin, and within them.
    const std::tuple<const char*, double, double> files[] = {
        {"../whole/canon-eos-350d.dng", 0.1, 0.9}, {"../whole/leica-d-lux-4.rwl", 0.1, 0.9},
        {"../whole/leica-m10.dng", 0.5, 0.9},      {"../whole/nikon-d70.nef", 0.3, 0.9},
        {"../whole/nikon-d800e.nef", 0.2, 0.99},   {"../whole/olympus-e-p3.orf", 0.2, 0.9},
        {"../whole/pentax-k-3-ii.pef", 0.3, 0.9},  {"../whole/sony-dslr-a200.arw", 0.5, 0.9},
        {"../whole/sony-slt-a33.arw", 0.3, 0.99},
    };
    for (const auto& [name, before, within] : files)
    {
        const std::string file = VykTest::ReadFile(VykTest::Sample(name));
        // Proves that the file can be decoded at all, so that the failures below come from the
        // cut.
        EXPECT_TRUE(Load(file)) << name;
        for (const double part : {before, within})
            EXPECT_FALSE(Load({file.data(), static_cast<std::size_t>(part * file.size())}))
                << name << ' ' << part;
    }
    EXPECT_FALSE(Load(VykTest::ReadFile(VykTest::Sample("3fr/hasselblad-cf-22-header.3fr"))));

    // Some cameras may leave out the end of what LibRaw reads at once.
    for (const char* const name : {"leica-d-lux-4.rwl", "nikon-d800e.nef", "sony-slt-a33.arw"})
    {
        const std::string file = VykTest::ReadFile(VykTest::Sample("../whole/" + std::string(name)));
        // Marks the other side of the limit: nikon-d800e.nef is refused when cut to 99 percent,
        // but has to load when just 100 bytes are missing.
        EXPECT_TRUE(Load({file.data(), file.size() - 100})) << name;
    }
}

TEST(LibRawProcessor, SurvivesCr3TilesOfWrongSizes)
{
    const VykTest::LogCapture log;
    const VykTest::Mosaic mosaic = VykTest::MakeMosaic(428, 316, 14);
    // The tiles form two columns of 224 and 204 and two rows of 160 and 156.
    std::string file = VykTest::MakeCr3(mosaic, {.levels = 3, .tileWidth = 224, .tileHeight = 160});
    // The sound file has to go first, because the damage stays in the string.
    for (const bool isDamaged : {false, true})
    {
        if (isDamaged) file[file.find("CMP1") + 14] = '\x89';  // the height
        VYKStreamBuffer stream(file.data(), file.size());
        LibRawProcessor processor(stream);
        VYKImageLocal image;
        ASSERT_TRUE(
            VYKImage_Create(&image, processor.GetRawSize(), kSampleType16s, kSampleLayoutY, nullptr, ""));
        EXPECT_EQ(processor.LoadBayer(image, nullptr), !isDamaged);
        // For the sound file the decoded samples must equal the mosaic, so the refusal of the
        // other one is due to the changed byte.
        EXPECT_EQ(VykTest::GetMosaic(image) == mosaic, !isDamaged);
    }
}

TEST(LibRawProcessor, RefusesOtherFiles)
{
    const std::string text(1000, 'a');
    VYKStreamBuffer stream(text.data(), text.size());
    // The braces matter: with parentheses, the statement would declare a new variable named
    // stream.
    EXPECT_THROW(LibRawProcessor{stream}, std::runtime_error);
    EXPECT_THROW(LibRawProcessor{"/nowhere"}, std::runtime_error);

    // LibRaw would never get past the box.
    std::string endless = VykTest::MakeCr3(VykTest::MakeMosaic(64, 64, 14), {});
    // A box starts with its size, highest byte first, followed by its name. The byte before the
    // name is therefore the lowest one of the size.
    endless[endless.find("hdlr") - 1] = '\1';
    VYKStreamBuffer endlessStream(endless.data(), endless.size());
    EXPECT_THROW(LibRawProcessor{endlessStream}, std::runtime_error);
}

TEST(LibRawDataStream, KeepsTheRulesOfLibRaw)
{
    VYKStreamBuffer bytes("ab\ncdefghij", 11);
    LibRawDataStreamWrapper stream(bytes);
    std::array<char, 16> buffer{};
    // The line end is kept, as with fgets.
    EXPECT_STREQ(stream.gets(buffer.data(), 10), "ab\n");
    // A length of 3 leaves room for two characters and the closing zero.
    EXPECT_STREQ(stream.gets(buffer.data(), 3), "cd");
    // Asks for three elements of 4 bytes. The two bytes after the first element do not count, but
    // they are used up, so the stream is at its end afterwards.
    EXPECT_EQ(stream.read(buffer.data(), 4, 3), 1);  // whole elements of the 6 bytes left
    EXPECT_TRUE(stream.eof());
    EXPECT_EQ(stream.get_char(), -1);
    EXPECT_EQ(stream.gets(buffer.data(), 10), nullptr);
    // 3 is no valid origin. The call reports an error and leaves the position at 11.
    EXPECT_EQ(stream.seek(0, 3), 1);
    EXPECT_EQ(stream.tell(), 11);
    EXPECT_EQ(stream.seek(-1, SEEK_END), 0);
    EXPECT_EQ(stream.get_char(), 'j');
}

/// What LibRaw also does with sound files.
TEST(LibRawDataStream, ToleratesALookBehindTheEndAndALateError)
{
    const VykTest::LogCapture log;
    VYKStreamBuffer bytes("abcdefghij", 10);
    LibRawDataStreamWrapper stream(bytes);
    std::array<char, 10> buffer{};
    // Starts the bookkeeping anew and reads the 10 bytes to the end, as a complete decoding would.
    const auto decode = [&] {
        stream.StartDecoding(nullptr);
        stream.seek(0, SEEK_SET);
        stream.read(buffer.data(), 10, 1);
    };
    decode();
    // Two single bytes and one read behind the end are still tolerated. The second read after the
    // seek tips the balance.
    EXPECT_EQ(stream.get_char(), -1);
    EXPECT_EQ(stream.get_char(), -1);
    stream.seek(100, SEEK_SET);
    EXPECT_EQ(stream.read(buffer.data(), 2, 1), 0);
    EXPECT_FALSE(stream.HasMadeUpData());
    EXPECT_EQ(stream.read(buffer.data(), 2, 1), 0);
    EXPECT_TRUE(stream.HasMadeUpData());

    // Also has to clear the mark that the first part of the test left behind.
    decode();
    // An error reported once the data was read does not count by itself, but together with a
    // further read past the end it does.
    stream.OnDataError();
    EXPECT_FALSE(stream.HasMadeUpData());
    stream.get_char();
    EXPECT_TRUE(stream.HasMadeUpData());
}

}  // namespace
