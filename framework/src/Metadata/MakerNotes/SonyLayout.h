#pragma once

#include <cstdint>

enum BodyType : std::int32_t;

// Where files of Sony cameras differ from what their TIFF tags say.

/// Whether some bytes behind the maker note belong to it.
bool SonyMakerNoteHasTrailingData(BodyType body);
inline constexpr std::uint32_t kSonyTrailingBytes = 100;
