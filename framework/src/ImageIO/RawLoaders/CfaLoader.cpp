/*
 * Loads CFA files, which have a header and then rows of 16-bit samples from a fixed position on.
 * ReadHeader comes first in both entry points, since size, layout and bit count come from it. The
 * image is then created either whole with one channel or as four planes of half the size, filled
 * by ReadRawRows or ReadSplit, and converted to 16s on request.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/RawLoaders/RawLoaders.h"
#include "ImageIO/RawLoaders/RawRows.h"
#include "ImageIO/RawLoaders/SplitMosaic.h"
#include "Metadata/Loaders/CfaExifLoader.h"

#include <vector>

namespace
{

constexpr std::int64_t kSamplesPosition = 128;
// The highest header value that is accepted as a Bayer layout when the mosaic is split.
constexpr int kLastLayout = 3;

struct Mosaic
{
    Vyk::Size size;
    CfaHeader header;
};

/// Empty, with a logged error, for another format.
std::optional<Mosaic> ReadHeader(VYKStream& stream, const char* function)
{
    const auto header = ReadCfaHeader(stream);
    // GetSize can come back empty too, so a header without a usable size is treated like one that
    // can't be read.
    const auto size = header ? header->GetSize() : std::nullopt;
    if (size) return Mosaic{*size, *header};
    return Vyk::FailFmt<std::nullopt>("VYKImageLoader_LibCFA::{}: failed to read CFA header.", function);
}

// Expects the image to be created already, with planes of half the mosaic's size. Two rows of the
// file fill one row of the planes: rows 0 and 1 both end up in row 0, in planes chosen by the
// layout.
bool ReadSplit(VYKStream& stream, Vyk::BayerLayout layout, VYKImage& image, const Testable* cancel)
{
    const auto planes = Vyk::GetSplitPlanes(layout);
    // Holds one row of the file, two samples for each column of a plane. With planes 3 wide,
    // samples 0, 2 and 4 go to one plane and 1, 3 and 5 to another.
    std::vector<std::uint16_t> row(std::size_t{2} * image.GetWidth());
    if (!stream.Seek(kSamplesPosition, VYKStream::kFromStart)) return false;
    for (int y = 0; y < 2 * image.GetHeight(); ++y)
    {
        // Cancelling is noticed before each row and gives false like a failed read, with the rows
        // so far left in the image.
        if ((cancel && cancel->Test()) || !stream.ReadExactly(row.data(), row.size() * sizeof(row[0])))
            return false;
        const auto even = Vyk::GetRawRow(image, y / 2, planes[y % 2][0]);
        const auto odd = Vyk::GetRawRow(image, y / 2, planes[y % 2][1]);
        for (std::size_t x = 0; x < even.size(); ++x)
        {
            even[x] = row[2 * x];
            odd[x] = row[2 * x + 1];
        }
    }
    return true;
}

}  // namespace

bool VYKImageLoader_LibCFA::LoadImageInfos(VYKExifLoader&, VYKImageInfo& info, VYKStream& stream)
{
    const auto mosaic = ReadHeader(stream, __func__);
    // Reports the whole mosaic with one channel, also for files that are later loaded split.
    if (mosaic) info = VYKImageInfo(mosaic->size, Vyk::kSampleType16s, Vyk::kSampleLayoutY);
    return mosaic.has_value();
}

bool VYKImageLoader_LibCFA::OnLoadCouldSeparateChannels(VYKImage& image, VYKStream& stream,
                                                        SeparateChannels separateChannels,
                                                        ConvertTo16s convertTo16s, const Testable* cancel)
{
    const auto mosaic = ReadHeader(stream, __func__);
    const bool isSplit = separateChannels == SeparateChannels::Yes;
    // The layout matters just for splitting, so a whole load accepts values above the limit.
    if (!mosaic || (isSplit && mosaic->header.layout > kLastLayout)) return false;
    const auto create = [&] {
        return VYKImage_Create(&image, isSplit ? mosaic->size >> 1 : mosaic->size, Vyk::kSampleType16s,
                               isSplit ? Vyk::kSampleLayoutRGBG_Planar : Vyk::kSampleLayoutY, nullptr, "");
    };
    const auto layout = static_cast<Vyk::BayerLayout>(mosaic->header.layout);
    // The order counts: the readers take the number of rows and columns from the image that create
    // has just made.
    if (!create() || !(isSplit ? ReadSplit(stream, layout, image, cancel)
                               : Vyk::ReadRawRows(stream, kSamplesPosition, image, cancel)))
        return false;
    if (convertTo16s == ConvertTo16s::No || ConvertBufferFromAnyTo16s(image, mosaic->header.bitsPerSample))
        return true;
    return Vyk::FailFmt("VYKImageLoader_LibCFA::{}: Failed to convert image to 16s.", __func__);
}
