#pragma once

#include <Vyk/Foundation/Export.h>

#include <memory>
#include <string>
#include <typeinfo>

namespace Vyk
{

/// Lets a host keep a std::shared_ptr of any type in a Value.
/// Copies of the Value share one payload, so its functions may be called from several threads at once.
class VYK_API ISharedPointerValue
{
public:
    ISharedPointerValue() = default;
    ISharedPointerValue(const ISharedPointerValue&) = delete;
    ISharedPointerValue& operator=(const ISharedPointerValue&) = delete;
    virtual ~ISharedPointerValue() = default;

    /// A new payload that refers to the same object.
    virtual std::unique_ptr<ISharedPointerValue> ShallowCopy() const = 0;
    virtual bool Equal(const ISharedPointerValue& other) const = 0;
    virtual std::string ToString() const = 0;
    /// The address of the std::shared_ptr<T> held here when the type is T, else null with the flag cleared.
    virtual const void* AsTypeCheckedSharedPointer(const std::type_info& type, bool* ok) const = 0;
};

/// Stands for a missing payload. Equals nothing.
class VYK_API InvalidSharedPointerValue : public ISharedPointerValue
{
public:
    std::unique_ptr<ISharedPointerValue> ShallowCopy() const override;
    bool Equal(const ISharedPointerValue& other) const override;
    std::string ToString() const override;
    const void* AsTypeCheckedSharedPointer(const std::type_info& type, bool* ok) const override;
};

}  // namespace Vyk
