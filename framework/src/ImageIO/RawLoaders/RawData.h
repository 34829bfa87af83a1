#pragma once

#include <Vyk/Metadata/Exif/PropertyId.h>

#include "Foundation/Memory/Pages.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

class Testable;
class VYKExif;
class VYKImageInfo;
class VYKStream;

namespace Vyk
{

/// The stored form of the samples of a raw image.
class RawData
{
public:
    explicit RawData(std::size_t size) : bytes_(new std::uint8_t[size], Delete{size})
    {
        AskForLargePages(bytes_.get(), size);
    }

    std::span<std::uint8_t> GetBytes() const { return {bytes_.get(), bytes_.get_deleter().size}; }

private:
    struct Delete
    {
        void operator()(std::uint8_t* bytes) const
        {
            ReleasePages(bytes, size);
            delete[] bytes;
        }

        std::size_t size;
    };

    std::unique_ptr<std::uint8_t[], Delete> bytes_;
};

struct StripPosition
{
    std::uint64_t offset;
    std::uint32_t size;
};

// Empty, with a logged error, when the file does not hold what it should. Cancelled without a message.

std::optional<RawData> ReadRawData(VYKStream& stream, std::uint64_t position, std::uint64_t size);

/// The strips of the image that the directory describes.
std::vector<StripPosition> ReadStripPositions(const VYKExif& exif, const VYKPropertyID& directory);

/// The strips one behind the other. They must hold enough for the image.
std::optional<RawData> ReadPixelData(VYKStream& stream, std::span<const StripPosition> strips,
                                     const VYKImageInfo& image, const Testable* cancel);
std::optional<RawData> ReadPixelData(VYKStream& stream, const VYKExif& exif, const VYKPropertyID& directory,
                                     const VYKImageInfo& image, const Testable* cancel);

}  // namespace Vyk
