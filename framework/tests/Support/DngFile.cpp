/*
 * Writes DNG files in memory from plain samples, in either byte order, and reads colour samples
 * back through LibRaw. EncodeDng drives a FileWriter: for each image, EncodeTiles cuts, packs and
 * compresses the tiles, and the writer appends them, notes their positions and then appends a
 * directory of tags that points back at them. Finish must come last, because it puts the position
 * of the main directory into the header.
 */
#include "Support/DngFile.h"

#include "Support/BitWriter.h"
#include "Support/JpegFile.h"
#include "Support/LosslessJpegFile.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <random>
#include <stdexcept>

#include <libraw/libraw.h>
#include <zlib.h>

namespace VykTest
{

namespace
{

constexpr std::uint16_t kShort = 3;
constexpr std::uint16_t kLong = 4;

class ByteWriter
{
public:
    explicit ByteWriter(bool isBigEndian) : isBigEndian_(isBigEndian) {}

    template <class Number>
    void Write(Number number)
    {
        char bytes[sizeof number];
        std::memcpy(bytes, &number, sizeof number);
        // Takes the host to be little-endian, so the bytes are turned round just for big-endian
        // files.
        if (isBigEndian_) std::reverse(bytes, bytes + sizeof number);
        output.append(bytes, sizeof number);
    }

    // Tag values are kept as doubles and get their width here from the TIFF type. Types not
    // listed, such as bytes and text, take one byte per number.
    void WriteAs(std::uint16_t type, double number)
    {
        switch (type)
        {
            case kShort: Write(static_cast<std::uint16_t>(number)); break;
            case kLong: Write(static_cast<std::uint32_t>(number)); break;
            case 11: Write(static_cast<float>(number)); break;
            case 12: Write(number); break;
            default: Write(static_cast<std::uint8_t>(number)); break;
        }
    }

    std::string output;

private:
    bool isBigEndian_;
};

/// A part of an image with all its channels, or with one of them.
struct Tile
{
    std::uint32_t width;
    std::uint32_t height;
    std::uint16_t channels;
    std::vector<std::uint16_t> samples;

    // Counted in samples, not pixels or bytes.
    std::size_t RowSize() const { return std::size_t{width} * channels; }
};

/// What lies outside the image repeats its last column and row.
Tile CutTile(const DngImage& image, std::uint32_t left, std::uint32_t top, std::uint32_t width,
             std::uint32_t height, int channel)
{
    // A negative channel takes the channels together, interleaved; another one gives a tile with
    // that channel alone.
    Tile tile{width, height, channel < 0 ? image.channels : std::uint16_t{1}, {}};
    for (std::uint32_t y = top; y < top + height; ++y)
        for (std::uint32_t x = left; x < left + width; ++x)
            for (std::uint16_t c = 0; c < tile.channels; ++c)
            {
                // In an image 5 pixels wide, a tile of 4 that starts at column 4 reads that column
                // four times.
                const std::size_t pixel =
                    std::size_t{std::min(y, image.height - 1)} * image.width + std::min(x, image.width - 1);
                tile.samples.push_back(image.samples[pixel * image.channels + (channel < 0 ? c : channel)]);
            }
    return tile;
}

void SubtractNeighbours(Tile& tile, std::uint16_t predictor)
{
    // The two large predictors take the neighbour 2 or 4 pixels away, and others the next one. The
    // distance is multiplied by the channels so that a sample is compared with its own channel.
    const std::size_t pixels = predictor == 34893 ? 4 : predictor == 34892 ? 2 : 1;
    const std::size_t distance = pixels * tile.channels;
    for (std::size_t row = 0; row < tile.samples.size(); row += tile.RowSize())
        for (std::size_t i = tile.RowSize(); i-- > distance;)
            tile.samples[row + i] -= tile.samples[row + i - distance];
}

std::string Pack(const Tile& tile, std::uint16_t bits, bool isBigEndian)
{
    ByteWriter words(isBigEndian);
    if (bits == 16)
        for (const std::uint16_t sample : tile.samples)
            words.Write(sample);
    if (bits == 32)
        for (const std::uint16_t sample : tile.samples)
            words.Write(std::uint32_t{sample});
    std::string bytes;
    // Other depths are packed bit by bit, with a new writer for each row so that rows do not share
    // a byte. The byte order plays no part here.
    for (std::size_t row = 0; row < tile.samples.size() && bits % 16 != 0; row += tile.RowSize())
    {
        BitWriter writer;
        for (std::size_t i = 0; i < tile.RowSize(); ++i)
            writer.Write(tile.samples[row + i], bits);
        bytes += writer.GetBytes();
    }
    return words.output + bytes;
}

std::string Deflate(const std::string& data)
{
    // Reserves the worst case; compress then sets size to the real length, to which the output is
    // cut.
    uLongf size = compressBound(data.size());
    std::string output(size, '\0');
    compress(reinterpret_cast<Bytef*>(output.data()), &size, reinterpret_cast<const Bytef*>(data.data()),
             data.size());
    output.resize(size);
    return output;
}

std::string Encode(const DngImage& image, Tile tile, bool isBigEndian)
{
    switch (image.compression)
    {
        case 1: return Pack(tile, image.bits, isBigEndian);
        case 7: {
            // The JPEG may group samples differently from the image. A tile of 64 samples per row
            // with 2 components is coded as 32 columns, so the row must divide evenly.
            const int components = image.jpegComponents ? image.jpegComponents : tile.channels;
            return EncodeLosslessJpeg({.width = static_cast<int>(tile.RowSize()) / components,
                                       .height = static_cast<int>(tile.height),
                                       .components = components,
                                       .precision = image.bits,
                                       .samples = tile.samples});
        }
        case 8:
        case 32946:
            // Predictor 1 means no prediction. The tile was passed by value, so the image keeps
            // its samples.
            if (image.predictor != 1) SubtractNeighbours(tile, image.predictor);
            return Deflate(Pack(tile, image.bits, isBigEndian));
        default:
            return EncodeJpeg({.width = static_cast<int>(tile.width),
                               .height = static_cast<int>(tile.height),
                               .channels = tile.channels,
                               .samples = {tile.samples.begin(), tile.samples.end()}});
    }
}

std::vector<std::string> EncodeTiles(const DngImage& image, bool isBigEndian)
{
    std::vector<std::string> tiles;
    const std::uint32_t width = image.tileWidth ? image.tileWidth : image.width;
    const std::uint32_t height = image.tileHeight ? image.tileHeight : image.height;
    // Strips end with the image, while tiles keep their full size unless cutsTiles is set. Ten
    // rows in strips of 4 give 4, 4 and 2; in tiles they give 4, 4 and 4 with repeated rows.
    const bool cutsHeight = image.cutsTiles || image.tileWidth == 0;
    // Separate planes are written one after another, each with its full set of tiles. Otherwise
    // there is a single pass with channel -1.
    for (int channel = image.hasSeparatePlanes ? 0 : -1;
         channel < (image.hasSeparatePlanes ? image.channels : 0); ++channel)
        for (std::uint32_t top = 0; top < image.height; top += height)
            for (std::uint32_t left = 0; left < image.width; left += width)
                tiles.push_back(Encode(
                    image,
                    CutTile(image, left, top, image.cutsTiles ? std::min(width, image.width - left) : width,
                            cutsHeight ? std::min(height, image.height - top) : height, channel),
                    isBigEndian));
    return tiles;
}

// Appends images to one growing file. Call Write for each image and then Finish once with the
// position of the first directory.
class FileWriter
{
public:
    explicit FileWriter(bool isBigEndian) : isBigEndian_(isBigEndian), file_(isBigEndian)
    {
        file_.output = isBigEndian ? "MM" : "II";
        file_.Write(std::uint16_t{42});
        // Holds the place of the link to the first directory, at bytes 4 to 7, until Finish fills
        // it.
        file_.Write(std::uint32_t{0});
    }

    /// Returns the position of the directory.
    std::uint32_t Write(const DngImage& image, const std::vector<DngTagValue>& moreTags)
    {
        // The map sorts by tag number, the order TIFF asks for in a directory. Setting a tag again
        // replaces it.
        std::map<std::uint16_t, DngTagValue> tags;
        const auto set = [&](const DngTagValue& tag) { tags[tag.tag] = tag; };
        const bool isMosaic = image.channels == 1;
        set({254, kLong, {0}});
        set({256, kLong, {double(image.width)}});
        set({257, kLong, {double(image.height)}});
        set({258, kShort, std::vector<double>(image.channels, image.bits)});
        set({259, kShort, {double(image.compression)}});
        set({262, kShort, {isMosaic ? 32803.0 : 34892.0}});
        set({277, kShort, {double(image.channels)}});
        set({284, kShort, {image.hasSeparatePlanes ? 2.0 : 1.0}});
        if (image.predictor != 1) set({317, kShort, {double(image.predictor)}});
        if (isMosaic)
        {
            set({33421, kShort, {2, 2}});
            set({33422, 1, {0, 1, 1, 2}});
        }

        std::vector<double> offsets;
        std::vector<double> sizes;
        for (const std::string& tile : EncodeTiles(image, isBigEndian_))
        {
            // The position must be taken before the tile is appended.
            offsets.push_back(static_cast<double>(file_.output.size()));
            sizes.push_back(static_cast<double>(tile.size()));
            file_.output += tile;
        }
        // A tile width of 0 means strips, which use other tag numbers for offsets, sizes and
        // height.
        const bool hasTiles = image.tileWidth != 0;
        set({std::uint16_t(hasTiles ? 324 : 273), kLong, offsets});
        set({std::uint16_t(hasTiles ? 325 : 279), kLong, sizes});
        if (hasTiles) set({322, kLong, {double(image.tileWidth)}});
        if (image.tileHeight) set({std::uint16_t(hasTiles ? 323 : 278), kLong, {double(image.tileHeight)}});

        // These come after the computed tags so that they can override them, and the tags of the
        // image have the last word.
        for (const DngTagValue& tag : moreTags)
            set(tag);
        for (const DngTagValue& tag : image.tags)
            set(tag);
        return WriteDirectory(tags);
    }

    std::string Finish(std::uint32_t firstDirectory)
    {
        ByteWriter link(isBigEndian_);
        link.Write(firstDirectory);
        // Replaces exactly four bytes, so positions noted earlier stay valid.
        return file_.output.replace(4, 4, link.output);
    }

private:
    std::uint32_t WriteDirectory(const std::map<std::uint16_t, DngTagValue>& tags)
    {
        // Collected apart from the file, because long values are appended to the file while the
        // entries are still being made.
        ByteWriter directory(isBigEndian_);
        directory.Write(static_cast<std::uint16_t>(tags.size()));
        for (const auto& [number, tag] : tags)
        {
            ByteWriter value(isBigEndian_);
            for (const double element : tag.numbers)
                value.WriteAs(tag.type, element);
            directory.Write(number);
            directory.Write(tag.type);
            directory.Write(static_cast<std::uint32_t>(tag.numbers.size()));
            // An entry has four bytes for its value. Two shorts fit and are stored in place; three
            // take 6 bytes, so they go into the file and the entry holds their position.
            if (value.output.size() > 4)
            {
                directory.Write(static_cast<std::uint32_t>(file_.output.size()));
                file_.output += value.output;
            }
            else
                directory.output += value.output + std::string(4 - value.output.size(), '\0');
        }
        // No further directory follows in the chain; other images are reached through tag 330.
        directory.Write(std::uint32_t{0});
        const auto position = static_cast<std::uint32_t>(file_.output.size());
        file_.output += directory.output;
        return position;
    }

    bool isBigEndian_;
    ByteWriter file_;
};

}  // namespace

DngTagValue::DngTagValue(std::uint16_t tag, const char* text)
    : tag(tag), type(2), numbers(text, text + std::strlen(text) + 1)
{
}

DngImage AddNoise(DngImage image)
{
    // The default seed gives the same noise on each run.
    std::minstd_rand random;
    const unsigned int range = 1U << image.bits;
    image.samples.resize(std::size_t{image.width} * image.height * image.channels);
    for (std::size_t i = 0; i < image.samples.size(); ++i)
        image.samples[i] =
            static_cast<std::uint16_t>((i * range / image.samples.size() + random() % 40) % range);
    return image;
}

std::string EncodeDng(const std::vector<DngImage>& images, bool isBigEndian)
{
    FileWriter writer(isBigEndian);
    std::vector<DngTagValue> tags{{50706, 1, {1, 4, 0, 0}}};
    std::vector<double> others;
    // The first image is the main one, so there must be at least one. The others are written
    // before it, since its directory lists their positions.
    for (std::size_t i = 1; i < images.size(); ++i)
        others.push_back(writer.Write(images[i], {}));
    if (!others.empty()) tags.push_back({330, kLong, others});
    return writer.Finish(writer.Write(images.front(), tags));
}

std::vector<std::uint16_t> DecodeColorsWithLibRaw(const std::string& file)
{
    LibRaw libraw;
    const auto& data = libraw.imgdata.rawdata;
    if (libraw.open_buffer(const_cast<char*>(file.data()), file.size()) != LIBRAW_SUCCESS ||
        libraw.unpack() != LIBRAW_SUCCESS || !data.color4_image)
        throw std::runtime_error("LibRaw cannot decode the file.");
    std::vector<std::uint16_t> samples;
    const std::size_t pixelCount = std::size_t{data.sizes.raw_width} * data.sizes.raw_height;
    // LibRaw keeps four values for each pixel, of which the first three are taken.
    for (std::size_t i = 0; i < pixelCount; ++i)
        samples.insert(samples.end(), data.color4_image[i], data.color4_image[i] + 3);
    return samples;
}

}  // namespace VykTest
