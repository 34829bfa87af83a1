#pragma once

#include <cstdint>
#include <optional>

class VYKExif;

namespace Vyk
{

/// Tells raw converters not to repeat what was done to the samples, and records the white levels. The second
/// is the sample that becomes white in the file. A failure leaves the packet as it was, and so does a damaged
/// packet.
bool SetXMPTags(VYKExif& exif, std::int16_t whiteLevel, const std::optional<std::int16_t>& adobeWhiteLevel);

/// The second of these.
std::optional<std::int16_t> ReadAdobeWhiteLevel(const VYKExif& exif);

}  // namespace Vyk
