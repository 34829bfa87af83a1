#pragma once

#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <cstdint>
#include <optional>
#include <string>

class VYKExif;
class VYKPropertyID;
class VYKStream;
enum class ByteOrder : int;

/// How the image of a directory is stored, by the tags of the directory. What they don't tell has the value
/// that the TIFF standard gives it.
struct TiffImageTags
{
    TiffImageTags(const VYKExif& exif, const VYKPropertyID& directory);

    /// Whether the samples are JPEG data in YCbCr, which libtiff turns into RGB.
    bool IsYCbCrJpeg() const;

    /// Only one index of up to 8 bits can stand for a colour.
    bool HasUnknownPalette() const;

    /// Samples of a pixel that belong to its colour.
    std::uint32_t GetColorChannels() const;

    /// The type and the layout that the image is loaded as. Both can be unknown.
    Vyk::SampleType GetFileSampleType() const;
    Vyk::SampleLayout GetSampleLayout() const;

    std::uint32_t width;
    std::uint32_t height;
    std::uint32_t bitsPerSample;
    std::uint32_t sampleFormat;
    std::uint32_t samplesPerPixel;
    std::uint32_t extraSamples;  ///< how many of them are no colour
    std::uint32_t compression;
    std::optional<std::uint32_t> photometric;
    bool hasSeparatePlanes;
};

/// Whether the image has strips or tiles of old-style JPEG data that its JPEG file does not lead through.
bool HasSeparateJpegStrips(const VYKExif& exif, const VYKPropertyID& directory, VYKStream& stream);

/// What the strips or tiles take in the file, also where they share bytes.
std::uint64_t CountStripBytes(const VYKExif& exif, const VYKPropertyID& directory);

/// Whether a tag that tells how to decode the image has a value that cannot be read, which is logged. The
/// standard's value for an absent tag would give wrong pixels then.
bool HasDamagedTags(const VYKExif& exif, const VYKPropertyID& directory);

/// The start of a file whose first directory has those tags of the given one that tell how to decode its
/// image. Offsets in it count from its own start, as if the file that the tags come from followed it. Empty,
/// with a logged error, when the tags don't fit each other.
std::string CopyExifValuesToTiff(const VYKExif& exif, const VYKPropertyID& directory, ByteOrder byteOrder);
