#pragma once

#include "Foundation/Log/FrameworkLog.h"

#include <memory>
#include <string>

class Testable;

namespace Vyk
{

/// Marks a call that works on one file: what its thread logs from information on ends with the file's path.
/// Repeats are logged for debugging.
class FileLogScope
{
public:
    struct Call;

    enum class Errors
    {
        Causes,  ///< the first one; those that follow from it are for debugging, too
        All,     ///< for calls that write: what went wrong before must not hide that a file is not written
    };

    /// Without a path it belongs to the enclosing call. Once the test says that the call is cancelled, what
    /// it logs is for debugging: it merely stops. The test may be null.
    explicit FileLogScope(const std::string& path = {}, Errors errors = Errors::Causes,
                          const Testable* cancel = nullptr);

    /// Lets a thread that helps with a call log as the call's own; null for none.
    explicit FileLogScope(Call* call);

    ~FileLogScope();
    FileLogScope(const FileLogScope&) = delete;
    FileLogScope& operator=(const FileLogScope&) = delete;

    /// The innermost of this thread, or null.
    static Call* CurrentCall();

    /// The errors so far did not stop the call, so the next one has a cause of its own.
    static void Recover();

    /// The next error is the outcome that the host is told. It is logged beside its cause, but not when the
    /// file merely lacks something.
    static void Conclude();

    /// Memory ran out, so that a failure of the call tells nothing about its file.
    static void MissMemory();
    static bool IsMemoryMissing();

private:
    std::unique_ptr<Call> ownCall_;
    Call* outerCall_;
};

/// Completes the text for the file that this thread works on, and tells at which level it is logged.
LogLevel PrepareForFile(LogLevel level, std::string& text);

void LogMissing(fmt::string_view format, fmt::format_args arguments);

/// Logs, as information, that a file lacks what many sound files lack, and answers false.
template <class... Arguments>
bool MissFmt(fmt::string_view format, const Arguments&... arguments)
{
    LogMissing(format, FormatArguments(LogArgument(arguments)...));
    return false;
}

/// Logs, as information, what is of no use in a sound file, and answers as FailFmt does. Nothing follows from
/// it, so an error that comes later has a cause of its own.
template <auto answer = false, class... Arguments>
auto NoteFmt(fmt::string_view format, const Arguments&... arguments)
{
    LogInfoFmt(format, arguments...);
    return answer;
}

}  // namespace Vyk
