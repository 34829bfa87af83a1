#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Math/Rational.h>

#include <array>
#include <string>
#include <vector>

/// Shortest and longest focal length, then the f-number at each of them.
using LensInfo = std::array<Vyk::Rational_T<unsigned int>, 4>;

// Between the logarithmic values of EXIF and f-numbers, seconds, cd/m2 and ISO speeds.

VYK_API float APEX2Aperture(float value);
VYK_API float Aperture2APEX(float fNumber);
VYK_API float APEX2Time(float value);
VYK_API float Time2APEX(float seconds);
VYK_API float APEX2Brightness(float value);
VYK_API float Brightness2APEX(float luminance);
VYK_API float APEX2ISO(float value);
VYK_API float ISO2APEX(float speed);

/// The readable part of what a camera recorded as the name of its lens; empty when it says nothing.
VYK_API std::string GetSanitizedLensName(const std::vector<signed char>& bytes);

/// "24-70mm f/2.8". An inconsistent description is logged, and written all the same.
VYK_API std::string LensInfo2Str(const LensInfo& info);

/// Whether the description says nothing.
VYK_API bool IsZeroLensInfo(const LensInfo& info);

/// The CIE 1931 chromaticity of a black body, between 1000 and 25000 K.
VYK_API void Temperature_To_CIEXY(float kelvin, float* x, float* y);
