#pragma once

#include <Vyk/Metadata/Model/Gps.h>

namespace Vyk::Metadata
{

/// Some cameras write millions of degrees when they have no fix.
inline bool IsOnEarth(const GPSLatitudeAndLongitude& position)
{
    const auto toDegrees = [](const GPSDegreeItem& item) {
        return item.degrees + item.minutes / 60 + item.seconds / 3600;
    };
    return toDegrees(position.latitude) <= 90 && toDegrees(position.longitude) <= 180;
}

}  // namespace Vyk::Metadata
