/*
 * Streams into the temporary file of a SafeFileWriter and counts the bytes for the progress. The
 * constructor opens that file, Write fills it, and Commit closes the stream before the writer puts
 * the file in place.
 */
#include "ImageIO/SafeFileStream.h"

#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Threads/Progress.h>

#include "Foundation/Files/FileLocks.h"

namespace Vyk
{

SafeFileStream::SafeFileStream(const std::wstring& path, Progress* progress, std::uint64_t expectedSize)
    : path_(path), writer_(path), progress_(progress), written_(progress, expectedSize)
{
    // Without a temporary file the stream is not opened here, so callers test IsReady before they
    // write.
    if (writer_.IsOpen()) Open(FromFileSystem(writer_.TemporaryPath()), kWrite);
}

bool SafeFileStream::Write(const void* buffer, std::uint64_t size, std::uint64_t& writtenCount)
{
    writtenCount = 0;
    if (progress_ && progress_->TestCancel()) return false;
    written_.Add(size);
    return VYKStreamFile::Write(buffer, size, writtenCount);
}

bool SafeFileStream::Commit()
{
    // An update that is under way would bring the old pixels back.
    return Commit(FileUpdateLock(path_));
}

// When closing fails, the writer does not commit.
bool SafeFileStream::Commit(const FileUpdateLock&) { return Close() && writer_.Commit(); }

}  // namespace Vyk
