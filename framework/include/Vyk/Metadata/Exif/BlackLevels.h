#pragma once

#include <Vyk/Foundation/Geometry/Point.h>
#include <Vyk/Foundation/Samples/ColorFilterArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include <array>
#include <optional>

/// The sample values that stand for no light in a Bayer image. They are stored in the precision of the raw
/// data and read on a scale of 15 bits.
class VYK_API BlackLevels
{
public:
    static constexpr int kRedIndex = 0;
    static constexpr int kGreen1Index = 1;  ///< in the rows of red
    static constexpr int kBlueIndex = 2;
    static constexpr int kGreen2Index = 3;  ///< in the rows of blue

    explicit BlackLevels(int value) : levels{value, value, value, value} {}
    BlackLevels(int red, int green1, int blue, int green2) : levels{red, green1, blue, green2} {}

    // The index of the level at each position of the 2x2 cell, row by row.

    static constexpr std::array<int, 4> RGGB() { return {0, 1, 3, 2}; }
    static constexpr std::array<int, 4> BGGR() { return {2, 3, 1, 0}; }
    static constexpr std::array<int, 4> RGBG() { return {0, 1, 2, 3}; }

    static std::optional<BlackLevels> FromPrivateTag(const VYKExif& exif);
    bool SaveToPrivateTag(VYKExif& exif) const;

    // On the scale of 15 bits. The precision of the raw data is 8 to 16 bits.

    std::optional<int> GetBlackLevel(Vyk::RGBChannel channel, unsigned int precision) const;
    std::optional<int> GetRed(unsigned int precision) const;
    std::optional<int> GetGreen(unsigned int precision) const;
    std::optional<int> GetBlue(unsigned int precision) const;
    static std::optional<int> ShiftTo15Bit(unsigned int precision, int value);

    bool operator==(const BlackLevels&) const = default;

    std::array<int, 4> levels;
};

namespace Vyk
{

/// Moves a 6x6 pattern, which goes on at the opposite edge.
template <class T>
constexpr std::array<T, 36> ShiftXtransPattern(const std::array<T, 36>& pattern,
                                               const Vector2D_T<int>& offset)
{
    const int dx = (offset.x % 6 + 6) % 6;
    const int dy = (offset.y % 6 + 6) % 6;
    std::array<T, 36> shifted{};
    for (int i = 0; i < 36; ++i)
        shifted[i] = pattern[(i / 6 + dy) % 6 * 6 + (i % 6 + dx) % 6];
    return shifted;
}

/// The black levels of an X-Trans image, one for each site of the reference pattern.
class VYK_API XtransBlackLevels
{
public:
    explicit XtransBlackLevels(int value) { levels.fill(value); }

    static std::optional<XtransBlackLevels> FromPrivateTag(const VYKExif& exif);
    bool SaveToPrivateTag(VYKExif& exif) const;

    /// On the scale of 15 bits. Only for equal levels.
    std::optional<int> GetBlackLevel(RGBChannel channel, unsigned int precision) const;
    std::optional<int> GetRed(unsigned int precision) const
    {
        return GetBlackLevel(RGBChannel::R, precision);
    }
    std::optional<int> GetGreen(unsigned int precision) const
    {
        return GetBlackLevel(RGBChannel::G, precision);
    }
    std::optional<int> GetBlue(unsigned int precision) const
    {
        return GetBlackLevel(RGBChannel::B, precision);
    }

    bool operator==(const XtransBlackLevels&) const = default;

    std::array<int, 36> levels;
    Vector2D_T<int> patternOffset;  ///< from the image to the reference pattern
};

}  // namespace Vyk

/// The largest offset that the image's camera body has for a colour.
VYK_API bool GetBlackLevel(const VYKExif& exif, short& level);
