#pragma once

#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Metadata/Xmp/XmpToolkit.h"

#include <mutex>
#include <string>

namespace Vyk
{

class XmpMeta::XmpMetaPrivate : public SXMPMeta
{
};

/// Guards the toolkit and all packets. A thread that holds it may take it again.
class XmpLock
{
public:
    XmpLock();

private:
    std::lock_guard<std::recursive_mutex> guard_;
};

[[noreturn]] void ThrowXmpError(const std::string& message);

/// The index counts from 1.
std::string ComposeXmpArrayItemPath(const URI& ns, const std::string& arrayPath, int index);
std::string ComposeXmpStructFieldPath(const URI& ns, const std::string& structurePath, const URI& fieldNs,
                                      const std::string& field);

}  // namespace Vyk
