/*
 * Moves pixels between the strips or tiles of a TIFF handle and the planes of an image. For
 * reading, a Reader checks the sizes, and the rows of pieces are shared out in bands, which write
 * different rows of one image and stop together through one flag. Each decoded piece is expanded
 * where needed, split into planes and, if white is zero, inverted. For writing, strips are merged
 * from the planes and encoded, directly or by several threads in memory, then appended in order.
 * Reader::Prepare must succeed before pieces are counted or read.
 */
#include "ImageIO/Tiff/TiffPixels.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Math/DivideUp.h"
#include "Foundation/Memory/LargeMemory.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "Foundation/Threads/RowBands.h"
#include "ImageIO/InterlacedRows.h"
#include "ImageIO/Tiff/TiffDirectory.h"
#include "ImageIO/Tiff/TiffRowExpander.h"
#include "Metadata/Exif/TagPaths.h"
#include "PixelProcessing/Buffers/Operands.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <limits>
#include <span>
#include <vector>

namespace
{

/// More than there are threads, so that all stay busy to the end.
constexpr int kMostBands = 32;

/// Gray samples whose full scale stands for black.
template <class T>
void InvertRow(T* row, int width)
{
    if constexpr (std::is_floating_point_v<T>)
        std::transform(row, row + width, row, [](T sample) { return T{1} - sample; });
    else
        std::transform(row, row + width, row, [](T sample) {
            // Negative samples count as 0, for otherwise the difference would exceed the largest
            // value of a signed type: -5 in 16 bits would give 32772. An unsigned 8-bit 10 becomes
            // 245.
            return static_cast<T>(std::numeric_limits<T>::max() - std::max<T>(sample, 0));
        });
}

/// The stored bytes of a strip or tile, which libtiff would keep in the heap of the host.
class PieceBuffer
{
public:
    explicit PieceBuffer(TIFF& handle) : handle_(handle), bytes_(GetLargestSize(handle))
    {
        // libtiff fills this memory without owning it, so the object must live as long as pieces
        // are read.
        TIFFReadBufferSetup(&handle, bytes_.data(), std::ssize(bytes_));
    }
    PieceBuffer(const PieceBuffer&) = delete;
    PieceBuffer& operator=(const PieceBuffer&) = delete;
    // Null makes libtiff drop the pointer and allocate a small buffer of its own, before bytes_ is
    // freed.
    ~PieceBuffer() { TIFFReadBufferSetup(&handle_, nullptr, kUnit); }

private:
    static constexpr std::uint64_t kUnit = 1024;

    static std::uint64_t GetLargestSize(TIFF& handle)
    {
        // What libtiff believes of a larger one.
        const bool isTiled = TIFFIsTiled(&handle);
        // A byte count in the file can claim any size, hence the cap: a strip that decodes to
        // 300000 bytes may take up to 3004096.
        const std::uint64_t most = std::max<std::uint64_t>(
            1024 * 1024, 10 * (isTiled ? TIFFTileSize64(&handle) : TIFFStripSize64(&handle)) + 4096);
        std::uint64_t largest = 0;
        for (std::uint32_t i = isTiled ? TIFFNumberOfTiles(&handle) : TIFFNumberOfStrips(&handle); i-- > 0;)
            largest = std::max<std::uint64_t>(largest, TIFFGetStrileByteCount(&handle, i));
        // Rounds up to whole units and always beyond the size itself: 5000 bytes give 5120, 2048
        // give 3072 and 0 gives 1024.
        return (std::min(largest, most) / kUnit + 1) * kUnit;
    }

    TIFF& handle_;
    Vyk::LargeVector<std::byte> bytes_;
};

// Decodes a range of piece rows from one handle into the image. Its expander reuses buffers from
// row to row, so each thread needs a Reader of its own.
class Reader
{
public:
    // With separate planes a row holds one sample for each pixel, and only as many planes are read
    // as the image has channels.
    Reader(TIFF& handle, const TiffImageTags& tags, VYKImage& image, std::function<bool()> mustStop)
        : handle_(handle),
          tags_(tags),
          image_(image),
          mustStop_(std::move(mustStop)),
          isTiled_(TIFFIsTiled(&handle)),
          samplesPerPixel_(tags.hasSeparatePlanes ? 1 : static_cast<int>(tags.samplesPerPixel)),
          planeCount_(tags.hasSeparatePlanes ? image.GetNbChannels() : 1),
          expander_(handle, tags, samplesPerPixel_, image.GetNbChannels())
    {
    }

    /// Finds the size of the strips or tiles. False when they are not to be believed.
    bool Prepare()
    {
        // Only the presence of the palette matters here. The expander has read the colours in its
        // constructor, but says nothing when there are none.
        std::array<std::uint16_t*, 3> palette{};
        if (tags_.photometric == Photometric::kPalette &&
            !TIFFGetField(&handle_, TIFFTAG_COLORMAP, &palette[0], &palette[1], &palette[2]))
            return Vyk::FailFmt("ReadTiffImageData: The image has no palette.");
        std::uint64_t piecesInPlane = tags_.height;  // strips are read by lines
        if (isTiled_)
        {
            if (!TIFFGetField(&handle_, TIFFTAG_TILEWIDTH, &pieceWidth_) ||
                !TIFFGetField(&handle_, TIFFTAG_TILELENGTH, &pieceHeight_))
                return false;
            rowSize_ = GetRowSize(pieceWidth_);
            bufferSize_ = TIFFTileSize64(&handle_);
            // libtiff gives 0 for a tile without width or height, so the first test also shields
            // the division. The second makes sure that rows lie where Store looks for them: 256 x
            // 256 RGB pixels of 8 bits take 196608 bytes, 768 for each row.
            if (bufferSize_ == 0 || bufferSize_ / pieceHeight_ != rowSize_) return false;
            piecesInPlane = Vyk::DivideUp(std::uint64_t{tags_.width}, pieceWidth_) * CountPieceRows();
        }
        else
        {
            // Without the tag, libtiff gives the largest 32-bit number, which makes the whole
            // image one strip.
            TIFFGetFieldDefaulted(&handle_, TIFFTAG_ROWSPERSTRIP, &pieceHeight_);
            bufferSize_ = rowSize_ = GetRowSize(tags_.width);
            // TIFFReadScanline writes as many bytes as libtiff counts for a line, so the buffer
            // must have exactly that size.
            if (pieceHeight_ == 0 || TIFFScanlineSize64(&handle_) != rowSize_) return false;
        }
        return IsPossibleBufferSize(std::max(bufferSize_, GetFaxTablesSize())) &&
               IsPossibleAmount(bufferSize_, piecesInPlane);
    }

    /// Strips, or rows of tiles, in a plane.
    int CountPieceRows() const
    {
        return static_cast<int>(Vyk::DivideUp(std::uint64_t{tags_.height}, pieceHeight_));
    }

    /// Into how many parts the work is worth splitting. Each takes buffers for a piece.
    int CountBands() const
    {
        constexpr std::uint64_t kLargestSharedPiece = 16 * 1024 * 1024;
        constexpr std::uint64_t kSmallestBand = 1024 * 1024;
        // Dividing avoids an overflow with huge strips. For the default strip height of libtiff
        // the quotient is 0, and one band does all the work.
        if (rowSize_ > kLargestSharedPiece / pieceHeight_) return 1;
        // 4000 x 3000 pixels of 3 bytes would give 34 bands and are held at 32; 1000 x 1000 of
        // them give 2.
        return static_cast<int>(std::clamp<std::uint64_t>(GetImageSize() / kSmallestBand, 1, kMostBands));
    }

    bool Read(int firstPieceRow, int endPieceRow)
    {
        // The last piece may reach beyond the image: with 1000 rows in strips of 300, piece rows 3
        // to 4 mean rows 900 to 1000. The product can need 64 bits.
        const auto toRow = [&](int pieceRow) {
            return static_cast<std::uint32_t>(
                std::min<std::uint64_t>(std::uint64_t{pieceHeight_} * pieceRow, tags_.height));
        };
        const PieceBuffer stored(handle_);
        Vyk::LargeVector<std::byte> buffer(bufferSize_);
        const auto read = isTiled_ ? &Reader::ReadTiles : &Reader::ReadLines;
        for (int plane = 0; plane < planeCount_; ++plane)
            if (!(this->*read)(static_cast<std::uint16_t>(plane), toRow(firstPieceRow), toRow(endPieceRow),
                               buffer.data()))
                return false;
        return true;
    }

private:
    static constexpr std::uint64_t kAlwaysPossible = 64 * 1024 * 1024;

    bool ReadLines(std::uint16_t plane, std::uint32_t top, std::uint32_t bottom, std::byte* row)
    {
        // The range starts with the first line of a strip and goes down, so libtiff need not
        // decode a compressed strip again for an earlier line.
        for (std::uint32_t y = top; y < bottom; ++y)
        {
            if (mustStop_()) return false;
            if (TIFFReadScanline(&handle_, row, y, plane) != 1)
                return !mustStop_() && Vyk::FailFmt("ReadTiffImageData: Failed to read scan line.");
            Store(row, rowSize_, plane, {0, static_cast<int>(y), image_.GetWidth(), 1});
        }
        return true;
    }

    bool ReadTiles(std::uint16_t plane, std::uint32_t top, std::uint32_t bottom, std::byte* tile)
    {
        // The steps are cut to what is left, so that x and y end exactly at the edge and cannot
        // wrap around: for a width of 1000, tiles of 256 start at 0, 256, 512 and 768.
        for (std::uint32_t y = top; y < bottom; y += std::min(pieceHeight_, bottom - y))
            for (std::uint32_t x = 0; x < tags_.width; x += std::min(pieceWidth_, tags_.width - x))
            {
                if (mustStop_()) return false;
                const std::uint32_t index = TIFFComputeTile(&handle_, x, y, 0, plane);
                if (TIFFReadEncodedTile(&handle_, index, tile, static_cast<tmsize_t>(bufferSize_)) < 0)
                    return !mustStop_() && Vyk::FailFmt("ReadTiffImageData: Failed to read tile.");
                // A tile at the edge is decoded in full, but only its part inside the image is
                // stored, while the step between rows stays that of the whole tile.
                Store(tile, rowSize_, plane,
                      {static_cast<int>(x), static_cast<int>(y),
                       static_cast<int>(std::min(pieceWidth_, tags_.width - x)),
                       static_cast<int>(std::min(pieceHeight_, bottom - y))});
            }
        return true;
    }

    std::uint64_t GetRowSize(std::uint64_t width) const
    {
        return Vyk::DivideUp(width * static_cast<std::uint64_t>(samplesPerPixel_) * tags_.bitsPerSample, 8);
    }

    /// libtiff keeps where the colour changes in two lines, which may be at each pixel.
    std::uint64_t GetFaxTablesSize() const
    {
        constexpr std::uint64_t kBytesForPixel = 16;
        constexpr std::uint32_t kFaxCompressions[] = {COMPRESSION_CCITTRLE, COMPRESSION_CCITTFAX3,
                                                      COMPRESSION_CCITTFAX4, COMPRESSION_CCITTRLEW};
        // The tables can be far larger than the line itself: 8000 pixels of one bit are 1000
        // bytes, but their tables count as 128000.
        const bool isFax = std::ranges::count(kFaxCompressions, tags_.compression) > 0;
        return isFax ? kBytesForPixel * (isTiled_ ? pieceWidth_ : tags_.width) : 0;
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
        // The largest of the three is the limit: an image of 3000000 bytes in a file of 100000 may
        // decode to 100000000, which is more than 24000000 or 64 MiB.
        const std::uint64_t most =
            std::max({kAlwaysPossible, kMostTimes * GetImageSize(), kHighestCompression * fileSize});
        // Dividing the limit keeps the product of size and count from overflowing.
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
        // Plain pieces are converted in one go. Others go row by row, because Expand takes one row
        // and overwrites its last result.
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
        // Works on samples that are already converted, and once for each area, as a second pass
        // would undo the first.
        if (tags_.photometric == Photometric::kWhiteIsZero) Invert(area);
    }

    void Invert(const Vyk::Rect& area)
    {
        Vyk::SwitchOnType(image_.GetSampleType(), [&]<class T>() {
            if constexpr (std::is_arithmetic_v<T>)
                for (int y = area.GetY(); y <= area.GetBottom(); ++y)
                    InvertRow(Vyk::GetPlane(image_).GetPixel<T>(area.GetX(), y), area.GetWidth());
            return true;
        });
    }

    TIFF& handle_;
    const TiffImageTags& tags_;
    VYKImage& image_;
    std::function<bool()> mustStop_;
    bool isTiled_;
    int samplesPerPixel_;
    int planeCount_;
    // Declared after samplesPerPixel_, which its construction uses.
    TiffRowExpander expander_;
    std::uint32_t pieceWidth_ = 0;
    std::uint32_t pieceHeight_ = 0;
    std::uint64_t rowSize_ = 0;
    // One line for strips, a whole tile for tiles.
    std::uint64_t bufferSize_ = 0;
};

// Turns rows of the image into encoded strips. Each call has buffers of its own, so the threads
// can share one object.
class StripEncoder
{
public:
    StripEncoder(const VYKImage& image, Vyk::SampleType type, int rowsPerStrip)
        : image_(image),
          type_(type),
          rowsPerStrip_(rowsPerStrip),
          rowSize_(std::uint64_t(image.GetWidth()) * image.GetNbColors() * Vyk::GetNumBitsOfSampleType(type) /
                   8)
    {
    }

    bool Encode(TIFF& handle, int firstStrip, int endStrip) const
    {
        std::vector<std::byte> pixels(rowsPerStrip_ * rowSize_);
        for (int strip = firstStrip; strip < endStrip; ++strip)
        {
            const int y = strip * rowsPerStrip_;
            // The last strip may be shorter: with 1000 rows in strips of 34, strip 29 starts at
            // row 986 and has 14 rows.
            const int rows = std::min(rowsPerStrip_, image_.GetHeight() - y);
            MergeRows(image_, y, rows, type_, pixels.data());
            if (TIFFWriteEncodedStrip(&handle, strip, pixels.data(), static_cast<tmsize_t>(rows * rowSize_)) <
                0)
                return false;
        }
        return true;
    }

    /// Gives the bytes of one strip after the other.
    bool EncodeInMemory(const TiffCreator& create, int firstStrip, std::span<std::string> strips) const
    {
        // A temporary TIFF file takes the strips under their final numbers, so that a short last
        // strip is coded as such. Only the bytes of the strips are kept.
        VYKMutableStreamBuffer memory;
        TiffIOData data(memory);
        const TiffHandle handle = create(data);
        if (!handle || !Encode(*handle, firstStrip, firstStrip + static_cast<int>(strips.size())))
            return false;
        std::uint32_t index = firstStrip;
        for (std::string& strip : strips)
        {
            strip.assign(
                static_cast<const char*>(memory.GetBuffer()) + TIFFGetStrileOffset(handle.get(), index),
                TIFFGetStrileByteCount(handle.get(), index));
            ++index;
        }
        return true;
    }

private:
    const VYKImage& image_;
    Vyk::SampleType type_;
    int rowsPerStrip_;
    std::uint64_t rowSize_;
};

}  // namespace

TiffHandle OpenTiffImage(TiffIOData& data, const TiffImageTags& tags)
{
    TiffHandle handle = GetTiffInstance("rm", data);
    // Makes libtiff deliver RGB instead of YCbCr. This can change the size of rows and tiles, so
    // it has to come before Prepare asks for them.
    if (handle && tags.IsYCbCrJpeg()) TIFFSetField(handle.get(), TIFFTAG_JPEGCOLORMODE, JPEGCOLORMODE_RGB);
    return handle;
}

bool ReadTiffImageData(TIFF& handle, const TiffIOData& data, const TiffImageTags& tags, VYKImage& image,
                       const Testable* cancel)
{
    // Without a word on what it is, the second channel of two could be anything.
    const std::uint64_t samplesInRow = std::uint64_t{tags.width} * tags.samplesPerPixel;
    // The expander counts the samples of a row in an int.
    if (image.GetNbChannels() == 2 || samplesInRow > std::numeric_limits<int>::max()) return false;
    // Set when a band fails; the others see it before their next line or tile.
    std::atomic<bool> hasFailed = false;
    const auto mustStop = [&] { return hasFailed || (cancel && cancel->Test()); };
    Reader reader(handle, tags, image, mustStop);
    if (!reader.Prepare()) return false;

    const auto readBand = [&](int first, int end) {
        // A single band can use the caller's handle. Several cannot share it, since a handle keeps
        // the state of the piece being decoded.
        if (end - first == reader.CountPieceRows()) return reader.Read(first, end);
        TiffIOData ownData = data;
        ownData.position = 0;
        ownData.logsWarnings = false;  // the first handle has told what is odd in the directory
        const TiffHandle ownHandle = OpenTiffImage(ownData, tags);
        if (!ownHandle) return false;
        ownData.logsWarnings = true;
        Reader band(*ownHandle, tags, image, mustStop);
        return band.Prepare() && band.Read(first, end);
    };
    return Vyk::ProcessRowBands(reader.CountPieceRows(), reader.CountBands(), [&](int first, int end) {
        if (!hasFailed && !readBand(first, end)) hasFailed = true;
        return !hasFailed;
    });
}

bool WriteTiffImageData(const VYKImage& image, Vyk::SampleType outputType, TIFF& handle,
                        const TiffCreator& create)
{
    using namespace Vyk;
    const auto isWritable = []<class>() { return true; };
    if (!SwitchOnExplicitType<kSampleType8u, kSampleType16u, kSampleType16s, kSampleType32s, kSampleType32f>(
            image.GetSampleType(), isWritable))
        return false;
    std::uint32_t rowsPerStrip = 0;
    std::uint16_t compression = 0;
    if (!TIFFGetField(&handle, TIFFTAG_ROWSPERSTRIP, &rowsPerStrip) ||
        !TIFFGetField(&handle, TIFFTAG_COMPRESSION, &compression))
        return false;
    const StripEncoder encoder(image, outputType, static_cast<int>(rowsPerStrip));
    const auto stripCount = static_cast<int>(TIFFNumberOfStrips(&handle));
    const int threads = compression == COMPRESSION_NONE ? 1 : CountBandThreads();
    if (threads == 1) return encoder.Encode(handle, 0, stripCount);

    // Few strips for each thread at a time, so that the stream can soon report progress and refuse more.
    constexpr int kStripsInBand = 4;
    const int bands = std::min(4 * threads, kMostBands);
    // With 8 threads there are 32 bands and 128 strips at a time; 300 strips then take rounds of
    // 128, 128 and 44.
    const int stripsInFlight = kStripsInBand * bands;
    std::vector<std::string> strips(stripsInFlight);
    for (int done = 0; done < stripCount; done += stripsInFlight)
    {
        const int count = std::min(stripsInFlight, stripCount - done);
        const auto encode = [&](int first, int end) {
            // Strips are numbered from the start of the image, but places in the vector from the
            // start of the round: after 128 strips, strips[4] gets strip 132.
            return encoder.EncodeInMemory(create, done + first,
                                          std::span(strips).subspan(first, end - first));
        };
        if (!ProcessRowBands(count, bands, encode)) return false;
        // Only this thread touches the handle, so the strips are appended in order. Their bytes
        // fit because the creator gives all handles the same tags.
        for (int i = 0; i < count; ++i)
            if (TIFFWriteRawStrip(&handle, done + i, strips[i].data(), std::ssize(strips[i])) < 0)
                return false;
    }
    return true;
}
