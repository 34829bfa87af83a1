#pragma once

#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Cameras/Noise/DenoiseRawCameraBodyBase.h"
#include "Cameras/Noise/RawNoiseTable.h"

#include <string>
#include <string_view>
#include <utility>

/// A body whose noise was measured. A colour without rows has the noise of green.
class DenoiseRawCameraBodyCalibrated : public DenoiseRawCameraBodyBase
{
public:
    DenoiseRawCameraBodyCalibrated(BodyType type, RawNoiseTable table) : type_(type), table_(std::move(table))
    {
    }

    bool GetRawNoiseCurveCoeffTable(const ISONoiseCoeff*& rows, unsigned& count,
                                    Vyk::RGBChannel channel) const override;
    bool GetDefaultRawNoiseCurveCoeffTable(const ISONoiseCoeff*& rows, unsigned& count) const override;

protected:
    BodyType GetType() const { return type_; }

    /// Empty when the mode has no noise of its own.
    std::span<const ISONoiseCoeff> FindRows(std::string_view mode, Vyk::RGBChannel channel) const;

    /// Logs why it fails, in the name of the caller.
    bool GetNoiseOfMode(const VYKExif* exif, const char* mode, NoiseData& noise, Vyk::RGBChannel channel,
                        unsigned iso, const char* caller) const;

private:
    BodyType type_;
    RawNoiseTable table_;
};

/// A body that a file describes. The file also says how the sensor mode of an image is found.
class DenoiseRawCameraBodyFromFile : public DenoiseRawCameraBodyCalibrated
{
public:
    DenoiseRawCameraBodyFromFile(RawNoiseTable table, std::string selectionMethod)
        : DenoiseRawCameraBodyCalibrated(kAnyBody, std::move(table)),
          selectionMethod_(std::move(selectionMethod))
    {
    }

    bool GetRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise, Vyk::RGBChannel channel,
                                unsigned iso) const override;

private:
    static constexpr BodyType kAnyBody{22004};

    std::string selectionMethod_;
};
