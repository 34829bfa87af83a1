/*
 * Presents the data of one parsed file as a camera body, and declares the factory that makes such
 * bodies for images. The base class gets copies of the settings and the calibration. Sensor size,
 * noise, DNG parameters and optical black are answered from the data itself, which the body owns.
 */
#pragma once

#include <Vyk/Cameras/CameraBodyProvider.h>

#include "Cameras/Bodies/CameraBodyFile.h"

/// A camera body that a file describes.
class CameraBodyFromFile : public CameraBodyCalibrated
{
public:
    // The base is initialised first and copies from data before data_ takes it over. The copied
    // settings still point into that object, so data_ must be kept as long as the body.
    explicit CameraBodyFromFile(std::unique_ptr<const CameraBodyFileData> data)
        : CameraBodyCalibrated(data->settings, data->calibration), data_(std::move(data))
    {
    }

    std::string GetCafBodyIdentifier() const override { return data_->cafBodyIdentifier; }
    float GetSensorHeightMM() const override { return data_->sensorHeight; }
    float GetSensorWidthMM() const override { return data_->sensorWidth; }
    const IDenoiseRawCameraBody* GetDenoiseRawCameraBody() const override
    {
        // ParseCameraBodyFile always fills this optional; the pointer is valid as long as the
        // body.
        return &*data_->denoiseRawCameraBody;
    }
    TagDNGParams GetDNGParams(BodyType) const override { return data_->dngParameters; }

    /// Succeeds also without one, with an empty rectangle.
    bool GetOPBRect(Vyk::Rect& rect) const override
    {
        rect = data_->settings.opticalBlack;
        return true;
    }

protected:
    const char* GetKindName() const override { return "CameraBodyFromFile"; }
    void LogMiss(const char* operation, const LambdaGrid::Miss& miss) const override;

private:
    std::unique_ptr<const CameraBodyFileData> data_;
};

namespace Vyk
{

/// Finds the file that describes a camera body: "CameraBody/CB_<Make>_<Model>.json" in the data folder.
class CameraBodyFromFileFactory : public ICameraBodyFactory
{
public:
    explicit CameraBodyFromFileFactory(std::string dataFolder) : dataFolder_(std::move(dataFolder)) {}

    std::tuple<BodyType, const ICameraBody*> GetCameraBody(const VYKExif& exif) override;

private:
    const std::string dataFolder_;
};

}  // namespace Vyk
