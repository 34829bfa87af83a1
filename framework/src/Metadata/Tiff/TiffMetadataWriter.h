#pragma once

#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include "Metadata/Tiff/TiffImageData.h"

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

/// What becomes of the places of the old tables and values.
enum class OldPlaces
{
    Reuse,
    ReuseWithPadding,  ///< between them too, when there is no other room
    Keep,              ///< until the file no longer points to them; then they are cleared
    Repack,            ///< as one room, with tables and short values first
};

/// Writes the metadata directories of an updated file: what is unchanged or fits stays in its old place, the
/// rest goes behind all that was copied.
class TiffMetadataWriter
{
public:
    /// The output has, or will have, the input up to the copy limit.
    TiffMetadataWriter(VYKStream& input, VYKStream& output, const VYKExif& exif, bool machineByteOrder,
                       const IfdPlacements& placements, const std::vector<TiffRange>& imageData,
                       std::uint32_t copyLimit, OldPlaces oldPlaces);

    /// Answers the offset of the main directory.
    std::optional<std::uint32_t> Write();

private:
    struct Table
    {
        std::size_t GetSize() const { return tags.size() + unreadEntries.size(); }

        std::vector<VYKPropertyID> tags;
        std::map<std::size_t, TiffField> unreadEntries = {};  ///< by their numbers
        std::uint32_t position = 0;
    };

    Table FindEntries(const VYKPropertyID& directory) const;
    bool PlaceTable(const VYKPropertyID& directory);
    bool WriteTable(const VYKPropertyID& directory, const Table& table);
    bool WriteValue(const VYKPropertyID& directory, const VYKPropertyItem& item, TiffField& entry);
    bool IsUnchanged(const VYKPropertyID& tag, const TiffItemPlacementInfo& old) const;
    std::uint32_t FindNextLink(const VYKPropertyID& directory) const;

    /// Whether the link leads to the old place of a directory that was written anew, or to where the input
    /// has ended and new metadata may lie.
    bool LeadsAstray(std::uint32_t link) const;

    /// Ends the chains of other directories that lead astray.
    bool CutBadLinks();

    /// What ended behind an EXIF block still does when the block has grown: no reader may take new metadata
    /// for its value.
    bool KeepOutside();

    /// Overwrites with zeros what was left behind, so that nothing of it can be read or taken for data.
    bool ClearOldPlaces();
    bool Clear(const TiffRange& range);

    /// Other directories stay as they are, but hosts may remove texts from their XMP.
    bool WriteSubImagePackets();

    /// Takes room behind everything else, unless there is padding; the next table or value starts at an even
    /// offset.
    std::uint32_t TakeRoom(std::uint64_t size);

    /// For what must not lie behind a long value.
    void ReserveRoom(std::uint64_t size);

    VYKStream& input_;
    VYKStream& output_;
    const VYKExif& exif_;
    bool machineByteOrder_;
    const IfdPlacements& placements_;
    const std::vector<TiffRange>& imageData_;
    IfdPlacements reusablePlacements_;  ///< that nothing else shares or points to
    IfdPlacements repackedPlacements_;
    std::vector<TiffRange> padding_;
    std::uint32_t copyLimit_;
    bool isRepacked_;
    bool knowsAllPlaces_;
    std::uint64_t appendPosition_;
    std::uint64_t sizeOfShortValues_ = 0;
    std::map<VYKPropertyID, Table> tables_;
    std::map<std::uint32_t, std::uint64_t> usedSizes_;   ///< of the tables and values, by their offsets
    std::map<std::uint64_t, TiffField> outsideEntries_;  ///< that may name such values, by their positions
};
