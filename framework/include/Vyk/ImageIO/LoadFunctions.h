#pragma once

#include <Vyk/Core/CStyle/VYKImageInfo.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class Testable;
class VYKImage;
class VYKImageLocal;
class VYKStream;
enum VYKImageFormats : std::int32_t;

// The older functions that load images. They log why they fail.
//
// The cancellation test may be null, and so may the list that takes the further images of a file.

using VYKAdditionalImages = std::vector<std::shared_ptr<VYKImageLocal>>;

/// Loads the image with its metadata from the start of the stream.
VYK_API bool VYKImage_Load_FullOptions(VYKImage* image, VYKStream* stream, VYKImageFormats format,
                                       ConvertYToRGB convertYToRGB, SeparateChannels separateChannels,
                                       ConvertTo16s convertTo16s, const Testable* cancel,
                                       VYKAdditionalImages* additionalImages);
VYK_API bool VYKImage_Load_FullOptions(VYKImage& image, const std::string& path, ConvertYToRGB convertYToRGB,
                                       SeparateChannels separateChannels, ConvertTo16s convertTo16s,
                                       const Testable* cancel, VYKAdditionalImages* additionalImages);

// Gray images stay gray, and the mosaic of a raw image stays whole.

VYK_API bool VYKImage_Load(VYKImage* image, const std::wstring& path, const Testable* cancel,
                           VYKAdditionalImages* additionalImages);
VYK_API bool VYKImage_Load(VYKImage* image, const char* path, const Testable* cancel,
                           VYKAdditionalImages* additionalImages);
VYK_API bool VYKImage_Load(VYKImage& image, const std::string& path, const Testable* cancel,
                           VYKAdditionalImages* additionalImages);

// Describe an image without loading it. The stream stays where it stands.

VYK_API bool VYKImageInfo_Load(VYKImageInfo* info, VYKStream* stream, VYKImageFormats format);
VYK_API bool VYKImageInfo_Load(VYKImageInfo* info, const char* path);
VYK_API bool VYKImageInfo_Load(VYKImageInfo& info, const std::string& path);

struct VYKFormatSupportInfo
{
    VYKImageFormats format{};
    VYKImageInfo imageInfo;
    VYKExifLocal exif;
};

/// How far the description of a file came.
enum class FormatSupportLoadStatus : std::int32_t
{
    UnknownFormat = 0,  ///< or the image cannot be described
    UnsupportedPixels = 1,
    NoExif = 2,
    Loaded = 3,
};

/// Describes the image and loads its metadata, with the XMP sidecar when the options ask for it.
VYK_API FormatSupportLoadStatus VYKFormatSupportInfo_Load(const std::string& path, VYKFormatSupportInfo& info,
                                                          const Vyk::Dictionary& options);

// The preview that a file carries in screen size.

VYK_API bool VYKImage_LoadScreennail(VYKImage* image, VYKStream* stream, VYKImageFormats format,
                                     const Testable* cancel);
VYK_API bool VYKImage_LoadScreennail(VYKImage& image, const std::string& path);

// The thumbnail, of at most 1000 pixels on its longer side.

VYK_API bool VYKImage_LoadThumbnail(VYKImage* image, VYKStream* stream, VYKImageFormats format,
                                    const Testable* cancel);
VYK_API bool VYKImage_LoadThumbnail(VYKImage* image, const std::string& path);

/// Can turn it upright.
VYK_API bool VYKImage_LoadThumbnailWithOptionalRotation(const std::string& path, VYKImageFormats format,
                                                        Vyk::RotateThumbnail rotate, const Testable* cancel,
                                                        VYKImage& image);
