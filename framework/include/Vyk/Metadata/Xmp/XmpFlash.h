#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <optional>

namespace XMP
{
struct FullSchema;
}

namespace Vyk
{
class XmpMeta;
}

namespace Vyk::Metadata
{

/// The bits of the EXIF tag Flash.
using FlashMode = std::uint16_t;

VYK_API std::optional<FlashMode> GetExifFlashValueFromXmp(const XMP::FullSchema& schema);
VYK_API bool SetExifFlashValueToXmp(XmpMeta& packet, FlashMode value);

}  // namespace Vyk::Metadata
