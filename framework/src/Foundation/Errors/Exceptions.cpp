/*
 * Defines the library's exception classes, whose constructors pass a name and a description down
 * to Exception. The concrete classes give their own class name as fixed text, so renaming one
 * means changing that text too. Those derived from AssertException also carry the function, file
 * and line of the failed check.
 */
#include <Vyk/Foundation/Errors/Exceptions.h>
#include <Vyk/Foundation/Text/TextFormat.h>

#include <cstdarg>

namespace Vyk
{

Exception::Exception(const std::string& name, const std::string& description)
    : name_(name), description_(description)
{
}

// Returns the description without the name. The pointer belongs to the exception, so copy the text
// if it must outlive it.
const char* Exception::what() const noexcept { return description_.c_str(); }

AssertException::AssertException(const std::string& name, const std::string& description,
                                 const std::string& function, const std::string& file, std::uint32_t line)
    : Exception(name, description), function_(function), file_(file), line_(line)
{
}

InvalidParameterException::InvalidParameterException(const std::string& description,
                                                     const std::string& function, const std::string& file,
                                                     std::uint32_t line)
    : AssertException("InvalidParameterException", description, function, file, line)
{
}

// BasicAssertionHandler throws this one, so it is what callers catch when an assertion fails
// without a handler of the host.
InternalInconsistencyException::InternalInconsistencyException(const std::string& description,
                                                               const std::string& function,
                                                               const std::string& file, std::uint32_t line)
    : AssertException("InternalInconsistencyException", description, function, file, line)
{
}

RuntimeFailureException::RuntimeFailureException(const std::string& description)
    : Exception("RuntimeFailureException", description)
{
}

void RuntimeFailureException::Raise(const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    // The text is finished before the throw, because va_end must run in this function before it is
    // left.
    const std::string description = Format(format, arguments);
    va_end(arguments);
    throw RuntimeFailureException(description);
}

UnsupportedOperationException::UnsupportedOperationException(const std::string& description)
    : Exception("UnsupportedOperationException", description)
{
}

InvalidExifPropertyException::InvalidExifPropertyException(const std::string& description)
    : Exception("InvalidExifPropertyException", description)
{
}

// The destructors stand here so that each class has its type information in the library alone.
Exception::~Exception() = default;
// A class added to this family needs such a line too: an implicit destructor would be inline, and
// without another virtual function defined here its type information would appear wherever the
// class is used.
AssertException::~AssertException() = default;
InvalidParameterException::~InvalidParameterException() = default;
InternalInconsistencyException::~InternalInconsistencyException() = default;
RuntimeFailureException::~RuntimeFailureException() = default;
UnsupportedOperationException::~UnsupportedOperationException() = default;
InvalidExifPropertyException::~InvalidExifPropertyException() = default;

}  // namespace Vyk
