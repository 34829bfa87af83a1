#pragma once

#include <Vyk/Core/CStyle/VYKImage.h>

#include <optional>
#include <vector>

namespace VykTest
{

/// An image whose samples are given and read plane after plane, row after row. T has the size of a sample.
template <class T>
class TestImage : public VYKImage
{
public:
    /// Too few samples are repeated. With a rectangle, only that has memory and samples.
    TestImage(Vyk::SampleType type, Vyk::SampleLayout layout, int width, int height,
              const std::vector<T>& samples, const std::optional<Vyk::Rect>& validRect = {})
    {
        VYKImage_Create(this, width, height, type, layout, validRect ? &*validRect : nullptr, "");
        std::size_t next = 0;
        Visit([&](T& sample) { sample = samples[next++ % samples.size()]; });
    }

    std::vector<T> Samples()
    {
        std::vector<T> samples;
        Visit([&](T sample) { samples.push_back(sample); });
        return samples;
    }

private:
    template <class Visitor>
    void Visit(const Visitor& visit)
    {
        const Vyk::Rect rect = GetValidRect();
        const int channels = GetNbInterlacingChannels();
        for (int plane = 0; plane < GetNbChannels(); ++plane)
            for (int y = rect.GetTop(); y <= rect.GetBottom(); ++y)
            {
                auto* const row = static_cast<std::byte*>(GetChannelBufferAddress(plane)) +
                                  std::ptrdiff_t{y} * GetRowByteSize();
                for (int x = rect.GetLeft() * channels; x < (rect.GetRight() + 1) * channels; ++x)
                    visit(reinterpret_cast<T*>(row)[x]);
            }
    }
};

using Image8u = TestImage<std::uint8_t>;
using Image16s = TestImage<std::int16_t>;
using Image16u = TestImage<std::uint16_t>;
using Image32f = TestImage<float>;

}  // namespace VykTest
