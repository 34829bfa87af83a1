/*
 * Fills a 16-bit image straight from the bytes of a stream. A file is read by absolute position,
 * so bands of rows share no cursor, while another kind of stream is read in sequence from the
 * position sought at the start.
 */
#include "ImageIO/RawLoaders/RawRows.h"

#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Threads/RowBands.h"
#include "ImageIO/SizeGuard.h"

namespace Vyk
{

bool ReadRawRows(VYKStream& stream, std::uint64_t position, VYKBuffer& image, const Testable* cancel)
{
    const std::uint64_t size = std::uint64_t{sizeof(std::uint16_t)} * image.GetWidth() * image.GetHeight();
    if (!IsInsideStream(stream, position, size) ||
        !stream.Seek(static_cast<std::int64_t>(position), VYKStream::kFromStart))
        return false;
    auto* const file = dynamic_cast<VYKStreamFile*>(&stream);
    const auto readRows = [&](int first, int end) {
        for (int y = first; y < end; ++y)
        {
            const std::span<std::uint16_t> row = GetRawRow(image, y);
            const std::uint64_t rowSize = row.size_bytes();
            if ((cancel && cancel->Test()) ||
                !(file ? file->ReadExactlyAt(position + y * rowSize, row.data(), rowSize)
                       : stream.ReadExactly(row.data(), rowSize)))
                return false;
        }
        return true;
    };
    constexpr std::uint64_t kBytesPerBand = 2 * 1024 * 1024;
    // Without a file the rows must arrive in order, hence a single band. A file of 6000 x 4000
    // samples has 48,000,000 bytes and asks for 22.
    return ProcessRowBands(image.GetHeight(), file ? static_cast<int>(size / kBytesPerBand) : 1, readRows);
}

}  // namespace Vyk
