#pragma once

#include <Vyk/Correction/Properties/ApiImage.h>

#include <cstddef>
#include <cstdio>
#include <optional>
#include <string>

// The loaders write their output only when they succeed, and record the properties of the file.

VYK_API bool LoadAPIImage(VYKImageBase** image, const char* path);

/// Size, sample format and properties. The extension tells the format.
VYK_API bool LoadAPIImageWithoutPixel(VYKImageBase** image, const char* path);

/// The same from a file of VYKExif_SaveXML.
VYK_API bool LoadAPIImageFromXML(VYKImageBase** image, const char* path);

/// With metadata and colour profile, in the format that the extension tells.
VYK_API bool SaveAPIImage(const VYKImageBase* image, const char* path);

/// Shares the pixels. The path is that of the file that the image came from.
VYK_API VYKImageBase* CreateAPIImage(const VYKImage& image, const char* path = nullptr);

/// Stores the size of the file and its JPEG comment as the private properties {9, 0} and {9, 1}.
VYK_API void RecordFileProperties(VYKImageBase* image, const char* path);

// These read the file from its start.

VYK_API void AddJpegCommentProperty(VYKImageBase* image, std::FILE* file);

/// The last comment in front of the image data.
VYK_API std::optional<std::string> ReadJpegComment(std::FILE* file);

inline constexpr std::size_t kJpegQuantizationTablesSize = 4 * 130;

/// Writes 65 16-bit numbers for each of the four slots: the table and its sent flag, or zeros. Answers how
/// many slots hold a table.
VYK_API int ReadJpegQuantizationTables(std::FILE* file, void* tables);
