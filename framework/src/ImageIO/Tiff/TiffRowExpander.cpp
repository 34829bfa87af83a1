/*
 * Brings decoded rows into samples of whole bytes and plain colours. The constructor reads the
 * palette once. Expand unpacks small samples first, as the later steps read whole bytes, and then
 * looks up colours or drops surplus samples. Unpacked and final rows have separate buffers,
 * because one step reads what the other has written.
 */
#include "ImageIO/Tiff/TiffRowExpander.h"

#include "ImageIO/Tiff/TiffDirectory.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <span>

namespace
{

constexpr int kByte = 8;
constexpr int kMostSamples = 4;

using Palette = std::array<std::array<std::byte, 3>, 256>;

/// Old programs store the colours of a palette in the low bytes.
void ReadPalette(TIFF& handle, int bitsPerSample, Palette& palette)
{
    std::array<std::uint16_t*, 3> curves{};
    if (!TIFFGetField(&handle, TIFFTAG_COLORMAP, &curves[0], &curves[1], &curves[2])) return;
    // At most 256 colours fit the palette; 4 bits give 16.
    const std::size_t count = std::size_t{1} << std::min(bitsPerSample, kByte);
    // A single value above 255 in any curve makes all of them count as 16-bit ones.
    const bool hasHighBytes = std::ranges::any_of(curves, [&](const std::uint16_t* curve) {
        return std::ranges::any_of(std::span(curve, count), [](std::uint16_t value) { return value > 255; });
    });
    for (std::size_t color = 0; color < count; ++color)
        for (std::size_t channel = 0; channel < curves.size(); ++channel)
            palette[color][channel] = static_cast<std::byte>(hasHighBytes ? curves[channel][color] >> kByte
                                                                          : curves[channel][color]);
}

}  // namespace

TiffRowExpander::TiffRowExpander(TIFF& handle, const TiffImageTags& tags, int samplesPerPixel,
                                 int wantedSamples)
    : bitsPerSample_(static_cast<int>(tags.bitsPerSample)),
      samplesPerPixel_(samplesPerPixel),
      wantedSamples_(wantedSamples),
      isPalette_(tags.photometric == Photometric::kPalette)
{
    if (isPalette_) ReadPalette(handle, bitsPerSample_, palette_);
}

bool TiffRowExpander::IsNeeded() const
{
    return bitsPerSample_ < kByte || isPalette_ || samplesPerPixel_ > kMostSamples;
}

int TiffRowExpander::GetSamplesPerPixel() const
{
    if (isPalette_) return static_cast<int>(palette_[0].size());
    return samplesPerPixel_ > kMostSamples ? wantedSamples_ : samplesPerPixel_;
}

const std::byte* TiffRowExpander::Expand(const std::byte* row, int width)
{
    if (bitsPerSample_ < kByte) row = Unpack(row, width * samplesPerPixel_);
    if (isPalette_) return LookUpColors(row, width);
    return samplesPerPixel_ > kMostSamples ? DropSamples(row, width) : row;
}

const std::byte* TiffRowExpander::Unpack(const std::byte* row, int count)
{
    const int largest = (1 << bitsPerSample_) - 1;
    // Spreads the values over the whole byte: the factor is 255, 85 or 17 for 1, 2 or 4 bits.
    // Indices of a palette must stay as they are.
    const int scale = isPalette_ ? 1 : 255 / largest;
    unpacked_.resize(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i)
    {
        const std::int64_t bit = std::int64_t{i} * bitsPerSample_;
        // The first sample lies in the highest bits. For sample 5 of 2 bits, bit is 10, so byte 1
        // is shifted by 4.
        const auto shift = kByte - bitsPerSample_ - bit % kByte;
        unpacked_[i] =
            static_cast<std::byte>((std::to_integer<int>(row[bit / kByte]) >> shift & largest) * scale);
    }
    return unpacked_.data();
}

const std::byte* TiffRowExpander::LookUpColors(const std::byte* row, int width)
{
    expanded_.resize(static_cast<std::size_t>(width) * palette_[0].size());
    // The first sample of a pixel is the index; any others are skipped.
    for (int x = 0; x < width; ++x)
        std::ranges::copy(palette_[std::to_integer<std::size_t>(row[x * samplesPerPixel_])],
                          expanded_.begin() + x * std::ssize(palette_[0]));
    return expanded_.data();
}

const std::byte* TiffRowExpander::DropSamples(const std::byte* row, int width)
{
    // Unpacked samples take a byte each. Of 6 samples with 16 bits, 4 wanted ones are the first 8
    // of 12 bytes.
    const std::size_t sampleSize = std::max(bitsPerSample_, kByte) / kByte;
    const std::size_t wantedSize = wantedSamples_ * sampleSize;
    expanded_.resize(width * wantedSize);
    for (int x = 0; x < width; ++x)
        std::memcpy(expanded_.data() + x * wantedSize, row + x * samplesPerPixel_ * sampleSize, wantedSize);
    return expanded_.data();
}
