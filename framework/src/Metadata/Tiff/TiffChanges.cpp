/*
 * Collects writes in memory as pieces keyed by their start, so that distant positions cost no
 * memory for the gaps between them. Write extends the piece that ends at the position or starts
 * another, and Seek may go anywhere from 0 up, even beyond the data.
 */
#include "Metadata/Tiff/TiffChanges.h"

#include <algorithm>
#include <iterator>

bool SparseStream::Write(const void* buffer, std::uint64_t size, std::uint64_t& writtenCount)
{
    // Most writes go on where the last one ended.
    auto piece = pieces_.upper_bound(position_);
    const auto previous = piece == pieces_.begin() ? pieces_.end() : std::prev(piece);
    const bool joins = previous != pieces_.end() && previous->first + previous->second.size() == position_;
    piece = joins ? previous : pieces_.try_emplace(position_).first;
    // When joining, the offset is the end of the string, so nothing is replaced and the bytes are
    // appended. A piece that already starts here has its first bytes overwritten and keeps the
    // rest.
    piece->second.replace(position_ - piece->first, size, static_cast<const char*>(buffer), size);
    position_ += size;
    writtenCount = size;
    return true;
}

bool SparseStream::Seek(std::int64_t offset, Whence origin)
{
    std::uint64_t start = 0;
    if (origin == kFromCurrent) start = position_;
    // The end is that of the piece with the highest start, or 0 without pieces.
    if (origin == kFromEnd && !pieces_.empty())
        start = pieces_.rbegin()->first + pieces_.rbegin()->second.size();
    if (offset < 0 && start < static_cast<std::uint64_t>(-offset)) return false;
    position_ = start + static_cast<std::uint64_t>(offset);
    return true;
}

bool SparseStream::Tell(std::uint64_t& position) const
{
    position = position_;
    return true;
}
