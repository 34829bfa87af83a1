/*
 * Checks the export that adds a raw frame to an existing DNG file, or replaces the one it added
 * before. MakeImages describes an input file with a preview and four frames; Export of the fixture
 * turns an input file and a new frame into output_ and leaves the outcome in status_. The results
 * are read back with the loader, LibRaw, LibTiff and ExifTool, so that the writer is not checked
 * by its own library alone. Failures must leave a former output file as it was. The last test
 * checks how error numbers become export codes.
 */
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/Dng/RawDngExport.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Platform/DngCameraProfile.h>

#include "ImageIO/Dng/RawDngExportStatus.h"
#include "ImageIO/Dng/TiffReader.h"
#include "Metadata/DNG/DngFile.h"
#include "Metadata/DNG/DngProfileBytes.h"
#include "Platform/Dng/DngTiles.h"
#include "Support/DngFile.h"
#include "Support/ExifTool.h"
#include "Support/LogCapture.h"
#include "Support/RawPixels.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"
#include "Support/TestImage.h"

#include <gtest/gtest.h>

using namespace Vyk;
using namespace VykTest;

namespace
{

using Code = GRawExportErrorCode;

// Neither tiles of 128 x 32 nor strips of 7 or 32 rows divide this size, so the last ones are
// partial: 300 = 2 * 128 + 44 and 40 = 32 + 8.
constexpr int kWidth = 300;
constexpr int kHeight = 40;

/// A JPEG preview of two strips, then four frames, each stored in another way.
std::vector<DngImage> MakeImages()
{
    std::vector<DngImage> images{
        {.channels = 3,
         .bits = 8,
         .compression = 34892,
         .tileHeight = 32,
         .tags = {{254, 4, {1}}, {259, 3, {7}}, {262, 3, {6}}, {271, "Ravlen"}, {272, "Ravlen"}}},
        {.bits = 12,
         .compression = 7,
         .tileWidth = 128,
         .tileHeight = 32,
         .tags = {{51009, 7, {0, 0, 0, 0}}}},
        {.bits = 12, .tileHeight = 7},
        {.bits = 16},
        {.bits = 16, .compression = 8, .predictor = 2}};
    // The noise stays in the samples of each description, where the tests find what the loader
    // should return.
    for (DngImage& image : images)
    {
        image.width = kWidth;
        image.height = kHeight;
        image = AddNoise(image);
    }
    return images;
}

Image16u MakeFrame(const Mosaic& mosaic)
{
    return {kSampleType16u, kSampleLayoutY, mosaic.width, mosaic.height, mosaic.samples};
}

/// The compressed data of the first image.
std::vector<std::string> GetFirstBlocks(const std::string& file)
{
    VYKStreamBuffer buffer(file.data(), file.size());
    dng_vyk_stream stream(buffer);
    std::vector<std::string> blocks;
    // The blocks are cut out undecoded, so equal lists mean that the export copied the preview
    // without compressing it again, wherever it now lies.
    for (const dng_tile& tile : ListTiles(dng_info(stream).fIFD.front(), stream))
        blocks.push_back(file.substr(tile.offset, tile.byteCount));
    return blocks;
}

class RawDngExport : public testing::Test
{
protected:
    bool Export(const std::string& input, const VYKImage& frame)
    {
        return VykDNGGRawExport(input, output_, frame, &status_, nullptr);
    }

    // The main image comes first, then the others in their order. The conversions are off, so that
    // the samples compare as they were stored.
    static std::vector<Mosaic> LoadFrames(const std::string& path)
    {
        VYKImageLocal main;
        VYKAdditionalImages others;
        EXPECT_TRUE(VYKImage_Load_FullOptions(main, path, ConvertYToRGB::No, SeparateChannels::No,
                                              ConvertTo16s::No, nullptr, &others));
        std::vector<Mosaic> frames{GetMosaic(main)};
        for (const auto& other : others)
            frames.push_back(GetMosaic(*other));
        return frames;
    }

    const ScopedFramework framework_;
    LogCapture log_;
    const TemporaryFolder folder_;
    // folder_ has to be declared before both paths, since they are made from it during
    // construction.
    const std::string input_ = folder_.File("in.dng");
    const std::string output_ = folder_.File("out.dng");
    StatusTemplate<Code> status_;
};

TEST_F(RawDngExport, AddsOneFrameAndReplacesItLater)
{
    for (const bool isBigEndian : {false, true})
    {
        const std::vector<DngImage> images = MakeImages();
        WriteFile(input_, EncodeDng(images, isBigEndian));
        std::vector<Mosaic> frames;
        for (std::size_t i = 1; i < images.size(); ++i)
            frames.push_back({kWidth, kHeight, images[i].samples});
        // Room for the exported frame, which the loop below fills: the loader gives it after the
        // four of the input.
        frames.emplace_back();

        // The second round reads the file that it writes. The frame of 14 bits must take the place
        // of the one of 12, so there are still five frames and not six.
        for (const auto& [input, bits] : {std::pair(input_, 12), std::pair(output_, 14)})
        {
            frames.back() = MakeMosaic(kWidth, kHeight, bits);
            // A failure set beforehand shows that the export itself writes NoError.
            status_.code = Code::Failure;
            ASSERT_TRUE(Export(input, MakeFrame(frames.back()))) << status_.fullMessage;
            EXPECT_EQ(status_.code, Code::NoError);
            EXPECT_TRUE(LoadFrames(output_) == frames);
            EXPECT_TRUE(DecodeWithLibRaw(ReadFile(output_)) == frames.front());
            EXPECT_EQ(GetFirstBlocks(ReadFile(output_)), GetFirstBlocks(ReadFile(input_)));
            // 512 bytes are 256 samples, less than the 300 of the first row.
            const auto* const firstRow = reinterpret_cast<const char*>(frames.back().samples.data());
            EXPECT_EQ(ReadFirstBlockWithLibTiff(output_, 4).substr(0, 512), std::string(firstRow, 512));

            Exif exif;
            ASSERT_TRUE(exif.Load(output_, {}, nullptr, nullptr));
            EXPECT_EQ(exif.GetValue("M:19").AsInt(), 5);
            EXPECT_EQ(exif.GetValue(Exif::kMetaDataMakerKey).AsString(), "Vyk");
            EXPECT_TRUE(exif.HasKey("0:330:0:51009"));
        }
    }
}

TEST_F(RawDngExport, MovesProfilesAlong)
{
    dng_camera_profile profile;
    profile.name = "Extra";
    profile.illuminants[0] = {.lightSource = 21, .colorMatrix = dng_matrix(3, 3)};
    std::vector<DngImage> images = MakeImages();
    images[0].tags.push_back({50933, 4, {0}});
    // The profile is appended behind the file, so its offset is the size of the file. The tag is
    // already there with a 0 when the size is taken; putting in the real number does not change
    // the length.
    images[0].tags.back().numbers = {static_cast<double>(EncodeDng(images).size())};
    WriteFile(input_, EncodeDng(images) + GetDcpBytes(profile));
    ASSERT_TRUE(Export(input_, MakeFrame(MakeMosaic(kWidth, kHeight, 12))));
    Exif exif;
    ASSERT_TRUE(exif.Load(output_, {}, nullptr, nullptr));
    ASSERT_TRUE(exif.GetInternalExif()->GetCameraProfile());
    EXPECT_EQ(exif.GetInternalExif()->GetCameraProfile()->name, "Extra");
}

TEST_F(RawDngExport, RefusesToMultiplyAProfile)
{
    dng_camera_profile profile;
    profile.illuminants[0] = {.lightSource = 21, .colorMatrix = dng_matrix(3, 3)};
    std::vector<DngImage> images = MakeImages();
    images[0].tags.push_back({50933, 4, std::vector<double>(1000)});
    // All 1000 offsets lead to the same profile. The export refuses to write it out 1000 times and
    // keeps the old file.
    std::ranges::fill(images[0].tags.back().numbers, static_cast<double>(EncodeDng(images).size()));
    WriteFile(input_, EncodeDng(images) + GetDcpBytes(profile));
    WriteFile(output_, "old");
    EXPECT_FALSE(Export(input_, MakeFrame(MakeMosaic(kWidth, kHeight, 12))));
    EXPECT_EQ(status_.code, Code::UnsupportedDng);
    EXPECT_TRUE(ReadFile(output_) == "old");
}

TEST_F(RawDngExport, KeepsWhatRealFilesTell)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    VYK_SKIP_WITHOUT_EXIFTOOL();
    const std::string input = Sample("dng/testcam-32x32.dng");
    ASSERT_TRUE(Export(input, MakeFrame(MakeMosaic(32, 32, 12)))) << status_.fullMessage;
    EXPECT_TRUE(DecodeWithLibRaw(ReadFile(output_)) == DecodeWithLibRaw(ReadFile(input)));
    // Left out is what the export has to change: offsets move with the data, and the maker becomes
    // its own, as the first test shows.
    const std::string tags =
        "-s -IFD0:all -ExifIFD:all -XMP:all --Make --*Offsets --DNG*Version --MakerNoteSafety ";
    EXPECT_EQ(RunExifTool(tags + output_), RunExifTool(tags + "'" + input + "'"));
}

TEST_F(RawDngExport, LeavesTheOldFileAfterAFailure)
{
    WriteFile(output_, "old");
    const Image16u frame = MakeFrame(MakeMosaic(kWidth, kHeight, 12));
    // Exports twice, since the status may also be null; only the second call fills status_.
    const auto expectFailure = [&](const std::string& file, const VYKImage& image, Code code,
                                   const char* text) {
        WriteFile(input_, file);
        EXPECT_FALSE(VykDNGGRawExport(input_, output_, image, nullptr, nullptr));
        EXPECT_FALSE(Export(input_, image));
        EXPECT_EQ(status_.code, code) << text;
        EXPECT_EQ(status_.message, text);
        EXPECT_EQ(ReadFile(output_), "old");
    };
    const auto change = [](std::size_t image, const DngTagValue& tag) {
        std::vector<DngImage> images = MakeImages();
        images[image].tags.push_back(tag);
        return EncodeDng(images);
    };
    expectFailure("no image at all", frame, Code::BadFormat, "DNG Exception");
    expectFailure(change(0, {50706, 1, {0}}), frame, Code::Failure, "not a valid DNG image, cannot parse");
    expectFailure(change(0, {50706, 1, {1, 0, 0, 0}}), frame, Code::UnsupportedDng, "DNG Exception");
    expectFailure(EncodeDng({MakeImages()[0]}), frame, Code::Failure, "no RAW image found in file");
    expectFailure(change(3, {273, 4, {1e9}}), frame, Code::EndOfFile, "DNG Exception");
    expectFailure(change(4, {273, 4, {2}}), frame, Code::BadFormat, "DNG Exception");
    expectFailure(change(2, {279, 4, std::vector<double>(1000, 1000)}), frame, Code::UnsupportedDng,
                  "DNG Exception");
    // Four frames leave a place for one more, as the first test shows. A file that has five
    // already is refused.
    std::vector<DngImage> fiveFrames = MakeImages();
    fiveFrames.push_back(fiveFrames.back());
    expectFailure(EncodeDng(fiveFrames), frame, Code::Failure, "no place for another RAW image in file");
    expectFailure(change(2, {254, 4, {1}}), frame, Code::Failure, "error while adding preview image");
    // The context of the last failure names the image at index 2, which the tag turned into a
    // preview.
    EXPECT_TRUE(status_.context.ends_with(" [ ifdIndex=2 dngInfo.fIFD.size()=5 ]\n")) << status_.context;

    const std::string good = EncodeDng(MakeImages());
    expectFailure(good, VYKImageLocal(), Code::Failure, "error while adding full image");
    expectFailure(good, Image16u(kSampleType16u, kSampleLayoutRGB_Interlaced, 2, 2, {1}), Code::Failure,
                  "error while adding full image");
    EXPECT_FALSE(VykDNGGRawExport(input_, folder_.File("none/out.dng"), frame, &status_, nullptr));
    EXPECT_EQ(status_.code, Code::CannotOpenFile);
}

TEST(RawDngExportStatus, MapsTheErrorsOfTheDngLayer)
{
    // From 100003 to 100015 the cases fit the error less 100002, so 100010 gives 8. Just outside,
    // 99999 and 100016 become 1, and 0 stays 0.
    const std::pair<int, int> cases[] = {{0, 0},      {99999, 1},   {100003, 1}, {100004, 2},
                                         {100010, 8}, {100015, 13}, {100016, 1}};
    for (const auto& [error, code] : cases)
        EXPECT_EQ(static_cast<int>(ToGRawExportErrorCode(error)), code);
}

}  // namespace
