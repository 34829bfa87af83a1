#pragma once

#include <Vyk/Metadata/Model/FileFormats.h>

#include <string>

class VYKStream;

// VYK_FORMAT_UNKNOWN stands for everything that is not recognised.

/// The format of a file, by its extension where that is clear, and else by its content.
VYK_API VYKImageFormats VYKImage_GetFileFormat(const std::wstring& path);

/// The path is UTF-8.
VYK_API VYKImageFormats VYKImage_GetFileFormat(const char* path);

/// The same without a message for a missing file.
VYK_API VYKImageFormats VYKImage_GetFileFormatFast(const std::wstring& path);

/// Leaves the stream where it stands.
VYK_API VYKImageFormats VYKImage_GetFileFormatFromContent(VYKStream* stream);
VYK_API VYKImageFormats VYKImage_GetFileFormatFromContent(const std::wstring& path);
VYK_API VYKImageFormats VYKImage_GetFileFormatFromContent(const char* path);

VYK_API VYKImageFormats VYKImage_GetFileFormatFromExtension(const std::wstring& path);
VYK_API VYKImageFormats VYKImage_GetFileFormatFromExtension(const char* path);

/// Whether files of the format hold the raw data of a camera.
VYK_API bool VYKImage_IsRawFormat(VYKImageFormats format);
