/*
 * Fills the store with the metadata of a PNG file. ReadSpecificFormatHeader gathers everything in
 * metadata_ and has to succeed first, because the later steps ignore the stream and work from that
 * copy. Comments and Photoshop resources go through the functions for JPEG segments, so that they
 * are stored in the same way for both formats.
 */
#include "Metadata/Loaders/PngExifLoader.h"

#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Foundation/Values/Value.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Jpeg/SegmentBlocks.h"
#include "Metadata/Loaders/RgbTagGenerator.h"

namespace
{

constexpr VYKPropertyID kDocumentName = Vyk::kMainDirectory + 269;

// The unit written here is the centimetre, so the number per metre is divided by 100: 11811
// becomes 118.11, which is about 300 per inch.
bool SetResolution(VYKExif& exif, const std::array<std::uint32_t, 2>& pixelsPerMetre)
{
    using Rational = Vyk::Rational_T<unsigned int>;
    constexpr int kCentimetre = 3;
    return exif.SetTagValue(Tags::kXResolution, Rational(pixelsPerMetre[0], 100)) &&
           exif.SetTagValue(Tags::kYResolution, Rational(pixelsPerMetre[1], 100)) &&
           exif.SetTagValue(Tags::kResolutionUnit, kCentimetre);
}

bool SetBytes(VYKExif& exif, const VYKPropertyID& tag, const std::string& bytes)
{
    // Empty bytes count as success and leave the tag as it was.
    return bytes.empty() || exif.SetRawTagValue(tag, kPropertyTypeByte, {bytes.begin(), bytes.end()});
}

void SetMissingText(VYKExif& exif, const VYKPropertyID& tag, const std::string& text)
{
    // A text that the EXIF block already brought is not replaced.
    if (text.empty() || exif.HasTag(tag)) return;
    // The range includes the terminating null, which EXIF expects at the end of a text: "abc" is
    // stored as four bytes.
    const char* const end = text.c_str() + text.size() + 1;
    exif.SetRawTagValue(tag, kPropertyTypeAscii, {text.c_str(), end});
}

}  // namespace

std::unique_ptr<VYKExifPrivateTagGenerator> VYKExifLoader_LibPNG::CreateVYKExifPrivateTagGenerator(
    VYKExif& exif, BodyType body, bool hasMakerNote) const
{
    return std::make_unique<VYKExifPrivateTagGenerator_RGB>(exif, body, hasMakerNote, metadata_.size);
}

bool VYKExifLoader_LibPNG::ReadSpecificFormatHeader(VYKStream& stream)
{
    auto metadata = PngMetadata::Read(stream);
    // On failure metadata_ keeps its former content.
    if (!metadata) return false;
    metadata_ = std::move(*metadata);
    return true;
}

bool VYKExifLoader_LibPNG::ParseTiffAndDeduceBody(VYKStream&, VYKExif& exif, BodyType& body,
                                                  const std::vector<VYKPropertyID>* filters)
{
    // This comes before the texts, so that SetMissingText can tell which of them are missing.
    ParseEmbeddedTiff(metadata_.exif, exif, body, filters);
    SetMissingText(exif, kDocumentName, metadata_.title);
    SetMissingText(exif, Tags::kImageDescription, metadata_.description);
    SetMissingText(exif, Tags::kArtist, metadata_.author);
    SetMissingText(exif, Tags::kCopyright, metadata_.copyright);
    return true;
}

bool VYKExifLoader_LibPNG::ParseSpecificFormatBinaryTags(VYKStream&, VYKExif& exif,
                                                         const std::vector<VYKPropertyID>*, BodyType)
{
    // The 16-bit length of a JPEG segment counts its own two bytes, which leaves 65535 - 2 = 65533
    // for the text. A longer comment is left out without making the step fail.
    constexpr std::size_t kLongestComment = 65533;  // in a JPEG file
    const std::string& comment = metadata_.comment;
    const std::string& profile = metadata_.colorProfile;
    if (!comment.empty() && comment.size() <= kLongestComment)
        StoreOtherJpegSegments({kJpegComment + comment}, exif);
    // A missing profile or resolution is no failure; only a write that does not succeed is.
    return (profile.empty() || exif.SetRawTagValue(Tags::kIccProfile, kPropertyTypeUndefined,
                                                   {profile.begin(), profile.end()})) &&
           (!metadata_.pixelsPerMetre || SetResolution(exif, *metadata_.pixelsPerMetre));
}

void VYKExifLoader_LibPNG::ParsePhotoshopTags(VYKExif& exif)
{
    // Resources and IPTC bytes are stored before the base class is called, since it is given only
    // the store to parse.
    StoreJpegPhotoshopResources({metadata_.photoshopResources}, exif);
    SetBytes(exif, Tags::kIptc, metadata_.iptc);
    VYKExifLoader::ParsePhotoshopTags(exif);
}

bool VYKExifLoader_LibPNG::ParseXMPData(VYKExif& exif)
{
    return SetBytes(exif, Tags::kXmpPacket, metadata_.xmp);
}
