#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include <cstdint>
#include <limits>
#include <vector>

class VYKMakerNoteCodec;
struct TiffField;

/// Writes the store as a TIFF structure.
class VYK_API TiffDumper
{
public:
    /// Stands for "no link to fill in".
    static constexpr std::uint64_t kNoLink = std::numeric_limits<std::uint64_t>::max();

    /// A codec may rewrite the maker note, also in the store. Without a byte order, the natural one is taken.
    TiffDumper(VYKExif& exif, VYKStream& stream, VYKMakerNoteCodec* codec);
    TiffDumper(VYKExif& exif, VYKStream& stream, VYKMakerNoteCodec* codec, bool littleEndian);

    /// Whether the maker note was written in this order, or else the file of the store: the note may depend
    /// on it.
    static bool IsNaturallyLittleEndian(const VYKExif& exif);

    /// Writes header and all directories. SubIFDs tags are kept as they are, since their directories are not
    /// written.
    bool Dump(bool keepSubIfdTags);

    /// Writes the header; the next directory becomes its first one.
    bool DumpHeader();

    /// Moves on from the header so far that the maker note can later get the place that it had in its file,
    /// where the offsets in it stay true. For files whose directories come last.
    bool SkipMakerNotePlace();

    /// Writes one directory with all that lies below it. Offsets count from base. The position of a link that
    /// shall point to the directory is replaced by that of the directory's own link.
    bool DumpIFD(const VYKPropertyID& directory, const std::uint64_t& base, std::uint64_t& nextLinkPosition,
                 bool keepSubIfdTags);

    /// Whether the item is an entry of the directory.
    static bool ShouldDumpTag(const VYKPropertyItem* item, const VYKPropertyID& directory,
                              bool keepSubIfdTags);

    /// Whether the tag points to a directory that is written with its own.
    static bool IsIFDPointerTag(const VYKPropertyID& path);

private:
    bool IsWrittenAsDirectory(const VYKPropertyID& path) const;
    std::vector<VYKPropertyItem*> FindEntries(const VYKPropertyID& directory, bool keepSubIfdTags);
    bool FillLink(const VYKPropertyID& directory, std::uint64_t& linkPosition);
    bool DumpSubtag(VYKPropertyItem& item, TiffField& entry, bool keepSubIfdTags);
    bool DumpTagValue(const VYKPropertyItem& item, TiffField& entry);
    bool ReEncodeMakerNote(VYKPropertyItem& makerNote);
    bool GetCurrentRelativeOffset(std::uint32_t& offset);
    void ReserveMakerNotePlace();
    bool MakeRoom(std::uint64_t size);
    bool DumpMakerNoteInPlace(const VYKPropertyItem& makerNote, TiffField& entry);

    VYKExif& exif_;
    VYKMakerNoteCodec* codec_;
    VYKStream& stream_;
    std::uint64_t nextLinkPosition_ = kNoLink;
    std::uint64_t base_ = 0;
    std::uint32_t makerNoteBegin_ = 0;  ///< counted from base; both are 0 when it keeps no place
    std::uint32_t makerNoteEnd_ = 0;
    bool littleEndian_;
};
