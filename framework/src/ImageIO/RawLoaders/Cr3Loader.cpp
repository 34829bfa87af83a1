/*
 * Loads CR3 files. For the mosaic, the header and the compressed bytes are read first, then the
 * decoder gets a handle for the header and the bytes for that handle. DecodePlanes next unpacks
 * the planes of the tiles in parallel, and FinishRows turns the result into mosaic rows, so it
 * can't start before every plane is done. Image, decoder and handle are shared by the parallel
 * tasks. The previews are JPEG data, found through a track or a box of the container.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Metadata/Loaders/Bmff.h>
#include <Vyk/Metadata/Loaders/XlaseMainHeader.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Threads/RowBands.h"
#include "ImageIO/CR3Decoder/XlaseDecoder.h"
#include "ImageIO/Jpeg/JpegLoader.h"
#include "ImageIO/RawLoaders/RawData.h"
#include "ImageIO/RawLoaders/RawLoaders.h"
#include "ImageIO/RawLoaders/RawRows.h"

#include <algorithm>
#include <climits>

namespace
{

constexpr int kScreennailTrack = 0;
constexpr int kMosaicTrack = 2;

// The caller passes its own name, because __func__ would name this helper in the log.
bool LoadHeader(VYKStream& stream, const char* function, XlaseMainHeader& header)
{
    return LoadXlaseMainHeader(stream, header) ||
           Vyk::FailFmt("VYKImageLoader_CR3::{}: Failed to load xle header.", function);
}

std::optional<Vyk::RawData> ReadCodestream(VYKStream& stream, const VYKImage& image, const Testable* cancel)
{
    // The offset and the size of the track are looked up inside the barrier as well, so an
    // exception from either ends as a logged failure.
    const auto read = [&] {
        const Vyk::StripPosition strip{GetChunkOffset(stream, kMosaicTrack),
                                       GetSampleSize(stream, kMosaicTrack)};
        return Vyk::ReadPixelData(stream, {&strip, 1}, image, cancel);
    };
    // The barrier wraps the optional of the read in another one. Flattening them makes an
    // exception and a failed read look the same to the caller.
    return Vyk::CallAndLogExceptions("VYKImageLoader_CR3::OnLoadNativeChannels", read).value_or(std::nullopt);
}

/// The system fills a page when it is first used, and several times for threads that come at once.
void TouchRows(VYKImage& image)
{
    constexpr int kBandCount = 16;
    Vyk::ProcessRowBands(image.GetHeight(), kBandCount, [&](int first, int end) {
        // One write in each row is enough to have memory put behind it. It overwrites a sample, so
        // this has to happen before decoding, and front() needs rows with at least one column.
        for (int y = first; y < end; ++y)
            Vyk::GetRawRow(image, y).front() = 0;
        return true;
    });
}

/// Each plane of each tile is a task of its own.
bool DecodePlanes(xlase::XlaseDecoder& decoder, std::uint64_t handle, int planeCount, VYKImage& image)
{
    std::uint32_t tileCount = 0;
    // The image is checked before TouchRows writes to it.
    if (!Vyk::IsRawImage(image) || decoder.GetTileCount(handle, &tileCount) != kXlaseSuccess) return false;
    TouchRows(image);
    // Tasks are numbered tile by tile. With four planes, task 6 is plane 2 of tile 1, from 6 / 4
    // and 6 % 4.
    const int taskCount = static_cast<int>(tileCount) * planeCount;
    return Vyk::ProcessRowBands(taskCount, taskCount, [&](int first, int end) {
        for (int i = first; i < end; ++i)
            if (decoder.DecodeTilePlane(handle, i / planeCount, i % planeCount, image) != kXlaseSuccess)
                return false;
        return true;
    });
}

/// With the bits of the samples, also converts them to 16s while they are in the cache.
bool FinishRows(xlase::XlaseDecoder& decoder, std::uint64_t handle, std::optional<int> bits, VYKImage& image)
{
    constexpr int kRowsInCache = 16;
    // Rows are counted in pairs, since a pair of mosaic rows takes one row from each of the
    // planes. An image of 4000 rows has 2000 pairs and is split into 125 bands.
    const int height = image.GetHeight() / 2;
    return Vyk::ProcessRowBands(height, height / kRowsInCache, [&](int first, int end) {
        // Each band has its own view of the rows, so the threads don't share it.
        VYKBuffer rows;
        // Finishing has to come before the conversion, which works in place on the same rows. A
        // band from 16 to 32 covers image rows 32 to 63, hence the factor 2 in the rectangle.
        return decoder.FinishMosaicRows(handle, first, end - first, image) == kXlaseSuccess &&
               (!bits || (image.GetClippedSubBuffer(
                              &rows, Vyk::Rect(0, 2 * first, image.GetWidth(), 2 * (end - first))) &&
                          ConvertBufferFromAnyTo16s(rows, *bits)));
    });
}

}  // namespace

bool VYKImageLoader_CR3::LoadImageInfos(VYKExifLoader&, VYKImageInfo& info, VYKStream& stream)
{
    XlaseMainHeader header;
    if (!LoadHeader(stream, __func__, header)) return false;
    // A side too large for an int becomes 0 instead of a negative number.
    const auto toSide = [](std::uint32_t side) { return side > INT_MAX ? 0 : static_cast<int>(side); };
    info = VYKImageInfo(Vyk::Size(toSide(header.width), toSide(header.height)), Vyk::kSampleType16s,
                        Vyk::kSampleLayoutY);
    return true;
}

bool VYKImageLoader_CR3::OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif&,
                                              ConvertTo16s convertTo16s, const Testable* cancel)
{
    constexpr std::uint32_t kMosaicPlanes = 4;
    XlaseMainHeader header;
    if (!LoadHeader(stream, __func__, header)) return false;
    // DecodePlanes numbers its tasks with this plane count, so a header with another one is
    // refused before anything is read or decoded.
    if (header.planeCount != kMosaicPlanes) return Vyk::FailFmt("{}: The image is no mosaic.", VYK_FUNCTION);
    const auto codestream = ReadCodestream(stream, image, cancel);
    if (!codestream) return Vyk::FailFmt("{}: Failed to read compressed data.", VYK_FUNCTION);
    // A view into codestream, which is declared before the decoder and therefore outlives it.
    const auto bytes = codestream->GetBytes();

    // The decoder takes the cancel object here, so the later steps don't pass it on.
    xlase::XlaseDecoder decoder(cancel);
    std::uint64_t handle = 0;
    if (decoder.OpenHandle(&header, &handle) != kXlaseSuccess)
        return Vyk::FailFmt("{}: Failed to get xlase handle.", VYK_FUNCTION);
    if (decoder.SetCodestream(handle, bytes.data(), bytes.size()) != kXlaseSuccess)
        return Vyk::FailFmt("{}: Failed to set codestream.", VYK_FUNCTION);
    if (!DecodePlanes(decoder, handle, kMosaicPlanes, image))
        return Vyk::FailFmt("{}: Failed to decompress image data.", VYK_FUNCTION);
    const bool converts = convertTo16s == ConvertTo16s::Yes;
    // Without a bit count, FinishRows leaves out the conversion.
    return FinishRows(decoder, handle, converts ? std::optional<int>(header.sampleBits) : std::nullopt,
                      image) ||
           Vyk::FailFmt("{}: Failed to convert pixels to 16s.", VYK_FUNCTION);
}

bool VYKImageLoader_CR3::LoadScreennail(VYKExifLoader&, VYKImage& image, VYKStream& stream,
                                        const Testable* cancel)
{
    // The lambda returns nothing, so a failed lookup shows up just as an exception, which the
    // barrier turns into false.
    const auto seek = [&] { SeekToChunkOffset(stream, kScreennailTrack); };
    return Vyk::CallAndLogExceptions("VYKImageLoader_CR3::LoadScreennail", seek) &&
           (VYKImageLoader_LibJpeg::LoadNailImage(image, stream, cancel) ||
            Vyk::FailFmt("{}: Failed to load screennail.", VYK_FUNCTION));
}

bool VYKImageLoader_CR3::OnLoadThumbnail(VYKExifLoader&, VYKImage& image, VYKStream& stream, const VYKExif&,
                                         const Testable* cancel, AdditionalImages*)
{
    constexpr std::uint64_t kJpegPosition = 24;
    const auto box = Vyk::BMFFSeek(stream, "moov.uuid[85C0B687-820F-11E0-8111-F4CE462B6A48].THMB");
    // A file without the box is reported through MissFmt, whereas a thumbnail that is there but
    // can't be loaded goes through FailFmt.
    if (!box)
        return Vyk::MissFmt("VYKImageLoader_CR3::{}: Failed to find thumbnail in the stream.", __func__);
    // The JPEG data starts 24 bytes after the position found for the box: 1000 leads to 1024.
    return (stream.Seek(static_cast<std::int64_t>(*box + kJpegPosition), VYKStream::kFromStart) &&
            VYKImageLoader_LibJpeg::LoadNailImage(image, stream, cancel)) ||
           Vyk::FailFmt("{}: Failed to load thumbnail.", VYK_FUNCTION);
}
