#pragma once

#include <cstdint>
#include <string>
#include <vector>

inline namespace VykDng
{

class dng_stream;

/// How a DNG file or a profile begins. All its offsets count from there.
struct dng_file_header
{
    dng_file_header(dng_stream& stream, std::uint64_t start);

    std::uint64_t start;
    bool isLittleEndian = false;
    std::uint16_t magic = 0;
    std::uint32_t firstDirectory = 0;
};

/// The tags of one directory. Their values are read when they are asked for, so the stream must outlive it.
/// dng_exception tells of damaged ones.
class dng_directory
{
public:
    dng_directory(dng_stream& stream, const dng_file_header& header, std::uint32_t offset);

    bool Has(std::uint16_t tag) const { return Find(tag) != nullptr; }

    // Empty without the tag.

    std::vector<std::uint8_t> GetBytes(std::uint16_t tag) const;
    std::string GetText(std::uint16_t tag) const;
    std::vector<double> GetNumbers(std::uint16_t tag) const;
    std::vector<std::uint32_t> GetIntegers(std::uint16_t tag) const;

    /// The first value.
    std::uint32_t GetInteger(std::uint16_t tag, std::uint32_t defaultValue) const;

    bool IsLittleEndian() const { return header_.isLittleEndian; }

private:
    struct Entry
    {
        std::uint16_t tag;
        std::uint16_t type;
        std::uint32_t count;
        std::uint64_t valuePosition;
    };

    const Entry* Find(std::uint16_t tag) const;
    std::vector<std::uint8_t> ReadValue(const Entry& entry) const;

    dng_stream* stream_;
    dng_file_header header_;
    std::vector<Entry> entries_;
};

}  // namespace VykDng
