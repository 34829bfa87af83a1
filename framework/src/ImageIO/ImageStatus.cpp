/*
 * Writes a status code to a stream as text, with a table of names whose order has to match that of
 * the enumerators.
 */
#include <Vyk/ImageIO/ImageStatus.h>

#include "Foundation/Text/EnumName.h"

#include <ostream>

namespace Vyk
{

std::ostream& operator<<(std::ostream& stream, const ImageStatusCode& code)
{
    static constexpr const char* kNames[] = {
        "NoError",          "LoadInfoError",      "LoadImageError", "LoadExifError",    "LoadCancelled",
        "LoadPreviewError", "LoadThumbnailError", "SaveImageError", "PixelFormatError", "InternalError",
    };
    return stream << EnumName(code, kNames, "InternalError");
}

}  // namespace Vyk
