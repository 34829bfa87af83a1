#pragma once

#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Metadata/MakerNotes/MakerNoteTags.h"

#include <algorithm>
#include <span>

/// The element of an array; empty when there is none.
inline std::optional<std::uint16_t> ReadCanonWord(const VYKExif& exif, const VYKPropertyID& array,
                                                  std::size_t index)
{
    return ReadNumberInTag<std::uint16_t>(exif, array, index * sizeof(std::uint16_t));
}

/// Bodies from the first to the last one.
struct BodyRange
{
    BodyType first;
    BodyType last;
};

/// Ends the ranges that bodies to come belong to as well.
inline constexpr BodyType kLaterCanons{1999};

inline bool IsOneOf(BodyType body, std::span<const BodyRange> ranges)
{
    return std::ranges::any_of(
        ranges, [=](const BodyRange& range) { return range.first <= body && body <= range.last; });
}
