/*
 * Converts between images in memory and the bytes of TIFF files by letting libtiff work on a file
 * in a temporary folder. EncodeTiff and DecodeTiff share one walk: ForEachBlock visits the strips
 * or tiles in index order, and ForEachRun pairs byte offsets in the image with offsets in the
 * block, so that the two differ mainly in the direction of the copy. DecodeTiffColors leaves the
 * layout to libtiff and takes finished pixels. Failures to open, read or write pass through Check
 * and become exceptions.
 */
#include "Support/TiffFile.h"

#include "Support/TemporaryFolder.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <random>
#include <stdexcept>

namespace VykTest
{

namespace
{

using Handle = std::unique_ptr<TIFF, decltype(&TIFFClose)>;

void Check(bool isDone, const char* what)
{
    if (!isDone) throw std::runtime_error(what);
}

// The handlers are global to libtiff, so its messages stay silent for the whole process after the
// first call. The returned handle closes the file when it goes out of scope.
Handle Open(const std::string& path, const char* mode)
{
    TIFFSetErrorHandler(nullptr);
    TIFFSetWarningHandler(nullptr);
    Handle handle(TIFFOpen(path.c_str(), mode), TIFFClose);
    Check(handle != nullptr, "open");
    return handle;
}

/// Calls copy(pixels of the image, samples of the block, count of bytes) for the runs of samples that a strip
/// or tile of one plane, or of all, shares with the image.
template <class Copy>
void ForEachRun(const TiffFile& file, std::uint32_t left, std::uint32_t top, std::uint32_t width,
                std::uint32_t height, int plane, Copy&& copy)
{
    const std::size_t size = file.SampleSize();
    // Samples below 8 bits give size 0, as 1 / 8 does, and the buffers are then empty; returning
    // here avoids indexing into them.
    if (size == 0) return;
    const std::size_t blockChannels = file.hasSeparatePlanes ? 1 : file.channels;
    // The limits cut off the part of a block that lies outside the image. Example: 5 pixels wide,
    // 3 interlaced channels of 8 bits, tile of 4 at left 4. Pixel (4, 1) lies at 1 * 15 + 4 * 3 =
    // 27 in the image and at (1 * 4 + 0) * 3 = 12 in the tile, and 3 bytes are copied. With
    // separate planes, plane 1 gives 28, 4 and 1 byte.
    for (std::uint32_t y = top; y < std::min(top + height, file.height); ++y)
        for (std::uint32_t x = left; x < std::min(left + width, file.width); ++x)
            copy(y * file.RowSize() + (std::size_t{x} * file.channels + plane) * size,
                 ((y - top) * std::size_t{width} + x - left) * blockChannels * size, blockChannels * size);
}

/// Calls use(x, y, width, height, plane, index of the strip or tile).
template <class Use>
void ForEachBlock(const TiffFile& file, Use&& use)
{
    const std::uint32_t width = file.tileSize ? file.tileSize : file.width;
    // The minimum turns a huge rowsPerStrip, which is libtiff's default for an absent tag, into
    // one strip of the image's height, and keeps y += height from wrapping around.
    const std::uint32_t height = file.tileSize ? file.tileSize : std::min(file.rowsPerStrip, file.height);
    std::uint32_t index = 0;
    // The index must follow libtiff's numbering: left to right, top to bottom, then the next
    // plane. A 20 x 16 image with tiles of 16 has tiles 0 and 1 in plane 0, 2 and 3 in plane 1.
    for (int plane = 0; plane < (file.hasSeparatePlanes ? file.channels : 1); ++plane)
        for (std::uint32_t y = 0; y < file.height; y += height)
            for (std::uint32_t x = 0; x < file.width; x += width)
                use(x, y, width, height, plane, index++);
}

std::size_t BlockSize(const TiffFile& file, std::uint32_t width, std::uint32_t height)
{
    return std::size_t{width} * height * (file.hasSeparatePlanes ? 1 : file.channels) * file.SampleSize();
}

}  // namespace

TiffFile AddNoise(TiffFile file)
{
    // The generator starts from its default seed, so equal layouts get equal noise in every run.
    std::minstd_rand random;
    file.samples.resize(file.height * file.RowSize());
    std::ranges::generate(file.samples, [&] { return static_cast<std::uint8_t>(random() >> 8); });
    return file;
}

std::string EncodeTiff(const TiffFile& file)
{
    const TemporaryFolder folder;
    const std::string path = folder.File("a.tif");
    {
        // The inner scope closes the file before ReadFile, because libtiff writes the directory on
        // closing. The mode sets only the byte order of the file; libtiff swaps the samples, which
        // stay in machine order here.
        const Handle handle = Open(path, file.isBigEndian ? "wb" : "wl");
        TIFF* const tiff = handle.get();
        TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, file.width);
        TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, file.height);
        TIFFSetField(tiff, TIFFTAG_SAMPLESPERPIXEL, file.channels);
        TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, file.bits);
        TIFFSetField(tiff, TIFFTAG_SAMPLEFORMAT, file.sampleFormat);
        TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, file.photometric);
        // Compression comes before the predictor and the JPEG colour mode, since libtiff knows
        // those tags only once the codec is chosen.
        TIFFSetField(tiff, TIFFTAG_COMPRESSION, file.compression);
        if (file.predictor != PREDICTOR_NONE) TIFFSetField(tiff, TIFFTAG_PREDICTOR, file.predictor);
        // The samples are handed over as RGB, and the JPEG codec converts them to YCbCr itself.
        if (file.photometric == PHOTOMETRIC_YCBCR)
            TIFFSetField(tiff, TIFFTAG_JPEGCOLORMODE, JPEGCOLORMODE_RGB);
        const std::vector<std::uint16_t> extra(file.extraSamples, EXTRASAMPLE_UNASSALPHA);
        if (!extra.empty()) TIFFSetField(tiff, TIFFTAG_EXTRASAMPLES, file.extraSamples, extra.data());
        TIFFSetField(tiff, TIFFTAG_PLANARCONFIG, file.hasSeparatePlanes ? 2 : 1);
        if (file.tileSize)
        {
            TIFFSetField(tiff, TIFFTAG_TILEWIDTH, file.tileSize);
            TIFFSetField(tiff, TIFFTAG_TILELENGTH, file.tileSize);
        }
        else
            TIFFSetField(tiff, TIFFTAG_ROWSPERSTRIP, file.rowsPerStrip);

        ForEachBlock(file, [&](auto x, auto y, auto width, auto height, int plane, auto index) {
            // The last strip holds only the rows that are left: 20 rows in strips of 7 make 7, 7
            // and 6. Tiles keep their full size, and the part beyond the image stays zero.
            const std::uint32_t rows = file.tileSize ? height : std::min(height, file.height - y);
            std::vector<std::uint8_t> block(BlockSize(file, width, rows));
            ForEachRun(file, x, y, width, height, plane, [&](auto pixel, auto sample, auto size) {
                std::memcpy(&block[sample], &file.samples[pixel], size);
            });
            const auto size = static_cast<tmsize_t>(block.size());
            Check((file.tileSize ? TIFFWriteEncodedTile(tiff, index, block.data(), size)
                                 : TIFFWriteEncodedStrip(tiff, index, block.data(), size)) >= 0,
                  "write");
        });
    }
    return ReadFile(path);
}

TiffFile DecodeTiff(const std::string& content)
{
    const TemporaryFolder folder;
    WriteFile(folder.File("a.tif"), content);
    const Handle handle = Open(folder.File("a.tif"), "r");
    TIFF* const tiff = handle.get();
    TiffFile file;
    std::uint16_t* extra = nullptr;
    std::uint16_t planes = 0;
    TIFFGetField(tiff, TIFFTAG_IMAGEWIDTH, &file.width);
    TIFFGetField(tiff, TIFFTAG_IMAGELENGTH, &file.height);
    // The Defaulted calls fill in the standard's value where a file omits the tag.
    TIFFGetFieldDefaulted(tiff, TIFFTAG_SAMPLESPERPIXEL, &file.channels);
    TIFFGetFieldDefaulted(tiff, TIFFTAG_BITSPERSAMPLE, &file.bits);
    TIFFGetFieldDefaulted(tiff, TIFFTAG_SAMPLEFORMAT, &file.sampleFormat);
    TIFFGetFieldDefaulted(tiff, TIFFTAG_PHOTOMETRIC, &file.photometric);
    TIFFGetFieldDefaulted(tiff, TIFFTAG_COMPRESSION, &file.compression);
    TIFFGetFieldDefaulted(tiff, TIFFTAG_EXTRASAMPLES, &file.extraSamples, &extra);
    TIFFGetFieldDefaulted(tiff, TIFFTAG_PLANARCONFIG, &planes);
    TIFFGetFieldDefaulted(tiff, TIFFTAG_ROWSPERSTRIP, &file.rowsPerStrip);
    if (TIFFIsTiled(tiff)) TIFFGetField(tiff, TIFFTAG_TILEWIDTH, &file.tileSize);
    if (file.photometric == PHOTOMETRIC_YCBCR) TIFFSetField(tiff, TIFFTAG_JPEGCOLORMODE, JPEGCOLORMODE_RGB);
    file.hasSeparatePlanes = planes == PLANARCONFIG_SEPARATE;
    // A big-endian TIFF begins with "MM". The content is not empty here, as Open would have
    // thrown.
    file.isBigEndian = content[0] == 'M';
    file.samples.resize(file.height * file.RowSize());

    ForEachBlock(file, [&](auto x, auto y, auto width, auto height, int plane, auto index) {
        // The buffer has the full block height even for a shorter last strip; ForEachRun ignores
        // the rows below the image.
        std::vector<std::uint8_t> block(BlockSize(file, width, height));
        const auto size = static_cast<tmsize_t>(block.size());
        Check((file.tileSize ? TIFFReadEncodedTile(tiff, index, block.data(), size)
                             : TIFFReadEncodedStrip(tiff, index, block.data(), size)) >= 0,
              "read");
        ForEachRun(file, x, y, width, height, plane, [&](auto pixel, auto sample, auto count) {
            std::memcpy(&file.samples[pixel], &block[sample], count);
        });
    });
    return file;
}

std::vector<std::uint8_t> DecodeTiffColors(const std::string& content)
{
    const TemporaryFolder folder;
    WriteFile(folder.File("a.tif"), content);
    const Handle handle = Open(folder.File("a.tif"), "r");
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    TIFFGetField(handle.get(), TIFFTAG_IMAGEWIDTH, &width);
    TIFFGetField(handle.get(), TIFFTAG_IMAGELENGTH, &height);
    std::vector<std::uint32_t> pixels(std::size_t{width} * height);
    // Asking for the top left orientation puts the top row first, whereas libtiff's plain RGBA
    // call starts at the bottom. The final 1 makes it stop at the first error.
    Check(TIFFReadRGBAImageOriented(handle.get(), width, height, pixels.data(), ORIENTATION_TOPLEFT, 1) == 1,
          "read");
    std::vector<std::uint8_t> colors;
    // libtiff packs red into the lowest byte, so 0xFF302010 yields 0x10, 0x20, 0x30, and alpha is
    // dropped.
    for (const std::uint32_t pixel : pixels)
        for (const int shift : {0, 8, 16})
            colors.push_back(static_cast<std::uint8_t>(pixel >> shift));
    return colors;
}

}  // namespace VykTest
