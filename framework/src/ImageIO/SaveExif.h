#pragma once

class VYKExif;

namespace Vyk
{

class ColorSpace;
class Dictionary;
class Size;

/// Describes an image in the metadata that is going to be saved with it.
bool PrepareExifForSaving(VYKExif& exif, const Dictionary& options, Size size, const ColorSpace& colorSpace);

}  // namespace Vyk
