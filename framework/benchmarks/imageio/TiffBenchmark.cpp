/*
 * Times loading and saving TIFF files through the framework's libtiff classes against plain
 * scanline calls to libtiff, for 8-bit and 16-bit samples, uncompressed and with LZW. Loading
 * reads a file that libtiff wrote beforehand. Saving first loads such a file to get its image,
 * then both sides overwrite that same path in turn. A scoped framework lives through each
 * benchmark, and the file is removed at the end.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/Tiff/TiffLoader.h"
#include "ImageIO/Tiff/TiffSaver.h"
#include "Support/NoisyPhoto.h"
#include "Support/Ratio.h"

#include <filesystem>
#include <stdexcept>

#include <tiffio.h>

namespace
{

const std::string kPath = std::filesystem::temp_directory_path() / "vyk-benchmark.tif";

template <class Sample>
void WriteScanlines(const NoisyPhoto<Sample>& photo, int compression)
{
    TIFF* const file = TIFFOpen(kPath.c_str(), "w");
    TIFFSetField(file, TIFFTAG_IMAGEWIDTH, photo.kWidth);
    TIFFSetField(file, TIFFTAG_IMAGELENGTH, photo.kHeight);
    TIFFSetField(file, TIFFTAG_SAMPLESPERPIXEL, 3);
    TIFFSetField(file, TIFFTAG_BITSPERSAMPLE, 8 * sizeof(Sample));
    TIFFSetField(file, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB);
    TIFFSetField(file, TIFFTAG_COMPRESSION, compression);
    TIFFSetField(file, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    // libtiff works out its default strip height from the size of a scanline, so width, samples,
    // bits and planar configuration must be set before this line.
    TIFFSetField(file, TIFFTAG_ROWSPERSTRIP, TIFFDefaultStripSize(file, 0));
    std::vector<Sample> row(photo.kRowSamples);
    for (int y = 0; y < photo.kHeight; ++y)
    {
        // TIFFWriteScanline takes a buffer that is not const, since encoding may change it in
        // place. The copy keeps the shared photo intact for the next run.
        std::copy_n(&photo.samples[std::size_t(y) * row.size()], row.size(), row.data());
        TIFFWriteScanline(file, row.data(), y, 0);
    }
    // Closing also writes the last strip and the directory, without which the file could not be
    // read.
    TIFFClose(file);
}

template <class Sample>
void ReadScanlines()
{
    using Photo = NoisyPhoto<Sample>;
    TIFF* const file = TIFFOpen(kPath.c_str(), "r");
    const auto pixels =
        std::make_unique_for_overwrite<Sample[]>(std::size_t{Photo::kRowSamples} * Photo::kHeight);
    // The rows are read from top to bottom, the order in which a compressed strip can be decoded
    // without starting over.
    for (int y = 0; y < Photo::kHeight; ++y)
        TIFFReadScanline(file, pixels.get() + std::size_t(y) * Photo::kRowSamples, y, 0);
    benchmark::DoNotOptimize(pixels.get());
    TIFFClose(file);
}

void Check(bool isDone)
{
    if (!isDone) throw std::runtime_error("The image cannot be loaded or saved.");
}

void LoadInto(VYKImage& image, TiffSampleFormatPolicy policy)
{
    VYKStreamFile stream(Vyk::FromUTF8(kPath), VYKStreamFile::kRead);
    Check(VYKImageLoader_LibTiff::LoadFrom_OrdinaryTiff(stream, policy, LoadMakernote::No, nullptr, image));
}

/// Argument: the compression.
template <class Sample>
void LoadTiff(benchmark::State& state)
{
    const Vyk::ScopedFramework framework;
    // The photo is a temporary, as loading needs just the file.
    WriteScanlines(NoisyPhoto<Sample>(), static_cast<int>(state.range(0)));
    const auto load = [] {
        VYKImageLocal image;
        LoadInto(image, TiffSampleFormatPolicy::Convert);
    };
    CompareTimes(state, load, ReadScanlines<Sample>);
    std::filesystem::remove(kPath);
}

template <class Sample>
void SaveTiff(benchmark::State& state)
{
    const Vyk::ScopedFramework framework;
    const int compression = static_cast<int>(state.range(0));
    const NoisyPhoto<Sample> photo;
    // This uncompressed file serves as the source of the image. LoadInto closes its stream on
    // return, before the first save overwrites the path.
    WriteScanlines(photo, COMPRESSION_NONE);
    VYKImageLocal image;
    LoadInto(image, TiffSampleFormatPolicy::Keep);
    const auto save = [&] {
        VYKStreamFile stream(Vyk::FromUTF8(kPath), VYKStreamFile::kWrite);
        // Any value other than LZW becomes None, which is enough for the two compressions
        // registered below.
        const TiffCompression option =
            compression == COMPRESSION_LZW ? TiffCompression::Lzw : TiffCompression::None;
        // Closing is part of the check, so that an error in the final write counts as a failed
        // save. If saving itself fails, Close is skipped by the && and the exception follows.
        Check(VYKImageSaver_LibTiff::SaveAsTiff(image, stream, ExifSave::No, ColorProfileSave::Yes, option,
                                                TiffSampleFormatPolicy::Convert, TiffBits::Keep,
                                                ThumbnailSave::No) &&
              stream.Close());
    };
    CompareTimes(state, save, [&] { WriteScanlines(photo, compression); });
    std::filesystem::remove(kPath);
}

}  // namespace

// Registers a benchmark with both compressions, which arrive as state.range(0).
#define VYK_COMPARE(...)         \
    BENCHMARK(__VA_ARGS__)       \
        ->ArgName("compression") \
        ->Arg(COMPRESSION_NONE)  \
        ->Arg(COMPRESSION_LZW)   \
        ->UseManualTime()        \
        ->Unit(benchmark::kMillisecond)

VYK_COMPARE(LoadTiff<std::uint8_t>);
VYK_COMPARE(LoadTiff<std::uint16_t>);
VYK_COMPARE(SaveTiff<std::uint8_t>);
VYK_COMPARE(SaveTiff<std::uint16_t>);
