#pragma once

#include <cstdint>
#include <string>
#include <utility>

namespace Vyk
{

/// Failure of a system service: a code and, where the service has one, a text in UTF-8. Not a std::exception.
class HResultError
{
public:
    explicit HResultError(std::int32_t code, std::string message = {})
        : code_(code), message_(std::move(message))
    {
    }

    std::int32_t Code() const { return code_; }
    const std::string& Message() const { return message_; }

private:
    std::int32_t code_;
    std::string message_;
};

}  // namespace Vyk
