/*
 * Loads Olympus raw files, some of which begin with a signature of their own instead of that of
 * TIFF. For these the main directory is parsed from the offset in the header, and other files take
 * the path of the base loader. The generator derives the pattern and the precision from the tags.
 */
#include "Metadata/Loaders/OrfExifLoader.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/PrivateTags.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/Tiff/TiffValues.h"

namespace
{

/// Empty for a file with the usual signature.
std::optional<std::uint32_t> FindDirectoryOfOwnFormat(VYKStream& stream)
{
    constexpr std::uint16_t kMagic = 0x5352;
    // Puts the stream back where it stood on every return, so that the base loader can read the
    // same header again.
    const StreamOffsetAutoPopper returnHere(stream);
    TiffHeader header;
    const bool isOwn =
        ReadTiffHeader(stream, header) && header.byteOrder == kTiffLittleEndian && header.magic == kMagic;
    return isOwn ? std::optional(header.firstIfdOffset) : std::nullopt;
}

}  // namespace

std::optional<std::uint32_t> VYKExifPrivateTagGenerator_ORF::GetBayerGrid() const
{
    return GetBayerGridFromCfaBuffer(exif_, IsExifOfMachineOrder(exif_));
}

std::optional<unsigned int> VYKExifPrivateTagGenerator_ORF::GetPrecision() const
{
    constexpr unsigned int kFewestBits = 8;
    constexpr unsigned int kUsualBits = 12;
    constexpr unsigned int kWordBits = 16;
    // The directory may state the width of a word, of which the samples fill less.
    const auto stored = VYKExifPrivateTagGenerator_Raw::GetPrecision();
    const unsigned int valid =
        ReadNumberInTag<std::uint16_t>(exif_, Tags::Olympus::kValidBits, 0).value_or(0);
    // The number in the maker note counts only from 8 up to the stored width. If no width is
    // stored, the comparison with the empty value is false.
    if (valid >= kFewestBits && valid <= stored) return valid;
    // A stored 16 with a valid 14 gives 14 above, and with no usable number it gives 12 here.
    // Other widths pass unchanged.
    return stored == kWordBits ? kUsualBits : stored;
}

bool VYKExifLoader_ORF::ParseTiffAndDeduceBody(VYKStream& stream, VYKExif& exif, BodyType& body,
                                               const std::vector<VYKPropertyID>* filters)
{
    const auto directory = FindDirectoryOfOwnFormat(stream);
    if (!directory) return VYKExifLoader::ParseTiffAndDeduceBody(stream, exif, body, filters);
    TiffParser parser(stream, exif);
    if (filters) parser.SetFilters(*filters);
    // This path does not run the base method, so it records the byte order and looks for the body
    // itself. The order is known, because only little-endian headers are accepted as the own
    // format.
    return parser.ParseSpecialTagAsDirectory(Vyk::kMainDirectory, true, *directory) &&
           exif.SetTagValue(Tags::kParsedByteOrder, int{kTiffLittleEndian}) && FindBody(exif, body);
}
