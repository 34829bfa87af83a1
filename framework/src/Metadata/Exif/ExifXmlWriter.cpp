/*
 * Builds the XML text for one image by filling a template through VYKExif_DumpInfos.
 */
#include "Metadata/Exif/ExifXmlWriter.h"

#include <Vyk/Metadata/Exif/ExifDump.h>

#include "Metadata/Exif/XmlText.h"

namespace Vyk
{

std::string WriteExifXml(const VYKExif& exif, const VYKImageInfo& info, const std::string& imagePath)
{
    static constexpr const char* kStart =
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
        "<ImageList  xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\" xmlns=\"vykns\" "
        "xsi:schemaLocation=\"vykns M:\\bin\\Schemas\\EXIF.xsd\" >";
    // The names Metadata, Infos and EXIF are what the load functions in ExifXml.cpp search for, so
    // they must change together.
    static constexpr const char* kImage =
        "\t<Image path='%N'> \n"
        "\t\t<Metadata type='Infos'> \n %.Im3 \n\t\t</Metadata> \n"
        "\t\t<Metadata type='EXIF'> \n %.Em3 \n\t\t</Metadata> \n"
        "\t</Image> \n";
    // The path lands in a quoted attribute and has to be escaped. The named string also keeps the
    // pointer handed to the dump valid until the text is built.
    const std::string escapedPath = EscapeXmlAttribute(imagePath);
    const tagVYKImageDataForDump image{&exif, &info, escapedPath.c_str()};
    VYKExif_DumpFormats formats;
    formats.imageDumpFormat = kImage;
    return kStart + VYKExif_DumpInfos(&image, &formats, nullptr, nullptr) + "</ImageList>";
}

}  // namespace Vyk
