#pragma once

#include <optional>
#include <string_view>
#include <type_traits>
#include <utility>

namespace Vyk
{

/// Logs the exception being handled as one that came out of the named operation.
void LogCaughtException(std::string_view name);

/// Calls and logs whatever is thrown: the result, true where there is none, or nothing after an exception.
template <class Callable>
auto CallAndLogExceptions(std::string_view name, Callable&& callable)
{
    using Result = std::invoke_result_t<Callable>;
    using Answer = std::optional<std::conditional_t<std::is_void_v<Result>, bool, Result>>;
    try
    {
        if constexpr (std::is_void_v<Result>)
        {
            std::forward<Callable>(callable)();
            return Answer(true);
        }
        else
        {
            return Answer(std::forward<Callable>(callable)());
        }
    }
    catch (...)
    {
        LogCaughtException(name);
        return Answer();
    }
}

}  // namespace Vyk
