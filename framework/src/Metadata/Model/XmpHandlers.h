#pragma once

#include <Vyk/Metadata/Model/TagTable.h>

namespace Vyk
{

// Accessors for the tags that are not one member of the XMP schema image.

Metadata::XMPComplexPropertyAccessor FlashHandler();
Metadata::XMPComplexPropertyAccessor GPSAltitudeHandler();
Metadata::XMPComplexPropertyAccessor GPSDegreesXMPHandler();
Metadata::XMPComplexPropertyAccessor ImageCreatorHandler();
Metadata::XMPComplexPropertyAccessor ISOAccessor();
Metadata::XMPComplexPropertyAccessor KeywordsHandler();
Metadata::XMPComplexPropertyAccessor LensModelAccessor();
Metadata::XMPComplexPropertyAccessor ModifyTimeAccessor();
Metadata::XMPComplexPropertyAccessor OrientationHandler();
Metadata::XMPComplexPropertyAccessor ProgramExposureHandler();

/// Forgets the ratings of other programs when it writes.
Metadata::XMPComplexPropertyAccessor RatingAccessor();
Metadata::XMPComplexPropertyAccessor SerialNumberAccessor();

}  // namespace Vyk
