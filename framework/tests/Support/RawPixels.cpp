/*
 * Makes mosaics, packs their samples into bytes, and decodes raw files with the loader under test
 * or with LibRaw, so that both results can be compared as Mosaic values. LoadMosaic joins LoadRaw
 * and GetMosaic. The random numbers start from the default seed, so each run gets the same mosaics
 * and the same damaged files.
 */
#include "Support/RawPixels.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Support/BitWriter.h"

#include <algorithm>
#include <random>
#include <stdexcept>

#include <libraw/libraw.h>

namespace VykTest
{

Mosaic MakeMosaic(int width, int height, int bits)
{
    const int highest = (1 << bits) - 1;
    Mosaic mosaic{width, height};
    std::minstd_rand random;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
        {
            // A slope with a chequerboard of 100 on top, wrapped before the highest value. With 12
            // bits the noise goes from 0 to 64, and the sum is cut off at 4095.
            const int light = (x * 3 + y * 2 + (x + y) % 2 * 100) % highest;
            const int noise = static_cast<int>(random() >> 8) % (highest / 64 + 2);
            mosaic.samples.push_back(static_cast<std::uint16_t>(std::min(light + noise, highest)));
        }
    // The extremes are set last, so that nothing overwrites them. The two places differ from four
    // samples on; an empty mosaic has neither.
    mosaic.samples[mosaic.samples.size() / 2] = 0;
    mosaic.samples[mosaic.samples.size() / 3] = static_cast<std::uint16_t>(highest);
    return mosaic;
}

bool LoadRaw(const std::string& file, VYKImageFormats format, VYKImage& image, ConvertTo16s convertTo16s,
             const Testable* cancel)
{
    VYKStreamBuffer stream(file.data(), file.size());
    return VYKImage_Load_FullOptions(&image, &stream, format, ConvertYToRGB::No, SeparateChannels::No,
                                     convertTo16s, cancel, nullptr);
}

Mosaic GetMosaic(const VYKImage& image)
{
    Mosaic mosaic{image.GetWidth(), image.GetHeight()};
    const auto* row = static_cast<const std::byte*>(image.GetChannelBufferAddress(0));
    // Rows may be padded, so the step is the row size in bytes, not the width.
    for (int y = 0; y < mosaic.height; ++y, row += image.GetRowByteSize())
    {
        const auto* const samples = reinterpret_cast<const std::uint16_t*>(row);
        mosaic.samples.insert(mosaic.samples.end(), samples, samples + mosaic.width);
    }
    return mosaic;
}

Mosaic ScaleMosaic(Mosaic mosaic, int bits)
{
    // The highest bits are repeated at the bottom, so that the full range is reached: with 12
    // bits, 4095 becomes 32760 | 7 = 32767. The shifts need bits from 8 to 15.
    for (std::uint16_t& sample : mosaic.samples)
        sample = static_cast<std::uint16_t>(sample << (15 - bits) | sample >> (2 * bits - 15));
    return mosaic;
}

std::string PackHighestBitFirst(const std::vector<std::uint16_t>& samples, int bits)
{
    BitWriter writer;
    for (const std::uint16_t sample : samples)
        writer.Write(sample, bits);
    return writer.GetBytes();
}

std::string PackLowestBitFirst(const std::vector<std::uint16_t>& samples, int bits)
{
    std::string bytes((samples.size() * bits + 7) / 8, '\0');
    std::size_t position = 0;
    // With 12 bits, 0xABC and 0x123 become the bytes BC, 3A, 12.
    for (const std::uint16_t sample : samples)
        for (int bit = 0; bit < bits; ++bit, ++position)
            bytes[position / 8] |= static_cast<char>((sample >> bit & 1) << position % 8);
    return bytes;
}

std::string ReverseGroups(std::string bytes, std::size_t size)
{
    bytes.resize((bytes.size() + size - 1) / size * size);
    for (auto group = bytes.begin(); group != bytes.end(); group += static_cast<std::ptrdiff_t>(size))
        std::reverse(group, group + static_cast<std::ptrdiff_t>(size));
    return bytes;
}

Mosaic LoadMosaic(const std::string& file, VYKImageFormats format)
{
    VYKImageLocal image;
    return LoadRaw(file, format, image) ? GetMosaic(image) : Mosaic();
}

void LoadDamagedCopies(const std::string& file, VYKImageFormats format)
{
    constexpr int kCopies = 300;
    std::minstd_rand random;
    for (int i = 0; i < kCopies; ++i)
    {
        // Every fourth copy is cut short, perhaps to nothing, hence the check of range below. One
        // copy in eight gets wrong bytes anywhere, the others within the first 1000; one to five
        // writes are made. The file must not be empty, because its size is a divisor.
        std::string damaged = file.substr(0, i % 4 == 0 ? random() % file.size() : file.size());
        const std::size_t range = i % 8 == 1 ? damaged.size() : std::min<std::size_t>(damaged.size(), 1000);
        for (int count = i % 5; count >= 0 && range > 0; --count)
            damaged[random() % range] = static_cast<char>(random() >> 8);
        VYKImageLocal image;
        LoadRaw(damaged, format, image, ConvertTo16s::Yes);
    }
}

Mosaic DecodeWithLibRaw(const std::string& file)
{
    LibRaw libraw;
    // Without a handler, LibRaw does not print data errors.
    libraw.set_dataerror_handler(nullptr, nullptr);
    if (libraw.open_buffer(const_cast<char*>(file.data()), file.size()) != LIBRAW_SUCCESS)
        throw std::runtime_error("LibRaw cannot open the file.");
    // raw_image is null when the file decodes to full colours instead of a mosaic.
    if (libraw.unpack() != LIBRAW_SUCCESS || !libraw.imgdata.rawdata.raw_image)
        throw std::runtime_error("LibRaw cannot decode the file.");
    const int width = libraw.imgdata.sizes.raw_width;
    const int height = libraw.imgdata.sizes.raw_height;
    const std::uint16_t* const samples = libraw.imgdata.rawdata.raw_image;
    // The samples belong to libraw and go with it, so they are copied.
    return {width, height, {samples, samples + std::ptrdiff_t{width} * height}};
}

}  // namespace VykTest
