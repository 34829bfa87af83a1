#pragma once

#include <Vyk/Foundation/Geometry/Orientation.h>
#include <Vyk/Foundation/Geometry/RectFloat.h>

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class VYKExif;
enum BodyType : std::int32_t;

/// What kind of raw data a file holds.
enum RawType : std::uint32_t
{
    kRGB = 0,  ///< not raw
    kRawCanon = 16,
    kRawCanonSRaw = 17,
    kRawCanonCRW = 18,
    kRawCanonCRAW = 19,
    kRawCanonCR2 = 20,
    kRawCanonCR3 = 24,
    kRawNikon = 32,
    kRawNikonNRW = 33,
    kRawNikonSRaw = 34,
    kRawMinolta = 48,
    kRawSony = 64,
    kRawSonyCRaw = 65,
    kRawSonySRaw = 66,
    kRawPanasonic = 80,
    kRawKodak = 96,
    kRawOlympus = 112,
    kRawSamsung = 128,
    kRawFujiBayer = 144,
    kRawFujiXTrans = 145,
    kRawPentax = 160,
    kRawLeica = 176,
    kRawCFA = 192,
    kRawDNGBayer = 208,
    kLinearDNG = 209,
    kRawDNGXtrans = 210,
    kRawDRF = 224,
    kRawVykBayer = 240,
    kRawQLM = 256,
    kRawMCR = 272,
    kRawTIFF = 288,
    kRawGeneral = 304,
    kRawHasselblad = 320,
};

enum class FlashInfo : std::int32_t
{
    Unknown = 0,
    Fired = 1,
    NotFired = 2,
};

// A null pointer is no image of any kind.

/// Whether the file holds a colour mosaic.
VYK_API bool VYKExif_IsRaw(const VYKExif& exif);
VYK_API bool VYKExif_IsRaw(const VYKExif* exif);
VYK_API bool VYKExif_IsRawBayer(const VYKExif& exif);
VYK_API bool VYKExif_IsRawXtrans(const VYKExif& exif);

/// Whether the samples are proportional to light: a mosaic or a linear DNG.
VYK_API bool VYKExif_IsLinear(const VYKExif& exif);
VYK_API bool VYKExif_IsLinearDNG(const VYKExif& exif);
VYK_API bool VYKExif_IsSRaw(const VYKExif* exif);
VYK_API bool VYKExif_IsCRaw(const VYKExif* exif);

/// False for the cameras whose raw files cannot be developed.
VYK_API bool IsRawSupportedForBody(BodyType body);

VYK_API std::optional<std::string> GetDateTimeOriginal(const VYKExif& exif);

/// In seconds.
VYK_API std::optional<float> GetExposureTime(const VYKExif& exif);
VYK_API bool GetFNumber(const VYKExif* exif, float& fNumber);
VYK_API FlashInfo GetFlashInfo(const VYKExif& exif);

// False for an absent value and for one that is not above 0.
VYK_API bool GetFocaleMM(const VYKExif& exif, float& focalLength);
VYK_API bool GetFocalLengthIn35mmFormat(const VYKExif& exif, float& focalLength);
VYK_API bool GetFocalePlaneXResolution(const VYKExif& exif, float& resolution);
VYK_API bool GetFocalePlaneYResolution(const VYKExif& exif, float& resolution);
VYK_API bool GetFocalPlaneResolutionUnit(const VYKExif& exif, std::uint16_t& unit);

VYK_API std::optional<Vyk::OrientationType> GetOrientation(const VYKExif* exif);

/// Empty for a mirrored image.
VYK_API std::optional<Vyk::RotationCounterClockWise> GetRotationCCW(const VYKExif* exif);

// Before any crop or resize.
VYK_API bool GetOriginalImageWidth(const VYKExif* exif, std::uint32_t& width);
VYK_API bool GetOriginalImageHeight(const VYKExif* exif, std::uint32_t& height);

// What the Ravlen camera records.

/// In units of the earth's gravity, along the axes x, y and z.
VYK_API bool GetRawAccelerometerValues(const VYKExif* exif, std::array<float, 3>& values);
VYK_API bool GetDetectedFaceNumber(const VYKExif* exif, std::uint16_t& count);
VYK_API bool GetFacesPosition(const VYKExif* exif, std::vector<Vyk::RectFloat>& faces);
