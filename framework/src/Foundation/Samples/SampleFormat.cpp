#include <Vyk/Foundation/Samples/SampleFormat.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Samples/LayoutInfo.h"

#include <array>
#include <ostream>

namespace Vyk
{

namespace
{

struct LayoutRow
{
    const char* name;
    SampleLayout planar;
    SampleLayout interlaced;
    SampleLayout withoutAlpha;
};

constexpr SampleLayout kRefused = kSampleLayoutUnknown;

constexpr std::array<LayoutRow, 16> kLayoutRows = {{
    {"SampleLayoutUnknown", kRefused, kRefused, kRefused},
    {"SampleLayoutY", kSampleLayoutY, kSampleLayoutY, kRefused},
    {"SampleLayoutYA_Planar", kSampleLayoutYA_Planar, kSampleLayoutYA_Interlaced, kSampleLayoutY},
    {"SampleLayoutRGB_Planar", kSampleLayoutRGB_Planar, kSampleLayoutRGB_Interlaced, kRefused},
    {"SampleLayoutRGBA_Planar", kSampleLayoutRGBA_Planar, kSampleLayoutRGBA_Interlaced,
     kSampleLayoutRGB_Planar},
    {"SampleLayoutRGBG_Planar", kSampleLayoutRGBG_Planar, kSampleLayoutRGBG_Interlaced, kRefused},
    {"SampleLayoutBGRA_Planar", kSampleLayoutBGRA_Planar, kSampleLayoutBGRA_Interlaced, kRefused},
    {"SampleLayoutCMYK_Planar", kSampleLayoutCMYK_Planar, kSampleLayoutCMYK_Interlaced, kRefused},
    {"SampleLayoutYA_Interlaced", kSampleLayoutYA_Planar, kSampleLayoutYA_Interlaced, kSampleLayoutY},
    {"SampleLayoutRGB_Interlaced", kSampleLayoutRGB_Planar, kSampleLayoutRGB_Interlaced, kRefused},
    {"SampleLayoutBGR_Interlaced", kRefused, kSampleLayoutBGR_Interlaced, kRefused},
    {"SampleLayoutRGBA_Interlaced", kSampleLayoutRGBA_Planar, kSampleLayoutRGBA_Interlaced,
     kSampleLayoutRGB_Interlaced},
    {"SampleLayoutRGBG_Interlaced", kSampleLayoutRGBG_Planar, kSampleLayoutRGBG_Interlaced, kRefused},
    {"SampleLayoutBGRA_Interlaced", kSampleLayoutBGRA_Planar, kSampleLayoutBGRA_Interlaced,
     kSampleLayoutBGR_Interlaced},
    {"SampleLayoutARGB_Interlaced", kRefused, kSampleLayoutARGB_Interlaced, kSampleLayoutRGB_Interlaced},
    {"SampleLayoutCMYK_Interlaced", kSampleLayoutCMYK_Planar, kSampleLayoutCMYK_Interlaced, kRefused},
}};

const LayoutRow& RowOf(SampleLayout layout)
{
    return kLayoutRows[FindLayoutSilently(layout) ? static_cast<std::size_t>(layout) : 0];
}

SampleLayout LogIfRefused(SampleLayout result, SampleLayout asked, const char* signature)
{
    if (result == kRefused)
        LogErrorFmt("{} : Got unexpected SampleLayout {}", FunctionNameFromSignature(signature), asked);
    return result;
}

}  // namespace

std::string ToString(SampleType type)
{
    switch (type)
    {
        case kSampleType8u: return "SampleType8u";
        case kSampleType16s: return "SampleType16s";
        case kSampleType16u: return "SampleType16u";
        case kSampleType16x: return "SampleType16x";
        case kSampleType16f: return "SampleType16f";
        case kSampleType32s: return "SampleType32s";
        case kSampleType32f: return "SampleType32f";
        default: return "SampleTypeUnknown";
    }
}

std::string ToString(SampleLayout layout) { return RowOf(layout).name; }

std::ostream& operator<<(std::ostream& stream, SampleType type) { return stream << ToString(type); }
std::ostream& operator<<(std::ostream& stream, SampleLayout layout) { return stream << RowOf(layout).name; }

int GetNumBitsOfSampleType(SampleType type)
{
    switch (type)
    {
        case kSampleType8u: return 8;
        case kSampleType16s:
        case kSampleType16u:
        case kSampleType16x:
        case kSampleType16f: return 16;
        case kSampleType32s:
        case kSampleType32f: return 32;
        default: return 0;
    }
}

int GetNumPlanesOfSampleLayout(SampleLayout layout)
{
    const LayoutInfo* info = FindLayoutSilently(layout);
    if (!info) return 0;
    return info->planar ? info->channels : 1;
}

int GetNumChannelsOfSampleLayout(SampleLayout layout)
{
    const LayoutInfo* info = FindLayoutSilently(layout);
    return info ? info->channels : 0;
}

bool IsInterlacedSampleLayout(SampleLayout layout)
{
    const LayoutInfo* info = FindLayoutSilently(layout);
    return info && !info->planar;
}

SampleType GetDefaultSampleType(int bitsPerSample)
{
    switch (bitsPerSample)
    {
        case 8: return kSampleType8u;
        case 16: return kSampleType16s;
        case 32: return kSampleType32f;
        default: break;
    }
    LogWarningFmt("{} : Can't find a default SampleType with {}", VYK_FUNCTION, bitsPerSample);
    return kSampleTypeUnknown;
}

SampleLayout GetDefaultSampleLayout(int channels)
{
    switch (channels)
    {
        case 1: return kSampleLayoutY;
        case 2: return kSampleLayoutYA_Planar;
        case 3: return kSampleLayoutRGB_Planar;
        case 4: return kSampleLayoutRGBG_Planar;
        default: break;
    }
    LogWarningFmt("{} : Can't find a default SampleLayout with {}", VYK_FUNCTION, channels);
    return kSampleLayoutUnknown;
}

SampleLayout GetPlanarSampleLayout(SampleLayout layout)
{
    return LogIfRefused(RowOf(layout).planar, layout, __PRETTY_FUNCTION__);
}

SampleLayout GetInterlacedSampleLayout(SampleLayout layout)
{
    return LogIfRefused(RowOf(layout).interlaced, layout, __PRETTY_FUNCTION__);
}

SampleLayout GetSampleLayoutWithoutAlpha(SampleLayout layout)
{
    return LogIfRefused(RowOf(layout).withoutAlpha, layout, __PRETTY_FUNCTION__);
}

}  // namespace Vyk
