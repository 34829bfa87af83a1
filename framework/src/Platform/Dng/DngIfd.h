#pragma once

#include "Platform/Dng/DngDirectory.h"

#include <cstdint>
#include <vector>

inline namespace VykDng
{

class dng_host;
struct dng_pixel_buffer;

enum dng_new_subfile_type : std::uint32_t
{
    sfMainImage = 0,
    sfPreviewImage = 1,
    sfEnhancedImage = 16,
};

enum dng_photometric : std::uint32_t
{
    piCFA = 32803,
    piLinearRaw = 34892,
};

enum dng_compression : std::uint32_t
{
    ccUncompressed = 1,
    ccJPEG = 7,
    ccDeflate = 8,
    ccOldDeflate = 32946,
    ccLossyJPEG = 34892,
};

enum dng_predictor : std::uint32_t
{
    cpNullPredictor = 1,
    cpHorizontalDifference = 2,
    cpHorizontalDifferenceX2 = 34892,
    cpHorizontalDifferenceX4 = 34893,
};

/// An image of a DNG file, as its directory describes it.
struct dng_ifd
{
    explicit dng_ifd(const dng_directory& directory);

    /// Whether it holds what the sensor saw.
    bool IsRaw() const
    {
        return fPhotometricInterpretation == piCFA || fPhotometricInterpretation == piLinearRaw;
    }

    /// Throws dng_exception for an image that is stored in a way that cannot be decoded.
    void CheckForm() const;

    /// The same also for one that is not all in the file. To be asked before memory is allocated for it.
    void CheckImage(dng_stream& stream) const;

    /// Decodes the samples, with their values, into an image of this size.
    void ReadImage(dng_host& host, dng_stream& stream, const dng_pixel_buffer& image) const;

    /// Where a row belongs: the rows may be stored in several passes over the image.
    std::uint32_t GetImageRow(std::uint32_t storedRow) const;

    /// What the samples stand for; empty when they stand for themselves.
    std::vector<std::uint16_t> GetLinearizationTable() const;

    dng_directory fDirectory;
    bool fUsesNewSubFileType;
    std::uint32_t fNewSubFileType;
    std::uint32_t fImageWidth;
    std::uint32_t fImageLength;
    std::uint32_t fBitsPerSample;
    std::uint32_t fSamplesPerPixel;
    std::uint32_t fPhotometricInterpretation;
    std::uint32_t fPlanarConfiguration;
    std::uint32_t fCompression;
    std::uint32_t fPredictor;
    std::uint32_t fTileWidth;  ///< of strips, the width of the image
    std::uint32_t fTileLength;
    std::uint32_t fRowInterleaveFactor;
    bool fLosslessJPEGBug16 = false;  ///< whether the largest difference has needless bits
    unsigned int fDroppedBits =
        0;  ///< the lowest of samples wider than 16 bits; what still overflows is clipped
};

}  // namespace VykDng
