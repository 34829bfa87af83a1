#pragma once

#include <Vyk/Foundation/Export.h>

#include <compare>
#include <cstdint>
#include <iosfwd>

namespace Vyk
{

/// Quarter turns and two flips.
class VYK_API ImageOrientation
{
public:
    constexpr ImageOrientation() = default;
    constexpr ImageOrientation(int rotation) : ImageOrientation(rotation, 0, 0) {}
    constexpr ImageOrientation(int rotation, int flippedX, int flippedY)
        : rotation_(rotation & 3), flippedX_(flippedX & 1), flippedY_(flippedY & 1)
    {
    }

    constexpr int Rotation() const { return rotation_; }
    constexpr bool IsXFlipped() const { return flippedX_ != 0; }
    constexpr bool IsYFlipped() const { return flippedY_ != 0; }

    /// Whether width and height change places.
    constexpr bool IsQuarterTurn() const { return (rotation_ & 1) != 0; }

    /// Adds the turns and the flips, each by itself.
    ImageOrientation ComposeWith(ImageOrientation other) const;

    friend constexpr auto operator<=>(const ImageOrientation&, const ImageOrientation&) = default;

private:
    std::int8_t rotation_ = 0;
    std::int8_t flippedX_ = 0;
    std::int8_t flippedY_ = 0;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const ImageOrientation& orientation);

}  // namespace Vyk
