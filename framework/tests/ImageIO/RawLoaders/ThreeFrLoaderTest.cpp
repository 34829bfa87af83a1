/*
 * Builds Hasselblad 3FR files with 16-bit samples and checks that they load unchanged, or along a
 * curve for the one model that needs it. MakeFile sets model, ISO value and compression, the three
 * inputs that decide whether and how a file is read. Refusals are checked by an empty mosaic
 * together with the logged reason.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Metadata/Model/FileFormats.h>

#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/RawPixels.h"

#include <gtest/gtest.h>

using VykTest::LoadMosaic;
using VykTest::Mosaic;

namespace
{

std::string MakeFile(const Mosaic& mosaic, const char* model, std::uint16_t iso,
                     std::uint16_t compression = 1)
{
    // The main directory is marked as a reduced image; the samples belong to its first
    // subdirectory, as little-endian words.
    return VykTest::MakeTiff({{"0:271", "Hasselblad"},
                              {"0:272", model},
                              {"0:254", {1}},
                              {"0:34665:34855", {iso}},
                              {"0:330:0:254", {0}},
                              {"0:330:0:256", {static_cast<std::uint16_t>(mosaic.width)}},
                              {"0:330:0:257", {static_cast<std::uint16_t>(mosaic.height)}},
                              {"0:330:0:258", {16}},
                              {"0:330:0:259", {compression}},
                              {"0:330:0:262", {32803}}},
                             "0:330:0", {VykTest::PackLowestBitFirst(mosaic.samples, 16)});
}

TEST(ThreeFrLoader, ReadsTheSamples)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(101, 50, 16);
    const std::string file = MakeFile(mosaic, "X1D-50c", 100);
    EXPECT_EQ(VykTest::DecodeWithLibRaw(file), mosaic);
    EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_3FR), mosaic);
    VYKImageLocal image;
    ASSERT_TRUE(VykTest::LoadRaw(file, VYK_FORMAT_3FR, image, ConvertTo16s::Yes));
    // The signed 16-bit format ends at 32767, so samples are halved: 65535 becomes 32767.
    EXPECT_EQ(VykTest::GetMosaic(image).samples[7], mosaic.samples[7] / 2);
}

TEST(ThreeFrLoader, LinearizesTheSamplesOfOneCamera)
{
    const VykTest::LogCapture log;
    const auto load = [](std::uint16_t sample, std::uint16_t iso) {
        const Mosaic mosaic{2, 2, std::vector<std::uint16_t>(4, sample)};
        return LoadMosaic(MakeFile(mosaic, "X1D II 50C", iso), VYK_FORMAT_3FR).samples;
    };
    using Samples = std::vector<std::uint16_t>;
    // The curve depends on the place in the 2 x 2 cell, where the second and third sample share
    // one. Even a sample of 0 is raised.
    EXPECT_EQ(load(0, 100), (Samples{764, 756, 756, 745}));
    EXPECT_EQ(load(65535, 6399), Samples(4, 65535));
    // Another ISO value than above, just past 6399. The same sample of 1000 is refused below when
    // the ISO value is 0, since no curve can be chosen.
    EXPECT_EQ(load(1000, 6400), (Samples{1763, 1788, 1788, 1817}));
    EXPECT_EQ(load(1000, 0), Samples());
    EXPECT_TRUE(log.Contains("the ISO value is invalid."));
}

TEST(ThreeFrLoader, RefusesWhatItCannotRead)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(20, 20, 16);
    const std::string file = MakeFile(mosaic, "X1D-50c", 100);
    // The samples reach to the end of the file, so one byte less already makes the read fail.
    EXPECT_EQ(LoadMosaic(file.substr(0, file.size() - 1), VYK_FORMAT_3FR), Mosaic());
    EXPECT_TRUE(log.Contains("failed to read the raw data."));
    EXPECT_EQ(LoadMosaic(MakeFile(mosaic, "X1D-50c", 100, 7), VYK_FORMAT_3FR), Mosaic());
    EXPECT_TRUE(log.Contains("unsupported type of compression: 7."));
    EXPECT_EQ(LoadMosaic(MakeFile(mosaic, "H3D", 100), VYK_FORMAT_3FR), Mosaic());
    EXPECT_TRUE(log.Contains("body not handled 20000."));
}

TEST(ThreeFrLoader, SurvivesDamagedFiles)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    // Uses the model with the curve, so that damaged copies can also reach the linearization.
    VykTest::LoadDamagedCopies(MakeFile(VykTest::MakeMosaic(20, 20, 16), "X1D II 50C", 100), VYK_FORMAT_3FR);
}

}  // namespace
