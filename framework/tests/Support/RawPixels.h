#pragma once

#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include <cstdint>
#include <string>
#include <vector>

class Testable;
class VYKImage;
enum VYKImageFormats : std::int32_t;

namespace VykTest
{

/// The samples of a sensor, row by row.
struct Mosaic
{
    int width = 0;
    int height = 0;
    std::vector<std::uint16_t> samples{};

    bool operator==(const Mosaic&) const = default;
};

/// Smooth light and dark areas with the noise of a sensor. Holds the lowest and the highest sample too.
Mosaic MakeMosaic(int width, int height, int bits);

/// Loads the raw file with its metadata.
bool LoadRaw(const std::string& file, VYKImageFormats format, VYKImage& image,
             ConvertTo16s convertTo16s = ConvertTo16s::No, const Testable* cancel = nullptr);

/// The unscaled samples that the loader gives; none when the file cannot be loaded.
Mosaic LoadMosaic(const std::string& file, VYKImageFormats format);

/// Loads copies of the file that are cut short or have wrong bytes, most of them in the metadata. Each must
/// end with an image or without one; worth a run with the sanitizers.
void LoadDamagedCopies(const std::string& file, VYKImageFormats format);

/// Those that LibRaw gives. Throws std::runtime_error.
Mosaic DecodeWithLibRaw(const std::string& file);

Mosaic GetMosaic(const VYKImage& image);

/// What scaling to 16s makes of the samples.
Mosaic ScaleMosaic(Mosaic mosaic, int bits);

// Samples one behind the other, as so many bits each.

std::string PackHighestBitFirst(const std::vector<std::uint16_t>& samples, int bits);
std::string PackLowestBitFirst(const std::vector<std::uint16_t>& samples, int bits);

/// Turns each group of so many bytes around, the last one filled up with zeros.
std::string ReverseGroups(std::string bytes, std::size_t size);

}  // namespace VykTest
