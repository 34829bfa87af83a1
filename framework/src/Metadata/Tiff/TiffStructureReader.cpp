/*
 * Reads the directories of a TIFF stream into an Exif store. ParseChain checks the header and
 * follows the links from one top-level directory to the next, while ParseTagAsDirectory and
 * ParsePointedDirectories enter directories whose offsets are already stored as tag values.
 * Callers put the stream at a table first, ReadTable takes it from there, and ReadNextLink puts
 * the stream behind it again. The byte order comes from ReadHeader and decides how tables and
 * values are decoded. A shared budget of bytes and directories bounds what a damaged file can make
 * the reader do.
 */
#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Metadata/Exif/TypedValues.h>
#include <Vyk/Metadata/Tiff/TiffStructureReader.h>
#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Tiff/TiffTable.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <cstring>
#include <unordered_set>

namespace
{

/// What a property takes in the store beside its value.
constexpr std::uint64_t kItemCost = 256;
constexpr std::uint64_t kBytesBesideStream = 16 * 1024 * 1024;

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
    // Offsets in entries count from this position, so the stream must stand at the TIFF header
    // when the reader is made.
    if (!stream.Tell(headerPosition_)) headerPosition_ = 0;
    // With an unknown size of zero, Seek refuses everything but position zero, and ValidateEntry
    // refuses values that do not fit into their entries.
    if (!stream.Size(streamSize_))
    {
        streamSize_ = 0;
        Vyk::LogErrorFmt("{}: failed to get stream size.", name_);
    }
    // Several entries may claim the same bytes, so the sum of all values can far exceed the
    // stream. Twice its size plus a fixed amount leaves room for ordinary files, even small ones:
    // 1 MiB of stream allows 18 MiB.
    budget_->bytes = 2 * streamSize_ + kBytesBesideStream;
}

TiffStructureReader::~TiffStructureReader() = default;

bool TiffStructureReader::CheckStore(const char* operation) const
{
    if (exif_.IsValid()) return true;
    return Vyk::FailFmt("{}::{}: Exif is not valid.", name_, operation);
}

// The end of the stream itself is a valid target. ReadNextLink goes there when a table runs up to
// the end.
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
    if (!ReadTiffHeader(stream_, header))
        return Vyk::FailFmt("{}::ValidateTiffHeader: failed to read the Tiff header.", name_);
    if (!header.IsValid()) return Vyk::FailFmt("{}::ValidateTiffHeader: the Tiff header is invalid.", name_);
    // Tables, inline values and stored values are all decoded by this flag, so the header has to
    // be read before the first directory.
    machineByteOrder_ = header.byteOrder == kTiffLittleEndian;
    firstOffset = header.firstIfdOffset;
    return true;
}

bool TiffStructureReader::IsDirectoryPointer(const VYKPropertyID& tag)
{
    // Top-level directories have paths of one element, so depth 2 means a tag directly in one of
    // them. The same tag inside a sub-directory is not followed.
    return (tag.GetDepth() == 2 && tag.GetTag() == TagNumber::kSubIfds) || tag == Vyk::kExifDirectory ||
           tag == Vyk::kGpsDirectory || tag == Vyk::kInteroperabilityDirectory;
}

TiffStructureReader::ChainResult TiffStructureReader::ParseChain()
{
    std::uint32_t offset = 0;
    if (!ReadHeader(offset))
        return Vyk::FailFmt<ChainResult::Unreachable>("{}::ParseTiff: TIFF header validation failed.", name_);
    std::unordered_set<std::uint32_t> visited;
    // ParseDirectory replaces the offset with the link behind the table, and zero ends the chain.
    // The index becomes the path of the directory. A first offset of zero gives a complete chain
    // without directories.
    for (int index = 0; offset != 0 && index < chainLimit_; ++index)
    {
        // With links 8, 500 and 8 again, the third step stops here. What was read before counts as
        // complete, so a cycle is no failure.
        if (!visited.insert(offset).second)
        {
            Vyk::LogWarningFmt("{}::ParseTiff IFD cycle detected", name_);
            break;
        }
        if (!SeekToOffset(offset))
        {
            constexpr const char* kUnreachable = "{}::ParseTiff Cannot seek to this directory";
            // Some cameras leave out the link behind the last directory.
            if (index > 0)
                Vyk::LogInfoFmt(kUnreachable, name_);
            else
                Vyk::LogErrorFmt(kUnreachable, name_);
            return index == 0 ? ChainResult::Unreachable : ChainResult::Complete;
        }
        // Begins anew for each top-level directory, so the sub-directories of one do not use up
        // the limit of the next.
        directoryCount_ = 0;
        if (!ParseDirectory({index}, &offset)) return ChainResult::DirectoryFailed;
    }
    return ChainResult::Complete;
}

bool TiffStructureReader::ParseTagAsDirectory(const VYKPropertyID& tag)
{
    if (!exif_.IsValid()) return Vyk::FailFmt("{}::ParseTagAsDirectory: Exif is invalid.", name_);
    const VYKPropertyItem* item = nullptr;
    if (!VYKExif_GetPropertyItemReference(&exif_, tag, &item))
        return Vyk::FailFmt("{}::ParseTagAsDirectory: tag {} is not found.", name_, tag.ToString());
    // The offset is read as four bytes, whatever the type of the tag, so a shorter value would be
    // read beyond its end.
    if (!item->value || item->size < sizeof(std::uint32_t))
        return Vyk::FailFmt("{}::ParseTagAsDirectory: the data size of tag {} is less than expected.", name_,
                            tag.ToString());
    // Numbers were brought into the machine's byte order when they were stored, bytes were not.
    const bool isNumber = VYKPropertyType_GetSize(item->type) > 1;
    if (!Seek(ReadUInt32WithByteOrder(item->value, isNumber || machineByteOrder_)))
        return Vyk::FailFmt(
            "{}::ParseTagAsDirectory: failed to seek to the position where tag {} data is stored.", name_,
            tag.ToString());
    directoryCount_ = 0;
    // The link is taken and dropped: a directory reached through a tag does not continue into a
    // chain.
    std::uint32_t nextLink = 0;
    if (ParseDirectory(tag, &nextLink)) return true;
    return Vyk::FailFmt("{}::ParseTagAsDirectory: failed to parse directory {}.", name_, tag.ToString());
}

bool TiffStructureReader::ParsePointedDirectories(const VYKPropertyItem& pointer)
{
    const VYKPropertyID path = pointer.path;
    const std::uint32_t count = VYKPropertyItem_GetCount(&pointer);
    if (count == 0) return Vyk::FailFmt("{}::ParseSubIFD::{} : Empty tag data.", name_, 442);
    // All three types take four bytes per value, on which the stepping through the offsets below
    // relies.
    const bool holdsOffsets = pointer.type == kPropertyTypeLong || pointer.type == kPropertyTypeSLong ||
                              pointer.type == kPropertyTypeIfd;
    if (!pointer.value || !holdsOffsets)
        return Vyk::FailFmt("{}::ParseSubIFD::{} : Failed to get IFD offsets. No data or it's short.", name_,
                            448);
    const bool isList = path.GetTag() == TagNumber::kSubIfds;
    // A list has one directory per offset, stored under the path of the tag plus its index, so
    // three offsets give sub-directories 0, 1 and 2. For other pointers the path itself is the
    // directory and just the first offset counts. A failure ends the loop, but what was stored
    // before it remains.
    for (std::uint32_t i = 0; i < (isList ? count : 1); ++i)
    {
        const std::uint8_t* offset = pointer.value + std::size_t{i} * sizeof(std::uint32_t);
        if (!SeekToOffset(ReadUInt32WithByteOrder(offset, true)))
            return Vyk::FailFmt("{}::ParseSubIFD: failed to push offset before reading tag {}", name_,
                                path.ToString());
        std::uint32_t nextLink = 0;
        if (!ParseDirectory(isList ? path + static_cast<int>(i) : path, isList ? &nextLink : nullptr))
            return Vyk::FailFmt("{}::ParseSubIFD::{} : Failed to parse directory.", name_, 476);
        // The count goes up with every table and not down on return, so it bounds the number of
        // tables since the last reset, not their depth. A long list of siblings can exceed it too.
        if (directoryCount_ > directoryLimit_)
            return Vyk::FailFmt("{}::ParseSubIFD::{} : Too deep recursion while parsing.", name_, 482);
    }
    return true;
}

TiffStructureReader::TableResult TiffStructureReader::ReadTable(const VYKPropertyID& directory, Table& table)
{
    ++directoryCount_;
    // The position is remembered because values are read from elsewhere before ReadNextLink
    // returns to the end of the table.
    if (!CheckStore("ParseDirectory") || !stream_.Tell(table.position)) return TableResult::Unreadable;
    // Unlike directoryCount_, this allowance is not renewed for the next top-level directory.
    if (budget_->directories == 0)
        return Vyk::FailFmt<TableResult::Unreadable>("{}::ParseDirectory: too many directories.", name_);
    --budget_->directories;

    std::vector<std::uint8_t> bytes(kTiffCountSize);
    std::uint64_t readCount = 0;
    // A short read may still report success, so the number of bytes is checked as well.
    if (!stream_.Read(bytes.data(), bytes.size(), readCount) || readCount < bytes.size())
        return Vyk::FailFmt<TableResult::Unreadable>(
            "{}::ParseDirectory: failed to read the count of entries of tag {}", name_, directory.ToString());
    table.count = ReadWithByteOrder<std::uint16_t>(bytes.data(), machineByteOrder_);
    if (table.count > kMostTiffEntries)
        return Vyk::FailFmt<TableResult::TooLarge>("{}::ParseDirectory Too many entries ({}) of tag {}",
                                                   name_, table.count, directory.ToString());

    // Values lie elsewhere, so the whole table is read before the first of them.
    bytes.resize(CalculateTiffTableSize(table.count));
    const std::uint64_t size = bytes.size() - kTiffCountSize;
    // A table that is cut short still counts as read, with the entries that are there;
    // ReadNextLink reports the loss later. Ten entries of 12 bytes and the link make 124 bytes. If
    // 120 arrive, all entries are usable and just the link is missing. After a failed read no byte
    // is trusted, and the table has no entries.
    if (!stream_.Read(&bytes[kTiffCountSize], size, readCount)) readCount = 0;
    table.entries = ReadTiffTable(std::span(bytes).first(kTiffCountSize + readCount), 0, machineByteOrder_);
    // The link is the last thing in the table, so it is valid only if everything arrived.
    if (readCount == size)
        table.nextLink = ReadUInt32WithByteOrder(&bytes[bytes.size() - kTiffLinkSize], machineByteOrder_);
    return TableResult::Read;
}

bool TiffStructureReader::ReadNextLink(const VYKPropertyID& directory, const Table& table,
                                       std::uint32_t* nextLink)
{
    // Comes after the entries that could be read have had their turn, so a truncated table yields
    // its tags although the directory fails.
    if (table.entries.size() < table.count)
        return Vyk::FailFmt("{}::ParseDirectory: failed to read an IFD {} tag entry from the table of tags.",
                            name_, directory.ToString());
    // Some programs leave out the last link when nothing follows the table.
    const std::uint32_t link = table.nextLink.value_or(0);
    if (nextLink)
        *nextLink = link;
    else if (link != 0)
        Vyk::LogInfoFmt("{}::ParseDirectory: subIFD \"{}\" has not null reference to the next IFD.", name_,
                        directory.ToString());
    // A table without its last link would end up to four bytes behind the stream, which Seek
    // refuses, hence the minimum.
    return Seek(std::min(table.position + CalculateTiffTableSize(table.count), streamSize_));
}

bool TiffStructureReader::ValidateEntry(const VYKPropertyID& path, const TiffField& entry) const
{
    constexpr const char* kOperation = "ValidateTagEntry";
    if (entry.count == 0)
        Vyk::LogDebugFmt("{}::{}: tag {} has no data (zero bytes).", name_, kOperation, path.ToString());
    const std::uint64_t size = GetValueSize(entry);
    const std::uint64_t position = headerPosition_ + entry.valueOrOffset;
    // The position is compared first, so that the difference cannot wrap. In a stream of 1000
    // bytes a value of 20 at 990 fails, since 10 are left. A value that fits into its entry needs
    // no such check.
    if (size > kInlineSize && (position > streamSize_ || size > streamSize_ - position))
        return Vyk::FailFmt("{}::{}:{}: validation of {} entry failed due to the size which is too big.",
                            name_, kOperation, 267, path.ToString());
    if (VYKPropertyType_GetSize(entry.type) > 0) return true;
    Vyk::LogInfoFmt("{}::{} unknown type ({})", name_, kOperation, entry.type);
    return false;
}

// Takes the cost of an entry from the budget, or nothing at all if it is too high, so a smaller
// entry may still be paid for afterwards. The fixed part makes entries without data cost something
// as well.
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
        return Vyk::FailFmt("{}::ProcessSingleTag Cannot allocate new tag", name_);
    const std::uint64_t size = item->size;
    // Stays at the full size for values from the entry, so that the memset below has nothing to
    // clear for them.
    std::uint64_t readCount = size;
    bool isRead = true;
    if (size > kInlineSize)
    {
        isRead = SeekToOffset(entry.valueOrOffset) && stream_.Read(item->value, size, readCount);
        if (!isRead) readCount = 0;
    }
    else if (size > 0)
    {
        // The field was decoded as one 32-bit number, which misplaces shorter values of the other
        // byte order. Turning it back restores the bytes of the file: a big-endian short 5 is
        // stored as 00 05 00 00, and its first two bytes are then reversed below like those of any
        // other value.
        const std::uint32_t bytes = ReadUInt32WithByteOrder(&entry.valueOrOffset, machineByteOrder_);
        std::memcpy(item->value, &bytes, size);
    }
    // After a short or failed read the missing part becomes zeros, so the store holds no
    // uninitialized bytes. The item stays in the store even when false is returned.
    std::memset(item->value + readCount, 0, size - readCount);
    // Comes last, since it turns the complete value from the byte order of the file into that of
    // the machine, element by element according to the type.
    if (!machineByteOrder_) ReverseValue(path, item->value, size, item->type);
    if (!isRead)
        Vyk::LogErrorFmt("{}::ReadTagContentsFromStream: failed to read the data of tag {}", name_,
                         path.ToString());
    return isRead;
}
