/*
 * Times loading raw camera files through the framework against LibRaw, and measures how much
 * memory a full image load needs. Except for one sample read from disk, the files are synthesised
 * from a 6000 by 4000 mosaic by a maker function, which is passed to the benchmark together with
 * the file extension. A RawFile object writes the result to the temporary folder, keeps a
 * framework alive meanwhile and deletes the file at the end, so making the file is not timed.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Log/Log.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/ImageIO/LoadImage.h>

#include "ImageIO/RawLoaders/NefHuffman.h"
#include "Support/Cr3File.h"
#include "Support/DngFile.h"
#include "Support/PeakMemory.h"
#include "Support/Ratio.h"
#include "Support/RawFormats.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>
#include <string>

#include <libraw/libraw.h>

using VykTest::Mosaic;

namespace
{

constexpr int kWidth = 6000;
constexpr int kHeight = 4000;

/// A file of the framework that it runs in.
class RawFile
{
public:
    RawFile(const char* extension, std::string (*make)())
        : path_(std::filesystem::temp_directory_path() / ("vyk-benchmark" + std::string(extension)))
    {
        // The files lack much that a camera tells.
        Vyk::SetCurrentLogger(nullptr);
        // The maker runs here, once per benchmark, with the framework member already constructed.
        VykTest::WriteFile(path_, make());
    }
    // A copy would delete the file in its destructor while the other object still needs it.
    RawFile(const RawFile&) = delete;
    RawFile& operator=(const RawFile&) = delete;
    ~RawFile() { std::filesystem::remove(path_); }

    const std::string& GetPath() const { return path_; }

private:
    // Declared before the path so that it is constructed first and outlives it.
    const Vyk::ScopedFramework framework_;
    const std::string path_;
};

/// Loads the file against LibRaw, which does not scale the samples.
void LoadRaw(benchmark::State& state, const char* extension, std::string (*make)())
{
    const RawFile file(extension, make);
    const std::string& path = file.GetPath();
    const auto load = [&] {
        VYKImageLocal image;
        if (!VYKImage_Load(image, path, nullptr, nullptr))
            throw std::runtime_error("The image cannot be loaded.");
    };
    const auto loadWithLibRaw = [&] {
        // A new LibRaw object on each run repeats opening and decoding. unpack stops at the raw
        // samples and does no demosaicing.
        LibRaw libraw;
        if (libraw.open_file(path.c_str()) != LIBRAW_SUCCESS || libraw.unpack() != LIBRAW_SUCCESS)
            throw std::runtime_error("LibRaw cannot load the image.");
    };
    CompareTimes(state, load, loadWithLibRaw);
}

/// The ratio is the memory that a load takes in a process that has loaded many, over that of the image.
void HoldFullImage(benchmark::State& state, const char* extension, std::string (*make)())
{
    const RawFile file(extension, make);
    const auto load = [&] {
        // The temporary SharedPtr is gone once the condition has been evaluated, so one image is
        // not still held when the next load begins.
        if (!Vyk::SharedPtr(Vyk::LoadFullImage(file.GetPath(), {}, nullptr, nullptr)))
            throw std::runtime_error("The image cannot be loaded.");
    };
    const long before = VykTest::RestartPeakMemory();
    for (auto iteration : state)
    {
        // Restarting the peak before each load means that the value read after the loop belongs to
        // the last load, when the earlier ones have already left their mark on the process.
        VykTest::RestartPeakMemory();
        load();
    }
    // The divisor is 2 * 6000 * 4000 = 48000000 bytes, so a peak 96000000 above the starting level
    // gives a ratio of 2.
    state.counters["ratio"] =
        static_cast<double>(VykTest::GetPeakMemory() - before) / (sizeof(std::int16_t) * kWidth * kHeight);
}

std::string MakeCompressedNef()
{
    // The 14 bits appear three times, in the mosaic, the codes and the file header, and have to
    // agree.
    const Mosaic mosaic = VykTest::MakeMosaic(kWidth, kHeight, 14);
    const VykTest::DifferenceCoding coding{Vyk::MakeNefCodes(Vyk::NefCodes::Lossless, 14),
                                           {{{2000, 2010}, {2020, 2030}}}};
    const std::string table = VykTest::MakeNefLinearization("\x46\x30");
    return MakeNef(mosaic, {.bits = 14, .linearization = table}, EncodeDifferences(mosaic, coding));
}

std::string MakePackedNef()
{
    // At 12 bits a row of 6000 samples takes exactly 9000 bytes.
    const Mosaic mosaic = VykTest::MakeMosaic(kWidth, kHeight, 12);
    return MakeNef(mosaic, {.compression = 1}, VykTest::PackHighestBitFirst(mosaic.samples, 12));
}

std::string MakeCompressedPef()
{
    const Mosaic mosaic = VykTest::MakeMosaic(kWidth, kHeight, 14);
    const std::string data = VykTest::EncodeDifferences(mosaic, {VykTest::GetPefCodes()});
    return MakePef(mosaic, 14, 65535, {data}, VykTest::GetPefTable());
}

std::string MakeCompressedOrf()
{
    const Mosaic mosaic = VykTest::MakeMosaic(kWidth, kHeight, 12);
    return MakeOrf(mosaic, 16, EncodeOlympus(mosaic));
}

std::string MakeSlicedCr2()
{
    const Mosaic mosaic = VykTest::MakeMosaic(kWidth, kHeight, 14);
    // The slice widths add up to the 6000 columns of the mosaic. The same description goes to the
    // encoder and to the file, so that the header matches the data.
    const VykTest::Cr2 cr2{.slices = {2000, 2000, 2000}};
    return MakeCr2(mosaic, cr2, EncodeCr2(mosaic, cr2));
}

std::string MakeLosslessCr3()
{
    // With a tile width of 3008, the 6000 columns need two tiles.
    return MakeCr3(VykTest::MakeMosaic(kWidth, kHeight, 14), {.tileWidth = 3008});
}
std::string MakeLossyCr3()
{
    return MakeCr3(VykTest::MakeMosaic(kWidth, kHeight, 14),
                   {.levels = 3, .tileWidth = 3008, .quantisation = 20});
}

std::string MakeDng(const VykTest::DngImage& form)
{
    // The caller's form supplies compression and tiling. Size, bits and samples are overwritten
    // here, so setting them in the form has no effect.
    VykTest::DngImage image = form;
    image.width = kWidth;
    image.height = kHeight;
    image.bits = 14;
    image.samples = VykTest::MakeMosaic(kWidth, kHeight, image.bits).samples;
    return VykTest::EncodeDng({image});
}

std::string MakePackedDng() { return MakeDng({}); }
std::string MakeLosslessDng()
{
    // Tiles of 256 do not divide the image evenly: 24 across and 16 down are needed, the last
    // column covering 112 pixels and the last row 160.
    return MakeDng({.compression = 7, .tileWidth = 256, .tileHeight = 256, .jpegComponents = 2});
}

/// Of 4 megapixels, from a camera.
std::string ReadCrw() { return VykTest::ReadFile(VYK_SAMPLES_FOLDER "/crw/canon-powershot-g2.CRW"); }

}  // namespace

// The extension and the maker pass through the variadic part and become the arguments of LoadRaw
// after the state.
#define VYK_RAW_BENCHMARK(name, ...)              \
    BENCHMARK_CAPTURE(LoadRaw, name, __VA_ARGS__) \
        ->UseManualTime()                         \
        ->Unit(benchmark::kMillisecond)           \
        ->Iterations(5)

VYK_RAW_BENCHMARK(NefCompressed, ".nef", MakeCompressedNef);
VYK_RAW_BENCHMARK(NefPacked, ".nef", MakePackedNef);
VYK_RAW_BENCHMARK(Pef, ".pef", MakeCompressedPef);
VYK_RAW_BENCHMARK(Orf, ".orf", MakeCompressedOrf);
VYK_RAW_BENCHMARK(Cr2, ".cr2", MakeSlicedCr2);
VYK_RAW_BENCHMARK(Cr3Lossless, ".cr3", MakeLosslessCr3);
VYK_RAW_BENCHMARK(Cr3Lossy, ".cr3", MakeLossyCr3);
VYK_RAW_BENCHMARK(DngPacked, ".dng", MakePackedDng);
VYK_RAW_BENCHMARK(DngLossless, ".dng", MakeLosslessDng);
VYK_RAW_BENCHMARK(Crw, ".crw", ReadCrw);

// HoldFullImage divides by kWidth * kHeight, so it suits makers of that size and not ReadCrw,
// whose picture is smaller.
BENCHMARK_CAPTURE(HoldFullImage, Cr3Lossless, ".cr3", MakeLosslessCr3)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->Iterations(30);
BENCHMARK_CAPTURE(HoldFullImage, DngPacked, ".dng", MakePackedDng)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->Iterations(30);
