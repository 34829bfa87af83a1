/*
 * Writes a 16-bit Bayer mosaic to a stream as a header followed by bare rows of samples. The
 * layout and the precision come from the metadata, and an image that does not fit is refused
 * before the first byte is written. The mosaic may come as one plane or split into planes of half
 * the size; both give the same rows, which are put together one at a time in a buffer.
 */
#include "ImageIO/CfaSaver.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Samples/ColorFilterArray.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/RawLoaders/SplitMosaic.h"
#include "ImageIO/SaverImageCopy.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/CfaExifLoader.h"
#include "Metadata/Streams/Archives.h"
#include "PixelProcessing/Buffers/Operands.h"

#include <array>
#include <vector>

namespace
{

/// The number of a phase is that of the layout that begins with it.
std::optional<std::uint8_t> GetLayout(const VYKExif& exif)
{
    if (const auto phase = exif.GetTagValueIfPresent<unsigned int>(Tags::kVykBayerPhase))
        return static_cast<std::uint8_t>(*phase);
    const auto grid = exif.GetTagValueIfPresent<unsigned int>(Tags::kVykBayerGrid);
    // Having neither tag is no error here and is not logged; the caller then refuses the image.
    // Only a grid that has no matching phase is logged.
    if (!grid) return std::nullopt;
    Vyk::BayerPhase phase{};
    if (Vyk::BayerGridToBayerPhase(*grid, phase)) return static_cast<std::uint8_t>(phase);
    return Vyk::FailFmt<std::nullopt>("{}: unexpected Bayer grid: {}", "VYKImageSaver_LibCFA::SaveAsCFA",
                                      *grid);
}

/// Where the samples of each row of a 2x2 cell lie.
class Mosaic
{
public:
    /// Of a whole mosaic, or of one that is split.
    Mosaic(const VYKImage& image, Vyk::BayerLayout layout)
        : image_(image), planes_(Vyk::GetSplitPlanes(layout))
    {
    }

    void CopyRow(int y, std::vector<std::uint16_t>& row) const
    {
        if (image_.GetNbChannels() == 1)
        {
            std::copy_n(Vyk::GetPlane(image_).GetPixel<std::uint16_t>(0, y), row.size(), row.data());
            return;
        }
        // Each pass fills every second sample from one plane. For a row of 4 samples and y = 3, x
        // = 0 reads row 1 of planes_[1][0] into row[0] and row[2], and x = 1 reads row 1 of
        // planes_[1][1] into row[1] and row[3].
        for (std::size_t x = 0; x < 2; ++x)
        {
            const std::uint16_t* const samples =
                Vyk::GetPlane(image_, planes_[y % 2][x]).GetPixel<std::uint16_t>(0, y / 2);
            for (std::size_t i = 0; 2 * i + x < row.size(); ++i)
                row[2 * i + x] = samples[i];
        }
    }

private:
    const VYKImage& image_;
    std::array<std::array<int, 2>, 2> planes_;
};

bool WriteHeader(VYKStream& stream, const CfaHeader& header)
{
    constexpr std::uint32_t kMagic = 0x43464120;
    constexpr std::uint32_t kVersion = 1;
    constexpr std::array<char, 110> kReserved{};
    try
    {
        WriteVYKStreamArchive archive(stream, true);
        archive(kMagic, kVersion, header.halfWidth, header.halfHeight, header.layout, header.bitsPerSample);
        archive.WriteBytes(kReserved.data(), kReserved.size());
        return true;
    }
    catch (const std::ios_base::failure&)
    {
        // A failed write becomes false, so that SaveAsCFA stops before any row. Other exceptions
        // pass through.
        return false;
    }
}

}  // namespace

bool VYKImageSaver_LibCFA::Save(const VYKImage& image, VYKStream& stream, const unsigned int&)
{
    // Images that come this way count as scaled to 16s, so the header tells 15 bits whatever the
    // precision tag holds.
    return SaveAsCFA(image, stream, ConvertTo16s::Yes);
}

bool VYKImageSaver_LibCFA::SaveAsCFA(const VYKImage& image, VYKStream& stream, ConvertTo16s convertTo16s)
{
    constexpr std::uint8_t kPrecisionOf16s = 15;
    constexpr unsigned int kHighestPrecision = 16;
    const VYKExif& exif = image.GetExif();
    const bool isSplit = image.GetSampleLayout() == Vyk::kSampleLayoutRGBG_Planar;
    if (!exif.IsValid() || image.GetChannelBitCount() != 16 ||
        (!isSplit && image.GetSampleLayout() != Vyk::kSampleLayoutY))
        return false;
    const auto layout = GetLayout(exif);
    const auto precision = exif.GetTagValueIfPresent<unsigned int>(Tags::kVykPrecision);
    // The planes of a split mosaic have the half size already. A whole one is halved rounding
    // down: 4001x3001 samples are written as 4000x3000, and a side of 1 gives 0 and is refused.
    const Vyk::Size halfSize = isSplit ? image.GetSize() : image.GetSize() >> 1;
    if (!layout || *layout > 3 || !precision || *precision > kHighestPrecision || halfSize.Min() == 0)
        return false;

    const CfaHeader header{
        static_cast<std::uint32_t>(halfSize.GetWidth()), static_cast<std::uint32_t>(halfSize.GetHeight()),
        *layout, convertTo16s == ConvertTo16s::Yes ? kPrecisionOf16s : static_cast<std::uint8_t>(*precision)};
    // Declared before the mosaic, which keeps a reference to the image that whole points to and
    // may need this copy until the last row.
    VYKImageLocal copy;
    const VYKImage* const whole = Vyk::GetWholeImage(image, copy);
    if (!whole || !WriteHeader(stream, header)) return false;
    const Mosaic mosaic(*whole, static_cast<Vyk::BayerLayout>(*layout));
    std::vector<std::uint16_t> row(std::size_t{2} * header.halfWidth);
    for (int y = 0; y < 2 * halfSize.GetHeight(); ++y)
    {
        mosaic.CopyRow(y, row);
        if (!stream.WriteExactly(row.data(), row.size() * sizeof(row[0]))) return false;
    }
    return true;
}
