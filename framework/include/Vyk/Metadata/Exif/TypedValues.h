#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>

#include <cstdint>

enum RawType : std::uint32_t;

/// A text, a byte array, one number or an array of numbers; invalid for an item without such a type.
/// Rationals become real numbers unless they are kept.
VYK_API Vyk::Value PropertyItemToValue(const VYKPropertyItem* item, bool keepRationals);

/// The raw format that the loader recorded; 0 for an image that is not raw.
VYK_API RawType GetRawFormatType(const VYKExif& exif);

/// Reads a number that is little-endian when the flag is set, and big-endian otherwise.
VYK_API std::uint32_t ReadUInt32WithByteOrder(const void* bytes, bool machineByteOrder);
VYK_API void CopyUInt32ArrayWithByteOrder(void* destination, std::uint64_t count, const void* source,
                                          bool machineByteOrder);
