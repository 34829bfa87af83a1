/*
 * Collects log lines in memory while recording is enabled, and returns, clears or writes them on
 * request. The narrow and the wide hook both format their message and end in AddLine, which
 * appends to one text shared by all threads under a mutex.
 */
#include <Vyk/Diagnostics/Recording/LogRecording.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Text/TextFormat.h>

#include "Diagnostics/Recording/RecordOrigin.h"
#include "Foundation/Files/SafeFileWriter.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Threads/Forks.h"

#include <mutex>
#include <sstream>

namespace Vyk
{

namespace
{

struct RecordedLogs
{
    // A forked child has only the thread that forked, so a mutex held by another thread at that
    // moment would stay locked there.
    RecordedLogs() { LockOnFork(mutex); }

    std::mutex mutex;
    std::string text;
};

// Never destroyed: other statics may log while the process ends.
RecordedLogs& Logs()
{
    static RecordedLogs& logs = *new RecordedLogs;
    return logs;
}

void AddLine(LogLevel level, const std::string& channel, const std::string& message)
{
    std::ostringstream line;
    line << level << " [" << channel << "] " << message << '\n';
    // The line is put together before the lock is taken, so threads wait for each other only while
    // appending.
    const std::lock_guard guard(Logs().mutex);
    Logs().text += line.view();
}

void RecordLogLine(const char* channel, LogLevel level, const char* format, va_list arguments)
{
    // A null channel becomes an empty one, since a std::string must not be built from null.
    AddLine(level, channel ? channel : "", FormatList(format, arguments));
}

void RecordWideLogLine(const wchar_t* channel, LogLevel level, const wchar_t* format, va_list arguments)
{
    AddLine(level, ToFileSystem(channel ? channel : L""), ToFileSystem(FormatList(format, arguments)));
}

}  // namespace

void EnableLogsRecording(bool enable)
{
    // Turning recording off removes both hooks but keeps the text collected so far.
    if (!enable) return SetLogRecordingHooks({}, {});
    SetLogRecordingHooks(&RecordLogLine, &RecordWideLogLine);
    RestartRecordOrigin();
}

std::string GetRecordedLogs()
{
    const std::lock_guard guard(Logs().mutex);
    return Logs().text;
}

void ClearRecordedLogs()
{
    const std::lock_guard guard(Logs().mutex);
    // The swap also gives the memory back, which clear() need not do.
    std::string().swap(Logs().text);
}

bool WriteLogsIntoFile(const std::string& path)
{
    constexpr const char* kFunction = "Vyk::WriteLogsIntoFile";
    SafeFileWriter file(path);
    if (!file.IsOpen()) return FailFmt("{}: Can't open file {} for writing", kFunction, path);
    // Works on a copy, so other threads can go on logging while the file is written.
    const std::string text = GetRecordedLogs();
    return (file.Write(text.data(), text.size()) && file.Commit()) ||
           FailFmt("{}: Error while writing file {} into the stream buffer", kFunction, path);
}

}  // namespace Vyk
