#pragma once

#include <Vyk/Foundation/Log/Log.h>

#include <ostream>
#include <string_view>
#include <type_traits>

#include <fmt/core.h>

namespace Vyk
{

/// Logs on the framework's channel.
[[gnu::format(printf, 2, 3)]] void LogToFramework(LogLevel level, const char* format, ...);

/// What the operator writes into a stream, as text.
std::string PrintToText(void (*print)(std::ostream&, const void*), const void* value);

/// Everything that can be streamed can be logged. The formatting library would do the same for twice the time
/// that it takes to compile this header.
template <class T>
decltype(auto) LogArgument(const T& value)
{
    if constexpr (std::is_arithmetic_v<T> || std::is_convertible_v<const T&, std::string_view> ||
                  std::is_same_v<T, const void*> || std::is_same_v<T, void*>)
        return (value);
    else
        return PrintToText(
            [](std::ostream& stream, const void* object) { stream << *static_cast<const T*>(object); },
            &value);
}

/// As fmt::make_format_args, which takes no temporaries since fmt 10.
template <class... Arguments>
auto FormatArguments(const Arguments&... arguments)
{
    return fmt::make_format_args(arguments...);
}

void LogFormatted(LogLevel level, fmt::string_view format, fmt::format_args arguments);

template <class... Arguments>
void LogErrorFmt(fmt::string_view format, const Arguments&... arguments)
{
    LogFormatted(LogLevel::Error, format, FormatArguments(LogArgument(arguments)...));
}

/// Logs an error and gives the answer with which a function tells that it failed: false, or for example null
/// as FailFmt<nullptr>(...).
template <auto answer = false, class... Arguments>
auto FailFmt(fmt::string_view format, const Arguments&... arguments)
{
    LogErrorFmt(format, arguments...);
    return answer;
}

template <class... Arguments>
void LogWarningFmt(fmt::string_view format, const Arguments&... arguments)
{
    LogFormatted(LogLevel::Warning, format, FormatArguments(LogArgument(arguments)...));
}

template <class... Arguments>
void LogInfoFmt(fmt::string_view format, const Arguments&... arguments)
{
    LogFormatted(LogLevel::Info, format, FormatArguments(LogArgument(arguments)...));
}

template <class... Arguments>
void LogDebugFmt(fmt::string_view format, const Arguments&... arguments)
{
    LogFormatted(LogLevel::Debug, format, FormatArguments(LogArgument(arguments)...));
}

}  // namespace Vyk
