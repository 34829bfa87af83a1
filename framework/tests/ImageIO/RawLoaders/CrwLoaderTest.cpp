/*
 * Checks the CRW loader against LibRaw on sample files of real cameras, and the loader of the
 * EOS-1D on a file built in memory. The tests with sample files are skipped where the samples are
 * not there. One test also calls DecodeCrwSamples directly, because the loader refuses the noise
 * that a wrong code table yields and so could not show whether such a table is decoded correctly.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/RawLoaders/CrwDecoder.h"
#include "Support/LogCapture.h"
#include "Support/LosslessJpegFile.h"
#include "Support/RawFiles.h"
#include "Support/RawPixels.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace std::string_literals;
using VykTest::LoadMosaic;
using VykTest::Mosaic;

namespace
{

TEST(CrwLoader, DecodesTheSampleFiles)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    for (const char* name : {"canon-eos-d30", "canon-powershot-g2", "canon-powershot-s40"})
    {
        SCOPED_TRACE(name);
        // The s suffix makes the first operand a std::string; two character pointers could not be
        // added.
        const std::string file = VykTest::ReadFile(VykTest::Sample("crw/"s + name + ".CRW"));
        EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_CRW), VykTest::DecodeWithLibRaw(file));
    }
}

TEST(CrwLoader, KnowsAllCodes)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    std::string file = VykTest::ReadFile(VykTest::Sample("crw/canon-powershot-s40.CRW"));
    // With the codes of other cameras, the file shows noise, which the loader refuses, and may end early.
    constexpr std::size_t kCodeTablePosition = 2'523'530;
    constexpr int kRows = 1000;
    constexpr char kTableOfCamera = 1;
    // Goes past the loader and its refusal. The file is captured by reference, so the call sees
    // the table number patched in below. EXPECT_TRUE is used because ASSERT_TRUE cannot return
    // from a function that has a result.
    const auto decode = [&file](std::uint32_t table) {
        VYKImageLocal image;
        EXPECT_TRUE(VYKImage_Create(&image, Vyk::Size(2376, 1728), Vyk::kSampleType16s, Vyk::kSampleLayoutY,
                                    nullptr, ""));
        const auto* const bytes = reinterpret_cast<const std::uint8_t*>(file.data());
        Vyk::DecodeCrwSamples({bytes, file.size()}, table, false, image, nullptr);
        return VykTest::GetMosaic(image);
    };
    for (const char table : {0, 1, 2})
    {
        SCOPED_TRACE(int{table});
        file[kCodeTablePosition] = table;
        // Only table 1 belongs to this camera, so the loader has to give an empty mosaic for 0 and
        // 2 and a real one for 1.
        EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_CRW) == Mosaic(), table != kTableOfCamera);
        Mosaic mosaic = decode(table);
        Mosaic expected = VykTest::DecodeWithLibRaw(file);
        // Both sides are cut to their first 1000 rows, or 2376000 samples, as the data may run out
        // later with a wrong table.
        for (Mosaic* const cut : {&mosaic, &expected})
            cut->samples.resize(std::size_t{kRows} * cut->width);
        EXPECT_EQ(mosaic, expected);
    }
    // A number beyond the last table has to act like table 2. The file still holds the 2 from the
    // last round, but decode takes the table from its argument.
    EXPECT_EQ(decode(7), decode(2));
}

TEST(CrwLoader, LoadsThePreviews)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    // A failed load gives an empty size, so comparing the size checks success as well.
    const auto load = [](auto* function, const char* sample = "crw/canon-powershot-s40.CRW") {
        std::string file = VykTest::ReadFile(VykTest::Sample(sample));
        VYKStreamBuffer stream(file.data(), file.size());
        VYKImageLocal image;
        return function(&image, &stream, VYK_FORMAT_CRW, nullptr) ? image.GetSize() : Vyk::Size();
    };
    using Load = bool(VYKImage*, VYKStream*, VYKImageFormats, const Testable*);
    EXPECT_EQ(load(static_cast<Load*>(VYKImage_LoadScreennail)), Vyk::Size(640, 480));
    EXPECT_EQ(load(static_cast<Load*>(VYKImage_LoadThumbnail)), Vyk::Size(160, 120));
    EXPECT_GT(load(static_cast<Load*>(VYKImage_LoadThumbnail), "crw/canon-eos-d30.CRW").Min(), 0);
}

/// The files of the EOS-1D are TIFF files with the samples at a fixed place.
TEST(TifRawLoader, DecodesTheMosaic)
{
    const VykTest::LogCapture log;
    constexpr std::size_t kPosition = 288912;
    const Mosaic mosaic = VykTest::MakeMosaic(2496, 1662, 12);
    std::string file = VykTest::MakeTiff({{"0:271", "Canon"}, {"0:272", "Canon EOS-1D"}});
    // Fills the gap after the tags with zeros, so that the samples begin exactly at the fixed
    // place.
    file.resize(kPosition);
    // A JPEG row holds 2 x 2496 samples, which are two rows of the sensor. Hence half the height:
    // 831 x 4992 = 2496 x 1662.
    file += VykTest::EncodeLosslessJpeg({.width = mosaic.width,
                                         .height = mosaic.height / 2,
                                         .components = 2,
                                         .precision = 12,
                                         .samples = mosaic.samples});
    VYKImageLocal image;
    ASSERT_TRUE(VykTest::LoadRaw(file, VYK_FORMAT_TIFF_RAW, image, ConvertTo16s::Yes));
    EXPECT_EQ(VykTest::GetMosaic(image), VykTest::ScaleMosaic(mosaic, 12));

    // Half the file still reaches into the samples, but not to their end.
    EXPECT_EQ(LoadMosaic(file.substr(0, file.size() / 2), VYK_FORMAT_TIFF_RAW), Mosaic());
    EXPECT_EQ(
        LoadMosaic(VykTest::MakeTiff({{"0:271", "Canon"}, {"0:272", "Canon EOS 5D"}}), VYK_FORMAT_TIFF_RAW),
        Mosaic());
    EXPECT_TRUE(log.Contains("The camera Canon EOS 5D is not supported."));
}

}  // namespace
