#include "ImageIO/SafeFileStream.h"

#include <Vyk/Foundation/Cancellation.h>
#include <Vyk/Foundation/TextEncoding.h>

namespace Vyk
{

SafeFileStream::SafeFileStream(const std::wstring& path, const Testable* cancel)
    : writer_(path), cancel_(cancel)
{
    if (writer_.IsOpen()) Open(FromUTF8(writer_.TemporaryPath()), kWrite);
}

bool SafeFileStream::Write(const void* buffer, std::uint64_t size, std::uint64_t& writtenCount)
{
    writtenCount = 0;
    return !(cancel_ && cancel_->Test()) && VYKStreamFile::Write(buffer, size, writtenCount);
}

bool SafeFileStream::Commit() { return Close() && writer_.Commit(); }

}  // namespace Vyk
