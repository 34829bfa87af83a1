#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <optional>

namespace Vyk
{

class XmpMeta;

// The white levels that the framework records in the XMP packets of the DNG files that it writes. Nothing
// without a message for another packet.

VYK_API std::optional<std::int16_t> GetAdobeWhiteLevelFromXMP(const XmpMeta& xmp);
VYK_API bool GetVykWhiteLevel(const XmpMeta& xmp, std::int16_t& whiteLevel);

}  // namespace Vyk
