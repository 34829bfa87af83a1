#pragma once

namespace Vyk
{

class PixelData;

/// Averages square blocks of pixels into the target: 8u planes with the source's channels. False unless the
/// source is larger by a power of two in both directions, but for pixels that are left over at its end.
bool BoxDownsampleTo8u(const PixelData& source, PixelData& target);

}  // namespace Vyk
