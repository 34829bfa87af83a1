#pragma once

#include <Vyk/Metadata/Query/LoadSaveOptions.h>

// The flags that the savers and the older save functions take.

inline constexpr unsigned int kSaveExif = 1;
inline constexpr unsigned int kSaveDngExif = 256;  ///< for DNG files, means the same
inline constexpr unsigned int kSaveColorProfile = 16384;

inline ExifSave GetExifSave(unsigned int flags) { return flags & kSaveExif ? ExifSave::Yes : ExifSave::No; }

inline ColorProfileSave GetColorProfileSave(unsigned int flags)
{
    return flags & kSaveColorProfile ? ColorProfileSave::Yes : ColorProfileSave::No;
}
