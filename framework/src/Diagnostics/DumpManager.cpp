/*
 * Decides by a regular expression which named dumps are wanted, and builds file names for them.
 * The expression is guarded by a lock, while an atomic flag beside it answers the common case of
 * no selection without locking. Text dumps are written to a name built here, without asking the
 * selection, so callers ask IsDumpAllowedFor themselves.
 */
#include <Vyk/Diagnostics/DumpManager.h>

#include "Foundation/FrameworkLog.h"
#include "Foundation/SystemPath.h"

#include <algorithm>
#include <atomic>
#include <ctime>
#include <fstream>
#include <mutex>
#include <regex>

namespace Vyk
{

namespace
{

/// Readable without the lock, since pixel code asks all the time.
std::atomic<bool> hasSelection = false;

struct Selection
{
    std::mutex locker;
    std::regex expression;
};

Selection& CurrentSelection()
{
    // Created at first use and never deleted, so that it can still be used while other static
    // objects are being destroyed.
    static auto* const selection = new Selection;
    return *selection;
}

}  // namespace

std::string DumpManager::pathSaveImage = "./";
bool DumpManager::useTimeStampInSavedImageNames = false;

void DumpManager::SetSelection(const std::string& selection)
{
    Selection& current = CurrentSelection();
    const std::lock_guard lock(current.locker);
    // Cleared first, so an empty or malformed expression leaves dumps switched off instead of
    // keeping the former selection.
    hasSelection = false;
    if (selection.empty()) return;
    try
    {
        current.expression = std::regex(selection);
        hasSelection = true;
    }
    catch (const std::exception& error)
    {
        LogErrorFmt("{} ({})", error.what(), selection);
    }
}

void DumpManager::ClearSelection() { SetSelection({}); }

bool DumpManager::IsDumpEnabled() { return hasSelection; }

bool DumpManager::IsDumpAllowedFor(const std::string& name)
{
    if (!hasSelection) return false;
    Selection& current = CurrentSelection();
    const std::lock_guard lock(current.locker);
    // The flag is read again under the lock, because the selection may have been cleared since the
    // first look. A match anywhere in the name is enough: "tone" selects "pretone_1".
    return hasSelection && std::regex_search(name, current.expression);
}

std::string DumpManager::FormatDumpFileName(const std::string& name, const std::string& extension)
{
    // With the default path, "curve" and "TXT" give "./_curve.txt".
    std::string path = pathSaveImage + "_" + name;
    if (useTimeStampInSavedImageNames) path += "_" + std::to_string(std::clock());
    path += ".";
    std::transform(extension.begin(), extension.end(), std::back_inserter(path),
                   [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
    return path;
}

std::string DumpManager::GenerateNpyFileName(const std::string& name)
{
    // One counter serves all names, so numbers don't repeat within a run but may have gaps for a
    // single name.
    static std::atomic<std::uint64_t> count{0};
    return FormatDumpFileName(name + "_guid" + std::to_string(count++), "npy");
}

void DumpManager::WriteTextDump(const std::function<void(std::ostream&)>& print, const std::string& name,
                                const std::string& extension)
{
    std::ofstream stream(SystemPath(FormatDumpFileName(name, extension)));
    print(stream);
}

}  // namespace Vyk
