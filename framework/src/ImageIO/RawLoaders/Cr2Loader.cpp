/*
 * Loads CR2 files: the size, one or two mosaics and two JPEG previews. DecodeMosaic serves both
 * mosaics, which differ only in their directory, and combines decoding with the conversion to 16s.
 * The second one is loaded after the first, because its image is created after the model of the
 * main one. The previews skip the mosaic code and go from an offset in the tags to the JPEG
 * reader.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "ImageIO/Jpeg/JpegLoader.h"
#include "ImageIO/RawLoaders/Cr2Decoder.h"
#include "ImageIO/RawLoaders/RawLoaders.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/Cr2ExifLoader.h"

namespace
{

constexpr VYKPropertyID kMosaic{3};
constexpr VYKPropertyID kSecondMosaic{4};

bool DecodeMosaic(VYKStream& stream, const VYKExif& exif, const VYKPropertyID& directory,
                  ConvertTo16s convertTo16s, VYKImage& image, const Testable* cancel)
{
    // DecodeCr2Samples throws for damaged data. The barrier logs that and gives an empty value,
    // which then counts as false, so callers see one kind of failure.
    const auto decode = [&] { return Vyk::DecodeCr2Samples(stream, exif, directory, image, cancel); };
    return Vyk::CallAndLogExceptions("DecodeCr2Samples", decode).value_or(false) &&
           (convertTo16s == ConvertTo16s::No ||
            ConvertBufferFromAnyTo16s(
                image, exif.GetTagValueIfPresent<unsigned int>(Tags::kVykPrecision).value_or(0)));
}

}  // namespace

bool VYKImageLoader_CR2::LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream)
{
    VYKExifLocal exif;
    BodyType body = UnknownOrUndefined;
    bool hasMakerNote = false;
    if (!exifLoader.LoadBasicExif(exif, stream, LoadMakernote::Yes, body, nullptr, nullptr, hasMakerNote))
        return false;
    // A reduced image needs a photo size without a zero side. Otherwise the file is described as a
    // mosaic with one channel, and the sensor size has to be valid instead.
    const bool isReduced = IsCR2SRawImage(exif) && GetCanonPhotoSize(exif).Min() > 0;
    info = VYKImageInfo(GetCr2ImageSize(exif, body), Vyk::kSampleType16s,
                        isReduced ? Vyk::kSampleLayoutRGB_Planar : Vyk::kSampleLayoutY);
    return isReduced || GetCanonSensorSize(exif).Min() > 0;
}

bool VYKImageLoader_CR2::OnLoadWithAdditionalImages(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                                    ConvertTo16s convertTo16s, const Testable* cancel,
                                                    AdditionalImages* additionalImages)
{
    if (!DecodeMosaic(stream, exif, kMosaic, convertTo16s, image, cancel))
        return Vyk::FailFmt("{}: Failed to load main image.", VYK_FUNCTION);
    // The second mosaic is optional: without a list to put it in, or without strip offsets in its
    // directory, the main image alone is a success.
    if (!additionalImages || !exif.HasTag(kSecondMosaic + TagNumber::kStripOffsets)) return true;
    additionalImages->clear();
    auto second = std::make_shared<VYKImageLocal>();
    // Through the const reference, &model is a pointer to a const image, which is what overload
    // resolution for VYKImage_Create sees.
    const VYKImage& model = image;
    if (!VYKImage_Create(second.get(), &model, ""))
        return Vyk::FailFmt("{}: Failed to create image.", VYK_FUNCTION);
    // A second mosaic that is there but can't be decoded fails the whole load, although the main
    // image is complete by now.
    if (!DecodeMosaic(stream, exif, kSecondMosaic, convertTo16s, *second, cancel))
        return Vyk::FailFmt("{}: Failed to load additional image.", VYK_FUNCTION);
    // Added only after decoding has succeeded, so the list never holds a half-filled image.
    additionalImages->push_back(std::move(second));
    return true;
}

bool VYKImageLoader_CR2::LoadScreennail(VYKExifLoader&, VYKImage& image, VYKStream& stream,
                                        const Testable* cancel)
{
    // A named local, so it lives until the JPEG has been read; a temporary would be gone after
    // this statement.
    const StreamOffsetAutoPopper returnHere(stream);
    VYKExifLocal exif;
    // The first directory is enough here, as its strip offset tells where the JPEG data starts.
    if (!returnHere || !TiffParser(stream, exif).ParseFirstDirectory(Vyk::kMainDirectory)) return false;
    const auto offset = exif.GetTagValueIfPresent<unsigned int>(Tags::kStripOffsets);
    return offset && stream.Seek(*offset, VYKStream::kFromStart) &&
           VYKImageLoader_LibJpeg::LoadNailImage(image, stream, cancel);
}

bool VYKImageLoader_CR2::OnLoadThumbnail(VYKExifLoader&, VYKImage& image, VYKStream& stream,
                                         const VYKExif& exif, const Testable* cancel, AdditionalImages*)
{
    const auto offset = exif.GetTagValueIfPresent<unsigned int>(Tags::kThumbnailJpegOffset);
    if (!offset) return Vyk::MissFmt("VYKImageLoader_CR2::{}: Failed to get thumbnail offset.", __func__);
    // The target position goes to the constructor, which is why no separate seek follows. The
    // object has to outlive the call of the JPEG reader.
    const StreamOffsetAutoPopper returnHere(stream, *offset, VYKStream::kFromStart);
    if (!returnHere) return false;
    return VYKImageLoader_LibJpeg::LoadNailImage(image, stream, cancel);
}
