#pragma once

#include <cstdint>
#include <ostream>
#include <string>
#include <utility>

namespace Vyk
{

/// Why an operation failed: a code of the operation's own enumeration, and where it happened.
template <class Code>
struct StatusTemplate
{
    std::string message;
    std::string context;      ///< one line for each progress block, the outermost first
    std::string fullMessage;  ///< context and message
    Code code{};

    StatusTemplate() = default;
    StatusTemplate(const StatusTemplate&) = default;
    StatusTemplate(StatusTemplate&&) noexcept = default;
    StatusTemplate& operator=(const StatusTemplate&) = default;
    StatusTemplate& operator=(StatusTemplate&& other) noexcept
    {
        if (this == &other) return *this;
        message = std::move(other.message);
        context = std::move(other.context);
        fullMessage = std::move(other.fullMessage);
        code = other.code;
        return *this;
    }
};

template <class Code>
std::ostream& operator<<(std::ostream& stream, const StatusTemplate<Code>& status)
{
    if constexpr (requires { stream << status.code; })
        stream << status.code;
    else
        stream << static_cast<std::int64_t>(status.code);
    return stream << ": " << status.fullMessage;
}

}  // namespace Vyk
