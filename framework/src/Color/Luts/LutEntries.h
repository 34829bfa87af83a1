#pragma once

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Samples/SampleDispatch.h"

#include <cstddef>
#include <string>

namespace Vyk
{

/// Bytes of an entry, 0 for types that tables cannot hold.
constexpr std::size_t EntryWidth(SampleType type)
{
    switch (type)
    {
        case kSampleType8u: return 1;
        case kSampleType16s: return 2;
        case kSampleType32s:
        case kSampleType32f: return 4;
        default: return 0;
    }
}

/// Calls function.template operator()<T>() with the entry type of a table; false for types without entries.
template <class Function>
bool SwitchOnEntryType(SampleType type, Function&& function)
{
    return EntryWidth(type) != 0 &&
           SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType32s, kSampleType32f>(type,
                                                                                               function);
}

/// The same for the listed types. For others it logs the caller's message and returns false.
template <SampleType... types, class Function>
bool SwitchOnLutType(SampleType type, const char* message, const std::string& caller, Function&& function)
{
    if (((type != types) && ...)) return FailFmt(message, caller);
    return SwitchOnExplicitType<types...>(type, function);
}

}  // namespace Vyk
