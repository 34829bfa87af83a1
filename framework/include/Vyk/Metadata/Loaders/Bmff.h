#pragma once

#include <Vyk/Foundation/Export.h>

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class VYKStream;

/// The way to a box of an ISO base media file: "moov.trak[2].mdia" leads to the media box of the third track,
/// "uuid[85C0B687-820F-11E0-8111-F4CE462B6A48]" to the box of a maker.
class VYK_API BoxPath
{
public:
    struct Selector
    {
        std::uint32_t type = 0;
        std::uint32_t index = 0;  ///< among the boxes of the type
        std::array<std::uint8_t, 16> extendedType{};

        bool operator==(const Selector&) const = default;
    };

    /// Empty for a text that is no path.
    static BoxPath Create(std::string_view text);

    bool IsEmpty() const { return selectors_.empty(); }
    const std::vector<Selector>& GetSelectors() const { return selectors_; }

    /// Empty when one of the paths is.
    BoxPath operator+(const BoxPath& inner) const;

private:
    std::vector<Selector> selectors_;
};

namespace Vyk
{

/// The position where the box starts, with its size. The stream may stand anywhere afterwards.
VYK_API std::optional<std::uint64_t> BMFFSeek(VYKStream& stream, const BoxPath& path);
VYK_API std::optional<std::uint64_t> BMFFSeek(VYKStream& stream, std::string_view path);

}  // namespace Vyk

// The tracks of Canon's raw files, from 0 to 3. What is missing throws std::runtime_error.

VYK_API BoxPath GetPathToTrack(int track);

/// The path of a box in the track.
VYK_API BoxPath GetPathToTrackBox(const std::string& path, int track);

// Of the data of the track. These leave the stream where it stands.

VYK_API std::uint64_t GetChunkOffset(VYKStream& stream, int track);
VYK_API std::uint32_t GetSampleSize(VYKStream& stream, int track);

/// Moves the stream to the data of the track.
VYK_API void SeekToChunkOffset(VYKStream& stream, int track);
