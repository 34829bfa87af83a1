/*
 * Converts correction modes to their names and back, with "Invalid" for values that have none.
 */
#include <Vyk/Core/CorrectionMode.h>

#include <ostream>
#include <string_view>

const char* ToString(CorrectionMode mode)
{
    switch (mode)
    {
        case CorrectionMode::Batch: return "Batch";
        case CorrectionMode::Preview: return "Preview";
        case CorrectionMode::PreviewOneShot: return "PreviewOneShot";
        default: return "Invalid";
    }
}

CorrectionMode CorrectionModeFromString(const char* name)
{
    // The whole name must match, in the same case: "batch" gives Invalid. A null name is not
    // allowed, because the comparison reads it as a C string.
    for (const auto mode : {CorrectionMode::Batch, CorrectionMode::Preview, CorrectionMode::PreviewOneShot})
        if (std::string_view(ToString(mode)) == name) return mode;
    return CorrectionMode::Invalid;
}

std::ostream& operator<<(std::ostream& stream, const CorrectionMode& mode)
{
    return stream << ToString(mode);
}
