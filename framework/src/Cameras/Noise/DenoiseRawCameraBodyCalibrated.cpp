/*
 * Answers noise queries from a table keyed by sensor mode and then by colour. FindRows does the
 * lookup for both kinds of query: those that hand out a whole list of rows, which use the default
 * mode, and GetNoiseOfMode, which takes the mode from its caller and passes the rows on with the
 * ISO speed. The spans and pointers point into the table, so they must not outlive the body.
 */
#include "Cameras/Noise/DenoiseRawCameraBodyCalibrated.h"

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/MakerNotes/DjiCameras.h"

namespace
{

constexpr std::string_view kDefaultMode = "default";

// When nothing is found, count becomes 0 but rows keeps its old value, so callers must check the
// result before using the pointer.
bool Answer(std::span<const ISONoiseCoeff> found, const ISONoiseCoeff*& rows, unsigned& count)
{
    count = static_cast<unsigned>(found.size());
    if (!found.empty()) rows = found.data();
    return !found.empty();
}

}  // namespace

std::span<const ISONoiseCoeff> DenoiseRawCameraBodyCalibrated::FindRows(std::string_view mode,
                                                                        Vyk::RGBChannel channel) const
{
    const auto found = table_.find(mode);
    // An unknown mode doesn't fall back to the default one; only a colour falls back, to green.
    // The result is thus also empty when green has no rows.
    if (found == table_.end()) return {};
    const auto& rows = found->second[static_cast<int>(channel)];
    return rows.empty() ? found->second[static_cast<int>(Vyk::RGBChannel::G)] : rows;
}

bool DenoiseRawCameraBodyCalibrated::GetRawNoiseCurveCoeffTable(const ISONoiseCoeff*& rows, unsigned& count,
                                                                Vyk::RGBChannel channel) const
{
    return Answer(FindRows(kDefaultMode, channel), rows, count);
}

bool DenoiseRawCameraBodyCalibrated::GetDefaultRawNoiseCurveCoeffTable(const ISONoiseCoeff*& rows,
                                                                       unsigned& count) const
{
    return GetRawNoiseCurveCoeffTable(rows, count, Vyk::RGBChannel::G);
}

bool DenoiseRawCameraBodyCalibrated::GetNoiseOfMode(const VYKExif* exif, const char* mode, NoiseData& noise,
                                                    Vyk::RGBChannel channel, unsigned iso,
                                                    const char* caller) const
{
    const auto rows = FindRows(mode, channel);
    // Without rows two messages are logged: one with the body and mode, then one in the caller's
    // name, which also yields the false.
    if (!rows.empty()) return GetNoiseFromTable(exif, rows, noise, iso);
    Vyk::LogErrorFmt("{}: isoNoiseCoeff is missing for {} (noise curve key {}).",
                     "DenoiseRawCameraBodyCalibrated::GetRawNoiseCurveCoeffTableForKey",
                     static_cast<int>(type_), mode);
    return Vyk::FailFmt("{}: Failed to get raw noise curve coeff.", caller);
}

bool DenoiseRawCameraBodyFromFile::GetRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise,
                                                          Vyk::RGBChannel channel, unsigned iso) const
{
    // The lens decides the mode here, so this method needs an image.
    if (selectionMethod_ == "DJINoiseCurveCoeffs")
        return GetNoiseOfMode(exif, IsDjiWideLens(*exif) ? "standard" : "zoom", noise, channel, iso,
                              "DenoiseRawCameraBodyFromFile::GetDJINoiseCurveCoeffs");
    if (selectionMethod_ == "ExifParamNoiseCurveCoeffs")
    {
        // Files cannot say yet which tags choose the mode.
        return Vyk::FailFmt("{}: Failed to get raw noise curve coeff.",
                            "DenoiseRawCameraBodyFromFile::GetNoiseCurveCoeffsFromExifTag");
    }
    // Any other selection method ends up here. The qualified name calls the inherited version; a
    // plain call would come back to this override without end.
    return DenoiseRawCameraBodyCalibrated::GetRawNoiseCurveCoeffs(exif, noise, channel, iso);
}
