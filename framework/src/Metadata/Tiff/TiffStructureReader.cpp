#include <Vyk/Metadata/Exif/TypedValues.h>
#include <Vyk/Metadata/Tiff/TiffStructureReader.h>

#include "Foundation/FrameworkLog.h"
#include "Metadata/Tiff/TiffTable.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <cstring>
#include <unordered_set>

namespace
{

constexpr std::uint16_t kMaximumEntries = 512;
constexpr std::uint32_t kEntrySize = 12;
constexpr std::uint32_t kLinkSize = 4;
constexpr int kSubIfds = 330;

/// What a property takes in the store beside its value.
constexpr std::uint64_t kItemCost = 256;
constexpr std::uint64_t kBytesBesideStream = 16 * 1024 * 1024;

constexpr int kWarning = 2;
constexpr int kError = 3;

}  // namespace

TiffStructureReader::TiffStructureReader(const char* name, std::uint32_t directoryLimit, VYKStream& stream,
                                         VYKExif& exif)
    : stream_(stream),
      exif_(exif),
      name_(name),
      directoryLimit_(directoryLimit),
      budget_(std::make_shared<TiffBudget>())
{
    if (!exif.IsValid()) VYKExif_Create(&exif);
    if (!stream.Tell(headerPosition_)) headerPosition_ = 0;
    if (!stream.Size(streamSize_))
    {
        streamSize_ = 0;
        Vyk::LogToFrameworkLegacy(kError, "%s: failed to get stream size.", name_);
    }
    budget_->bytes = 2 * streamSize_ + kBytesBesideStream;
}

TiffStructureReader::~TiffStructureReader() = default;

bool TiffStructureReader::CheckStore(const char* operation) const
{
    if (exif_.IsValid()) return true;
    Vyk::LogToFrameworkLegacy(kError, "%s::%s: Exif is not valid.", name_, operation);
    return false;
}

bool TiffStructureReader::Seek(std::uint64_t position)
{
    // A stream that grows would make room for any offset.
    return position <= streamSize_ &&
           stream_.Seek(static_cast<std::int64_t>(position), VYKStream::kFromStart);
}

bool TiffStructureReader::ReadHeader(std::uint32_t& firstOffset)
{
    if (!CheckStore("ValidateTiffHeader")) return false;
    TiffHeader header;
    if (!DeserializeFromStream(stream_, header, true))
    {
        Vyk::LogToFrameworkLegacy(kError, "%s::ValidateTiffHeader: failed to read the Tiff header.", name_);
        return false;
    }
    if (!header.IsValid())
    {
        Vyk::LogToFrameworkLegacy(kError, "%s::ValidateTiffHeader: the Tiff header is invalid.", name_);
        return false;
    }
    machineByteOrder_ = header.byteOrder == 0x4949;
    firstOffset = header.firstIfdOffset;
    return true;
}

bool TiffStructureReader::IsDirectoryPointer(const VYKPropertyID& tag)
{
    return (tag.GetDepth() == 2 && tag.GetTag() == kSubIfds) || tag == Vyk::kExifDirectory ||
           tag == Vyk::kGpsDirectory || tag == Vyk::kInteroperabilityDirectory;
}

TiffStructureReader::ChainResult TiffStructureReader::ParseChain()
{
    std::uint32_t offset = 0;
    if (!ReadHeader(offset))
    {
        Vyk::LogToFrameworkLegacy(kError, "%s::ParseTiff: TIFF header validation failed.", name_);
        return ChainResult::Unreachable;
    }
    std::unordered_set<std::uint32_t> visited;
    for (int index = 0; offset != 0 && index < chainLimit_; ++index)
    {
        if (!visited.insert(offset).second)
        {
            Vyk::LogToFrameworkLegacy(kWarning, "%s::ParseTiff IFD cycle detected", name_);
            break;
        }
        if (!SeekToOffset(offset))
        {
            Vyk::LogToFrameworkLegacy(kError, "%s::ParseTiff Cannot seek to this directory", name_);
            return index == 0 ? ChainResult::Unreachable : ChainResult::Complete;
        }
        directoryCount_ = 0;
        if (!ParseDirectory({index}, &offset)) return ChainResult::DirectoryFailed;
    }
    return ChainResult::Complete;
}

bool TiffStructureReader::ParseTagAsDirectory(const VYKPropertyID& tag)
{
    if (!exif_.IsValid())
    {
        Vyk::LogToFrameworkLegacy(kError, "%s::ParseTagAsDirectory: Exif is invalid.", name_);
        return false;
    }
    const VYKPropertyItem* item = nullptr;
    if (!VYKExif_GetPropertyItemReference(&exif_, tag, &item))
    {
        Vyk::LogToFrameworkLegacy(kError, "%s::ParseTagAsDirectory: tag %s is not found.", name_,
                                  tag.ToString().c_str());
        return false;
    }
    if (!item->value || item->size < sizeof(std::uint32_t))
    {
        Vyk::LogToFrameworkLegacy(kError,
                                  "%s::ParseTagAsDirectory: the data size of tag %s is less than expected.",
                                  name_, tag.ToString().c_str());
        return false;
    }
    // Numbers were brought into the machine's byte order when they were stored, bytes were not.
    const bool isNumber = VYKPropertyType_GetSize(item->type) > 1;
    if (!Seek(ReadUInt32WithByteOrder(item->value, isNumber || machineByteOrder_)))
    {
        Vyk::LogToFrameworkLegacy(
            kError, "%s::ParseTagAsDirectory: failed to seek to the position where tag %s data is stored.",
            name_, tag.ToString().c_str());
        return false;
    }
    directoryCount_ = 0;
    std::uint32_t nextLink = 0;
    if (ParseDirectory(tag, &nextLink)) return true;
    Vyk::LogToFrameworkLegacy(kError, "%s::ParseTagAsDirectory: failed to parse directory %s.", name_,
                              tag.ToString().c_str());
    return false;
}

bool TiffStructureReader::ParsePointedDirectories(const VYKPropertyItem& pointer)
{
    const VYKPropertyID path = pointer.path;
    const std::uint32_t count = VYKPropertyItem_GetCount(&pointer);
    if (count == 0)
    {
        Vyk::LogToFrameworkLegacy(kError, "%s::ParseSubIFD::%d : Empty tag data.", name_, 442);
        return false;
    }
    if (!pointer.value || (pointer.type != kPropertyTypeLong && pointer.type != kPropertyTypeIfd))
    {
        Vyk::LogToFrameworkLegacy(
            kError, "%s::ParseSubIFD::%d : Failed to get IFD offsets. No data or it's short.", name_, 448);
        return false;
    }
    const bool isList = path.GetTag() == kSubIfds;
    for (std::uint32_t i = 0; i < (isList ? count : 1); ++i)
    {
        const std::uint8_t* offset = pointer.value + std::size_t{i} * sizeof(std::uint32_t);
        if (!SeekToOffset(ReadUInt32WithByteOrder(offset, true)))
        {
            Vyk::LogToFrameworkLegacy(kError, "%s::ParseSubIFD: failed to push offset before reading tag %s",
                                      name_, path.ToString().c_str());
            return false;
        }
        std::uint32_t nextLink = 0;
        if (!ParseDirectory(isList ? path + static_cast<int>(i) : path, isList ? &nextLink : nullptr))
        {
            Vyk::LogToFrameworkLegacy(kError, "%s::ParseSubIFD::%d : Failed to parse directory.", name_, 476);
            return false;
        }
        if (directoryCount_ > directoryLimit_)
        {
            Vyk::LogToFrameworkLegacy(kError, "%s::ParseSubIFD::%d : Too deep recursion while parsing.",
                                      name_, 482);
            return false;
        }
    }
    return true;
}

TiffStructureReader::TableResult TiffStructureReader::ReadTable(const VYKPropertyID& directory, Table& table)
{
    ++directoryCount_;
    if (!CheckStore("ParseDirectory") || !stream_.Tell(table.position)) return TableResult::Unreadable;
    if (budget_->directories == 0)
    {
        Vyk::LogErrorFmt("{}::ParseDirectory: too many directories.", name_);
        return TableResult::Unreadable;
    }
    --budget_->directories;

    std::uint64_t readCount = 0;
    if (!stream_.Read(&table.count, sizeof(table.count), readCount) || readCount < sizeof(table.count))
    {
        Vyk::LogToFrameworkLegacy(kError, "%s::ParseDirectory: failed to read the count of entries of tag %s",
                                  name_, directory.ToString().c_str());
        return TableResult::Unreadable;
    }
    if (!machineByteOrder_) table.count = __builtin_bswap16(table.count);
    if (table.count > kMaximumEntries)
    {
        Vyk::LogToFrameworkLegacy(kError, "%s::ParseDirectory Too many entries (%u) of tag %s", name_,
                                  table.count, directory.ToString().c_str());
        return TableResult::TooLarge;
    }

    // Values lie elsewhere, so the whole table is read before the first of them.
    const std::uint32_t entriesSize = table.count * kEntrySize;
    std::vector<std::uint8_t> bytes(entriesSize + kLinkSize);
    if (!stream_.Read(bytes.data(), bytes.size(), readCount)) readCount = 0;
    VYKStreamBuffer buffer(bytes.data(), readCount);
    table.entries.resize(std::min<std::uint64_t>(table.count, readCount / kEntrySize));
    for (TiffField& entry : table.entries)
        DeserializeFromStream(buffer, entry, machineByteOrder_);
    std::uint32_t link = 0;
    if (readCount == bytes.size() && ReadUInt32FromStreamWithByteOrder(buffer, link, machineByteOrder_))
        table.nextLink = link;
    return TableResult::Read;
}

bool TiffStructureReader::ReadNextLink(const VYKPropertyID& directory, const Table& table,
                                       std::uint32_t* nextLink)
{
    if (table.entries.size() < table.count)
    {
        Vyk::LogToFrameworkLegacy(
            kError, "%s::ParseDirectory: failed to read an IFD %s tag entry from the table of tags.", name_,
            directory.ToString().c_str());
        return false;
    }
    const std::uint64_t tableEnd = table.position + sizeof(table.count) + table.count * kEntrySize;
    if (directory == Vyk::kMakerNoteDirectory && tableEnd >= streamSize_) return Seek(streamSize_);
    if (!table.nextLink)
    {
        Vyk::LogToFrameworkLegacy(kError, "%s::ParseDirectory: failed to read IFD offset value.", name_);
        return false;
    }
    if (nextLink)
        *nextLink = *table.nextLink;
    else if (*table.nextLink != 0)
        Vyk::LogToFrameworkLegacy(kWarning,
                                  "%s::ParseDirectory: subIFD \"%s\" has not null reference to the next IFD.",
                                  name_, directory.ToString().c_str());
    return Seek(tableEnd + kLinkSize);
}

bool TiffStructureReader::ValidateEntry(const VYKPropertyID& path, const TiffField& entry) const
{
    constexpr const char* kOperation = "ValidateTagEntry";
    if (entry.count == 0)
        Vyk::LogDebugFmt("{}::{}: tag {} has no data (zero bytes).", name_, kOperation, path.ToString());
    const std::uint64_t size = GetValueSize(entry);
    const std::uint64_t position = headerPosition_ + entry.valueOrOffset;
    if (size > kInlineSize && (position > streamSize_ || size > streamSize_ - position))
    {
        Vyk::LogToFrameworkLegacy(
            kError, "%s::%s:%d: validation of %s entry failed due to the size which is too big.", name_,
            kOperation, 267, path.ToString().c_str());
        return false;
    }
    if (VYKPropertyType_GetSize(entry.type) > 0) return true;
    Vyk::LogInfoFmt("{}::{} unknown type ({})", name_, kOperation, entry.type);
    return false;
}

bool TiffStructureReader::Afford(const TiffField& entry)
{
    const std::uint64_t cost = GetValueSize(entry) + kItemCost;
    if (cost > budget_->bytes) return false;
    budget_->bytes -= cost;
    return true;
}

bool TiffStructureReader::StoreValue(const VYKPropertyID& path, const TiffField& entry,
                                     const VYKPropertyItem*& item)
{
    if (!VYKExif_AddNewPropertyItem(&exif_, path, entry.type, entry.count, &item))
    {
        Vyk::LogToFrameworkLegacy(kError, "%s::ProcessSingleTag Cannot allocate new tag", name_);
        return false;
    }
    const std::uint64_t size = item->size;
    std::uint64_t readCount = size;
    bool isRead = true;
    if (size > kInlineSize)
    {
        isRead = SeekToOffset(entry.valueOrOffset) && stream_.Read(item->value, size, readCount);
        if (!isRead) readCount = 0;
    }
    else if (size > 0)
    {
        const std::uint32_t bytes = ReadUInt32WithByteOrder(&entry.valueOrOffset, machineByteOrder_);
        std::memcpy(item->value, &bytes, size);
    }
    std::memset(item->value + readCount, 0, size - readCount);
    if (!machineByteOrder_ && !KeepsFileOrder(path)) ReverseNumbers(item->value, size, item->type);
    if (!isRead)
        Vyk::LogToFrameworkLegacy(kError, "%s::ReadTagContentsFromStream: failed to read the data of tag %s",
                                  name_, path.ToString().c_str());
    return isRead;
}
