#pragma once

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Exif/PropertyItem.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"

namespace Vyk
{

/// Calibrations may expect other values than a camera records, or some that it doesn't record. These stand
/// apart, so that neither a host nor a new file takes them for facts of the photograph.
constexpr VYKPropertyID GetCalibratedTag(const VYKPropertyID& tag)
{
    return Tags::kParsedCalibrated + tag.GetTag();
}

/// Where corrections find the value of the tag.
inline VYKPropertyID FindCalibratedTag(const VYKExif& exif, const VYKPropertyID& tag)
{
    const VYKPropertyID calibrated = GetCalibratedTag(tag);
    return !tag.isChildOf(kMakerNoteDirectory) && exif.HasTag(calibrated) ? calibrated : tag;
}

inline bool SetCalibratedTag(VYKExif& exif, const VYKPropertyID& tag, const Value& value)
{
    VYKExifLocal scratch;  // where the tag has its type
    const VYKPropertyItem* item = nullptr;
    if (!scratch.SetTagValue(tag, value) || !VYKExif_GetPropertyItemReference(&scratch, tag, &item))
        return false;
    VYKPropertyItem calibrated = *item;
    calibrated.path = GetCalibratedTag(tag);
    return VYKExif_SetPropertyItem(&exif, &calibrated);
}

/// Cameras write 0 for what they don't know.
inline bool HasPositiveValue(const VYKExif& exif, const VYKPropertyID& tag)
{
    const auto values = ReadTagValues<double>(exif, tag);
    return !values.empty() && values.front() > 0;
}

}  // namespace Vyk
