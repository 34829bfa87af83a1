/*
 * Reads TIFF-style headers and tag directories from a stream and returns tag values as bytes, text
 * or numbers. The header gives the byte order and the base of all offsets; the directory
 * constructor then reads the entry table but not values stored elsewhere. A getter finds its entry
 * and reads the value from the stream at each call. GetInteger builds on GetIntegers and that on
 * GetNumbers, so the limits and errors of the lower ones hold for the upper ones.
 */
#include "Platform/Dng/DngDirectory.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>

#include "Platform/Dng/DngError.h"
#include "Platform/Dng/DngStream.h"

#include <algorithm>
#include <array>
#include <limits>

inline namespace VykDng
{

namespace
{

// The type codes as they stand in the file. They are also the indices of kSizes, so a new type
// needs its size there.
enum TagType : std::uint16_t
{
    kByte = 1,
    kAscii = 2,
    kShort = 3,
    kLong = 4,
    kRational = 5,
    kSignedByte = 6,
    kUndefined = 7,
    kSignedShort = 8,
    kSignedLong = 9,
    kSignedRational = 10,
    kFloat = 11,
    kDouble = 12,
    kIfd = 13,
};

/// Bytes of one value by type; 0 for an unknown one.
constexpr std::array<std::uint8_t, 14> kSizes = {0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8, 4};

// Numerator first, then denominator, each four bytes for the types used here. A zero denominator
// gives 0 instead of infinity or NaN.
template <class Number>
double ReadRational(const std::uint8_t* bytes, bool isLittleEndian)
{
    const double numerator = ReadWithByteOrder<Number>(bytes, isLittleEndian);
    const double denominator = ReadWithByteOrder<Number>(bytes + sizeof(Number), isLittleEndian);
    return denominator == 0 ? 0 : numerator / denominator;
}

// Reads one value; the caller makes sure that kSizes[type] bytes are there. A double holds each of
// the integer types exactly.
double ReadValue(const std::uint8_t* bytes, std::uint16_t type, bool isLittleEndian)
{
    switch (type)
    {
        case kShort: return ReadWithByteOrder<std::uint16_t>(bytes, isLittleEndian);
        case kLong:
        case kIfd: return ReadWithByteOrder<std::uint32_t>(bytes, isLittleEndian);
        case kRational: return ReadRational<std::uint32_t>(bytes, isLittleEndian);
        case kSignedByte: return static_cast<std::int8_t>(*bytes);
        case kSignedShort: return ReadWithByteOrder<std::int16_t>(bytes, isLittleEndian);
        case kSignedLong: return ReadWithByteOrder<std::int32_t>(bytes, isLittleEndian);
        case kSignedRational: return ReadRational<std::int32_t>(bytes, isLittleEndian);
        case kFloat: return ReadWithByteOrder<float>(bytes, isLittleEndian);
        case kDouble: return ReadWithByteOrder<double>(bytes, isLittleEndian);
        // Bytes, characters and undefined data are taken as unsigned bytes.
        default: return *bytes;
    }
}

}  // namespace

dng_file_header::dng_file_header(dng_stream& stream, std::uint64_t start) : start(start)
{
    std::array<std::uint8_t, 8> bytes;
    stream.Read(start, bytes.data(), bytes.size());
    // The first two bytes must be "II" for little-endian or "MM" for big-endian. All later numbers
    // depend on this, including the magic number, which is stored here for the caller to check.
    if (bytes[0] != bytes[1] || (bytes[0] != 'I' && bytes[0] != 'M'))
        throw dng_exception(dng_error_bad_format, "This is no DNG file.");
    isLittleEndian = bytes[0] == 'I';
    magic = ReadWithByteOrder<std::uint16_t>(&bytes[2], isLittleEndian);
    firstDirectory = ReadWithByteOrder<std::uint32_t>(&bytes[4], isLittleEndian);
}

// Keeps a pointer to the stream, which must outlive the directory because values are read later.
dng_directory::dng_directory(dng_stream& stream, const dng_file_header& header, std::uint32_t offset)
    : stream_(&stream), header_(header)
{
    constexpr std::size_t kEntrySize = 12;
    constexpr std::size_t kMostEntries = 4096;
    const std::uint64_t position = header.start + offset;
    std::array<std::uint8_t, 2> countBytes;
    stream.Read(position, countBytes.data(), countBytes.size());
    const std::size_t count = ReadWithByteOrder<std::uint16_t>(countBytes.data(), header.isLittleEndian);
    // Checked before the table is read, so a damaged count can't ask for more than 4096 * 12
    // bytes.
    if (count > kMostEntries)
        throw dng_exception(dng_error_bad_format, "A directory of the DNG file has too many tags.");
    const auto table = stream.Read(position + countBytes.size(), count * kEntrySize);
    for (std::size_t i = 0; i < table.size(); i += kEntrySize)
    {
        // An entry has its tag at byte 0, type at 2, count at 4 and value field at 8. For a
        // directory at position 8, the second entry's value field is at 8 + 2 + 12 + 8 = 30.
        Entry entry{.tag = ReadWithByteOrder<std::uint16_t>(&table[i], header.isLittleEndian),
                    .type = ReadWithByteOrder<std::uint16_t>(&table[i + 2], header.isLittleEndian),
                    .count = ReadWithByteOrder<std::uint32_t>(&table[i + 4], header.isLittleEndian),
                    .valuePosition = position + countBytes.size() + i + 8};
        if (entry.type >= kSizes.size()) entry.type = 0;  // fails when it is asked for
        // Values of up to four bytes lie in the field itself; otherwise it holds their offset from
        // header.start. Two shorts stay inside, three take 6 bytes and lie elsewhere. The product
        // is 64 bits wide because a count can be near the 32-bit limit.
        if (std::uint64_t{kSizes[entry.type]} * entry.count > 4)
            entry.valuePosition =
                header.start + ReadWithByteOrder<std::uint32_t>(&table[i + 8], header.isLittleEndian);
        entries_.push_back(entry);
    }
}

const dng_directory::Entry* dng_directory::Find(std::uint16_t tag) const
{
    // The first entry wins when a tag occurs twice. The pointer leads into entries_.
    const auto found = std::ranges::find(entries_, tag, &Entry::tag);
    return found == entries_.end() ? nullptr : &*found;
}

std::vector<std::uint8_t> dng_directory::ReadValue(const Entry& entry) const
{
    // An unknown type has no size to read by. Throwing here and not in the constructor keeps the
    // other tags of the directory usable.
    if (entry.type == 0) throw dng_exception(dng_error_bad_format, "A tag of the DNG file is damaged.");
    return stream_->Read(entry.valuePosition, std::uint64_t{kSizes[entry.type]} * entry.count);
}

std::vector<std::uint8_t> dng_directory::GetBytes(std::uint16_t tag) const
{
    const Entry* entry = Find(tag);
    // A missing tag gives an empty result, a damaged one throws.
    return entry ? ReadValue(*entry) : std::vector<std::uint8_t>();
}

std::string dng_directory::GetText(std::uint16_t tag) const
{
    const auto bytes = GetBytes(tag);
    // The text ends before the first zero byte, or with the data when there is none.
    return {bytes.begin(), std::ranges::find(bytes, 0)};
}

std::vector<double> dng_directory::GetNumbers(std::uint16_t tag) const
{
    constexpr std::uint32_t kMostNumbers = 1 << 20;
    const Entry* entry = Find(tag);
    if (!entry) return {};
    // Stops a damaged count before memory is taken for it; the limit of 1 << 20 numbers is 8 MiB
    // as doubles.
    if (entry->count > kMostNumbers)
        throw dng_exception(dng_error_bad_format, "A tag of the DNG file has too many values.");
    const auto bytes = ReadValue(*entry);
    std::vector<double> numbers(entry->count);
    // The namespace picks the free ReadValue, which the member of the same name hides. Unknown
    // types have thrown by now, so the size is never 0.
    for (std::size_t i = 0; i < numbers.size(); ++i)
        numbers[i] = VykDng::ReadValue(&bytes[i * kSizes[entry->type]], entry->type, header_.isLittleEndian);
    return numbers;
}

std::vector<std::uint32_t> dng_directory::GetIntegers(std::uint16_t tag) const
{
    const auto numbers = GetNumbers(tag);
    std::vector<std::uint32_t> integers(numbers.size());
    // Fractions are cut off, so 2.7 becomes 2. Negative numbers, those above the 32-bit range and
    // NaN, which fails both comparisons, throw; casting them would be undefined.
    std::ranges::transform(numbers, integers.begin(), [](double number) {
        if (number >= 0 && number <= std::numeric_limits<std::uint32_t>::max())
            return static_cast<std::uint32_t>(number);
        throw dng_exception(dng_error_bad_format, "A tag of the DNG file has an impossible value.");
    });
    return integers;
}

std::uint32_t dng_directory::GetInteger(std::uint16_t tag, std::uint32_t defaultValue) const
{
    // The default is for a missing tag only. One that is present but has no values counts as
    // damage and throws below.
    if (!Has(tag)) return defaultValue;
    const auto values = GetIntegers(tag);
    if (values.empty()) throw dng_exception(dng_error_bad_format, "A tag of the DNG file has no value.");
    return values.front();
}

}  // namespace VykDng
