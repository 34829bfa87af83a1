/*
 * Gathers in one object what is needed to render an image: its kind, sensor layout, crop, as-shot
 * colours, ISO and the constants of its camera body. The constructor finds the body first, because
 * most later steps ask it for their values, and each helper has a fallback or an empty result for
 * a missing body. Only at the end are the gaps checked, and they are fatal for raw images alone.
 * The other methods work from the stored values, or ask the body again with the stored EXIF data.
 * The class is also reachable through a hook that is set during static initialisation.
 */
#include <Vyk/Cameras/CameraBodyInfo.h>
#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Cameras/Noise/IDenoiseRawCameraBody.h>
#include <Vyk/Foundation/Math/MatrixOperations.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Query/CfaLayouts.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Cameras/FindCameraBody.h"
#include "Cameras/IsoSpeed.h"
#include "Core/CameraFactsHook.h"
#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/DivideUp.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <stdexcept>

#include <fmt/format.h>

namespace
{

using Margins = CameraBodyInfo::JpegCropMargins;

CameraBodyInfo::ImageKind GetImageKind(const VYKExif& exif)
{
    // Raw is tested first, so a file that passes both tests counts as Raw.
    if (VYKExif_IsRaw(exif)) return CameraBodyInfo::Raw;
    return VYKExif_IsLinearDNG(exif) ? CameraBodyInfo::LinearDNG : CameraBodyInfo::NonRaw;
}

/// The cameras, and so the tag, list the sites of the cell from the last to the first.
Vyk::XtransLayout Turn(Vyk::XtransLayout listed)
{
    // Expects a number from 0 to 35, row * 6 + column. Subtracting from 10 keeps the operands of %
    // positive. For example, 8 is row 1, column 2, which turns into row 3, column 2; moved up
    // three rows and along three columns, that is row 0, column 5, so the result is 5.
    const int row = (10 - static_cast<int>(listed) / 6) % 6;
    const int column = (10 - static_cast<int>(listed) % 6) % 6;
    // The cell is the same three rows and three columns further, so two numbers fit: this is the lower one.
    return static_cast<Vyk::XtransLayout>(row < 3 ? row * 6 + column : (row - 3) * 6 + (column + 3) % 6);
}

std::optional<Vyk::CFALayout> GetLayout(const VYKExif& exif)
{
    Vyk::BayerLayout bayer{};
    // A Bayer layout wins and is used as listed; only an X-Trans layout is turned.
    if (GetBayerLayout(exif, bayer)) return bayer;
    Vyk::XtransLayout xtrans{};
    if (GetXtransLayout(exif, xtrans)) return Turn(xtrans);
    return std::nullopt;
}

Vyk::Rect GetJpegCrop(const ICameraBody* body, const Vyk::Size& size, const VYKExif& exif)
{
    Margins margins;
    // The body is given half the width and height, but its margins come off the full size: 6000 x
    // 4000 with margins 12, 8, 20 and 16 leaves 5968 x 3976 at (12, 8). Without a body or margins
    // the whole image is the crop.
    if (!body || !body->GetJPEGCrop(&margins.left, &margins.top, &margins.right, &margins.bottom,
                                    size.GetWidth() / 2, size.GetHeight() / 2, &exif))
        return Vyk::Rect::FromSize(size);
    return {margins.left, margins.top, size.GetWidth() - margins.left - margins.right,
            size.GetHeight() - margins.top - margins.bottom};
}

float GetFakeISOExposureGain(const ICameraBody* body, const VYKExif& exif)
{
    float gain = 1;
    if (!body)
        Vyk::LogDebugFmt("{}: no camera body available for this EXIF data", __func__);
    else if (!body->GetCoeffScales(&exif, &gain))
        Vyk::LogDebugFmt("{}: GetCoeffScales failed", __func__);
    else
        return gain;
    // Returns a literal 1 and not gain, which a failed call may have changed.
    return 1;
}

std::unique_ptr<ColorInfo> GetAsShotColorInfo(const ICameraBody* body, const VYKExif& exif)
{
    const auto fail = [](const char* why) {
        // The name is spelled out because __func__ inside a lambda names its call operator.
        return Vyk::FailFmt<nullptr>("{}::{} {}", "GetAsShotColorInfo", __LINE__, why);
    };
    if (!body)
    {
        Vyk::LogDebugFmt("{}::{} {}", __func__, __LINE__, "No camera body");
        return nullptr;
    }
    const auto whiteBalance = body->GetWBAsShot(exif);
    if (!whiteBalance) return fail("No White balance AsShot");

    auto info = std::make_unique<ColorInfo>();
    info->whiteBalance = *whiteBalance;
    const auto& [preset, presetIndex, temperature, tint, scales] = *whiteBalance;
    // SetTo must come first, since the body writes straight into the buffer. The curve and the
    // matrices below both depend on the temperature of the as-shot white balance.
    if (!info->toneCurve.SetTo(Vyk::kSampleType16s, Vyk::kLutSize16s, Vyk::Lut::kLutInitNone) ||
        !body->GetToneCurve(static_cast<std::uint16_t*>(info->toneCurve.Buffer()), temperature))
        return fail("No Lut AsShot");
    if (!body->GetColorProfile2Matrix(info->m1, info->m2, &info->singleMatrix, presetIndex, temperature, tint,
                                      &exif))
        return fail("Cannot get matrices M1,M2");
    if (!Vyk::InverseMatrix3x3(info->m1, info->m1Inverse)) return fail("Cannot inverse matrix m1");
    // With a single matrix m2 is not inverted, and the identity makes its inverse a step without
    // effect.
    if (info->singleMatrix)
        Vyk::SetIdentityMatrix(info->m2Inverse);
    else if (!Vyk::InverseMatrix3x3(info->m2, info->m2Inverse))
        return fail("Cannot inverse matrix m2");
    return info;
}

void Require(bool condition, const char* what)
{
    if (!condition) throw std::runtime_error(fmt::format("We must have {} for RAW images", what));
}

// Kept apart from Require so that the message can name the camera and, for a CFA DNG, the feature
// toggle that helps.
void RequireBody(const ICameraBody* body, const VYKExif& tags)
{
    if (body) return;
    const Vyk::CameraBodyIdentifier camera(tags);
    const char* const remedy =
        Vyk::IsCFADngImage(Vyk::DngPropertyID(tags))
            ? ". FeatureToggles::Key::SupportUncalibratedDNG takes its colours from the file"
            : "";
    throw std::runtime_error(
        fmt::format("We must have camera body object for RAW images: unknown camera \"{}\" "
                    "\"{}\"{}",
                    camera.make, camera.model, remedy));
}

// Runs the full constructor, so problems reach the caller of the hook as exceptions and not as an
// empty optional.
std::optional<Vyk::CameraFacts> GetCameraFacts(const std::shared_ptr<const Vyk::Exif>& exif)
{
    const auto info = CameraBodyInfo::Create(exif);
    Vyk::CameraFacts facts{info->jpegCrop, {}};
    std::ranges::copy(info->linearizationOffsets, facts.linearizationOffsets.begin());
    return facts;
}

// Setting the hook is a side effect of initialising this constant; removing it as unused would
// leave the hook unset.
[[maybe_unused]] const bool isHookSet = (Vyk::cameraFactsHook = &GetCameraFacts);

}  // namespace

std::shared_ptr<CameraBodyInfo> CameraBodyInfo::Create(const std::shared_ptr<const Vyk::Exif>& exif)
{
    // Lives until the return, so it spans the whole constructor.
    const Vyk::FileLogScope log;
    return std::shared_ptr<CameraBodyInfo>(new CameraBodyInfo(exif));
}

// The EXIF pointer must not be null. The order matters: the crop needs the body, image kind and
// size, and CopyFromBody needs bodyName for its error messages.
CameraBodyInfo::CameraBodyInfo(const std::shared_ptr<const Vyk::Exif>& imageExif) : exif(imageExif)
{
    const VYKExif& tags = *exif->GetInternalExif();
    cameraBody = Vyk::FindCameraBody(tags);
    isUncalibrated = !cameraBody;
    bodyName = cameraBody ? cameraBody->GetCameraBodyName() : "Uncalibrated body";

    imageKind = GetImageKind(tags);
    if (imageKind == Raw) cfaType = VYKExif_IsRawXtrans(tags) ? Vyk::CFAType::XTrans : Vyk::CFAType::Bayer;
    cfaLayout = GetLayout(tags);
    // A missing size tag counts as 0 and is not an error here.
    imageSize = {tags.GetTagValueIfPresent<int>(Tags::kVykImageWidth).value_or(0),
                 tags.GetTagValueIfPresent<int>(Tags::kVykImageHeight).value_or(0)};
    jpegCrop = GetJpegCrop(imageKind == Raw ? cameraBody : nullptr, imageSize, tags);
    if (imageKind != NonRaw) fakeIsoExposureGain = GetFakeISOExposureGain(cameraBody, tags);
    asShotColorInfo = GetAsShotColorInfo(cameraBody, tags);
    iso = ReadIsoSpeed(tags);
    denoiseRawCameraBody = DenoiseRawCameraBodyCreate(&tags);
    // Runs for every image kind with a known body, so its exceptions are not limited to raw
    // images.
    if (cameraBody) CopyFromBody(*cameraBody, tags);

    // Other kinds may keep empty fields, so their users have to check cameraBody, asShotColorInfo
    // and iso before use.
    if (imageKind != Raw) return;
    RequireBody(cameraBody, tags);
    Require(denoiseRawCameraBody, "denoise raw camera body object");
    Require(cfaType.has_value(), "cfaType");
    Require(cfaLayout.has_value(), "cfaLayout");
    Require(asShotColorInfo != nullptr, "asShotColorInfo");
    Require(iso.has_value(), "ISO");
}

void CameraBodyInfo::CopyFromBody(const ICameraBody& body, const VYKExif& tags)
{
    // Offsets and saturation are the values whose getters report failure; a throw here leaves the
    // constructor, so no half-filled object gets out.
    for (unsigned channel = 0; channel < linearizationOffsets.size(); ++channel)
        if (!body.GetOffsetLinLut(&tags, channel, &linearizationOffsets[channel]))
            throw std::runtime_error(
                fmt::format("Cannot get linearization offset for channel {} body {}", channel, bodyName));
    if (!body.GetSaturationCapteur(&tags, &sensorSaturation))
        throw std::runtime_error(fmt::format("Cannot get sensor saturation for body {}", bodyName));
    bodyVariant = static_cast<std::uint32_t>(body.GetBodyVariant());
    bodyFactor = body.GetBodyScaleFactor();
    mustBeProperlyLinearized = body.MustBeProperlyLinearized();
    hasDngGainMapSupport = body.HasDngGainMapSupport();
    bodyTable = body.GetBodySpecificData();
    bodySubtype = static_cast<std::uint32_t>(body.GetBodyOptionValue());
}

// Reverses GetJpegCrop: a crop of 5968 x 3976 at (12, 8) in 6000 x 4000 gives back 20 on the right
// and 16 at the bottom. Images that are not raw have no margins.
Margins CameraBodyInfo::GetJpegCropMargins() const
{
    if (!cameraBody || imageKind != Raw) return {};
    return {jpegCrop.GetX(), jpegCrop.GetY(), imageSize.GetWidth() - jpegCrop.GetWidth() - jpegCrop.GetX(),
            imageSize.GetHeight() - jpegCrop.GetHeight() - jpegCrop.GetY()};
}

std::array<int, 4> CameraBodyInfo::GetCropMarginsAsArray() const
{
    const auto [left, top, right, bottom] = GetJpegCropMargins();
    return {left, top, right, bottom};
}

// Rounds the start up and the size down: 5967 x 3976 at (13, 8) becomes 5966 x 3976 at (14, 8). An
// even start keeps the 2 x 2 Bayer pattern in phase with the full image.
Vyk::Rect CameraBodyInfo::GetJpegCropAdjustedToEvenValues() const
{
    const int x = jpegCrop.GetX();
    const int y = jpegCrop.GetY();
    return {x + x % 2, y + y % 2, jpegCrop.GetWidth() - jpegCrop.GetWidth() % 2,
            jpegCrop.GetHeight() - jpegCrop.GetHeight() % 2};
}

Vyk::Size CameraBodyInfo::GetJpegCropAtScale(int scale) const
{
    const auto reduce = [scale](int length) {
        // Each scale step halves the size: at scale 3 a width of 5968 is divided by 8, giving 746.
        // The mask keeps the shift within 0 to 31, so scale 32 acts like 0, and 64 bits keep 1 <<
        // 31 positive.
        const std::int64_t step = std::int64_t(1) << (scale & 31);
        return static_cast<int>(Vyk::DivideUp(length, step));
    };
    return {reduce(jpegCrop.GetWidth()), reduce(jpegCrop.GetHeight())};
}

bool CameraBodyInfo::GetOutputImageSize(const Vyk::Size& rawSize, Vyk::Size& outputSize) const
{
    return cameraBody && cameraBody->GetRGBImageSize(rawSize, outputSize, exif->GetInternalExif());
}

// Both failures give an empty result, but only a body that finds no match logs a warning.
std::optional<TempTintInfo> CameraBodyInfo::GetTempTintFromScales(const std::array<float, 3>& scales) const
{
    if (!cameraBody) return std::nullopt;
    TempTintInfo info;
    if (cameraBody->FindTempTintFromScales(*exif->GetInternalExif(), scales, info.temperature, info.tint))
        return info;
    Vyk::LogWarningFmt("{}::{} Could not get Temp/Tint for body {}", VYK_FUNCTION, __LINE__, bodyName);
    return std::nullopt;
}

bool CameraBodyInfo::GetToneCurveForTemperature(float temperature, Vyk::Lut& lut) const
{
    if (!cameraBody)
        throw std::runtime_error(fmt::format("{}::{} No cameraBody for {}, we need it for ToneCurve",
                                             VYK_FUNCTION, __LINE__, bodyName));
    auto* const values = lut.BufferAs<std::int16_t>();
    // The body receives a bare pointer without a length, so the caller must pass a table already
    // sized to 32768 entries. A missing body or wrong size throws, while a curve the body cannot
    // supply returns false.
    if (lut.Size() != Vyk::kLutSize16s) throw std::runtime_error("The tone curve needs 32768 entries");
    return cameraBody->GetToneCurve(reinterpret_cast<std::uint16_t*>(values), temperature);
}

// Throws without a body instead of returning an unknown type, so callers need no check of the
// result.
BodyType CameraBodyInfo::GetBodyTypeForVignettingLegacy() const
{
    if (!cameraBody)
        throw std::runtime_error(
            fmt::format("{}::{} No cameraBody, we need it for Vignetting checks", VYK_FUNCTION, __LINE__));
    return cameraBody->GetBodyType();
}
