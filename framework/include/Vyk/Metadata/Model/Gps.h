#pragma once

#include <Vyk/Foundation/Export.h>

#include <array>
#include <iosfwd>
#include <optional>
#include <string>

class VYKExif;

namespace XMP
{
struct XMPExifSchema;
}

namespace Vyk::Metadata
{

/// One coordinate. The hemisphere letter carries its sign.
struct VYK_API GPSDegreeItem
{
    double degrees = 0;
    double minutes = 0;
    double seconds = 0;
    char reference = 0;  ///< 'N', 'S', 'E' or 'W'; 0 when none is known

    /// The form that XMP uses: 48,51,29.5N
    std::string ToString() const;

    bool operator==(const GPSDegreeItem&) const = default;
};

struct GPSAltitudeItem
{
    double altitude = 0;  ///< metres
    int reference = 0;    ///< 0 above sea level, 1 below

    bool operator==(const GPSAltitudeItem&) const = default;
};

struct GPSLatitudeAndLongitude
{
    GPSDegreeItem latitude;
    GPSDegreeItem longitude;

    bool operator==(const GPSLatitudeAndLongitude&) const = default;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const GPSDegreeItem& item);
VYK_API std::ostream& operator<<(std::ostream& stream, const GPSAltitudeItem& item);
VYK_API std::ostream& operator<<(std::ostream& stream, const GPSLatitudeAndLongitude& position);

/// True when no number is negative and both letters fit their coordinate.
VYK_API bool IsGPSDegreeInfoValid(const GPSLatitudeAndLongitude& position);
VYK_API bool IsGPSAltitudeInfoValid(const GPSAltitudeItem& item);

/// Degrees, minutes and seconds of an XMP coordinate text; what the text does not hold is 0.
VYK_API std::optional<std::array<double, 3>> ParseGPSCoordinate(const std::string& text);

/// The hemisphere letter at the end of an XMP coordinate text.
VYK_API std::optional<char> ParseGPSCoordinateRef(const std::string& text);

/// A reference of 0 adds no letter.
VYK_API std::string ToGPSString(const std::array<double, 3>& coordinate, char reference);

VYK_API std::optional<GPSLatitudeAndLongitude> LoadGPSDegreesFromExif(const VYKExif& exif);
VYK_API std::optional<GPSAltitudeItem> LoadGPSAltitudeFromExif(const VYKExif& exif);
VYK_API std::optional<GPSLatitudeAndLongitude> LoadGPSDegreesFromXmp(const XMP::XMPExifSchema& schema);
VYK_API std::optional<GPSAltitudeItem> LoadGPSAltitudeFromXmp(const XMP::XMPExifSchema& schema);

/// The writers create the GPS directory when it is missing and don't validate.
VYK_API bool WriteGPSDegreesToExif(const GPSLatitudeAndLongitude& position, VYKExif& exif);
VYK_API bool WriteGPSAltitudeToExif(const GPSAltitudeItem& item, VYKExif& exif);

}  // namespace Vyk::Metadata
