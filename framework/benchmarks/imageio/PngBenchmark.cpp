/*
 * Times loading a PNG through the framework against a plain libpng reader, for 8-bit and 16-bit
 * samples. The test file is written once with libpng before the comparison, then both sides decode
 * it from disk again on every run, and it is removed at the end. The sample type is a template
 * argument that sets the bit depth of the file and the size of the read buffer.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/LoadFunctions.h>

#include "Support/NoisyPhoto.h"
#include "Support/Ratio.h"

#include <cstdio>
#include <filesystem>
#include <memory>
#include <stdexcept>
#include <string>

#include <png.h>

namespace
{

using File = std::unique_ptr<std::FILE, decltype(&std::fclose)>;

const std::string kPath = std::filesystem::temp_directory_path() / "vyk-benchmark.png";

template <class Sample>
void WriteWithLibpng()
{
    const NoisyPhoto<Sample> photo;
    const File file(std::fopen(kPath.c_str(), "wb"), &std::fclose);
    png_structp codec = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(codec);
    png_init_io(codec, file.get());
    png_set_compression_level(codec, 1);
    // The bit depth follows from the sample type: 8 for one byte, 16 for two.
    png_set_IHDR(codec, info, photo.kWidth, photo.kHeight, 8 * sizeof(Sample), PNG_COLOR_TYPE_RGB,
                 PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_write_info(codec, info);
    for (int y = 0; y < photo.kHeight; ++y)
        png_write_row(codec,
                      reinterpret_cast<png_const_bytep>(&photo.samples[std::size_t(y) * photo.kRowSamples]));
    png_write_end(codec, info);
    png_destroy_write_struct(&codec, &info);
}

/// What a user of libpng writes.
template <class Sample>
void LoadWithLibpng()
{
    using Photo = NoisyPhoto<Sample>;
    const File file(std::fopen(kPath.c_str(), "rb"), &std::fclose);
    png_structp codec = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(codec);
    png_init_io(codec, file.get());
    png_read_info(codec, info);
    // PNG stores 16-bit samples with the high byte first, and this turns them into little-endian
    // ones while reading. It has no effect on 8-bit files.
    png_set_swap(codec);
    // The buffer is left uninitialised, so no time for zeroing it is counted against libpng.
    const auto pixels =
        std::make_unique_for_overwrite<Sample[]>(std::size_t{Photo::kRowSamples} * Photo::kHeight);
    for (int y = 0; y < Photo::kHeight; ++y)
        png_read_row(codec, reinterpret_cast<png_bytep>(pixels.get() + std::size_t(y) * Photo::kRowSamples),
                     nullptr);
    // Nothing else reads the pixels, so this keeps the compiler from treating them as unused.
    benchmark::DoNotOptimize(pixels.get());
    png_read_end(codec, nullptr);
    png_destroy_read_struct(&codec, &info, nullptr);
}

template <class Sample>
void LoadPng(benchmark::State& state)
{
    WriteWithLibpng<Sample>();
    // A fresh image on each run makes the allocation part of the load, as it is on the libpng
    // side.
    const auto load = [] {
        VYKImageLocal image;
        if (!VYKImage_Load(image, kPath, nullptr, nullptr))
            throw std::runtime_error("The image cannot be loaded.");
    };
    CompareTimes(state, load, LoadWithLibpng<Sample>);
    std::filesystem::remove(kPath);
}

}  // namespace

BENCHMARK(LoadPng<std::uint8_t>)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK(LoadPng<std::uint16_t>)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);
