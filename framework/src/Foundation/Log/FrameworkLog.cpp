#include "Foundation/Log/FrameworkLog.h"

#include "Foundation/Log/FileLog.h"

#include <cerrno>
#include <cstdarg>
#include <new>
#include <sstream>

namespace Vyk
{

namespace
{

constexpr const char* kChannel = "VykFramework";

}  // namespace

void LogToFramework(LogLevel level, const char* format, ...)
{
    const int error = errno;
    va_list arguments;
    va_start(arguments, format);
    Logv(kChannel, level, format, arguments);
    va_end(arguments);
    errno = error;  // whoever logs next may tell it
}

std::string PrintToText(void (*print)(std::ostream&, const void*), const void* value)
{
    std::ostringstream text;
    text.imbue(std::locale::classic());
    print(text, value);
    return text.str();
}

void LogFormatted(LogLevel level, fmt::string_view format, fmt::format_args arguments)
{
    try
    {
        std::string text = fmt::vformat(format, arguments);
        level = PrepareForFile(level, text);
        LogToFramework(level, "%s", text.c_str());
    }
    catch (const std::bad_alloc&)
    {
        // The message is lost. Whoever logs a failure, or logs in a destructor, goes on.
    }
}

}  // namespace Vyk
