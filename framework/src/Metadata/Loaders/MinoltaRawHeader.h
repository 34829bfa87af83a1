#pragma once

#include <Vyk/Foundation/Math/Rational.h>

#include <array>
#include <cstdint>
#include <optional>

class VYKExif;
class VYKStream;

/// The blocks with which Minolta's raw files begin. Those of Sony keep them inside.
struct MinoltaRawHeader
{
    /// Reads where the stream stands. Empty when there are no such blocks.
    static std::optional<MinoltaRawHeader> Read(VYKStream& stream);

    bool SaveSensorSize(VYKExif& exif) const;
    bool SaveWhiteBalance(VYKExif& exif) const;

    /// Position of the TIFF structure in the stream.
    std::optional<std::uint64_t> tiffPosition;

    struct Mosaic
    {
        std::uint16_t width;
        std::uint16_t height;
        std::uint8_t precision;
        std::uint32_t pattern;  ///< 1 begins with red and green, 4 with green and blue
    };
    std::optional<Mosaic> mosaic;

    /// The gains of the four sites of the mosaic.
    std::optional<std::array<Vyk::Rational_T<unsigned int>, 4>> whiteBalance;
};
