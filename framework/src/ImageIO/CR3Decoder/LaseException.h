#pragma once

#include <Vyk/ImageIO/CR3Decoder/CodestreamDecoder.h>

#include <exception>

/// Ends the decoding of a CR3 codestream.
class LaseException : public std::exception
{
public:
    explicit LaseException(XlaseStatus status) : status_(status) {}

    XlaseStatus GetStatus() const { return status_; }

private:
    XlaseStatus status_;
};

namespace xlase
{

inline void Require(bool condition, XlaseStatus status)
{
    if (!condition) throw LaseException(status);
}

}  // namespace xlase
