/*
 * Ties what a thread logs to the file it works on, so that each problem is told once with its
 * path. A scope points the thread's currentCall at a Call and puts the former one back when it
 * ends, so scopes must end in reverse order on the thread that made them. PrepareForFile and
 * LogMissing ask that Call whether a text is news, and lower to debugging what is not.
 */
#include "Foundation/Log/FileLog.h"

#include "Foundation/Threads/CallerDuty.h"

#include <atomic>
#include <mutex>
#include <new>
#include <unordered_set>
#include <utility>

namespace Vyk
{

/// Helping threads share it.
struct FileLogScope::Call
{
    Call(const std::string& path, Errors errors, const Testable* cancel)
        : path(path), errors(errors), cancel(cancel)
    {
    }

    const std::string path;
    const Errors errors;
    const CallerTest cancel;
    // Guards texts and hasFailed; the atomics below are also read without it by threads that share
    // the call.
    std::mutex lock;
    std::unordered_set<std::string> texts;
    bool hasFailed = false;
    std::atomic<bool> lacksSomething = false;
    std::atomic<bool> isMemoryMissing = false;
};

namespace
{

thread_local constinit FileLogScope::Call* currentCall = nullptr;

/// Adds the path of the file, and tells whether the text says what its call has not told yet.
bool IsNews(std::string& text, LogLevel level, bool isFailure)
{
    FileLogScope::Call* const call = currentCall;
    if (!call) return true;
    if (!call->path.empty() && text.find(call->path) == text.npos) text += " [" + call->path + ']';
    const std::lock_guard guard(call->lock);
    // The exchange comes before the test of the mode, so the first failure is remembered in both
    // modes.
    if (isFailure && std::exchange(call->hasFailed, true) && call->errors == FileLogScope::Errors::Causes)
        return false;
    // A damaged file can give thousands, which must not hide the errors that follow.
    const std::size_t maximumTexts = level == LogLevel::Error ? 200 : 100;
    // Beyond 100 different texts information and warnings are lowered, while errors still pass up
    // to 200. A repeat fails at the insertion.
    return call->texts.size() < maximumTexts && call->texts.insert(text).second;
}

}  // namespace

FileLogScope::FileLogScope(const std::string& path, Errors errors, const Testable* cancel)
    : outerCall_(currentCall)
{
    // Staying with the outer call keeps its memory of texts and failures, so a nested scope for
    // the same file does not repeat them.
    if (outerCall_ && (path.empty() || path == outerCall_->path)) return;
    try
    {
        // Without a test of its own a nested call is cancelled along with the outer one, whose
        // Call must therefore outlive it.
        ownCall_ = std::make_unique<Call>(path, errors, cancel || !outerCall_ ? cancel : &outerCall_->cancel);
        currentCall = ownCall_.get();
    }
    catch (const std::bad_alloc&)
    {
        // What is logged lacks the path.
    }
}

FileLogScope::FileLogScope(Call* call) : outerCall_(std::exchange(currentCall, call)) {}

FileLogScope::~FileLogScope() { currentCall = outerCall_; }

FileLogScope::Call* FileLogScope::CurrentCall() { return currentCall; }

void FileLogScope::Recover()
{
    if (!currentCall) return;
    const std::lock_guard guard(currentCall->lock);
    // The texts are kept, so a message already told is still a repeat after recovery.
    currentCall->hasFailed = currentCall->lacksSomething = currentCall->isMemoryMissing = false;
}

void FileLogScope::Conclude()
{
    // If something was lacking, hasFailed stays set, and under Causes the next error is lowered to
    // debugging.
    if (currentCall && !currentCall->lacksSomething) Recover();
}

void FileLogScope::MissMemory()
{
    if (currentCall) currentCall->isMemoryMissing = true;
}

bool FileLogScope::IsMemoryMissing() { return currentCall && currentCall->isMemoryMissing; }

LogLevel PrepareForFile(LogLevel level, std::string& text)
{
    if (level <= LogLevel::Debug) return level;
    if (currentCall && currentCall->cancel.Test()) return LogLevel::Debug;
    return IsNews(text, level, level == LogLevel::Error) ? level : LogLevel::Debug;
}

void LogMissing(fmt::string_view format, fmt::format_args arguments)
{
    try
    {
        std::string text = fmt::vformat(format, arguments);
        // What follows from it is logged as errors.
        const bool isCause = IsNews(text, LogLevel::Info, true);
        if (isCause && currentCall) currentCall->lacksSomething = true;
        // Bypasses LogInfoFmt, which would ask IsNews again, find the text just stored and lower
        // it as a repeat.
        LogToFramework(isCause ? LogLevel::Info : LogLevel::Debug, "%s", text.c_str());
    }
    catch (const std::bad_alloc&)
    {
        // The message is lost, as others are.
    }
}

}  // namespace Vyk
