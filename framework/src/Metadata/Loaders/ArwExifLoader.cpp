/*
 * Loads the Sony parts of an ARW file's metadata and answers questions about its raw image from
 * the tags. Parsing looks for a Minolta header in two places, adds the ciphered Sony tags, then
 * saves white balance and sensor size from the header. The generator's answers rest on one
 * directory, chosen by FindRawDirectory, so raw type, Bayer grid and precision describe the same
 * image. Missing tags mostly lead to a default instead of a failure.
 */
#include "Metadata/Loaders/ArwExifLoader.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ImageIfd.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/MinoltaRawHeader.h"
#include "Metadata/Loaders/SonyPrivateDirectory.h"

#include <array>

namespace
{

constexpr int kRawFileType = 0x7000;

VYKPropertyID FindRawDirectory(const VYKExif& exif)
{
    // SubIFD 0 is the starting value, so it is still there as the answer when no main image
    // directory is found.
    VYKPropertyID directory = Tags::kSubIfds + 0;
    if (!GetMainImageIFD(exif, directory))
        Vyk::LogDebugFmt("{}::{}: SubIFD0 was used as rawIFD by default.", VYK_FUNCTION, __LINE__);
    return directory;
}

std::optional<MinoltaRawHeader> ReadMRIDataFromSubIFD(VYKStream& stream, VYKExif& exif,
                                                      const std::vector<VYKPropertyID>* filters)
{
    // The parser is told to start from position 0, because the attempt to read a header has
    // already moved the stream.
    TiffParser parser(stream, exif);
    parser.SetInitialStreamPos(0);
    if (filters) parser.SetFilters(*filters);
    if (!parser.ParseTagAsDirectory(Vyk::kDNGPrivateDataID)) return std::nullopt;
    const std::vector<signed char> bytes = exif.GetRawTagValue(Vyk::kMRIDataID);
    if (bytes.empty())
    {
        Vyk::LogDebugFmt("{}::{}: Couldn't find a tag {}.", "VYKExifLoader_ARW::ReadMRIDataFromSubIFD",
                         __LINE__, Vyk::kMRIDataID.ToString());
        return std::nullopt;
    }
    // The blocks lie in memory as the value of a tag, so a buffer stream lets the same reader
    // handle them as in the file.
    VYKStreamBuffer blocks(bytes.data(), bytes.size());
    return MinoltaRawHeader::Read(blocks);
}

std::optional<MinoltaRawHeader> ReadMinoltaHeader(VYKStream& stream, VYKExif& exif,
                                                  const std::vector<VYKPropertyID>* filters)
{
    const std::vector<signed char> position = exif.GetRawTagValue(Vyk::kDNGPrivateDataID);
    // The tag's value is itself a position in the file. It needs four bytes, so a shorter or
    // missing value ends the search before anything is read from it.
    if (position.size() < sizeof(std::uint32_t) ||
        !stream.Seek(ReadWithByteOrder<std::uint32_t>(position.data(), true), VYKStream::kFromStart))
        return std::nullopt;
    // The first camera has the blocks there, the later ones have a directory.
    const auto header = MinoltaRawHeader::Read(stream);
    return header ? header : ReadMRIDataFromSubIFD(stream, exif, filters);
}

}  // namespace

RawType VYKExifPrivateTagGenerator_ARW::GetFormatRawType() const
{
    constexpr unsigned int kCompressed = 2;
    const VYKPropertyID directory = FindRawDirectory(exif_);
    // A directory without this tag counts as a mosaic; only a tag that names something else makes
    // the file an SRaw.
    if (exif_.GetTagValueIfPresent<unsigned int>(directory + TagNumber::kPhotometricInterpretation)
            .value_or(Photometric::kMosaic) != Photometric::kMosaic)
        return kRawSonySRaw;
    // A missing file type compares unequal to 2, so it gives the plain kRawSony.
    return exif_.GetTagValueIfPresent<unsigned int>(directory + kRawFileType) == kCompressed ? kRawSonyCRaw
                                                                                             : kRawSony;
}

std::optional<Vyk::Size> VYKExifPrivateTagGenerator_ARW::GetImageSize() const
{
    std::array<int, 2> size{};  // the blocks count rows that the directory leaves out
    return exif_.GetTagValueAs(Tags::kMinoltaSensorSize, size)
               ? OrExifSize({size[0], size[1]})
               : VYKExifPrivateTagGenerator_Raw::GetImageSize();
}

std::optional<std::uint32_t> VYKExifPrivateTagGenerator_ARW::GetBayerGrid() const
{
    // A pattern in the directory outranks the layouts assumed below for each body.
    if (exif_.HasTag(GetRawDirectory() + TagNumber::kCfaPattern))
        return VYKExifPrivateTagGenerator_Raw::GetBayerGrid();
    // The samples of an SRaw are no mosaic, so there is no grid to tell.
    if (GetFormatRawType() == kRawSonySRaw) return std::nullopt;
    // The first camera has no such directory; all that followed it have one layout.
    return body_ == SonyA100 ? kBayerGridGRBG : kBayerGridRGGB;
}

std::optional<unsigned int> VYKExifPrivateTagGenerator_ARW::GetPrecision() const
{
    return VYKExifLoader_ARW::GetRawPrecision(exif_);
}

VYKPropertyID VYKExifPrivateTagGenerator_ARW::GetRawDirectory() const { return FindRawDirectory(exif_); }

unsigned int VYKExifLoader_ARW::GetRawPrecision(const VYKExif& exif)
{
    constexpr unsigned int kHighPrecision = 14;
    constexpr unsigned int kUsualPrecision = 12;
    const VYKPropertyID directory = FindRawDirectory(exif);
    std::array<unsigned int, 3> layout{};
    const bool hasLayout = exif.GetTagValueAs(directory + TagNumber::kImageWidth, &layout[0]) &&
                           exif.GetTagValueAs(directory + TagNumber::kImageLength, &layout[1]) &&
                           exif.GetTagValueAs(directory + TagNumber::kStripByteCounts, &layout[2]);
    // One byte per sample marks compressed data whose samples unpack to 14 bits: 4000 by 3000 with
    // 12000000 bytes gives 14, whatever BitsPerSample says. The product is taken in 64 bits so
    // that it cannot wrap and match by chance.
    const bool isByteForEachSample = hasLayout && std::uint64_t{layout[0]} * layout[1] == layout[2];
    if (isByteForEachSample || exif.GetTagValueIfPresent<unsigned int>(Tags::Sony::kRawFormat) == 1u)
        return kHighPrecision;
    // Only cameras with 14 bits offer a choice of raw files.
    return exif.GetTagValueIfPresent<unsigned int>(directory + TagNumber::kBitsPerSample)
        .value_or(exif.HasTag(Tags::Sony::kRawFormat) ? kHighPrecision : kUsualPrecision);
}

bool VYKExifLoader_ARW::ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                                      const std::vector<VYKPropertyID>* filters, BodyType)
{
    const auto header = ReadMinoltaHeader(stream, exif, filters);
    AddSonyCipheredTags(stream, exif);
    // Where there is such a block its size holds: the directory of the mosaic tells 8 rows too few.
    return !header || (header->SaveWhiteBalance(exif) && header->SaveSensorSize(exif));
}
