#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

namespace Vyk
{

class Dictionary;
class PixelData;
class Progress;
enum class ImageStatusCode : std::int32_t;
template <class Code>
struct StatusTemplate;

namespace Metadata
{
class Metadata;
}

/// Saves pixels like Vyk::Image::SaveDeduceFormat, in the colour space that the metadata tells. The status
/// must not be null.
VYK_API bool SavePixelDataWithExifDeduceFormat(const PixelData& pixels, const Metadata::Metadata& metadata,
                                               const char* dstFile, const Dictionary& options,
                                               StatusTemplate<ImageStatusCode>* status, Progress* progress);

}  // namespace Vyk
