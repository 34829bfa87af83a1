#pragma once

#include <Vyk/Metadata/Tiff/TiffStructureReader.h>

#include <cstdint>
#include <set>
#include <vector>

class VYKMakerNoteCodec;
struct TiffRange;

/// Reads a TIFF structure into the store. It skips what is damaged and keeps the rest.
class VYK_API TiffParser : public TiffStructureReader
{
public:
    /// The stream stands at the header. A codec that parses its maker note passes itself.
    TiffParser(VYKStream& stream, VYKExif& exif, VYKMakerNoteCodec* codec = nullptr);

    /// False when there is no TIFF structure. A damaged directory only ends the chain.
    bool ParseTiff();

    /// Parses only the first directory of the structure. Its tags are stored below the path.
    bool ParseFirstDirectory(const VYKPropertyID& directory);

    /// Parses the directory that lies so many bytes after the stream's position.
    bool ParseSpecialTagAsDirectory(const VYKPropertyID& directory, bool machineByteOrder,
                                    std::uint32_t offset);

    /// Whether the tag points to directories that are parsed too.
    bool IsSubIFD(const VYKPropertyID& tag) const;
    bool IsMachineByteOrder() const { return machineByteOrder_; }

    /// Whether the SubIFDs are parsed. They are, unless this says otherwise.
    void LoadSubIFDTag(bool load) { loadsSubIfds_ = load; }

    /// Restricts the parser to these tags and records them in the store.
    bool SetFilters(const std::vector<VYKPropertyID>& filters);

    /// Restricts the parser to what describes the camera and the layout of the image.
    bool SetStandardFilters();

    static bool SetPrivateTagExifFilter(VYKExif& exif, const std::vector<VYKPropertyID>& filters);

    // These append to the list.
    static bool GetExifFilterFromPrivateTag(const VYKExif& exif, std::vector<VYKPropertyID>& filters);
    static bool GetExifFilterFromTag(const VYKPropertyItem& item, std::vector<VYKPropertyID>& filters);

    /// Whether the tag would have been stored, had the file had it.
    static bool DoesTagPassExifFilter(const VYKExif& exif, const VYKPropertyID& tag);

private:
    enum class EntryResult
    {
        Done,
        Invalid,
        TooLarge,
        DirectoryFailed,
    };

    bool ParseDirectory(const VYKPropertyID& directory, std::uint32_t* nextLink) override;
    bool ParseEntries(const VYKPropertyID& directory, const Table& table,
                      std::vector<VYKPropertyID>& invalidTags);
    EntryResult ParseEntry(const VYKPropertyID& path, TiffField entry, std::uint64_t directoryPosition);
    std::vector<TiffRange> FindRestOfMakerNote(const TiffField& entry);
    bool ValidateTagEntry(const VYKPropertyID& path, const TiffField& entry,
                          std::uint64_t directoryPosition) const;
    bool LeadsToImageDirectory(const VYKPropertyItem& pointer);
    bool ParseSubIFD(const VYKPropertyItem& pointer);
    bool SetPrivateTag_NativeByteOrder() const;

    std::set<std::uint32_t> tagFilter_;
    bool loadsSubIfds_ = true;
    VYKMakerNoteCodec* codec_;
};
