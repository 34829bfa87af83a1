#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

namespace Vyk
{

/// Base for objects whose leaks a host wants to find: those still alive when the library is unloaded are
/// printed with the call stack of their creation. Copies are not traced.
class VYK_API TracedObject
{
public:
    explicit TracedObject(const std::string& userInfo = {});
    TracedObject(const TracedObject&) {}
    TracedObject& operator=(const TracedObject&) { return *this; }
    virtual ~TracedObject();
};

}  // namespace Vyk
