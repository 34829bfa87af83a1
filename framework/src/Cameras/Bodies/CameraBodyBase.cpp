/*
 * Gives the neutral answers of a body without data of its own, and builds the shared queries on a
 * few virtual calls. Presets are found through FindPreset, which a derived class supplies, and are
 * translated between list positions and string IDs. White balance goes from the ID to a position,
 * then to a temperature and tint, then to scales. Methods report failure by their result, and
 * mostly log the reason.
 */
#include "Cameras/Bodies/CameraBodyBase.h"

#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Cameras/Bodies/CameraBodySettings.h"
#include "Cameras/Bodies/SensorSizes.h"
#include "Cameras/Dng/DngParameterDatabase.h"
#include "Cameras/IsoSpeed.h"
#include "Cameras/PiecewiseLinear.h"
#include "Foundation/Log/FileLog.h"
#include "Metadata/Exif/TagPaths.h"

bool CameraBodyBase::GetOffsetLinLut(const VYKExif*, unsigned, std::uint16_t* offset) const
{
    *offset = 0;
    return true;
}

bool CameraBodyBase::GetISO(const VYKExif* exif, std::uint32_t* iso) const
{
    // The caller's number is left as it was when the metadata tells no speed.
    const auto speed = ReadIsoSpeed(*exif);
    if (speed) *iso = *speed;
    return speed.has_value();
}

bool CameraBodyBase::GetRGBImageSize(const Vyk::Size& rawSize, Vyk::Size& size, const VYKExif* exif) const
{
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;
    // The crop is asked for with half the raw size, but its margins are taken from the full size.
    // A raw image of 4032 x 3024 with margins of 4, 4, 2 and 4 gives 4026 x 3016.
    if (!GetJPEGCrop(&left, &top, &right, &bottom, rawSize.GetWidth() / 2, rawSize.GetHeight() / 2, exif))
        return false;
    size = {rawSize.GetWidth() - left - right, rawSize.GetHeight() - top - bottom};
    return true;
}

bool CameraBodyBase::GetSaturationCapteur(const VYKExif*, float* saturation) const
{
    *saturation = 32767;
    return true;
}

bool CameraBodyBase::GetCoeffScales(const VYKExif*, float* coefficient) const
{
    *coefficient = 1;
    return true;
}

bool CameraBodyBase::GetEvbiasToFidelity(float* evBias) const
{
    *evBias = 0;
    return true;
}

bool CameraBodyBase::GetBodyReferenceNumber(std::uint32_t* number) const
{
    *number = 0;
    return true;
}

std::optional<WhiteBalanceInfo> CameraBodyBase::GetWhiteBalanceInfo(const VYKExif* exif,
                                                                    StringPresetID preset) const
{
    const int id = static_cast<int>(preset);
    // An ID that the body lacks becomes -1, for which FindPreset gives null. The position is found
    // in one list and used in the other, so presets must stand at the same place in both.
    const int index = PresetIndexFromStringPresetID(preset);
    const CameraPreset* const found = FindPreset(index, true);
    if (!found)
        return Vyk::FailFmt<std::nullopt>("{}::GetWhiteBalanceInfo: the preset ID {} is out of range.",
                                          GetKindName(), id);
    float scales[3];
    if (!GetWBLambdaScales(exif, found->temperature, found->tint, scales))
        return Vyk::FailFmt<std::nullopt>(
            "{}::GetWhiteBalanceInfo: cannot get WB scales for preset ID {} temp {} tint {}.", GetKindName(),
            id, found->temperature, found->tint);
    return WhiteBalanceInfo{preset, index, found->temperature, found->tint, std::to_array(scales)};
}

bool CameraBodyBase::GetWBPresetStringID(int index, StringPresetID* preset, bool fromWBPresets) const
{
    // Position 0 is probed after a miss to tell an empty list from a wrong index. An index of -1
    // is what the reverse lookup returns for "none", so it fails without a message unless the list
    // is empty.
    const CameraPreset* const found = FindPreset(index, fromWBPresets);
    if (found)
        *preset = found->id;
    else if (!FindPreset(0, fromWBPresets))
        Vyk::LogErrorFmt("{}::GetWBPresetStringID::{} : presets vector is empty.", GetKindName(), __LINE__);
    else if (index != -1)
        Vyk::LogErrorFmt("{}::GetWBPresetStringID::{} : i_iWBPresetID value is out of range ({}).",
                         GetKindName(), __LINE__, index);
    return found != nullptr;
}

bool CameraBodyBase::GetStringID(const StringPresetID& preset, int* index) const
{
    constexpr const char* kFunction = "CameraBodyBase::GetStringID";
    // Ends at the first position past the list, so an ID missing from a list of ten fails at
    // position 10 with the first message. The last message needs a list of at least 16.
    for (int i = 0; i < 16; ++i)
    {
        StringPresetID found = StringPresetID::None;
        if (!GetWBPresetStringID(i, &found, false))
            return Vyk::FailFmt("{}: finding the WB preset ID by string id ({}) failed.", kFunction,
                                static_cast<int>(preset));
        if (found == preset)
        {
            *index = i;
            return true;
        }
    }
    return Vyk::FailFmt("{}: the preset ID is not found.", kFunction);
}

bool CameraBodyBase::GetWBLambdaScalesAsShot(const VYKExif* exif, float (&scales)[3]) const
{
    constexpr const char* kFunction = "CameraBodyBase::GetWBLambdaScalesAsShot";
    const Vyk::ValueArray values = exif->GetTagValue(Tags::kVykWhiteBalanceScales).AsValueArray();
    if (values.Count() == 0)
        return Vyk::MissFmt("{}: WhiteBalanceScales private tag is missing or incorrect.", kFunction);
    if (values.Count() < 3)
        return Vyk::FailFmt("{}: WhiteBalanceScales private tag size is too small: {}.", kFunction,
                            static_cast<int>(values.Count()));
    for (int i = 0; i < 3; ++i)
    {
        const double value = values[i].AsDouble();
        // The tag holds the reciprocals of the scales: 2 becomes 0.5. Values up to 0.001, negative
        // ones and those that are not numbers become 1, which avoids huge or infinite scales.
        scales[i] = value > 0.001 ? static_cast<float>(1 / value) : 1.0F;
    }
    return true;
}

bool CameraBodyBase::GetFidelityMatrixBounds(float (&low)[3][3], float (&high)[3][3], int presetIndex,
                                             float tint, const VYKExif* exif) const
{
    float afterToneCurve[3][3];
    bool isFidelity = false;
    // Temperatures of 0 and ten million lie beyond both ends of a usual transition, so a body that
    // blends two matrices gives its pure warm and pure cool one. The matrices after the tone curve
    // are dropped.
    GetColorProfile2MatrixFidelity(low, afterToneCurve, &isFidelity, presetIndex, 0, tint, exif);
    GetColorProfile2MatrixFidelity(high, afterToneCurve, &isFidelity, presetIndex, 1e7F, tint, exif);
    return true;
}

int CameraBodyBase::PresetIndexFromStringPresetID(const StringPresetID& preset) const
{
    const int count = GetWBPresetCount();
    for (int i = 0; i < count; ++i)
    {
        StringPresetID found = StringPresetID::None;
        // With duplicates the first position wins.
        if (GetWBPresetStringID(i, &found, false) && found == preset) return i;
    }
    return -1;
}

StringPresetID CameraBodyBase::StringPresetIDFromPresetIndex(const int& index) const
{
    StringPresetID preset = StringPresetID::None;
    // Stays None for an index outside the list.
    GetWBPresetStringID(index, &preset, false);
    return preset;
}

bool CameraBodyBase::WBPresetIdBodyToBody(const ICameraBody* other, const int* index, int* otherIndex) const
{
    if (!other) return Vyk::FailFmt("{}: The body is NULL.", "CameraBodyBase::WBPresetIdBodyToBody");
    *otherIndex = other->PresetIndexFromStringPresetID(StringPresetIDFromPresetIndex(*index));
    return true;
}

float CameraBodyBase::EvaluateBodyCurve(float x) const
{
    // Flat up to 12, from 17 to 25 and from 47 on, with slopes between. An input of 14.5 is
    // halfway from 12 to 17 and gives 112.
    static constexpr Vyk::Point2D_T<float> kCurve[] = {{0, 128}, {8, 128}, {12, 128}, {17, 96},
                                                       {25, 96}, {34, 80}, {47, 48},  {77, 48}};
    return Vyk::PiecewiseLinearInterpolation(x, kCurve);
}

float CameraBodyBase::GetSensorHeightMM() const { return GetSensorHeightForBodyType(GetBodyType()); }

float CameraBodyBase::GetSensorWidthMM() const { return GetSensorWidthForBodyType(GetBodyType()); }

TagDNGParams CameraBodyBase::GetDNGParams(BodyType body) const { return BuildTagDNGParamsForBody(body); }
