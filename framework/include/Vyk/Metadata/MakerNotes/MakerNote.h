#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>

#include <cstdint>
#include <optional>
#include <vector>

class Testable;
enum BodyType : std::int32_t;
struct PanasonicRawTags;

// These need a living Vyk::ScopedFramework.

/// Decodes the maker note of the store into properties below "M"; with a filter, only these.
VYK_API bool VYKMakerNote_ParseBuffer(VYKExif& exif, BodyType body, unsigned int* result,
                                      const std::vector<VYKPropertyID>* filters, const Testable* cancel);

/// Writes the private tags from a decoded maker note. "P:1:7" tells whether all went well.
VYK_API bool VYKMakerNote_SetTags(const VYKExif& source, BodyType body, VYKExif& destination,
                                  const std::optional<PanasonicRawTags>& panasonicRawTags);

/// The exact body of a camera that only its maker note tells; else the body that was given.
VYK_API BodyType GetMakernoteModelTagValue(BodyType body, const VYKExif& exif);

/// Whether the image is a raw file of a Samsung camera.
VYK_API bool IsSrwImage(BodyType body, const VYKExif& exif);
