#pragma once

#include <Vyk/Foundation/Samples/SampleElement.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include "Foundation/Log/FrameworkLog.h"

namespace Vyk
{

template <SampleType type>
struct SampleElement;
template <>
struct SampleElement<kSampleType8u>
{
    using Type = std::uint8_t;
};
template <>
struct SampleElement<kSampleType16s>
{
    using Type = std::int16_t;
};
template <>
struct SampleElement<kSampleType16u>
{
    using Type = std::uint16_t;
};
template <>
struct SampleElement<kSampleType16x>
{
    using Type = VYKPixel16x;
};
template <>
struct SampleElement<kSampleType16f>
{
    using Type = VYKFloat16;
};
template <>
struct SampleElement<kSampleType32s>
{
    using Type = std::int32_t;
};
template <>
struct SampleElement<kSampleType32f>
{
    using Type = float;
};

/// Calls function.template operator()<T>() with the element type of one of the listed sample types.
template <SampleType... types, class Function>
bool SwitchOnExplicitType(SampleType type, Function&& function)
{
    bool result = false;
    const bool matched =
        ((type == types &&
          ((result = function.template operator()<typename SampleElement<types>::Type>()), true)) ||
         ...);
    if (!matched) LogErrorFmt("SwitchOnExplicitType: Unsupported pixel type ({})", type);
    return result;
}

/// Calls function.template operator()<T>() with the element type of the sample type.
template <class Function>
bool SwitchOnType(SampleType type, Function&& function)
{
    switch (type)
    {
        case kSampleType8u: return function.template operator()<std::uint8_t>();
        case kSampleType16s: return function.template operator()<std::int16_t>();
        case kSampleType16u: return function.template operator()<std::uint16_t>();
        case kSampleType16x: return function.template operator()<VYKPixel16x>();
        case kSampleType16f: return function.template operator()<VYKFloat16>();
        case kSampleType32s: return function.template operator()<std::int32_t>();
        case kSampleType32f: return function.template operator()<float>();
        default: break;
    }
    return FailFmt("SwitchOnType: unmatched Type");
}

/// Logs a type that is none.
inline bool IsKnownType(SampleType type)
{
    return SwitchOnType(type, []<class>() { return true; });
}

}  // namespace Vyk
