/*
 * Stands in for a shared pointer value that holds nothing: it equals no other, not even its own
 * kind, and typed access yields null.
 */
#include <Vyk/Foundation/Values/SharedPointerValue.h>

namespace Vyk
{

std::unique_ptr<ISharedPointerValue> InvalidSharedPointerValue::ShallowCopy() const
{
    return std::make_unique<InvalidSharedPointerValue>();
}

bool InvalidSharedPointerValue::Equal(const ISharedPointerValue&) const { return false; }

std::string InvalidSharedPointerValue::ToString() const { return "InvalidSharedPointerValue"; }

const void* InvalidSharedPointerValue::AsTypeCheckedSharedPointer(const std::type_info&, bool* ok) const
{
    // Callers may pass null when they don't need the flag.
    if (ok) *ok = false;
    return nullptr;
}

}  // namespace Vyk
