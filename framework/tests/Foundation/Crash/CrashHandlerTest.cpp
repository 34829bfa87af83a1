/*
 * Crashes child processes in many ways and checks how they end, what they write to standard error
 * and which minidump they leave. CrashIn runs in the child: it enters a temporary folder, installs
 * the handler and calls one of the crash functions. The parent then finds the dump with OnlyFileIn
 * and examines it through DumpReader. Most cases demand the same order of events: dump message,
 * signal or exception, call stack, and the host's callback last.
 */
#include <Vyk/Foundation/Crash/CrashHandler.h>
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Threads/ThreadGraph.h>
#include <Vyk/Foundation/Threads/ThreadPool.h>

#include "Platform/MiniDumpFormat.h"
#include "Support/TemporaryFolder.h"

#include <atomic>
#include <barrier>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <map>
#include <optional>
#include <stdexcept>
#include <thread>

#include <gmock/gmock.h>
#include <sys/mman.h>
#include <unistd.h>

using namespace Vyk;

namespace
{

/// Reads a minidump the way its readers do: by the directory at its front.
class DumpReader
{
public:
    explicit DumpReader(const std::string& path) : bytes_(VykTest::ReadFile(path))
    {
        const auto header = At<MiniDump::Header>(0);
        EXPECT_EQ(header.signature, 0x504d444du);
        for (std::uint32_t i = 0; i < header.streamCount; ++i)
        {
            const auto entry =
                At<MiniDump::DirectoryEntry>(header.directoryOffset + i * sizeof(MiniDump::DirectoryEntry));
            // The sum is formed in 64 bits, since a damaged 32-bit offset and size could wrap
            // around and seem to fit.
            EXPECT_LE(entry.location.offset + std::uint64_t{entry.location.size}, bytes_.size());
            streams_[entry.type] = entry.location.offset;
        }
    }

    bool Has(MiniDump::StreamType type) const { return streams_.contains(type); }

    template <class Record>
    Record At(std::size_t offset) const
    {
        Record record;
        // Records may lie at any offset in the file, so they are copied out instead of being read
        // through a cast pointer. An offset beyond the end makes substr throw.
        std::memcpy(&record, bytes_.substr(offset, sizeof(record)).data(), sizeof(record));
        return record;
    }

    template <class Record>
    Record Stream(MiniDump::StreamType type, std::size_t offset = 0) const
    {
        // A missing stream makes at() throw, so a test cannot go on with made-up data. Use Has
        // where absence is allowed.
        return At<Record>(streams_.at(type) + offset);
    }

    /// File of the module in which the address lies.
    std::string ModuleAt(std::uint64_t address) const
    {
        const auto count = Stream<std::uint32_t>(MiniDump::kModuleList);
        for (std::uint32_t i = 0; i < count; ++i)
        {
            // The list starts with its 32-bit count, so the first module lies 4 bytes in.
            const auto module =
                Stream<MiniDump::Module>(MiniDump::kModuleList, 4 + i * sizeof(MiniDump::Module));
            if (address < module.start || address >= module.start + module.size) continue;
            std::string name;
            // The name is a length in bytes followed by UTF-16 units, so the loop advances by 2.
            // Narrowing each unit to a char is enough for ASCII paths only.
            for (std::uint32_t at = 0; at < At<std::uint32_t>(module.name); at += 2)
                name += static_cast<char>(At<char16_t>(module.name + 4 + at));
            return name;
        }
        return "";
    }

private:
    std::string bytes_;
    std::map<std::uint32_t, std::uint32_t> streams_;
};

void (*const tellHost)() = [] { std::fputs("host told\n", stderr); };

// For the child process only, as it never returns. The codes 99 and 98 are expected by no test, so
// a failed chdir, or a crash function that comes back, shows up as a wrong exit status.
void CrashIn(const VykTest::TemporaryFolder& folder, void (*crash)())
{
    if (chdir(folder.Path().c_str()) != 0) std::exit(99);
    ActivateCrashHandler(tellHost);
    crash();
    std::exit(98);
}

// Fails the test if there is more than one file, and returns an empty string if there is none.
std::string OnlyFileIn(const VykTest::TemporaryFolder& folder)
{
    std::string found;
    for (const auto& entry : std::filesystem::directory_iterator(folder.Path()))
    {
        EXPECT_TRUE(found.empty());
        found = entry.path().string();
    }
    return found;
}

// The sanitizers would find these faults before the processor does.
#define UNCHECKED [[gnu::no_sanitize("address", "undefined")]]

UNCHECKED void ReadNowhere()
{
    volatile int* const nowhere = nullptr;
    std::exit(*nowhere);
}

UNCHECKED void DivideByZero()
{
    // Being volatile, the zero is unknown to the compiler, which has to emit a real division.
    volatile int zero = 0;
    std::exit(getpid() / zero);
}

[[gnu::noinline]] UNCHECKED int Recurse(volatile char* outer)
{
    volatile char block[4096];
    block[0] = outer[0];
    // The flag is 1 at every level, so the recursion has no end. Adding block[0] after the call
    // rules out a tail call, which would reuse the frame and never fill the stack.
    return outer[0] ? Recurse(block) + block[0] : 0;
}

void OverflowStack()
{
    volatile char first = 1;
    std::exit(Recurse(&first));
}

/// While other graphs keep all threads busy.
void OverflowStackOfGraph()
{
    constexpr int kAllThreads = 50;
    // Static because the tasks are plain function pointers that cannot capture, and because the
    // detached threads outlive this function.
    static std::atomic<int> busy{0};
    const auto run = [](int count, void (*task)()) {
        ThreadGraph graph;
        for (int i = 0; i < count; ++i)
            graph.AddTaskIfNotExist(std::to_string(i), [task](Progress&) { task(); });
        Progress progress;
        graph.Run(progress, "");
    };
    for (int i = 0; i < 2; ++i)
        std::thread([run] { run(2 * kAllThreads, [] { ++busy, pause(); }); }).detach();
    // The tasks never return from pause(), so the count only grows. The wait ends when 51 of the
    // 200 tasks are running at once, and only then does the last graph start its overflow.
    while (busy <= kAllThreads)
        std::this_thread::yield();
    run(1, OverflowStack);
}

void OverflowStackOfPool()
{
    ThreadPool("Test", 1).Process({[] { return OverflowStack(), true; }}, 0);
}

/// The thread brings a stack for signal handlers that is too small for a report.
void OverflowStackWithSmallSpare()
{
    std::jthread([] {
        static char spare[8192];
        const stack_t small{spare, 0, sizeof(spare)};
        // Set before the handler is activated for this thread, so activation finds a stack already
        // in place and has to cope with its size.
        if (sigaltstack(&small, nullptr) != 0) std::exit(97);
        ActivateCrashHandler(tellHost);
        OverflowStack();
    }).join();
}

/// The system can start a handler there, which then has no room to work.
void OverflowStackWithTinySpare()
{
    // Ends the child with SIGALRM if the handler hangs, which the test then sees as the wrong
    // signal.
    alarm(20);
    std::jthread([] {
        const std::size_t half = 1 << 14;
        void* const memory =
            mmap(nullptr, 2 * half, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
        // The stack grows downwards from the upper half into the lower one, which is protected. A
        // handler that needs more than these 4096 bytes therefore faults at once instead of
        // overwriting other memory.
        const stack_t tiny{static_cast<char*>(memory) + half, 0, 4096};
        if (mprotect(memory, half, PROT_NONE) != 0 || sigaltstack(&tiny, nullptr) != 0) std::exit(97);
        OverflowStack();
    }).join();
}

void JumpNowhere()
{
    void (*volatile const nowhere)() = reinterpret_cast<void (*)()>(0xdeadbeef);
    nowhere();
}

[[gnu::noinline]] UNCHECKED void FillTooMuch(volatile char* array)
{
    // Writes 1000 bytes into an array of 16 and so covers the return address of OverrunArray. The
    // fault comes when that function returns, with no intact frames left to walk.
    for (int i = 0; i < 1000; ++i)
        array[i] = 'x';
}

// With the stack protector, the overrun would be noticed before the return and end in an abort
// instead of a fault.
[[gnu::no_stack_protector]] void OverrunArray()
{
    volatile char array[16];
    FillTooMuch(array);
}

void ThrowToNobody()
{
    // An exception that leaves a thread's function calls std::terminate, which aborts by default.
    std::jthread([] { throw std::runtime_error("message"); }).join();
}

/// What standard error gets is read by nobody.
template <auto action>
void WithoutReader()
{
    int ends[2];
    // With the reading end closed, each write to standard error raises SIGPIPE or fails with
    // EPIPE.
    if (pipe(ends) != 0 || close(ends[0]) != 0 || dup2(ends[1], STDERR_FILENO) < 0) std::exit(97);
    action();
}

/// All at the same moment.
void RunOnThreads(const std::vector<void (*)()>& functions)
{
    std::barrier start(std::ssize(functions));
    // Declared after the barrier, so the threads are joined before it is destroyed.
    std::vector<std::jthread> threads;
    for (void (*function)() : functions)
        threads.emplace_back([&start, function] { start.arrive_and_wait(), function(); });
}

const std::string kStack = "(  \\|0x[0-9a-f]+: .*\n)+";
const std::string kDumpMessage =
    "Vyk::CreateMiniDump:: creating minidump in file \"/.*/FoundationTests_"
    "[0-9]{4}-[0-9]{2}-[0-9]{2}_[0-9]{2}-[0-9]{2}-[0-9]{2}_[0-9]+\\.dmp\"\n";

}  // namespace

// An abort ends as an ordinary exit with code 6, the number of SIGABRT, and not as a death by
// signal. The "$" in the pattern makes the host's callback the last to write.
TEST(CrashHandler, AbortTellsTheHostAndEndsWithTheSignalNumber)
{
    const VykTest::TemporaryFolder folder;
    EXPECT_EXIT(
        CrashIn(folder, std::abort), testing::ExitedWithCode(SIGABRT),
        kDumpMessage + "Caught signal 6 \\(SIGABRT\\)\nThe signal call stack is\n" + kStack + "host told\n$");
    const DumpReader dump(OnlyFileIn(folder));
    EXPECT_EQ(dump.Stream<MiniDump::Exception>(MiniDump::kException).code, static_cast<unsigned>(SIGABRT));
}

// After the report the process still dies by the original signal, so its parent sees the true
// cause. The text shows an exception code such as C0000005, while the dump stores the signal
// number.
TEST(CrashHandler, FaultsLeaveADumpOfTheirPlace)
{
    struct Case
    {
        void (*crash)();
        const char* code;
        int signal;
    };
    const Case cases[] = {
        {ReadNowhere, "C0000005", SIGSEGV},          {DivideByZero, "C0000094", SIGFPE},
        {OverflowStack, "C0000005", SIGSEGV},        {OverflowStackOfPool, "C0000005", SIGSEGV},
        {OverflowStackOfGraph, "C0000005", SIGSEGV}, {OverflowStackWithSmallSpare, "C0000005", SIGSEGV},
    };
    for (const Case& c : cases)
    {
        const VykTest::TemporaryFolder folder;
        EXPECT_EXIT(CrashIn(folder, c.crash), testing::KilledBySignal(c.signal),
                    kDumpMessage + "Caught exception 00000000" + c.code + "\nThe exception call stack is\n" +
                        kStack + "host told\n$");
        const DumpReader dump(OnlyFileIn(folder));
        const auto exception = dump.Stream<MiniDump::Exception>(MiniDump::kException);
        // The offset 4 skips the count of threads. The first thread listed must be the one that
        // crashed.
        const auto thread = dump.Stream<MiniDump::Thread>(MiniDump::kThreadList, 4);
        const auto registers = dump.At<MiniDump::Context>(exception.context.offset);
        EXPECT_EQ(exception.code, static_cast<unsigned>(c.signal));
        EXPECT_EQ(exception.thread, thread.id);
        // The saved registers must be those of the fault, inside the test program, and not those
        // of the handler.
        EXPECT_THAT(dump.ModuleAt(registers.rip), testing::EndsWith("/FoundationTests"));
        EXPECT_GT(thread.stack.location.size, 1000u);
    }
}

// The jump leaves the program counter outside any code and the overrun destroys the return
// address. A report is still due, but the place of the fault is not compared here.
TEST(CrashHandler, ReportsWithoutAnIntactStack)
{
    for (void (*const crash)() : {JumpNowhere, OverrunArray})
    {
        const VykTest::TemporaryFolder folder;
        EXPECT_EXIT(CrashIn(folder, crash), testing::KilledBySignal(SIGSEGV),
                    kDumpMessage + "Caught exception 00000000C0000005\nThe exception call stack is\n" +
                        kStack + "host told\n$");
        EXPECT_TRUE(DumpReader(OnlyFileIn(folder)).Has(MiniDump::kException));
    }
}

TEST(CrashHandler, EndsWithoutRoomForAReport)
{
    const VykTest::TemporaryFolder folder;
    // No output and no dump are demanded. It is enough that the process dies by the first fault's
    // signal and does not hang.
    EXPECT_EXIT(CrashIn(folder, OverflowStackWithTinySpare), testing::KilledBySignal(SIGSEGV), "");
}

// A broken pipe must neither stop the dump nor replace the real cause of death with SIGPIPE.
TEST(CrashHandler, ReportsWithoutAReaderOfStandardError)
{
    struct Case
    {
        void (*crash)();
        bool (*endsRightly)(int status);
    };
    const Case cases[] = {
        {WithoutReader<ReadNowhere>, [](int status) { return testing::KilledBySignal(SIGSEGV)(status); }},
        // The runtime writes first, then the process aborts.
        {WithoutReader<ThrowToNobody>, [](int status) { return testing::ExitedWithCode(SIGABRT)(status); }},
    };
    for (const Case& c : cases)
    {
        const VykTest::TemporaryFolder folder;
        EXPECT_EXIT(CrashIn(folder, c.crash), c.endsRightly, "");
        EXPECT_TRUE(DumpReader(OnlyFileIn(folder)).Has(MiniDump::kException));
    }
}

// The counterpart of the test before: without a crash, SIGPIPE keeps its usual effect and leaves
// no dump. If it were ignored, the first writer would loop for ever.
TEST(CrashHandler, LeavesOtherWritesWithoutAReaderToTheSystem)
{
    void (*const writers[])() = {
        WithoutReader<[] {
            while (true)
                std::fputs("message\n", stderr);
        }>,
        WithoutReader<[] {
            // Standard output may be buffered, so the flush is what makes the write reach the
            // pipe.
            if (dup2(STDERR_FILENO, STDOUT_FILENO) == STDOUT_FILENO) std::puts("result"), std::fflush(stdout);
        }>,
    };
    for (void (*const write)() : writers)
    {
        const VykTest::TemporaryFolder folder;
        EXPECT_EXIT(CrashIn(folder, write), testing::KilledBySignal(SIGPIPE), "");
        EXPECT_EQ(OnlyFileIn(folder), "");
    }
}

TEST(CrashHandler, OnlyOneOfManyCrashingThreadsReports)
{
    void (*const crashes[])() = {
        [] {
            // The 8 cannot become a function pointer, so the braces pick the vector's constructor
            // for count and value: eight threads run the same function.
            RunOnThreads({8, ReadNowhere});
        },
        [] {
            RunOnThreads({8, std::abort});
        },
        [] {
            RunOnThreads({ReadNowhere, std::abort, ReadNowhere, std::abort});
        },
    };
    // Either kind of crash may come first in the mixed case, so both endings are right.
    const auto endsByCrash = [](int status) {
        return testing::KilledBySignal(SIGSEGV)(status) || testing::ExitedWithCode(SIGABRT)(status);
    };
    for (void (*const crash)() : crashes)
    {
        const VykTest::TemporaryFolder folder;
        // One report has to stand there unbroken, as lines from a second thread would break the
        // pattern. OnlyFileIn also fails on a second dump.
        EXPECT_EXIT(CrashIn(folder, crash), endsByCrash,
                    kDumpMessage + "Caught [^\n]+\nThe [a-z]+ call stack is\n(  \\|[^\n]*\n)+host told\n$");
        EXPECT_TRUE(DumpReader(OnlyFileIn(folder)).Has(MiniDump::kException));
    }
}

TEST(CrashHandler, LeavesTheHostsOwnTerminationAlone)
{
    const auto terminate = [] {
        // Installed before activation, so exit code 3 proves that activating the crash handler did
        // not replace the host's handler.
        std::signal(SIGTERM, [](int) { _exit(3); });
        ActivateCrashHandler(nullptr);
        std::raise(SIGTERM);
    };
    EXPECT_EXIT(terminate(), testing::ExitedWithCode(3), "^$");
}

// Runs in the test process itself, which goes on after the dump. The working directory is
// therefore changed here and has to be put back at the end.
TEST(CrashHandler, DumpOnDemandHasNoException)
{
    const VykTest::TemporaryFolder folder;
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(folder.Path());
    testing::internal::CaptureStderr();
    const std::optional<std::string> path = CreateMiniDump(nullptr);
    ASSERT_TRUE(path);
    const DumpReader dump(*path);
    EXPECT_FALSE(dump.Has(MiniDump::kException));
    EXPECT_EQ(dump.Stream<MiniDump::Thread>(MiniDump::kThreadList, 4).id, static_cast<unsigned>(gettid()));

    // With its working directory deleted, the process cannot create a file there, so the second
    // dump has to fail with a message and an empty result.
    std::filesystem::remove_all(folder.Path());
    EXPECT_EQ(CreateMiniDump(nullptr), std::nullopt);
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                testing::HasSubstr("Vyk::CreateMiniDump:: could not create file "));
    std::filesystem::current_path(before);
}
