/*
 * Selects dumps by name, builds their file names and delivers images either to a callback or to a
 * file. Selection and callback are shared by the whole process, each behind its own lock, with an
 * atomic flag that answers quickly when nothing is selected. DeliverImage prefers the callback and
 * falls back to a file in the chosen format. It does not ask the selection, so callers check
 * IsDumpAllowedFor first.
 */
#include <Vyk/Diagnostics/Dumps/DumpManager.h>
#include <Vyk/Diagnostics/Dumps/ImageDump.h>

#include "Diagnostics/Dumps/DumpFlags.h"
#include "Foundation/Files/SystemPath.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Text/AsciiCase.h"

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
    // Never deleted, so that dumps made while static objects are being destroyed still find it.
    static auto* const selection = new Selection;
    return *selection;
}

struct Callback
{
    std::mutex locker;
    DumpCallback function;
};

Callback& CurrentCallback()
{
    static auto* const callback = new Callback;
    return *callback;
}

/// Names may come from images, so they must not lead into other folders.
std::string WithoutFolders(std::string name)
{
    std::ranges::replace_if(
        name, [](char c) { return c == '/' || c == '\\'; }, '_');
    return name;
}

}  // namespace

std::string DumpManager::pathSaveImage = "./";
bool DumpManager::useTimeStampInSavedImageNames = false;
DumpManager::DumpImageFormat DumpManager::dumpImageFormat = DumpImageFormat::Tiff;

void DumpManager::SetDumpCallback(const DumpCallback& callback)
{
    // Waits for a delivery in progress, since DeliverImage holds this lock while it calls the
    // function. An empty callback brings back the writing of files.
    Callback& current = CurrentCallback();
    const std::lock_guard lock(current.locker);
    current.function = callback;
}

void DumpManager::SetSelection(const std::string& selection)
{
    Selection& current = CurrentSelection();
    const std::lock_guard lock(current.locker);
    // Off until a new expression has compiled; an empty or malformed one therefore disables dumps.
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
    // Asks the flag again, since another thread may have cleared the selection before the lock was
    // taken. The expression may match any part of the name.
    return hasSelection && std::regex_search(name, current.expression);
}

std::string DumpManager::FormatDumpFileName(const std::string& name, const std::string& extension)
{
    // Only name and extension are filtered; pathSaveImage may hold folders. With the default path,
    // "a/b" and "TIFF" give "./_a_b.tiff".
    std::string path = pathSaveImage + "_" + WithoutFolders(name);
    if (useTimeStampInSavedImageNames) path += "_" + std::to_string(std::clock());
    return path + '.' + ToLowerAscii(WithoutFolders(extension));
}

std::string DumpManager::GenerateNpyFileName(const std::string& name)
{
    // Shared by all names, and atomic so that two threads never get the same number.
    static std::atomic<std::uint64_t> count{0};
    return FormatDumpFileName(name + "_guid" + std::to_string(count++), "npy");
}

void DumpManager::WriteTextDump(const std::function<void(std::ostream&)>& print, const std::string& name,
                                const std::string& extension)
{
    std::ofstream stream(SystemPath(FormatDumpFileName(name, extension)));
    // Must come before printing: the classic locale writes numbers with a decimal point and no
    // grouping, whatever the global locale is.
    stream.imbue(std::locale::classic());
    print(stream);
}

void DumpManager::AddTargetName(const std::string& name)
{
    const std::lock_guard lock(targetNamesMutex_);
    targetNames_.insert(name);
}

void DumpManager::RemoveTargetName(const std::string& name)
{
    const std::lock_guard lock(targetNamesMutex_);
    targetNames_.erase(name);
}

bool DumpManager::HaveTargetName(const std::string& name) const
{
    const std::lock_guard lock(targetNamesMutex_);
    return targetNames_.contains(name);
}

void DumpManager::DeliverImage(const PixelData* pixels, const std::string& name, int flags) const
{
    {
        Callback& callback = CurrentCallback();
        const std::lock_guard lock(callback.locker);
        if (callback.function)
        {
            // The callback runs with both locks held, which keeps the set of names stable during
            // the call. It must not call SetDumpCallback or DeliverImage itself, because a thread
            // cannot lock the same std::mutex twice.
            const std::lock_guard namesLock(targetNamesMutex_);
            DumpImage(pixels, name, callback.function, targetNames_);
            return;
        }
    }
    // Reached only without a callback. The block above has ended by now, so its lock is not held
    // while the file is written.
    switch (dumpImageFormat)
    {
        case DumpImageFormat::Tiff: DumpImage(pixels, FormatDumpFileName(name, "tiff"), flags); break;
        case DumpImageFormat::Jpeg:
            // The added flag has the samples converted to 8 bits before they are saved as JPEG.
            DumpImage(pixels, FormatDumpFileName(name, "jpg"), flags | kDumpFlagConvertTo8u);
            break;
    }
}

}  // namespace Vyk
