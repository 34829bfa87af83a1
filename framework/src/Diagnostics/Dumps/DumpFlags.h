#pragma once

namespace Vyk
{

// The flags of image and raw dumps. Each kind of dump ignores those that are not its own.

inline constexpr int kDumpFlagConvertTo32f = 1;
inline constexpr int kDumpFlagConvertTo8u = 2;
inline constexpr int kDumpFlagFilePerPlane = 4;

}  // namespace Vyk
