#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <exception>
#include <string>

namespace Vyk
{

/// Base of the framework's own exceptions: a category name and a text for the reader.
class VYK_API Exception : public std::exception
{
public:
    Exception(const std::string& name, const std::string& description);
    Exception(const Exception&) = default;
    ~Exception() override;

    const std::string& Name() const { return name_; }
    const std::string& Description() const { return description_; }
    const char* what() const noexcept override;

private:
    std::string name_;
    std::string description_;
};

/// A failed check, with its place in the source.
class VYK_API AssertException : public Exception
{
public:
    AssertException(const std::string& name, const std::string& description, const std::string& function,
                    const std::string& file, std::uint32_t line);
    AssertException(const AssertException&) = default;
    ~AssertException() override;

    const std::string& Function() const { return function_; }
    const std::string& File() const { return file_; }
    std::uint32_t Line() const { return line_; }

private:
    std::string function_;
    std::string file_;
    std::uint32_t line_;
};

class VYK_API InvalidParameterException : public AssertException
{
public:
    InvalidParameterException(const std::string& description, const std::string& function,
                              const std::string& file, std::uint32_t line);
    InvalidParameterException(const InvalidParameterException&) = default;
    ~InvalidParameterException() override;
};

class VYK_API InternalInconsistencyException : public AssertException
{
public:
    InternalInconsistencyException(const std::string& description, const std::string& function,
                                   const std::string& file, std::uint32_t line);
    InternalInconsistencyException(const InternalInconsistencyException&) = default;
    ~InternalInconsistencyException() override;
};

class VYK_API RuntimeFailureException : public Exception
{
public:
    explicit RuntimeFailureException(const std::string& description);
    RuntimeFailureException(const RuntimeFailureException&) = default;
    ~RuntimeFailureException() override;

    [[noreturn, gnu::format(printf, 1, 2)]] static void Raise(const char* format, ...);
};

class VYK_API UnsupportedOperationException : public Exception
{
public:
    explicit UnsupportedOperationException(const std::string& description);
    UnsupportedOperationException(const UnsupportedOperationException&) = default;
    ~UnsupportedOperationException() override;
};

class VYK_API InvalidExifPropertyException : public Exception
{
public:
    explicit InvalidExifPropertyException(const std::string& description);
    InvalidExifPropertyException(const InvalidExifPropertyException&) = default;
    ~InvalidExifPropertyException() override;
};

}  // namespace Vyk
