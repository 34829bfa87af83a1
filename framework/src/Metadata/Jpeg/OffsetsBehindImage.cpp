#include "Metadata/Jpeg/OffsetsBehindImage.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Tiff/TiffPlacementParser.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Tiff/TiffImageData.h"
#include "Metadata/Tiff/TiffValues.h"

#include <string>
#include <string_view>

namespace
{

/// Lets the offsets in a block grow that reach the limit.
class OffsetCorrection
{
public:
    OffsetCorrection(std::span<char> block, ByteOrder byteOrder, std::uint64_t limit, std::uint64_t growth)
        : block_(block), littleEndian_(byteOrder == ByteOrder::LittleEndian), limit_(limit), growth_(growth)
    {
    }

    void CorrectNumber(std::uint64_t position) const
    {
        const auto offset = Read<std::uint32_t>(position);
        if (offset < limit_ || position + sizeof(offset) > block_.size()) return;
        const auto corrected = static_cast<std::uint32_t>(offset + growth_);
        CopyWithByteOrder<std::uint32_t>(&block_[position], 1, &corrected, littleEndian_);
    }

    /// Corrects where the values of a table lie, and the number that one of its tags holds.
    void CorrectTable(std::uint64_t table, int offsetTag) const
    {
        ForEachEntry(table, [&](const TiffField& entry, std::uint64_t valuePosition) {
            if (entry.tag == offsetTag || GetValueSize(entry) > kInlineSize) CorrectNumber(valuePosition);
        });
    }

    /// Only these brands count the offsets in their maker notes from the start of the block, too.
    void CorrectMakerNote(const TiffRange& note, const std::string& make) const
    {
        constexpr int kNoTag = -1;
        constexpr int kMinoltaPreview = 136;
        constexpr int kMinoltaNoteOfSony = 0xB028;
        constexpr int kCanonPreview = 182;
        constexpr std::uint64_t kCanonPreviewOffset = 5 * sizeof(std::uint32_t);
        constexpr std::uint64_t kSonyHeaderSize = 12;
        const bool isMinolta = make.find("MINOLTA") != make.npos || make.find("Minolta") != make.npos;
        const bool isCanon = make.starts_with("Canon");
        const bool isSony =
            std::string_view(block_.data(), block_.size()).substr(note.begin).starts_with("SONY ");
        if (!isMinolta && !isCanon && !isSony) return;
        const std::uint64_t table = note.begin + (isSony ? kSonyHeaderSize : 0);
        const OffsetCorrection inNote = InOrderOf(table);
        if (!inNote.HoldsTable(note, table)) return;
        inNote.CorrectTable(table, isMinolta ? kMinoltaPreview : kNoTag);
        if (isMinolta || !inNote.HoldsValues(note, table)) return;
        inNote.ForEachEntry(table, [&](const TiffField& entry, std::uint64_t) {
            const std::uint64_t preview = entry.valueOrOffset + kCanonPreviewOffset;
            if (isCanon && entry.tag == kCanonPreview && preview < note.end) inNote.CorrectNumber(preview);
            if (isSony && entry.tag == kMinoltaNoteOfSony && inNote.HoldsTable(note, entry.valueOrOffset))
                inNote.CorrectTable(entry.valueOrOffset, kMinoltaPreview);
        });
    }

private:
    /// A maker note that was copied from another file may have another byte order than the block around it.
    /// There are few entries, so the smaller count is the right one.
    OffsetCorrection InOrderOf(std::uint64_t table) const
    {
        OffsetCorrection other = *this;
        other.littleEndian_ = !littleEndian_;
        return other.Read<std::uint16_t>(table) < Read<std::uint16_t>(table) ? other : *this;
    }

    bool HoldsTable(const TiffRange& note, std::uint64_t table) const
    {
        std::uint64_t end = table + sizeof(std::uint16_t);
        ForEachEntry(table, [&](const TiffField&, std::uint64_t position) { end = position + kInlineSize; });
        return table >= note.begin && end <= note.end;
    }

    /// Other programs move maker notes and leave their offsets as they were. Those name bytes of anything.
    bool HoldsValues(const TiffRange& note, std::uint64_t table) const
    {
        bool holdsAll = true;
        ForEachEntry(table, [&](const TiffField& entry, std::uint64_t) {
            const std::uint64_t offset = entry.valueOrOffset;
            holdsAll = holdsAll && (GetValueSize(entry) <= kInlineSize || offset >= limit_ ||
                                    (offset >= note.begin && offset < note.end));
        });
        return holdsAll;
    }

    /// 0 behind the end.
    template <class Number>
    Number Read(std::uint64_t position) const
    {
        const bool isInside = position + sizeof(Number) <= block_.size();
        return isInside ? ReadWithByteOrder<Number>(&block_[position], littleEndian_) : Number();
    }

    template <class Visit>
    void ForEachEntry(std::uint64_t table, Visit&& visit) const
    {
        constexpr std::uint64_t kEntrySize = 12;
        std::uint64_t position = table + sizeof(std::uint16_t);
        for (int count = Read<std::uint16_t>(table); count > 0 && position < block_.size(); --count)
        {
            visit(TiffField(Read<std::uint16_t>(position), Read<std::uint16_t>(position + 2),
                            Read<std::uint32_t>(position + 4), Read<std::uint32_t>(position + 8)),
                  position + 8);
            position += kEntrySize;
        }
    }

    std::span<char> block_;
    bool littleEndian_;
    std::uint64_t limit_;
    std::uint64_t growth_;
};

}  // namespace

void CorrectOffsetsBehindImage(std::span<char> exifBlock, const ExifBlockMove& move)
{
    constexpr int kThumbnailOffset = 513;
    if (move.newStart == move.oldStart && move.newEnd == move.oldEnd) return;
    VYKStreamBuffer stream(exifBlock.data(), exifBlock.size());
    VYKExifLocal exif;
    TiffParserBase parser(stream, exif, TiffSource::ExifBlock);
    if (!parser.ParseTiff()) return;

    const OffsetCorrection ofDirectories(exifBlock, parser.GetByteOrder(), exifBlock.size() + move.oldEnd,
                                         move.newEnd - move.oldEnd);
    const OffsetCorrection ofMakerNote(exifBlock, parser.GetByteOrder(), move.oldStart,
                                       move.newStart - move.oldStart);
    const std::string make = exif.GetTagValue(Tags::kMake).AsString();
    for (const auto& [path, directory] : parser.GetIfdOffsetsInfo())
    {
        ofDirectories.CorrectTable(directory.offset, kThumbnailOffset);
        const auto note = directory.items.find(Vyk::kMakerNoteDirectory);
        if (note == directory.items.end()) continue;
        const std::uint64_t begin = note->second.offset;
        ofMakerNote.CorrectMakerNote({begin, begin + note->second.size}, make);
    }
}
