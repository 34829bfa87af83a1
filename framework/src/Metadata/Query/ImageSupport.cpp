/*
 * Decides whether an image can be loaded for a given set of loading types, and answers with the
 * first reason against it. IsImageSupported loads format, image info and Exif data in one go and
 * turns a failed load into a status. CheckDescribedImage then passes the three parts through the
 * single checks, which go from the file format over size and pixels to the camera body and the
 * sample layout. A check that answers SupportedImage hands over to the next one, and any other
 * status ends the chain. The checks share no state, and the path serves them only for log
 * messages.
 */
#include <Vyk/Core/CStyle/VYKImageInfo.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/TypedValues.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/CameraBodyBlackList.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/ImageIfd.h>
#include <Vyk/Metadata/Query/ImageSupport.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"

namespace Vyk
{

namespace
{

using enum ImageFormatStatus;

/// The first value; 0 for an absent tag.
int ReadInt(const VYKExif& exif, const VYKPropertyID& path)
{
    const Value value = exif.GetTagValue(path);
    // Tags with one entry per channel come as an array. A BitsPerSample of 16, 16, 16 gives 16
    // here.
    return value.Type() == ValueType::ValueArray ? value.AsValueArray()[0].AsInt() : value.AsInt();
}

/// The metadata of an image that is no raw data.
ImageFormatStatus CheckPhotometric(const std::string& function, const std::string& path, const VYKExif& exif,
                                   VYKImageFormats format)
{
    // A 0 from ReadInt is WhiteIsZero in TIFF numbering, so it is accepted below.
    const int photometric = ReadInt(exif, Tags::kPhotometricInterpretation);
    switch (photometric)
    {
        case Photometric::kWhiteIsZero:
        case Photometric::kBlackIsZero:
        case Photometric::kRgb:
        case Photometric::kMosaic:
        case Photometric::kLogL:
        case Photometric::kLogLuv:
        case Photometric::kLinearRaw: return SupportedImage;
        case Photometric::kYCbCr:
            // CheckDescribedImage does not send JPEG files through IsRawFormatSupported, so this
            // exception matters only to those who call that check directly.
            if (format == VYK_FORMAT_JPEG) return SupportedImage;
            LogDebugFmt("{}: YCbCr photometric is supported only for JPEG format. Image {} format is {}.",
                        function, path, int{format});
            return UnsupportedPhotometric;
        default:
            LogDebugFmt("{}: Unsupported Photometric {} for image {}, only RGB photometric supported.",
                        function, photometric, path);
            return UnsupportedPhotometric;
    }
}

/// A mosaic has one sample for each site, except for cameras that focus with two.
bool HasSeveralSamplesForASite(const VYKExif& exif)
{
    // GetMainImageIFD has to come first in the chain, because it fills in the directory from which
    // the next two conditions build their tag paths. Linear data with three samples per pixel is
    // not caught, since the photometric must be a mosaic.
    VYKPropertyID directory;
    return GetMainImageIFD(exif, directory) &&
           ReadInt(exif, directory + TagNumber::kPhotometricInterpretation) == Photometric::kMosaic &&
           ReadInt(exif, directory + TagNumber::kSamplesPerPixel) > 1 &&
           !IsCanonDualPixelDngImage(DngPropertyID(exif));
}

/// Reduced raw images hold colours that the camera has already mixed.
struct ReducedRaw
{
    VYKImageFormats format;
    RawType type;
    const char* message;
};

// IsRawFormatSupported refuses an image when both format and type of a row match. Each message
// takes two arguments, the function name and then the path, and a new row must keep to that.
constexpr ReducedRaw kReducedRaws[] = {
    {VYK_FORMAT_CR2, kRawCanonSRaw, "{}: Unsupported Canon sRaw or mRaw image {}"},
    {VYK_FORMAT_NEF, kRawNikonSRaw, "{}: Unsupported Nikon sRaw image {}"},
    {VYK_FORMAT_ARW, kRawSonySRaw, "{}: Unsupported Sony sRaw or mRaw image {}"},
};

// The status carries the first refusal through to the end: once it differs from SupportedImage, no
// later check runs or overwrites it. Reordering the checks therefore changes which reason is
// reported for an image that fails several of them.
ImageFormatStatus CheckDescribedImage(const std::string& path,
                                      const std::unordered_set<LoadingType>& loadingTypes,
                                      const VYKFormatSupportInfo& image)
{
    // The binding goes by position, so these names depend on the order in which
    // VYKFormatSupportInfo declares its members.
    const auto& [format, info, exif] = image;
    ImageFormatStatus status = IsImageExtensionSupported(path, loadingTypes, format, exif);
    if (status == SupportedImage) status = IsImageDimensionSupported(path, info);
    if (status == SupportedImage) status = IsPixelFormatSupported(path, exif, info, loadingTypes);
    if (status == SupportedImage) status = IsPixelSizeSupported(path, exif, info, loadingTypes);
    // JPEG files skip the raw check but still go through the blacklist and the sample layout
    // check.
    if (status == SupportedImage && format != VYK_FORMAT_JPEG)
        status = IsRawFormatSupported(path, exif, format, info);
    if (status == SupportedImage) status = IsCameraBodyBlacklisted(path, exif, format, info);
    return status == SupportedImage ? IsSampleLayoutSupported(path, info) : status;
}

}  // namespace

ImageFormatStatus IsImageSupported(const std::string& path,
                                   const std::unordered_set<LoadingType>& loadingTypes)
{
    VYKFormatSupportInfo image;
    FormatSupportLoadStatus loaded{};
    // Only the loading is guarded. An exception from one of the later checks reaches the caller,
    // as does one that is not derived from std::exception.
    try
    {
        // The full options ask for the XMP sidecar as well.
        loaded = VYKFormatSupportInfo_Load(path, image, ExifLoadingOptionsFull());
    }
    catch (const std::exception& exception)
    {
        LogWarningFmt("{}: Exception when loading exif {}, {}", VYK_FUNCTION, path, exception.what());
        return UnsupportedException;
    }
    // Each way in which loading can fail has its own status. Only Loaded leaves the switch, so the
    // checks never see a partly filled description.
    switch (loaded)
    {
        case FormatSupportLoadStatus::UnknownFormat: return UnsupportedInfoFormat;
        case FormatSupportLoadStatus::UnsupportedPixels: return UnsupportedPixelSize;
        case FormatSupportLoadStatus::NoExif: return UnsupportedExifFormat;
        case FormatSupportLoadStatus::Loaded: break;
    }
    return CheckDescribedImage(path, loadingTypes, image);
}

ImageFormatStatus IsImageExtensionSupported(const std::string& path,
                                            const std::unordered_set<LoadingType>& loadingTypes,
                                            VYKImageFormats format, const VYKExif& exif)
{
    const bool wantsRaw = loadingTypes.contains(LoadingType::Raw);
    // This test must precede the lookup in the format list, which would judge the file as an
    // ordinary TIFF. Raw data in a TIFF needs LoadingType::Raw, and without it the file is refused
    // even if TIFF itself is on the list.
    if ((format == VYK_FORMAT_TIFF || format == VYK_FORMAT_TIFF_RAW) && VYKExif_IsRaw(exif))
    {
        LogDebugFmt(wantsRaw ? "{}: This TIFF image {} is actually a Canon Raw"
                             : "{}: Image {} is actually a Canon Raw and Loading type Raw is not available",
                    VYK_FUNCTION, path);
        return wantsRaw ? SupportedImage : UnsupportedExtension;
    }
    // For DNG the content decides and not the format: a mosaic needs LoadingType::Raw, a linear
    // image needs LoadingType::LinearDng. A linear DNG with only Raw in the set is refused.
    // VYK_FORMAT_OTHER_DNG can pass here and is turned down later by IsRawFormatSupported.
    if (format == VYK_FORMAT_DNG || format == VYK_FORMAT_OTHER_DNG || format == VYK_FORMAT_VYKDNG)
    {
        const bool isMosaic = IsCFADngImage(DngPropertyID(exif));
        LogDebugFmt(isMosaic ? "{}: image {} is a cfa DNG (raw format)" : "{}: image {} is a linear DNG",
                    VYK_FUNCTION, path);
        const bool isWanted = isMosaic ? wantsRaw : loadingTypes.contains(LoadingType::LinearDng);
        return isWanted ? SupportedImage : UnsupportedExtension;
    }
    const FileFormat fileFormat = FileFormatFromVYKImageFormat(format);
    if (ListFileFormatForLoading(loadingTypes).contains(fileFormat)) return SupportedImage;
    LogDebugFmt("{}: extension NOT in supported list {}", VYK_FUNCTION, static_cast<int>(fileFormat));
    return UnsupportedExtension;
}

ImageFormatStatus IsImageDimensionSupported(const std::string& path, const VYKImageInfo& info)
{
    // Both sides must reach the limit: 16 x 16 passes, 4000 x 15 does not.
    constexpr int kSmallest = 16;
    if (info.GetWidth() >= kSmallest && info.GetHeight() >= kSmallest) return SupportedImage;
    LogDebugFmt("{}: Image below unsupported dimensions {}", VYK_FUNCTION, path);
    return UnsupportedDimensions;
}

ImageFormatStatus IsPixelFormatSupported(const std::string& path, const VYKExif& exif,
                                         const VYKImageInfo& info,
                                         const std::unordered_set<LoadingType>& loadingTypes)
{
    const SampleLayout layout = info.GetSampleLayout();
    // The looser rule holds only if Watermark is the sole loading type. It lets RGBA and YA
    // layouts through and refuses just CMYK. With a second type in the set, the stricter switch
    // below applies.
    if (loadingTypes == std::unordered_set{LoadingType::Watermark})
    {
        if (layout != kSampleLayoutCMYK_Planar && layout != kSampleLayoutCMYK_Interlaced)
            return SupportedImage;
        LogDebugFmt("{}: Unsupported Photometric format for image {}, CMYK is not supported", VYK_FUNCTION,
                    path);
        return UnsupportedPhotometric;
    }
    switch (layout)
    {
        // A YA layout passes only if the metadata marks the image as raw.
        case kSampleLayoutYA_Planar:
        case kSampleLayoutYA_Interlaced:
            if (VYKExif_IsRaw(exif)) return SupportedImage;
            LogDebugFmt("{}: Unsupported Luminance format for image {}, only color pixels format supported",
                        VYK_FUNCTION, path);
            return UnsupportedYA;
        // All of these have four channels, the number given to the log message. RGBA is refused
        // here although a watermark may have it.
        case kSampleLayoutRGBA_Planar:
        case kSampleLayoutRGBG_Planar:
        case kSampleLayoutBGRA_Planar:
        case kSampleLayoutCMYK_Planar:
        case kSampleLayoutRGBA_Interlaced:
        case kSampleLayoutRGBG_Interlaced:
        case kSampleLayoutBGRA_Interlaced:
        case kSampleLayoutARGB_Interlaced:
        case kSampleLayoutCMYK_Interlaced:
            LogDebugFmt("{}: Unsupported Photometric format for image {}, {}-channels image unsupported",
                        VYK_FUNCTION, path, 4);
            return UnsupportedPhotometric;
        // Other layouts pass for now. IsSampleLayoutSupported, the last check, still has its say
        // on them.
        default: return SupportedImage;
    }
}

ImageFormatStatus IsPixelSizeSupported(const std::string& path, const VYKExif& exif, const VYKImageInfo& info,
                                       const std::unordered_set<LoadingType>& loadingTypes)
{
    const SampleType type = info.GetSampleType();
    const bool takesFloat = loadingTypes.contains(LoadingType::HDR32float);
    // Signed 32-bit samples are refused whatever the loading types are. Without HDR32float,
    // neither the sample type nor the BitsPerSample tag may speak of 32 bits, so an image
    // described as 16u but tagged with 32 is refused. With HDR32float the tag is not read at all.
    const bool isSupported =
        type != kSampleType32s &&
        (takesFloat || (type != kSampleType32f && ReadInt(exif, Tags::kBitsPerSample) != 32));
    if (isSupported) return SupportedImage;
    LogDebugFmt(
        "{}: Unsupported pixel size for image {}, only {} pixel size are supported for the selected "
        "Loading Types.",
        VYK_FUNCTION, path, takesFloat ? "8u/16s/16u/32f" : "8u/16s/16u");
    return UnsupportedPixelSize;
}

ImageFormatStatus IsRawFormatSupported(const std::string& path, const VYKExif& exif, VYKImageFormats format,
                                       const VYKImageInfo&)
{
    const std::string function = VYK_FUNCTION;
    if (format == VYK_FORMAT_OTHER_DNG)
    {
        LogDebugFmt("{}: Unsupported DNG {}", function, path);
        return UnsupportedDNG;
    }
    // Images that are not linear are judged by their photometric alone. Everything below concerns
    // linear data, for which the camera body must be known and supported.
    if (!VYKExif_IsLinear(exif)) return CheckPhotometric(function, path, exif, format);

    const BodyType body = GetBodyType(&exif);
    if (!IsBodyDeclared(body) || !IsRawSupportedForBody(body)) return UnsupportedRaw;
    if (HasSeveralSamplesForASite(exif)) return InvalidSampleLayout;
    // Linear data in a plain TIFF is accepted from one body only, Canon1Ds. Such a file matches no
    // row of the table below and ends as supported.
    if (format == VYK_FORMAT_TIFF && body != Canon1Ds)
    {
        LogDebugFmt("{}: Unsupported Tiff RGB file as raw image {}", function, path);
        return UnsupportedPhotometric;
    }
    // Format and type must belong to the same row: a CR2 of type kRawCanonSRaw is refused, a NEF
    // of that type is not. The format is compared first, so the raw type is asked for only when
    // the format fits.
    for (const ReducedRaw& reduced : kReducedRaws)
        if (format == reduced.format && GetRawFormatType(exif) == reduced.type)
        {
            LogDebugFmt(reduced.message, function, path);
            return UnsupportedSRaw;
        }
    return SupportedImage;
}

ImageFormatStatus IsSampleLayoutSupported(const std::string&, const VYKImageInfo& info)
{
    const SampleLayout layout = info.GetSampleLayout();
    // The range test relies on the order of the SampleLayout enumerators. A layout inserted
    // between these two would be accepted without any change here.
    return layout >= kSampleLayoutY && layout <= kSampleLayoutBGRA_Planar ? SupportedImage
                                                                          : InvalidSampleLayout;
}

ImageFormatStatus IsCameraBodyBlacklisted(const std::string& path, const VYKExif& exif,
                                          VYKImageFormats format, const VYKImageInfo&)
{
    ScopedFramework* framework = ScopedFramework::GetInstance();
    // Without a framework instance there is no blacklist to ask, and every camera passes.
    if (!framework || !framework->GetCameraBodyBlackList().IsListed(&exif, format)) return SupportedImage;
    // The body is read only for the log message. The decision has already been made by IsListed.
    const auto body = static_cast<BodyType>(ReadInt(exif, Tags::kVykBody));
    LogDebugFmt("{}: image {} is not supported, camera {} (ID: {}) is in the blacklist.", VYK_FUNCTION, path,
                BodyNameFromBodyType(body), int{body});
    return UnsupportedBlackListed;
}

}  // namespace Vyk
