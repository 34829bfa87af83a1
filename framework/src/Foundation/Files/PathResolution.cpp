/*
 * Resolves paths as text, without asking the disk whether anything exists or where links lead. A
 * path becomes a list of components whose first stands for the root: empty for "/a", "C:" for
 * "C:\a", "//host" for a network path. Resolving edits that list and joins it with forward
 * slashes. Relative input is completed with the current directory of the process, so such results
 * depend on it.
 */
#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/Files/PathResolution.h>
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/System/SystemInfo.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <cerrno>

namespace Vyk
{

namespace
{

using Components = std::list<std::wstring>;

Components ComponentsOf(const std::wstring& path)
{
    Components components;
    SplitPathComponents(path, L"/\\", components);
    return components;
}

std::wstring JoinPathComponents(const Components& components)
{
    return JoinStrings(components.begin(), components.end(), std::wstring(L"/"));
}

/// The root keeps its separator when nothing follows it.
std::wstring JoinFromRoot(const Components& components)
{
    return JoinPathComponents(components) + (components.size() == 1 ? L"/" : L"");
}

/// The first component is the root, above which ".." does not lead.
void GoUp(Components& components)
{
    if (components.size() > 1) components.pop_back();
}

// "/a/./b/../c/" becomes "/a/c/": empty and "." components go, ".." takes the one before it, and a
// separator at the end is kept.
std::wstring NormalizeAbsolutePath(const std::wstring& path)
{
    Components parts = ComponentsOf(path);
    Components result;
    // The root moves over first, because the loop drops empty components and the root of "/a" is
    // one.
    result.splice(result.end(), parts, parts.begin());
    const bool endsWithSeparator = !parts.empty() && parts.back().empty();
    for (const std::wstring& part : parts)
    {
        if (part == L"..")
            GoUp(result);
        else if (!part.empty() && part != L".")
            result.push_back(part);
    }
    if (endsWithSeparator && result.size() > 1) result.emplace_back();
    return JoinFromRoot(result);
}

/// The base itself when there is no current directory.
std::wstring MakeAbsolute(const std::wstring& base)
{
    if (IsAbsolutePath(base)) return base;
    const std::wstring current = GetCurrentWorkingDirW();
    return current.empty() ? base : NormalizeAbsolutePath(MakePath(current, base));
}

/// Without the components that lead nowhere; a leading empty one stands for the root.
Components StepsOf(const std::wstring& path)
{
    Components steps = ComponentsOf(path);
    // An empty path also gives one empty component, so the root needs a second one behind it.
    const bool fromRoot = steps.size() > 1 && steps.front().empty();
    steps.remove(L".");
    steps.remove(L"");
    if (fromRoot) steps.emplace_front();
    return steps;
}

}  // namespace

bool IsAbsolutePath(const std::wstring& path)
{
    const auto isLetter = [](wchar_t c) { return (c >= L'A' && c <= L'Z') || (c >= L'a' && c <= L'z'); };
    if (path.empty()) return false;
    return path[0] == L'/' || path[0] == L'\\' || (path.size() > 1 && path[1] == L':' && isLetter(path[0]));
}

std::wstring GetPathCanonicalName(const std::wstring& path)
{
    if (IsAbsolutePath(path)) return NormalizeAbsolutePath(path);
    const std::wstring current = GetCurrentWorkingDirW();
    if (current.empty())
    {
        // Taken before logging, whose own calls may change errno.
        const int error = errno;
        LogErrorFmt("{}: error while getting the fully qualified name for the file ({}: {})", VYK_FUNCTION,
                    error, GetLastErrorString(error));
        return path;
    }
    // The way through the absolute form resolves the dots, then makes the path relative again:
    // "a/../b" gives "b".
    return GetRelativePath(NormalizeAbsolutePath(MakePath(current, path)), current);
}

// Drops the common start, then adds one ".." for each step left in the base: "/a/b/c" seen from
// "/a/d/e" is "../../b/c". Paths with different roots have no such way, so the path comes back
// unchanged. A ".." in the input counts as an ordinary step, so normalize first.
std::wstring GetRelativePath(const std::wstring& path, const std::wstring& base)
{
    Components from = StepsOf(base);
    Components to = StepsOf(path);
    if (from.empty() || to.empty() || from.front() != to.front()) return path;
    while (!from.empty() && !to.empty() && from.front() == to.front())
    {
        from.pop_front();
        to.pop_front();
    }
    to.insert(to.begin(), from.size(), L"..");
    return JoinPathComponents(to);
}

std::wstring ResolveRelativePath(const std::wstring& path, const std::wstring& base, bool baseIsDirectory)
{
    if (IsAbsolutePath(path)) return path;
    Components result = ComponentsOf(MakeAbsolute(base));
    // The last component goes if it is a file name, or the empty one behind a closing separator,
    // which would otherwise double the separator.
    if (!baseIsDirectory || result.back().empty()) GoUp(result);
    for (const std::wstring& part : ComponentsOf(path))
    {
        if (part == L"..")
            GoUp(result);
        else if (part != L".")
            result.push_back(part);
    }
    return JoinFromRoot(result);
}

std::wstring ResolveRelativePathWithInternalConvention(const std::wstring& path, const std::wstring& base,
                                                       bool baseIsDirectory)
{
    const bool fromRootOfBase = path.starts_with(L"/") && !path.starts_with(L"//");
    if (!fromRootOfBase) return ResolveRelativePath(path, base, baseIsDirectory);
    // One leading slash means the root of the base: "/z" with base "C:/x/y" gives "C:/z".
    return NormalizeAbsolutePath(ComponentsOf(MakeAbsolute(base)).front() + path);
}

}  // namespace Vyk
