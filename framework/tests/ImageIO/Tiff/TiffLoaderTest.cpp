/*
 * Tests that decode TIFF files, made in memory or read from the sample folder, and compare the
 * pixels with the samples that went in or with what libtiff gives. A TiffFile describes a picture,
 * EncodeTiff turns it into bytes, Load hands them to the loader, and GetSamples brings the image
 * back as bytes to compare. Damaged files are made by cutting a sound file short or by patching
 * its directory entries, which relies on little-endian files. Refusals show in the return value
 * and often in the log, so the tests hold a LogCapture while they load.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Tiff/TiffDumper.h>

#include "ImageIO/Tiff/TiffLoader.h"
#include "ImageIO/Tiff/TiffSaver.h"
#include "Support/ImageSamples.h"
#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"
#include "Support/TiffFile.h"

#include <cmath>
#include <cstring>

#include <gtest/gtest.h>

using VykTest::AddNoise;
using VykTest::EncodeTiff;
using VykTest::GetSamples;
using VykTest::TiffFile;

namespace
{

// Keep is the default policy because many tests compare the loaded bytes with the stored ones.
// Tests about the form used for editing pass Convert.
bool Load(const std::string& file, VYKImage& image,
          TiffSampleFormatPolicy policy = TiffSampleFormatPolicy::Keep, const Testable* cancel = nullptr)
{
    VYKStreamBuffer stream(file.data(), file.size());
    return VYKImageLoader_LibTiff::LoadFrom_OrdinaryTiff(stream, policy, LoadMakernote::No, cancel, image);
}

// The size is no multiple of the tile sizes in use. With tiles of 64, the width of 100 leaves 36
// and the height of 77 leaves 13, so the tiles at the right and the bottom are only partly filled.
TiffFile Gray(std::uint16_t bits = 8) { return {.width = 100, .height = 77, .bits = bits}; }

TiffFile Rgb(std::uint16_t bits = 8)
{
    TiffFile file = Gray(bits);
    file.channels = 3;
    file.photometric = PHOTOMETRIC_RGB;
    return file;
}

TiffFile Cmyk()
{
    TiffFile file = Gray();
    file.channels = 4;
    file.photometric = PHOTOMETRIC_SEPARATED;
    return file;
}

// Six kinds, two tile sizes, three compressions, two byte orders and two plane layouts make 144
// files. None of these choices may alter the pixels, so the expected bytes are the samples of the
// description in every case.
TEST(TiffLoader, GivesTheSamplesOfTheFile)
{
    const VykTest::LogCapture log;
    for (const TiffFile& kind : {Gray(), Gray(16), Rgb(), Rgb(16), Rgb(32), Cmyk()})
        for (const std::uint32_t tileSize : {0, 64})
            for (const int compression : {COMPRESSION_NONE, COMPRESSION_LZW, COMPRESSION_ADOBE_DEFLATE})
                for (const bool isBigEndian : {false, true})
                    for (const bool hasSeparatePlanes : {false, true})
                    {
                        TiffFile file = AddNoise(kind);
                        file.tileSize = tileSize;
                        file.compression = static_cast<std::uint16_t>(compression);
                        file.isBigEndian = isBigEndian;
                        file.hasSeparatePlanes = hasSeparatePlanes;
                        // Samples of 32 bits are floats here, while the horizontal predictor takes
                        // differences of integers, so they get none. Uncompressed files get none
                        // either, since the predictor belongs to LZW and Deflate.
                        if (file.bits == 32)
                            file.sampleFormat = SAMPLEFORMAT_IEEEFP;
                        else if (compression != COMPRESSION_NONE)
                            file.predictor = PREDICTOR_HORIZONTAL;
                        VYKImageLocal image;
                        ASSERT_TRUE(Load(EncodeTiff(file), image));
                        EXPECT_EQ(GetSamples(image), file.samples)
                            << file.channels << " x " << file.bits << " bits, compression " << compression
                            << ", tiles " << tileSize << ", separate " << hasSeparatePlanes;
                    }
}

// The samples take 1001 x 1100 x 3 = 3,303,300 bytes. They are stored once in strips with
// interleaved channels and once in tiles with separate planes, so both ways of dividing the work
// are covered.
TEST(TiffLoader, SharesLargeImagesAmongThreads)
{
    const VykTest::LogCapture log;
    const Vyk::ScopedFramework framework(4);
    for (const std::uint32_t tileSize : {0, 64})
    {
        TiffFile file = AddNoise({.width = 1001,
                                  .height = 1100,
                                  .channels = 3,
                                  .photometric = PHOTOMETRIC_RGB,
                                  .compression = COMPRESSION_LZW,
                                  .tileSize = tileSize,
                                  .hasSeparatePlanes = tileSize > 0});
        std::string bytes = EncodeTiff(file);
        VYKImageLocal image;
        ASSERT_TRUE(Load(bytes, image));
        EXPECT_TRUE(GetSamples(image) == file.samples);

        // The saver's output is decoded by libtiff and not by the loader under test, so an error
        // that both share cannot cancel out.
        VYKMutableStreamBuffer saved;
        ASSERT_TRUE(VYKImageSaver_LibTiff().Save(image, saved, 0));
        EXPECT_TRUE(
            VykTest::DecodeTiff({static_cast<const char*>(saved.GetBuffer()), saved.GetSize()}).samples ==
            file.samples);

        // Replacing bytes one for one keeps the length and with it the offsets in the file, so
        // that only the LZW data in the middle is spoilt. An error in one part of the image must
        // make the whole load fail.
        bytes.replace(bytes.size() / 2, 50'000, 50'000, '\xFF');
        EXPECT_FALSE(Load(bytes, image));
    }
}

// Reads two bytes at a time, low byte first, and writes four for them, so input index i lands at 2
// * i. The sign bit is not looked at and an exponent of zero gives 0, so the input has to be zero
// or positive, normal, finite numbers.
std::vector<std::uint8_t> WidenFloats(const std::vector<std::uint8_t>& halfFloats)
{
    std::vector<std::uint8_t> floats(2 * halfFloats.size());
    for (std::size_t i = 0; i < halfFloats.size(); i += 2)
    {
        const int bits = halfFloats[i] | halfFloats[i + 1] << 8;
        const int exponent = bits >> 10 & 31;
        // The mantissa has 10 bits below an implied 1024, which turns the exponent bias of 15 into
        // 15 + 10 = 25. For 0x3E00 the exponent is 15 and the mantissa 512, which gives 1536 /
        // 1024 = 1.5.
        const float value = exponent ? std::ldexp(1024.0f + (bits & 1023), exponent - 25) : 0.0f;
        std::memcpy(&floats[2 * i], &value, sizeof(value));
    }
    return floats;
}

/// What libtiff makes of the file, in the form that the loader gives.
std::vector<std::uint8_t> DecodeAsLoaded(const std::string& file)
{
    const TiffFile decoded = VykTest::DecodeTiff(file);
    // The order of these checks matters. Half floats have 16 bits and palette indices may have 8,
    // so the test for 8 bits or more would return both as they are stored, while the loader gives
    // floats and colours.
    if (decoded.sampleFormat == SAMPLEFORMAT_IEEEFP && decoded.bits == 16)
        return WidenFloats(decoded.samples);
    if (decoded.photometric == PHOTOMETRIC_PALETTE) return VykTest::DecodeTiffColors(file);
    if (decoded.bits >= 8) return decoded.samples;
    // Samples of fewer than 8 bits are left, which are taken as gray. The three colour bytes of
    // such a pixel are alike, so the first one is enough.
    std::vector<std::uint8_t> gray;
    const std::vector<std::uint8_t> colors = VykTest::DecodeTiffColors(file);
    for (std::size_t i = 0; i < colors.size(); i += 3)
        gray.push_back(colors[i]);
    return gray;
}

TEST(TiffLoader, LoadsAllSamples)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    for (const auto& path : VykTest::SamplesIn("tiff", {".tif", ".tiff"}))
    {
        // The loader is not required to read this sample, and the assertion below would end the
        // test at it.
        if (path.filename() == "bigtiff.tif") continue;
        const std::string file = VykTest::ReadFile(path);
        VYKImageLocal image;
        ASSERT_TRUE(Load(file, image)) << path;
        EXPECT_EQ(GetSamples(image), DecodeAsLoaded(file)) << path;
    }
}

TEST(TiffLoader, LoadsAPaletteImageWhosePlanesAreSeparate)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    std::string file = VykTest::ReadFile(VykTest::Sample("tiff/palette-8.tiff"));
    // This is the start of a big-endian directory entry: tag 284 as 1 * 256 + 28, type SHORT,
    // count 1 and the high byte of the value. The byte behind it is the low one, which the next
    // line overwrites. The sample has to contain this sequence for the patch to land there.
    const std::string planes{1, 28, 0, TIFF_SHORT, 0, 0, 0, 1, 0};
    file[file.find(planes) + planes.size()] = PLANARCONFIG_SEPARATE;
    VYKImageLocal image;
    ASSERT_TRUE(Load(file, image));
    // A palette image has one channel, for which separate planes and interleaved samples are the
    // same bytes. The changed tag must therefore make no difference to the colours.
    EXPECT_EQ(GetSamples(image), VykTest::DecodeTiffColors(file));
}

/// The first samples of each pixel, one byte each.
std::vector<std::uint8_t> KeepChannels(const TiffFile& file, std::size_t count)
{
    std::vector<std::uint8_t> kept;
    // Expects interleaved samples, where the index modulo the channels is the place within the
    // pixel. With 4 channels and a count of 3, the indices 3, 7, 11 and so on are dropped.
    for (std::size_t i = 0; i < file.samples.size(); ++i)
        if (i % file.channels < count) kept.push_back(file.samples[i]);
    return kept;
}

// Files of 4 and of 7 channels must both load as plain RGB, without a channel for alpha.
TEST(TiffLoader, LeavesOutWhatIsNoColor)
{
    const VykTest::LogCapture log;
    for (const std::uint16_t extraSamples : {1, 4})
        for (const std::uint32_t tileSize : {0, 32})
        {
            TiffFile file = Rgb();
            file.extraSamples = extraSamples;
            file.channels = static_cast<std::uint16_t>(3 + extraSamples);
            file.tileSize = tileSize;
            // Noise goes in last, once the number of channels is final, because KeepChannels
            // divides file.samples by that number.
            file = AddNoise(file);
            VYKImageLocal image;
            ASSERT_TRUE(Load(EncodeTiff(file), image));
            EXPECT_EQ(image.GetSampleLayout(), Vyk::kSampleLayoutRGB_Planar);
            EXPECT_EQ(GetSamples(image), KeepChannels(file, 3));
        }
}

TEST(TiffLoader, ConvertsSamplesForEditing)
{
    const VykTest::LogCapture log;
    // Each case holds two gray pixels as little-endian bytes. Unsigned 16-bit values are halved:
    // 65535 becomes 32767, and 32768 (0, 128) becomes 16384 (0, 64). Where white is zero the
    // values are inverted too, so 129 becomes 255 - 129 = 126 and 65535 becomes 0.
    const struct
    {
        // The format is the value of the TIFF tag SampleFormat, 1 for unsigned and 2 for signed
        // integers. Signed 16-bit samples pass unchanged, so the bytes 251, 255 remain -5.
        std::uint16_t photometric, bits, format;
        std::vector<std::uint8_t> stored;
        Vyk::SampleType type;
        // Signed 32-bit samples become floats in which 2^31 counts as 1. The stored bytes 0, 0, 0,
        // 64 are 2^30, and the loaded bytes 0, 0, 0, 63 are the float 0.5.
        std::vector<std::uint8_t> loaded;
    } cases[] = {
        {PHOTOMETRIC_MINISBLACK, 8, 1, {0, 128}, Vyk::kSampleType8u, {0, 128}},
        {PHOTOMETRIC_MINISWHITE, 8, 1, {0, 129}, Vyk::kSampleType8u, {255, 126}},
        {PHOTOMETRIC_MINISBLACK, 16, 1, {255, 255, 0, 128}, Vyk::kSampleType16s, {255, 127, 0, 64}},
        {PHOTOMETRIC_MINISWHITE, 16, 1, {0, 0, 255, 255}, Vyk::kSampleType16s, {255, 127, 0, 0}},
        {PHOTOMETRIC_MINISBLACK, 16, 2, {251, 255, 0, 64}, Vyk::kSampleType16s, {251, 255, 0, 64}},
        {PHOTOMETRIC_MINISBLACK,
         32,
         2,
         {0, 0, 0, 64, 0, 0, 0, 0},
         Vyk::kSampleType32f,
         {0, 0, 0, 63, 0, 0, 0, 0}},
    };
    for (const auto& [photometric, bits, format, stored, type, loaded] : cases)
    {
        const TiffFile file{.width = 2,
                            .height = 1,
                            .bits = bits,
                            .sampleFormat = format,
                            .photometric = photometric,
                            .samples = stored};
        VYKImageLocal image;
        ASSERT_TRUE(Load(EncodeTiff(file), image, TiffSampleFormatPolicy::Convert));
        EXPECT_EQ(image.GetSampleType(), type);
        EXPECT_EQ(GetSamples(image), loaded) << bits << " bits, photometric " << photometric;
    }
}

/// Changes a tag that holds one number, in a little-endian file.
std::string WithTag(std::string file, std::uint16_t tag, std::uint32_t value, std::uint16_t type = TIFF_LONG,
                    std::uint32_t count = 1)
{
    // An entry has 2 bytes for the tag, 2 for the type, 4 for the count and 4 for the value or its
    // offset, which gives the positions 2, 4 and 8 used below.
    constexpr std::size_t kEntrySize = 12;
    std::uint32_t directory = 0;
    std::memcpy(&directory, &file[4], sizeof(directory));
    // Starts behind the 2-byte number of entries and steps on, without regard to that number,
    // until the tag is found or the file ends. The first match is changed, so the tag has to be
    // one that the encoder wrote.
    for (std::size_t entry = directory + 2; entry + kEntrySize <= file.size(); entry += kEntrySize)
        if (std::memcmp(&file[entry], &tag, sizeof(tag)) == 0)
        {
            std::memcpy(&file[entry + 2], &type, sizeof(type));
            std::memcpy(&file[entry + 4], &count, sizeof(count));
            // In little-endian order a small number reads the same from the first two bytes as
            // from all four, so this suits SHORT as well as LONG.
            std::memcpy(&file[entry + 8], &value, sizeof(value));
            return file;
        }
    ADD_FAILURE() << "no tag " << tag;
    return file;
}

// The two data bytes stay the same while the tags claim fewer bits and 16 / bits pixels, so the
// row still fills 16 bits. Values are stretched to the range of 0 to 255. In two bits 0x1B is 0,
// 1, 2, 3, which times 85 gives 0, 85, 170, 255; in four bits it is 1 and 11, which times 17 gives
// 17 and 187.
TEST(TiffLoader, UnpacksSmallSamples)
{
    const VykTest::LogCapture log;
    const std::string file = EncodeTiff({.width = 2, .height = 1, .samples = {0x1B, 0xF0}});
    const auto load = [&](std::uint32_t bits) {
        VYKImageLocal image;
        EXPECT_TRUE(
            Load(WithTag(WithTag(file, TIFFTAG_BITSPERSAMPLE, bits), TIFFTAG_IMAGEWIDTH, 16 / bits), image));
        return GetSamples(image);
    };
    using Samples = std::vector<std::uint8_t>;
    EXPECT_EQ(load(1), Samples({0, 0, 0, 255, 255, 0, 255, 255, 255, 255, 255, 255, 0, 0, 0, 0}));
    EXPECT_EQ(load(2), Samples({0, 85, 170, 255, 255, 255, 0, 0}));
    EXPECT_EQ(load(4), Samples({17, 187, 255, 0}));

    std::string bilevel = file;  // files of one bit need not tell it
    // The bytes 2, 1 are tag 258 in little-endian order and 3 is its type. Clearing the second
    // byte makes it tag 2, so the file no longer states its bits and one bit applies. The width is
    // still 2 and the top two bits of 0x1B are 0, hence two black pixels.
    bilevel[bilevel.find("\2\1\3") + 1] = '\0';
    VYKStreamBuffer stream(bilevel.data(), bilevel.size());
    VYKImageInfo info;
    VYKImageLocal image;
    EXPECT_TRUE(VYKImageInfo_Load(&info, &stream, VYK_FORMAT_TIFF));
    ASSERT_TRUE(Load(bilevel, image));
    EXPECT_EQ(info, static_cast<const VYKImageInfo&>(image));
    EXPECT_EQ(GetSamples(image), Samples({0, 0}));
}

// The cases cut a sound file short or patch its tags, and each names a piece of the message that
// the log must show. Sizes are checked against the data at hand: gray with a width of 1000 would
// need 1000 x 77 = 77,000 bytes but has 7,700.
TEST(TiffLoader, TellsWhyItRefusesFiles)
{
    const std::string gray = EncodeTiff(AddNoise(Gray()));
    TiffFile compressed = AddNoise(Rgb());
    compressed.compression = COMPRESSION_LZW;
    const std::string lzw = EncodeTiff(compressed);
    compressed.compression = COMPRESSION_PACKBITS;
    const std::string packed = EncodeTiff(compressed);
    TiffFile tiled = AddNoise(Gray());
    tiled.tileSize = 64;
    const std::string tiles = EncodeTiff(tiled);
    // One tile covers the whole picture, so a larger tile size needs no more entries in the list
    // of offsets. A tile width of 1 << 26 with a height of 32 makes 2^31 bytes, and two sides of
    // 2^31 would multiply to 0 in 32 bits.
    const std::string tile = EncodeTiff(AddNoise({.width = 30, .height = 30, .tileSize = 32}));
    const std::string bits =
        WithTag(EncodeTiff({.width = 2, .height = 1, .samples = {1, 0}}), TIFFTAG_BITSPERSAMPLE, 1);
    const std::string fax = WithTag(bits, TIFFTAG_COMPRESSION, COMPRESSION_CCITTRLE);
    const std::string rgb = EncodeTiff(AddNoise(Rgb()));
    // With 8,000,000 rows per strip, pictures up to that height need a single strip, so the cases
    // reach the check of the data size instead of failing for missing strips. At one bit per
    // pixel, 40,000 x 40,000 pixels take 200,000,000 bytes.
    const std::string blank =
        WithTag(WithTag(bits, TIFFTAG_COMPRESSION, COMPRESSION_CCITTFAX4), TIFFTAG_ROWSPERSTRIP, 8'000'000);
    // Gray cut at 9 bytes keeps the header of 8 bytes but no directory. One row per strip asks for
    // 77 strips, more than the file lists under tag 273.
    const std::pair<std::string, const char*> cases[] = {
        {gray.substr(0, 9), "Number of strips is 0."},
        {gray.substr(0, gray.size() / 2), "Number of strips is 0."},
        {WithTag(gray, TIFFTAG_BITSPERSAMPLE, 24), "***NOT IMPLEMENTED ** bitsPerSample = 24"},
        {WithTag(gray, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_CIELAB), "Colours in CIE L*a*b* are not supported."},
        {WithTag(rgb, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISWHITE), "3 colours of gray pixels"},
        {WithTag(rgb, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_YCBCR), "Colours in YCbCr are not supported."},
        {WithTag(gray, TIFFTAG_SAMPLEFORMAT, SAMPLEFORMAT_IEEEFP), "Internal error while reading TIFF"},
        {WithTag(EncodeTiff(AddNoise(Gray(16))), TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_PALETTE),
         "16 bits is not supported."},
        {WithTag(gray, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_PALETTE), "The image has no palette."},
        {WithTag(gray, TIFFTAG_ROWSPERSTRIP, 1), "Failed to read strip info from tag 273."},
        {WithTag(lzw, TIFFTAG_SAMPLESPERPIXEL, 2), "Failed to read image data."},
        {WithTag(gray, TIFFTAG_SAMPLESPERPIXEL, 60000), "Internal error while reading TIFF"},
        {WithTag(gray, TIFFTAG_IMAGEWIDTH, 1000), "lie outside of the file."},
        {WithTag(gray, TIFFTAG_IMAGEWIDTH, 0x7FFFFFFF), "pixels cannot be loaded."},
        {WithTag(lzw, TIFFTAG_IMAGEWIDTH, 8'000'000), "too few for the image."},
        {WithTag(gray, TIFFTAG_COMPRESSION, COMPRESSION_THUNDERSCAN), "with 8 bits is not supported."},
        {WithTag(gray, TIFFTAG_COMPRESSION, 32908), "The compression 32908"},
        {WithTag(packed, TIFFTAG_IMAGEWIDTH, 100'000), "too few for the image."},
        {WithTag(fax, TIFFTAG_IMAGEWIDTH, 8'000'000), "too few for the image."},
        {WithTag(WithTag(blank, TIFFTAG_IMAGEWIDTH, 40'000), TIFFTAG_IMAGELENGTH, 40'000), "too few"},
        {WithTag(WithTag(blank, TIFFTAG_IMAGEWIDTH, 10), TIFFTAG_IMAGELENGTH, 8'000'000), "too few"},
        {WithTag(tiles, TIFFTAG_TILEWIDTH, 0x7FFFFFF0), "Failed to read strip info from tag 273."},
        {WithTag(tile, TIFFTAG_TILEWIDTH, 1 << 26), "Failed to read image data."},
        {WithTag(WithTag(tile, TIFFTAG_TILEWIDTH, 0x80000000), TIFFTAG_TILELENGTH, 0x80000000), "Failed to"},
    };
    for (const auto& [file, message] : cases)
    {
        // A new capture for each file keeps the message of an earlier case from satisfying a later
        // one.
        const VykTest::LogCapture log;
        VYKImageLocal image;
        EXPECT_FALSE(Load(file, image)) << message;
        EXPECT_TRUE(log.Contains(message)) << message << testing::PrintToString(log.Lines());
    }
}

/// Each of them decides how the pixels are decoded.
std::string EncodeWithManyTags()
{
    // Compression and predictor are both set so that losing either tag would show: without the
    // predictor, the stored differences would pass for pixels.
    TiffFile file = AddNoise(Rgb());
    file.compression = COMPRESSION_LZW;
    file.predictor = PREDICTOR_HORIZONTAL;
    return EncodeTiff(file);
}

TEST(TiffLoader, TakesNoDamagedTagForAnAbsentOne)
{
    const VykTest::LogCapture log;
    const std::string file = EncodeWithManyTags();
    // A hundred SHORTs do not fit into the 4 bytes of an entry, so 0x7FFFFFFF is taken as an
    // offset far behind the end of the file. The others are a count of zero, a type that TIFF does
    // not define and a type that is no integer. None of them may lead to the default of a missing
    // tag.
    const struct
    {
        std::uint16_t type;
        std::uint32_t count;
    } damages[] = {{TIFF_SHORT, 100}, {TIFF_SHORT, 0}, {99, 1}, {TIFF_FLOAT, 1}};
    for (const int tag : {TIFFTAG_BITSPERSAMPLE, TIFFTAG_COMPRESSION, TIFFTAG_PHOTOMETRIC,
                          TIFFTAG_SAMPLESPERPIXEL, TIFFTAG_PLANARCONFIG, TIFFTAG_PREDICTOR})
        for (const auto& [type, count] : damages)
        {
            const std::string damaged =
                WithTag(file, static_cast<std::uint16_t>(tag), 0x7FFFFFFF, type, count);
            VYKImageLocal image;
            EXPECT_FALSE(Load(damaged, image)) << tag << ", type " << type << ", count " << count;
            if (tag > TIFFTAG_SAMPLESPERPIXEL) continue;  // does not change the type of the image
            // Reached for the tags 258, 259, 262 and 277, on which the description of the image
            // depends, so reading the description alone must fail as well.
            VYKStreamBuffer stream(damaged.data(), damaged.size());
            VYKImageInfo info;
            EXPECT_FALSE(VYKImageInfo_Load(&info, &stream, VYK_FORMAT_TIFF)) << tag;
        }
}

// Goes through the directory entry by entry. A file that ends before an entry must be refused. One
// whose entry has lost its tag number may load only with an unchanged picture, so that a default
// never silently takes the place of a different value.
TEST(TiffLoader, MissesNoTagThatChangesThePicture)
{
    const VykTest::LogCapture log;
    const std::string file = EncodeWithManyTags();
    std::uint32_t directory = 0;
    std::uint16_t count = 0;
    std::memcpy(&directory, &file[4], sizeof(directory));
    std::memcpy(&count, &file[directory], sizeof(count));
    VYKImageLocal whole;
    ASSERT_TRUE(Load(file, whole));
    for (int i = 0; i < count; ++i)
    {
        // The entries of 12 bytes follow the 2-byte count, so entry 3 starts 2 + 36 = 38 bytes
        // into the directory.
        const std::size_t entry = directory + 2 + 12 * i;
        VYKImageLocal image;
        EXPECT_FALSE(Load(file.substr(0, entry), image)) << "ends before entry " << i;
        std::string overwritten = file;
        // Clears only the tag number; type, count and value stay in place.
        overwritten.replace(entry, 2, 2, '\0');
        EXPECT_TRUE(!Load(overwritten, image) || GetSamples(image) == GetSamples(whole))
            << "without entry " << i;
    }
    // Makes an entry of zeros in two steps. WithTag clears type, count and value but leaves the
    // tag, 284 or the bytes 0x1C, 1, by which the search then finds the entry to clear that too.
    // The file must still load, since its channels are interleaved, which is also the default.
    std::string removed = WithTag(file, TIFFTAG_PLANARCONFIG, 0, 0, 0);
    const std::string blankEntry{'\x1C', '\1', 0, 0, 0, 0, 0, 0};
    removed.replace(removed.find(blankEntry, directory), 2, 2, '\0');
    VYKImageLocal image;
    EXPECT_TRUE(Load(removed, image)) << "of a tag that was removed, its blank entry remains";
    EXPECT_TRUE(log.Contains("or the file ends before it."));
}

// Counterpart to the files refused for too few bytes: 4096 x 4096 zeros in one strip shrink to
// very little, and the check must still let them pass. PackBits covers at most 128 bytes with 2,
// so a row of 4096 takes 64 bytes at best.
TEST(TiffLoader, LoadsWellCompressedImages)
{
    const VykTest::LogCapture log;
    for (const int compression : {COMPRESSION_LZW, COMPRESSION_ADOBE_DEFLATE, COMPRESSION_PACKBITS})
    {
        const TiffFile file{.width = 4096,
                            .height = 4096,
                            .compression = static_cast<std::uint16_t>(compression),
                            .rowsPerStrip = 4096,
                            .samples = std::vector<std::uint8_t>(4096 * 4096)};
        VYKImageLocal image;
        EXPECT_TRUE(Load(EncodeTiff(file), image)) << compression;
    }
}

TEST(TiffLoader, StopsWhenCancelled)
{
    const VykTest::LogCapture log;
    CancellableTestable cancel;
    // Cancelled before the first load starts, so even sound files must fail, with and without
    // tiles or separate planes.
    cancel.Cancel();
    for (const std::uint32_t tileSize : {0, 32})
        for (const bool hasSeparatePlanes : {false, true})
        {
            TiffFile file = AddNoise(Rgb());
            file.tileSize = tileSize;
            file.hasSeparatePlanes = hasSeparatePlanes;
            VYKImageLocal image;
            EXPECT_FALSE(Load(EncodeTiff(file), image, TiffSampleFormatPolicy::Keep, &cancel));
        }
}

TEST(TiffLoader, StopsInsideAHugeStrip)
{
    /// Cancels once three quarters of it are read.
    struct Stream : VYKStreamBuffer, Testable
    {
        using VYKStreamBuffer::VYKStreamBuffer;
        bool Read(void* buffer, std::uint64_t size, std::uint64_t& readCount) override
        {
            const bool isRead = VYKStreamBuffer::Read(buffer, size, readCount);
            // Counts what was delivered and not what was asked for; bytes that are read twice
            // count twice.
            total += readCount;
            return isRead;
        }
        // Turns true through the progress of the reading itself, so the test needs neither a
        // second thread nor a timer.
        bool Test() const override { return total > GetSize() / 4 * 3; }

        std::uint64_t total = 0;
    };
    // A single strip holds all 3000 rows, so asking about cancellation only between strips would
    // come too late. PackBits cannot shrink noise, which keeps the strip near its 9,000,000 bytes.
    const std::string file = EncodeTiff(
        AddNoise({.width = 3000, .height = 3000, .compression = COMPRESSION_PACKBITS, .rowsPerStrip = 3000}));
    Stream stream(file.data(), file.size());
    const VykTest::LogCapture log;
    VYKImageLocal image;
    // The same object is the source of the bytes and the test for cancellation.
    EXPECT_FALSE(VYKImageLoader_LibTiff::LoadFrom_OrdinaryTiff(stream, TiffSampleFormatPolicy::Keep,
                                                               LoadMakernote::No, &stream, image));
    // The distance from three quarters to nine tenths leaves room for the piece that is being read
    // when the cancellation takes effect.
    EXPECT_LT(stream.total, file.size() * 9 / 10);
    EXPECT_FALSE(log.Contains("(TIFF)") || log.Contains("Failed to read")) << "the file is sound";
}

// The description must match what a load with Convert gives, which can differ from the type stored
// in the file.
TEST(TiffLoader, DescribesImagesAsTheyAreLoaded)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    for (const auto& path : VykTest::SamplesIn("tiff", {".tif", ".tiff"}))
    {
        if (path.filename() == "bigtiff.tif") continue;
        const std::string file = VykTest::ReadFile(path);
        VYKStreamBuffer stream(file.data(), file.size());
        // Starting at 5 shows that the description is read from the start of the file wherever the
        // stream stands, and that the position is put back afterwards.
        ASSERT_TRUE(stream.Seek(5, VYKStream::kFromStart));
        VYKImageInfo info;
        EXPECT_TRUE(VYKImageInfo_Load(&info, &stream, VYK_FORMAT_TIFF)) << path;
        std::uint64_t position = 0;
        EXPECT_TRUE(stream.Tell(position));
        EXPECT_EQ(position, 5u);

        VYKImageLocal image;
        EXPECT_TRUE(Load(file, image, TiffSampleFormatPolicy::Convert));
        EXPECT_EQ(info, static_cast<const VYKImageInfo&>(image)) << path;
    }
}

/// A TIFF file whose image is a JPEG file of 64 x 48 pixels.
std::string EmbedJpeg(std::uint32_t compression, std::uint32_t photometric, std::uint32_t width)
{
    const std::string jpeg = VykTest::EncodeJpeg(VykTest::MakeJpegPixels(64, 48, 3));
    VYKExifLocal exif;
    // These tags are width, height, bits, compression, photometric interpretation and channels. No
    // strips are listed, so the embedded JPEG file is the only source of pixels.
    const std::pair<int, std::uint32_t> tags[] = {{256, width},       {257, 48},          {258, 8},
                                                  {259, compression}, {262, photometric}, {277, 3}};
    for (const auto& [tag, value] : tags)
        EXPECT_TRUE(exif.SetTagValue({0, tag}, value));
    // Tag 513 stands for the offset of a JPEG file. The raw bytes are too long for the entry, so
    // TIFF keeps them elsewhere and puts their offset into the entry, which is what a reader of
    // this tag looks for.
    EXPECT_TRUE(exif.SetRawTagValue({0, 513}, kPropertyTypeUndefined, {jpeg.begin(), jpeg.end()}));
    VYKMutableStreamBuffer stream;
    EXPECT_TRUE(TiffDumper(exif, stream, nullptr, true).Dump(true));
    return {static_cast<const char*>(stream.GetBuffer()), stream.GetSize()};
}

TEST(TiffLoader, LoadsJpegFilesInside)
{
    const VykTest::LogCapture log;
    // The JPEG file is 64 pixels wide, so a width of 128 would be filled only in part and must be
    // refused.
    const struct
    {
        std::uint32_t compression, photometric, width;
        bool isLoaded;
    } cases[] = {
        {COMPRESSION_OJPEG, PHOTOMETRIC_YCBCR, 64, true},
        {COMPRESSION_NONE, PHOTOMETRIC_YCBCR, 64, true},
        {COMPRESSION_NONE, PHOTOMETRIC_YCBCR, 128, false},
    };
    for (const auto& [compression, photometric, width, isLoaded] : cases)
    {
        VYKImageLocal image;
        EXPECT_EQ(Load(EmbedJpeg(compression, photometric, width), image), isLoaded) << compression << width;
        // A refusal must also leave the image without a size, rather than with the one from the
        // tags.
        EXPECT_EQ(image.GetSize(), isLoaded ? Vyk::Size(64, 48) : Vyk::Size());
    }
    EXPECT_TRUE(log.Contains("The JPEG data is only a part of the image."));
}

}  // namespace
