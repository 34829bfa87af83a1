/*
 * Loads the raw image, the previews and the basic facts of DNG files. For the raw image,
 * RawImageReader decodes one directory into 16-bit planes, compares them with the metadata,
 * applies the linearization table and, on request, converts the samples to the 16s range. The
 * precision is found before decoding, may be corrected afterwards and then steers the conversion,
 * so the order of these steps matters. Previews are looked up by directory, read by the TIFF or
 * the JPEG loader and then given a colour profile where they need one.
 */
#include "ImageIO/Dng/DngLoader.h"

#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Metadata/DNG/DngBlackLevels.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/ImageIfd.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>
#include <Vyk/PixelProcessing/Operations/PixelArithmetic.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Cameras/FindCameraBody.h"
#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FileLog.h"
#include "Foundation/System/Vectorized.h"
#include "ImageIO/Dng/DngHost.h"
#include "ImageIO/Dng/DngLinearization.h"
#include "ImageIO/Dng/PreviewColorSpace.h"
#include "ImageIO/Jpeg/JpegLoader.h"
#include "ImageIO/PreviewColors.h"
#include "ImageIO/RawLoaders/RawRows.h"
#include "ImageIO/Tiff/TiffLoader.h"
#include "Metadata/DNG/DngFile.h"
#include "Metadata/DNG/DngXmpSettings.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Tiff/PixelTags.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace
{

using Toggles = Vyk::FeatureToggles;

using namespace TagNumber;

constexpr const char* kLoad = "VYKImageLoader_DNG::OnLoadWithAdditionalImages";

// Combines all samples with a bitwise or. The result reaches 4096 exactly when some sample does,
// because a bit above the lowest 12 must then be set in one of them. With no early exit, the loop
// suits vector instructions.
VYK_VECTORIZED std::uint16_t GetUsedBits(const std::uint16_t* samples, std::size_t count)
{
    std::uint16_t bits = 0;
    for (std::size_t i = 0; i < count; ++i)
        bits |= samples[i];
    return bits;
}

/// Of other mosaics, the first rows tell it.
bool HasOnly12Bits(VYKBuffer& mosaic)
{
    for (int y = 0; y < mosaic.GetHeight(); ++y)
        if (const auto row = Vyk::GetRawRow(mosaic, y); GetUsedBits(row.data(), row.size()) >= 1 << 12)
            return false;
    return true;
}

/// Loads the raw image of a file whose metadata is known. Cancelling throws dng_exception.
class RawImageReader
{
public:
    // The metadata and the image are kept by reference, so both must outlive the reader.
    RawImageReader(const VYKExif& exif, const Testable* cancel, VYKImage& image)
        : exif_(exif), dng_(exif), body_(GetBodyType(&exif)), host_(cancel), image_(image)
    {
    }

    bool Load(VYKStream& stream, ConvertTo16s convertTo16s)
    {
        dng_vyk_stream dngStream(stream);
        const dng_info info(dngStream);
        if (!info.IsValidDNG()) return Vyk::FailFmt("{}: not a valid DNG: the version is missing.", kLoad);
        // A copy, because FindPrecision notes in it how many bits the decoder has to drop.
        dng_ifd ifd = ChooseImage(info);
        // These tests need only metadata, so they come before the costly decoding.
        if (!FindPrecision(ifd) || HasDamagedMosaicTags(exif_, *dng_.GetRawIFD()) || !HasKnownPattern())
            return false;
        if (!ReadStage1ImageFromSpecifiedIfd(host_, dngStream, ifd, image_))
            return Vyk::FailFmt("{}: the stage 1 image is NULL.", kLoad);
        // Must come before HasExpectedPlanes, which allows a mosaic one plane only.
        if (Vyk::IsCanonDualPixelDngImage(dng_) && image_.GetNbChannels() == 2 && !KeepFirstPlane())
            return false;
        if (!HasExpectedPlanes()) return false;
        // Comes after decoding, as it may have to look at the samples, and before Linearize, which
        // leaves out the table when the precision was corrected.
        CorrectPrecision(ifd);
        return Linearize(ifd) && (convertTo16s == ConvertTo16s::No || ConvertTo15Bits());
    }

private:
    static const dng_ifd& ChooseImage(const dng_info& info)
    {
        // A negative index means that the file has no enhanced image. If it has one but the toggle
        // is off, the main image is loaded and the log tells why.
        if (info.fEnhancedIndex < 0) return info.GetMainIFD();
        if (Toggles::IsEnabled(Toggles::Key::SupportEnhancedDNG)) return info.fIFD[info.fEnhancedIndex];
        Vyk::LogDebugFmt("{}: Enhanced DNG image is available, but not loaded. Use {} feature toggle", kLoad,
                         "SupportEnhancedDNG");
        return info.GetMainIFD();
    }

    /// The metadata has none when the file does not tell it, and whoever develops the image would guess.
    bool HasKnownPattern() const
    {
        // Images that are not raw mosaics pass without a pattern. A mosaic needs either a Bayer
        // phase or an X-Trans pattern.
        return !VYKExif_IsRaw(exif_) || exif_.HasTag(Tags::kVykBayerPhase) ||
               exif_.HasTag(Tags::kVykXtransPattern) ||
               Vyk::FailFmt("{}: The file does not tell the colours of its mosaic.", kLoad);
    }

    /// The other one only helps to focus.
    bool KeepFirstPlane()
    {
        VYKImage first(image_.GetSize(), image_.GetSampleType(), Vyk::kSampleLayoutY);
        VYKBuffer plane;
        image_.GetChannelBuffer(plane, 0);
        if (!VYKImage_Create(&first, "") ||
            !Vyk::ip_ipp::CopyPixelData(*plane.GetPixelData(), *first.GetPixelData()))
            return false;
        image_ = first;
        return true;
    }

    // From here on a mosaic has one plane and a linear image three. The kind comes from the
    // metadata and the count from the decoded image, so a file in which they disagree is refused.
    bool HasExpectedPlanes() const
    {
        const int count = image_.GetNbChannels();
        const bool isMosaic = VYKExif_IsRaw(exif_);
        if (!isMosaic && !VYKExif_IsLinearDNG(exif_))
            return Vyk::FailFmt("{}: DNG should either be raw or linear", kLoad);
        if (count == (isMosaic ? 1 : 3)) return true;
        return Vyk::FailFmt(isMosaic ? "{}: CFA DNG has {} channels instead of 1"
                                     : "{}: Linear DNG has {} channels instead of 3",
                            kLoad, count);
    }

    // Sets precision_ to the bits that remain after decoding. Samples of 24 bits with a precision
    // of 24 lose 8 and keep 16. With a precision of 14 the clamp gives 16, so nothing is dropped
    // and the precision stays 14.
    bool FindPrecision(dng_ifd& ifd)
    {
        if (!Vyk::GetDNGNativePrecision(dng_, body_, precision_))
            return Vyk::FailFmt("{}: failed to obtain the native precision", kLoad);
        constexpr unsigned int kImageBits = 16;
        if (ifd.fBitsPerSample > kImageBits)
        {
            ifd.fDroppedBits = std::clamp(precision_, kImageBits, 2 * kImageBits) - kImageBits;
            precision_ -= ifd.fDroppedBits;
            return true;
        }
        return precision_ <= kImageBits ||
               Vyk::FailFmt("{}: No sample can reach the white level of the file.", kLoad);
    }

    /// Some Canon files tell the range of 16 bits for samples of 12.
    void CorrectPrecision(const dng_ifd& ifd)
    {
        constexpr int kLowestFalseLevel = 32768;
        constexpr BodyType kLastCanonBody = static_cast<BodyType>(1102);
        int whiteLevel = 0;
        // The cheap tests come first, and the samples are searched only if the file stores more
        // than 12 bits for each. A mosaic from a body in this range with a white level of 65535,
        // whose samples all stay below 4096, gets a precision of 12 instead of 16.
        isPrecisionCorrected_ = VYKExif_IsRaw(exif_) && precision_ >= 16 && ifd.fBitsPerSample <= 16 &&
                                body_ >= 1000 && body_ <= kLastCanonBody &&
                                Vyk::GetDNGWhiteLevel(dng_, whiteLevel) && whiteLevel >= kLowestFalseLevel &&
                                (ifd.fBitsPerSample <= 12 || HasOnly12Bits(image_));
        if (!isPrecisionCorrected_) return;
        precision_ = 12;
        Vyk::LogWarningFmt("{}: raw precision and white level have been corrected.", kLoad);
    }

    bool Linearize(const dng_ifd& ifd)
    {
        const std::vector<std::uint16_t> table = ifd.GetLinearizationTable();
        // After a correction the samples must stay on the scale of 12 bits that precision_ now
        // tells, so the table is left out.
        if (table.empty() || isPrecisionCorrected_) return true;
        // Throws if the load was cancelled, before another pass over the whole image begins.
        host_.SniffForAbort();
        return ApplyLinearizationInfo(table, image_);
    }

    bool ConvertTo15Bits()
    {
        host_.SniffForAbort();
        // A mosaic only changes its depth here. The black level and the scaling of a save concern
        // linear images alone.
        if (!VYKExif_IsLinearDNG(exif_)) return ConvertDepth();
        return Rescale() || Vyk::FailFmt("{} - Fails to rescale linear DNG image", kLoad);
    }

    bool ConvertDepth()
    {
        return ConvertBufferFromAnyTo16s(image_, precision_) ||
               Vyk::FailFmt("{}: failed to convert to 15s format", kLoad);
    }

    /// Removes the black level, and what a save of this framework has multiplied the samples by.
    bool Rescale()
    {
        std::int16_t black = 0;
        // The level of green serves for all three colours.
        if (!Vyk::GetLinearDNGBlackLevel(dng_, body_, Vyk::RGBChannel::G, black)) return false;
        const std::optional<std::int16_t> white = Vyk::ReadAdobeWhiteLevel(exif_);
        // Rounding twice would make the image a little darker with each save.
        int whiteLevel = 0;
        // An empty white is not greater than 0, so this way needs a stored level. It also needs a
        // black level of 0 and the full 16 bits, which is what SaveAsDNG writes; other images take
        // the longer way below.
        if (white > 0 && black == 0 && precision_ == 16 && Vyk::GetDNGWhiteLevel(dng_, whiteLevel) &&
            whiteLevel > 0)
        {
            // What the largest sample of the file stands for in 16s. With a stored white of 10000
            // and a white level of 43690, it is (655350000 + 21845) / 43690 = 15000. The table
            // then maps 65535 to 15000 and 43690 back to 10000 with a single rounding. The limit
            // of INT16_MAX keeps the result within the signed range.
            const std::int64_t largest =
                (std::int64_t{*white} * kLargestDngSample + whiteLevel / 2) / whiteLevel;
            std::vector<std::uint16_t> table = MakeScalingTable(
                kLargestDngSample, static_cast<int>(std::min<std::int64_t>(largest, INT16_MAX)));
            // Older files have cut off what lay above, up to the white of the sensor.
            const ICameraBody* const body = Vyk::FindCameraBody(exif_);
            float saturation = 0;
            // Only the entry for 65535, where clipped samples lie, is changed. The clamp lets it
            // rise but not fall, so the table keeps its order.
            if (body && body->GetSaturationCapteur(&exif_, &saturation))
                table.back() =
                    static_cast<std::uint16_t>(std::clamp<float>(saturation, table.back(), INT16_MAX));
            return ApplyLinearizationInfo(table, image_);
        }
        // From here the depth is converted first, and the black level and the factor are applied
        // to 16s samples in a second pass.
        if (!ConvertDepth()) return false;
        // Without a stored white and with a black level of 0, nothing is left to do.
        if (!white && black == 0) return true;
        // A stored white of 16384 gives a factor of about 0.5. Without one the factor is 1, and
        // only the black level is removed.
        const auto factor = static_cast<float>(white ? *white / 32767.0 : 1.0);
        return Vyk::CallAndLogExceptions("Apply linear transform on linear DNG",
                                         [&] {
                                             Vyk::ApplyLinearTransformOnPixelData_throws(
                                                 *image_.GetPixelData(), black, factor);
                                         })
            .has_value();
    }

    const VYKExif& exif_;
    Vyk::DngPropertyID dng_;
    BodyType body_;
    dng_vyk_host host_;
    VYKImage& image_;
    // The bits that the samples use. FindPrecision sets it before decoding, CorrectPrecision may
    // lower it to 12, and ConvertDepth and Rescale read it.
    unsigned int precision_ = 15;
    bool isPrecisionCorrected_ = false;
};

/// For the number with which a DNG file tells the colours of a preview. Without one they are sRGB, whatever
/// the camera was set to.
bool SetPreviewColors(std::uint32_t number, VYKImage& preview)
{
    using ID = VYKColorManagementProfileID;
    using Vyk::PreviewColorSpace;
    // Numbers that are not tested here end as sRGB, and so does the 0 that CustomLoadNailImage
    // passes when the tag is absent.
    const auto colorSpace = static_cast<PreviewColorSpace>(number);
    // The gray of Adobe RGB has a gamma of 2.2.
    const bool isAdobeRgb =
        colorSpace == PreviewColorSpace::AdobeRGB || colorSpace == PreviewColorSpace::GrayGamma22;
    const ID id = isAdobeRgb                                     ? ID::AdobeRGB
                  : colorSpace == PreviewColorSpace::ProPhotoRGB ? ID::ProPhotoRGB
                                                                 : ID::sRGB;
    return VYKColorManagementProfile::Create_FromID(id, VYKColorManagementAPI_ID::LCMS)
        ->SetToVYKExif(preview.GetExif());
}

}  // namespace

bool VYKImageLoader_DNG::LoadImageInfos(VYKExifLoader&, VYKImageInfo& info, VYKStream& stream)
{
    // Only the tags that describe the camera, the directories and their images are asked for, as
    // nothing else is used below.
    const std::vector<VYKPropertyID> tags({Tags::kMake, Tags::kModel, Tags::kSubIfds, Tags::kImageWidth,
                                           Tags::kImageLength, Tags::kNewSubfileType,
                                           Tags::kPhotometricInterpretation});
    VYKExifLocal exif;
    BodyType body = UnknownOrUndefined;
    if (!VYKExifLoader::ParseTiffAndDeduceBody(stream, VYKExifLoader::AcceptUnknownBody::Yes, &tags, exif,
                                               body))
        return false;
    const Vyk::DngPropertyID dng(exif);
    if (!dng.GetRawIFD()) return false;
    const auto read = [&](int tag) {
        return exif.GetTagValueIfPresent<unsigned int>(*dng.GetRawIFD() + tag);
    };
    const auto photometric = read(kPhotometricInterpretation);
    const auto width = read(kImageWidth);
    const auto height = read(kImageLength);
    if (!photometric || !width || !height) return false;
    // A side beyond the range of int turns negative in the cast and is reported as 0: 4294967295
    // becomes -1 and then 0.
    const auto toSide = [](unsigned int side) { return std::max(static_cast<int>(side), 0); };
    // The sample type is the one that CreateImage decodes into. Every photometric interpretation
    // other than a mosaic counts as three channels.
    info = VYKImageInfo(Vyk::Size(toSide(*width), toSide(*height)), Vyk::GetDefaultSampleType(16),
                        Vyk::GetDefaultSampleLayout(*photometric == piCFA ? 1 : 3));
    return true;
}

bool VYKImageLoader_DNG::OnLoadWithAdditionalImages(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                                    ConvertTo16s convertTo16s, const Testable* cancel,
                                                    AdditionalImages*)
{
    // No exception leaves this method. Cancelling gives false without an entry in the log;
    // anything else is logged and gives false too.
    try
    {
        return RawImageReader(exif, cancel, image).Load(stream, convertTo16s);
    }
    catch (const dng_exception& error)
    {
        if (error.ErrorCode() != dng_error_user_canceled)
            Vyk::LogErrorFmt("{}:: exception caught (error 0x{:08x})", kLoad, int{error.ErrorCode()});
    }
    catch (...)
    {
        Vyk::LogErrorFmt("{}:: Exception caught", kLoad);
    }
    return false;
}

bool VYKImageLoader_DNG::CustomLoadNailImage(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                             const VYKPropertyID& directory, const Testable* cancel)
{
    constexpr const char* kFunction = "VYKImageLoader_DNG::CustomLoadNailImage";
    constexpr std::uint32_t kOldJpeg = 6;
    const auto read = [&](int tag) { return exif.GetTagValueIfPresent<std::uint32_t>(directory + tag); };
    // A missing tag compares unequal as well, so a directory that does not tell its type is
    // refused.
    if (read(kNewSubfileType) != sfPreviewImage)
        return Vyk::FailFmt("{}: IFD {} type is not SubFileType::kReducedResolution.", kFunction, directory);
    const auto compression = read(kCompression);
    if (!compression) return Vyk::FailFmt("{}: Failed to get compression type.", kFunction);
    const auto colorSpace = read(kPreviewColorSpace);
    const auto setColors = [&] { return SetPreviewColors(colorSpace.value_or(0), image); };
    if (*compression != ccUncompressed && *compression != kOldJpeg && *compression != ccJPEG)
        return Vyk::FailFmt("{}: Unsupported compression type: {}.", kFunction, *compression);
    const auto offset = read(kStripOffsets);  // there may be several, or tiles
    // The TIFF loader takes uncompressed previews and those whose data do not start at one known
    // offset. A JPEG in a single strip is read directly from its place in the stream.
    if (*compression == ccUncompressed || !offset)
        return VYKImageLoader_LibTiff::LoadNailImage(image, stream, directory, cancel) && setColors();
    // Moves the stream to the JPEG data. If that fails it tests as false, and the JPEG loader is
    // not called.
    const StreamOffsetAutoPopper returnHere(stream, *offset, VYKStream::kFromStart);
    // The tag of the DNG directory overrules what the JPEG says of its colours. These stand only
    // if the tag is absent and the JPEG has them; otherwise SetPreviewColors decides.
    return (!!returnHere && VYKImageLoader_LibJpeg::LoadNailImage(image, stream, cancel) &&
            ((!colorSpace && Vyk::TellsItsColors(image.GetExif())) || setColors())) ||
           Vyk::FailFmt("{}: Cannot load JPEG sub image.", kFunction);
}

bool VYKImageLoader_DNG::OnLoadThumbnail(VYKExifLoader&, VYKImage& image, VYKStream& stream,
                                         const VYKExif& exif, const Testable* cancel, AdditionalImages*)
{
    constexpr const char* kFunction = "VYKImageLoader_DNG::OnLoadThumbnail";
    const auto directory = FindImageIFD(exif, IFDImageType::Thumbnail);
    // A file without a thumbnail is reported as a miss, unlike one whose thumbnail cannot be
    // loaded.
    if (!directory) return Vyk::MissFmt("{}: Failed to find thumbnail IFD.", kFunction);
    return CustomLoadNailImage(image, stream, exif, *directory, cancel) ||
           Vyk::FailFmt("{}: Failed to load thumbnail image.", kFunction);
}

bool VYKImageLoader_DNG::LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                                        const Testable* cancel)
{
    constexpr const char* kFunction = "VYKImageLoader_DNG::LoadScreennail";
    VYKExifLocal exif;
    // No metadata is passed in here, unlike in OnLoadThumbnail, so it is read first. The makernote
    // is left out, since only the directories matter.
    if (!exifLoader.LoadExif(exif, stream, LoadMakernote::No, nullptr, cancel))
        return Vyk::FailFmt("{}: Cannot load EXIF.", kFunction);
    const auto directory = FindImageIFD(exif, IFDImageType::Screennail);
    if (!directory) return Vyk::MissFmt("{}: Failed to find screennail IFD.", kFunction);
    return CustomLoadNailImage(image, stream, exif, *directory, cancel) ||
           Vyk::FailFmt("{}: Failed to load screennail image.", kFunction);
}
