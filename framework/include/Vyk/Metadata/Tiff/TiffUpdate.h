#pragma once

#include <Vyk/Metadata/Model/MetadataUpdateStatus.h>
#include <Vyk/Metadata/Tiff/TiffPlacementParser.h>

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

/// Whether unreferenced bytes between the image data and the metadata behind it are given up.
enum class SkipPaddingData : std::int32_t
{
    No = 0,  ///< for EXIF blocks, whose missing bytes become zeros
    Yes = 1,
};

/// Which of the bytes that no directory points to are kept.
enum class KeepUnknownData
{
    All,
    Previews,  ///< JPEG images, which a maker note may point to. Padding is written over.
};

/// The two tags that tell where an image directory has its data.
struct IfdDataTags
{
    std::uint32_t offsets = 0;
    std::uint32_t byteCounts = 0;

    bool operator==(const IfdDataTags&) const = default;
};

using IfdPlacements = std::map<VYKPropertyID, IfdPlacementInfo>;

/// Writes the TIFF structure of the input with the metadata of the store into an empty output. Only the main,
/// thumbnail, EXIF and GPS directories are written anew; all that others may point to stays in its place.
/// Byte order and placements come from the TiffParserBase that read the input.
VYK_API bool UpdateTiffData(VYKStream& input, VYKMutableStreamBuffer& output, std::uint64_t sizeLimit,
                            const VYKExif& exif, ByteOrder byteOrder, const IfdPlacements& placements,
                            SkipPaddingData skipPadding, KeepUnknownData keep = KeepUnknownData::All);

/// The end of what must stay in its place.
VYK_API std::optional<std::uint32_t> ComputeMaxFixedOffset(const IfdPlacements& placements,
                                                           const VYKExif& exif);

/// The first table or value behind it that is written anew; the end of the input when there is none.
VYK_API std::optional<std::uint32_t> ComputeMinEditableOffset(std::uint32_t inputSize,
                                                              std::uint32_t maxFixedOffset,
                                                              const IfdPlacements& placements);

/// The end of the data of all images; 0 without any.
VYK_API std::optional<std::uint32_t> CalculateMaxImageStripPosition(const VYKExif& exif);

/// The directories that can describe an image.
VYK_API std::vector<VYKPropertyID> EnumerateImageIfds(const VYKExif& exif);

/// Empty for a directory without image data.
VYK_API tl::expected<std::optional<IfdDataTags>, Vyk::Metadata::MetadataUpdateStatus> GetIfdDataTags(
    const VYKExif& exif, const VYKPropertyID& directory);

/// The end of the data of one image.
VYK_API std::optional<std::uint32_t> CalculateMaxIfdStripPosition(const VYKExif& exif,
                                                                  const VYKPropertyID& directory,
                                                                  const IfdDataTags& tags);

/// The tags of a directory, in ascending order.
VYK_API std::vector<VYKPropertyID> GetIfdTags(const VYKExif& exif, const VYKPropertyID& directory);

// Both answer the old place when what is written fits there, and else the append position.
VYK_API std::uint32_t SelectIfdPosition(const VYKPropertyID& directory, std::uint32_t appendPosition,
                                        std::uint64_t tableSize, std::uint32_t copyLimit,
                                        const IfdPlacements& placements);
VYK_API std::uint32_t SelectTagDataPosition(std::uint32_t valueSize, std::uint32_t appendPosition,
                                            std::uint32_t copyLimit,
                                            const std::optional<TiffItemPlacementInfo>& oldPlacement);

/// Bytes of a directory's table with its link.
VYK_API std::uint32_t CalculateTiffTableSize(std::uint16_t entryCount);
