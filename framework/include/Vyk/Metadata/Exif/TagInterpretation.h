#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>

#include <array>
#include <cstdint>
#include <string>

/// The value in words, or as text when no table explains it. Without a table, that of the item serves, and
/// else the root table.
VYK_API std::string FindTagInterpretation(const VYKPropertyItem* item, const TagName* table);

/// The same, but in dumps of bytes every line end shows as a dot.
VYK_API std::string FindTagInterpretation2(const VYKPropertyItem* item, const TagName* table);
VYK_API std::string FindTIFFTagInterpretation(const VYKPropertyItem* item);

/// Copies every property that has a value into the destination, where it replaces one at the same path.
VYK_API bool VYKExif_Merge(const VYKExif& source, VYKExif& destination);

namespace Details
{

/// Type and number of values that the property must have. False for an unknown one.
VYK_API bool GetVYKPropertyIDInfo(const VYKPropertyID& id, std::uint16_t& type, std::uint32_t& count);

}  // namespace Details

VYK_API std::string PropertyPathToString(const std::array<int, 4>& path);
