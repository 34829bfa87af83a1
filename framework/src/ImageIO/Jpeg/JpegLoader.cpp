/*
 * Reads JPEG files with libjpeg: size and layout alone, the whole image, an embedded preview, or a
 * thumbnail. Decoding is left to DecodeJpegImage, which needs a decompressor whose header was
 * read; OpenJpeg provides one and closes it at the end of the scope, while previews borrow the one
 * of the Exif loader. A thumbnail is taken from the metadata if possible, and otherwise the image
 * itself is decoded at a reduced scale.
 */
#include "ImageIO/Jpeg/JpegLoader.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Geometry/Orientation.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FileLog.h"
#include "ImageIO/Jpeg/JpegDecoder.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Jpeg/JpegMetadataReader.h"
#include "Metadata/Loaders/JpegExifLoader.h"

namespace
{

/// A decompressor whose header is read. False when there is none.
class OpenJpeg
{
public:
    // There are two flags because a header that cannot be read still leaves an open decompressor,
    // which the destructor has to close.
    explicit OpenJpeg(VYKStream& stream)
        : isOpen_(ExifIO_LibJpeg::Open(decompressor_, stream)),
          hasHeader_(isOpen_ &&
                     ExifIO_LibJpeg::ReadHeader(decompressor_, ExifIO_LibJpeg::LoadType::AllMetadata))
    {
    }
    OpenJpeg(const OpenJpeg&) = delete;
    OpenJpeg& operator=(const OpenJpeg&) = delete;
    ~OpenJpeg()
    {
        if (isOpen_) ExifIO_LibJpeg::Close(decompressor_);
    }

    explicit operator bool() const { return hasHeader_; }
    jpeg_decompress_struct& operator*() { return decompressor_; }
    jpeg_decompress_struct* operator->() { return &decompressor_; }

private:
    // This must stay ahead of the flags, whose initialisers open it and then read its header.
    jpeg_decompress_struct decompressor_{};
    bool isOpen_;
    bool hasHeader_;
};

/// The thumbnail that the metadata holds, as a JPEG of its own.
bool ExtractThumbnail(jpeg_decompress_struct& decompressor, const VYKExif& exif, VYKImage& image)
{
    constexpr const char* kName = "details::ExtractThumbnail";
    constexpr int kOldJpeg = 6;
    constexpr int kJpeg = 7;
    const auto compression = exif.GetTagValueIfPresent<int>(Tags::kThumbnailCompression);
    // A missing tag compares unequal to both numbers, so it takes this branch too and is told
    // apart only for the log.
    if (compression != kOldJpeg && compression != kJpeg)
    {
        // No error: the image itself is reduced instead.
        if (compression)
            Vyk::LogDebugFmt("{}: Unexpected compression type {}.", kName, *compression);
        else
            Vyk::LogDebugFmt("{}: Failed to read compression tag.", kName);
        return false;
    }
    const auto offset = exif.GetTagValueIfPresent<std::uint32_t>(Tags::kThumbnailJpegOffset);
    const auto length = exif.GetTagValueIfPresent<std::uint32_t>(Tags::kThumbnailJpegSize);
    if (!offset || !length) return Vyk::NoteFmt("{}: Failed to read thumbnail buffer parameters.", kName);
    const auto stream =
        ExifIO_LibJpeg::ExtractThumbnailStreamBuffer(decompressor, *offset, *length, image.GetExif());
    if (!stream) return false;
    // The thumbnail is decoded with a decompressor of its own, so the outer one can still decode
    // the image if this fails. The stream is declared first and therefore outlives it.
    OpenJpeg thumbnail(*stream);
    return thumbnail && DecodeJpegImage(*thumbnail, nullptr, image);
}

}  // namespace

bool VYKImageLoader_LibJpeg::LoadImageInfos(VYKExifLoader&, VYKImageInfo& info, VYKStream& stream)
{
    Vyk::Size size;
    int componentCount = 0;
    J_COLOR_SPACE colorSpace = JCS_UNKNOWN;
    if (!ExifIO_LibJpeg::ExtractImageInfo(stream, size, componentCount, colorSpace)) return false;
    const auto layout = GetJpegSampleLayout(colorSpace);
    // The caller's info is replaced only when the layout is known; otherwise it stays as it was.
    if (layout) info = VYKImageInfo(size, Vyk::kSampleType8u, *layout);
    return layout.has_value();
}

bool VYKImageLoader_LibJpeg::OnLoadRGB(VYKImage& image, VYKStream& stream, const VYKExif&,
                                       const Testable* cancel)
{
    OpenJpeg jpeg(stream);
    return jpeg && DecodeJpegImage(*jpeg, cancel, image);
}

bool VYKImageLoader_LibJpeg::LoadNailImage(VYKImage& image, VYKStream& stream, const Testable* cancel)
{
    VYKExifLocal exif;
    VYKExifLoader_LibJpeg exifLoader;
    // LoadExif has to come first, since it brings the decompressor to the state that decoding
    // starts from. The Exif is attached only to an image that was decoded.
    return exifLoader.LoadExif(exif, stream, LoadMakernote::No, nullptr, cancel) &&
           DecodeJpegImage(exifLoader.GetDecompressor(), cancel, image) && image.SetExifPointer(&exif, true);
}

bool VYKImageLoader_LibJpeg::OnLoadThumbnail(VYKExifLoader&, VYKImage& image, VYKStream& stream,
                                             const VYKExif& exif, const Testable*, AdditionalImages*)
{
    constexpr unsigned int kWidth = 160;
    OpenJpeg jpeg(stream);
    if (!jpeg) return false;
    if (ExtractThumbnail(*jpeg, exif, image)) return true;
    jpeg->scale_num = kWidth;
    // The scale must be set before decoding starts. For a width of 4000 it asks for 160/4000, but
    // libjpeg reduces to no less than one eighth, which gives a width of 500.
    jpeg->scale_denom = jpeg->image_width;
    return DecodeJpegImage(*jpeg, nullptr, image);
}

/// These two cameras turn the pixels of portraits, but not their thumbnails. Programs write upright ones.
Vyk::OrientationType VYKImageLoader_LibJpeg::GetThumbnailRotation(const VYKExif& exif, BodyType body,
                                                                  VYKStream& stream)
{
    if (body != FujiS2 && body != FujiS9500) return VYKImageLoader::GetThumbnailRotation(exif, body, stream);
    // The header is read from the start of the stream, and the old position comes back on every
    // return.
    const StreamOffsetAutoPopper returnHere(stream, 0, VYKStream::kFromStart);
    OpenJpeg jpeg(stream);
    if (!jpeg)
    {
        Vyk::LogErrorFmt("{}: Failed to load image info.", "VYKImageLoader_LibJpeg::GetThumbnailRotation");
        return Vyk::OrientationType::Turns0;
    }
    VYKImage thumbnail;
    // A portrait with a lying thumbnail is the sign, such as 2000 x 3000 pixels with a thumbnail
    // of 160 x 120. The width and height of the image are compared first, so no thumbnail is
    // decoded for landscapes. Without this sign the base class decides.
    const bool isLying = jpeg->image_width < jpeg->image_height && ExtractThumbnail(*jpeg, exif, thumbnail) &&
                         thumbnail.GetWidth() > thumbnail.GetHeight();
    return isLying ? Vyk::OrientationType::Turns3 : VYKImageLoader::GetThumbnailRotation(exif, body, stream);
}
