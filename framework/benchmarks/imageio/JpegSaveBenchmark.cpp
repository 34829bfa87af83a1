/*
 * Times saving a planar 8-bit RGB picture as JPEG through the framework against a plain libjpeg
 * encoder that reads the same planes. One benchmark saves the image in memory directly, the other
 * wraps its pixel data in an image object and saves through that, inside a scoped framework. Both
 * sides of a comparison write to the same path, one over the other, and the benchmark removes the
 * file once the comparison is over.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/PixelDataImage.h>
#include <Vyk/ImageIO/SaveFunctions.h>

#include "Support/NoisyPhoto.h"
#include "Support/Ratio.h"

#include <array>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <stdexcept>

#include <jpeglib.h>

namespace
{

using Photo = NoisyPhoto<std::uint8_t>;

const std::string kPath = std::filesystem::temp_directory_path() / "vyk-benchmark-save.jpg";

VYKImageLocal MakeImage()
{
    const Photo photo;
    VYKImageLocal image;
    VYKImage_Create(&image, Photo::kWidth, Photo::kHeight, Vyk::kSampleType8u, Vyk::kSampleLayoutRGB_Planar,
                    nullptr, "");
    // The photo holds interleaved samples and the image wants planes, so sample (y * width + x) *
    // 3 + channel goes to its own plane: green of x = 2, y = 0 is sample 7.
    for (int channel = 0; channel < 3; ++channel)
        for (int y = 0; y < Photo::kHeight; ++y)
        {
            auto* row = static_cast<std::uint8_t*>(image.GetChannelBufferAddress(channel)) +
                        std::ptrdiff_t{y} * image.GetRowByteSize();
            for (int x = 0; x < Photo::kWidth; ++x)
                row[x] = photo.samples[(std::size_t(y) * Photo::kWidth + x) * 3 + channel];
        }
    return image;
}

/// What a user of libjpeg writes who has planes.
void SaveWithLibjpeg(const VYKImage& image)
{
    const std::unique_ptr<std::FILE, decltype(&std::fclose)> file(std::fopen(kPath.c_str(), "wb"),
                                                                  &std::fclose);
    jpeg_error_mgr errors;
    jpeg_compress_struct codec;
    // The error manager has to be in place before jpeg_create_compress, which already reports
    // failures through it.
    codec.err = jpeg_std_error(&errors);
    jpeg_create_compress(&codec);
    jpeg_stdio_dest(&codec, file.get());
    codec.image_width = Photo::kWidth;
    codec.image_height = Photo::kHeight;
    codec.input_components = 3;
    codec.in_color_space = JCS_RGB;
    // The defaults depend on in_color_space, so that is set before. Quality and sampling come
    // after, or this call would overwrite them.
    jpeg_set_defaults(&codec);
    jpeg_set_quality(&codec, 90, TRUE);
    // By default libjpeg samples luminance 2 by 2 against 1 by 1 for colour, which halves the
    // colour resolution both ways. A factor of 1 keeps all three components at full size.
    codec.comp_info[0].h_samp_factor = codec.comp_info[0].v_samp_factor = 1;
    jpeg_start_compress(&codec, TRUE);
    std::vector<JSAMPLE> row(Photo::kRowSamples);
    for (int y = 0; y < Photo::kHeight; ++y)
    {
        // libjpeg is given interleaved rows here, so gathering each row from the planes is part of
        // the measured time.
        for (int channel = 0; channel < 3; ++channel)
        {
            const auto* from = static_cast<const JSAMPLE*>(image.GetChannelBufferAddress(channel)) +
                               std::ptrdiff_t{y} * image.GetRowByteSize();
            for (int x = 0; x < Photo::kWidth; ++x)
                row[x * 3 + channel] = from[x];
        }
        JSAMPROW samples = row.data();
        jpeg_write_scanlines(&codec, &samples, 1);
    }
    // Flushes the last coded data to the file, so it must run before the codec is destroyed and
    // the file closed.
    jpeg_finish_compress(&codec);
    jpeg_destroy_compress(&codec);
}

void Check(bool isSaved)
{
    if (!isSaved) throw std::runtime_error("The image cannot be saved.");
}

void SaveFromMemory(benchmark::State& state)
{
    const VYKImageLocal image = MakeImage();
    CompareTimes(
        state, [&] { Check(VYKImage_Save(image, kPath, 1 | 16384)); }, [&] { SaveWithLibjpeg(image); });
    std::filesystem::remove(kPath);
}

/// The same through the interface for hosts, from tiles.
void SaveImage(benchmark::State& state)
{
    // Declared first and so destroyed last, after the image objects below.
    const Vyk::ScopedFramework framework;
    const VYKImageLocal planes = MakeImage();
    const Vyk::SharedPtr image(Vyk::CreateImageFromPixelData(*planes.GetPixelData()));
    CompareTimes(
        state, [&] { Check(image->SaveDeduceFormat(kPath, {}, nullptr, nullptr)); },
        [&] { SaveWithLibjpeg(planes); });
    std::filesystem::remove(kPath);
}

}  // namespace

BENCHMARK(SaveFromMemory)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(7);
BENCHMARK(SaveImage)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(7);
