#pragma once

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Platform/Dng/DngError.h"
#include "Platform/Dng/DngInfo.h"
#include "Platform/Dng/DngStream.h"

#include <optional>

class VYKStream;

/// Lets the DNG layer read a stream of the framework, which must outlive this one.
class dng_vyk_stream : public dng_stream
{
public:
    explicit dng_vyk_stream(VYKStream& stream) : stream_(stream) {}

protected:
    std::uint64_t DoGetLength() override;
    void DoRead(void* data, std::uint32_t count, std::uint64_t offset) override;

private:
    VYKStream& stream_;
};

namespace Vyk
{

/// A DNG file that was opened for reading, if it is one.
class DNGHighLevelWrapper
{
public:
    /// Logs an error for another file. The stream must outlive this object.
    explicit DNGHighLevelWrapper(VYKStream& stream);

    bool IsOpen() const { return info_.has_value(); }

    /// What the operation makes of the open file; nothing, with a logged error, when it throws.
    template <class Operation>
    auto Execute(Operation&& operation)
    {
        return CallAndLogExceptions("DNGHighLevelWrapper::Execute", [&] {
            try
            {
                return operation(*info_, stream_);
            }
            catch (const dng_exception& error)
            {
                ThrowError(error);
            }
        });
    }

private:
    [[noreturn]] static void ThrowError(const dng_exception& error);

    dng_vyk_stream stream_;
    std::optional<dng_info> info_;
};

}  // namespace Vyk
