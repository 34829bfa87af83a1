#include "Foundation/Log/FileLog.h"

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
    std::string path;
    Errors errors = Errors::Causes;
    std::mutex lock;
    std::unordered_set<std::string> texts;
    bool hasFailed = false;
    std::atomic<bool> lacksSomething = false;
};

namespace
{

thread_local constinit FileLogScope::Call* currentCall = nullptr;

}  // namespace

FileLogScope::FileLogScope(const std::string& path, Errors errors) : outerCall_(currentCall)
{
    if (outerCall_ && (path.empty() || path == outerCall_->path)) return;
    ownCall_ = std::make_unique<Call>();
    ownCall_->path = path;
    ownCall_->errors = errors;
    currentCall = ownCall_.get();
}

FileLogScope::FileLogScope(Call* call) : outerCall_(std::exchange(currentCall, call)) {}

FileLogScope::~FileLogScope() { currentCall = outerCall_; }

FileLogScope::Call* FileLogScope::CurrentCall() { return currentCall; }

void FileLogScope::Recover()
{
    if (!currentCall) return;
    const std::lock_guard guard(currentCall->lock);
    currentCall->hasFailed = currentCall->lacksSomething = false;
}

void FileLogScope::Conclude()
{
    if (currentCall && !currentCall->lacksSomething) Recover();
}

LogLevel PrepareForFile(LogLevel level, std::string& text)
{
    FileLogScope::Call* const call = currentCall;
    if (!call || level <= LogLevel::Debug) return level;
    if (!call->path.empty() && text.find(call->path) == text.npos) text += " [" + call->path + ']';
    constexpr std::size_t kMaximumTexts = 100;  // a damaged file can give thousands
    const std::lock_guard guard(call->lock);
    const bool isConsequence = level == LogLevel::Error && std::exchange(call->hasFailed, true) &&
                               call->errors == FileLogScope::Errors::Causes;
    const bool isNew =
        !isConsequence && call->texts.size() < kMaximumTexts && call->texts.insert(text).second;
    return isNew ? level : LogLevel::Debug;
}

void LogMissing(fmt::string_view format, fmt::format_args arguments)
{
    try
    {
        std::string text = fmt::vformat(format, arguments);
        // What follows from it is logged as errors.
        const bool isCause = PrepareForFile(LogLevel::Error, text) == LogLevel::Error;
        if (isCause && currentCall) currentCall->lacksSomething = true;
        LogToFramework(isCause ? LogLevel::Info : LogLevel::Debug, "%s", text.c_str());
    }
    catch (const std::bad_alloc&)
    {
        // The message is lost, as others are.
    }
}

}  // namespace Vyk
