#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <string>

namespace Vyk
{

class Dictionary;
class Image;
class Progress;
enum class FileFormat : std::int32_t;
enum class ImageStatusCode : std::int32_t;
enum class RotateThumbnail : std::int32_t;
template <class Code>
struct StatusTemplate;

// Load an image file. The caller owns one reference to the result, which is null when the load fails or is
// cancelled: then the status tells why. Status and progress may be null. Paths are UTF-8.

/// The whole image with its metadata. The options can ask for the XMP sidecar. The status must not hold an
/// error yet.
///
/// Of a DNG file's opcodes none is applied. A mosaic, or an image with lossy compression, may need the curve
/// in its OpcodeList2, which DngOpcodes::ParseOpcodesData reads.
VYK_API Image* LoadFullImage(const std::string& path, const Dictionary& options,
                             StatusTemplate<ImageStatusCode>* status, Progress* progress);

/// An image without pixels, which only tells what the file holds.
VYK_API Image* LoadInfoImage(const std::string& path, const Dictionary& options,
                             StatusTemplate<ImageStatusCode>* status, Progress* progress);

/// The preview that the file carries in screen size. It is not turned upright, and its own metadata may lack
/// the orientation: that of the file tells it.
VYK_API Image* LoadPreviewImage(const std::string& path, StatusTemplate<ImageStatusCode>* status,
                                Progress* progress);

/// The thumbnail, upright unless told otherwise.
VYK_API Image* LoadSmallImage(const std::string& path, StatusTemplate<ImageStatusCode>* status,
                              Progress* progress);
VYK_API Image* LoadSmallImage(const std::string& path, RotateThumbnail rotate,
                              StatusTemplate<ImageStatusCode>* status, Progress* progress);

VYK_API FileFormat GetFileFormat(const std::string& path);

}  // namespace Vyk
