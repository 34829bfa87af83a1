/*
 * Reads Panasonic raw tags from a stream in which each entry is directly followed by its value.
 * LoadAdobePanoTags reads the count, then lets ReadEntry collect single numbers in a map and the
 * embedded JPEG directly in the result. Arrange runs last, since it combines numbers from several
 * entries that may come in any order.
 */
#include "Metadata/Loaders/AdobePanoTags.h"

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Streams/Archives.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <iterator>
#include <map>

namespace
{

constexpr const char* kFunction = "`anonymous-namespace'::LoadAdobePanoTags";

constexpr std::uint16_t kJpeg = 46;
constexpr std::uint16_t kNumbers[] = {2, 3, 4, 5, 6, 7, 23, 28, 29, 30, 36, 37, 38, 45};

using Numbers = std::map<std::uint16_t, std::uint16_t>;

/// The numbers of several tags; empty when one of them is missing.
template <class... Tags>
auto Find(const Numbers& numbers, const char* name, Tags... tags)
{
    std::optional<std::array<std::uint16_t, sizeof...(Tags)>> found;
    if ((numbers.contains(static_cast<std::uint16_t>(tags)) && ...))
        found = {numbers.at(static_cast<std::uint16_t>(tags))...};
    else
        Vyk::LogDebugFmt("{}::{} : Couldn't find {}.", kFunction, __LINE__, name);
    return found;
}

void Arrange(const Numbers& numbers, PanasonicRawTags& tags)
{
    // Four levels are made from three tags, with 29 used twice: 15, 16 and 17 give 15, 16, 17, 16.
    tags.blackLevels = Find(numbers, "black levels", 28, 29, 30, 29);
    tags.whiteBalanceLevels = Find(numbers, "white balance", 36, 37, 38);
    if (const auto size = Find(numbers, "sensor size", 2, 3)) tags.sensorSize = {(*size)[0], (*size)[1]};
    // Each pair of tags is swapped to form a point: if tags 4 to 7 hold 10, 20, 3000 and 4000, the
    // points are (20, 10) and (4000, 3000).
    if (const auto edges = Find(numbers, "sensor borders", 5, 4, 7, 6))
        tags.sensorBorders = Vyk::Rect::FromPoints({(*edges)[0], (*edges)[1]}, {(*edges)[2], (*edges)[3]});
    if (const auto iso = Find(numbers, "ISO", 23)) tags.iso = iso->front();
    if (const auto format = Find(numbers, "raw format", 45)) tags.rawFormat = format->front();
}

bool ReadEntry(VYKStream& stream, Numbers& numbers, PanasonicRawTags& tags)
{
    // The converter turned the entries into the other byte order, but not the numbers.
    ReadVYKStreamArchive entries(stream, false);
    // Both archives read from the same stream, so each goes on where the other stopped.
    ReadVYKStreamArchive values(stream, true);
    TiffField entry;
    entries(entry.tag, entry.type, entry.count);
    // Without a size for the type, the length of the value is unknown and the next entry could not
    // be found, so loading fails as a whole.
    if (VYKPropertyType_GetSize(entry.type) == 0)
        return Vyk::FailFmt("{}::{} : Unexpected tag type: {}.", kFunction, __LINE__, entry.type);
    if (entry.count == 0)
    {
        Vyk::LogDebugFmt("{}::{} : Empty tag {} was ignored.", kFunction, __LINE__, entry.tag);
        return true;
    }
    // Every branch has to move the stream past the value, because the next entry begins right
    // there. Tags that are not needed are skipped by their size: three 16-bit numbers take 6
    // bytes.
    if (std::ranges::find(kNumbers, entry.tag) != std::end(kNumbers))
        values(numbers[entry.tag]);
    else if (entry.tag == kJpeg)
    {
        const std::vector<signed char> bytes = values.ReadBytes(entry.count);
        tags.embeddedJpeg.assign(bytes.begin(), bytes.end());
    }
    else if (!stream.Seek(static_cast<std::int64_t>(GetValueSize(entry)), VYKStream::kFromCurrent))
        return Vyk::FailFmt("{}::{} : Failed to set stream position by {} bytes after reading tag {}.",
                            kFunction, __LINE__, GetValueSize(entry), entry.tag);
    return true;
}

}  // namespace

std::optional<PanasonicRawTags> LoadAdobePanoTags(VYKStream& stream)
{
    try
    {
        std::uint16_t count = 0;
        ReadVYKStreamArchive(stream, false)(count);
        Numbers numbers;
        PanasonicRawTags tags;
        for (int i = 0; i < count; ++i)
            if (!ReadEntry(stream, numbers, tags)) return std::nullopt;
        // A missing number is no failure: the field stays unset, a debug message is logged, and
        // the other fields are still filled.
        Arrange(numbers, tags);
        return tags;
    }
    catch (const std::ios_base::failure& error)
    {
        // A stream failure thrown at any point discards what was read so far.
        return Vyk::FailFmt<std::nullopt>("{}::{} : {}", kFunction, __LINE__, error.what());
    }
}
