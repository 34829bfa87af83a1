/*
 * Finds the tables and values of a maker note that lie behind its stated end. A block of the note
 * and the bytes after it is read from the stream, and the codec of the camera walks the
 * directories in it. Places count from the start of the block inside the walk, and from the start
 * of the TIFF structure afterwards. What ends within the note is dropped, and what crosses its end
 * is cut there.
 */
#include "Metadata/MakerNotes/MakerNoteLayout.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>

namespace
{

constexpr std::uint64_t kLongestGap = 4;  // the link behind a table

/// The places of all tables and values in the block, as the codec of the camera finds them.
std::vector<TiffRange> FindKnownValues(std::span<std::uint8_t> block, const TiffRange& place,
                                       const VYKExif& exif)
{
    const Vyk::MakerNoteIdentifier camera(exif);
    VYKExifLocal scratch;
    // FindAdjustment reads the place of the note from this tag. A scratch store leaves the
    // caller's Exif data alone.
    scratch.SetTagValue(Tags::kParsedMakerNoteOffset, Vyk::Value(static_cast<std::uint32_t>(place.begin)));
    const auto codec = Vyk::CallAndLogExceptions(__func__, [&] {
        return GetMakerNoteEncoder(camera, FindBodyTypeByMakeAndModel(camera.make, camera.model), scratch);
    });
    VYKMakerNoteCodec_Any any(UnknownOrUndefined, scratch);
    auto* const movable = codec ? dynamic_cast<VYKMakerNoteCodec_Movable*>(codec->get()) : nullptr;
    // The stated size bounds the buffer from which the origin of the offsets is estimated, while
    // the whole block is searched for values.
    std::vector<TiffRange> places =
        (movable ? *movable : any).FindPlaces(block, static_cast<std::uint32_t>(place.end - place.begin));
    // A note that is made anew may lie elsewhere than its offsets say. In its place, a value follows the
    // table.
    const auto followsTable = [&](const TiffRange& value) {
        return value.begin >= places.front().end && value.begin <= places.front().end + kLongestGap;
    };
    // Without places the predicate is never called, so front() is not reached then.
    if (codec && *codec && !movable && std::ranges::none_of(places, followsTable)) return {};
    for (TiffRange& found : places)
        found = {place.begin + found.begin, place.begin + found.end};
    return places;
}

}  // namespace

std::vector<TiffRange> FindValuesBehindMakerNote(VYKStream& stream, const TiffRange& place,
                                                 const VYKExif& exif)
{
    const std::uint64_t size = place.end - place.begin;
    std::vector<std::uint8_t> block(size + kLongestJpegSegment);
    std::uint64_t readCount = 0;
    // The file may end before the block is full, but a note that is itself cut short gives
    // nothing.
    if (!stream.Read(block.data(), block.size(), readCount) || readCount < size) return {};
    block.resize(readCount);

    std::vector<TiffRange> values = FindKnownValues(block, place, exif);
    std::erase_if(values, [&](const TiffRange& value) { return value.end <= place.end; });
    // With a note at 1000 to 1500, a value at 1400 to 1700 becomes 1500 to 1700.
    for (TiffRange& value : values)
        value.begin = std::max(value.begin, place.end);
    return values;
}
