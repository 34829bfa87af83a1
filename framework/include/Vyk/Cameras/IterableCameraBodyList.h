#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

class ICameraBody;
enum BodyType : std::int32_t;

/// All built-in camera bodies. They live to the end of the process.
class VYK_API IterableCameraBodyList
{
public:
    const ICameraBody* const* begin() const;
    const ICameraBody* const* end() const;
};

/// The body of that number that the framework uses. Null for an unknown one, and without a framework object.
VYK_API const ICameraBody* CameraBodyInstance(BodyType body);
