#pragma once

#include <Vyk/Foundation/Export.h>

#include <iterator>
#include <list>
#include <string>
#include <vector>

namespace Vyk
{

// These work on the text alone. Both "/" and "\" separate; "/" is written.

/// The directory keeps its last separator, the extension comes without its dot. Null outputs are left out.
VYK_API void SplitPath(const std::string& path, std::string* directory, std::string* name,
                       std::string* extension);
VYK_API void SplitPath(const std::wstring& path, std::wstring* directory, std::wstring* name,
                       std::wstring* extension);

VYK_API std::string GetFileDirectory(const std::string& path);
VYK_API std::wstring GetFileDirectory(const std::wstring& path);

/// Without directory and extension.
VYK_API std::string GetFileName(const std::string& path);
VYK_API std::wstring GetFileName(const std::wstring& path);

VYK_API std::string GetFileExtension(const std::string& path);
VYK_API std::wstring GetFileExtension(const std::wstring& path);

/// Adds the separator and the dot where they are missing.
VYK_API std::string MakePath(const std::string& directory, const std::string& name,
                             const std::string& extension);
VYK_API std::wstring MakePath(const std::wstring& directory, const std::wstring& name,
                              const std::wstring& extension = {});

VYK_API std::string JoinPath(const std::vector<std::string>& parts);

/// Ends the directory with a separator, unless it is empty.
VYK_API std::string MakeDirectoryString(const std::string& directory);
VYK_API std::string SetDirEndCharacter(const std::string& directory);

/// Cuts at each of the separators. The first component is empty for a path from the root, and holds both
/// separators and the host for a network path.
VYK_API void SplitPathComponents(const std::string& path, const std::string& separators,
                                 std::list<std::string>& components);
VYK_API void SplitPathComponents(const std::wstring& path, const std::wstring& separators,
                                 std::list<std::wstring>& components);

template <class Iterator, class String = typename std::iterator_traits<Iterator>::value_type>
String JoinStrings(Iterator first, Iterator last, const String& separator)
{
    String joined;
    for (Iterator current = first; current != last; ++current)
    {
        if (current != first) joined += separator;
        joined += *current;
    }
    return joined;
}

}  // namespace Vyk
