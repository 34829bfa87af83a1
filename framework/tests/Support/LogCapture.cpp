/*
 * Puts itself in place of the current logger when constructed and restores the previous one when
 * destroyed, so nested captures must end in reverse order. The mutex guards the lines, as several
 * threads may log.
 */
#include "Support/LogCapture.h"

#include <Vyk/Foundation/Text/TextFormat.h>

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
    // Lines returns a copy, so the search runs without the lock.
    for (const std::string& line : Lines())
        if (line.find(text) != std::string::npos) return true;
    return false;
}

void LogCapture::Logv(const char*, Vyk::LogLevel level, const char* format, va_list arguments) const
{
    // The text is formatted before the lock is taken, which keeps the locked part short.
    std::ostringstream line;
    line << level << ' ' << Vyk::Format(format, arguments);
    const std::lock_guard guard(mutex_);
    lines_.push_back(line.str());
}

}  // namespace VykTest
