/*
 * Encodes DNG images in memory and reads them back through dng_info, dng_ifd and ReadImage. The
 * tests go through Decode, which parses the file, checks the main image, decodes it into planes
 * and interlaces them, so that the result compares directly with the samples that were encoded.
 * Sample files are compared with what LibRaw makes of them. Damaged files may fail with a
 * dng_exception and with no other exception.
 */
#include "Platform/Dng/DngError.h"
#include "Platform/Dng/DngHost.h"
#include "Platform/Dng/DngInfo.h"
#include "Platform/Dng/DngPixelBuffer.h"
#include "Platform/Dng/DngStream.h"
#include "Support/DngFile.h"
#include "Support/RawPixels.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <cstring>
#include <map>

#include <gtest/gtest.h>

using VykTest::DngImage;
using VykTest::EncodeDng;

namespace
{

// Keeps a reference, so the string must outlive the stream. Decode holds its file for the whole
// call.
class MemoryStream : public dng_stream
{
public:
    explicit MemoryStream(const std::string& data) : data_(data) {}

protected:
    std::uint64_t DoGetLength() override { return data_.size(); }
    void DoRead(void* data, std::uint32_t count, std::uint64_t offset) override
    {
        std::memcpy(data, data_.data() + offset, count);
    }

private:
    const std::string& data_;
};

/// The main image, interlaced.
std::vector<std::uint16_t> Decode(const std::string& file)
{
    MemoryStream stream(file);
    const dng_info info(stream);
    const dng_ifd& ifd = info.GetMainIFD();
    // Runs before the sizes in the file decide how much memory is allocated.
    ifd.CheckImage(stream);

    // Widened before the multiplication, so that the product is computed in std::size_t.
    const std::size_t planeSize = std::size_t{ifd.fImageWidth} * ifd.fImageLength;
    const std::size_t planeCount = ifd.fSamplesPerPixel;
    std::vector<std::uint16_t> planes(planeSize * planeCount);
    dng_pixel_buffer buffer{.width = ifd.fImageWidth,
                            .height = ifd.fImageLength,
                            .planeCount = ifd.fSamplesPerPixel,
                            .rowStep = ifd.fImageWidth};
    // The planes lie one behind the other without gaps: in an image of 33x21, plane 1 starts at
    // sample 693.
    for (std::size_t i = 0; i < planeCount; ++i)
        buffer.planes[i] = &planes[i * planeSize];
    dng_host host;
    ifd.ReadImage(host, stream, buffer);

    std::vector<std::uint16_t> samples(planes.size());
    // Sample i belongs to plane i % planeCount and pixel i / planeCount. With three planes of 693
    // samples, sample 4 is planes[693 + 1], the second pixel of plane 1.
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] = planes[i % planeCount * planeSize + i / planeCount];
    return samples;
}

// The size 33x21 leaves partial tiles: of tiles 16 wide, the third column holds one pixel, and of
// strips of 5 rows, the fifth holds one row. The first form is also the one whose tags
// TakesNoDamagedTagForAnAbsentOne damages.
const std::vector<DngImage> kForms = {
    {.width = 30, .height = 20},
    {.width = 33, .height = 21, .bits = 12, .tileHeight = 5},
    {.width = 33, .height = 21, .bits = 14, .tileWidth = 16, .tileHeight = 16},
    {.width = 33, .height = 21, .bits = 10, .tileWidth = 48, .tileHeight = 32, .cutsTiles = true},
    {.width = 33, .height = 21, .channels = 3, .bits = 8, .tileHeight = 8, .hasSeparatePlanes = true},
    {.width = 700, .height = 900},
    {.width = 33, .height = 21, .bits = 12, .compression = 7, .tileHeight = 5},
    {.width = 40, .height = 21, .compression = 7, .tileWidth = 32, .tileHeight = 16, .jpegComponents = 2},
    {.width = 40,
     .height = 21,
     .bits = 14,
     .compression = 7,
     .tileWidth = 32,
     .tileHeight = 16,
     .cutsTiles = true},
    {.width = 33, .height = 21, .channels = 3, .compression = 7, .tileWidth = 32, .tileHeight = 16},
    {.width = 33, .height = 21, .bits = 8, .compression = 8, .predictor = 2, .tileHeight = 7},
    {.width = 33, .height = 21, .compression = 8, .tileWidth = 16, .tileHeight = 16},
    {.width = 33, .height = 21, .compression = 32946, .predictor = 2},
    {.width = 33, .height = 21, .compression = 8, .predictor = 34892, .tileWidth = 16, .tileHeight = 16},
    {.width = 33, .height = 21, .channels = 3, .compression = 8, .predictor = 34893, .tileHeight = 4},
    {.width = 33, .height = 21, .channels = 3, .compression = 8, .predictor = 2, .hasSeparatePlanes = true},
};

std::string Describe(const DngImage& form)
{
    return "compression " + std::to_string(form.compression) + ", " + std::to_string(form.bits) + " bits, " +
           std::to_string(form.channels) + " channels, tiles of " + std::to_string(form.tileWidth) + "x" +
           std::to_string(form.tileHeight);
}

TEST(DngImage, GivesBackTheSamplesOfAllForms)
{
    for (const DngImage& form : kForms)
        for (const bool isBigEndian : {false, true})
        {
            SCOPED_TRACE(Describe(form));
            const DngImage image = AddNoise(form);
            EXPECT_EQ(Decode(EncodeDng({image}, isBigEndian)), image.samples);
        }
}

TEST(DngImage, PutsInterleavedRowsInTheirPlaces)
{
    // Each list is the order in which the rows are stored: first those that are multiples of the
    // count, then those one further, and so on. With 5, rows 0 and 5 come first, then 1 and 6,
    // then 2, 3 and 4. With 9, more than there are rows, the order stays as it is.
    const std::pair<double, std::vector<std::uint16_t>> passes[] = {{2, {0, 2, 4, 6, 1, 3, 5}},
                                                                    {3, {0, 3, 6, 1, 4, 2, 5}},
                                                                    {5, {0, 5, 1, 6, 2, 3, 4}},
                                                                    {9, {0, 1, 2, 3, 4, 5, 6}}};
    for (const auto& [count, rows] : passes)
    {
        // Each row is one sample that holds its own row number, so a correct result counts from 0
        // to 6. Tiles of two rows also cross from one pass into the next.
        const DngImage image{
            .width = 1, .height = 7, .tileHeight = 2, .samples = rows, .tags = {{50975, 3, {count}}}};
        EXPECT_EQ(Decode(EncodeDng({image})), (std::vector<std::uint16_t>{0, 1, 2, 3, 4, 5, 6})) << count;
    }
}

TEST(DngImage, DecodesTheSamplesOfOthersAsLibRawDoes)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    for (const char* name :
         {"canon-eos-r5-crop-256x172.dng", "canon-kiss-x4-magic-lantern.dng", "testcam-32x32.dng"})
    {
        const std::string file = VykTest::ReadFile(VykTest::Sample(std::string("dng/") + name));
        EXPECT_EQ(Decode(file), VykTest::DecodeWithLibRaw(file).samples) << name;
    }
}

TEST(DngImage, DecodesLossyDataAsLibRawDoes)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const std::string file = VykTest::ReadFile(VykTest::Sample("dng/lossy-linear-256x168.dng"));
    const std::vector<std::uint16_t> samples = Decode(file);
    const std::vector<std::uint16_t> expected = VykTest::DecodeColorsWithLibRaw(file);
    ASSERT_EQ(samples.size(), expected.size());

    // LibRaw takes them for sRGB values and makes them linear.
    std::map<std::uint16_t, std::uint16_t> linear;
    // The values differ by a curve, so only the mapping is checked: the first pair for a sample is
    // kept, and each later occurrence of that sample must meet the same LibRaw value.
    for (std::size_t i = 0; i < samples.size(); ++i)
        ASSERT_EQ(linear.try_emplace(samples[i], expected[i]).first->second, expected[i]) << i;
    // An image of few distinct values would pass the loop without proving much.
    EXPECT_GT(linear.size(), 50);
}

TEST(DngImage, RefusesDamagedFiles)
{
    for (const DngImage& form : kForms)
    {
        SCOPED_TRACE(Describe(form));
        // Decoding the large form again for each damaged byte would take too long.
        if (form.width > 100) continue;
        const std::string file = EncodeDng({AddNoise(form)});
        // A cut that loses only the last four bytes or fewer is not required to throw.
        const std::size_t lastLink = file.size() - 4;
        for (std::size_t size = 0; size < lastLink; size += 61)
            EXPECT_THROW(Decode(file.substr(0, size)), dng_exception) << size;
        // The last 250 bytes, where the directory is expected, are damaged one by one, the data
        // before them only at every 97th byte.
        const std::size_t directory = file.size() - 250;
        for (std::size_t i = 0; i < file.size(); i += i < directory ? 97 : 1)
            for (const char value : {'\x00', '\x01', '\x7F', '\xFF'})
            {
                std::string damaged = file;
                damaged[i] = value;
                // Damage to a sample can still decode, so both outcomes pass, but another type of
                // exception fails the test.
                try
                {
                    Decode(damaged);
                }
                catch (const dng_exception&)
                {
                }
            }
    }
}

TEST(DngImage, TakesNoDamagedTagForAnAbsentOne)
{
    for (const int tag : {258, 259, 277})
        for (const int damagedByte : {2, 4})
        {
            std::string file = EncodeDng({AddNoise(kForms.front())});
            // A little-endian entry: tag, type 3, count 1. The cast keeps the low byte of the tag
            // and the 1 after it is the high byte, as 258 is 256 + 2.
            const std::string entry{static_cast<char>(tag), 1, 3, 0, 1, 0, 0, 0};
            // Searching from the end meets the directory before a chance match in the noise.
            const std::size_t position = file.rfind(entry);
            ASSERT_NE(position, std::string::npos) << tag;
            file[position + damagedByte] = damagedByte == 2 ? 99 : 0;  // the type or the count
            EXPECT_THROW(Decode(file), dng_exception) << tag;
        }
}

}  // namespace
