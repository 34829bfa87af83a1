#pragma once

#include <Vyk/Cameras/ICameraBody.h>

// The white balance as Canon's older bodies record it.

/// Three of the levels from a position on, relative to a divisor.
bool ReadCanonScales(const VYKExif& exif, std::size_t position, float divisor, float (&scales)[3]);

template <std::size_t position, int divisor>
bool ReadScales(const ICameraBody&, const VYKExif& exif, float (&scales)[3])
{
    return ReadCanonScales(exif, position, divisor, scales);
}

bool ReadRatiosToGreen(const ICameraBody& body, const VYKExif& exif, float (&scales)[3]);
bool ReadRatiosToSmallest(const ICameraBody& body, const VYKExif& exif, float (&scales)[3]);
bool Read10DScales(const ICameraBody& body, const VYKExif& exif, float (&scales)[3]);
bool Read20DScales(const ICameraBody& body, const VYKExif& exif, float (&scales)[3]);
bool Read350DScales(const ICameraBody& body, const VYKExif& exif, float (&scales)[3]);
bool Read400DScales(const ICameraBody& body, const VYKExif& exif, float (&scales)[3]);
bool Read1DsScales(const ICameraBody& body, const VYKExif& exif, float (&scales)[3]);
bool Read1DsMkIIIScales(const ICameraBody& body, const VYKExif& exif, float (&scales)[3]);
