#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

class VYKExif;
enum BodyType : std::int32_t;

namespace Vyk
{

class DngPropertyID;

enum class DNGSampleFormat : std::int32_t
{
    Integer = 1,
    Float = 3,
    Unknown = 4,
};

// What a DNG file holds. Other files are no DNG image of any kind.

VYK_API bool IsDngImage(const DngPropertyID& dng);

/// The mosaic of a sensor.
VYK_API bool IsCFADngImage(const DngPropertyID& dng);
VYK_API bool IsCFADngXtransImage(const DngPropertyID& dng);
VYK_API bool IsCFADngBayerImage(const DngPropertyID& dng);

/// A mosaic with two samples for each site, from a camera that focuses with them.
VYK_API bool IsCanonDualPixelDngImage(const DngPropertyID& dng);

/// Three colours for each pixel, proportional to light.
VYK_API bool IsLinearDngImage(const DngPropertyID& dng);

/// A linear image that a program has enhanced, beside the one of the camera.
VYK_API bool IsEnhancedDngImage(const DngPropertyID& dng);

// False with a logged message when the file does not tell.

VYK_API bool GetDNGWhiteLevel(const DngPropertyID& dng, int& whiteLevel);
VYK_API bool GetDNGNativePrecision(const DngPropertyID& dng, BodyType body, unsigned int& bits);
VYK_API bool GetDNGSampleFormat(const DngPropertyID& dng, DNGSampleFormat& format);

/// Whether the framework can process the samples: integers of more than 8 bits.
VYK_API bool IsDNGDataFormatSupported(const DngPropertyID& dng, BodyType body);

}  // namespace Vyk

/// Bits that samples up to the white level need, rounded up to an even number.
VYK_API int EstimateRawPrecisionFromWhiteLevel(unsigned int whiteLevel);

/// The mosaics in the file.
VYK_API int CountRawFrames(const VYKExif& exif);

/// Whether the file comes from the Ravlen camera, with all frames of a capture.
VYK_API bool IsRavlenDngImage(const VYKExif& exif, BodyType body);
