/*
 * Brings the stored bytes of an image from a stream into memory, for decoders that work on one
 * continuous buffer. Positions come either from the caller or from the strip tags of a directory,
 * and sizes are checked against the stream before memory is allocated for them. ReadBytes does the
 * reading for all of them and shares long parts of files among threads. Failures give an empty
 * result; most are logged here, but ReadRawData leaves that to its caller.
 */
#include "ImageIO/RawLoaders/RawData.h"

#include <Vyk/Core/CStyle/VYKImageInfo.h>
#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Threads/RowBands.h"
#include "ImageIO/SizeGuard.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"
#include "Metadata/Tiff/PixelTags.h"

#include <algorithm>
#include <string>

namespace Vyk
{

namespace
{

// The result converts to any empty optional, so a caller can log and return in one statement.
std::nullopt_t Fail(const std::string& function, const char* text)
{
    return FailFmt<std::nullopt>("{}: {}", function, text);
}

/// No camera compresses noise so much. Without the limit, a small file could ask for hours of decoding.
bool CanHold(std::uint64_t byteCount, const VYKImageInfo& image)
{
    constexpr std::uint64_t kMostPixelsPerByte = 64;
    const std::uint64_t pixels = std::uint64_t(image.GetWidth()) * image.GetHeight();
    // An image of 24,000,000 pixels needs at least 375,000 bytes. Images without pixels are
    // refused, too, so later code can divide by their number.
    return pixels > 0 && pixels / kMostPixelsPerByte <= byteCount;
}

/// Reads from the position of the stream on. Several threads share a long part of a file, because one alone
/// would spend most of the time on fresh memory.
bool ReadBytes(VYKStream& stream, std::span<std::uint8_t> bytes)
{
    constexpr std::size_t kPieceSize = 2 * 1024 * 1024;
    auto* const file = dynamic_cast<VYKStreamFile*>(&stream);
    std::uint64_t position = 0;
    // Only a file can be read at given positions by several threads. Other streams, short parts
    // and files that do not tell their position are read in one go.
    if (!file || bytes.size() <= kPieceSize || !stream.Tell(position))
        return stream.ReadExactly(bytes.data(), bytes.size());
    // 5 MiB make 3 pieces, the last of 1 MiB. Rounding up this way needs at least one byte, which
    // the check above ensures.
    const auto pieceCount = static_cast<int>((bytes.size() - 1) / kPieceSize + 1);
    const auto readPieces = [&](int first, int end) {
        const std::size_t start = first * kPieceSize;
        // The last piece ends with the bytes, not at a multiple of the piece size.
        const std::size_t size = std::min(end * kPieceSize, bytes.size()) - start;
        return file->ReadExactlyAt(position + start, &bytes[start], size);
    };
    return ProcessRowBands(pieceCount, pieceCount, readPieces) &&
           stream.Seek(static_cast<std::int64_t>(bytes.size()), VYKStream::kFromCurrent);
}

}  // namespace

std::optional<RawData> ReadRawData(VYKStream& stream, std::uint64_t position, std::uint64_t size)
{
    // The check comes before the allocation, so a wrong size cannot ask for more memory than the
    // stream has bytes.
    if (!IsInsideStream(stream, position, size) ||
        !stream.Seek(static_cast<std::int64_t>(position), VYKStream::kFromStart))
        return std::nullopt;
    RawData data(size);
    return ReadBytes(stream, data.GetBytes()) ? std::optional(std::move(data)) : std::nullopt;
}

bool HasMosaicDescription(const VYKExif& exif, const VYKPropertyID& directory)
{
    // A camera name that is missing and one that is empty are treated alike.
    return !HasDamagedMosaicTags(exif, directory) &&
           (!exif.GetTagValueIfPresent<std::string>(Tags::kModel).value_or("").empty() ||
            FailFmt("{}: The file does not tell its camera.", VYK_FUNCTION));
}

std::vector<StripPosition> ReadStripPositions(const VYKExif& exif, const VYKPropertyID& directory)
{
    // An empty list stands for every kind of failure, so callers need no other sign.
    if (!HasMosaicDescription(exif, directory)) return {};
    const auto offsets = ReadTagValues<std::uint32_t>(exif, directory + TagNumber::kStripOffsets);
    const auto sizes = ReadTagValues<std::uint32_t>(exif, directory + TagNumber::kStripByteCounts);
    const bool hasOffsets = !offsets.empty() && !std::ranges::count(offsets, 0);  // where the header lies
    // The order matters: the sizes are compared only when both lists are there, and the first
    // problem found is the one logged.
    const char* const problem = !hasOffsets     ? "Failed to read StripOffsets tag."
                                : sizes.empty() ? "Failed to read StripByteCount tag."
                                : offsets.size() != sizes.size()
                                    ? "StripOffsets and StripByteCount size mismatch."
                                    : nullptr;
    std::vector<StripPosition> strips;
    if (problem)
        Fail(VYK_FUNCTION, problem);
    else
        for (std::size_t i = 0; i < offsets.size(); ++i)
            strips.push_back({offsets[i], sizes[i]});
    return strips;
}

std::optional<StripPosition> ReadJoinedStrips(const VYKExif& exif, const VYKPropertyID& directory)
{
    const auto offsets = ReadTagValues<std::uint32_t>(exif, directory + TagNumber::kStripOffsets);
    const auto sizes = ReadTagValues<std::uint32_t>(exif, directory + TagNumber::kStripByteCounts);
    if (offsets.empty() || offsets.front() == 0)
        return Fail(VYK_FUNCTION, "Failed to read StripOffsets tag.");
    // A single strip may lack its size, which is then 0. With more strips, each needs one.
    StripPosition joined{offsets.front(), sizes.empty() ? 0 : sizes.front()};
    for (std::size_t i = 1; i < offsets.size(); ++i)
    {
        // Strips at 1000 with 500 bytes and at 1500 with 300 join to 800 bytes from 1000 on. A
        // gap, an overlap or another order fails.
        if (i >= sizes.size() || offsets[i] != joined.offset + joined.size)
            return Fail(VYK_FUNCTION, "The strips do not lie one behind the other.");
        joined.size += sizes[i];
    }
    return joined;
}

std::optional<RawData> ReadPixelData(VYKStream& stream, std::span<const StripPosition> strips,
                                     const VYKImageInfo& image, const Testable* cancel)
{
    std::uint64_t size = 0;
    for (const StripPosition& strip : strips)
        size += strip.size;
    // Strips that share bytes could ask for any amount of memory.
    if (!IsInsideStream(stream, 0, size) || !CanHold(size, image))
        return Fail(VYK_FUNCTION, "The file holds too little data for its image.");

    RawData data(size);
    // The strips are stored without gaps in the order of the list, wherever they lie in the file.
    // The buffer has exactly the sum of their sizes, so each one fits into the rest.
    std::span<std::uint8_t> rest = data.GetBytes();
    for (const StripPosition& strip : strips)
    {
        // Cancelling gives an empty result like a failure, but logs nothing.
        if (cancel && cancel->Test()) return std::nullopt;
        if (!stream.Seek(static_cast<std::int64_t>(strip.offset), VYKStream::kFromStart))
            return Fail(VYK_FUNCTION, "Stream seek failed.");
        if (!ReadBytes(stream, rest.first(strip.size)))
            return Fail(VYK_FUNCTION, "Failed to read strip data.");
        rest = rest.subspan(strip.size);
    }
    return data;
}

std::optional<RawData> ReadPixelData(VYKStream& stream, const VYKExif& exif, const VYKPropertyID& directory,
                                     const VYKImageInfo& image, const Testable* cancel)
{
    const std::vector<StripPosition> strips = ReadStripPositions(exif, directory);
    // An empty list means that the strips were refused already, so nothing is read.
    return strips.empty() ? std::nullopt : ReadPixelData(stream, strips, image, cancel);
}

}  // namespace Vyk
