#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <stdexcept>

namespace Vyk
{

/// A correction that cannot be applied to the image.
class VYK_API CorrectionException : public std::runtime_error
{
public:
    explicit CorrectionException(const std::string& message) : std::runtime_error(message) {}
    CorrectionException(const CorrectionException&) = default;
    ~CorrectionException() override;

    std::int32_t Code() const { return code_; }

private:
    std::int32_t code_ = 1;
};

}  // namespace Vyk
