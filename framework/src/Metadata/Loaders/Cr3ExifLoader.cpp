/*
 * Gathers the metadata of a Canon file that is built from boxes and answers questions about its
 * raw samples. Up to four small TIFF blocks, each from its own box, go into one VYKExif: the main
 * directory first, then the Exif and GPS directories and the maker note, after which the body is
 * looked up. A later step keeps the header of the compressed image in facts_, and the tag
 * generator derives raw type, size, Bayer grid and precision from it. If that header cannot be
 * loaded, facts_ stays empty and the file still loads, with the size then taken from the Exif
 * tags.
 */
#include "Metadata/Loaders/Cr3ExifLoader.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/BmffBox.h"
#include "Metadata/Loaders/TimedMetadata.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <array>
#include <climits>

namespace
{

using Filters = std::vector<VYKPropertyID>;

std::vector<signed char> ReadMetadataBox(VYKStream& stream, const char* name)
{
    constexpr const char* kCanonBox = "moov.uuid[85C0B687-820F-11E0-8111-F4CE462B6A48]";
    return Vyk::BMFFReadContent(stream, BoxPath::Create(kCanonBox) + BoxPath::Create(name));
}

// Its failure ends the loading of the file, unlike that of an inner directory.
bool ParseMainDirectory(const std::vector<signed char>& tiff, VYKExif& exif, const Filters* filters)
{
    VYKStreamBuffer stream(tiff.data(), tiff.size());
    TiffParser parser(stream, exif);
    if (filters) parser.SetFilters(*filters);
    return parser.ParseTiff();
}

/// Adds tags that other files keep below the main directory.
void ParseInnerDirectory(const std::vector<signed char>& tiff, const VYKPropertyID& directory, VYKExif& exif,
                         const Filters* filters)
{
    // The block has a TIFF header of its own but no parent directory, so the caller names the one
    // under which its first directory is filed. The parser's result is not passed on: a bad block
    // costs only its own tags.
    VYKStreamBuffer stream(tiff.data(), tiff.size());
    TiffParser parser(stream, exif);
    if (filters) parser.SetFilters(*filters);
    parser.ParseFirstDirectory(directory);
}

/// Offsets in the maker note count from the header in front of it.
void SetMakerNote(const std::vector<signed char>& tiff, VYKExif& exif)
{
    // An empty box ends here too, and the check keeps the start of the range below within the
    // data.
    if (tiff.size() <= kTiffHeaderSize) return;
    exif.SetRawTagValue(Vyk::kMakerNoteDirectory, kPropertyTypeUndefined,
                        {tiff.begin() + kTiffHeaderSize, tiff.end()});
    // The stored bytes begin after the header, so whoever resolves an offset needs to know how far
    // they lie from the point it counts from.
    exif.SetTagValue(Tags::kParsedMakerNoteOffset, kTiffHeaderSize);
}

}  // namespace

RawType VYKExifPrivateTagGenerator_CR3::GetFormatRawType() const
{
    return facts_ && facts_->levelCount > 0 ? kRawCanonCRAW : kRawCanonCR3;
}

std::optional<Vyk::Size> VYKExifPrivateTagGenerator_CR3::GetImageSize() const
{
    // A larger side would not fit the int that the size is cast to.
    if (!facts_ || std::max(facts_->width, facts_->height) > INT_MAX) return ReadExifSize();
    return OrExifSize({static_cast<int>(facts_->width), static_cast<int>(facts_->height)});
}

std::optional<std::uint32_t> VYKExifPrivateTagGenerator_CR3::GetBayerGrid() const
{
    // The order is that of cfaPhase, so it must not change: phase 1 gives GRBG, phase 2 GBRG, and
    // phase 4 or above gives no grid.
    static constexpr std::array kGrids{kBayerGridRGGB, kBayerGridGRBG, kBayerGridGBRG, kBayerGridBGGR};
    if (!facts_ || facts_->cfaPhase >= kGrids.size()) return std::nullopt;
    return kGrids[facts_->cfaPhase];
}

std::optional<unsigned int> VYKExifPrivateTagGenerator_CR3::GetPrecision() const
{
    return facts_ ? std::optional<unsigned int>(facts_->sampleBits) : std::nullopt;
}

bool VYKExifLoader_CR3::InitializeSpecificFormat(VYKStream&, LoadMakernote loadMakernote)
{
    // Kept for ParseSpecificFormatBinaryTags, which is not told itself whether the maker note is
    // wanted.
    needsMakerNote_ = loadMakernote == LoadMakernote::Yes;
    return true;
}

bool VYKExifLoader_CR3::ParseTiffAndDeduceBody(VYKStream& stream, VYKExif& exif, BodyType& body,
                                               const std::vector<VYKPropertyID>* filters)
{
    if (!ParseMainDirectory(ReadMetadataBox(stream, "CMT1"), exif, filters)) return false;
    ParseInnerDirectory(ReadMetadataBox(stream, "CMT2"), Vyk::kExifDirectory, exif, filters);
    ParseInnerDirectory(ReadMetadataBox(stream, "CMT4"), Vyk::kGpsDirectory, exif, filters);
    SetMakerNote(ReadMetadataBox(stream, "CMT3"), exif);
    return FindBody(exif, body);
}

bool VYKExifLoader_CR3::ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                                      const std::vector<VYKPropertyID>*, BodyType)
{
    constexpr const char* kXmpBox = "uuid[BE7ACFCB-97A9-42E8-9C71-999491E3AFAC]";
    XlaseMainHeader header;
    // A failed load also clears what an earlier one left in facts_.
    facts_ = LoadXlaseMainHeader(stream, header) ? std::optional(header) : std::nullopt;
    const std::vector<signed char> xmp = Vyk::BMFFReadContent(stream, BoxPath::Create(kXmpBox));
    // The packet is stored whatever the filters say. Without the box, a packet that the
    // directories brought stays as it is.
    if (!xmp.empty()) exif.SetRawTagValue(Tags::kXmpPacket, kPropertyTypeByte, xmp);
    if (needsMakerNote_) AddTimedMakerNoteTags(stream, exif);
    return true;
}
