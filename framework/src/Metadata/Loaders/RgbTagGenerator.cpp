/*
 * Writes the size given at construction into the store as the image dimensions.
 */
#include "Metadata/Loaders/RgbTagGenerator.h"

#include <Vyk/Metadata/Loaders/ExifLoader.h>

bool VYKExifPrivateTagGenerator_RGB::SetRawTags() { return VYKExif_SetImageDimensions(size_, exif_); }
