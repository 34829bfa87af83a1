/*
 * Times the change of a rating in a 20 MB JPEG and a 105 MB TIFF, Vyk against Exiv2. ChangeRating
 * writes a file without a rating, copies it and lets each library update its own copy again and
 * again. The files stay between the calls, so later calls replace a rating where the first one had
 * to add it.
 */
#include <Vyk/Core/Image.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/MetadataUpdateStatus.h>

#include "Support/Ratio.h"

#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <string>

#include <exiv2/exiv2.hpp>
#include <tiffio.h>

namespace fs = std::filesystem;
using Vyk::Metadata::Metadata;
using Vyk::Metadata::TagId;

namespace
{

constexpr std::size_t kMegabyte = 1024 * 1024;

/// Two copies of a file, one for each library.
class Files
{
public:
    explicit Files(const char* extension)
        : ours(folder_ / (std::string("ours") + extension)),
          theirs(folder_ / (std::string("theirs") + extension))
    {
        fs::create_directories(folder_);
    }
    Files(const Files&) = delete;
    // The folder has a fixed name, so two objects alive at once would share it, and the first to
    // go would delete the files of both.
    ~Files() { fs::remove_all(folder_); }

    void Copy() const { fs::copy_file(ours, theirs); }

private:
    // Must stay above ours and theirs: members are built in the order of their declaration, and
    // both paths start with this one.
    fs::path folder_ = fs::temp_directory_path() / "vyk-benchmark-update";

public:
    std::string ours;
    std::string theirs;
};

/// A JPEG file without metadata. Nobody looks at its pixels.
void WriteJpeg(const std::string& path)
{
    constexpr char kStart[] =
        "\xFF\xD8\xFF\xC0\0\x0B\x08\x10\0\x10\0\x01\x01\x11\0\xFF\xDA\0\x08\x01\x01\0\0\x3F";
    std::ofstream file(path, std::ios::binary);
    // sizeof also counts the zero that ends the literal, so that byte is written too. The filler
    // has no 0xFF byte and thus nothing that looks like a marker.
    file.write(kStart, sizeof(kStart)) << std::string(20 * kMegabyte, 'x') << "\xFF\xD9";
}

void WriteTiff(const std::string& path)
{
    constexpr std::uint32_t kWidth = 5000;
    constexpr std::uint32_t kRowsPerStrip = 100;
    TIFF* const file = TIFFOpen(path.c_str(), "w");
    TIFFSetField(file, TIFFTAG_IMAGEWIDTH, kWidth);
    TIFFSetField(file, TIFFTAG_IMAGELENGTH, 70 * kRowsPerStrip);
    TIFFSetField(file, TIFFTAG_SAMPLESPERPIXEL, 3);
    TIFFSetField(file, TIFFTAG_BITSPERSAMPLE, 8);
    TIFFSetField(file, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB);
    TIFFSetField(file, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    TIFFSetField(file, TIFFTAG_ROWSPERSTRIP, kRowsPerStrip);
    // One strip takes 5000 * 100 * 3 = 1,500,000 bytes. Written 70 times, it makes 105,000,000.
    std::string strip(kWidth * kRowsPerStrip * 3, 'x');
    for (std::uint32_t i = 0; i < 70; ++i)
        TIFFWriteEncodedStrip(file, i, strip.data(), static_cast<tmsize_t>(strip.size()));
    TIFFClose(file);
}

void RateWithExiv2(const std::string& path, int rating)
{
    const auto image = Exiv2::ImageFactory::open(path);
    // writeMetadata stores the lists held in memory, so the existing entries would be lost without
    // this.
    image->readMetadata();
    image->exifData()["Exif.Image.Rating"] = static_cast<std::uint16_t>(rating);
    image->xmpData()["Xmp.xmp.Rating"] = rating;
    image->writeMetadata();
}

void Rate(const std::string& path, int rating)
{
    const auto status =
        Vyk::Image::UpdateMetadata(path, {{TagId::Rating, rating}}, {},
                                   {Metadata::kAllLocations.begin(), Metadata::kAllLocations.end()});
    // Without the exception, the time of a failed update would count as a result.
    if (status != Vyk::Metadata::MetadataUpdateStatus::Success) throw std::runtime_error("not updated");
}

void ChangeRating(benchmark::State& state, const char* extension, void (*write)(const std::string&))
{
    const Files files(extension);
    write(files.ours);
    files.Copy();
    int ourRating = 0;
    int theirRating = 0;
    // The counters 0, 1, ... 4, 5 give the ratings 1, 2, ... 5, 1. Neighbours differ, so each call
    // has something to change.
    CompareTimes(
        state, [&] { Rate(files.ours, ourRating++ % 5 + 1); },
        [&] { RateWithExiv2(files.theirs, theirRating++ % 5 + 1); });
}

}  // namespace

BENCHMARK_CAPTURE(ChangeRating, Jpeg20MB, ".jpg", WriteJpeg)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ChangeRating, Tiff100MB, ".tif", WriteTiff)->UseManualTime()->Unit(benchmark::kMillisecond);
