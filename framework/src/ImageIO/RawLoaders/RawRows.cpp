#include "ImageIO/RawLoaders/RawRows.h"

#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/SizeGuard.h"

namespace Vyk
{

bool ReadRawRows(VYKStream& stream, std::uint64_t position, VYKBuffer& image, const Testable* cancel)
{
    const std::uint64_t size = std::uint64_t{sizeof(std::uint16_t)} * image.GetWidth() * image.GetHeight();
    if (!IsInsideStream(stream, position, size) ||
        !stream.Seek(static_cast<std::int64_t>(position), VYKStream::kFromStart))
        return false;
    for (int y = 0; y < image.GetHeight(); ++y)
    {
        const std::span<std::uint16_t> row = GetRawRow(image, y);
        if ((cancel && cancel->Test()) || !stream.ReadExactly(row.data(), row.size_bytes())) return false;
    }
    return true;
}

}  // namespace Vyk
