#pragma once

#include <string>

class VYKExif;
class VYKImageInfo;

namespace Vyk
{

/// The text of an XML file that describes one image.
std::string WriteExifXml(const VYKExif& exif, const VYKImageInfo& info, const std::string& imagePath);

}  // namespace Vyk
