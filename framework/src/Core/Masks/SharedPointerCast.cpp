/*
 * Fetches the address of a shared pointer held in a type-erased value, provided that the payload
 * confirms the wanted type. A failed conversion and a null result both end in one log message and
 * a null return.
 */
#include <Vyk/Core/Masks/SharedPointerCast.h>
#include <Vyk/Foundation/Values/SharedPointerValue.h>
#include <Vyk/Foundation/Values/Value.h>

#include "Foundation/Log/FrameworkLog.h"

#include <boost/core/demangle.hpp>

namespace Vyk::Details
{

const void* FindSharedPointer(const Value& value, const std::type_info& type)
{
    bool ok = false;
    const ISharedPointerValue& payload = value.AsISharedPointerValue(ok);
    // The payload is asked only after the first conversion succeeded.
    const void* const pointer = ok ? payload.AsTypeCheckedSharedPointer(type, &ok) : nullptr;
    if (ok && pointer) return pointer;
    return FailFmt<nullptr>("{}::{} Error: Value @{} is not of std::shared_ptr<{}> type'",
                            "Vyk::CastAsSharedPtr", 82, value.StringRepr(),
                            boost::core::demangle(type.name()));
}

}  // namespace Vyk::Details
