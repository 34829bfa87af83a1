/*
 * Finds where a track's media data begins and how large its first sample is, from the sample
 * tables in "moov". The getters build a path to the table, read it through BMFFReadBox and put the
 * stream back where it was. Failures to find or read a value are thrown as std::runtime_error,
 * unlike the logged errors of the functions below them. SeekToChunkOffset is the one that moves
 * the stream for its caller.
 */
#include <Vyk/Metadata/Loaders/Bmff.h>

#include "Metadata/Loaders/BmffBox.h"

#include <stdexcept>

namespace
{

[[noreturn]] void Fail(const char* function, const std::string& text)
{
    throw std::runtime_error(std::string(function) + ": " + text);
}

void CheckTrack(const char* function, int track)
{
    // Tracks count from 0, so four are accepted.
    constexpr int kLastTrack = 3;
    if (track < 0 || track > kLastTrack)
        Fail(function, "the track index (" + std::to_string(track) + ") is wrong");
}

}  // namespace

BoxPath GetPathToTrack(int track)
{
    return BoxPath::Create("moov") + BoxPath::Create("trak[" + std::to_string(track) + "]");
}

BoxPath GetPathToTrackBox(const std::string& path, int track)
{
    const BoxPath trackPath = GetPathToTrack(track);
    if (trackPath.IsEmpty()) Fail(__func__, "The path is empty for track " + std::to_string(track));
    // A path that cannot be parsed makes the sum empty; the getters then throw because the box is
    // not found.
    return trackPath + BoxPath::Create(path);
}

std::uint64_t GetChunkOffset(VYKStream& stream, int track)
{
    CheckTrack(__func__, track);
    // Reading the box moves the stream; this object restores the position on every way out,
    // exceptions included.
    const StreamOffsetAutoPopper returnHere(stream);
    std::uint32_t count = 0;
    std::uint64_t offset = 0;
    const bool isRead = Vyk::BMFFReadBox(stream, GetPathToTrackBox("mdia.minf.stbl.co64", track),
                                         [&](ReadVYKStreamArchive& archive, const AtomHeader&) {
                                             std::uint32_t versionAndFlags = 0;
                                             archive(versionAndFlags, count);
                                             // Only the first of the 64-bit offsets is read. An
                                             // empty table leaves the count at 0, which is
                                             // reported below as an error of its own.
                                             if (count > 0) archive(offset);
                                         });
    if (!isRead) Fail(__func__, "Failed to find the data offset for track " + std::to_string(track));
    if (count == 0) Fail(__func__, "No data offsets found for track " + std::to_string(track));
    return offset;
}

std::uint32_t GetSampleSize(VYKStream& stream, int track)
{
    CheckTrack(__func__, track);
    const StreamOffsetAutoPopper returnHere(stream);
    std::uint32_t count = 0;
    std::uint32_t size = 0;  // of all samples, else each has its own
    const bool isRead = Vyk::BMFFReadBox(stream, GetPathToTrackBox("mdia.minf.stbl.stsz", track),
                                         [&](ReadVYKStreamArchive& archive, const AtomHeader&) {
                                             std::uint32_t versionAndFlags = 0;
                                             archive(versionAndFlags, size, count);
                                             // A size other than 0 holds for all samples. With 0 a
                                             // table follows, and its first entry is taken: size
                                             // 0, count 3 and entries 500, 600, 700 give 500.
                                             if (size == 0 && count > 0) archive(size);
                                         });
    if (!isRead) Fail(__func__, "Failed to find the data size for track " + std::to_string(track));
    if (size == 0 && count == 0)
        Fail(__func__, "The data size for track " + std::to_string(track) + " is zero ");
    return size;
}

void SeekToChunkOffset(VYKStream& stream, int track)
{
    // The offset counts from the start of the file, so it does not matter that the getter has put
    // the stream back.
    const std::uint64_t offset = GetChunkOffset(stream, track);
    if (!stream.Seek(static_cast<std::int64_t>(offset), VYKStream::kFromStart))
        Fail(__func__, "stream seek failed to position " + std::to_string(offset));
}
