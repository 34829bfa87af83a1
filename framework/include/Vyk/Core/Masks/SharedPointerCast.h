#pragma once

#include <Vyk/Foundation/Export.h>

#include <memory>
#include <typeinfo>

namespace Vyk
{

class Value;

namespace Details
{

/// The address of the std::shared_ptr to that type in the value, or null with a logged error.
VYK_API const void* FindSharedPointer(const Value& value, const std::type_info& type);

}  // namespace Details

/// The std::shared_ptr<T> that a value holds. Without one, logs an error and clears the success flag.
template <class T>
std::shared_ptr<T> CastAsSharedPtr(const Value& value, bool* ok = nullptr)
{
    const void* const pointer = Details::FindSharedPointer(value, typeid(T));
    if (ok) *ok = pointer != nullptr;
    return pointer ? *static_cast<const std::shared_ptr<T>*>(pointer) : nullptr;
}

}  // namespace Vyk
