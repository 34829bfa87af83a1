#pragma once

#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <array>
#include <cstddef>

namespace Vyk
{

class PixelData;

/// Where the samples of an image lie, by the meaning of the channel; null where the image has none.
template <class Byte>
struct ChannelView
{
    SampleType type;
    int pixelStep;             ///< samples between neighbours in a row
    std::ptrdiff_t rowStride;  ///< bytes
    std::array<Byte*, 4> channels;
};

using SourceChannels = ChannelView<const std::byte>;
using TargetChannels = ChannelView<std::byte>;

SourceChannels ViewChannels(const PixelData& pixels);
TargetChannels ViewChannels(PixelData& pixels);

/// Makes the last row the first one.
void TurnRound(TargetChannels& view, int height);

/// Converts every channel of the target from the source's, or fills it with the missing sample, which has the
/// target's type. Both may be the same memory as long as a pixel does not grow.
void ConvertChannels(const SourceChannels& from, const TargetChannels& to, const std::byte* missing,
                     int width, int height);

}  // namespace Vyk
