/*
 * Answers for a body from two sources: settings_, which holds its rules and limits, and
 * calibration_, which holds measured matrices, curves, presets and white balance scales. Levels
 * and crops depend on where the file comes from, so these queries first tell mosaics from linear
 * images and untouched samples from scaled ones, and then choose the body's tables, the file's
 * tags or the answers for an uncalibrated DNG. Colours and tone curves are blended by temperature.
 * What a tag or table lacks is either replaced by a default or reported as false.
 */
#include "Cameras/Bodies/CameraBodyCalibrated.h"

#include <Vyk/Color/Luts/Lut.h>
#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Math/MatrixOperations.h>
#include <Vyk/Metadata/DNG/DngBlackLevels.h>
#include <Vyk/Metadata/DNG/DngGeometry.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/BlackLevels.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Cameras/Bodies/CameraBodyUncalibratedDng.h"
#include "Cameras/Dng/WhiteLevel.h"
#include "Cameras/IsoSpeed.h"
#include "Cameras/PiecewiseLinear.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/DNG/DngSampleGains.h"
#include "Metadata/DNG/DngXmpSettings.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace
{

// Compared exactly with the gains read from a file; equality means that the samples were not
// scaled.
constexpr Vector3<float> kNoGains{1, 1, 1};
constexpr const char* kGetOffset = "CameraBodyCalibrated::GetOffsetLinLut";

void Copy(const ColorMatrix& matrix, float (&out)[3][3])
{
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            out[row][column] = matrix(row, column);
}

/// False without colours.
bool Copy(const std::optional<ColorMatrices>& colors, float (&beforeToneCurve)[3][3],
          float (&afterToneCurve)[3][3])
{
    // The output matrices keep their old values in this case.
    if (!colors) return false;
    Copy(colors->before, beforeToneCurve);
    Copy(colors->after, afterToneCurve);
    return true;
}

/// How far the temperature has come through the range; all the way when it is not a number, and for a body
/// without a transition.
float GetShare(const TemperatureRange& range, float temperature)
{
    // Must come before the test for the low end, or a temperature of 0 would give 0 for a body
    // without a transition. For a range from 3502 to 4601, a temperature of 4051.5 gives 549.5 /
    // 1099 = 0.5. Equal ends cause no division by zero, because nothing lies between them.
    if (range.high == 0) return 1;
    if (temperature <= range.low) return 0;
    return temperature < range.high ? (temperature - range.low) / (range.high - range.low) : 1;
}

/// None when the body lacks the colours.
std::optional<ColorMatrices> FindColors(const ColorTransition& transition,
                                        const std::optional<ColorEnds>& ends,
                                        const std::vector<CalibratedPreset>& presets, int presetIndex,
                                        float temperature)
{
    // The first presets can have matrices of their own, and the temperature then doesn't matter.
    // Each of these must have its matrix before the tone curve, since it is read without a check,
    // and their number must not exceed the size of the list.
    if (presetIndex >= 0 && presetIndex < transition.presetsWithOwnColors)
        return ColorMatrices{*presets[presetIndex].before, presets[presetIndex].after};
    if (!ends) return std::nullopt;
    const float share = GetShare({transition.low, transition.high}, temperature);
    // A share of 0 gives the warm end, 1 the cool end.
    return ColorMatrices{Blend(ends->warm.before, ends->cool.before, share),
                         Blend(ends->warm.after, ends->cool.after, share)};
}

std::optional<CropMargins> ReadRecordedCrop(const VYKExif& exif)
{
    std::array<int, 4> margins{};
    if (!exif.GetTagValueAs(Tags::kVykCropMargins, margins)) return std::nullopt;
    // The tag stores top, left, bottom, right, while the margins start at the left.
    const auto [top, left, bottom, right] = margins;
    return CropMargins{left, top, right, bottom};
}

/// Cameras leave notes in their own DNG files, whose frame is the body's. Those of other programs have
/// margins of their own.
std::optional<CropMargins> ReadForeignDngCrop(const VYKExif& exif)
{
    const Vyk::DngPropertyID dng(exif);
    Vyk::Size size;
    Vyk::Rect crop;
    // The order counts: crop and size are filled by the calls that stand before Clip, which uses
    // both.
    if (!Vyk::IsCFADngImage(dng) || exif.HasTag(Vyk::kMakerNoteDirectory) ||
        exif.HasTag(Vyk::kDNGPrivateDataID) || !Vyk::GetDNGCrop(dng, crop) ||
        !Vyk::GetDNGImageSize(dng, size) || !crop.Clip(Vyk::Rect::FromSize(size)))
        return std::nullopt;
    // Turns a rectangle into margins. A crop of 5976 x 3984 at (12, 8) in an image of 6000 x 4000
    // gives 12, 8, 12 and 8.
    return CropMargins{crop.GetX(), crop.GetY(), size.GetWidth() - crop.GetX() - crop.GetWidth(),
                       size.GetHeight() - crop.GetY() - crop.GetHeight()};
}

/// Where other programs scaled the samples of a mosaic, the camera's own levels no longer count.
bool HasOwnLevels(const VYKExif& exif) { return Vyk::ReadSampleGains(exif) != kNoGains; }

/// The white level of the mosaic that was saved here as a linear image. Some cameras' files tell it, but that
/// tag has been replaced: the body's table then has the usual one.
std::optional<double> FindOriginalWhite(TagDNGParams parameters, const VYKExif& exif, int savedWhite)
{
    constexpr double kWhiteWithoutTable = 32767.5;
    const bool isFromFile = parameters.BaseExpCalcType == BaseExpCalcType::kUsingExif;
    // Changes just the local copy, so that the white level is worked out as for a body whose files
    // don't tell it.
    parameters.BaseExpCalcType = BaseExpCalcType::kUsingISO;
    const auto usual = Vyk::GetWhiteLevelOf15Bits(parameters, exif);
    // A missing level compares as false, so it takes the fallback like one below the saved white.
    // When the parameters didn't ask for the file's value, a missing level is passed on as
    // missing.
    return isFromFile && !(usual >= savedWhite) ? kWhiteWithoutTable : usual;
}

/// On the scale of 15 bits.
template <class Levels>
bool ReadBlackLevel(const VYKExif& exif, unsigned channel, int plane, unsigned precision,
                    std::uint16_t& offset)
{
    // A missing tag and a channel without a level are reported apart, and both leave the offset
    // unchanged.
    const auto levels = Levels::FromPrivateTag(exif);
    if (!levels)
        return Vyk::FailFmt("{}::{} : BlackLevels private tag is missing or incorrect.", kGetOffset,
                            __LINE__);
    const auto level = levels->GetBlackLevel(static_cast<Vyk::RGBChannel>(plane), precision);
    if (!level) return Vyk::FailFmt("{}: Failed to get offset for channel {}.", kGetOffset, channel);
    // The clamp has to precede the cast: -1 would otherwise wrap to 65535 instead of becoming 0.
    offset = static_cast<std::uint16_t>(std::clamp(*level, 0, INT16_MAX));  // damaged files tell anything
    return true;
}

}  // namespace

bool UseNoGain(float& coefficient)
{
    // An empty table is a valid answer, so this is a debug message and the call succeeds.
    Vyk::LogDebugFmt("{}: the table is empty", "CameraBodyCalibrated::GetCoeffScales");
    coefficient = 1;
    return true;
}

ColorMatrix Blend(const ColorMatrix& low, const ColorMatrix& high, float share)
{
    ColorMatrix blend;
    // With a share of 0.25, a low value of 1 and a high value of 2 give 1.25.
    for (std::size_t i = 0; i < blend.values.size(); ++i)
        blend.values[i] = share * high.values[i] + (1 - share) * low.values[i];
    return blend;
}

bool CameraBodyCalibrated::GetOffsetLinLut(const VYKExif* exif, unsigned channel, std::uint16_t* offset) const
{
    // The loader removes the black level of linear images.
    if (VYKExif_IsLinearDNG(*exif)) return CameraBodyBase::GetOffsetLinLut(exif, channel, offset);
    // Scaled samples need levels that were scaled with them, which the body's tables can't give.
    if (HasOwnLevels(*exif)) return CameraBodyUncalibratedDNG().GetOffsetLinLut(exif, channel, offset);
    // The rule runs after the level is known, since it may adjust it in place, and its result
    // decides whether the call succeeds.
    if (GetUncorrectedBlackLevel(*exif, channel, *offset))
        return !settings_.blackLevelRule || settings_.blackLevelRule(*exif, channel, *offset);
    if (settings_.blackLevelError) Vyk::LogErrorFmt("{}", settings_.blackLevelError);
    return false;
}

bool CameraBodyCalibrated::GetUncorrectedBlackLevel(const VYKExif& exif, unsigned channel,
                                                    std::uint16_t& offset) const
{
    // A level in the settings takes precedence over the tags of the file.
    if (settings_.blackLevel) return settings_.blackLevel->Get(ReadIsoSpeed(exif), offset);
    const bool isXtrans = VYKExif_IsRawXtrans(exif);
    const VYKPropertyID precisionTag = Tags::kVykPrecision;
    // Without the precision or the levels the offset is 0, and that counts as success. A precision
    // that is there but can't be read is an error below.
    if (!exif.HasTag(precisionTag) ||
        !exif.HasTag(isXtrans ? Tags::kVykXtransBlackLevels : Tags::kVykBlackLevels))
        return CameraBodyBase::GetOffsetLinLut(&exif, channel, &offset);

    const auto precision = exif.GetTagValueIfPresent<unsigned int>(precisionTag);
    if (!precision) return Vyk::FailFmt("{}: Failed to get RawPrecision value.", kGetOffset);
    const int plane = static_cast<int>(channel);
    // Bayer channels are first mapped to the planes of their levels; X-Trans channels are used as
    // they come.
    return isXtrans ? ReadBlackLevel<Vyk::XtransBlackLevels>(exif, channel, plane, *precision, offset)
                    : ReadBlackLevel<BlackLevels>(exif, channel, Vyk::BayerBlackLevelChannel(plane),
                                                  *precision, offset);
}

bool CameraBodyCalibrated::GetJPEGCrop(int* left, int* top, int* right, int* bottom, int width, int height,
                                       const VYKExif* exif) const
{
    const auto answer = [&](const CropMargins& margins) {
        std::tie(*left, *top, *right, *bottom) =
            std::tie(margins.left, margins.top, margins.right, margins.bottom);
        return true;
    };
    // The first match wins: the crop of a foreign DNG, then a recorded crop that the settings put
    // before sizes, then an entry for the exact size, then any other recorded crop, and at last
    // the fixed margins.
    if (const auto foreign = ReadForeignDngCrop(*exif)) return answer(*foreign);
    const auto recorded =
        settings_.recordedCrop != CameraBodySettings::Ignored ? ReadRecordedCrop(*exif) : std::nullopt;
    if (recorded && settings_.recordedCrop == CameraBodySettings::BeforeSizes) return answer(*recorded);
    // GetRGBImageSize passes half the raw size, so the entries have to be in halved pixels too.
    for (const SizeCrop& crop : settings_.cropsBySize)
        if (crop.width == width && crop.height == height) return answer(crop.margins);
    return answer(recorded.value_or(settings_.jpegCrop));
}

bool CameraBodyCalibrated::GetSaturationCapteur(const VYKExif* exif, float* saturation) const
{
    const bool isLinear = VYKExif_IsLinearDNG(*exif);
    // Stays 0 for a mosaic. A linear image without this level is taken as foreign, that is, not
    // saved here.
    const int savedWhite = isLinear ? Vyk::ReadAdobeWhiteLevel(*exif).value_or(0) : 0;
    const bool isForeign = isLinear && savedWhite == 0;
    // A white level that was kept for a foreign image is final: the black level is not taken from
    // it.
    if (const auto kept = isForeign ? exif->GetTagValueIfPresent<int>(Tags::kVykForeignWhite) : std::nullopt)
    {
        *saturation = static_cast<float>(*kept);
        return true;
    }
    const bool isKnown = isForeign || HasOwnLevels(*exif)
                             ? CameraBodyUncalibratedDNG().GetSaturationCapteur(exif, saturation)
                             : settings_.saturation.Get(ReadIsoSpeed(*exif), *saturation);
    if (!isKnown || !isLinear) return isKnown;

    // The samples have lost their black level.
    if (isForeign)
    {
        std::int16_t black = 0;
        // Green stands for all channels, as there is one saturation for the image.
        if (!Vyk::GetLinearDNGBlackLevel(Vyk::DngPropertyID(*exif), GetBodyType(), Vyk::RGBChannel::G, black))
            return false;
        *saturation -= black;
    }
    else if (const auto white = FindOriginalWhite(GetDNGParams(GetBodyType()), *exif, savedWhite))
    {
        // The saved white has already lost the black level, so the difference gives it back. An
        // original white of 32767.5 and a saved one of 30000 give 2767, which lowers a saturation
        // of 32760 to 29993. The lower limit of 1 keeps the result positive.
        const double black = std::floor(*white) - savedWhite;
        *saturation = std::max(*saturation - static_cast<float>(black), 1.0F);
    }
    return true;
}

bool CameraBodyCalibrated::GetCoeffScales(const VYKExif* exif, float* coefficient) const
{
    const IsoSteps& table = settings_.coefficient;
    // Read before the rule runs, so that the rule finds the table's value in the coefficient and
    // can change or replace it. Without a rule, an empty table means a gain of 1 and success,
    // while a table that doesn't cover the speed means 1 and failure.
    const bool isKnown = table.Get(ReadIsoSpeed(*exif), *coefficient);
    if (settings_.coefficientRule) return settings_.coefficientRule(*exif, *coefficient);
    if (table.IsEmpty()) return UseNoGain(*coefficient);
    if (!isKnown) *coefficient = 1;
    return isKnown;
}

bool CameraBodyCalibrated::GetEvbiasToFidelity(float* evBias) const
{
    *evBias = settings_.evBiasToFidelity;
    return true;
}

bool CameraBodyCalibrated::GetBodyReferenceNumber(std::uint32_t* number) const
{
    *number = settings_.referenceNumber;
    return true;
}

bool CameraBodyCalibrated::GetWBLambdaScales(const VYKExif* exif, float temperature, float tint,
                                             float (&scales)[3]) const
{
    LambdaGrid::Miss miss;
    const auto found = calibration_.lambdaGrid.GetScales(temperature, tint, miss);
    if (!found)
    {
        LogMiss(__func__, miss);
        return false;
    }
    // Metadata is optional here; without it the scales come straight from the grid.
    const Vector3<float> gains = exif ? Vyk::ReadSampleGains(*exif) : kNoGains;
    for (int i = 0; i < 3; ++i)
        scales[i] = (*found)[i] / gains[i];
    return true;
}

bool CameraBodyCalibrated::ApproximateTintScalesForTemperature(
    float temperature, std::map<int, std::pair<float, float>>& scales) const
{
    LambdaGrid::Miss miss;
    // Adds to the caller's map, and logs the same kinds of miss as GetWBLambdaScales.
    if (calibration_.lambdaGrid.AddTintRatios(temperature, scales, miss)) return true;
    LogMiss(__func__, miss);
    return false;
}

void CameraBodyCalibrated::LogMiss(const char* operation, const LambdaGrid::Miss& miss) const
{
    // Indexed by the axis of the miss, so the order must match that enumeration.
    static constexpr const char* kSought[] = {"temperature", "scales for lower temperature for the tint",
                                              "scales for higher temperature for the tint"};
    const bool isTint = miss.axis != LambdaGrid::Miss::Temperatures;
    const char* const search = isTint ? "`anonymous-namespace'::FindTintToLambdaInArray"
                                      : "`anonymous-namespace'::FindTemperatureInArray";
    // A value below the first entry has its own message; any other miss is reported as running
    // past the last entry.
    if (miss.value < miss.first)
        Vyk::LogErrorFmt("{} given {}({:f}) is below smallest available({:f})", search,
                         isTint ? "tint" : "temperature", miss.value, miss.first);
    else
        Vyk::LogErrorFmt("{}: the next entry(0.000000) is not greater then the current one({:f}).", search,
                         miss.last);
    Vyk::LogErrorFmt("{}::{}: finding {} failed.", GetKindName(), operation, kSought[miss.axis]);
}

bool CameraBodyCalibrated::GetWBLambdaScalesAsShot(const VYKExif* exif, float (&scales)[3]) const
{
    // DNG files need no maker note, and its scales don't suit samples that were scaled already.
    const bool hasScales = exif->HasTag(Tags::kVykWhiteBalanceScales);
    const bool isComplete =
        hasScales && (!exif->HasTag(Vyk::kMakerNoteDirectory) || Vyk::ReadSampleGains(*exif) != kNoGains);
    // The body's rule goes first when the tag is missing, or when there is a maker note and the
    // samples are unscaled. If it fails, the tag is still tried. With a rule but no tag the call
    // just returns false, without the message about a missing tag.
    if (settings_.scalesAsShot && !isComplete && settings_.scalesAsShot(*this, *exif, scales)) return true;
    return (hasScales || !settings_.scalesAsShot) && CameraBodyBase::GetWBLambdaScalesAsShot(exif, scales);
}

const CameraPreset* CameraBodyCalibrated::FindPreset(int index, bool fromWBPresets) const
{
    const auto& presets = fromWBPresets ? calibration_.presets : calibration_.fidelityPresets;
    // Points into the calibration, so it is valid as long as that list is unchanged.
    return index >= 0 && index < std::ssize(presets) ? &presets[index].preset : nullptr;
}

bool CameraBodyCalibrated::GetColorProfileMatrix(float (&matrix)[3][3], int presetIndex) const
{
    // An index outside the list, such as -1 for no preset, takes the default matrix. A preset that
    // exists but has no matrix is an error instead.
    if (presetIndex < 0 || presetIndex >= std::ssize(calibration_.presets))
    {
        Copy(calibration_.defaultMatrix, matrix);
        return true;
    }
    const auto& found = calibration_.presets[presetIndex].before;
    if (found)
        Copy(*found, matrix);
    else
        Vyk::LogErrorFmt("{}::GetColorProfileMatrix::{} : pColorMatrix is NULL.", GetKindName(), __LINE__);
    return found.has_value();
}

bool CameraBodyCalibrated::GetColorProfile2Matrix(float (&beforeToneCurve)[3][3],
                                                  float (&afterToneCurve)[3][3], bool* isFidelity,
                                                  int presetIndex, float temperature, float,
                                                  const VYKExif* exif) const
{
    *isFidelity = settings_.hasOneColorMatrix;
    // The rule's temperature replaces the caller's before any colours are chosen. It reads the
    // metadata, so bodies with such a rule can't be asked with a null pointer.
    if (settings_.colorTemperature)
    {
        const auto found = settings_.colorTemperature(*this, *exif);
        if (!found) return false;
        temperature = *found;
    }
    // Without a transition there is one matrix for the preset, and the identity leaves colours
    // unchanged after the tone curve.
    if (!settings_.colors)
    {
        Vyk::SetIdentityMatrix(afterToneCurve);
        return GetColorProfileMatrix(beforeToneCurve, presetIndex);
    }
    auto colors = FindNormalColors(presetIndex, temperature);
    if (colors && settings_.mildColorsFromIso)
    {
        // Bodies with this setting need a speed: without one the call fails, as it can't tell
        // which colours apply.
        const auto iso = exif ? ReadIsoSpeed(*exif) : std::nullopt;
        if (!iso) return false;
        // Goes halfway to a default matrix; the one after the tone curve stays as it is.
        if (*iso >= *settings_.mildColorsFromIso) colors->before = Blend(ColorMatrix(), colors->before, 0.5F);
    }
    return Copy(colors, beforeToneCurve, afterToneCurve);
}

std::optional<ColorMatrices> CameraBodyCalibrated::FindNormalColors(int presetIndex, float temperature) const
{
    const ColorTransition& transition = *settings_.colors;
    // Above the low end of the shade range its own pair of matrices takes over, blended over that
    // range. At or below it the normal transition applies. Presets with their own colours keep
    // them in both cases.
    if (const auto& shade = settings_.daylightToShade; shade && GetShare(*shade, temperature) > 0)
        return FindColors({shade->low, shade->high, transition.presetsWithOwnColors},
                          calibration_.shadeColors, calibration_.presets, presetIndex, temperature);
    return FindColors(transition, calibration_.colors, calibration_.presets, presetIndex, temperature);
}

bool CameraBodyCalibrated::GetColorProfile2MatrixFidelity(float (&beforeToneCurve)[3][3],
                                                          float (&afterToneCurve)[3][3], bool* isFidelity,
                                                          int presetIndex, float temperature, float,
                                                          const VYKExif*) const
{
    *isFidelity = true;
    // Uses a transition, matrices and presets of its own, so an index here counts in the fidelity
    // list. The metadata plays no part.
    return Copy(FindColors(settings_.fidelityColors, calibration_.fidelityColors,
                           calibration_.fidelityPresets, presetIndex, temperature),
                beforeToneCurve, afterToneCurve);
}

bool CameraBodyCalibrated::GetToneCurve(std::uint16_t* values, float temperature) const
{
    const auto& [daylight, tungsten] = calibration_.toneCurves;
    // One curve is enough when either the second one or the range to blend over is missing. The
    // daylight curve is read in both cases and must exist.
    if (!tungsten || !settings_.twoToneCurves)
    {
        std::ranges::copy(*daylight, values);
        return true;
    }
    const float share = GetShare(*settings_.twoToneCurves, temperature);
    std::ranges::transform(*daylight, *tungsten, values, [share](float cool, float warm) {
        // The share counts towards daylight, and the cast drops the fraction. Values of 1000 for
        // daylight and 2000 for tungsten with a share of 0.25 give 1750.
        return static_cast<std::uint16_t>(cool * share + warm * (1 - share));
    });
    return true;
}

bool CameraBodyCalibrated::GetLuminosityLut(const VYKExif*, float temperature, Vyk::Lut& lut) const
{
    // The table must get its size first, because the curve is written straight into its buffer; a
    // failure skips the copy. The curve must not have more entries than that size.
    return lut.SetTo(Vyk::kSampleType16s, Vyk::kLutSize16s, Vyk::Lut::kLutInitNone) &&
           GetToneCurve(static_cast<std::uint16_t*>(lut.Buffer()), temperature);
}

bool CameraBodyCalibrated::GetOPBRect(Vyk::Rect& rect) const
{
    // The caller's rectangle is left alone when the body has none.
    if (HasOPBRect()) rect = settings_.opticalBlack;
    return HasOPBRect();
}

float CameraBodyCalibrated::EvaluateBodyCurve(float x) const
{
    // A curve in the settings replaces the common one as a whole.
    return settings_.bodyCurve.empty() ? CameraBodyBase::EvaluateBodyCurve(x)
                                       : Vyk::PiecewiseLinearInterpolation(x, settings_.bodyCurve);
}
