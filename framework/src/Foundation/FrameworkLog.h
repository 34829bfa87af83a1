/*
 * Declares the framework's logging in two styles: printf formats, and fmt formats through one
 * template per level. The templates just pack their arguments and leave the work to LogFormatted.
 */
#pragma once

#include <Vyk/Foundation/Log.h>

#include <fmt/ostream.h>

namespace Vyk
{

/// Logs on the framework's channel.
[[gnu::format(printf, 2, 3)]] void LogToFramework(LogLevel level, const char* format, ...);

/// The same for code with the older level numbers: 0 debug, 1 info, 2 warning, 3 error.
[[gnu::format(printf, 2, 3)]] void LogToFrameworkLegacy(int legacyLevel, const char* format, ...);

// The packed arguments refer to the caller's values, so they must not be kept after the call.
void LogFormatted(LogLevel level, fmt::string_view format, fmt::format_args arguments);

// The format is an ordinary run-time string here, so the compiler does not check it against the
// arguments.
template <class... Arguments>
void LogErrorFmt(fmt::string_view format, const Arguments&... arguments)
{
    LogFormatted(LogLevel::Error, format, fmt::make_format_args(arguments...));
}

template <class... Arguments>
void LogWarningFmt(fmt::string_view format, const Arguments&... arguments)
{
    LogFormatted(LogLevel::Warning, format, fmt::make_format_args(arguments...));
}

template <class... Arguments>
void LogInfoFmt(fmt::string_view format, const Arguments&... arguments)
{
    LogFormatted(LogLevel::Info, format, fmt::make_format_args(arguments...));
}

template <class... Arguments>
void LogDebugFmt(fmt::string_view format, const Arguments&... arguments)
{
    LogFormatted(LogLevel::Debug, format, fmt::make_format_args(arguments...));
}

}  // namespace Vyk
