/*
 * Writes a minidump of the process into its working directory and reports progress on stderr.
 * WriteCrashDump builds the path, creates the file and fills it from a signal's context or,
 * without one, from the caller's own. The local time offset is fetched beforehand by
 * RememberLocalTimeOffset, because localtime_r is not among the functions that a signal handler
 * may call.
 */
#include "Foundation/Crash/CrashDump.h"

#include "Platform/MiniDump.h"

#include <atomic>
#include <chrono>
#include <csignal>
#include <ctime>

#include <fcntl.h>
#include <limits.h>
#include <unistd.h>

namespace Vyk
{

namespace
{

constexpr const char* kFunction = "Vyk::CreateMiniDump";

// Constant initialization makes it usable at any time; until the offset is remembered, names carry
// UTC.
constinit std::atomic<long> localTimeOffset{0};

void AppendProgramName(CrashText& text)
{
    char path[PATH_MAX];
    // readlink adds no terminating zero, so the length bounds the view; on failure the name is
    // empty.
    const ssize_t length = readlink("/proc/self/exe", path, sizeof(path));
    std::string_view name(path, length > 0 ? static_cast<std::size_t>(length) : 0);
    // Without a slash, npos + 1 wraps to 0 and nothing is removed.
    name.remove_prefix(name.rfind('/') + 1);
    text << name.substr(0, name.rfind('.'));
}

void AppendLocalTime(CrashText& text)
{
    using namespace std::chrono;
    // The offset is added before the split into date and time: second 0 with an offset of 3600
    // gives 1 January 1970, 01:00.
    const sys_seconds now{seconds(std::time(nullptr) + localTimeOffset)};
    const auto midnight = floor<days>(now);
    const year_month_day date{midnight};
    const hh_mm_ss time{now - midnight};
    text.Number(static_cast<unsigned>(static_cast<int>(date.year()))) << "-";
    text.Number(static_cast<unsigned>(date.month()), 2) << "-";
    text.Number(static_cast<unsigned>(date.day()), 2) << "_";
    text.Number(static_cast<std::uint64_t>(time.hours().count()), 2) << "-";
    text.Number(static_cast<std::uint64_t>(time.minutes().count()), 2) << "-";
    text.Number(static_cast<std::uint64_t>(time.seconds().count()), 2);
}

// Appends, so the text must come in empty. The thread id keeps dumps of two threads apart that are
// written within the same second.
void AppendDumpPath(CrashText& path)
{
    char folder[PATH_MAX];
    if (getcwd(folder, sizeof(folder))) path << folder << "/";
    AppendProgramName(path);
    path << "_";
    AppendLocalTime(path);
    (path << "_").Number(static_cast<std::uint64_t>(gettid())) << ".dmp";
}

bool WriteDump(int file, const SignalPointers* pointers)
{
    if (!pointers)
    {
        ucontext_t here;
        return getcontext(&here) == 0 && WriteMiniDump(file, here, nullptr);
    }
    const siginfo_t& information = *static_cast<const siginfo_t*>(pointers->information);
    const ucontext_t& context = *static_cast<const ucontext_t*>(pointers->context);
    // A code above 0 marks a signal raised by the kernel. For others, such as abort's SI_TKILL
    // (-6), si_addr holds no fault address, so the instruction pointer stands in.
    const bool isFault = information.si_code > 0;
    const MiniDumpException exception{
        static_cast<std::uint32_t>(information.si_signo), static_cast<std::uint32_t>(information.si_code),
        isFault ? reinterpret_cast<std::uint64_t>(information.si_addr)
                : static_cast<std::uint64_t>(context.uc_mcontext.gregs[REG_RIP])};
    return WriteMiniDump(file, context, &exception);
}

}  // namespace

void PrintCrashText(const CrashText& text)
{
    std::string_view left = text.View();
    // write may take only part of the text, so the rest is tried again. An error ends the loop, as
    // there is nowhere left to report it.
    while (!left.empty())
    {
        const ssize_t written = write(STDERR_FILENO, left.data(), left.size());
        if (written <= 0) return;
        left.remove_prefix(static_cast<std::size_t>(written));
    }
}

void RememberLocalTimeOffset()
{
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    if (localtime_r(&now, &local)) localTimeOffset = local.tm_gmtoff;
}

bool WriteCrashDump(const SignalPointers* pointers, CrashText& path)
{
    AppendDumpPath(path);
    CrashText message;
    PrintCrashText(message << kFunction << ":: creating minidump in file \"" << path.View() << "\"\n");
    message.Clear();

    // The dump holds parts of the process's memory, so it is for its owner alone.
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (file < 0)
    {
        PrintCrashText(message << kFunction << ":: could not create file " << path.View() << "\n");
        return false;
    }
    const bool written = WriteDump(file, pointers);
    // Closed before the results are combined, so a failed dump doesn't leak the descriptor. close
    // itself can report a late write error.
    const bool closed = close(file) == 0;
    if (written && closed) return true;
    PrintCrashText(message << kFunction << ":: error writing minidump file at " << path.View() << "\n");
    return false;
}

// Null pointers request a dump of the current state without an exception.
std::optional<std::string> CreateMiniDump(const void* signalPointers)
{
    RememberLocalTimeOffset();
    CrashText path;
    if (!WriteCrashDump(static_cast<const SignalPointers*>(signalPointers), path)) return std::nullopt;
    return std::string(path.View());
}

}  // namespace Vyk
