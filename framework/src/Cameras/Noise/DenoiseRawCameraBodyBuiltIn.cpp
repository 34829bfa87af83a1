/*
 * Picks the set of noise rows that fits the way a sensor was used for an image.
 * GetRawNoiseCurveCoeffs asks FindNoiseMode for a mode name; depending on the body, a helper reads
 * tags such as the image size or the lens type to find it. GetNoiseOfMode then looks the name up
 * in the body's table, so the strings returned here have to match the table's keys. A null name
 * ends the query with false before the table is read.
 */
#include "Cameras/Noise/DenoiseRawCameraBodyBuiltIn.h"

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/ImageIfd.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/DjiCameras.h"
#include "Metadata/MakerNotes/PhoneCameras.h"

#include <array>

namespace
{

const char* FindPhoneMode(BodyType body, const VYKExif& exif)
{
    // Whatever module is reported other than telephoto counts as ordinary, so this never returns
    // null.
    const bool isTelephoto =
        Vyk::GetPhoneCameraModule(exif, body) == static_cast<int>(Vyk::LensType::Telephoto);
    return isTelephoto ? "telephoto" : "ordinary";
}

/// The sensor joins four pixels to one unless it is asked for all.
const char* FindAir3Mode(const VYKExif& exif, const char* joined, const char* all)
{
    constexpr const char* kFunction = "DenoiseRawCameraBodyDJIAir3::GetNoiseMode";
    // Returns null without a message of its own; CheckMode logs one for the caller.
    if (!VYKExif_IsRaw(exif)) return nullptr;
    std::array<unsigned, 4> margins{};
    unsigned width = 0;
    if (!exif.GetTagValueAs(Tags::kVykCropMargins, margins))
        return Vyk::FailFmt<nullptr>("{}: Failed to get DefaultCropMargins tag", kFunction);
    if (!exif.GetTagValueAs(Tags::kVykImageWidth, &width))
        return Vyk::FailFmt<nullptr>("{}: Failed to get ImageWidth tag", kFunction);
    // The tag holds the uncropped width, so a width of 4096 with margins of 32 and 32 gives 4032,
    // the joined mode. The match is exact, so a wrong margin leads to the failure below.
    width -= margins[1] + margins[3];
    if (width == 4032) return joined;
    if (width == 8064) return all;
    return Vyk::FailFmt<nullptr>("{}: Unexpected image width {}", kFunction, width);
}

const char* FindMavic3Mode(const VYKExif& exif)
{
    unsigned char lens = 0;
    // Lens type 0 is the main lens and any other value is zoom. A missing tag is reported here,
    // which is why the caller doesn't pass the result through CheckMode.
    if (exif.GetTagValueAs(Tags::kVykLensType, &lens)) return lens == 0 ? "hasselblad" : "zoom";
    return Vyk::FailFmt<nullptr>("{}: Failed to detect the lens used.",
                                 "DenoiseRawCameraBodyDJIMavic3::GetRawNoiseCurveCoeffs");
}

const char* FindMavicAir2Mode(const VYKExif& exif)
{
    int width = 0;
    int height = 0;
    const bool isKnown = exif.GetTagValueAs(Tags::kVykImageWidth, &width) &&
                         exif.GetTagValueAs(Tags::kVykImageHeight, &height);
    // The && binds first, so zoom covers both an unreadable size and exactly 4000 x 3000. Any
    // other size is standard, and null is never returned.
    return !isKnown || (width == 4000 && height == 3000) ? "zoom" : "standard";
}

const char* FindLeicaMode(const VYKExif& exif, int small, int medium, int large)
{
    VYKPropertyID image;
    int height = 0;
    // The order matters: GetMainImageIFD sets the image path on which the height tag's path is
    // built.
    if (!VYKExif_IsRaw(exif) || !GetMainImageIFD(exif, image) ||
        !exif.GetTagValueAs(image + TagNumber::kImageLength, &height))
        return nullptr;
    if (height == small) return "small";
    if (height == medium) return "medium";
    return height == large ? "large" : nullptr;
}

const char* FindAnafiAiMode(const VYKExif& exif)
{
    int height = 0;
    // A file that isn't raw or lacks the height falls to zoom, just like any height other than
    // 6000.
    const bool isWhole = VYKExif_IsRaw(exif) &&
                         exif.GetTagValueAs(Tags::kSubIfds + 0 + TagNumber::kImageLength, &height) &&
                         height == 6000;
    return isWhole ? "standard" : "zoom";
}

// Hands the mode on unchanged and only adds the message for helpers that can return null silently.
const char* CheckMode(const char* mode, BodyType body)
{
    if (!mode)
        Vyk::LogErrorFmt(
            "DenoiseRawCameraBody{}::GetRawNoiseCurveCoeffs: failed to detect the mode for applying "
            "denoising",
            BodyNameFromBodyType(body));
    return mode;
}

/// The sensor mode that took the image, as the noise tables call it. Null, with a message, when the image
/// doesn't tell. Cameras with one mode need no image.
const char* FindNoiseMode(BodyType body, const VYKExif* exif)
{
    // Each listed body dereferences exif, so the pointer may be null only for bodies that reach
    // the default case.
    switch (body)
    {
        case AppleIPhone7Plus:
        case AppleIPhone8Plus:
        case AppleIPhoneX:
        case AppleIPhone11:
        case AppleIPhone11Pro:
        case AppleIPhone11ProMax: return FindPhoneMode(body, *exif);
        case DJIAir3FC8282: return CheckMode(FindAir3Mode(*exif, "Wide12", "Wide48"), body);
        case DJIAir3FC8284: return CheckMode(FindAir3Mode(*exif, "Tele12", "Tele48"), body);
        case DJIMavic3:
        case DJIMavic3E: return FindMavic3Mode(*exif);
        case DJIMavicAir2: return FindMavicAir2Mode(*exif);
        case DJIMini3Pro:
        case DJIMini4Pro: return IsDjiWideLens(*exif) ? "standard" : "zoom";
        // The heights are those of the three raw sizes, from small to large, and differ between
        // the two bodies: 3506 is small here but gives null for the LeicaQ3.
        case LeicaM11: return CheckMode(FindLeicaMode(*exif, 3506, 4936, 6336), body);
        case LeicaQ3: return CheckMode(FindLeicaMode(*exif, 3526, 4936, 6344), body);
        case ParrotAnafiAi: return FindAnafiAiMode(*exif);
        default: return "default";
    }
}

}  // namespace

bool DenoiseRawCameraBodyBuiltIn::GetRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise,
                                                         Vyk::RGBChannel channel, unsigned iso) const
{
    const char* const mode = FindNoiseMode(GetType(), exif);
    return mode && GetNoiseOfMode(exif, mode, noise, channel, iso,
                                  "DenoiseRawCameraBodyBuiltIn::GetRawNoiseCurveCoeffs");
}
