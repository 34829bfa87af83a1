#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <span>
#include <string>

/// What the correction engine throws. It is no std::exception: catch it by its own name.
class VYK_API VykException
{
public:
    VykException() = default;
    VykException(const VykException&) = default;
    VykException& operator=(const VykException&) = default;
    virtual ~VykException();

    virtual int GetError() const = 0;
    virtual std::string GetDescription() const = 0;
};

/// Reading or writing stored objects failed.
class VYK_API StreamException : public VykException
{
public:
    enum Error : std::int32_t
    {
        Unspecified,
        InputUnexpectedEof,
        InputCannotRead,
        OutputUnexpectedEof,
        OutputCannotWrite,
        CannotCreateSerializer,
        UnexpectedModel,
        VersionNotSupported,
        DynObjectMismatching,
        CannotCreateDynObject,
    };

    explicit StreamException(Error error = Unspecified) : error_(error) {}

    int GetError() const override { return error_; }
    std::string GetDescription() const override;

private:
    Error error_;
};

/// An evaluator cannot be built or cannot answer.
class VYK_API FunctionException : public VykException
{
public:
    enum Status : std::int32_t
    {
        EvaluationFailed,
        BadParameter,
        NotEnoughParameters,
        TooManyParameters,
        CannotBeReduced,
        ReductionNotSupported,
        ReductionError,
        NeedFunctionEvaluator,
        CannotNormalize,
        CreationFailed,
        NotImplemented,
        DivideByZero,
    };

    explicit FunctionException(Status status);
    FunctionException(const FunctionException&) = default;
    FunctionException(FunctionException&& other) noexcept;
    FunctionException& operator=(const FunctionException&) = default;
    FunctionException& operator=(FunctionException&& other) noexcept;

    int GetError() const override { return status_; }

    /// Throws std::out_of_range for an unknown status, and after a move.
    std::string GetDescription() const override;

private:
    std::span<const char* const> names_;
    Status status_;
};

/// A model cannot give one of its functions.
class VYK_API FunctionEvaluationException : public VykException
{
public:
    enum Status : std::int32_t
    {
        UnknownFunction,
        EvaluationFailed,
        PropertyValueMismatch,
        CreationFailed,
    };

    explicit FunctionEvaluationException(Status status) : status_(status) {}

    int GetError() const override { return status_; }
    std::string GetDescription() const override;

private:
    Status status_;
};

/// A range names a parameter whose value cannot be had.
class VYK_API RangeException : public VykException
{
public:
    enum Status : std::int32_t
    {
        ParameterUnavailable,
    };

    explicit RangeException(Status status) : status_(status) {}

    int GetError() const override { return status_; }
    std::string GetDescription() const override;

private:
    Status status_;
};

/// RunCorAlgo did not correct the image.
class VYK_API RunAlgoException : public VykException
{
public:
    enum Code : std::int32_t
    {
        NoAlgorithm = 1,
        Inactive,
        PreparationFailed,
        RunFailed,
    };

    explicit RunAlgoException(int code) : code_(code) {}

    int GetError() const override { return code_; }
    std::string GetDescription() const override;

private:
    int code_;
};
