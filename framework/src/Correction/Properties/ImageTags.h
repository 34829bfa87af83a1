#pragma once

#include <Vyk/Metadata/Exif/PropertyId.h>

// The private properties that the correction engine writes or reads.

inline constexpr VYKPropertyID kFileSizeProperty{9, 0};
inline constexpr VYKPropertyID kJpegCommentProperty{9, 1};
inline constexpr VYKPropertyID kMeanLuminanceProperty{9, 3};
inline constexpr VYKPropertyID kMaxNoiseProperty{9, 4};
inline constexpr VYKPropertyID kMakerNoteLoadedProperty{15, 1, 7};
