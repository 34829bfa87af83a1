#pragma once

#include <Vyk/Foundation/Values/Dictionary.h>

namespace Vyk
{

/// Whether the dictionary describes a mask of this kind.
inline bool IsMaskOfType(const Dictionary& dictionary, const std::string& typeName)
{
    return dictionary["Type"].AsCStr() == typeName;
}

}  // namespace Vyk
