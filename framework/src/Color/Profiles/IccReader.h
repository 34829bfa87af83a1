#pragma once

#include <Vyk/Foundation/Memory/ByteOrder.h>

#include <algorithm>
#include <array>
#include <concepts>
#include <span>
#include <vector>

namespace Vyk
{

using IccBytes = std::span<const std::byte>;

/// A table that stays in the profile, because many tags may share it. ReadEntries gives the entries.
template <class Entry>
struct IccTable
{
    std::uint32_t count = 0;  ///< as the profile says
    IccBytes bytes;           ///< as far as they are there
};

/// Reads the fields of a profile one after the other. Its numbers are big-endian.
class IccReader
{
public:
    explicit IccReader(IccBytes bytes) : bytes_(bytes), rest_(bytes) {}

    /// Fields past the end keep their values.
    template <class... Fields>
    void operator()(Fields&... fields)
    {
        (Read(fields), ...);
    }

    /// The next bytes, or as many of them as there are.
    IccBytes Take(std::uint64_t size)
    {
        const IccBytes taken = rest_.first(std::min<std::uint64_t>(size, rest_.size()));
        rest_ = rest_.subspan(taken.size());
        return taken;
    }
    IccBytes TakeRest() { return Take(rest_.size()); }
    bool IsAtEnd() const { return rest_.empty(); }

    /// A part of all bytes, whatever was read of them.
    IccBytes At(std::uint32_t offset, std::uint32_t size) const
    {
        IccReader reader(bytes_);
        reader.Take(offset);
        return reader.Take(size);
    }

private:
    template <std::integral Number>
    void Read(Number& number)
    {
        const IccBytes bytes = Take(sizeof(Number));
        if (bytes.size() == sizeof(Number)) number = ReadWithByteOrder<Number>(bytes.data(), false);
    }

    template <class Field, std::size_t count>
    void Read(std::array<Field, count>& fields)
    {
        for (Field& field : fields)
            Read(field);
    }

    /// The count comes first: an entry has the same size in memory as in the file.
    template <class Entry>
    void Read(IccTable<Entry>& table)
    {
        table.bytes = Take(std::uint64_t{table.count} * sizeof(Entry));
    }

    template <class Structure>
    void Read(Structure& structure)
    {
        structure.read(*this);
    }

    IccBytes bytes_;
    IccBytes rest_;
};

template <class Entry>
std::vector<Entry> ReadEntries(const IccTable<Entry>& table)
{
    std::vector<Entry> entries;
    for (IccReader reader(table.bytes); entries.size() < table.count && !reader.IsAtEnd();)
        reader(entries.emplace_back());
    return entries;
}

}  // namespace Vyk
