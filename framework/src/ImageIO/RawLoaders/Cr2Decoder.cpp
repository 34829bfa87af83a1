/*
 * Gathers what is needed to decode a CR2 mosaic and runs the decoder. DecodeCr2Samples takes the
 * sensor size, origin and slices from the Exif data, rejects files of another type, and only then
 * reads the compressed bytes and decodes them into the image.
 */
#include "ImageIO/RawLoaders/Cr2Decoder.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/RawLoaders/LosslessMosaic.h"
#include "ImageIO/RawLoaders/RawData.h"
#include "Metadata/Loaders/Cr2ExifLoader.h"

#include <array>

namespace Vyk
{

namespace
{

constexpr const char* kName = "`anonymous-namespace'::VYKImageLoader_CR2_optim_Load";

StoredSensor DescribeSensor(const VYKExif& exif, const VYKPropertyID& directory)
{
    StoredSensor sensor{GetCanonSensorSize(exif), GetCr2SensorOrigin(GetBodyType(&exif))};
    std::array<std::uint16_t, 3> slices{};
    // The three values are the slice count, the slice width and the width of the last slice. If
    // the tag is missing, or the count or width is 0, the sensor keeps its default slices.
    if (exif.GetTagValueAs(directory + 50752, slices) && slices[0] > 0 && slices[1] > 0)
    {
        sensor.sliceCount = slices[0];
        sensor.sliceWidth = slices[1];
        sensor.lastSliceWidth = slices[2];
    }
    return sensor;
}

bool HasMosaic(const VYKExif& exif, const VYKPropertyID& directory)
{
    constexpr int kMosaic = 1;
    constexpr int kSmallRaw = 4;
    const auto type = exif.GetTagValueIfPresent<int>(directory + 50885);
    if (!type)
        LogDebugFmt("{}::{} : Unable to determine the file type. Default value is used.", kName, __LINE__);
    // A missing type counts as a mosaic and returns here, so type holds a value wherever it is
    // dereferenced below.
    if (type.value_or(kMosaic) == kMosaic) return true;
    if (*type == kSmallRaw)
        LogErrorFmt("{}::{} : sRaw/mRaw format is not supported.", kName, __LINE__);
    else
        LogErrorFmt("{}::{} : Unexpected CR2 type: {}", kName, __LINE__, *type);
    return false;
}

}  // namespace

bool DecodeCr2Samples(VYKStream& stream, const VYKExif& exif, const VYKPropertyID& directory, VYKImage& image,
                      const Testable* cancel)
{
    const StoredSensor sensor = DescribeSensor(exif, directory);
    // An empty sensor or a wrong type ends the call before any pixel data is read.
    if (sensor.size.Min() == 0 || !HasMosaic(exif, directory)) return false;
    const auto data = ReadPixelData(stream, exif, directory, image, cancel);
    return data && DecodeLosslessMosaic(data->GetBytes(), sensor, image, cancel);
}

}  // namespace Vyk
