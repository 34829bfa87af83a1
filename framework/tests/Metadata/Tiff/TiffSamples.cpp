/*
 * Collects the TIFF structures of the sample files and describes parsed tags as text for
 * comparison. Each file is either such a structure itself or is searched for an embedded one;
 * files without one are left out. The descriptions hold the path, type and raw bytes, so two
 * stores can be compared as lists.
 */
#include "Metadata/Tiff/TiffSamples.h"

#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <string_view>

using namespace std::string_view_literals;

namespace
{

bool IsTiff(std::string_view data)
{
    for (const std::string_view start : {"II*\0"sv, "MM\0*"sv, "IIU\0"sv, "IIRO"sv, "MMOR"sv})
        if (data.starts_with(start)) return true;
    return false;
}

// The first byte counts most: 01 02 gives 1 * 256 + 2 = 258. An empty view gives 0.
std::size_t ReadBigEndian(std::string_view bytes)
{
    std::size_t number = 0;
    for (const char byte : bytes)
        number = number << 8 | static_cast<unsigned char>(byte);
    return number;
}

/// The structure in a file that begins otherwise: EXIF of JPEG and PNG, the first ones of MRW and CR3.
std::string_view FindTiff(std::string_view file)
{
    struct Block
    {
        std::string_view marker;
        int sizePosition;  ///< from the marker
        std::size_t sizeLength;
        std::size_t overhead;  ///< what the size counts beside the structure
        std::size_t start;
    };
    // In JPEG the size counts its own two bytes and the six of the marker, hence 8 to subtract; a
    // PNG length counts the data alone. The CR3 box counts its size and name, 4 + 4.
    constexpr Block kBlocks[] = {{"Exif\0\0"sv, -2, 2, 8, 6},
                                 {"eXIf"sv, -4, 4, 0, 4},
                                 {"\0TTW"sv, 4, 4, 0, 8},
                                 {"CMT1"sv, -4, 4, 8, 4}};
    if (IsTiff(file)) return file;
    for (const Block& block : kBlocks)
    {
        const std::size_t marker = file.find(block.marker);
        // The size may lie up to four bytes before the marker, so an earlier hit cannot be used.
        if (marker == file.npos || marker < 4 || !IsTiff(file.substr(marker + block.start))) continue;
        // A negative position wraps round in the cast, and the addition wraps it back: -2 ends up
        // two bytes before the marker.
        const std::size_t size = ReadBigEndian(
            file.substr(marker + static_cast<std::size_t>(block.sizePosition), block.sizeLength));
        return file.substr(marker + block.start, size - block.overhead);
    }
    return {};
}

}  // namespace

std::vector<VykTest::TiffSample> VykTest::TiffSamples(const std::string& folder, bool withDamaged)
{
    std::vector<TiffSample> samples;
    for (const std::filesystem::path& path : SamplesIn(folder))
    {
        const std::string name = std::filesystem::relative(path, SamplesFolder()).generic_string();
        if (name.starts_with("damaged/") && !withDamaged) continue;
        const std::string file = ReadFile(path);
        const std::string_view data = FindTiff(file);
        if (!data.empty()) samples.push_back({name, std::string(data)});
    }
    return samples;
}

std::vector<std::string> VykTest::DescribeTags(const VYKExif& exif)
{
    std::vector<std::string> tags;
    exif.EnumerateTags(VYKExif::kAllTags, [&](const VYKPropertyID& path, const VYKExif&) {
        const int tag = path.GetTag();
        // Pointers change whenever a structure is laid out anew, so comparing them would report
        // differences that mean nothing.
        const bool isPointer = tag == 34665 || tag == 34853 || tag == 40965;
        const VYKPropertyItem* item = nullptr;
        if (!isPointer && !Vyk::IsFrameworkTag(path) &&
            VYKExif_GetPropertyItemReference(&exif, path, &item) && !item->isPrivate)
            tags.push_back(path.ToString() + " " + std::to_string(item->type) + " " +
                           std::string(item->value, item->value + item->size));
        return true;
    });
    return tags;
}
