#pragma once

#include <Vyk/Foundation/Export.h>

class VYKExif;
class VYKImageInfo;

/// Writes the properties, without those of the maker note, and size and sample format of the image as XML.
VYK_API bool VYKExif_SaveXML(const VYKExif* exif, const char* xmlPath, const char* imagePath);

/// Replaces all properties by those of an XML file. What follows a damaged one is left out.
VYK_API bool VYKExif_LoadXML(VYKExif* exif, const char* xmlPath);

/// Reads size and sample format. What the file does not tell stays as it is.
VYK_API bool VYKImageInfo_LoadXML(VYKImageInfo* info, const char* xmlPath);
