#pragma once

#include <Vyk/Metadata/Exif/PhotoValues.h>

#include <cstdint>
#include <optional>

enum BodyType : std::int32_t;

struct LeicaLens
{
    const char* name;
    Vyk::Rational_T<unsigned int> focalLength;  ///< 0 for an adapter, and for a zoom at an unknown length
    Vyk::Rational_T<unsigned int> fNumber;
};

/// The lens with this code on its mount. The frame is the one that the camera shows in its finder.
const LeicaLens* FindCodedLens(unsigned int number, unsigned int frame);

struct LeicaFixedLens
{
    BodyType body;
    const char* name;
    LensInfo info;
};

/// The lens of a compact camera; null for other bodies.
const LeicaFixedLens* FindLeicaFixedLens(BodyType body);
