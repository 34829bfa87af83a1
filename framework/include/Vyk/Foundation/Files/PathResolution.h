#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

namespace Vyk
{

/// True for a path from the root and for one from a Windows drive.
VYK_API bool IsAbsolutePath(const std::wstring& path);

/// The path without ".", ".." and doubled separators. A relative path stays relative to the current
/// directory.
VYK_API std::wstring GetPathCanonicalName(const std::wstring& path);

/// The way from the base directory to the path, or the path itself when they have no common root.
VYK_API std::wstring GetRelativePath(const std::wstring& path, const std::wstring& base);

/// Resolves a path found inside a file against the path of that file, or against a directory.
VYK_API std::wstring ResolveRelativePath(const std::wstring& path, const std::wstring& base,
                                         bool baseIsDirectory);

/// The same, but a leading "/" means the root of the drive or host of the base.
VYK_API std::wstring ResolveRelativePathWithInternalConvention(const std::wstring& path,
                                                               const std::wstring& base,
                                                               bool baseIsDirectory);

}  // namespace Vyk
