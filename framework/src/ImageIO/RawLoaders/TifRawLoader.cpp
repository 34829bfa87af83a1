/*
 * Loads files whose mosaic has a size and a position that come from a camera table, not from TIFF
 * directories. Both entry points look up the camera from the metadata and fail if it is unknown.
 * The pixel path reads everything from the camera's position to the end of the stream, decodes it
 * as a lossless mosaic and optionally converts the result to 16s.
 */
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
#include "ImageIO/RawLoaders/RawLoaders.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/TifRawExifLoader.h"

#include <string>

namespace
{

// Null for an unknown camera, after logging its model, or an empty text when the model tag is
// absent.
const TifRawCamera* FindCamera(const VYKExif& exif)
{
    const TifRawCamera* const camera = FindTifRawCamera(exif);
    if (!camera)
        Vyk::LogErrorFmt("VYKImageLoader_TifRaw: The camera {} is not supported.",
                         exif.GetTagValueIfPresent<std::string>(Tags::kModel).value_or(""));
    return camera;
}

}  // namespace

bool VYKImageLoader_TifRaw::LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream)
{
    VYKExifLocal exif;
    BodyType body = UnknownOrUndefined;
    bool hasMakerNote = false;
    if (!exifLoader.LoadBasicExif(exif, stream, LoadMakernote::No, body, nullptr, nullptr, hasMakerNote))
        return false;
    const TifRawCamera* const camera = FindCamera(exif);
    // info is left untouched when the camera is unknown.
    if (camera) info = VYKImageInfo(camera->sensor, Vyk::kSampleType16s, Vyk::kSampleLayoutY);
    return camera != nullptr;
}

bool VYKImageLoader_TifRaw::OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                                 ConvertTo16s convertTo16s, const Testable* cancel)
{
    constexpr unsigned int kPrecision = 12;
    const TifRawCamera* const camera = FindCamera(exif);
    std::uint64_t size = 0;
    // The comparison also protects the unsigned subtraction below from wrapping. A stream that
    // ends exactly at the position has no data and is rejected; one byte more passes.
    if (!camera || !stream.Size(size) || size <= camera->position) return false;
    const auto data = Vyk::ReadRawData(stream, camera->position, size - camera->position);
    const auto decode = [&] {
        return Vyk::DecodeLosslessMosaic(data->GetBytes(), {camera->sensor}, image, cancel);
    };
    // The order matters: decode dereferences data, so data is tested first. An exception in the
    // decoder is logged and counts as false, and conversion runs only on a decoded image.
    return data && Vyk::CallAndLogExceptions("DecodeLosslessMosaic", decode).value_or(false) &&
           (convertTo16s == ConvertTo16s::No || ConvertBufferFromAnyTo16s(image, kPrecision));
}
