/*
 * Answers questions about a camera body from the DNG tags of the image at hand, so that files can
 * be rendered without a calibration made in advance. Queries that depend on the image wrap the
 * exif, which must not be null, in a DngPropertyID, ask the Vyk helpers for the tags they need,
 * and return false with a logged error when a helper fails. Levels come in the precision of the
 * file, which can differ from the working range of 15 bits. The body's own tone curve is fixed,
 * and GetLuminosityLut combines it with the curve of the DNG. Apart from that curve, nothing is
 * kept between calls.
 */
#include "Cameras/Bodies/CameraBodyUncalibratedDng.h"

#include <Vyk/Color/Luts/DngToneCurves.h>
#include <Vyk/Color/Luts/ToneCurve.h>
#include <Vyk/Color/Luts/ToneCurveAnalysis.h>
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Math/MatrixOperations.h>
#include <Vyk/Metadata/DNG/DngBlackLevels.h>
#include <Vyk/Metadata/DNG/DngColorSpec.h>
#include <Vyk/Metadata/DNG/DngGeometry.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngOutputMatrices.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/DNG/DngRenderingTags.h>

#include "Cameras/Bodies/CameraBodyCalibrated.h"
#include "Cameras/Color/GridFromColors.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace
{

constexpr int kWorkingPrecision = 15;
constexpr float kWhite = 32767;

// Limits the value first, so that adding 0.5 and cutting off the fraction rounds to the nearest
// level: 100.5 gives 101 and -3 gives 0. The upper end becomes 32767.5 and is cut to 32767, so the
// result still fits a signed 16 bit sample.
int RoundToLevel(double value) { return static_cast<int>(std::clamp(value, 0.0, double{kWhite}) + 0.5); }

/// The precision of the samples in bits.
std::optional<int> GetPrecision(const Vyk::DngPropertyID& dng, const char* caller)
{
    unsigned int bits = 0;
    if (Vyk::GetDNGNativePrecision(dng, GetBodyType(&dng.GetExif()), bits)) return static_cast<int>(bits);
    return Vyk::FailFmt<std::nullopt>("{} GetRawNativePrecision fails", caller);
}

/// What all rows or columns add to the black level, when they hardly differ.
std::optional<double> GetCommonBlackLevelDelta(const Vyk::DngPropertyID& dng, Vyk::DngTag tag, int precision)
{
    constexpr const char* kFunction = "ComputeGlobalDeltaBlackLevel";
    // Measured in squared working levels: a standard deviation of up to 10 levels of the 15 bit
    // range passes.
    constexpr double kLargestVariance = 100;
    std::vector<float> deltas;
    if (!Vyk::GetDNGDeltaBlackLevels(dng, tag, deltas))
        return Vyk::FailFmt<std::nullopt>("{} GetDNGDeltaBlackLevels fails", kFunction);
    // No deltas mean nothing to add, and leaving here keeps the mean below from dividing by zero.
    if (deltas.empty()) return 0;
    const auto count = static_cast<double>(deltas.size());
    const double mean = std::accumulate(deltas.begin(), deltas.end(), 0.0) / count;
    const double squares = std::inner_product(deltas.begin(), deltas.end(), deltas.begin(), 0.0);
    // Mean of the squares less the square of the mean. Scaling levels by 2^n scales their variance
    // by 2^2n, hence the doubled exponent: with 12 bit samples the factor is 64, so a variance of
    // 1.5 becomes 96 and passes, while 2 becomes 128 and fails. The returned mean stays in the
    // precision of the file.
    const double variance = std::ldexp(squares / count - mean * mean, 2 * (kWorkingPrecision - precision));
    if (variance <= kLargestVariance) return mean;
    return Vyk::FailFmt<std::nullopt>(
        "{} Variance of Delta Black Level is high enough. Have to apply them individually", kFunction);
}

// Sums the means for rows and columns. A failure is logged but doesn't reach the caller as such:
// when the rows fail, the result is 0 and the columns aren't tried; when just the columns fail,
// the mean of the rows is kept.
double GetBlackLevelDelta(const Vyk::DngPropertyID& dng, int precision, const char* caller)
{
    double delta = 0;
    for (const Vyk::DngTag tag : {Vyk::DngTag::BlackLevelDeltaV, Vyk::DngTag::BlackLevelDeltaH})
    {
        const auto common = GetCommonBlackLevelDelta(dng, tag, precision);
        if (!common)
        {
            Vyk::LogErrorFmt("{} Cannot compute global delta black level", caller);
            break;
        }
        delta += *common;
    }
    return delta;
}

/// Gamma 2.2, less steep where it starts.
BodyToneCurve MakeToneCurve()
{
    constexpr double kGamma = 2.2;
    constexpr double kToeSlope = 32;
    constexpr int kToeEnd = 114;
    const auto encode = [](int level) { return kWhite * std::pow(level / double{kWhite}, 1 / kGamma); };
    // The height at which the toe has to meet the power curve, about 2500.
    const double end = encode(kToeEnd);
    BodyToneCurve curve;
    for (int i = 0; i < kToeEnd; ++i)
    {
        // A cubic Hermite segment: it starts at 0 with slope 32 and arrives at end with the slope
        // the power curve has there, end / (2.2 * 114), about 10. The two parts therefore join
        // without a step or a kink. Level 1 becomes 31, where the bare power curve would give
        // about 290.
        const double t = static_cast<double>(i) / kToeEnd;
        curve[i] = static_cast<std::uint16_t>(kToeSlope * kToeEnd * t * (1 - t) * (1 - t) +
                                              end * t * t * (3 - 2 * t + (t - 1) / kGamma));
    }
    for (int i = kToeEnd; i < std::ssize(curve); ++i)
        curve[i] = static_cast<std::uint16_t>(std::lround(encode(i)));
    return curve;
}

}  // namespace

// Writes the black level of one channel to offset, which stays untouched on failure. The common
// delta is added to the levels before GetBlackLevel picks the channel, so the picked level already
// contains it.
bool CameraBodyUncalibratedDNG::GetOffsetLinLut(const VYKExif* exif, unsigned channel,
                                                std::uint16_t* offset) const
{
    const std::string function = VYK_FUNCTION;
    const Vyk::DngPropertyID dng(*exif);
    const auto precision = GetPrecision(dng, function.c_str());
    if (!precision) return false;
    auto blackLevels = Vyk::GetDNGBlackLevel(dng);
    if (!blackLevels) return Vyk::FailFmt("{}: couldn't get black levels", function);

    const double delta = GetBlackLevelDelta(dng, *precision, function.c_str());
    // The delta can be fractional or negative, so each sum is rounded and kept from falling below
    // 0: 256 with -0.75 gives 255.
    for (int& level : blackLevels->levels)
        level = RoundToLevel(level + delta);
    const auto level = blackLevels->GetBlackLevel(static_cast<Vyk::RGBChannel>(channel), *precision);
    if (!level) return Vyk::FailFmt("{}: could not get black level for channel {}", function, channel);
    *offset = static_cast<std::uint16_t>(*level);
    return true;
}

// Turns the active area into margins to cut off at each side. The width and height arguments are
// ignored, as the size comes from the tags. The margins are written only after both tag queries
// have succeeded.
bool CameraBodyUncalibratedDNG::GetJPEGCrop(int* left, int* top, int* right, int* bottom, int, int,
                                            const VYKExif* exif) const
{
    constexpr int kBorder = 4;  // that demosaicking needs
    const Vyk::DngPropertyID dng(*exif);
    Vyk::Size size;
    if (!Vyk::GetDNGImageSize(dng, size)) return Vyk::FailFmt("{} GetDNGImageSize fails", VYK_FUNCTION);
    Vyk::Rect area;
    bool hasArea = false;
    if (!Vyk::GetDNGActiveArea(dng, area, hasArea))
        return Vyk::FailFmt("{} GetDNGActiveArea fails", VYK_FUNCTION);
    // A file without an active area isn't an error; the whole image takes its place.
    if (!hasArea) area = Vyk::Rect::FromSize(size);

    // Both the position and the size become even.
    const auto getMargins = [](std::int64_t length, std::int64_t start, std::int64_t areaLength, int* before,
                               int* after) {
        // A margin is at most the length and at least the border, and the border wins. For length
        // 4001, start 5 and area 3990, before goes from 5 to 6, after is 6 and goes to 7 because
        // 4001 - 6 - 6 is odd, and 3988 samples remain. Testing with & 1 gives 1 for a negative
        // odd rest too, where % would give -1.
        const auto limit = [length](std::int64_t margin) {
            return static_cast<int>(std::max<std::int64_t>(std::min(margin, length), kBorder));
        };
        *before = limit(start);
        *before += *before % 2;
        *after = limit(length - start - areaLength);
        *after += static_cast<int>((length - *after - *before) & 1);
    };
    getMargins(size.GetWidth(), area.GetX(), area.GetWidth(), left, right);
    getMargins(size.GetHeight(), area.GetY(), area.GetHeight(), top, bottom);
    return true;
}

// Writes the level at which samples saturate, scaled from the precision of the file to 15 bits:
// 4095 in 12 bits becomes 4095 * 8 = 32760. With 16 bits it scales down instead, and 65535 / 2 =
// 32767.5 is limited to 32767.
bool CameraBodyUncalibratedDNG::GetSaturationCapteur(const VYKExif* exif, float* saturation) const
{
    const std::string function = VYK_FUNCTION;
    const Vyk::DngPropertyID dng(*exif);
    const auto precision = GetPrecision(dng, function.c_str());
    if (!precision) return false;
    double whiteLevel = std::ldexp(1.0, *precision) - 1;  // unless the file tells another one
    // A tag that is present but can't be read is an error; it doesn't fall back to the full range.
    if (int level = 0; dng.HasTag(Vyk::DngTag::WhiteLevel))
    {
        if (!Vyk::GetDNGWhiteLevel(dng, level)) return Vyk::FailFmt("{} GetDNGWhiteLevel fails", function);
        whiteLevel = level;
    }
    *saturation = static_cast<float>(RoundToLevel(std::ldexp(whiteLevel, kWorkingPrecision - *precision)));
    return true;
}

// Turns the baseline exposure, counted in stops, into a linear factor: 1 gives 2, -1 gives 0.5 and
// 0 gives 1.
bool CameraBodyUncalibratedDNG::GetCoeffScales(const VYKExif* exif, float* coefficient) const
{
    float exposure = 0;
    if (!Vyk::GetDNGBaselineExposure(Vyk::DngPropertyID(*exif), exposure))
        return Vyk::FailFmt("{} GetDNGBaselineExposure fails", VYK_FUNCTION);
    *coefficient = std::exp2(exposure);
    return true;
}

bool CameraBodyUncalibratedDNG::GetWBLambdaScales(const VYKExif* exif, float temperature, float tint,
                                                  float (&scales)[3]) const
{
    const auto colors = Vyk::DNGColorSpec::Create(Vyk::DngPropertyID(*exif));
    if (!colors) return Vyk::FailFmt("{} Cannot create DNG ColorSpec object", VYK_FUNCTION);
    std::ranges::copy(ComputeLambdaScales(*colors, temperature, tint), scales);
    return true;
}

int CameraBodyUncalibratedDNG::GetWBPresetCount() const { return std::size(kUsualPresets); }

const CameraPreset* CameraBodyUncalibratedDNG::FindPreset(int index, bool) const
{
    // An index outside the table, negative ones included, gives null, so callers have to check.
    // The pointer refers to the entry in kUsualPresets itself, not to a copy.
    return index >= 0 && index < GetWBPresetCount() ? &kUsualPresets[index] : nullptr;
}

bool CameraBodyUncalibratedDNG::GetColorProfile2Matrix(float (&beforeToneCurve)[3][3],
                                                       float (&afterToneCurve)[3][3], bool* isFidelity,
                                                       int presetIndex, float temperature, float tint,
                                                       const VYKExif* exif) const
{
    return GetColorProfile2MatrixFidelity(beforeToneCurve, afterToneCurve, isFidelity, presetIndex,
                                          temperature, tint, exif);
}

bool CameraBodyUncalibratedDNG::GetColorProfile2MatrixFidelity(float (&beforeToneCurve)[3][3],
                                                               float (&afterToneCurve)[3][3],
                                                               bool* isFidelity, int, float temperature,
                                                               float tint, const VYKExif* exif) const
{
    *isFidelity = true;
    // The whole conversion to Adobe RGB goes into the matrix before the tone curve, so the one
    // after it has nothing left to do. This matrix and isFidelity are set even when the call then
    // fails.
    Vyk::SetIdentityMatrix(afterToneCurve);
    const auto colors = Vyk::DNGColorSpec::Create(Vyk::DngPropertyID(*exif));
    return Vyk::ComputeMatrixFromRGBLinearToAdobeRGB(colors, temperature, tint, beforeToneCurve) ||
           Vyk::FailFmt("{} Cannot compute M1 matrix", VYK_FUNCTION);
}

bool CameraBodyUncalibratedDNG::GetToneCurve(std::uint16_t* values, float) const
{
    // Built on the first call and shared from then on; the language makes this initialisation
    // thread-safe. The buffer behind values needs room for a whole BodyToneCurve.
    static const BodyToneCurve curve = MakeToneCurve();
    std::ranges::copy(curve, values);
    return true;
}

// Joins the body's curve and the curve of the DNG in one table. Just the last step receives lut,
// so an earlier failure leaves it as it was.
bool CameraBodyUncalibratedDNG::GetLuminosityLut(const VYKExif* exif, float temperature, Vyk::Lut& lut) const
{
    const std::string function = VYK_FUNCTION;
    Vyk::Lut dngCurve;
    if (!Vyk::ComputeDNGToneCurveFromExif(Vyk::DngPropertyID(*exif), 0, dngCurve))
        return Vyk::FailFmt("{} ComputeDNGToneCurveFromExif fails", function);
    // Needs no initial content because GetToneCurve fills it. That writes unsigned values into a
    // signed 16 bit table, which works since levels up to 32767 encode to at most 32767.
    // BodyToneCurve must not be larger than kLutSize16s.
    Vyk::Lut bodyCurve(Vyk::kSampleType16s, Vyk::kLutSize16s, Vyk::Lut::kLutInitNone);
    Vyk::Lut both = bodyCurve;
    GetToneCurve(static_cast<std::uint16_t*>(bodyCurve.Buffer()), temperature);
    if (!Vyk::Compose2LUT(bodyCurve, dngCurve, both))
        return Vyk::FailFmt("{} Fails to compose body TC and dng TC", function);
    return Vyk::MakeLUTIncreasing(both, lut) ||
           Vyk::FailFmt("{} Cannot make composeLUT increasing", function);
}
