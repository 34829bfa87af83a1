/*
 * Takes path strings apart and builds them, for narrow and wide strings alike: the public
 * overloads pass their arguments to templates that hold the logic once. Both slash kinds count as
 * separators when a path is split into directory, name and extension, while the component split
 * takes its separators from the caller. Building adds forward slashes. Nothing here touches the
 * disk.
 */
#include <Vyk/Foundation/Files/PathStrings.h>

#include <algorithm>

namespace Vyk
{

namespace
{

template <class Character>
bool IsSeparator(Character c)
{
    return c == '/' || c == '\\';
}

template <class String>
bool EndsWithSeparator(const String& text)
{
    return !text.empty() && IsSeparator(text.back());
}

// "a/b.tar.gz" gives "a/", "b.tar" and "gz". The directory keeps its separator and the extension
// loses its dot, so the dot in "name." is not kept anywhere.
template <class String>
struct PathPieces
{
    explicit PathPieces(const String& path)
    {
        // The base of the reverse iterator lies just behind the last separator. Without a
        // separator it is the start, which leaves the directory empty.
        const auto nameStart =
            std::find_if(path.rbegin(), path.rend(), IsSeparator<typename String::value_type>).base();
        directory.assign(path.begin(), nameStart);
        name.assign(nameStart, path.end());
        // Searched in the name alone, so that a dot in a folder such as "v1.2/file" starts no
        // extension.
        const std::size_t dot = name.rfind('.');
        if (dot == name.npos) return;
        extension = name.substr(dot + 1);
        name.resize(dot);
    }

    String directory;
    String name;
    String extension;
};

template <class String>
void Split(const String& path, String* directory, String* name, String* extension)
{
    // The pieces are copies, so an output may be the same string as the path. Null outputs are
    // skipped.
    PathPieces pieces(path);
    if (directory) *directory = std::move(pieces.directory);
    if (name) *name = std::move(pieces.name);
    if (extension) *extension = std::move(pieces.extension);
}

// Adds the separator and the dot where they are missing: "a", "b" and "txt" give "a/b.txt", as do
// "a/" and ".txt". An empty directory gets no separator, which would turn a relative path into an
// absolute one.
template <class String>
String Build(const String& directory, const String& name, const String& extension)
{
    String path = directory;
    if (!path.empty() && !EndsWithSeparator(path)) path += '/';
    path += name;
    if (!extension.empty() && extension.front() != '.') path += '.';
    return path += extension;
}

// Keeps empty components, which tell callers about a root or a closing separator: "/a//b/" gives
// "", "a", "", "b", "". An empty path gives one empty component, so the list is never empty.
template <class String>
void SplitComponents(const String& path, const String& separators, std::list<String>& components)
{
    components.clear();
    std::size_t start = 0;
    // The host of a network path is one component with both its separators.
    if (path.size() >= 2 && IsSeparator(path[0]) && path[0] == path[1])
    {
        const std::size_t hostEnd = path.find_first_of(separators, 2);
        components.push_back(String(2, '/') + path.substr(2, hostEnd - 2));
        if (hostEnd == path.npos) return;
        start = hostEnd + 1;
    }
    for (std::size_t end; (end = path.find_first_of(separators, start)) != path.npos; start = end + 1)
        components.push_back(path.substr(start, end - start));
    components.push_back(path.substr(start));
}

}  // namespace

void SplitPath(const std::string& path, std::string* directory, std::string* name, std::string* extension)
{
    Split(path, directory, name, extension);
}

void SplitPath(const std::wstring& path, std::wstring* directory, std::wstring* name, std::wstring* extension)
{
    Split(path, directory, name, extension);
}

std::string GetFileDirectory(const std::string& path) { return PathPieces(path).directory; }
std::wstring GetFileDirectory(const std::wstring& path) { return PathPieces(path).directory; }
// The name comes without its extension: "a/b.txt" gives "b".
std::string GetFileName(const std::string& path) { return PathPieces(path).name; }
std::wstring GetFileName(const std::wstring& path) { return PathPieces(path).name; }
std::string GetFileExtension(const std::string& path) { return PathPieces(path).extension; }
std::wstring GetFileExtension(const std::wstring& path) { return PathPieces(path).extension; }

std::string MakePath(const std::string& directory, const std::string& name, const std::string& extension)
{
    return Build(directory, name, extension);
}

std::wstring MakePath(const std::wstring& directory, const std::wstring& name, const std::wstring& extension)
{
    return Build(directory, name, extension);
}

std::string JoinPath(const std::vector<std::string>& parts)
{
    return JoinStrings(parts.begin(), parts.end(), std::string("/"));
}

std::string MakeDirectoryString(const std::string& directory) { return Build(directory, {}, {}); }
std::string SetDirEndCharacter(const std::string& directory) { return MakeDirectoryString(directory); }

void SplitPathComponents(const std::string& path, const std::string& separators,
                         std::list<std::string>& components)
{
    SplitComponents(path, separators, components);
}

void SplitPathComponents(const std::wstring& path, const std::wstring& separators,
                         std::list<std::wstring>& components)
{
    SplitComponents(path, separators, components);
}

}  // namespace Vyk
