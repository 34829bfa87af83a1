/*
 * Reads the directories of a TIFF-based file and picks out its main and enhanced images and its
 * camera profile. The constructor goes through header, first directory, version and
 * sub-directories in turn, then searches for the two images and keeps their indexes, where -1
 * means none. The profile lookup starts from the first directory, which is there whenever
 * construction has succeeded.
 */
#include "Platform/Dng/DngInfo.h"

#include <Vyk/Platform/DngCameraProfile.h>

#include "Platform/Dng/DngError.h"

#include <algorithm>

inline namespace VykDng
{

namespace
{

enum Tag : std::uint16_t
{
    kSubIFDs = 330,
    kDNGVersion = 50706,
    kExtraCameraProfiles = 50933,
};

constexpr std::uint16_t kTiffMagic = 42;
constexpr std::size_t kMaxSubIFDs = 121;

/// Early writers stored the largest difference of lossless JPEG data in a way of their own.
constexpr std::uint32_t kVersion1_1 = 0x01010000;

template <class Condition>
std::int32_t FindIndex(const std::vector<dng_ifd>& ifds, Condition condition)
{
    const auto found = std::ranges::find_if(ifds, condition);
    return found == ifds.end() ? -1 : static_cast<std::int32_t>(found - ifds.begin());
}

}  // namespace

dng_info::dng_info(dng_stream& stream)
{
    const dng_file_header header(stream, 0);
    if (header.magic != kTiffMagic) throw dng_exception(dng_error_bad_format, "This is no DNG file.");
    fIFD.emplace_back(dng_directory(stream, header, header.firstDirectory));
    const dng_directory& first = fIFD.front().fDirectory;
    // The numbers 1, 4, 0, 0 become 0x01040000, so that versions compare as integers.
    for (const std::uint32_t number : first.GetIntegers(kDNGVersion))
        fDNGVersion = fDNGVersion << 8 | number;

    // Read before the loop below adds to fIFD: growing the vector may move its elements and leave
    // the reference first dangling.
    const auto offsets = first.GetIntegers(kSubIFDs);
    if (offsets.size() > kMaxSubIFDs)
        throw dng_exception(dng_error_bad_format, "The DNG file has too many images.");
    for (const std::uint32_t offset : offsets)
        fIFD.emplace_back(dng_directory(stream, header, offset));

    // A version of 0 means that the file is no DNG, so it must not count as an early one.
    for (dng_ifd& ifd : fIFD)
        ifd.fLosslessJPEGBug16 = fDNGVersion != 0 && fDNGVersion < kVersion1_1;
    fMainIndex =
        FindIndex(fIFD, [](const dng_ifd& ifd) { return ifd.fNewSubFileType == sfMainImage && ifd.IsRaw(); });
    fEnhancedIndex =
        FindIndex(fIFD, [](const dng_ifd& ifd) { return ifd.fNewSubFileType == sfEnhancedImage; });
}

const dng_ifd& dng_info::GetMainIFD() const
{
    if (fMainIndex < 0) throw dng_exception(dng_error_bad_format, "The DNG file has no main image.");
    return fIFD[static_cast<std::size_t>(fMainIndex)];
}

bool dng_info::GetDefaultProfile(dng_stream& stream, dng_camera_profile& profile) const
{
    const dng_directory& first = fIFD.front().fDirectory;
    // The profile of the first directory goes before the extra ones, which are tried in their
    // stored order.
    profile.Parse(first);
    if (profile.IsValid()) return true;
    for (const std::uint32_t offset : first.GetIntegers(kExtraCameraProfiles))
    {
        profile.ParseExtended(stream, offset);
        if (profile.IsValid()) return true;
    }
    return false;
}

}  // namespace VykDng
