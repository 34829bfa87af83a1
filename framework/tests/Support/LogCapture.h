#pragma once

#include <Vyk/Foundation/Log/Log.h>

#include <mutex>
#include <string>
#include <vector>

namespace VykTest
{

/// Collects what is logged while it lives, as "ERROR text", and keeps it off standard error.
class LogCapture : public Vyk::ILogger
{
public:
    explicit LogCapture(Vyk::LogLevel minimum = Vyk::LogLevel::Debug);
    ~LogCapture() override;
    LogCapture(const LogCapture&) = delete;

    std::vector<std::string> Lines() const;
    void Clear();
    bool Contains(const std::string& text) const;

    Vyk::LogLevel MinimumLogLevel() override { return minimum_; }
    void Logv(const wchar_t*, Vyk::LogLevel, const wchar_t*, va_list) const override {}
    void Logv(const char* channel, Vyk::LogLevel level, const char* format, va_list arguments) const override;

private:
    Vyk::LogLevel minimum_;
    Vyk::ILogger* previous_;
    mutable std::mutex mutex_;
    mutable std::vector<std::string> lines_;
};

}  // namespace VykTest
