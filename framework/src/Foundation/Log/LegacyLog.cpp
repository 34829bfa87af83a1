/*
 * Hands entries of the older logging interface to a callback that can be replaced while other
 * threads log. At first that callback forwards to Vyk::Logv; after ResetLogCallbacks it is
 * DefaultLogEntry, which builds a line itself and passes it to the stream callback.
 */
#include <Vyk/Foundation/Log/LegacyLog.h>
#include <Vyk/Foundation/Log/Log.h>

#include <atomic>
#include <cstdio>

namespace
{

constinit std::atomic<VYKLog::EntryCallback> entryCallback{&VYKLog::ForwardToLogv};
constinit std::atomic<VYKLog::StreamCallback> streamCallback{&VYKLog::DefaultLogStream};

constexpr std::size_t kLineSize = 2048;

}  // namespace

void VYKLog::LogEntryV(const char* channel, vykLogLevel level, const char* format, va_list arguments)
{
    // Read once into a local, so a callback set to null between the test and the call does no
    // harm. With null the entry is dropped.
    if (EntryCallback callback = entryCallback) callback(channel, level, format, arguments);
}

void VYKLog::SetLogCallback(EntryCallback callback) { entryCallback = callback; }

void VYKLog::SetLogCallback_stream(StreamCallback callback) { streamCallback = callback; }

void VYKLog::ResetLogCallbacks()
{
    entryCallback = &DefaultLogEntry;
    streamCallback = &DefaultLogStream;
}

void VYKLog::ForwardToLogv(const char* channel, vykLogLevel level, const char* format, va_list arguments)
{
    const bool known = level >= DEBUG_LEVEL && level <= ERROR_LEVEL;
    // The newer levels are numbered one higher, hence the shift; a value outside the known range
    // counts as Debug.
    Vyk::Logv(channel, known ? static_cast<Vyk::LogLevel>(level + 1) : Vyk::LogLevel::Debug, format,
              arguments);
}

void VYKLog::DefaultLogEntry(const char* channel, vykLogLevel level, const char* format, va_list arguments)
{
    if (level == DEBUG_LEVEL) return;
    const char* name = level == INFO_LEVEL      ? "INFO"
                       : level == WARNING_LEVEL ? "WARNING"
                       : level == ERROR_LEVEL   ? "ERROR"
                                                : "";

    char message[kLineSize];
    // Cuts a longer message to 2047 characters and still terminates it.
    std::vsnprintf(message, sizeof(message), format, arguments);
    char line[kLineSize];
    const int length = std::snprintf(line, sizeof(line), "%s [%s] %s\n", name, channel, message);
    StreamCallback callback = streamCallback;
    if (length >= 0 && callback) callback(line);
}

void VYKLog::DefaultLogStream(const char* line) { std::fprintf(stderr, "%s", line); }
