#pragma once

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Metadata/Tiff/TiffStructureReader.h>

#include <cstdint>
#include <map>

/// Where a value that does not fit its entry lies.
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
    std::uint32_t nextIfdOffset = 0;
};

/// Reads a TIFF structure that is to be rewritten, and records where everything lies. Any damage is an error.
class VYK_API TiffParserBase : public TiffStructureReader
{
public:
    /// The stream stands at the header.
    TiffParserBase(VYKStream& stream, VYKExif& exif);

    bool ParseTiff();

    ByteOrder GetByteOrder() const { return ToByteOrder(machineByteOrder_); }
    const std::map<VYKPropertyID, IfdPlacementInfo>& GetIfdOffsetsInfo() const { return placements_; }

private:
    bool ParseDirectory(const VYKPropertyID& directory, std::uint32_t* nextLink) override;
    bool ParseEntry(const VYKPropertyID& path, const TiffField& entry, IfdPlacementInfo& placement);

    std::map<VYKPropertyID, IfdPlacementInfo> placements_;
};
