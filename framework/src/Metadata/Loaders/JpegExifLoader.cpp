/*
 * Reads the metadata of a JPEG file through libjpeg. Opening the file reads its header once and
 * keeps the segments in the decompressor, from which the parsing steps then take EXIF, XMP,
 * Photoshop resources, the colour profile and the rest. InitializeSpecificFormat must therefore
 * succeed before the other steps run. The loader owns the decompressor and releases it before it
 * opens another file and when it is destroyed.
 */
#include "Metadata/Loaders/JpegExifLoader.h"

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Jpeg/JpegMetadataReader.h"
#include "Metadata/Jpeg/SegmentBlocks.h"
#include "Metadata/Loaders/RgbTagGenerator.h"

using ExifIO_LibJpeg::GetSegmentContents;

namespace
{

bool SetShort(VYKExif& exif, const VYKPropertyID& tag, std::uint16_t value)
{
    // The value is stored as its two bytes in the order of this machine. The parameter has already
    // widened the density unit, which libjpeg keeps in a single byte.
    const auto* const bytes = reinterpret_cast<const signed char*>(&value);
    return exif.SetRawTagValue(tag, kPropertyTypeShort, {bytes, bytes + sizeof(value)});
}

}  // namespace

VYKExifLoader_LibJpeg::~VYKExifLoader_LibJpeg() { Close(); }

void VYKExifLoader_LibJpeg::Close()
{
    // The member starts zero-initialised, so a null error manager means that nothing was opened
    // and nothing has to be released.
    if (decompressor_.err) ExifIO_LibJpeg::Close(decompressor_);
}

std::unique_ptr<VYKExifPrivateTagGenerator> VYKExifLoader_LibJpeg::CreateVYKExifPrivateTagGenerator(
    VYKExif& exif, BodyType body, bool hasMakerNote) const
{
    // The size comes from the header that libjpeg has read, so the file must be initialised first.
    const Vyk::Size size(static_cast<int>(decompressor_.image_width),
                         static_cast<int>(decompressor_.image_height));
    return std::make_unique<VYKExifPrivateTagGenerator_RGB>(exif, body, hasMakerNote, size);
}

bool VYKExifLoader_LibJpeg::InitializeSpecificFormat(VYKStream& stream, LoadMakernote)
{
    Close();
    return ExifIO_LibJpeg::Open(decompressor_, stream) &&
           ExifIO_LibJpeg::ReadHeader(decompressor_, ExifIO_LibJpeg::LoadType::AllMetadata);
}

bool VYKExifLoader_LibJpeg::ParseTiffAndDeduceBody(VYKStream&, VYKExif& exif, BodyType& body,
                                                   const std::vector<VYKPropertyID>* filters)
{
    ParseEmbeddedTiff(JoinExif(GetSegmentContents(decompressor_, JpegMarkerId::Exif)).block, exif, body,
                      filters);
    // Reported whatever the EXIF block held, because this loader accepts an unknown body too.
    return true;
}

bool VYKExifLoader_LibJpeg::ParseSpecificFormatBinaryTags(VYKStream&, VYKExif& exif,
                                                          const std::vector<VYKPropertyID>*, BodyType)
{
    ExifIO_LibJpeg::LoadICCProfile(decompressor_, exif);
    if (!StoreOtherJpegSegments(ExifIO_LibJpeg::GetOtherSegments(decompressor_), exif)) return false;
    // Without a JFIF marker the density fields hold only the defaults of libjpeg, so no JFIF tag
    // is written and the step succeeds.
    return !decompressor_.saw_JFIF_marker || (SetShort(exif, Tags::kJfifUnit, decompressor_.density_unit) &&
                                              SetShort(exif, Tags::kJfifXDensity, decompressor_.X_density) &&
                                              SetShort(exif, Tags::kJfifYDensity, decompressor_.Y_density));
}

bool VYKExifLoader_LibJpeg::ParseXMPData(VYKExif& exif)
{
    return StoreJpegXmp(GetSegmentContents(decompressor_, JpegMarkerId::Xmp),
                        GetSegmentContents(decompressor_, JpegMarkerId::ExtendedXmp), exif);
}

void VYKExifLoader_LibJpeg::ParsePhotoshopTags(VYKExif& exif)
{
    // The resources have to be in the store first, since the base class gets nothing but the store
    // to parse them from.
    StoreJpegPhotoshopResources(GetSegmentContents(decompressor_, JpegMarkerId::Photoshop), exif);
    VYKExifLoader::ParsePhotoshopTags(exif);
}
