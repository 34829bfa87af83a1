/*
 * Gives tests a concrete ICameraBody with a neutral answer to each question, so that a derived
 * class overrides just the methods its test reaches. Nearly all methods return a value-initialised
 * result: false, 0, a null pointer, an empty string, optional or struct. The exceptions are the
 * name, the body type and the lookup of a preset index. The class holds no state and none of its
 * methods calls another, so overriding one leaves the answers of the others as they are.
 */
#pragma once

#include <Vyk/Cameras/Dng/DngParameters.h>
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Foundation/Geometry/Rect.h>

namespace VykTest
{

/// Answers nothing. Tests derive from it and override what they ask for.
class EmptyCameraBody : public ICameraBody
{
public:
    using Matrix = float[3][3];

    const char* GetCameraBodyName() const override { return "Test"; }
    BodyType GetBodyType() const override { return VykartaTest; }
    std::string GetCafBodyIdentifier() const override { return {}; }
    // False even for VykartaTest, the type that GetBodyType reports. A test whose code asks by
    // type has to override this as well.
    bool IsBodyType(BodyType) const override { return {}; }
    bool IsBodyType(const VYKExif*) const override { return {}; }
    // False comes back without a write to the table, so the caller's memory keeps what it held.
    // The other methods here that take an argument to fill leave it alone in the same way.
    bool GetOffsetLinLut(const VYKExif*, unsigned, std::uint16_t*) const override { return {}; }
    // The factor is 0, not 1, so code that multiplies by it gets 0. A test that scales anything
    // needs an override.
    float GetBodyScaleFactor() const override { return {}; }
    bool MustBeProperlyLinearized() const override { return {}; }
    const void* GetBodySpecificData() const override { return {}; }
    bool HasBodySpecificData() const override { return {}; }
    bool HasDngGainMapSupport() const override { return {}; }
    bool GetISO(const VYKExif*, std::uint32_t*) const override { return {}; }
    bool GetRGBImageSize(const Vyk::Size&, Vyk::Size&, const VYKExif*) const override { return {}; }
    bool GetSaturationCapteur(const VYKExif*, float*) const override { return {}; }
    bool GetCoeffScales(const VYKExif*, float*) const override { return {}; }
    bool GetEvbiasToFidelity(float*) const override { return {}; }
    bool GetBodyReferenceNumber(std::uint32_t*) const override { return {}; }
    int GetBodyVariant() const override { return {}; }
    int GetWBPresetCount() const override { return {}; }
    // The empty optional says that there is no answer, unlike an optional that holds a default
    // WhiteBalanceInfo.
    std::optional<WhiteBalanceInfo> GetWhiteBalanceInfo(const VYKExif*, StringPresetID) const override
    {
        return {};
    }
    bool GetWBPresetStringID(int, StringPresetID*, bool) const override { return {}; }
    bool GetStringID(const StringPresetID&, int*) const override { return {}; }
    int GetColorProfileMatrixCount() const override { return {}; }
    // Matrix& binds to a whole float[3][3], so the dimensions belong to the signature that an
    // override repeats.
    bool GetColorProfile2Matrix(Matrix&, Matrix&, bool*, int, float, float, const VYKExif*) const override
    {
        return {};
    }
    bool GetColorProfile2MatrixFidelity(Matrix&, Matrix&, bool*, int, float, float,
                                        const VYKExif*) const override
    {
        return {};
    }
    bool GetFidelityMatrixBounds(Matrix&, Matrix&, int, float, const VYKExif*) const override { return {}; }
    bool GetToneCurve(std::uint16_t*, float) const override { return {}; }
    bool GetLuminosityLut(const VYKExif*, float, Vyk::Lut&) const override { return {}; }
    bool UsesDNGColorSpec() const override { return {}; }
    int GetSmallCRFSize() const override { return {}; }
    StringPresetID StringPresetIDFromPresetIndex(const int&) const override { return {}; }
    bool WBPresetIdBodyToBody(const ICameraBody*, const int*, int*) const override { return {}; }
    bool HasBodyOptionA() const override { return {}; }
    bool HasOPBRect() const override { return {}; }
    bool HasBodyOptionB() const override { return {}; }
    bool HasBodyOptionC() const override { return {}; }
    int GetBodyOptionValue() const override { return {}; }
    bool GetOPBRect(Vyk::Rect&) const override { return {}; }
    int GetCrossTalkIntensityAuto() const override { return {}; }
    float EvaluateBodyCurve(float) const override { return {}; }
    float GetSensorHeightMM() const override { return {}; }
    float GetSensorWidthMM() const override { return {}; }
    const IDenoiseRawCameraBody* GetDenoiseRawCameraBody() const override { return {}; }
    TagDNGParams GetDNGParams(BodyType) const override { return {}; }
    bool ApproximateTintScalesForTemperature(float, std::map<int, std::pair<float, float>>&) const override
    {
        return {};
    }
    bool GetWBLambdaScales(const VYKExif*, float, float, float (&)[3]) const override { return {}; }
    bool GetWBLambdaScalesAsShot(const VYKExif*, float (&)[3]) const override { return {}; }
    // With {} this would be 0, which reads as the index of a first preset. -1 cannot be an index,
    // which agrees with a GetWBPresetCount of 0.
    int PresetIndexFromStringPresetID(const StringPresetID&) const override { return -1; }
    bool GetJPEGCrop(int*, int*, int*, int*, int, int, const VYKExif*) const override { return {}; }
};

}  // namespace VykTest
