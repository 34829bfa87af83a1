#include "Metadata/MakerNotes/MakerNoteCodecCommon.h"

#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/TypedValues.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>
#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include "Foundation/Log/FileLog.h"
#include "Metadata/Exif/PropertyTree.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/MakerNotes/PrivateDataHeader.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <cstring>

namespace
{

constexpr unsigned int kMaximumDepth = 4;

bool LogError(const char* function, const char* text)
{
    return Vyk::FailFmt("VYKMakerNoteCodec_Common::{}: {}", function, text);
}

}  // namespace

bool VYKMakerNoteCodec_Common::Decode(unsigned int* result, const Testable* cancel)
{
    Reset();
    if (!PrepareMakernoteBinaryBlockBuffer(cancel))
    {
        Vyk::LogDebugFmt("{}: couldn't extract the MakerNote raw data (no maker note ?).",
                         "VYKMakerNoteCodec_Common::Decode");
        return false;
    }
    makerNotePath_ = Vyk::kMakerNoteDirectory;
    return DecodeInternal(result, cancel);
}

bool VYKMakerNoteCodec_Common::DecodeBuffer(void* data, unsigned int size, VYKPropertyID path,
                                            unsigned int* result)
{
    Reset();
    SetMakerNoteBufferSource(data, size, 0, 0, 0);
    makerNotePath_ = std::move(path);
    return DecodeInternal(result, nullptr);
}

bool VYKMakerNoteCodec_Common::DecodeInternal(unsigned int* result, const Testable* cancel)
{
    // Makers have more kinds of notes than we decode, and some cut their own.
    constexpr const char* kUnknown = "VYKMakerNoteCodec_Common::{}: {}";
    if (!ReadAndCheckHeader())
        return Vyk::NoteFmt(kUnknown, __func__, "checking the makernote header failed.");
    dataStart_ = current_;
    decodeResult_ = 0;
    if (!Parse()) return Vyk::NoteFmt(kUnknown, __func__, "failed to parse the MakerNote data.");
    if (!PostDecode(cancel)) return LogError(__func__, "failed to carry out post-decode actions.");
    if (result) *result = decodeResult_;
    return true;
}

void VYKMakerNoteCodec_Common::Reset()
{
    InitBufferProperties();
    dataStart_ = nullptr;
    decodeResult_ = 0;
    ifdRecords_.clear();
    budget_.reset();
    visitedOffsets_.clear();
}

void VYKMakerNoteCodec_Common::InitBufferProperties() { SetMakerNoteBufferSource(nullptr, 0, 0, 0, 0); }

void VYKMakerNoteCodec_Common::SetMakerNoteBufferSource(void* data, unsigned int size, unsigned int flags,
                                                        unsigned short byteOrder, int adjustment)
{
    bufferStart_ = current_ = static_cast<std::uint8_t*>(data);
    bufferSize_ = size;
    remaining_ = static_cast<std::int32_t>(size);
    flags_ = flags;
    byteOrder_ = byteOrder;
    littleEndian_ = byteOrder == kTiffLittleEndian;
    adjustmentOffset_ = adjustment;
}

bool VYKMakerNoteCodec_Common::PrepareMakernoteBinaryBlockBuffer(const Testable*)
{
    InitBufferProperties();
    // This program keeps the camera's maker note in the private data of its DNG files.
    const VYKPropertyItem* software = FindTagBytes(exif_, Tags::kSoftware);
    if (software && VYKPropertyItem_CompareString(*software, "Photo Supreme"))
        return PrepareBufferFromPrivateDataTag() || PrepareBufferFromMakerNoteTag();
    return PrepareBufferFromMakerNoteTag() || PrepareBufferFromPrivateDataTag();
}

bool VYKMakerNoteCodec_Common::PrepareBufferFromMakerNoteTag()
{
    const VYKPropertyItem* item = FindTagBytes(exif_, Vyk::kMakerNoteDirectory);
    if (item) SetMakerNoteBufferSource(item->value, item->size, 0, 0, 0);
    return item != nullptr;
}

bool VYKMakerNoteCodec_Common::PrepareBufferFromPrivateDataTag()
{
    const VYKPropertyItem* item = FindTagBytes(exif_, Tags::kDngPrivateData);
    if (!item) return false;
    VYKStreamBuffer stream(item->value, item->size);
    PrivateDataHeader header;
    if (!header.Read(stream))
        return Vyk::FailFmt("{}::{} : Failed to read private data header.",
                            "VYKMakerNoteCodec_Common::PrepareBufferFromPrivateDataTag", 558);
    if (!header.CheckIdentifier("Adobe", "MakN"))
    {
        SetMakerNoteBufferSource(item->value, item->size, 0, 0, 0);
        return true;
    }
    SetMakerNoteBufferSource(item->value + header.GetHeaderSize(), header.GetMakerNoteSize(item->size),
                             kByteOrderSettled, header.GetByteOrder(), 0);
    // Where the file has a maker note in its own tag too, that one is saved, and keeps its place.
    return FindTagBytes(exif_, Vyk::kMakerNoteDirectory) ||
           exif_.SetTagValue(Tags::kParsedMakerNoteOffset, header.GetMakerNoteOffset());
}

bool VYKMakerNoteCodec_Common::Parse()
{
    try
    {
        return EstimateByteOrder() && EstimateAdjustmentOffset() &&
               SetIntegerTag(Tags::kParsedMakerNoteByteOrder, byteOrder_) &&
               SetIntegerTag(Tags::kParsedMakerNoteDataOffset, adjustmentOffset_) &&
               ((flags_ & kParsesNothing) != 0 || ParseMainDirectory());
    }
    catch (...)
    {
        return LogError(__func__, "an exception occurred while parsing Makernote.");
    }
}

bool VYKMakerNoteCodec_Common::StoreMakerNote()
{
    if (FindTagBytes(exif_, Vyk::kMakerNoteDirectory)) return true;
    const Vyk::ByteArray bytes(bufferStart_, static_cast<int>(bufferSize_));
    return exif_.SetTagValue(Vyk::kMakerNoteDirectory, Vyk::Value(bytes)) ||
           LogError("Parse", "failed to set Makernote tag.");
}

bool VYKMakerNoteCodec_Common::ParseMainDirectory()
{
    if (!StoreMakerNote()) return false;
    if (ParseNewTiffIFD(makerNotePath_, static_cast<int>(CursorOffset()))) return true;
    return Vyk::NoteFmt("{}: failed to parse IFD {}", "VYKMakerNoteCodec_Common::Parse",
                        makerNotePath_.ToString());
}

bool VYKMakerNoteCodec_Common::SetIntegerTag(const VYKPropertyID& path, int value)
{
    if (exif_.SetTagValue(path, Vyk::Value(value))) return true;
    return Vyk::FailFmt("{}: failed to set tag {}.", "VYKMakerNoteCodec_Common::Parse", path.ToString());
}

bool VYKMakerNoteCodec_Common::EstimateByteOrder()
{
    if (flags_ & kByteOrderSettled) return true;
    if (remaining_ < kTiffCountSize) return false;
    littleEndian_ = IsTiffTableLittleEndian(GetRest(), 0, littleEndian_);
    byteOrder_ = GetByteOrderMark(littleEndian_);
    const auto count = ReadWithByteOrder<std::uint16_t>(current_, littleEndian_);
    if (kTiffCountSize + count * kTiffEntrySize > remaining_) return false;
    flags_ |= kByteOrderSettled;
    return true;
}

bool VYKMakerNoteCodec_Common::EstimateAdjustmentOffset()
{
    constexpr std::int64_t kLeicaMGap = 114;
    if (flags_ & kAdjustmentSettled) return true;
    if (remaining_ < kTiffCountSize) return true;

    const auto count = ReadWithByteOrder<std::uint16_t>(current_, littleEndian_);
    std::int64_t tableEnd = CalculateTiffTableSize(count);
    if (body_ == LeicaM) tableEnd += kLeicaMGap;
    if (tableEnd >= remaining_) return true;

    std::optional<std::uint32_t> smallestOffset;
    for (const TiffField& entry : ReadTiffTable(GetRest(), 0, littleEndian_))
        if (GetValueSize(entry) > kInlineSize && entry.valueOrOffset != 0)  // else it is unused
            smallestOffset = std::min(smallestOffset.value_or(UINT32_MAX), entry.valueOrOffset);
    // The first value is taken to follow the table.
    if (smallestOffset)
    {
        adjustmentOffset_ = static_cast<std::int32_t>(*smallestOffset - tableEnd);
        flags_ |= kAdjustmentSettled;
    }
    return CorrectDataOffset();
}

int VYKMakerNoteCodec_Common::EstimateSubtagOffset(int offset, int& first, int& second) const
{
    first = second = adjustmentOffset_;
    return offset - adjustmentOffset_;
}

bool VYKMakerNoteCodec_Common::ParseNewTiffIFD(const VYKPropertyID& path, int offset)
{
    if (!bufferStart_) return false;
    if (depth_ >= kMaximumDepth)
    {
        Vyk::LogWarningFmt("{}: directory {} lies too deep.", "VYKMakerNoteCodec_Common::ParseNewTiffIFD",
                           path.ToString());
        return true;
    }
    const std::int32_t adjustment = adjustmentOffset_;
    const bool isSubIfd = IsSubIFD(path);
    if (isSubIfd)
    {
        int first = 0;
        int second = adjustment;
        const int estimate = EstimateSubtagOffset(offset, first, second);
        const bool countsFromCursor = first == second && first != 0 && estimate != offset;
        if (!countsFromCursor) adjustmentOffset_ = first;
        offset = countsFromCursor ? static_cast<int>(CursorOffset()) + estimate : estimate;
    }
    ++depth_;
    const bool isParsed = (!isSubIfd || HoldsTableAt(offset)) && ParseDirectoryAt(path, offset);
    --depth_;
    if (isSubIfd) adjustmentOffset_ = adjustment;
    return isParsed;
}

bool VYKMakerNoteCodec_Common::HoldsTableAt(std::int64_t offset) const
{
    if (offset < 0 || offset + kTiffCountSize > bufferSize_) return false;
    const auto count = ReadWithByteOrder<std::uint16_t>(bufferStart_ + offset, littleEndian_);
    return offset + CalculateTiffTableSize(count) <= bufferSize_;
}

bool VYKMakerNoteCodec_Common::ParseDirectoryAt(const VYKPropertyID& path, int offset)
{
    if (offset < 0 || static_cast<std::uint32_t>(offset) > bufferSize_) return false;
    if (!visitedOffsets_.insert(offset).second) return true;

    VYKStreamBuffer stream(bufferStart_, bufferSize_);
    TiffParser parser(stream, exif_, this);
    if (!budget_) budget_ = parser.GetBudget();
    parser.SetBudget(budget_);
    if (!filters_.empty() && !parser.SetFilters(filters_))
        return Vyk::FailFmt("{}: Failed to set filter.", "VYKMakerNoteCodec_Common::ParseNewTiffIFD");
    parser.SetInitialStreamPos(CursorOffset() - static_cast<std::int64_t>(adjustmentOffset_));
    return parser.ParseSpecialTagAsDirectory(path, littleEndian_, static_cast<std::uint32_t>(offset));
}

MakernoteTagDataValidateStatus VYKMakerNoteCodec_Common::ValidateTagEntryData(const TiffField& field,
                                                                              std::uint64_t minimum) const
{
    using Status = MakernoteTagDataValidateStatus;
    const std::int64_t start = static_cast<std::int64_t>(field.valueOrOffset) - adjustmentOffset_ +
                               static_cast<std::int64_t>(CursorOffset());
    if (current_ < bufferStart_ || start < static_cast<std::int64_t>(minimum)) return Status::BeforeData;
    if (start >= bufferSize_) return Status::BehindData;
    const std::uint64_t available = bufferSize_ - static_cast<std::uint64_t>(start);
    return GetValueSize(field) > available ? Status::TooLong : Status::Valid;
}

bool VYKMakerNoteCodec_Common::CompareCurrent(const char* text, int length) const
{
    return current_ && text && length >= 1 && length <= remaining_ &&
           std::memcmp(current_, text, static_cast<std::size_t>(length)) == 0;
}

bool VYKMakerNoteCodec_Common::CompareAndMoveCurrent(const char* text, unsigned int length)
{
    return CompareCurrent(text, static_cast<int>(length)) && MoveCurrent(static_cast<int>(length));
}

bool VYKMakerNoteCodec_Common::MoveCurrent(int count)
{
    if (!current_ || remaining_ < count) return false;
    current_ += count;
    remaining_ -= count;
    return true;
}

std::vector<const VYKPropertyItem*> VYKMakerNoteCodec_Common::GetAllMakerNoteItems() const
{
    std::vector<const VYKPropertyItem*> items;
    const auto collect = [&](const VYKPropertyID& path, const VYKExif& exif) {
        const VYKPropertyItem* item = nullptr;
        if (VYKExif_GetPropertyItemReference(&exif, path, &item)) items.push_back(item);
        return true;
    };
    if (exif_.EnumerateTags(VYKExif::kMakerNoteTags, collect)) return items;
    LogError(__func__, "failed to enumerate makernote property items");
    return {};
}
