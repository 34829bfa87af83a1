/*
 * Saves an image as a JPEG with Exif, colour profile and a thumbnail, which is a small JPEG made
 * by the same encoder. SaveAsJpeg does the work in a fixed order: it settles the turn, compresses
 * the thumbnail to bytes, prepares the metadata around them, and only then starts the encoder,
 * which takes the metadata before the pixels. Save is the short form with a fixed quality and no
 * turn.
 */
#include "ImageIO/Jpeg/JpegSaver.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/Jpeg/JpegEncoder.h"
#include "ImageIO/SaveFlags.h"
#include "ImageIO/SaverImageCopy.h"
#include "Metadata/Loaders/JpegExifSaver.h"

#include <algorithm>
#include <vector>

using Vyk::OrientationType;

namespace
{

using Bytes = std::vector<signed char>;

// Exif data has to fit into one JPEG segment, whose 16-bit length ends at 65535 bytes. This limit
// leaves about half of that to the other tags.
constexpr std::size_t kLargestThumbnail = 32768;

/// Empty for an image that needs none, and when it would leave no room for the thumbnail itself.
Bytes GetThumbnailProfile(const VYKExif& exif, ColorProfileSave profileSave)
{
    Bytes profile;
    VYKExifLocal unused;
    const bool isFound = exif.IsValid() &&
                         VYKExifSaver_LibJpeg::PrepareColorProfileForSave(profileSave, exif, profile, unused);
    // The profile is part of the thumbnail's bytes, so it may take less than half of them: 16383
    // bytes are kept, 16384 are dropped.
    return isFound && profile.size() < kLargestThumbnail / 2 ? profile : Bytes();
}

/// Empty when it fails.
Bytes CompressThumbnail(const VYKImage& thumbnail, const Bytes& profile, unsigned int quality)
{
    // The encoder writes into this stream until it is destroyed, so the stream must be declared
    // before it.
    VYKMutableStreamBuffer stream;
    JpegEncoder encoder(thumbnail, OrientationType::Turns0, stream);
    // The profile is a marker segment, which libjpeg takes only after the start and before the
    // first row.
    if (!encoder.Start(quality, JpegColorResolution::Half) ||
        !ExifIO_LibJpeg::SaveICCProfile(profile, encoder.GetCompressor()) || !encoder.WritePixels())
        return {};
    const auto* data = static_cast<const signed char*>(stream.GetBuffer());
    // The bytes are copied because the stream ends with this function. WritePixels has finished
    // the JPEG by now.
    return {data, data + stream.GetSize()};
}

/// Lowers the quality where the result would not leave enough room for other metadata.
Bytes CompressSmallThumbnail(const VYKImage& thumbnail, const Bytes& profile, unsigned int quality)
{
    constexpr unsigned int kBestThumbnailQuality = 80;
    quality = std::min(quality, kBestThumbnailQuality);
    Bytes bytes;
    // A quality of 90 is capped and tried as 80, 40 and 20; one of 60 as 60, 30 and 15. A failed
    // compression uses up an attempt just like a result that is too big.
    for (int attempt = 0; attempt < 3; ++attempt, quality /= 2)
    {
        bytes = CompressThumbnail(thumbnail, profile, quality);
        if (!bytes.empty() && bytes.size() <= kLargestThumbnail) return bytes;
        if (!bytes.empty())
            Vyk::LogInfoFmt("{}: thumbnail too big for quality {}",
                            "details::GenerateThumbnailBufferOfRequiredSize", quality);
    }
    if (bytes.empty()) Vyk::LogWarningFmt("Cannot generate thumbnail for jpg image.");
    return bytes;
}

}  // namespace

bool VYKImageSaver_LibJpeg::Save(const VYKImage& image, VYKStream& stream, const unsigned int& flags)
{
    constexpr unsigned int kQuality = 90;
    return SaveAsJpeg(image, stream, flags, ThumbnailSave::Yes, JpegAutoRotation::No, kQuality);
}

std::optional<Vyk::Size> VYKImageSaver_LibJpeg::GetThumbnailSize(Vyk::Size size, BodyType body) const
{
    constexpr int kLongestSideOfSony = 160;
    const auto thumbnailSize = VYKImageSaver::GetThumbnailSize(size, body);
    const bool isTooLarge =
        thumbnailSize && thumbnailSize->Max() > kLongestSideOfSony && IsBodyOfMaker(body, MakerType::Sony);
    // The size of the base class is halved once, so 320 x 214 becomes 160 x 107. No size stays no
    // size.
    return isTooLarge ? *thumbnailSize / 2 : thumbnailSize;
}

std::vector<signed char> VYKImageSaver_LibJpeg::MakeThumbnail(const VYKImage& image,
                                                              JpegAutoRotation rotation,
                                                              ColorProfileSave profileSave,
                                                              unsigned int quality) const
{
    const auto size = GetThumbnailSize(image.GetSize(), GetBodyType(&image.GetExif()));
    VYKImageLocal thumbnail;
    VYKImageLocal upright;
    if (!size || !CreateThumbnailFromImage(image, *size, thumbnail)) return {};
    // The small image is turned rather than the large one, which moves far fewer pixels. If
    // AutoRotateImage reports false, the thumbnail is used as it is.
    const bool isTurned =
        rotation == JpegAutoRotation::Yes && AutoRotateImage(thumbnail, upright, image.GetExif());
    return CompressSmallThumbnail(isTurned ? upright : thumbnail,
                                  GetThumbnailProfile(image.GetExif(), profileSave), quality);
}

bool VYKImageSaver_LibJpeg::SaveAsJpeg(const VYKImage& image, VYKStream& stream, const unsigned int& flags,
                                       ThumbnailSave thumbnailSave, JpegAutoRotation autoRotation,
                                       unsigned int quality) const
{
    constexpr unsigned int kBestQuality = 100;
    constexpr unsigned int kBestQualityWithHalfColors = 50;
    const ExifSave exifSave = GetExifSave(flags);
    const ColorProfileSave profileSave = GetColorProfileSave(flags);
    // A wish to turn counts only if the Exif yields a turn. The result goes on as rotation, so
    // that pixels, thumbnail and Exif agree on whether the image was turned.
    const auto turn = autoRotation == JpegAutoRotation::Yes ? GetUprightTurn(image.GetExif()) : std::nullopt;
    const JpegAutoRotation rotation = turn ? JpegAutoRotation::Yes : JpegAutoRotation::No;
    quality = std::min(quality, kBestQuality);
    // This has to live until the pixels are written, because the image that GetWholeImage returns
    // may be this copy.
    VYKImageLocal copy;
    const VYKImage* const whole = Vyk::GetWholeImage(image, copy);
    if (!whole) return false;

    Bytes thumbnail;
    // The thumbnail is stored in the metadata, so none is made when that is left out.
    if (thumbnailSave == ThumbnailSave::Yes && exifSave == ExifSave::Yes)
        thumbnail = MakeThumbnail(*whole, rotation, profileSave, quality);
    VYKExifLocal exif;
    BinaryBuffers buffers;
    // This runs before the encoder is opened on the stream, so a failure here leaves the output
    // untouched.
    if (!VYKExifSaver_LibJpeg::PrepareForOutput(image.GetExif(), exifSave, profileSave, rotation, thumbnail,
                                                exif, buffers))
        return Vyk::FailFmt("{} cannot prepare exif for save", "VYKImageSaver_LibJpeg::SaveAsJpeg");

    JpegEncoder encoder(*whole, turn.value_or(OrientationType::Turns0), stream);
    // Colours are halved up to a quality of 50 and kept in full from 51 on.
    if (!encoder.Start(quality, quality > kBestQualityWithHalfColors ? JpegColorResolution::Full
                                                                     : JpegColorResolution::Half))
        return false;
    // Metadata segments must follow Start and precede the first row, or libjpeg refuses them.
    if (!ExifIO_LibJpeg::SaveMetaData(exif, buffers, GetBodyType(&image.GetExif()), encoder.GetCompressor()))
        return Vyk::FailFmt("Cannot save metadata for jpg image.");
    if (encoder.WritePixels()) return true;
    Vyk::LogWarningFmt("Cannot save data jpg image.");
    return false;
}
