#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <optional>
#include <span>

class VYKExif;
enum RawType : std::uint32_t;

namespace Vyk
{
class DngPropertyID;
class Rect;
}  // namespace Vyk

// The private tags that loaders derive from the tags of a file, so that nobody else has to know its format.

VYK_API bool SetRawFormatType(VYKExif& exif, RawType type);

/// Records which opcodes the DNG file carries.
VYK_API bool SetDngOpcodeListTag(VYKExif& exif, const Vyk::DngPropertyID& dng);

/// Records what the crop, in the main image of the source, cuts off.
VYK_API bool SetDngCropMarginsToPrivateTag(const Vyk::Rect& crop, const VYKExif& source, VYKExif& target);

/// Needs the raw type.
VYK_API void SetFileTypeTag(VYKExif& exif);

// An existing private tag stays.
VYK_API void SetMeteringModeTag(VYKExif& exif);
VYK_API bool SetPrivateFocalLengthTag(VYKExif& exif);

/// Whether a program, and not a camera, wrote the DNG file.
VYK_API bool IsImageFromDngConverter(const Vyk::DngPropertyID& dng);

/// Whether the file is little-endian.
VYK_API bool IsExifOfMachineOrder(const VYKExif& exif);
VYK_API bool HasFujiXTransLayoutTag(const VYKExif& exif);

/// The grid code of a 2x2 cell, given by its colours row by row: 0 red, 1 green, 2 blue.
VYK_API std::uint32_t BayerGridFromCfaBytes(std::span<const signed char> colours);

/// From the EXIF directory, whose numbers are little-endian when the flag is set.
VYK_API std::optional<std::uint32_t> GetBayerGridFromCfaBuffer(const VYKExif& exif, bool littleEndian);

/// From the directory of the main image.
VYK_API bool GetBayerGridFromCfaPattern(const VYKExif& exif, std::uint32_t& grid);
