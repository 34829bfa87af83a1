#include "ImageIO/Tiff/TiffPixels.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Threads/Cancellation.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "ImageIO/InterlacedRows.h"
#include "ImageIO/Tiff/TiffDirectory.h"
#include "ImageIO/Tiff/TiffRowExpander.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace
{

template <class T>
T* GetRow(VYKImage& image, int y)
{
    auto* const start = static_cast<std::byte*>(image.GetChannelBufferAddress(0));
    return reinterpret_cast<T*>(start + std::ptrdiff_t{y} * image.GetRowByteSize());
}

/// Gray samples whose full scale stands for black.
template <class T>
void InvertRow(T* row, int width)
{
    if constexpr (std::is_floating_point_v<T>)
        std::transform(row, row + width, row, [](T sample) { return T{1} - sample; });
    else
        std::transform(row, row + width, row, [](T sample) {
            return static_cast<T>(std::numeric_limits<T>::max() - std::max<T>(sample, 0));
        });
}

class Reader
{
public:
    Reader(TIFF& handle, const TiffImageTags& tags, VYKImage& image, const Testable* cancel)
        : handle_(handle),
          tags_(tags),
          image_(image),
          cancel_(cancel),
          samplesPerPixel_(tags.hasSeparatePlanes ? 1 : static_cast<int>(tags.samplesPerPixel)),
          planeCount_(tags.hasSeparatePlanes ? image.GetNbChannels() : 1),
          expander_(handle, tags, samplesPerPixel_, image.GetNbChannels())
    {
    }

    bool ReadStrips()
    {
        const std::uint64_t rowSize = GetRowSize(tags_.width);
        if (TIFFScanlineSize64(&handle_) != rowSize || !IsPossibleBufferSize(rowSize) ||
            !IsPossibleAmount(rowSize, tags_.height))
            return false;
        std::vector<std::byte> row(rowSize);
        for (int plane = 0; plane < planeCount_; ++plane)
            for (int y = 0; y < image_.GetHeight(); ++y)
            {
                if (IsCancelled()) return false;
                if (TIFFReadScanline(&handle_, row.data(), static_cast<std::uint32_t>(y),
                                     static_cast<std::uint16_t>(plane)) != 1)
                    return Vyk::FailFmt("ReadTiffImageData: Failed to read scan line.");
                Store(row.data(), rowSize, plane, {0, y, image_.GetWidth(), 1});
            }
        return true;
    }

    bool ReadTiles()
    {
        std::uint32_t width = 0;
        std::uint32_t height = 0;
        if (!TIFFGetField(&handle_, TIFFTAG_TILEWIDTH, &width) ||
            !TIFFGetField(&handle_, TIFFTAG_TILELENGTH, &height))
            return false;
        const std::uint64_t rowSize = GetRowSize(width);
        const std::uint64_t tileSize = TIFFTileSize64(&handle_);
        if (tileSize == 0 || tileSize / height != rowSize || !IsPossibleBufferSize(tileSize)) return false;
        const std::uint64_t across = (std::uint64_t{tags_.width} + width - 1) / width;
        const std::uint64_t down = (std::uint64_t{tags_.height} + height - 1) / height;
        if (!IsPossibleAmount(tileSize, across * down)) return false;

        std::vector<std::byte> tile(tileSize);
        std::uint32_t index = 0;
        for (int plane = 0; plane < planeCount_; ++plane)
            for (std::uint32_t y = 0; y < tags_.height; y += height)
                for (std::uint32_t x = 0; x < tags_.width; x += width)
                {
                    if (IsCancelled()) return false;
                    if (TIFFReadEncodedTile(&handle_, index++, tile.data(), static_cast<tmsize_t>(tileSize)) <
                        0)
                        return Vyk::FailFmt("ReadTiffImageData: Failed to read tile.");
                    Store(tile.data(), rowSize, plane,
                          {static_cast<int>(x), static_cast<int>(y),
                           static_cast<int>(std::min(width, tags_.width - x)),
                           static_cast<int>(std::min(height, tags_.height - y))});
                }
        return true;
    }

private:
    static constexpr std::uint64_t kAlwaysPossible = 64 * 1024 * 1024;

    bool IsCancelled() const { return cancel_ && cancel_->Test(); }

    std::uint64_t GetRowSize(std::uint64_t width) const
    {
        return (width * static_cast<std::uint64_t>(samplesPerPixel_) * tags_.bitsPerSample + 7) / 8;
    }

    /// A file must not claim more memory than its image takes.
    bool IsPossibleBufferSize(std::uint64_t size) const
    {
        return size <= std::max(kAlwaysPossible, GetImageSize());
    }

    /// Nor far more time than its image or its bytes are worth: all its pieces may share the same data.
    bool IsPossibleAmount(std::uint64_t pieceSize, std::uint64_t piecesInPlane) const
    {
        constexpr std::uint64_t kMostTimes = 8;
        constexpr std::uint64_t kHighestCompression = 1000;
        const std::uint64_t fileSize = TIFFGetSizeProc(&handle_)(TIFFClientdata(&handle_));
        const std::uint64_t most =
            std::max({kAlwaysPossible, kMostTimes * GetImageSize(), kHighestCompression * fileSize});
        return pieceSize <= most / (piecesInPlane * static_cast<std::uint64_t>(planeCount_)) ||
               Vyk::FailFmt("ReadTiffImageData: The strips or tiles are far larger than the image.");
    }

    std::uint64_t GetImageSize() const
    {
        return std::uint64_t{tags_.width} * tags_.height *
               static_cast<std::uint64_t>(image_.GetPixelByteSize());
    }

    void Store(const std::byte* rows, std::uint64_t rowSize, int plane, const Vyk::Rect& area)
    {
        if (!expander_.IsNeeded()) return Convert(rows, rowSize, plane, area);
        for (int row = 0; row < area.GetHeight(); ++row)
            Convert(expander_.Expand(rows + row * rowSize, area.GetWidth()), rowSize, plane,
                    {area.GetX(), area.GetY() + row, area.GetWidth(), 1});
    }

    void Convert(const std::byte* rows, std::uint64_t rowSize, int plane, const Vyk::Rect& area)
    {
        const InterlacedRows pixels{rows, tags_.GetFileSampleType(), expander_.GetSamplesPerPixel(),
                                    static_cast<std::ptrdiff_t>(rowSize)};
        VYKBuffer target = image_;
        if (tags_.hasSeparatePlanes) image_.GetChannelBuffer(target, static_cast<unsigned>(plane));
        SplitRows(pixels, target, area);
        if (tags_.photometric == TiffImageTags::kWhiteIsZero) Invert(area);
    }

    void Invert(const Vyk::Rect& area)
    {
        Vyk::SwitchOnType(image_.GetSampleType(), [&]<class T>() {
            if constexpr (std::is_arithmetic_v<T>)
                for (int y = area.GetY(); y <= area.GetBottom(); ++y)
                    InvertRow(GetRow<T>(image_, y) + area.GetX(), area.GetWidth());
            return true;
        });
    }

    TIFF& handle_;
    const TiffImageTags& tags_;
    VYKImage& image_;
    const Testable* cancel_;
    int samplesPerPixel_;
    int planeCount_;
    TiffRowExpander expander_;
};

}  // namespace

bool ReadTiffImageData(TIFF& handle, const TiffImageTags& tags, VYKImage& image, const Testable* cancel)
{
    // Without a word on what it is, the second channel of two could be anything.
    const std::uint64_t samplesInRow = std::uint64_t{tags.width} * tags.samplesPerPixel;
    if (image.GetNbChannels() == 2 || samplesInRow > std::numeric_limits<int>::max()) return false;
    Reader reader(handle, tags, image, cancel);
    return TIFFIsTiled(&handle) ? reader.ReadTiles() : reader.ReadStrips();
}

bool WriteTiffImageData(const VYKImage& image, Vyk::SampleType outputType, TIFF& handle)
{
    using namespace Vyk;
    const auto isWritable = []<class>() { return true; };
    if (!SwitchOnExplicitType<kSampleType8u, kSampleType16u, kSampleType16s, kSampleType32s, kSampleType32f>(
            image.GetSampleType(), isWritable))
        return false;
    std::uint32_t rowsPerStrip = 0;
    const int channels = image.GetNbColors();
    if (!TIFFGetField(&handle, TIFFTAG_ROWSPERSTRIP, &rowsPerStrip)) return false;

    const std::uint64_t rowSize =
        std::uint64_t(image.GetWidth()) * channels * GetNumBitsOfSampleType(outputType) / 8;
    std::vector<std::byte> strip(rowsPerStrip * rowSize);
    const int step = static_cast<int>(rowsPerStrip);
    for (int y = 0; y < image.GetHeight(); y += step)
    {
        const int rows = std::min(step, image.GetHeight() - y);
        MergeRows(image, y, rows, outputType, strip.data());
        if (TIFFWriteEncodedStrip(&handle, static_cast<std::uint32_t>(y / step), strip.data(),
                                  static_cast<tmsize_t>(rows * rowSize)) < 0)
            return false;
    }
    return true;
}
