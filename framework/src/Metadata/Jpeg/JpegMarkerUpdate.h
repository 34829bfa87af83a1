#pragma once

#include "Metadata/Jpeg/JpegSegments.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class VYKStream;

/// The segments of a JPEG file that stand before its first scan. What is not replaced stays as it was.
class JpegMarkerUpdate
{
public:
    /// Leaves the stream where the rest of the file begins. False when it holds no JPEG.
    bool Read(VYKStream& stream);

    /// The contents of the segments of one kind, in file order. Valid until the segments change.
    std::vector<std::string_view> GetMultipleMarkerData(JpegMarkerId id) const;

    /// Replaces all segments of the kind. The new ones come with their signatures.
    void SetMultipleMarkerData(JpegMarkerId id, const std::vector<std::string>& segments);
    void RemoveMarker(JpegMarkerId id);

    /// The start of the new file, with the metadata first.
    std::string Serialize() const;

private:
    struct Segment
    {
        std::string_view GetData() const { return std::string_view(bytes).substr(headerSize); }
        int GetRank() const;

        std::uint16_t marker = 0;
        std::string bytes;  ///< with the marker, and whatever stands before it
        std::size_t headerSize = 0;

        // How far its data and its end were from what follows the segments; 0 for a new one.
        std::uint64_t oldStart = 0;
        std::uint64_t oldEnd = 0;
    };

    static bool ReadMarker(VYKStream& stream, Segment& segment);
    static bool ReadData(VYKStream& stream, Segment& segment);

    /// The segments of the EXIF block that counts.
    std::vector<const Segment*> FindExif() const;
    void CorrectExif(const std::vector<std::span<char>>& parts, std::uint64_t oldStart,
                     const std::string& file) const;

    std::vector<Segment> segments_;
    std::uint64_t oldSize_ = 0;
    std::uint64_t oldExifEnd_ = 0;  ///< its distance from what follows the segments
};
