#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include <cstdint>
#include <string>
#include <vector>

class Testable;
class VYKImage;
class VYKPropertyID;
class VYKStream;

// A TIFF file can hold an edited image, which any program shows, its original, and the settings that lead
// from one to the other. Vyk::Image::SaveAsTiffNondestructive writes such files.

namespace Vyk
{

class Dictionary;
class Image;
class Progress;
enum class ImageStatusCode : std::int32_t;
template <class Code>
struct StatusTemplate;

/// Whether the file is one of these, written by a program whose name begins with the given text.
VYK_API bool IsNondestructiveTiffImage(const std::string& path, const std::string& expectedSoftware);

/// The same for several programs; tells the first text that fits.
VYK_API bool IsNondestructiveTiffImage(const std::string& path,
                                       const std::vector<std::string>& acceptedSoftware,
                                       std::string& matchedSoftware);

/// Loads the original and the settings. The caller owns one reference to the result, which is null when the
/// load fails or is cancelled: then the status tells why. Status and progress may be null.
VYK_API Image* LoadNondestructiveTiffImage(const std::string& path, const Dictionary& options,
                                           const std::string& expectedSoftware, std::string& settings,
                                           StatusTemplate<ImageStatusCode>* status, Progress* progress);

}  // namespace Vyk

// The older functions. They log why they fail. The cancellation test may be null.

/// Loads the original with the metadata of the file, and the settings.
VYK_API bool VYKImage_LoadFrom_NondestructiveTiff(VYKImage* image, VYKStream* stream,
                                                  ConvertYToRGB convertYToRGB,
                                                  const VYKPropertyID& settingsTag,
                                                  const std::string& expectedSoftware, std::string& settings,
                                                  const Testable* cancel);

/// Loads an ordinary TIFF file without its metadata.
VYK_API bool VYKImage_LoadFrom_Tiff(const std::string& path, ConvertYToRGB convertYToRGB,
                                    TiffSampleFormatPolicy policy, const Testable* cancel, VYKImage& image);

/// The flags tell whether metadata (1) and colour profile (16384) are written.
VYK_API bool VYKImage_SaveAsNondestructiveTiff(const VYKImage* edited, const VYKImage* original,
                                               VYKStream* stream, unsigned int flags,
                                               TiffCompression compression, TiffSampleFormatPolicy policy,
                                               TiffBits bits);
