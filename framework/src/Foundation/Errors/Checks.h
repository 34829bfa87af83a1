/*
 * Provides checks that differ in what a failed condition causes: a std::runtime_error, a log entry
 * with an early return, or a call to the assertion handler. Each macro evaluates its condition
 * once, and no build setting here removes it. The do-while wrapper makes a check a single
 * statement, so it can stand in an if without braces. As the condition is variadic, commas inside
 * it need no extra parentheses.
 */
#pragma once

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <cstdint>
#include <stdexcept>
#include <string>

// The messages quote the condition as it is written in the source.

#define VYK_PRECONDITION(...)                                                                 \
    do                                                                                        \
    {                                                                                         \
        if (!(__VA_ARGS__)) throw std::runtime_error(#__VA_ARGS__ " ; precondition failed."); \
    } while (false)

// VYK_CONDITION(size > 0) throws with the text "size > 0 ; condition failed.", joined from two
// literals at compile time. Macros inside the condition are quoted by name, not expanded.
#define VYK_CONDITION(...)                                                                 \
    do                                                                                     \
    {                                                                                      \
        if (!(__VA_ARGS__)) throw std::runtime_error(#__VA_ARGS__ " ; condition failed."); \
    } while (false)

/// Logs and returns the result when the condition does not hold.
#define VYK_REQUIRE(result, ...)                                                                           \
    do                                                                                                     \
    {                                                                                                      \
        if (!(__VA_ARGS__))                                                                                \
        {                                                                                                  \
            ::Vyk::LogErrorFmt("{}({}): '{}' precondition failed.", VYK_FUNCTION, __LINE__, #__VA_ARGS__); \
            return result;                                                                                 \
        }                                                                                                  \
    } while (false)

/// Hands a failed condition to the current assertion handler, which throws.
#define VYK_ASSERT_PARAMETER(...)                                                                         \
    do                                                                                                    \
    {                                                                                                     \
        if (!(__VA_ARGS__)) ::Vyk::HandleFailedParameter(VYK_FUNCTION, __FILE__, __LINE__, #__VA_ARGS__); \
    } while (false)

namespace Vyk
{

// As this never returns, the compiler may take the condition as true after VYK_ASSERT_PARAMETER.
// The file is passed by value because the function cuts off its extension.
[[noreturn]] void HandleFailedParameter(const std::string& function, std::string file, std::uint32_t line,
                                        const std::string& condition);

/// VYK_CONDITION for a condition whose text is no longer what the source says.
inline void Require(bool holds, const char* condition)
{
    // Ends like the message of VYK_CONDITION. The string is built only on failure, so a check that
    // holds allocates nothing.
    if (!holds) throw std::runtime_error(std::string(condition) + " ; condition failed.");
}

}  // namespace Vyk
