/*
 * Finds where the images of a TIFF file keep their strips, tiles and JPEG thumbnails, as ranges of
 * bytes. EnumerateImageIfds lists the directories, FindDataTags picks the pairs of offset and size
 * tags in them, and GetImageData turns one pair into ranges. GetAllImageData fails on the first
 * inconsistent directory, while GetThumbnailData passes over what it can't read.
 */
#include "Metadata/Tiff/TiffImageData.h"

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"

#include <algorithm>
#include <iterator>
#include <limits>

#include <tl/expected.hpp>

namespace
{

constexpr IfdDataTags kDataTags[] = {{TagNumber::kStripOffsets, TagNumber::kStripByteCounts},
                                     {TagNumber::kTileOffsets, TagNumber::kTileByteCounts},
                                     {TagNumber::kJpegOffset, TagNumber::kJpegSize}};

// The end is taken in 64 bits and refused if it doesn't fit a TIFF offset: 4294967000 + 1000 is
// beyond 4294967295. An empty list gives 0, a failed one nothing.
std::optional<std::uint32_t> FindEnd(const std::optional<std::vector<TiffRange>>& data)
{
    if (!data) return std::nullopt;
    std::uint64_t end = 0;
    for (const TiffRange& range : *data)
        end = std::max(end, range.end);
    if (end > std::numeric_limits<std::uint32_t>::max()) return std::nullopt;
    return static_cast<std::uint32_t>(end);
}

/// All pairs of tags that tell where the directory has its data. Some programs list strips beside tiles.
std::optional<std::vector<IfdDataTags>> FindDataTags(const VYKExif& exif, const VYKPropertyID& directory)
{
    constexpr const char* kOperation = "GetIfdDataTags";
    if (!exif.HasTag(directory))
        return Vyk::FailFmt<std::nullopt>("{}: IFD {} is missing.", kOperation, directory.ToString());
    std::vector<IfdDataTags> found;
    for (const IfdDataTags& tags : kDataTags)
    {
        const VYKPropertyID offsets = directory + static_cast<int>(tags.offsets);
        const VYKPropertyID byteCounts = directory + static_cast<int>(tags.byteCounts);
        // Offsets without sizes, or the reverse, can't be turned into ranges, so such a directory
        // is treated as damaged.
        if (exif.HasTag(offsets) != exif.HasTag(byteCounts))
            return Vyk::FailFmt<std::nullopt>(
                "{}: Only offset or only size tag is present (both {} and {} are expected).", kOperation,
                offsets.ToString(), byteCounts.ToString());
        if (exif.HasTag(offsets)) found.push_back(tags);
    }
    // A directory without data is accepted unless it has a subfile type, which marks it as an
    // image; then the missing data is an error.
    if (!found.empty() || !(exif.HasTag(directory + TagNumber::kNewSubfileType) ||
                            exif.HasTag(directory + TagNumber::kSubfileType)))
        return found;
    return Vyk::FailFmt<std::nullopt>("{}: Expected IFD {} data was not found.", kOperation,
                                      directory.ToString());
}

}  // namespace

std::vector<VYKPropertyID> EnumerateImageIfds(const VYKExif& exif)
{
    std::vector<VYKPropertyID> directories;
    for (int index = 0; exif.HasTag({index}); ++index)
    {
        directories.push_back({index});
        const VYKPropertyID subIfds{index, TagNumber::kSubIfds};
        const int count = static_cast<int>(exif.GetTagValuesCount(subIfds));
        // Sub-images follow their parent: two of them in the first directory give {0}, {0, 330,
        // 0}, {0, 330, 1}, {1}. The count comes from the pointer tag, so a sub-directory that
        // wasn't read is listed too, and FindDataTags then fails on it.
        for (int i = 0; i < count; ++i)
            directories.push_back(subIfds + i);
    }
    return directories;
}

tl::expected<std::optional<IfdDataTags>, Vyk::Metadata::MetadataUpdateStatus> GetIfdDataTags(
    const VYKExif& exif, const VYKPropertyID& directory)
{
    const auto found = FindDataTags(exif, directory);
    // There are three results: a pair, an empty optional when the directory has no data, and an
    // error. Strips beside tiles are an error here, because the result has room for one pair.
    if (found && found->size() <= 1) return found->empty() ? std::nullopt : std::optional(found->front());
    if (found)
        Vyk::LogErrorFmt("{}: IFD {}: One ifd data tag pair is expected. Observed {} data tag pairs.",
                         VYK_FUNCTION, directory.ToString(), found->size());
    return tl::make_unexpected(Vyk::Metadata::MetadataUpdateStatus::Error);
}

std::optional<std::vector<TiffRange>> GetImageData(const VYKExif& exif, const VYKPropertyID& directory,
                                                   const IfdDataTags& tags)
{
    constexpr const char* kOperation = "CalculateMaxIfdStripPosition";
    const auto offsets = Vyk::ReadTagValues<unsigned int>(exif, directory + static_cast<int>(tags.offsets));
    const auto sizes = Vyk::ReadTagValues<unsigned int>(exif, directory + static_cast<int>(tags.byteCounts));
    if (offsets.empty() || sizes.empty())
        return Vyk::FailFmt<std::nullopt>("{}: Failed to read IFD data information.", kOperation);
    if (offsets.size() != sizes.size())
        return Vyk::FailFmt<std::nullopt>("{}: Different length of offsets and sizes.", kOperation);
    std::vector<TiffRange> data(offsets.size());
    // The parameters widen both numbers to 64 bits before the sum, which could overflow in 32.
    std::ranges::transform(offsets, sizes, data.begin(), [](std::uint64_t offset, std::uint64_t size) {
        return TiffRange{offset, offset + size};
    });
    return data;
}

std::optional<std::vector<TiffRange>> GetAllImageData(const VYKExif& exif)
{
    constexpr const char* kOperation = "CalculateMaxImageStripPosition";
    std::vector<TiffRange> all;
    for (const VYKPropertyID& directory : EnumerateImageIfds(exif))
    {
        const auto found = FindDataTags(exif, directory);
        // One directory that can't be understood voids the whole result, so a caller doesn't take
        // an incomplete list for the full one.
        if (!found)
            return Vyk::FailFmt<std::nullopt>("{}: Failed to find data in IFD {}.", kOperation,
                                              directory.ToString());
        for (const IfdDataTags& tags : *found)
        {
            const auto data = GetImageData(exif, directory, tags);
            if (!data)
                return Vyk::FailFmt<std::nullopt>("{}: cannot determine max IFD {} data position.",
                                                  kOperation, directory.ToString());
            all.insert(all.end(), data->begin(), data->end());
        }
    }
    return all;
}

std::vector<TiffRange> GetThumbnailData(const VYKExif& exif, std::uint32_t blockSize)
{
    std::vector<TiffRange> all;
    for (const VYKPropertyID& directory : EnumerateImageIfds(exif))
        for (const IfdDataTags& tags : kDataTags)
        {
            // Skips absent pairs quietly, since GetImageData would log a failure for them.
            if (!exif.HasTag(directory + static_cast<int>(tags.offsets))) continue;
            const auto data = GetImageData(exif, directory, tags);
            if (!data) continue;
            // In a block of 20000 bytes, a thumbnail from 18000 to 30000 counts although its end
            // is cut off; one that begins at 20000 doesn't, nor does one that ends beyond 65535.
            std::ranges::copy_if(*data, std::back_inserter(all), [blockSize](const TiffRange& range) {
                return range.begin < blockSize && range.end <= std::max(blockSize, kLongestJpegSegment);
            });
        }
    return all;
}

std::optional<std::uint32_t> CalculateMaxIfdStripPosition(const VYKExif& exif, const VYKPropertyID& directory,
                                                          const IfdDataTags& tags)
{
    return FindEnd(GetImageData(exif, directory, tags));
}

// Gives 0 if there is no image data, and nothing if some directory is inconsistent.
std::optional<std::uint32_t> CalculateMaxImageStripPosition(const VYKExif& exif)
{
    return FindEnd(GetAllImageData(exif));
}
