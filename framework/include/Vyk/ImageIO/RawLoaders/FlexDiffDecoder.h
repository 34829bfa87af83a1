#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

class Testable;
class VYKExif;
class VYKImage;
class VYKStream;

/// The code that announces how many bits a difference has.
struct CodeInfo
{
    std::uint32_t length;
    std::uint32_t mask;  ///< of so many bits
    std::uint32_t code;
    std::uint32_t diffBitCount;

    CodeInfo() = default;
    CodeInfo(std::uint32_t length, std::uint32_t code, std::uint32_t diffBitCount)
        : length(length),
          mask(length < 32 ? (1U << length) - 1 : UINT32_MAX),
          code(code),
          diffBitCount(diffBitCount)
    {
    }
    bool operator==(const CodeInfo&) const = default;
};

/// The codes of a Panasonic file, the shortest first.
VYK_API std::vector<CodeInfo> ReadCtrlCodesSorted(const VYKExif& exif);

/// Reads the differences of one strip, which starts where the stream stands. Copies go on from the same
/// place. Throws std::runtime_error for codes that do not fit together.
class VYK_API FlexDiffDecoder
{
public:
    FlexDiffDecoder(VYKStream& stream, const std::vector<CodeInfo>& codes);
    FlexDiffDecoder(const FlexDiffDecoder& other);
    ~FlexDiffDecoder();

    /// Empty for a difference without bits. Throws std::runtime_error for damaged data, and at its end.
    std::optional<int> ReadNextPixelDiff_throws();

private:
    struct Strip;
    std::unique_ptr<Strip> strip_;
};

/// Fills the mosaic, which has its size already, with the samples of a Panasonic file that stores their
/// differences in strips. The test may be null. False when cancelled, or with a logged error.
VYK_API bool DecodeFlexDiffRawData(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                   const Testable* cancel);
