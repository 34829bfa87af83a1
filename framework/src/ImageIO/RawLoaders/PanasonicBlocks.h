#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>

class Testable;
class VYKImage;
class VYKStream;

namespace Vyk
{

/// How the samples of Panasonic's cameras are stored: in groups of 16 bytes.
struct PanasonicForm
{
    int bits = 0;  ///< 12 or 14
    bool isCompressed = false;

    /// Bytes of each block that are stored before the others, though they are its end.
    std::size_t splitSize = 0;
};

/// Fills the image with the samples that lie in the stream from the position on. False when cancelled, or
/// with a logged error.
bool LoadPanasonicSamples(VYKStream& stream, std::uint64_t position, const PanasonicForm& form,
                          VYKImage& image, const Testable* cancel);

}  // namespace Vyk
