#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <string>

class VYKStream;

/// The start of the private data of a DNG, where converters keep the maker note.
class PrivateDataHeader
{
public:
    /// Reads from the stream's position on.
    bool Read(VYKStream& stream);

    bool CheckIdentifier(const char* manufacturer, const char* signature) const;

    /// Bytes before the data.
    std::uint32_t GetHeaderSize() const { return headerSize_; }

    /// The mark of the maker note.
    std::uint16_t GetByteOrder() const { return byteOrder_; }

    // Of a maker note.

    /// Where it began in the camera's file.
    std::uint32_t GetMakerNoteOffset() const { return makerNoteOffset_; }

    /// Converters may put other blocks behind it.
    std::uint32_t GetMakerNoteSize(std::size_t privateDataSize) const
    {
        return std::min(makerNoteSize_, static_cast<std::uint32_t>(privateDataSize) - headerSize_);
    }

private:
    bool ReadManufacturer(VYKStream& stream);
    bool ReadMakerNoteFields(VYKStream& stream);

    std::uint32_t headerSize_ = 0;
    std::string manufacturer_;
    std::string signature_;
    std::uint16_t byteOrder_ = 0;
    std::uint32_t makerNoteOffset_ = 0;
    std::uint32_t makerNoteSize_ = 0;
};
