#include "ImageIO/RawLoaders/TifRawLoader.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/RawLoaders/LosslessMosaic.h"
#include "ImageIO/RawLoaders/RawData.h"

#include <algorithm>
#include <iterator>
#include <string>

namespace
{

/// The files tell neither the size of their mosaic nor where it lies.
struct Camera
{
    const char* model;
    Vyk::Size sensor;
    std::uint32_t position;
};

const Camera* FindCamera(const VYKExif& exif)
{
    static constexpr Camera kCameras[] = {
        {"Canon EOS-1D", {2496, 1662}, 288912},
        {"Canon EOS-1DS", {4082, 2718}, 289168},
    };
    const auto model = exif.GetTagValueIfPresent<std::string>({0, 272});
    const auto found = std::ranges::find(kCameras, model, &Camera::model);
    if (found != std::end(kCameras)) return found;
    Vyk::LogErrorFmt("VYKImageLoader_TifRaw: The camera {} is not supported.", model.value_or(""));
    return nullptr;
}

}  // namespace

bool VYKImageLoader_TifRaw::LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream)
{
    VYKExifLocal exif;
    BodyType body = UnknownOrUndefined;
    bool hasMakerNote = false;
    if (!exifLoader.LoadBasicExif(exif, stream, LoadMakernote::No, body, nullptr, nullptr, hasMakerNote))
        return false;
    const Camera* const camera = FindCamera(exif);
    if (camera) info = VYKImageInfo(camera->sensor, Vyk::kSampleType16s, Vyk::kSampleLayoutY);
    return camera != nullptr;
}

bool VYKImageLoader_TifRaw::OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                                 ConvertTo16s convertTo16s, const Testable* cancel)
{
    constexpr unsigned int kPrecision = 12;
    const Camera* const camera = FindCamera(exif);
    std::uint64_t size = 0;
    if (!camera || !stream.Size(size) || size <= camera->position) return false;
    const auto data = Vyk::ReadRawData(stream, camera->position, size - camera->position);
    const auto decode = [&] {
        return Vyk::DecodeLosslessMosaic(data->GetBytes(), {camera->sensor}, image, cancel);
    };
    return data && Vyk::CallAndLogExceptions("DecodeLosslessMosaic", decode).value_or(false) &&
           (convertTo16s == ConvertTo16s::No || ConvertBufferFromAnyTo16s(image, kPrecision));
}
