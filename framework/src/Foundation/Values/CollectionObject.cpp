#include <Vyk/Foundation/Values/CollectionObject.h>

namespace Vyk
{

CollectionObject::~CollectionObject() = default;

bool CollectionObject::operator==(const CollectionObject& other) const
{
    return &AsObject() == &other.AsObject();
}

const Object& CollectionObject::AsObject() const { return *object_; }

}  // namespace Vyk
