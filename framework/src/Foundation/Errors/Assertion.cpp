/*
 * Carries a failed check to the installed handler, or to a basic one that logs and throws. The
 * installed handler is held as a bare pointer in an atomic: any thread may replace it, but the
 * handler must outlive every check that can still reach it.
 */
#include <Vyk/Foundation/Errors/Assertion.h>
#include <Vyk/Foundation/Errors/Exceptions.h>

#include "Foundation/Log/FrameworkLog.h"

#include <atomic>

namespace Vyk
{

namespace
{

// Null stands for the basic handler.
constinit std::atomic<AssertionHandler*> installedHandler{nullptr};

}  // namespace

Assertion::Assertion(const std::string& function, const std::string& file, std::uint32_t line,
                     const std::string& condition, const std::string& description)
    : function_(function), file_(file), line_(line), condition_(condition), description_(description)
{
}

ParameterAssertion::ParameterAssertion(const std::string& function, const std::string& file,
                                       std::uint32_t line, const std::string& condition)
    : Assertion(function, file, line, condition, "Invalid parameter not satisfying " + condition)
{
}

AssertionHandler& AssertionHandler::CurrentAssertionHandler()
{
    // Never destroyed: checks may fail while the process ends.
    static BasicAssertionHandler& basicHandler = *new BasicAssertionHandler;
    // Loaded once, so the test and the dereference see the same pointer even if another thread
    // installs a handler in between.
    AssertionHandler* const installed = installedHandler;
    return installed ? *installed : basicHandler;
}

void AssertionHandler::SetCurrentAssertionHandler(AssertionHandler& handler) { installedHandler = &handler; }

void BasicAssertionHandler::Handle(const Assertion& assertion)
{
    LogErrorFmt("*** {} at {}:{}", assertion.Description(), assertion.File(), assertion.Line());
    // The condition itself is not passed on; it reaches the exception only where the description
    // quotes it.
    throw InternalInconsistencyException(assertion.Description(), assertion.Function(), assertion.File(),
                                         assertion.Line());
}

}  // namespace Vyk
