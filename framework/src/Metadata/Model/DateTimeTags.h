#pragma once

#include <Vyk/Metadata/Model/TagId.h>

class VYKExif;

namespace Vyk::Metadata
{

/// Removes all that EXIF holds of a date tag; true also when there is nothing.
bool RemoveDateTimeTagFromExif(VYKExif& exif, TagId tag);

}  // namespace Vyk::Metadata
