#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include <cstdint>
#include <limits>
#include <memory>

struct TiffField;

/// What one load may still take. Directories and values may share bytes of a file, so that its size alone
/// bounds neither.
struct TiffBudget
{
    std::uint64_t bytes = 0;
    std::uint32_t directories = 1024;
    std::uint32_t makerNotes = 4;  ///< whose end is looked for, which may take the whole file
};

/// What the parsers of TIFF structures have in common: they differ in what they accept.
class VYK_API TiffStructureReader
{
public:
    virtual ~TiffStructureReader();

    /// Parses the directory at the offset that a stored tag holds, counted from the start of the stream. Its
    /// tags are stored below that tag.
    bool ParseTagAsDirectory(const VYKPropertyID& tag);

    /// Moves the point that all other offsets count from: the header, where the stream stood at first.
    void SetInitialStreamPos(std::uint64_t position) { headerPosition_ = position; }

    // Parsers that work on one load share their budget.
    const std::shared_ptr<TiffBudget>& GetBudget() const { return budget_; }
    void SetBudget(std::shared_ptr<TiffBudget> budget) { budget_ = std::move(budget); }

protected:
    struct Table;

    enum class ChainResult
    {
        Unreachable,  ///< no header, or no first directory
        DirectoryFailed,
        Complete,
    };
    enum class TableResult
    {
        Unreadable,
        TooLarge,
        Read,
    };

    /// The name stands in the messages. More directories than the limit, below one of the chain, are an
    /// error.
    TiffStructureReader(const char* name, std::uint32_t directoryLimit, VYKStream& stream, VYKExif& exif);
    TiffStructureReader(const TiffStructureReader&) = default;

    /// Stores the entries of the directory where the stream stands. Without a place for the link to the next
    /// directory, there should be none.
    virtual bool ParseDirectory(const VYKPropertyID& directory, std::uint32_t* nextLink) = 0;

    /// Whether the tag points to directories of the file.
    static bool IsDirectoryPointer(const VYKPropertyID& tag);

    ChainResult ParseChain();

    /// Reads the header where the stream stands, which tells the byte order.
    bool ReadHeader(std::uint32_t& firstOffset);

    /// Parses what a pointer tag points to: all the values of SubIFDs, the first one of other tags.
    bool ParsePointedDirectories(const VYKPropertyItem& pointer);

    TableResult ReadTable(const VYKPropertyID& directory, Table& table);
    bool ReadNextLink(const VYKPropertyID& directory, const Table& table, std::uint32_t* nextLink);

    /// Whether the type is known and the value lies in the stream.
    bool ValidateEntry(const VYKPropertyID& path, const TiffField& entry) const;

    /// Takes the value from the budget, or answers false.
    bool Afford(const TiffField& entry);

    /// Stores the value under the path, its numbers in the machine's byte order. What lies behind the end of
    /// the stream reads as zeros.
    bool StoreValue(const VYKPropertyID& path, const TiffField& entry, const VYKPropertyItem*& item);

    bool Seek(std::uint64_t position);

    /// Moves to a place that the file names by its distance from the header.
    bool SeekToOffset(std::uint32_t offset) { return Seek(headerPosition_ + offset); }
    bool CheckStore(const char* operation) const;

    VYKStream& stream_;
    VYKExif& exif_;
    bool machineByteOrder_ = true;
    int chainLimit_ = std::numeric_limits<int>::max();  ///< directories of the chain that are read
    std::uint32_t directoryCount_ = 0;  ///< entered below the current one of the chain, with it
    std::uint64_t streamSize_ = 0;

private:
    const char* name_;
    std::uint32_t directoryLimit_;
    std::uint64_t headerPosition_ = 0;
    std::shared_ptr<TiffBudget> budget_;
};
