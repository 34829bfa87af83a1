#pragma once

#include <Vyk/Foundation/Export.h>

class ICameraBody;

/// All built-in camera bodies. They live to the end of the process.
class VYK_API IterableCameraBodyList
{
public:
    const ICameraBody* const* begin() const;
    const ICameraBody* const* end() const;
};
