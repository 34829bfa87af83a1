#pragma once

#include <Vyk/Foundation/Values/Dictionary.h>

namespace Vyk
{

class DataDescription;
class KeyDataDescription;
class ValueConstraint;

/// A schema as plain data, to show or store.
VYK_API Dictionary Serialize(const DataDescription& description);
VYK_API Dictionary Serialize(const KeyDataDescription& description);
VYK_API Dictionary Serialize(const ValueConstraint& constraint);

/// Writes the defaults that a schema declares into the target, under the key.
VYK_API void SerializeDefaultValues(const std::string& key, const DataDescription& description,
                                    Dictionary& target);
VYK_API void SerializeDefaultValues(const KeyDataDescription& description, Dictionary& target);

}  // namespace Vyk
