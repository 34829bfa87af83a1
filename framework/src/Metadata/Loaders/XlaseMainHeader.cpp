/*
 * Reads the main header of a raw track. The box reader finds the sample description at a fixed
 * path, ReadContent goes to the box inside its first entry and copies the content into an array of
 * zeros, and Parse takes the fields out of that array by their offsets. As the array has the full
 * size for short boxes too, Parse can reach each offset without a check of its own.
 */
#include <Vyk/Metadata/Loaders/XlaseMainHeader.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Memory/BigEndian.h"
#include "Metadata/Loaders/BmffBox.h"

#include <algorithm>
#include <array>
#include <span>

namespace
{

/// Bytes of the sample description before the first sample entry, and of that entry before its boxes.
constexpr std::uint64_t kDescriptionSize = 8;
constexpr std::uint64_t kEntrySize = 90;

constexpr std::size_t kShortSize = 32;
constexpr std::size_t kExtendedSize = 85;

/// What the box of the header holds. Older cameras write less of it; the rest is zeros.
using Content = std::array<std::uint8_t, kExtendedSize>;

Content ReadContent(ReadVYKStreamArchive& archive)
{
    // The bytes are dropped; the call only moves the archive 98 bytes on, to the first box of the
    // entry.
    archive.ReadBytes(kDescriptionSize + kEntrySize);
    AtomHeader box;
    box.type = BoxType("CMP1");
    DeserializeAtomHeader(archive, box);
    // Taking off no more than the box has turns a size smaller than its header into 0 instead of
    // letting it wrap.
    const std::uint64_t size = box.size - std::min<std::uint64_t>(box.size, box.GetHeaderSize());
    Content content{};
    // Reads 32 to 85 bytes: content of 40 leaves the last 45 at zero, 200 is cut to 85, and 10
    // still reads 32.
    archive.ReadBytes(content.data(), std::clamp<std::uint64_t>(size, kShortSize, content.size()));
    return content;
}

XlaseMainHeader Parse(const Content& content)
{
    const auto read = [&](std::size_t offset, std::size_t size) {
        return static_cast<std::uint32_t>(Vyk::ReadBigEndian(std::span(content).subspan(offset, size)));
    };
    XlaseMainHeader header;
    header.version = read(4, 2);
    header.width = read(8, 4);
    header.height = read(12, 4);
    header.tileWidth = read(16, 4);
    header.tileHeight = read(20, 4);
    header.sampleBits = content[24];
    // Two fields share this byte: 0x41 gives 4 planes and phase 1. The next byte is split the same
    // way.
    header.planeCount = content[25] >> 4;
    header.cfaPhase = content[25] & 0xF;
    header.encodingType = content[26] >> 4;
    header.levelCount = content[26] & 0xF;
    header.hasTileColumns = content[27] >> 7;
    // The shift binds tighter than the mask, so this is bit 6 alone: 0x40 gives 1, 0x80 gives 0.
    header.hasTileRows = content[27] >> 6 & 1;
    header.codestreamHeaderSize = read(28, 4);
    header.hasExtension = content[32] >> 7;
    // Offset 32 is the first one past the short form. A box with just 32 bytes leaves a zero there
    // and so ends here.
    if (header.hasExtension == 0) return header;
    header.hasMedianBits = content[56] >> 6 & 1;
    header.medianBits = content[84];
    return header;
}

}  // namespace

bool LoadXlaseMainHeader(VYKStream& stream, XlaseMainHeader& header)
{
    constexpr const char* kPath = "moov.trak[2].mdia.minf.stbl.stsd";
    // The header is assigned inside the callback, so when the path isn't found it stays as the
    // caller passed it.
    const bool isRead = Vyk::BMFFReadBox(
        stream, BoxPath::Create(kPath),
        [&](ReadVYKStreamArchive& archive, const AtomHeader&) { header = Parse(ReadContent(archive)); });
    if (!isRead) Vyk::LogErrorFmt("{}::{} : Failed to find main RAW header.", __func__, __LINE__);
    return isRead;
}
