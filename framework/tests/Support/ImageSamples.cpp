#include "Support/ImageSamples.h"

#include <Vyk/Core/VYKImage.h>

#include <cstring>

namespace VykTest
{

namespace
{

/// Calls use(sample of the image) for all samples in interlaced order.
template <class Use>
void ForEachSample(const VYKImage& image, Use&& use)
{
    const int size = image.GetChannelSampleByteSize();
    for (int y = 0; y < image.GetHeight(); ++y)
        for (int x = 0; x < image.GetWidth(); ++x)
            for (int plane = 0; plane < image.GetNbChannels(); ++plane)
                use(static_cast<const std::uint8_t*>(image.GetChannelBufferAddress(plane)) +
                    std::ptrdiff_t{y} * image.GetRowByteSize() + std::ptrdiff_t{x} * size);
}

}  // namespace

std::vector<std::uint8_t> GetSamples(const VYKImage& image)
{
    std::vector<std::uint8_t> samples;
    ForEachSample(image, [&](const std::uint8_t* sample) {
        samples.insert(samples.end(), sample, sample + image.GetChannelSampleByteSize());
    });
    return samples;
}

void SetSamples(VYKImage& image, const std::vector<std::uint8_t>& samples)
{
    const std::uint8_t* next = samples.data();
    ForEachSample(image, [&](const std::uint8_t* sample) {
        std::memcpy(const_cast<std::uint8_t*>(sample), next, image.GetChannelSampleByteSize());
        next += image.GetChannelSampleByteSize();
    });
}

}  // namespace VykTest
