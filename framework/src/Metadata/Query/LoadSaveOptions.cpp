/*
 * Provides the option dictionaries for loading metadata and a printable description of the options
 * for saving. The two dictionaries differ in a single key, the one that asks for the XMP sidecar,
 * and IsImageSupported loads with the full one.
 */
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

namespace Vyk
{

Dictionary ExifLoadingOptionsFull()
{
    Dictionary options;
    options.SetValueForKey(kImageLoadOptionXMPSidecar, Value(true));
    return options;
}

// The key is left out rather than set to false, so code that reads the options meets a missing
// entry here.
Dictionary ExifLoadingOptionsNoXmpSidecar() { return {}; }

// The result points to a string literal, which lives as long as the program and must not be freed.
const char* SaveOptionsDocumentation()
{
    // Adjacent literals are joined into one text, so a line ends only where a \n is written, not
    // where the source breaks. Each option takes two such lines, its name and then its type with
    // the description. The names are plain text, so renaming a constant does not change them here.
    return "kImageSaveOptionTIFFForce8bits\n"
           "Boolean: This option controls whether to convert a 16-bits or 32-bits image to 8-bits when "
           "saving. "
           "Only relevant with TIFF format\n"
           "kImageSaveOptionTIFFForce16bits\n"
           "Boolean: This option controls whether to convert a 32-bits image to 16-bits when saving. Only "
           "relevant with TIFF format\n"
           "kImageSaveOptionTIFFCompression\n"
           "Boolean: This option controls whether to use LZW compression when saving TIFF images. Only "
           "relevant "
           "with TIFF format\n"
           "kImageSaveOptionJPEGQuality\n"
           "Number in range [0, 100]: This option controls the level of compression applied to JPEG images. "
           "Only relevant with JPEG format\n"
           "kImageSaveOptionEXIFData\n"
           "Boolean: This option controls whether EXIF data should be saved\n"
           "kImageSaveOptionOutputColorProfile\n"
           "Boolean: This option controls if output ColorProfile must be saved on exif or set to untag. true "
           "= "
           "output Color profile is present, else is set to untag\n"
           "kImageSaveOptionNoThumbnail\n"
           "Boolean: This option controls if the file should be saved with no thumbnail. Only relevant with "
           "TIFF "
           "format\n"
           "kImageSaveOptionSoftwareTagOverwrite\n"
           "Boolean: This option controls if Software Tag in the destination file should be overwritten\n"
           "kImageSaveOptionCustomSoftwareTag\n"
           "String: This option controls the value of the Software Tag written in the destination file. "
           "Incompatible with kImageSaveOptionSoftwareTagOverwrite\n"
           "kImageSaveOptionAutoRotation\n"
           "Boolean: This option forces image buffer to be rotated according to EXIF Orientation tag before "
           "being "
           "saved. The  EXIF Orientation tag is then forced to 0. Only supported by JPEG format.\n";
}

}  // namespace Vyk
