#pragma once

#include <Vyk/Metadata/Tiff/TiffDumper.h>

#include "Metadata/DNG/DngTagSetter.h"

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

namespace Vyk
{

class Rect;
class Size;

/// Writes a DNG file: first the data of its images, then the tags of a store, to which it adds where that
/// data lies. Failures are exceptions, those of the stream a dng_exception.
class DngWriter
{
public:
    using Block = std::vector<std::uint8_t>;

    /// What a directory tells of its image.
    struct Form
    {
        std::uint32_t subfileType;
        std::uint16_t photometric;
        std::uint16_t samplesPerPixel;
        std::uint16_t bitsPerSample;
        std::uint16_t compression;
    };

    /// Writes the header.
    DngWriter(VYKExif& tags, VYKStream& stream, bool isLittleEndian);

    /// Of the images in the order of the file: the first directory, then its SubIFDs.
    static VYKPropertyID GetDirectory(std::size_t image);

    void WriteStrip(std::size_t image, const Size& size, const Form& form,
                    std::span<const std::uint8_t> data);

    /// The function is called on all threads. It encodes a part of the image as the corner of a tile of the
    /// size.
    void WriteTiles(std::size_t image, const Size& size, const Form& form,
                    const std::function<Block(const Rect&, const Size&)>& encode);

    /// For an image whose directory is filled already.
    void CopyBlocks(std::size_t image, bool areTiles, std::size_t count,
                    const std::function<Block(std::size_t)>& read);

    /// Answers the offset.
    std::uint32_t Append(std::span<const std::uint8_t> data);

    /// Writes the directories. A version has a byte for each of its numbers.
    void Finish(std::size_t imageCount, std::uint32_t version, std::uint32_t oldestReader);

private:
    DngTagSetter Describe(std::size_t image, const Size& size, const Form& form);
    std::uint32_t GetOffset(std::uint64_t sizeAhead) const;

    VYKExif& tags_;
    VYKStream& stream_;
    TiffDumper dumper_;
    std::uint64_t base_ = 0;
};

inline constexpr std::uint32_t kDngVersion1_1 = 0x01010000;
inline constexpr std::uint32_t kDngVersion1_4 = 0x01040000;
inline constexpr std::uint32_t kDngVersion1_6 = 0x01060000;

}  // namespace Vyk
