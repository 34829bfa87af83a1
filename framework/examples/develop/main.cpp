#include <Vyk/Cameras/CameraBodyInfo.h>
#include <Vyk/Cameras/Color/ColorDataBase.h>
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/ImageStatus.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/ImageIO/PixelDataImage.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <iostream>
#include <stdexcept>
#include <string>

namespace
{

using Color = std::array<float, 3>;

Color Multiply(const float (&matrix)[3][3], const Color& color)
{
    Color result{};
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            result[row] += matrix[row][column] * color[column];
    for (float& value : result)
        value = std::clamp(value, 0.f, 1.f);
    return result;
}

/// What turns the levels of the sensor into colours.
class Development
{
public:
    /// A temperature of 0 stands for the white balance of the camera.
    Development(const CameraBodyInfo& info, float temperature) : info_(info)
    {
        const VYKExif& exif = *info.exif->GetInternalExif();
        ColorDataBase colors;
        bool done = colors.Init(&exif, info.cameraBody);
        if (temperature != 0)
            done = done && colors.SetWBUser(exif, StringPresetID::ManualTemp, temperature, colors.GetTint());
        float scales[3];
        bool isFidelity = false;
        done = done && colors.GetWBScales(scales) && colors.GetColorMatrices(m1_, m2_, isFidelity) &&
               colors.GetToneCurve(toneCurve_);

        // The scales of a file have any level; this brings them to that of the body's own.
        const WhiteBalanceInfo& asShot = info.asShotColorInfo->whiteBalance;
        const auto level = info.cameraBody->FindExposureCompensationScaleAsShot(
            exif, asShot.lambdaScales, asShot.temperature, asShot.tint);
        if (!done || !level) throw std::runtime_error("The body has no colours for this white balance");
        for (int i = 0; i < 3; ++i)
            gains_[i] = scales[i] / *level /
                        (info.sensorSaturation - static_cast<float>(info.linearizationOffsets[i]));
    }

    Color operator()(Color color) const
    {
        for (int i = 0; i < 3; ++i)
            color[i] = (color[i] - static_cast<float>(info_.linearizationOffsets[i])) * gains_[i];
        // Clipped also before this gain: where it is less than 1, white would become magenta.
        for (float& value : color)
            value = std::clamp(std::min(value, 1.f) * info_.fakeIsoExposureGain, 0.f, 1.f);
        color = Multiply(m1_, color);
        const auto* const curve = toneCurve_.BufferAs<std::int16_t>();
        for (float& value : color)
            value = static_cast<float>(curve[std::lround(value * 32767)]) / 32767;
        return Multiply(m2_, color);
    }

private:
    const CameraBodyInfo& info_;
    Color gains_{};
    float m1_[3][3], m2_[3][3];
    Vyk::Lut toneCurve_{Vyk::kSampleType16s, Vyk::kLutSize16s, Vyk::Lut::kLutInitNone};
};

float SampleAt(const Vyk::PixelData& pixels, int plane, int x, int y)
{
    return reinterpret_cast<const std::int16_t*>(static_cast<const std::uint8_t*>(pixels.Buffer(plane)) +
                                                 std::ptrdiff_t{y} * pixels.RowStride())[x];
}

/// The mean of each colour in a cell of the mosaic. A real editor interpolates instead.
Color MeanOfCell(const Vyk::PixelData& mosaic, const Vyk::CFALayout& layout, int left, int top, int cell)
{
    Color sum{}, count{};
    for (int y = top; y < top + cell; ++y)
        for (int x = left; x < left + cell; ++x)
        {
            const int channel = static_cast<int>(Vyk::LayoutHelpers::GetRGBChannelAtXY_throws(layout, x, y));
            sum[channel] += SampleAt(mosaic, 0, x, y);
            ++count[channel];
        }
    for (int i = 0; i < 3; ++i)
        sum[i] /= std::max(count[i], 1.f);
    return sum;
}

bool Develop(const char* input, const char* output, float temperature)
{
    Vyk::ImageStatus status;  // with one, the library also logs every failure
    const Vyk::SharedPtr raw(Vyk::LoadFullImage(input, Vyk::ExifLoadingOptionsFull(), &status, nullptr));
    if (!raw) return false;
    const auto info = CameraBodyInfo::Create(raw->GetExif());
    if (info->imageKind == CameraBodyInfo::NonRaw) throw std::runtime_error("This is no raw file");
    if (!info->cameraBody || !info->asShotColorInfo)
        throw std::runtime_error("A linear DNG file of an unknown camera, or without white balance");
    const Development develop(*info, temperature);

    // A linear DNG file has all colours of each pixel, but those of the sensor.
    const bool isLinear = info->imageKind == CameraBodyInfo::LinearDNG;
    Vyk::PixelData samples(Vyk::kSampleType16s, isLinear ? Vyk::kSampleLayoutRGB_Planar : Vyk::kSampleLayoutY,
                           raw->Size(), "samples");
    if (!CopySubImageToPixelData(raw.Get(), Vyk::Rect::FromSize(raw->Size()), samples)) return false;

    const Vyk::Rect crop = info->jpegCrop;
    const int cell = isLinear ? 1 : info->cfaType == Vyk::CFAType::XTrans ? 3 : 2;
    const auto colorAt = [&](int x, int y) {
        return isLinear
                   ? Color{SampleAt(samples, 0, x, y), SampleAt(samples, 1, x, y), SampleAt(samples, 2, x, y)}
                   : MeanOfCell(samples, *info->cfaLayout, x, y, cell);
    };
    Vyk::PixelData picture(Vyk::kSampleType8u, Vyk::kSampleLayoutRGB_Interlaced, crop.GetWidth() / cell,
                           crop.GetHeight() / cell, "picture");
    if (picture.IsInvalid()) return false;
    for (int y = 0; y < picture.Height(); ++y)
    {
        auto* next = static_cast<std::uint8_t*>(picture.Buffer(0)) + std::ptrdiff_t{y} * picture.RowStride();
        for (int x = 0; x < picture.Width(); ++x)
            for (const float value : develop(colorAt(crop.GetX() + x * cell, crop.GetY() + y * cell)))
                *next++ = static_cast<std::uint8_t>(std::lround(value * 255));
    }
    const Vyk::SharedPtr image(Vyk::CreateImageFromPixelData(picture, Vyk::ColorSpace::AdobeRGBColorSpace()));
    // What users changed in the raw file is in its XMP only. Other programs also read these places.
    using namespace Vyk::Metadata;
    constexpr std::array kPlaces{Location::Exif, Location::BinaryIPTC};
    const auto metadata = Metadata::CreateUpdatedMetadata(
        *raw->GetMetadata(), {}, {}, raw->GetMetadata()->GetAllWritableTagItems(), kPlaces);
    // A JPEG file gets its pixels upright. In a TIFF file the metadata tell how to turn them.
    const Vyk::Dictionary options{{Vyk::kImageSaveOptionAutoRotation, true}};
    return image && metadata &&
           image->SaveDeduceFormat(output, options, *metadata->GetExifRepresentation(), &status, nullptr);
}

}  // namespace

/// Develops a raw file into a small picture.
int main(int argc, char** argv)
{
    if (argc != 3 && argc != 4)
    {
        std::cerr << "usage: vyk_develop <raw file> <output.jpg|.tif> [temperature]\n";
        return 2;
    }
    const Vyk::ScopedFramework framework;
    // DNG files of unknown cameras bring their own colours.
    Vyk::FeatureToggles::Enable(Vyk::FeatureToggles::Key::SupportUncalibratedDNG);
    try
    {
        return Develop(argv[1], argv[2], argc == 4 ? std::stof(argv[3]) : 0) ? 0 : 1;
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
