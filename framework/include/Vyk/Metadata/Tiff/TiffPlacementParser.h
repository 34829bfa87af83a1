#pragma once

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Metadata/Streams/TiffRecords.h>
#include <Vyk/Metadata/Tiff/TiffStructureReader.h>

#include <cstddef>
#include <cstdint>
#include <map>

/// Where a value lies.
struct TiffItemPlacementInfo
{
    std::uint32_t offset = 0;  ///< from the TIFF header
    std::uint32_t size = 0;
};

/// Where a directory lies.
struct IfdPlacementInfo
{
    std::uint32_t offset = 0;
    std::uint32_t size = 0;  ///< of the table with its link
    std::map<VYKPropertyID, TiffItemPlacementInfo> items;
    std::map<VYKPropertyID, TiffItemPlacementInfo> inlineItems;  ///< that fit their entries

    /// Entries that the store cannot hold, by their numbers in the table, as it has only the last of each
    /// tag. They are written again as they are, unless the tag changes.
    std::map<std::size_t, TiffField> unreadEntries;
    std::uint32_t nextIfdOffset = 0;
};

enum class TiffSource
{
    File,
    ExifBlock,  ///< of a JPEG file. Cameras and programs often cut off its end or misplace a value.
};

/// Reads a TIFF structure that is to be rewritten, and records where everything lies. Any damage to a file is
/// an error. In an EXIF block, an entry whose value does not lie there stays unread.
class VYK_API TiffParserBase : public TiffStructureReader
{
public:
    /// The stream stands at the header.
    TiffParserBase(VYKStream& stream, VYKExif& exif, TiffSource source = TiffSource::File);

    bool ParseTiff();

    ByteOrder GetByteOrder() const { return ToByteOrder(machineByteOrder_); }
    const std::map<VYKPropertyID, IfdPlacementInfo>& GetIfdOffsetsInfo() const { return placements_; }

private:
    bool ParseDirectory(const VYKPropertyID& directory, std::uint32_t* nextLink) override;
    bool ParseEntry(const VYKPropertyID& path, const TiffField& entry);
    bool MayStayUnread(const VYKPropertyID& path);

    TiffSource source_;
    std::map<VYKPropertyID, IfdPlacementInfo> placements_;
};
