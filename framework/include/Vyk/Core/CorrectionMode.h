#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <iosfwd>

/// What corrections run for.
enum class CorrectionMode : std::int32_t
{
    Invalid = -1,
    Batch = 1,
    Preview = 2,
    PreviewOneShot = 3,
};

VYK_API const char* ToString(CorrectionMode mode);

/// Invalid for a text that is no name.
VYK_API CorrectionMode CorrectionModeFromString(const char* name);
VYK_API std::ostream& operator<<(std::ostream& stream, const CorrectionMode& mode);
