#pragma once

#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include <cstdint>
#include <map>
#include <optional>
#include <string>

/// Keeps what is written, without the bytes between. It cannot be read.
class SparseStream : public VYKStream
{
public:
    bool IsReady() const override { return true; }
    bool Read(void*, std::uint64_t, std::uint64_t&) override { return false; }
    bool Write(const void* buffer, std::uint64_t size, std::uint64_t& writtenCount) override;
    bool Seek(std::int64_t offset, Whence origin) override;
    bool Tell(std::uint64_t& position) const override;

    /// By their positions.
    const std::map<std::uint64_t, std::string>& GetPieces() const { return pieces_; }

private:
    std::map<std::uint64_t, std::string> pieces_;
    std::uint64_t position_ = 0;
};

/// What an update changes in a TIFF file, which may be too large to be held in memory.
struct TiffChanges
{
    std::uint32_t copyLimit = 0;  ///< what lies behind it in the old file is given up
    bool isAppended = false;      ///< the old metadata is whole until the header points to the new
    SparseStream pieces;
};

/// The position of the pointer to the first directory.
inline constexpr std::uint64_t kTiffPointerPosition = 4;

/// The same as UpdateTiffData with padding kept. To a large file the new metadata may be appended, so that it
/// need not be written anew.
std::optional<TiffChanges> FindTiffChanges(VYKStream& input, const VYKExif& exif, ByteOrder byteOrder,
                                           const IfdPlacements& placements, bool mayAppend);
