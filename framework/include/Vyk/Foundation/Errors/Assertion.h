#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <string>

namespace Vyk
{

/// A failed internal check: where it stands and what it asked for.
class VYK_API Assertion
{
public:
    Assertion(const std::string& function, const std::string& file, std::uint32_t line,
              const std::string& condition, const std::string& description);

    const std::string& Function() const { return function_; }
    const std::string& File() const { return file_; }
    std::uint32_t Line() const { return line_; }
    const std::string& Cond() const { return condition_; }
    const std::string& Description() const { return description_; }

private:
    std::string function_;
    std::string file_;
    std::uint32_t line_;
    std::string condition_;
    std::string description_;
};

/// A failed check of an argument; the description is made from the condition.
class VYK_API ParameterAssertion : public Assertion
{
public:
    ParameterAssertion(const std::string& function, const std::string& file, std::uint32_t line,
                       const std::string& condition);
};

/// Receives the failed checks. The failing function is left by an exception, also when Handle returns.
class VYK_API AssertionHandler
{
public:
    virtual ~AssertionHandler() = default;
    virtual void Handle(const Assertion& assertion) = 0;

    static AssertionHandler& CurrentAssertionHandler();

    /// The handler stays the caller's and must outlive its use.
    static void SetCurrentAssertionHandler(AssertionHandler& handler);
};

/// Logs the failure and throws an InternalInconsistencyException.
class VYK_API BasicAssertionHandler : public AssertionHandler
{
public:
    [[noreturn]] void Handle(const Assertion& assertion) override;
};

}  // namespace Vyk
