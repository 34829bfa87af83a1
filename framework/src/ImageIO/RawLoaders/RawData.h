#pragma once

#include <Vyk/Metadata/Exif/PropertyId.h>

#include "Foundation/Memory/LargeMemory.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <new>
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
    explicit RawData(std::size_t size) : bytes_(TakeSharedMemory(size)), size_(size)
    {
        if (!bytes_) throw std::bad_alloc();
    }

    std::span<std::uint8_t> GetBytes() const { return {bytes_.get(), size_}; }

private:
    std::shared_ptr<std::uint8_t> bytes_;
    std::size_t size_;
};

struct StripPosition
{
    std::uint64_t offset;
    std::uint64_t size;
};

// Empty, with a logged error, when the file does not hold what it should. Cancelled without a message.

std::optional<RawData> ReadRawData(VYKStream& stream, std::uint64_t position, std::uint64_t size);

/// Whether the file tells its camera, on which the form of the samples depends, and has no damaged tag that
/// describes them. Logs an error otherwise.
bool HasMosaicDescription(const VYKExif& exif, const VYKPropertyID& directory);

/// The strips of the image that the directory describes.
std::vector<StripPosition> ReadStripPositions(const VYKExif& exif, const VYKPropertyID& directory);

/// The same as one part of the file. The size is 0 where the file does not tell it.
std::optional<StripPosition> ReadJoinedStrips(const VYKExif& exif, const VYKPropertyID& directory);

/// The strips one behind the other. They must hold enough for the image.
std::optional<RawData> ReadPixelData(VYKStream& stream, std::span<const StripPosition> strips,
                                     const VYKImageInfo& image, const Testable* cancel);
std::optional<RawData> ReadPixelData(VYKStream& stream, const VYKExif& exif, const VYKPropertyID& directory,
                                     const VYKImageInfo& image, const Testable* cancel);

}  // namespace Vyk
