#include "Foundation/Samples/LayoutInfo.h"

#include "Foundation/Log/FrameworkLog.h"

namespace Vyk
{

namespace
{

using enum LayoutFamily;

constexpr std::array<LayoutInfo, 15> kLayouts = {{
    {Gray, 1, true, {0}},             // Y
    {Gray, 2, true, {0, 3}},          // YA_Planar
    {Color, 3, true, {0, 1, 2}},      // RGB_Planar
    {Color, 4, true, {0, 1, 2, 3}},   // RGBA_Planar
    {RGBG, 4, true, {0, 1, 2, 3}},    // RGBG_Planar
    {Color, 4, true, {2, 1, 0, 3}},   // BGRA_Planar
    {CMYK, 4, true, {0, 1, 2, 3}},    // CMYK_Planar
    {Gray, 2, false, {0, 3}},         // YA_Interlaced
    {Color, 3, false, {0, 1, 2}},     // RGB_Interlaced
    {Color, 3, false, {2, 1, 0}},     // BGR_Interlaced
    {Color, 4, false, {0, 1, 2, 3}},  // RGBA_Interlaced
    {RGBG, 4, false, {0, 1, 2, 3}},   // RGBG_Interlaced
    {Color, 4, false, {2, 1, 0, 3}},  // BGRA_Interlaced
    {Color, 4, false, {3, 0, 1, 2}},  // ARGB_Interlaced
    {CMYK, 4, false, {0, 1, 2, 3}},   // CMYK_Interlaced
}};

}  // namespace

const LayoutInfo* FindLayoutSilently(SampleLayout layout)
{
    const bool known = layout >= kSampleLayoutY && layout <= kSampleLayoutCMYK_Interlaced;
    return known ? &kLayouts[static_cast<std::size_t>(layout) - 1] : nullptr;
}

const LayoutInfo* FindLayout(SampleLayout layout)
{
    const LayoutInfo* info = FindLayoutSilently(layout);
    if (!info) LogErrorFmt("SwitchOnLayout: unmatched Type");
    return info;
}

bool MixesInksAndColors(SampleLayout one, SampleLayout other)
{
    const auto isCmyk = [](SampleLayout layout) {
        const LayoutInfo* info = FindLayoutSilently(layout);
        return info && info->family == CMYK;
    };
    return isCmyk(one) != isCmyk(other);
}

}  // namespace Vyk
