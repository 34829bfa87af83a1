/*
 * Encodes a mosaic as CR3 with many combinations of wavelet levels, tiles and quantisation, and
 * compares what the loader decodes. Lossless cases have to return the mosaic exactly, other
 * encodings have to match LibRaw, and quantised ones have to stay within an error bound. The
 * remaining tests load the embedded JPEG and try files that are cut or damaged.
 * MakePartlyFlatMosaic supplies the picture for the comparisons, so that both even and noisy areas
 * pass through the decoder.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Support/Cr3File.h"
#include "Support/JpegFile.h"
#include "Support/LogCapture.h"

#include <algorithm>
#include <cstdlib>
#include <random>

#include <gtest/gtest.h>

using VykTest::Cr3;
using VykTest::LoadMosaic;
using VykTest::MakeCr3;
using VykTest::Mosaic;

namespace
{

/// With an area that is all alike, and one of noise.
Mosaic MakePartlyFlatMosaic()
{
    // The generator keeps its default seed, so each run gets the same picture. Noise of 0 to 16383
    // fills rows 100 to 119, and the value 5000 fills columns 50 to 149 of rows 50 to 79. The two
    // areas do not overlap, so their order does not matter.
    Mosaic mosaic = VykTest::MakeMosaic(214, 158, 14);
    std::minstd_rand random;
    std::generate_n(mosaic.samples.begin() + std::ptrdiff_t{100} * mosaic.width, 20 * mosaic.width,
                    [&] { return static_cast<std::uint16_t>(random() >> 8 & 0x3FFF); });
    for (int y = 50; y < 80; ++y)
        std::fill_n(mosaic.samples.begin() + std::ptrdiff_t{y} * mosaic.width + 50, 100, 5000);
    return mosaic;
}

TEST(Cr3Loader, DecodesWhatWasEncoded)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = MakePartlyFlatMosaic();
    // Tiles of 112 x 96 divide the 214 x 158 samples unevenly: the right column is 102 wide and
    // the lower row 62 high. This also tests tiles at the edge that are smaller than the rest.
    const Cr3 cases[] = {
        {},
        {.cfaPhase = 1, .tileWidth = 112, .tileHeight = 96},
        {.levels = 1},
        {.levels = 1, .tileWidth = 112, .tileHeight = 96},
        {.levels = 2, .cfaPhase = 3, .tileWidth = 112, .tileHeight = 96},
        {.levels = 3, .tileWidth = 112, .tileHeight = 96},
    };
    for (const Cr3& cr3 : cases)
        EXPECT_EQ(LoadMosaic(MakeCr3(mosaic, cr3), VYK_FORMAT_CR3), mosaic) << &cr3 - cases;
}

TEST(Cr3Loader, DecodesLikeLibRaw)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = MakePartlyFlatMosaic();
    const Cr3 cases[] = {
        {},
        {.levels = 3, .tileWidth = 112},
        {.levels = 2, .quantisation = 25},
        {.encodingType = 1},
        {.encodingType = 3},
        {.cfaPhase = 2, .encodingType = 3, .tileWidth = 112, .tileHeight = 96},
    };
    for (const Cr3& cr3 : cases)
    {
        const std::string file = MakeCr3(mosaic, cr3);
        // The reference is LibRaw, not the mosaic, so these cases ask for the same result as
        // LibRaw even where the encoding does not keep the samples exactly.
        EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_CR3), VykTest::DecodeWithLibRaw(file)) << &cr3 - cases;
    }
}

TEST(Cr3Loader, RestoresQuantisedCoefficients)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = MakePartlyFlatMosaic();
    const Cr3 cases[] = {
        {.levels = 3, .tileWidth = 112, .quantisation = 30, .changesQuantisation = true},
        {.version = 2, .levels = 1, .tileWidth = 112, .tileHeight = 96},
        {.version = 2, .levels = 2, .tileWidth = 112, .tileHeight = 96},
        {.version = 2, .levels = 3, .tileWidth = 112, .tileHeight = 96},
    };
    for (const Cr3& cr3 : cases)
    {
        const Mosaic decoded = LoadMosaic(MakeCr3(mosaic, cr3), VYK_FORMAT_CR3);
        // A refused file gives an empty mosaic. Stopping here keeps the loop below from reading
        // past its end.
        ASSERT_EQ(decoded.samples.size(), mosaic.samples.size());
        int largestError = 0;
        for (std::size_t i = 0; i < mosaic.samples.size(); ++i)
            largestError = std::max(largestError, std::abs(decoded.samples[i] - mosaic.samples[i]));
        // The steps go up to 114. A wrong one leads to errors of thousands.
        EXPECT_LT(largestError, 150) << &cr3 - cases;
    }
}

TEST(Cr3Loader, LoadsThePreviews)
{
    const VykTest::LogCapture log;
    const std::string jpeg = VykTest::EncodeJpeg(VykTest::MakeJpegPixels(60, 40, 3));
    // The one JPEG serves as both screennail and thumbnail, so both loads expect 60 x 40.
    const std::string file = MakeCr3(VykTest::MakeMosaic(64, 64, 14), {}, jpeg);
    VYKStreamBuffer stream(file.data(), file.size());
    VYKImageLocal screennail;
    EXPECT_TRUE(VYKImage_LoadScreennail(&screennail, &stream, VYK_FORMAT_CR3, nullptr));
    EXPECT_EQ(screennail.GetSize(), Vyk::Size(60, 40));
    VYKImageLocal thumbnail;
    EXPECT_TRUE(VYKImage_LoadThumbnail(&thumbnail, &stream, VYK_FORMAT_CR3, nullptr));
    EXPECT_EQ(thumbnail.GetSize(), Vyk::Size(60, 40));
}

TEST(Cr3Loader, RefusesFilesThatEndTooEarly)
{
    const VykTest::LogCapture log;
    // Tries the decoder without and with wavelet levels, since either has to notice the missing
    // 100 bytes.
    for (const int levels : {0, 3})
    {
        std::string file = MakeCr3(VykTest::MakeMosaic(214, 158, 14), {.levels = levels});
        file.resize(file.size() - 100);
        EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_CR3), Mosaic());
    }
}

TEST(Cr3Loader, SurvivesDamagedFiles)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    const Mosaic mosaic = VykTest::MakeMosaic(64, 64, 14);
    for (const Cr3& cr3 : {Cr3{}, Cr3{.levels = 3}, Cr3{.version = 2, .levels = 2}})
        VykTest::LoadDamagedCopies(MakeCr3(mosaic, cr3), VYK_FORMAT_CR3);
}

}  // namespace
