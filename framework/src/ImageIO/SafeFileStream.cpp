#include "ImageIO/SafeFileStream.h"

#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Threads/Progress.h>

namespace Vyk
{

SafeFileStream::SafeFileStream(const std::wstring& path, Progress* progress, std::uint64_t expectedSize)
    : writer_(path), progress_(progress), written_(progress, expectedSize)
{
    if (writer_.IsOpen()) Open(FromUTF8(writer_.TemporaryPath()), kWrite);
}

bool SafeFileStream::Write(const void* buffer, std::uint64_t size, std::uint64_t& writtenCount)
{
    writtenCount = 0;
    if (progress_ && progress_->TestCancel()) return false;
    written_.Add(size);
    return VYKStreamFile::Write(buffer, size, writtenCount);
}

bool SafeFileStream::Commit() { return Close() && writer_.Commit(); }

}  // namespace Vyk
