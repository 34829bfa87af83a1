#pragma once

#include <Vyk/Foundation/Export.h>

#include <array>
#include <cstdint>
#include <optional>

namespace Vyk
{

class Dictionary;
class Size;

// The least and the most bytes that a processed image will take as a file. The processing options name the
// method of noise removal, on which it depends how well the image compresses. Empty, with a logged error, for
// options that do not tell enough.

using FileSizeRange = std::array<std::uint64_t, 2>;

VYK_API std::optional<FileSizeRange> GetEstimatedFileSizeDNG(Size size, const Dictionary& processingOptions);
VYK_API std::optional<FileSizeRange> GetEstimatedFileSizeJpeg(Size size, const Dictionary& processingOptions,
                                                              const Dictionary& saveOptions);
VYK_API std::optional<FileSizeRange> GetEstimatedFileSizeTiff(Size size, const Dictionary& processingOptions,
                                                              const Dictionary& saveOptions);

}  // namespace Vyk
