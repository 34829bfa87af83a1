#pragma once

#include <array>
#include <cstddef>
#include <vector>

#include <tiffio.h>

struct TiffImageTags;

/// Turns rows whose samples are less than a byte, stand for colours of a palette or are too many for a pixel
/// into plain ones.
class TiffRowExpander
{
public:
    /// Rows with that many samples of each pixel, of which the first ones are wanted.
    TiffRowExpander(TIFF& handle, const TiffImageTags& tags, int samplesPerPixel, int wantedSamples);

    /// Whether the rows differ from what Expand makes of them.
    bool IsNeeded() const;

    /// Samples of a pixel afterwards.
    int GetSamplesPerPixel() const;

    /// The result is valid until the next call.
    const std::byte* Expand(const std::byte* row, int width);

private:
    const std::byte* Unpack(const std::byte* row, int count);
    const std::byte* LookUpColors(const std::byte* row, int width);
    const std::byte* DropSamples(const std::byte* row, int width);

    int bitsPerSample_;
    int samplesPerPixel_;
    int wantedSamples_;
    bool isPalette_;
    std::array<std::array<std::byte, 3>, 256> palette_{};
    std::vector<std::byte> unpacked_;
    std::vector<std::byte> expanded_;
};
