#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include <cstdint>
#include <string>

class VYKExif;
class VYKImage;
class VYKStream;
class VYKTileImage;
enum VYKImageFormats : std::int32_t;

// The older functions that save images. They log why they fail. A failure leaves the old file as it was.
//
// The flags tell whether metadata (1) and colour profile (16384) are written. A PNG file gets the profile
// only.

// Save in the format that the extension tells, with the usual options of that format.

VYK_API bool VYKImage_Save(const VYKImage& image, const std::string& path, unsigned int flags);
VYK_API bool VYKImage_Save(const VYKImage* image, const std::wstring& path, unsigned int flags);
VYK_API bool VYKImage_Save(const VYKImage* image, const char* path, unsigned int flags);
VYK_API bool VYKImage_Save(const VYKImage* image, VYKStream* stream, VYKImageFormats format,
                           unsigned int flags);

VYK_API bool VYKImage_SaveAs_Jpeg(const VYKImage* image, VYKStream* stream, unsigned int flags,
                                  ThumbnailSave thumbnailSave, JpegAutoRotation autoRotation,
                                  unsigned int quality);

VYK_API bool VYKImage_SaveAs_Tiff(const VYKImage* image, const std::string& path, unsigned int flags,
                                  TiffCompression compression, TiffSampleFormatPolicy policy, TiffBits bits,
                                  ThumbnailSave thumbnailSave);
VYK_API bool VYKImage_SaveAs_Tiff(const VYKImage* image, VYKStream* stream, unsigned int flags,
                                  TiffCompression compression, TiffSampleFormatPolicy policy, TiffBits bits,
                                  ThumbnailSave thumbnailSave);

/// The last argument tells whether the samples were scaled to the 16s range when they were loaded.
VYK_API bool VYKImage_SaveAs_CFA(const VYKImage& image, const std::string& path, ConvertTo16s convertTo16s);

/// Writes linear RGB samples of a camera as a DNG file. The white level is only recorded. The flag 256 asks
/// for metadata too.
VYK_API bool VYKImage_SaveAs_Dng(const VYKExif& exif, std::int16_t whiteLevel, const VYKTileImage* image,
                                 const VYKTileImage* preview, const VYKTileImage* thumbnail,
                                 VYKStream* stream, unsigned int flags);
