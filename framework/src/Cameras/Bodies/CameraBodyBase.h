/*
 * Supplies defaults for most of the body interface, so that a derived class overrides just what it
 * knows. It stores a name and a type, and gets presets through two protected virtual functions
 * that a derived class must define. Calls such as GetJPEGCrop and GetWBLambdaScales, which the
 * shared code also uses, are left to the derived class. The objects hold no state that queries
 * change, so they can be asked in any order.
 */
#pragma once

#include <Vyk/Cameras/Dng/DngParameters.h>
#include <Vyk/Cameras/ICameraBody.h>

// A declaration is enough here, as the class handles presets by pointer.
struct CameraPreset;

/// Answers for a body of which nothing is known but its name and number, and what all bodies do alike.
class CameraBodyBase : public ICameraBody
{
public:
    const char* GetCameraBodyName() const override { return name_; }
    BodyType GetBodyType() const override { return type_; }
    std::string GetCafBodyIdentifier() const override { return {}; }
    bool IsBodyType(BodyType body) const override { return body == type_; }
    // The leading colons are needed: the member of the same name hides the global function that
    // reads the type from metadata.
    bool IsBodyType(const VYKExif* exif) const override { return IsBodyType(::GetBodyType(exif)); }
    bool GetOffsetLinLut(const VYKExif* exif, unsigned channel, std::uint16_t* offset) const override;
    float GetBodyScaleFactor() const override { return 1; }
    bool MustBeProperlyLinearized() const override { return false; }
    const void* GetBodySpecificData() const override { return nullptr; }
    // Follows from the pointer, so a body with such data overrides GetBodySpecificData alone.
    bool HasBodySpecificData() const override { return GetBodySpecificData() != nullptr; }
    bool HasDngGainMapSupport() const override { return false; }
    bool GetISO(const VYKExif* exif, std::uint32_t* iso) const override;
    bool GetRGBImageSize(const Vyk::Size& rawSize, Vyk::Size& size, const VYKExif* exif) const override;
    bool GetSaturationCapteur(const VYKExif* exif, float* saturation) const override;
    bool GetCoeffScales(const VYKExif* exif, float* coefficient) const override;
    bool GetEvbiasToFidelity(float* evBias) const override;
    bool GetBodyReferenceNumber(std::uint32_t* number) const override;
    int GetBodyVariant() const override { return 0; }
    // Bounds the search in PresetIndexFromStringPresetID. A body with presets must override it, or
    // lookups by ID give -1.
    int GetWBPresetCount() const override { return 0; }
    std::optional<WhiteBalanceInfo> GetWhiteBalanceInfo(const VYKExif* exif,
                                                        StringPresetID preset) const override;
    bool GetWBPresetStringID(int index, StringPresetID* preset, bool fromWBPresets) const override;
    bool GetStringID(const StringPresetID& preset, int* index) const override;
    bool GetWBLambdaScalesAsShot(const VYKExif* exif, float (&scales)[3]) const override;
    int GetColorProfileMatrixCount() const override { return 0; }
    bool GetFidelityMatrixBounds(float (&low)[3][3], float (&high)[3][3], int presetIndex, float tint,
                                 const VYKExif* exif) const override;
    int GetSmallCRFSize() const override { return 3; }
    int PresetIndexFromStringPresetID(const StringPresetID& preset) const override;
    StringPresetID StringPresetIDFromPresetIndex(const int& index) const override;
    bool WBPresetIdBodyToBody(const ICameraBody* other, const int* index, int* otherIndex) const override;
    bool HasBodyOptionA() const override { return false; }
    bool HasBodyOptionB() const override { return false; }
    bool HasBodyOptionC() const override { return false; }
    int GetBodyOptionValue() const override { return 0; }
    int GetCrossTalkIntensityAuto() const override { return 30; }
    float EvaluateBodyCurve(float x) const override;
    float GetSensorHeightMM() const override;
    float GetSensorWidthMM() const override;
    const IDenoiseRawCameraBody* GetDenoiseRawCameraBody() const override { return nullptr; }
    TagDNGParams GetDNGParams(BodyType body) const override;

protected:
    /// The name must live as long as the body.
    CameraBodyBase(const char* name, BodyType type) : name_(name), type_(type) {}

    /// As the messages spell it.
    virtual const char* GetKindName() const = 0;

    /// From one of the two lists; null outside it.
    virtual const CameraPreset* FindPreset(int index, bool fromWBPresets) const = 0;

private:
    // Borrowed and not freed here; a string literal or a static table suits it.
    const char* name_;
    // Also selects the sensor size, through GetBodyType.
    BodyType type_;
};
