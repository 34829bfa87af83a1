/*
 * Reads a container's text and resolves the paths in it against the folder of the container
 * itself.
 */
#include "Metadata/Loaders/ContainerText.h"

#include <Vyk/Foundation/Files/PathResolution.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

std::string ReadContainerText(VYKStream& stream)
{
    constexpr std::uint64_t kMaximumSize = 16 * 1024 * 1024;
    std::uint64_t size = 0;
    // The seek makes the result independent of where the stream stood; a file above 16 MiB gives
    // an empty text.
    if (!stream.Size(size) || size > kMaximumSize || !stream.Seek(0, VYKStream::kFromStart)) return {};
    return VYKStream::ReadString(stream);
}

std::string GetPathFromContainer(const VYKStream& stream, const std::string& path)
{
    const std::wstring folder = Vyk::FromFileSystem(VYKStreamFile::GetFolderPath(stream));
    return Vyk::ToFileSystem(Vyk::ResolveRelativePath(Vyk::FromFileSystem(path), folder, true));
}
