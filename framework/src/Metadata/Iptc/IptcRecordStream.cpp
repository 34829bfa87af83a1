/*
 * Splits a block of IPTC bytes into records and writes records back. TakeIptcRecords moves the
 * caller's view past each whole record, with ReadRecordSize choosing between two readings of the
 * length. The records are views, so the block must outlive them.
 */
#include "Metadata/Iptc/IptcRecordStream.h"

#include "Foundation/Memory/BigEndian.h"

namespace
{

using Bytes = std::span<const signed char>;

constexpr std::uint8_t kTagMarker = 0x1C;
// The marker, the record, the dataset and two bytes of length.
constexpr std::size_t kHeaderSize = 5;

/// Marks a length that tells how many bytes of length follow.
constexpr std::uint64_t kExtendedLength = 0x8000;

struct RecordSize
{
    std::size_t header;
    std::uint64_t data;

    // The header is compared first, so that the subtraction cannot wrap below zero.
    bool Fits(Bytes bytes) const { return header <= bytes.size() && data <= bytes.size() - header; }

    /// Whether the record ends where another one, padding or nothing follows.
    bool IsPlausible(Bytes bytes) const
    {
        if (!Fits(bytes)) return false;
        const Bytes next = bytes.subspan(header + data);
        return next.empty() || next.front() == 0 || StartsWithIptcRecord(next);
    }
};

RecordSize ReadRecordSize(Bytes bytes)
{
    // A header that does not fit the bytes makes TakeIptcRecords stop here.
    if (bytes.size() < kHeaderSize) return {kHeaderSize, 0};
    const std::uint64_t length = Vyk::ReadBigEndian(bytes.subspan(3, 2));
    const RecordSize plain{kHeaderSize, length};
    if (length < kExtendedLength) return plain;

    // A length of 0x8004 says that four bytes of length follow, which makes a header of nine
    // bytes.
    const std::uint64_t lengthSize = length - kExtendedLength;
    if (lengthSize == 0 || lengthSize > sizeof(std::uint64_t) || lengthSize > bytes.size() - kHeaderSize)
        return plain;
    // The plain reading wins only when it ends at a sensible place and this one does not.
    const RecordSize extended{kHeaderSize + lengthSize,
                              Vyk::ReadBigEndian(bytes.subspan(kHeaderSize, lengthSize))};
    // Older versions of the framework wrote plain lengths up to 65,535.
    return !extended.IsPlausible(bytes) && plain.IsPlausible(bytes) ? plain : extended;
}

}  // namespace

std::vector<IPTCRecord> TakeIptcRecords(Bytes& bytes)
{
    std::vector<IPTCRecord> records;
    while (StartsWithIptcRecord(bytes))
    {
        const RecordSize size = ReadRecordSize(bytes);
        // The cut record stays in the bytes, where the caller can detect it by its marker.
        if (!size.Fits(bytes)) break;
        records.push_back({IPTCRecord::Number(bytes[1], bytes[2]), bytes.subspan(size.header, size.data)});
        bytes = bytes.subspan(size.header + size.data);
    }
    return records;
}

bool StartsWithIptcRecord(Bytes bytes) { return !bytes.empty() && bytes.front() == kTagMarker; }

void AppendIptcRecord(std::vector<signed char>& bytes, const IPTCRecord& record)
{
    const std::size_t size = record.data.size();
    Vyk::AppendBigEndian(kTagMarker, 1, bytes);
    Vyk::AppendBigEndian(record.number.first, 1, bytes);
    Vyk::AppendBigEndian(record.number.second, 1, bytes);
    // From 32,768 bytes on, the length needs the long form: 40,000 is written as 0x8004 and then
    // 0x00009C40.
    if (size >= kExtendedLength) Vyk::AppendBigEndian(kExtendedLength + 4, 2, bytes);
    Vyk::AppendBigEndian(size, size < kExtendedLength ? 2 : 4, bytes);
    bytes.insert(bytes.end(), record.data.begin(), record.data.end());
}
