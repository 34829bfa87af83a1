#pragma once

#include <Vyk/Foundation/Export.h>

/// Builds each colour transform once and shares it.
class VYK_API ICCTransformCache
{
public:
    ICCTransformCache();
    ~ICCTransformCache();
    ICCTransformCache(const ICCTransformCache&) = delete;
    ICCTransformCache& operator=(const ICCTransformCache&) = delete;
};
