/*
 * Times the loading of a large JPEG file against a plain libjpeg loop, for baseline and
 * progressive files. JpegFile writes the noisy picture before the timing and removes it
 * afterwards. LoadIntoMemory measures the load into a single image object, LoadFullImage the one
 * behind the host interface. Both are set against LoadWithLibjpeg, which also splits the pixels
 * into planes.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/ImageIO/LoadImage.h>

#include "Support/Ratio.h"

#include <array>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <random>
#include <stdexcept>
#include <string>
#include <vector>

#include <jpeglib.h>

namespace
{

constexpr int kWidth = 6000;
constexpr int kHeight = 4000;
constexpr int kChannels = 3;

using File = std::unique_ptr<std::FILE, decltype(&std::fclose)>;

/// A noisy image of 24 megapixels in a temporary file.
class JpegFile
{
public:
    explicit JpegFile(bool isProgressive)
        : path_(std::filesystem::temp_directory_path() /
                ("vyk-benchmark-" + std::to_string(isProgressive) + ".jpg"))
    {
        // Declared before the codec and closed at the end of the constructor, after
        // jpeg_finish_compress has written out the rest of the data.
        const File file(std::fopen(path_.c_str(), "wb"), &std::fclose);
        jpeg_error_mgr errors;
        jpeg_compress_struct codec;
        codec.err = jpeg_std_error(&errors);
        jpeg_create_compress(&codec);
        jpeg_stdio_dest(&codec, file.get());
        codec.image_width = kWidth;
        codec.image_height = kHeight;
        codec.input_components = kChannels;
        codec.in_color_space = JCS_RGB;
        // The defaults depend on the input colour space, which must be set before. They would
        // overwrite the quality and the progression, so those come after.
        jpeg_set_defaults(&codec);
        jpeg_set_quality(&codec, 90, TRUE);
        if (isProgressive) jpeg_simple_progression(&codec);
        jpeg_start_compress(&codec, TRUE);
        std::minstd_rand random;
        std::vector<JSAMPLE> row(kWidth * kChannels);
        for (int y = 0; y < kHeight; ++y)
        {
            for (std::size_t i = 0; i < row.size(); ++i)
                row[i] = static_cast<JSAMPLE>(i / 120 + static_cast<std::size_t>(y) / 40 + random() % 24);
            // libjpeg takes an array of row pointers; here it has one entry.
            JSAMPROW samples = row.data();
            jpeg_write_scanlines(&codec, &samples, 1);
        }
        jpeg_finish_compress(&codec);
        jpeg_destroy_compress(&codec);
    }
    ~JpegFile() { std::filesystem::remove(path_); }

    std::string Path() const { return path_.string(); }

private:
    std::filesystem::path path_;
};

/// What a user of libjpeg writes.
void LoadWithLibjpeg(const std::string& path)
{
    const File file(std::fopen(path.c_str(), "rb"), &std::fclose);
    jpeg_error_mgr errors;
    jpeg_decompress_struct codec;
    // With the standard handler a fatal libjpeg error ends the process, so no return values are
    // looked at here.
    codec.err = jpeg_std_error(&errors);
    jpeg_create_decompress(&codec);
    jpeg_stdio_src(&codec, file.get());
    jpeg_read_header(&codec, TRUE);
    jpeg_start_decompress(&codec);
    std::array<std::unique_ptr<JSAMPLE[]>, kChannels> planes;
    // The planes have the size of the files that JpegFile writes, whatever the header says. This
    // form of new leaves the samples unset, so no time goes into clearing them.
    for (auto& plane : planes)
        plane.reset(new JSAMPLE[std::size_t{kWidth} * kHeight]);
    std::vector<JSAMPLE> row(kWidth * kChannels);
    while (codec.output_scanline < codec.output_height)
    {
        // Taken before the read, for jpeg_read_scanlines moves output_scanline on.
        const std::size_t first = std::size_t{codec.output_scanline} * kWidth;
        JSAMPROW samples = row.data();
        jpeg_read_scanlines(&codec, &samples, 1);
        // Splits the interlaced row: the green sample of pixel 2 is row[2 * 3 + 1] and goes to
        // planes[1][first + 2].
        for (int channel = 0; channel < kChannels; ++channel)
            for (int x = 0; x < kWidth; ++x)
                planes[channel][first + x] = row[x * kChannels + channel];
    }
    benchmark::DoNotOptimize(planes);
    jpeg_finish_decompress(&codec);
    jpeg_destroy_decompress(&codec);
}

void Check(bool isLoaded)
{
    if (!isLoaded) throw std::runtime_error("The image cannot be loaded.");
}

/// Argument: whether the file is progressive.
void LoadIntoMemory(benchmark::State& state)
{
    // Encoding happens here, outside the measured rounds.
    const JpegFile file(state.range(0) != 0);
    const auto load = [&] {
        // The image dies within the round, so freeing it counts, as it does for the planes of the
        // yardstick.
        VYKImageLocal image;
        Check(VYKImage_Load(image, file.Path(), nullptr, nullptr));
    };
    CompareTimes(state, load, [&] { LoadWithLibjpeg(file.Path()); });
}

/// The same through the interface for hosts, which gives tiles.
void LoadFullImage(benchmark::State& state)
{
    // Declared first, so it outlives the images that the rounds load.
    const Vyk::ScopedFramework framework;
    const JpegFile file(state.range(0) != 0);
    const auto load = [&] {
        const Vyk::SharedPtr image(Vyk::LoadFullImage(file.Path(), {}, nullptr, nullptr));
        Check(static_cast<bool>(image));
    };
    CompareTimes(state, load, [&] { LoadWithLibjpeg(file.Path()); });
}

}  // namespace

// Registers a benchmark twice, for a baseline file (0) and a progressive one (1). With seven
// iterations the median is the fourth time in order.
#define VYK_COMPARE(name)               \
    BENCHMARK(name)                     \
        ->ArgName("progressive")        \
        ->Arg(0)                        \
        ->Arg(1)                        \
        ->UseManualTime()               \
        ->Unit(benchmark::kMillisecond) \
        ->Iterations(7)

VYK_COMPARE(LoadIntoMemory);
VYK_COMPARE(LoadFullImage);
