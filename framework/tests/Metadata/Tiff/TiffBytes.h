/*
 * Builds small TIFF structures in memory. The constructor writes the 8-byte header, which names
 * offset 8 as the first directory, and the chained calls append behind it in call order, so
 * callers work out the offsets themselves.
 */
#pragma once

#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Streams/TiffRecords.h>

#include "Metadata/Streams/Archives.h"

#include <string>
#include <vector>

namespace VykTest
{

/// Writes TIFF structures byte by byte, little-endian unless told otherwise.
class TiffBytes
{
public:
    explicit TiffBytes(bool littleEndian = true) : archive_(stream_, littleEndian)
    {
        archive_(std::uint16_t(littleEndian ? 0x4949 : 0x4D4D), std::uint16_t(42), std::uint32_t(8));
    }

    // Takes 2 + 12 * entries + 4 bytes, so one entry after the header ends at 26. Values are
    // written as 32-bit numbers; a big-endian short must therefore be shifted left by 16 bits.
    TiffBytes& Table(const std::vector<TiffField>& entries, std::uint32_t nextLink = 0)
    {
        archive_(static_cast<std::uint16_t>(entries.size()));
        for (const TiffField& entry : entries)
            archive_(entry.tag, entry.type, entry.count, entry.valueOrOffset);
        archive_(nextLink);
        return *this;
    }

    /// Numbers of the type T.
    template <class T>
    TiffBytes& Numbers(const std::vector<T>& numbers)
    {
        for (const T number : numbers)
            archive_(number);
        return *this;
    }
    TiffBytes& Text(const std::string& text)
    {
        archive_.WriteBytes(text.data(), text.size());
        return *this;
    }

    operator std::string() const
    {
        return {static_cast<const char*>(stream_.GetBuffer()), stream_.GetSize()};
    }

private:
    // Must stay declared before the archive, whose constructor receives it.
    VYKMutableStreamBuffer stream_;
    WriteVYKStreamArchive archive_;
};

}  // namespace VykTest
