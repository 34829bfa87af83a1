/*
 * Corrects offsets in an EXIF block that point to data behind the start of the image, after the
 * block has been moved or resized. The block is parsed once to find its directories, and each is
 * then corrected in place. Two OffsetCorrection objects are needed because directory offsets have
 * already been shifted with the block's end, while those in maker notes still have their old
 * values. Numbers below the limit of the correction point into or near the block and stay
 * unchanged.
 */
#include "Metadata/Jpeg/OffsetsBehindImage.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Tiff/TiffPlacementParser.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Tiff/TiffImageData.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <string>
#include <string_view>

using namespace std::string_view_literals;

namespace
{

/// Lets the offsets in a block grow that reach the limit.
class OffsetCorrection
{
public:
    OffsetCorrection(std::span<char> block, ByteOrder byteOrder, std::uint64_t limit, std::uint64_t growth)
        : block_(reinterpret_cast<std::uint8_t*>(block.data()), block.size()),
          littleEndian_(byteOrder == ByteOrder::LittleEndian),
          limit_(limit),
          growth_(growth)
    {
    }

    // Positions whose four bytes would pass the end of the block are ignored, so damaged tables
    // cannot cause writes outside it.
    void CorrectNumber(std::uint64_t position) const
    {
        if (position + sizeof(std::uint32_t) > block_.size()) return;
        const auto offset = ReadWithByteOrder<std::uint32_t>(&block_[position], littleEndian_);
        if (offset < limit_) return;
        // The growth may be negative and is then a wrapped 64-bit number. Cutting the sum to 32
        // bits gives the right result: with a growth of -20, 5000 becomes 4980.
        const auto corrected = static_cast<std::uint32_t>(offset + growth_);
        CopyWithByteOrder<std::uint32_t>(&block_[position], 1, &corrected, littleEndian_);
    }

    /// Corrects where the values of a table lie, and the number that one of its tags holds.
    void CorrectTable(std::uint64_t table, int offsetTag) const
    {
        const std::vector<TiffField> entries = ReadTiffTable(block_, table, littleEndian_);
        // An entry holds an offset when its value is too long to be stored inline, or when its tag
        // is the one whose value is itself an offset.
        for (std::size_t i = 0; i < entries.size(); ++i)
            if (entries[i].tag == offsetTag || GetValueSize(entries[i]) > kInlineSize)
                CorrectNumber(GetTiffValuePosition(table, i));
    }

    /// Only these brands count the offsets in their maker notes from the start of the block, too.
    void CorrectMakerNote(const TiffRange& note, const std::string& make) const
    {
        // Tag numbers are not negative, so this value matches no entry.
        constexpr int kNoTag = -1;
        constexpr int kMinoltaPreview = Tags::Minolta::kPreviewOffset.GetTag();
        constexpr int kCanonPreview = 182;
        // The offset of the preview is the sixth 32-bit number of the Canon value: if the value
        // begins at 3000, it is at 3020.
        constexpr std::uint64_t kCanonPreviewOffset = 5 * sizeof(std::uint32_t);
        constexpr std::uint64_t kSamsungPreviewOffset = 8;
        const std::string_view bytes(reinterpret_cast<const char*>(&block_[note.begin]),
                                     note.end - note.begin);
        // This kind of note has the number at a fixed place, so no table is looked for.
        if (bytes.starts_with("STMN")) return CorrectNumber(note.begin + kSamsungPreviewOffset);
        const bool isMinolta = make.find("MINOLTA") != make.npos || make.find("Minolta") != make.npos;
        const bool isCanon = make.starts_with("Canon");
        const bool isSony = bytes.starts_with("SONY ");
        const bool isOlympus = bytes.starts_with("OLYMP\0"sv);
        if (!isMinolta && !isCanon && !isSony && !isOlympus) return;
        // The table comes after the signature of the note, if there is one; Minolta and Canon
        // notes begin with the table itself.
        const std::uint64_t table = note.begin + (isSony ? 12 : isOlympus ? 8 : 0);
        // One that was copied from another file may have another byte order than the block around it.
        OffsetCorrection inNote = *this;
        inNote.littleEndian_ = IsTiffTableLittleEndian(block_, table, littleEndian_);
        // Without a complete table inside the note, its bytes could be anything, and changing them
        // would damage it.
        if (!inNote.HoldsTable(note, table)) return;
        const int preview = isOlympus   ? Tags::Olympus::kPreviewOffset.GetTag()
                            : isMinolta ? kMinoltaPreview
                                        : kNoTag;
        inNote.CorrectTable(table, preview);
        // Minolta and Olympus notes are done, as CorrectTable has handled their preview tag. For
        // Canon and Sony, numbers deeper in the note are reached through offsets, which are
        // followed only if all of them are plausible.
        if (preview != kNoTag || !inNote.HoldsValues(note, table)) return;
        for (const TiffField& entry : ReadTiffTable(block_, table, inNote.littleEndian_))
        {
            const std::uint64_t offset = entry.valueOrOffset + kCanonPreviewOffset;
            if (isCanon && entry.tag == kCanonPreview && offset < note.end) inNote.CorrectNumber(offset);
            // The value of this Sony tag is a table of its own, with the preview tag of Minolta.
            // It must lie within the note, too.
            if (isSony && entry.tag == Tags::Sony::kMinoltaNoteOfA100.GetTag() &&
                inNote.HoldsTable(note, entry.valueOrOffset))
                inNote.CorrectTable(entry.valueOrOffset, kMinoltaPreview);
        }
    }

private:
    bool HoldsTable(const TiffRange& note, std::uint64_t table) const
    {
        return table >= note.begin && FindTiffTableEnd(block_.first(note.end), table, littleEndian_);
    }

    /// Other programs move maker notes and leave their offsets as they were. Those name bytes of anything.
    bool HoldsValues(const TiffRange& note, std::uint64_t table) const
    {
        return std::ranges::all_of(ReadTiffTable(block_, table, littleEndian_), [&](const TiffField& entry) {
            const std::uint64_t offset = entry.valueOrOffset;
            return GetValueSize(entry) <= kInlineSize || offset >= limit_ ||
                   (offset >= note.begin && offset < note.end);
        });
    }

    std::span<std::uint8_t> block_;
    bool littleEndian_;
    std::uint64_t limit_;
    std::uint64_t growth_;
};

}  // namespace

// Example: a block of 1000 bytes that ended 200 before the image data now has 1100 and ends 250
// before it, so its start went from 1200 to 1350. A preview once at 5000 stands as 5100 in a
// directory, passes the limit of 1300 and grows by 50. In the maker note it is still 5000, passes
// 1200 and grows by 150. Both become 5150.
void CorrectOffsetsBehindImage(std::span<char> exifBlock, const ExifBlockMove& move)
{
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
        ofDirectories.CorrectTable(directory.offset, TagNumber::kJpegOffset);
        const auto note = directory.items.find(Vyk::kMakerNoteDirectory);
        if (note == directory.items.end()) continue;
        const std::uint64_t begin = note->second.offset;
        ofMakerNote.CorrectMakerNote({begin, begin + note->second.size}, make);
    }
}
