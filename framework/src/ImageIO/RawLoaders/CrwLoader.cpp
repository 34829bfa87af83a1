/*
 * Loads CRW files, whose parts are found as records in a CIFF heap. The infos take the size from
 * the Exif data, and the samples are decoded from the bytes of the whole file with the code table
 * and precision that the Exif data names. The two previews are JPEG images inside the file: the
 * stream is moved to their record and handed to the JPEG loader.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Log/FileLog.h"
#include "ImageIO/Jpeg/JpegLoader.h"
#include "ImageIO/RawLoaders/CrwDecoder.h"
#include "ImageIO/RawLoaders/RawData.h"
#include "ImageIO/RawLoaders/RawLoaders.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/CiffHeap.h"
#include "Metadata/Loaders/Cr2ExifLoader.h"
#include "Metadata/Loaders/JpegExifLoader.h"

#include <algorithm>

namespace
{

constexpr std::uint16_t kScreennail = 0x2007;
constexpr std::uint16_t kThumbnail = 0x2008;

// Leaves the stream at the start of the record's data, where the JPEG loader has to begin. The
// function is the name of the caller, for the log.
bool SeekToRecord(VYKStream& stream, std::uint16_t tag, const char* function)
{
    const auto position = FindCiffRecord(stream, tag);
    if (position && stream.Seek(static_cast<std::int64_t>(*position), VYKStream::kFromStart)) return true;
    return Vyk::MissFmt("VYKImageLoader_CRW::{}: could not position to offset in stream", function);
}

std::uint32_t ReadCodeTable(const VYKExif& exif)
{
    // A missing or short record means table 0. Large numbers pass through, as DecodeCrwSamples
    // limits them.
    const std::vector<signed char> record = exif.GetRawTagValue(Tags::kCiffCodeTable);
    return record.size() < sizeof(std::uint32_t) ? 0 : ReadWithByteOrder<std::uint32_t>(record.data(), true);
}

}  // namespace

bool VYKImageLoader_CRW::LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream)
{
    VYKExifLocal exif;
    if (!exifLoader.LoadExif(exif, stream, LoadMakernote::Yes, nullptr, nullptr))
        return Vyk::FailFmt("VYKImageLoader_CRW::{}: Could not load Exif", __func__);
    // The photo's size only stands in when a side of the sensor's size is 0. If that has a zero
    // side as well, info is still set, but the result is false.
    Vyk::Size size = GetCanonSensorSize(exif);
    if (size.Min() == 0) size = GetCanonPhotoSize(exif);
    info = VYKImageInfo(size, Vyk::kSampleType16s, Vyk::kSampleLayoutY);
    return size.Min() > 0;
}

bool VYKImageLoader_CRW::OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                              ConvertTo16s convertTo16s, const Testable* cancel)
{
    // The codes give 10 bits for each sample, so 12 means that two more are stored apart.
    constexpr unsigned int kPrecisionWithLowBits = 12;
    const auto precision = exif.GetTagValueIfPresent<unsigned int>(Tags::kVykPrecision);
    std::uint64_t size = 0;
    if (!precision || !stream.Size(size)) return false;
    // The whole file is taken as one strip, because the decoder counts its positions from the
    // start of the file. A strip's size has 32 bits, so larger files are cut off there.
    const Vyk::StripPosition file{0, static_cast<std::uint32_t>(std::min<std::uint64_t>(size, UINT32_MAX))};
    const auto data = Vyk::ReadPixelData(stream, {&file, 1}, image, cancel);
    return data &&
           Vyk::DecodeCrwSamples(data->GetBytes(), ReadCodeTable(exif), *precision == kPrecisionWithLowBits,
                                 image, cancel) &&
           (convertTo16s == ConvertTo16s::No || ConvertBufferFromAnyTo16s(image, *precision));
}

bool VYKImageLoader_CRW::LoadScreennail(VYKExifLoader&, VYKImage& image, VYKStream& stream,
                                        const Testable* cancel)
{
    return SeekToRecord(stream, kScreennail, __func__) &&
           VYKImageLoader_LibJpeg::LoadNailImage(image, stream, cancel);
}

// Looks for the small image before seeking to it, so that a file without one doesn't log a miss.
// If its decoding fails, the stream is moved again and the larger one is tried.
bool VYKImageLoader_CRW::OnLoadThumbnail(VYKExifLoader&, VYKImage& image, VYKStream& stream, const VYKExif&,
                                         const Testable* cancel, AdditionalImages* additionalImages)
{
    // Reads from wherever the stream stands, so each call must follow a successful SeekToRecord.
    const auto load = [&] {
        VYKExifLoader_LibJpeg exifLoader;
        return VYKImageLoader_LibJpeg().LoadThumbnail(exifLoader, image, stream, cancel, additionalImages);
    };
    // The first cameras have only the larger image.
    return (FindCiffRecord(stream, kThumbnail) && SeekToRecord(stream, kThumbnail, __func__) && load()) ||
           (SeekToRecord(stream, kScreennail, __func__) && load());
}
