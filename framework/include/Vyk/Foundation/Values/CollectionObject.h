#pragma once

#include <Vyk/Foundation/Object.h>

namespace Vyk
{

/// Keeps an object alive for the Values that refer to it.
class VYK_API CollectionObject : public Object
{
public:
    explicit CollectionObject(const Object& object) : object_(&object) {}
    CollectionObject(const CollectionObject& other) : Object(), object_(other.object_) {}
    CollectionObject& operator=(const CollectionObject& other)
    {
        object_ = other.object_;
        return *this;
    }

    /// True when both wrap the same object.
    virtual bool operator==(const CollectionObject& other) const;
    virtual const Object& AsObject() const;

protected:
    ~CollectionObject() override;

private:
    Ref<const Object> object_;
};

}  // namespace Vyk
