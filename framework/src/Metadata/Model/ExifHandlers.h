#pragma once

#include <Vyk/Metadata/Model/TagTable.h>

namespace Vyk
{

// Accessors for the tags whose EXIF form is more than one plain property.

Metadata::ExifComplexPropertyAccessor ColorspaceExifHandler();
Metadata::ExifComplexPropertyAccessor ContactCreatorExifSettingsHandler();
Metadata::ExifComplexPropertyAccessor DateTimeExifHandler();
Metadata::ExifComplexPropertyAccessor EnginePresetExifSettingsHandler();
Metadata::ExifComplexPropertyAccessor ExposureProgramExifHandler();
Metadata::ExifComplexPropertyAccessor GPSAltitudeExifHandler();
Metadata::ExifComplexPropertyAccessor GPSDegreesExifHandler();

/// The size of the camera's JPEG for a raw image.
Metadata::ExifComplexPropertyAccessor ImageSizeExifHandler();
Metadata::ExifComplexPropertyAccessor LensModelExifHandler();

/// Also changes the orientation of the thumbnail.
Metadata::ExifComplexPropertyAccessor OrientationExifHandler();

/// EXIF has no rejected images: that rating is removed.
Metadata::ExifComplexPropertyAccessor RatingExifHandler();
Metadata::ExifComplexPropertyAccessor SerialNumberExifHandler();
Metadata::ExifComplexPropertyAccessor UserCommentExifHandler();

}  // namespace Vyk
