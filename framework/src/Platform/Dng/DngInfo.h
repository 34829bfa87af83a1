#pragma once

#include <Vyk/Platform/DngFwd.h>

#include "Platform/Dng/DngIfd.h"

#include <cstdint>
#include <vector>

inline namespace VykDng
{

/// The images of a DNG file, or of another TIFF file with raw data.
class dng_info
{
public:
    /// Throws dng_exception for a damaged file.
    explicit dng_info(dng_stream& stream);

    bool IsValidDNG() const { return fDNGVersion != 0; }

    /// Throws dng_exception when there is none.
    const dng_ifd& GetMainIFD() const;

    /// The first profile that the file embeds. False when it has none; throws dng_exception for a damaged
    /// one.
    bool GetDefaultProfile(dng_stream& stream, dng_camera_profile& profile) const;

    std::uint32_t fDNGVersion = 0;  ///< a byte for each number; 0 for a file of another kind
    std::vector<dng_ifd> fIFD;      ///< the first directory, then its SubIFDs
    std::int32_t fMainIndex = -1;
    std::int32_t fEnhancedIndex = -1;  ///< of the main image as a program has improved it
};

}  // namespace VykDng
