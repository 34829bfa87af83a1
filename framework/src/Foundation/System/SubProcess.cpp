#include <Vyk/Foundation/System/SubProcess.h>
#include <Vyk/Foundation/System/SystemInfo.h>

#include "Foundation/Files/SystemPath.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/System/CommandLine.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <sstream>
#include <thread>

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Vyk
{

namespace
{

using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

constexpr milliseconds kLongestPause{50};
constexpr milliseconds kTimeToDie{15000};
constexpr std::size_t kPipeCapacity = 65536;

void ReportLastSystemError(const char* operation)
{
    const int error = errno;
    LogErrorFmt("{} failed with error {} : {}", operation, error, GetLastErrorString(error));
}

/// 0 when the program cannot be started.
pid_t CreateChildProcess(const char* path, const char* arguments, int output)
{
    std::vector<std::string> texts = SplitCommandLine(arguments);
    texts.insert(texts.begin(), SystemPath(std::string(path)));
    std::vector<char*> pointers;
    for (std::string& text : texts)
        pointers.push_back(text.data());
    pointers.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_adddup2(&actions, output, STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&actions, output, STDERR_FILENO);
    pid_t child = 0;
    const int error = posix_spawn(&child, pointers[0], &actions, nullptr, pointers.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (error == 0) return child;
    errno = error;
    ReportLastSystemError("CreateProcess");
    return 0;
}

/// The read end of the child's output.
class Pipe
{
public:
    explicit Pipe(int handle) : handle_(handle), source_{handle, POLLIN, 0} {}
    ~Pipe() { close(handle_); }
    Pipe(const Pipe&) = delete;
    Pipe& operator=(const Pipe&) = delete;

    bool AtEnd() const { return source_.fd < 0; }

    /// Waits for output, or the whole time after its end, and appends what has come.
    void Collect(milliseconds pause, std::ostringstream& output)
    {
        if (poll(&source_, 1, static_cast<int>(pause.count())) <= 0) return;
        char buffer[kPipeCapacity];
        const ssize_t size = read(handle_, buffer, sizeof(buffer));
        if (size > 0)
            output.write(buffer, size);
        else
            source_.fd = -1;
    }

private:
    int handle_;
    pollfd source_;
};

/// A running child; it does not outlive this object.
class Child
{
public:
    explicit Child(pid_t id) : id_(id) {}
    ~Child()
    {
        if (running_) Terminate();
    }
    Child(const Child&) = delete;
    Child& operator=(const Child&) = delete;

    bool IsRunning()
    {
        if (!running_) return false;
        const pid_t answer = waitpid(id_, &status_, WNOHANG);
        running_ = answer == 0;
        lost_ = answer < 0;
        return running_;
    }

    /// Somebody else has taken the exit code.
    bool IsLost() const { return lost_; }
    bool HasSucceeded() const
    {
        return !running_ && !lost_ && WIFEXITED(status_) && WEXITSTATUS(status_) == 0;
    }

private:
    void Terminate()
    {
        if (kill(id_, SIGKILL) != 0) ReportLastSystemError("TerminateProcess");
        const auto deadline = Clock::now() + kTimeToDie;
        while (IsRunning() && Clock::now() < deadline)
            std::this_thread::sleep_for(milliseconds(1));
        if (running_) ReportLastSystemError("Killing child process");
    }

    pid_t id_;
    int status_ = 0;
    bool running_ = true;
    bool lost_ = false;
};

}  // namespace

bool RunSubProcess(const char* path, const char* arguments, int limitMilliseconds, std::ostringstream& output)
{
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0)
    {
        ReportLastSystemError("StdoutRd CreatePipe");
        return false;
    }
    Pipe pipe(ends[0]);
    const pid_t id = CreateChildProcess(path, arguments, ends[1]);
    close(ends[1]);
    if (id == 0) return FailFmt("Failed to create child process '{}'", path);

    Child child(id);
    const auto deadline = Clock::now() + milliseconds(limitMilliseconds);
    milliseconds pauseAtEnd{1};
    while (child.IsRunning())
    {
        milliseconds rest = kLongestPause;
        if (limitMilliseconds > 0) rest = std::chrono::ceil<milliseconds>(deadline - Clock::now());
        if (rest.count() <= 0) return FailFmt("Child process '{}' execution timed out", path);
        // A child mostly ends a moment after its output.
        const milliseconds pause = pipe.AtEnd() ? pauseAtEnd : kLongestPause;
        if (pipe.AtEnd()) pauseAtEnd = std::min(2 * pauseAtEnd, kLongestPause);
        pipe.Collect(std::min(pause, rest), output);
    }
    pipe.Collect(milliseconds(0), output);
    if (child.IsLost()) LogErrorFmt("Unexpected error for child process '{}'", path);
    return child.HasSucceeded();
}

}  // namespace Vyk
