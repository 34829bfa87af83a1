#include <Vyk/Metadata/Tiff/TiffPlacementParser.h>
#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Tiff/TiffTable.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace
{

constexpr std::uint32_t kDirectoryLimit = 32;

/// Whether a reader needs the tag to find and decode the pixels.
bool DescribesPixels(const VYKPropertyID& directory, int tag)
{
    static constexpr std::pair<int, int> kRanges[] = {
        {254, 259},      // kind of image, size, depth, compression
        {262, 262},      // photometric interpretation
        {266, 266},      // fill order
        {273, 273},      // strips
        {277, 279},      // samples, strips
        {284, 284},      // planes
        {292, 293},      // fax options
        {317, 317},      // predictor
        {320, 325},      // palette, tiles
        {330, 330},      // further images
        {338, 339},      // extra samples, sample format
        {347, 347},      // JPEG tables
        {512, 521},      // old-style JPEG
        {529, 530},      // YCbCr
        {532, 532},      // its black and white
        {33421, 33422},  // mosaic
        {50706, 52547},  // DNG
    };
    const bool isImage = !directory.isChildOf(Vyk::kExifDirectory, true) && directory != Vyk::kGpsDirectory;
    return isImage && std::ranges::any_of(kRanges, [tag](const auto& range) {
               return tag >= range.first && tag <= range.second;
           });
}

}  // namespace

TiffParserBase::TiffParserBase(VYKStream& stream, VYKExif& exif)
    : TiffStructureReader("TiffParserBase", kDirectoryLimit, stream, exif)
{
}

bool TiffParserBase::ParseTiff()
{
    const ChainResult result = ParseChain();
    if (result == ChainResult::DirectoryFailed)
        Vyk::LogErrorFmt("{}: Failed to parse directory.", VYK_FUNCTION);
    return result == ChainResult::Complete;
}

bool TiffParserBase::ParseDirectory(const VYKPropertyID& directory, std::uint32_t* nextLink)
{
    Table table;
    if (ReadTable(directory, table) != TableResult::Read) return false;

    IfdPlacementInfo placement;
    placement.offset = static_cast<std::uint32_t>(table.position);
    placement.size = CalculateTiffTableSize(table.count);
    std::map<int, std::vector<signed char>> pixelTags;
    for (const TiffField& entry : table.entries)
    {
        const VYKPropertyID path = directory + entry.tag;
        if (!ValidateEntry(path, entry))
            return Vyk::FailFmt("{}: Bad tag entry {}.", VYK_FUNCTION, directory.ToString());
        if (entry.count > 0 && !ParseEntry(path, entry, placement)) return false;
        if (!DescribesPixels(directory, entry.tag)) continue;
        // Only the last one would be written again, and readers take the first.
        const auto value = entry.count > 0 ? exif_.GetRawTagValue(path) : std::vector<signed char>();
        if (pixelTags.try_emplace(entry.tag, value).first->second != value)
            return Vyk::FailFmt("{}: Tag {} is listed twice, with different values.", VYK_FUNCTION,
                                path.ToString());
    }
    if (!ReadNextLink(directory, table, nextLink)) return false;
    placement.nextIfdOffset = table.nextLink.value_or(0);
    placements_[directory] = std::move(placement);
    return true;
}

bool TiffParserBase::ParseEntry(const VYKPropertyID& path, const TiffField& entry,
                                IfdPlacementInfo& placement)
{
    constexpr const char* kOperation = "TiffParserBase::ParseDirectory";
    const VYKPropertyItem* item = nullptr;
    if (!Afford(entry) || !StoreValue(path, entry, item))
        return Vyk::FailFmt("{}: failed to process tag {}.", kOperation, path.ToString());
    if (item->size > kInlineSize) placement.items[path] = {entry.valueOrOffset, item->size};
    if (!IsDirectoryPointer(path) || ParsePointedDirectories(*item)) return true;
    return Vyk::FailFmt("{} : Failed to parse SubIFD {}.", kOperation, path.ToString());
}
