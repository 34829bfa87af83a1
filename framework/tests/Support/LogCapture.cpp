#include "Support/LogCapture.h"

#include <cstdio>
#include <sstream>

namespace VykTest
{

LogCapture::LogCapture(Vyk::LogLevel minimum) : minimum_(minimum), previous_(Vyk::CurrentLogger())
{
    Vyk::SetCurrentLogger(this);
}

LogCapture::~LogCapture() { Vyk::SetCurrentLogger(previous_); }

std::vector<std::string> LogCapture::Lines() const
{
    const std::lock_guard guard(mutex_);
    return lines_;
}

void LogCapture::Clear()
{
    const std::lock_guard guard(mutex_);
    lines_.clear();
}

bool LogCapture::Contains(const std::string& text) const
{
    for (const std::string& line : Lines())
        if (line.find(text) != std::string::npos) return true;
    return false;
}

void LogCapture::Logv(const char*, Vyk::LogLevel level, const char* format, va_list arguments) const
{
    va_list copy;
    va_copy(copy, arguments);
    const int length = std::vsnprintf(nullptr, 0, format, copy);
    va_end(copy);
    std::string text(static_cast<std::size_t>(length < 0 ? 0 : length) + 1, '\0');
    std::vsnprintf(text.data(), text.size(), format, arguments);
    text.pop_back();

    std::ostringstream line;
    line << level << ' ' << text;
    const std::lock_guard guard(mutex_);
    lines_.push_back(line.str());
}

}  // namespace VykTest
