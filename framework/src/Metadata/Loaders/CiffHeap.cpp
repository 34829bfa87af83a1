/*
 * Reads the tree of records in a CIFF file into the metadata store. Each heap ends with the offset
 * of its table; HeapReader reads the table, then follows every record to inline data, to data
 * elsewhere in the heap or to a heap inside it. Store gives the bytes a type and either a maker
 * note tag or a place below the caller's path. FindCiffRecord works on its own and looks only
 * through the outermost table.
 */
#include "Metadata/Loaders/CiffHeap.h"

#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Streams/Archives.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <array>
#include <iterator>

namespace
{

// A record's tag says where its data lies, what it is, and what it tells.

constexpr std::uint16_t kIsInline = 0x4000;
// The code includes the bits of the kind. For the tag 0x5029 the data is inline, the code is
// 0x1029 and the kind 0x1000, so eight bytes hold four shorts, stored as maker note tag 2.
constexpr std::uint16_t kCode = 0x3FFF;
constexpr std::uint16_t kKind = 0x3800;
constexpr std::uint16_t kImage = 0x2000;

constexpr std::uint32_t kInlineDataSize = 8;
constexpr std::uint32_t kOffsetSize = 4;

struct Row
{
    int code;
    int makerNoteTag;
};

// Pairs a record's code with the maker note tag that has the same content. Codes not listed here
// are kept under their own number.
constexpr Row kMakerNoteTags[] = {
    {0x080B, 7},   {0x0810, 9},   {0x0815, 6},   {0x1028, 3},   {0x1029, 2},   {0x102A, 4},
    {0x102D, 1},   {0x1031, 224}, {0x1033, 15},  {0x1038, 18},  {0x1039, 19},  {0x1093, 147},
    {0x10A8, 168}, {0x10A9, 169}, {0x10AA, 170}, {0x10AD, 173}, {0x10AE, 174}, {0x10AF, 175},
    {0x10B4, 180}, {0x10B5, 181}, {0x10C0, 192}, {0x10C1, 193}, {0x10C2, 194}, {0x183B, 21},
};

std::uint16_t GetType(std::uint16_t kind)
{
    switch (kind)
    {
        case 0x0800: return kPropertyTypeAscii;
        case 0x1000: return kPropertyTypeShort;
        case 0x1800: return kPropertyTypeLong;
        default: return kPropertyTypeUndefined;
    }
}

bool IsHeap(std::uint16_t kind) { return kind == 0x2800 || kind == 0x3000; }

// One reader serves the whole tree, so the limits on records and bytes are shared by all its heaps
// and do not start again in a nested one.
class HeapReader
{
public:
    HeapReader(VYKStream& stream, bool littleEndian, const VYKPropertyID& path, VYKExif& exif)
        : stream_(stream), littleEndian_(littleEndian), path_(path), exif_(exif)
    {
    }

    bool Read(std::uint64_t start, std::uint64_t size, int depth);

private:
    struct Record
    {
        std::uint16_t tag = 0;
        std::array<std::uint8_t, kInlineDataSize> data{};  ///< or the size and the offset of the data
    };

    void ReadRecord(const Record& record, std::uint64_t heapStart, std::uint64_t heapSize, int depth);
    void Store(std::uint16_t code, std::vector<signed char> bytes);

    VYKStream& stream_;
    const bool littleEndian_;
    const VYKPropertyID path_;
    VYKExif& exif_;

    // Heaps may share records, so the size of the file bounds neither.
    int recordsLeft_ = 4096;
    // Only data outside the records counts against this limit of 16 MiB; inline data is bounded by
    // the number of records.
    std::uint64_t bytesLeft_ = 16 * 1024 * 1024;
};

bool HeapReader::Read(std::uint64_t start, std::uint64_t size, int depth)
{
    constexpr int kMaximumDepth = 8;
    // The size must hold the offset at the end, or the read below would begin before the heap. The
    // outermost heap has depth 0.
    if (size < kOffsetSize || depth > kMaximumDepth) return false;
    std::uint32_t tableOffset = 0;
    // Offsets count from the start of the heap. With start 26 and size 1000 the offset is read at
    // 1022, and a value of 900 puts the table at 926.
    ReadVYKStreamArchive(stream_, littleEndian_, start + size - kOffsetSize)(tableOffset);
    if (tableOffset >= size) return false;

    ReadVYKStreamArchive archive(stream_, littleEndian_, start + tableOffset);
    std::uint16_t count = 0;
    archive(count);
    // A count beyond what is left of the limit is cut, and the records past it are ignored.
    std::vector<Record> records(std::min<int>(count, recordsLeft_));
    recordsLeft_ -= static_cast<int>(records.size());
    // The whole table is read before any record is followed, because following one moves the
    // shared stream.
    for (Record& record : records)
    {
        archive(record.tag);
        archive.ReadBytes(record.data.data(), record.data.size());
    }
    for (const Record& record : records)
        ReadRecord(record, start, size, depth);
    return true;
}

void HeapReader::ReadRecord(const Record& record, std::uint64_t heapStart, std::uint64_t heapSize, int depth)
{
    const std::uint16_t code = record.tag & kCode;
    if (record.tag & kIsInline) return Store(code, {record.data.begin(), record.data.end()});

    VYKStreamBuffer position(record.data.data(), record.data.size());
    std::uint32_t size = 0;
    std::uint32_t offset = 0;
    // For data that is not inline the same eight bytes hold first the size, then the offset, in
    // the byte order of the file.
    ReadVYKStreamArchive(position, littleEndian_)(size, offset);
    const std::uint16_t kind = code & kKind;
    // The sum is taken in 64 bits so that a huge offset cannot wrap back into the heap. Such a
    // record is skipped and the others are still read.
    if (kind == kImage || std::uint64_t{offset} + size > heapSize) return;
    if (IsHeap(kind))
    {
        // The result is ignored, so a nested heap without a usable table does not fail the outer
        // one. A failed read does end it all, as its exception passes through to ReadCiffHeap.
        Read(heapStart + offset, size, depth + 1);
        return;
    }
    // Too large a record is skipped without using up the limit, so smaller ones after it may still
    // fit.
    if (size > bytesLeft_) return;
    bytesLeft_ -= size;
    Store(code, ReadVYKStreamArchive(stream_, littleEndian_, heapStart + offset).ReadBytes(size));
}

void HeapReader::Store(std::uint16_t code, std::vector<signed char> bytes)
{
    const std::uint16_t type = GetType(code & kKind);
    // Cuts the data to whole values: 7 bytes of shorts become 6. Data shorter than one value is
    // dropped.
    bytes.resize(bytes.size() / VYKPropertyType_GetSize(type) * VYKPropertyType_GetSize(type));
    if (bytes.empty()) return;
    // Numbers from a big-endian file are turned round, so the store gets the same byte order from
    // both kinds of file.
    if (!littleEndian_) ReverseNumbers(reinterpret_cast<std::uint8_t*>(bytes.data()), bytes.size(), type);

    const auto* const row = std::ranges::find(kMakerNoteTags, code, &Row::code);
    if (row == std::end(kMakerNoteTags))
    {
        Vyk::LogDebugFmt("{}::{} : Failed to find code {} in the CIFF table.", "GetEXIFCorr", 141, code);
        exif_.SetRawTagValue(path_ + code, type, bytes);
        return;
    }
    // What follows the end of a text is left over from another one.
    if (type == kPropertyTypeAscii)
    {
        // The text ends at its first zero and gets exactly one back: "AB", zero, "xy" is stored as
        // "AB" and a zero. A text without a zero keeps all its characters.
        bytes.resize(std::ranges::find(bytes, '\0') - bytes.begin());
        bytes.push_back('\0');
    }
    exif_.SetRawTagValue(Vyk::kMakerNoteDirectory + row->makerNoteTag, type, bytes);
}

}  // namespace

bool ReadCiffHeap(VYKStream& stream, std::uint64_t start, std::uint64_t size, bool littleEndian,
                  const VYKPropertyID& path, VYKExif& exif)
{
    try
    {
        // Values stored before a failed read stay in the store, even though the result is then
        // false.
        return HeapReader(stream, littleEndian, path, exif).Read(start, size, 0);
    }
    catch (const std::ios_base::failure& error)
    {
        return Vyk::FailFmt("{}: {}", __func__, error.what());
    }
}

std::optional<std::uint64_t> FindCiffRecord(VYKStream& stream, std::uint16_t tag)
{
    try
    {
        std::uint16_t byteOrder = 0;
        ReadVYKStreamArchive archive(stream, true, 0);
        archive(byteOrder);
        // The mark at the start of the file sets the byte order of everything read after it, so it
        // must come first.
        archive.SetByteOrder(byteOrder == kTiffLittleEndian);
        std::uint32_t start = 0;
        std::uint32_t tableOffset = 0;
        archive(start);
        // The outermost heap runs to the end of the file, so the offset of its table is in the
        // last four bytes.
        if (!stream.Seek(-std::int64_t{kOffsetSize}, VYKStream::kFromEnd)) return std::nullopt;
        archive(tableOffset);
        if (!stream.Seek(std::int64_t{start} + tableOffset, VYKStream::kFromStart)) return std::nullopt;
        std::uint16_t count = 0;
        archive(count);
        for (; count > 0; --count)
        {
            std::uint16_t recordTag = 0;
            std::uint32_t size = 0;
            std::uint32_t offset = 0;
            archive(recordTag, size, offset);
            // The whole tag is compared, including the bit for inline data that Store never sees.
            // The first match wins, and its offset counts from the start of the heap.
            if (recordTag == tag) return std::uint64_t{start} + offset;
        }
    }
    catch (const std::ios_base::failure& error)
    {
        Vyk::LogErrorFmt("{}: {}", __func__, error.what());
    }
    return std::nullopt;
}
