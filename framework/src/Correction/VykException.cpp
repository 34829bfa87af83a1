/*
 * Turns the error codes carried by the exceptions into text by using each code as an index into a
 * table of names. The exception types differ in how they treat a code without a name: a stream
 * error gives an empty text, a function error throws, and an evaluation error falls back to its
 * bare class name.
 */
#include <Vyk/Correction/VykException.h>

#include <stdexcept>
#include <utility>

namespace
{

// The position in the table is the error code, so entries must not be reordered.
constexpr const char* kStreamErrors[] = {
    "UNSPECIFIED",           "ISTREAM_UNEXPECTED_EOF",   "ISTREAM_CANNOT_READ", "OSTREAM_UNEXPECTED_EOF",
    "OSTREAM_CANNOT_WRITE",  "CANNOT_CREATE_SERIALIZER", "UNEXPECTED_MODEL",    "VERSION_NOT_MORE_SUPPORTED",
    "DYNOBJECT_MISMATCHING", "CANNOT_CREATE_DYNOBJECT"};

constexpr const char* kFunctionErrors[] = {
    "EVALUATION_FAILED", "BAD_PARAMETER",           "NOT_ENOUGH_PARAMETERS", "TOO_MUCH_PARAMETERS",
    "CANNOT_BE_REDUCED", "REDUCTION_NOT_SUPPORTED", "REDUCTION_ERROR",       "NEED_FUNCTION_EVALUATOR",
    "CANNOT_NORMALIZE",  "CREATION_FAILED",         "NOT_IMPLEMENTED",       "DIVIDE_BY_ZERO"};

// Each entry begins with a colon because it is appended to the class name: code 1 gives
// "FunctionEvaluationException: Evaluation failed".
constexpr const char* kEvaluationErrors[] = {": Unknown function", ": Evaluation failed",
                                             ": Property value doesn't match", ": Creation failed"};

/// Empty for a code without a name.
std::string NameOf(int code, std::span<const char* const> names)
{
    // The sign is tested before indexing, and cmp_less compares the signed code with the unsigned
    // size without converting either.
    return code >= 0 && std::cmp_less(code, names.size()) ? names[code] : "";
}

}  // namespace

VykException::~VykException() = default;

std::string StreamException::GetDescription() const { return NameOf(error_, kStreamErrors); }

FunctionException::FunctionException(Status status) : names_(kFunctionErrors), status_(status) {}

FunctionException::FunctionException(FunctionException&& other) noexcept
    : names_(std::exchange(other.names_, {})), status_(other.status_)
{
}

// The source loses its names, so asking it for a description afterwards throws. Moving an object
// onto itself keeps them, because exchange returns the old names before they are assigned.
FunctionException& FunctionException::operator=(FunctionException&& other) noexcept
{
    names_ = std::exchange(other.names_, {});
    status_ = other.status_;
    return *this;
}

std::string FunctionException::GetDescription() const
{
    std::string name = NameOf(status_, names_);
    // Reached for a code outside the table and for an exception that has been moved from.
    if (name.empty()) throw std::out_of_range("invalid map<K, T> key");
    return name;
}

std::string FunctionEvaluationException::GetDescription() const
{
    return "FunctionEvaluationException" + NameOf(status_, kEvaluationErrors);
}

std::string RangeException::GetDescription() const { return {}; }

std::string RunAlgoException::GetDescription() const { return {}; }
