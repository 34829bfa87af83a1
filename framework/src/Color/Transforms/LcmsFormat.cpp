/*
 * Maps a sample type and layout to the pixel format constant of Little CMS. The type picks one of
 * two tables and the layout is the index into it, so the tables must follow the numbering of the
 * layouts.
 */
#include "Color/Transforms/LcmsFormat.h"

#include "Foundation/Log/FrameworkLog.h"

#include <array>

#include <lcms2.h>

namespace
{

constexpr const char* kName = "`anonymous-namespace'::GetCMSImageType";

// By layout; 0 where there is none.
using Formats = std::array<std::uint32_t, 16>;

constexpr Formats k8BitFormats{
    0,
    TYPE_GRAY_8,
    TYPE_GRAYA_8_PLANAR,
    TYPE_RGB_8_PLANAR,
    TYPE_RGBA_8_PLANAR,
    0,
    TYPE_BGRA_8_PLANAR,
    TYPE_CMYK_8_PLANAR,
    TYPE_GRAYA_8,
    TYPE_RGB_8,
    TYPE_BGR_8,
    TYPE_RGBA_8,
    0,
    TYPE_BGRA_8,
    0,
    TYPE_CMYK_8,
};

// Planar BGRA, at index 6, has a format in the table for bytes but none here.
constexpr Formats k16BitFormats{
    0,
    TYPE_GRAY_16,
    TYPE_GRAYA_16_PLANAR,
    TYPE_RGB_16_PLANAR,
    TYPE_RGBA_16_PLANAR,
    0,
    0,
    TYPE_CMYK_16_PLANAR,
    TYPE_GRAYA_16,
    TYPE_RGB_16,
    TYPE_BGR_16,
    TYPE_RGBA_16,
    0,
    TYPE_BGRA_16,
    0,
    TYPE_CMYK_16,
};

std::uint32_t Find(const Formats& formats, Vyk::SampleLayout layout, int bits)
{
    // A negative layout becomes a huge index and fails the range check.
    const auto index = static_cast<std::size_t>(layout);
    if (index < formats.size() && formats[index] != 0) return formats[index];
    return Vyk::FailFmt<0>("{}: ({} bit case) got unexpected layout {}", kName, bits,
                           static_cast<int>(layout));
}

}  // namespace

std::uint32_t GetCMSImageType(Vyk::SampleType type, Vyk::SampleLayout layout)
{
    switch (type)
    {
        // The signed, 16x and 16f types share the format of unsigned 16 bits, so their samples
        // have to be converted before Little CMS reads them, as LcmsRow does.
        case Vyk::kSampleType8u: return Find(k8BitFormats, layout, 8);
        case Vyk::kSampleType16s:
        case Vyk::kSampleType16u:
        case Vyk::kSampleType16x:
        case Vyk::kSampleType16f: return Find(k16BitFormats, layout, 16);
        default: return Vyk::FailFmt<0>("{}: got unexpected sample type {}", kName, static_cast<int>(type));
    }
}
