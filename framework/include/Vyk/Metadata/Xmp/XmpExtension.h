#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Vyk::XmpHelpers
{

/// One portion of an extended XMP packet, as a JPEG segment holds it after its signature.
struct VYK_API XmpExtensionSegment
{
    std::string digest;            ///< names the extended packet: 32 characters
    std::uint32_t fullLength = 0;  ///< of the extended packet
    std::uint32_t offset = 0;      ///< of this portion in it
    std::vector<std::int8_t> data;

    static std::optional<XmpExtensionSegment> CreateByParsingData(const std::vector<std::int8_t>& payload);
    std::vector<std::int8_t> Serialize() const;
};

}  // namespace Vyk::XmpHelpers
