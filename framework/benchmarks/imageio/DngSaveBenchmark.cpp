/*
 * Times the writing of two kinds of DNG file against reads that serve as a yardstick. SaveDng
 * makes its images in memory, writes them and lets LibRaw unpack the result. ExportRawDng first
 * encodes an input file, loads its pixels once and then writes a new file from both. All files lie
 * in a temporary folder that lives as long as the benchmark.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Log/Log.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/Dng/RawDngExport.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/ImageIO/PixelDataImage.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Support/DngFile.h"
#include "Support/Ratio.h"
#include "Support/RawPixels.h"
#include "Support/TemporaryFolder.h"

#include <stdexcept>

#include <libraw/libraw.h>

namespace
{

constexpr int kWidth = 6000;
constexpr int kHeight = 4000;

// Throwing stops the run, so a failed read or write does not end up among the times.
void Require(bool isDone)
{
    if (!isDone) throw std::runtime_error("The file cannot be written or read.");
}

Vyk::SharedPtr<Vyk::Image> MakeImage(int width, int height)
{
    // All three planes point to the same samples, so red, green and blue are equal and memory for
    // one plane is enough. The pixel data does not own them, so the mosaic has to live until the
    // image has been created. Rows are 2 * width bytes apart.
    const VykTest::Mosaic plane = VykTest::MakeMosaic(width, height, 15);
    const void* const planes[] = {plane.samples.data(), plane.samples.data(), plane.samples.data()};
    const auto pixels = Vyk::PixelData::CreateNoOwnership(
        planes, 3, Vyk::kSampleType16s, Vyk::kSampleLayoutRGB_Planar, width, height, 2 * width);
    Vyk::Exif exif;
    exif.SetValue(Vyk::Exif::kMetaDataVykBodyTypeKey, static_cast<unsigned int>(Canon5D));
    return Vyk::SharedPtr(Vyk::CreateImageFromPixelData(*pixels, exif));
}

/// No library that a host could pick writes such files. So the measure is how long LibRaw takes to read it.
void SaveDng(benchmark::State& state)
{
    const Vyk::ScopedFramework framework;
    Vyk::SetCurrentLogger(nullptr);
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("photo.dng");
    const auto image = MakeImage(kWidth, kHeight);
    // The smaller images keep the 3:2 shape: 1024 * 2 / 3 rounds to 683, and 256 * 2 / 3 to 171.
    const auto preview = MakeImage(1024, 683);
    const auto thumbnail = MakeImage(256, 171);
    const auto save = [&] {
        Require(image->SaveAsDNG(*preview, *thumbnail, path, {}, {}, nullptr, nullptr));
    };
    // Reads the file that save has written, so it relies on CompareTimes calling save first. It
    // decodes the raw samples and does not develop them into a picture.
    const auto unpack = [&] {
        LibRaw libraw;
        Require(libraw.open_file(path.c_str()) == LIBRAW_SUCCESS && libraw.unpack() == LIBRAW_SUCCESS);
    };
    CompareTimes(state, save, unpack);
}

/// Against the load of the four frames of the input.
void ExportRawDng(benchmark::State& state)
{
    const Vyk::ScopedFramework framework;
    Vyk::SetCurrentLogger(nullptr);
    const VykTest::TemporaryFolder folder;
    const std::string input = folder.File("in.dng");
    const VykTest::DngImage frame{.width = kWidth,
                                  .height = kHeight,
                                  .bits = 12,
                                  .compression = 7,
                                  .tileWidth = 256,
                                  .tileHeight = 256,
                                  .jpegComponents = 2,
                                  .samples = VykTest::MakeMosaic(kWidth, kHeight, 12).samples,
                                  .tags = {{271, "Ravlen"}, {272, "Ravlen"}}};
    // The file holds the same frame four times: load gets one as the image and demands the other
    // three in the list.
    VykTest::WriteFile(input, VykTest::EncodeDng(std::vector(4, frame)));
    const auto load = [&] {
        VYKImageLocal image;
        VYKAdditionalImages others;
        Require(VYKImage_Load(image, input, nullptr, &others) && others.size() == 3);
        return image;
    };
    // Loaded before the timing, so the export is measured without the making of its pixels.
    const VYKImageLocal denoised = load();
    const auto write = [&] {
        Require(Vyk::VykDNGGRawExport(input, folder.File("out.dng"), denoised, nullptr, nullptr));
    };
    CompareTimes(state, write, load);
}

}  // namespace

BENCHMARK(SaveDng)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK(ExportRawDng)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);
