#include <Vyk/Foundation/Crash/CrashHandler.h>

#include "Foundation/Crash/CrashDump.h"
#include "Foundation/Crash/SignalStack.h"
#include "Foundation/Crash/SingleReport.h"
#include "Foundation/Crash/StackFrames.h"

#include <atomic>
#include <cerrno>
#include <csetjmp>
#include <csignal>
#include <ctime>
#include <utility>

#include <unistd.h>

namespace Vyk
{

namespace
{

struct KnownSignal
{
    int number;
    const char* name;
};

constexpr KnownSignal kSignals[] = {
    {SIGILL, "SIGILL"}, {SIGABRT, "SIGABRT"}, {SIGBUS, "SIGBUS"},
    {SIGFPE, "SIGFPE"}, {SIGSEGV, "SIGSEGV"}, {SIGTERM, "SIGTERM"},
};

const char* NameOf(int signal)
{
    for (const KnownSignal& known : kSignals)
        if (known.number == signal) return known.name;
    return "";
}

constinit std::atomic<void (*)()> crashCallback{nullptr};

constinit SingleReport signalReport;
constinit SingleReport exceptionReport;

/// What the running report is about.
struct Crash
{
    SignalPointers pointers;
    StackAddresses frames;
};

constinit Crash crash{};

/// The thread that reads its frames, and where it goes on when that crashes.
constinit std::atomic<int> frameReader{0};
constinit sigjmp_buf afterFrames{};

/// The code by which crash reports know a fault of the processor.
std::uint32_t ExceptionCode(const siginfo_t& information)
{
    switch (information.si_signo)
    {
        case SIGSEGV: return 0xC0000005;
        case SIGBUS: return 0xC0000006;
        case SIGILL: return 0xC000001D;
        case SIGFPE: break;
    }
    switch (information.si_code)
    {
        case FPE_INTDIV: return 0xC0000094;
        case FPE_INTOVF: return 0xC0000095;
        case FPE_FLTDIV: return 0xC000008E;
        case FPE_FLTOVF: return 0xC0000091;
        case FPE_FLTUND: return 0xC0000093;
        case FPE_FLTRES: return 0xC000008F;
        default: return 0xC0000090;
    }
}

/// Needs no intact stack, so it comes first.
void WriteDump()
{
    // Of a callback that crashes as well there is none: it could take the place of the first.
    static constinit bool written = false;
    if (std::exchange(written, true)) return;
    CrashText path;
    WriteCrashDump(&crash.pointers, path);
}

/// The crash may have damaged the stack. Then the frames end where it cannot be read.
void ReadFrames(int signal)
{
    sigset_t mask;
    sigemptyset(&mask);
    sigaddset(&mask, signal);
    frameReader = gettid();
    if (sigsetjmp(afterFrames, 1) == 0)
    {
        pthread_sigmask(SIG_UNBLOCK, &mask, nullptr);
        CaptureStack(crash.frames);
        pthread_sigmask(SIG_BLOCK, &mask, nullptr);
    }
    frameReader = 0;
}

/// What both reports do once they have said what happened.
void FinishReport()
{
    for (std::size_t i = 0; i < crash.frames.count; ++i)
    {
        FrameText frame;
        DescribeFrame(crash.frames.values[i], SymbolNames::Raw, frame);
        CrashText line;
        PrintCrashText(line << "  |" << frame.View() << "\n");
    }
    if (void (*callback)() = crashCallback) callback();
}

void ReportException()
{
    const siginfo_t& information = *static_cast<const siginfo_t*>(crash.pointers.information);
    CrashText text;
    (text << "Caught exception ").UpperHexadecimal(ExceptionCode(information), 16)
        << "\nThe exception call stack is\n";
    PrintCrashText(text);
    FinishReport();
}

void ReportSignal()
{
    const int signal = static_cast<const siginfo_t*>(crash.pointers.information)->si_signo;
    CrashText text;
    (text << "Caught signal ").Number(static_cast<std::uint64_t>(signal));
    text << " (" << NameOf(signal) << ")\nThe signal call stack is\n";
    PrintCrashText(text);
    FinishReport();
}

void HandleSignal(int signal, siginfo_t* information, void* context)
{
    if (frameReader == gettid()) siglongjmp(afterFrames, 1);
    const bool isFault = information->si_code > 0;
    SingleReport& report = isFault ? exceptionReport : signalReport;
    if (report.Begin())
    {
        // Nobody may be reading standard error any more.
        std::signal(SIGPIPE, SIG_IGN);
        crash.pointers = {information, context};
        report.Run(WriteDump);
        ReadFrames(signal);
        report.Run(isFault ? ReportException : ReportSignal);
    }
    if (!isFault) _exit(signal);
    // The faulty instruction runs again and ends the process the usual way, with a core file where wanted.
    std::signal(signal, SIG_DFL);
}

/// Without a reader of standard error, what the runtime says of an exception or a damaged heap would end the
/// process before the report. So such a write fails first, and ends a process that is still there after a
/// second.
void HandleBrokenPipe(int signal, siginfo_t* information, void* context)
{
    static constinit std::atomic<bool> isEndSet = false;
    const greg_t* const registers = static_cast<const ucontext_t*>(context)->uc_mcontext.gregs;
    if (information->si_code != SI_TIMER && registers[REG_RAX] == -EPIPE &&
        registers[REG_RDI] == STDERR_FILENO)
    {
        sigevent event{};
        event.sigev_notify = SIGEV_SIGNAL;
        event.sigev_signo = signal;
        timer_t timer;
        constexpr itimerspec kSecond{{}, {1, 0}};
        if (isEndSet.exchange(true) || (timer_create(CLOCK_MONOTONIC, &event, &timer) == 0 &&
                                        timer_settime(timer, 0, &kSecond, nullptr) == 0))
            return;
    }
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

using SignalHandler = void (*)(int, siginfo_t*, void*);

void InstallHandler(int signal, SignalHandler handler)
{
    struct sigaction action = {};
    // The signal stays blocked: a handler that finds no room on its stack would begin again for ever.
    action.sa_sigaction = handler;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    sigaction(signal, &action, nullptr);
}

/// A host that ends orderly on these signals, or ignores them, keeps doing so.
bool IsLeftToSystem(int signal)
{
    struct sigaction current = {};
    return sigaction(signal, nullptr, &current) == 0 && current.sa_handler == SIG_DFL;
}

}  // namespace

void ActivateCrashHandler(void (*callback)())
{
    crashCallback = callback;
    LoadStackSymbols();
    RememberLocalTimeOffset();
    ProvideSignalStack();
    for (const KnownSignal& signal : kSignals)
        if (signal.number != SIGTERM || IsLeftToSystem(SIGTERM)) InstallHandler(signal.number, HandleSignal);
    if (IsLeftToSystem(SIGPIPE)) InstallHandler(SIGPIPE, HandleBrokenPipe);
}

}  // namespace Vyk
