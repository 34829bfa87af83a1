#pragma once

#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include "Metadata/Tiff/TiffImageData.h"

#include <array>
#include <optional>
#include <vector>

/// The directories that an update writes anew, in the order of their tables.
inline constexpr std::array<VYKPropertyID, 4> kMetadataIfds{Vyk::kMainDirectory, Vyk::kThumbnailDirectory,
                                                            Vyk::kExifDirectory, Vyk::kGpsDirectory};

bool IsMetadataIfd(const VYKPropertyID& path);

/// Where the value lies that the store has of a tag.
std::optional<TiffItemPlacementInfo> FindValue(const IfdPlacementInfo& directory, const VYKPropertyID& tag);

/// Whether a tag points to data which no parser follows.
bool HasUnknownPointers(const VYKExif& exif, const IfdPlacements& placements);

/// The end of what must stay in its place.
std::optional<std::uint32_t> FindFixedEnd(const IfdPlacements& placements,
                                          const std::vector<TiffRange>& imageData);

/// The end of what lies behind the limit and belongs to no directory, such as the preview that a maker note
/// points to; the limit itself when there is nothing, or only zeros.
std::uint32_t FindUnknownDataEnd(VYKStream& input, std::uint32_t inputSize, std::uint32_t limit,
                                 const IfdPlacements& placements, KeepUnknownData keep);

/// Long runs of 0 or 0xFF before the limit that belong to nothing.
std::vector<TiffRange> FindPadding(VYKStream& input, std::uint32_t limit, const IfdPlacements& placements,
                                   const std::vector<TiffRange>& imageData);

/// The placements without the tables and values that share bytes with anything else, such as two tags with
/// one value: nothing else may be written there.
IfdPlacements RemoveSharedPlacements(IfdPlacements placements, const std::vector<TiffRange>& imageData);

/// What the old tables and values of the metadata directories leave behind, up to the limit: of each, the
/// bytes up to the next one that is still in use.
std::vector<TiffRange> FindUnusedPlaces(const IfdPlacements& placements, std::vector<TiffRange> written,
                                        std::uint32_t limit);

/// Those of the placements that may lie anywhere else, up to the limit.
IfdPlacements FindMovablePlacements(IfdPlacements placements, std::uint32_t limit);

/// The room that they and the padding take together.
std::vector<TiffRange> JoinPlaces(const IfdPlacements& placements, std::vector<TiffRange> padding);
