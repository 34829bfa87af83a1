/*
 * Checks pixel conversion between sample types and channel layouts, mainly by comparing the
 * library with a slow loop that looks channels up by name. TestImage owns the bytes and hands out
 * non-owning views, and ForEachPair runs a check over the combinations of types and layouts. The
 * PixelConversion tests cover whole images, in-place work, smaller sources, casts and shared
 * views. The ImageFormatConversion tests cover a second interface with its own rules on which
 * layouts go together, and with row sizes that may be negative.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Conversion/ImageFormatConversion.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>

#include "PixelProcessing/Conversion/SampleConversion.h"
#include "Support/LogCapture.h"

#include <cstdlib>
#include <cstring>
#include <limits>
#include <memory>
#include <vector>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

/// "RGBA" from "SampleLayoutRGBA_Planar".
std::string Channels(SampleLayout layout)
{
    // A name without an underscore, such as SampleLayoutY, makes find return npos, and substr then
    // keeps the whole rest.
    const std::string name = ToString(layout).substr(std::strlen("SampleLayout"));
    return name.substr(0, name.find('_'));
}

// Layouts convert into each other when they belong to one family. RGBG and CMYK each stand alone;
// what is left, with or without alpha and in any channel order, counts as colour.
std::string FamilyOf(SampleLayout layout)
{
    const std::string channels = Channels(layout);
    if (channels == "Y" || channels == "YA") return "gray";
    return channels == "RGBG" || channels == "CMYK" ? channels : "colour";
}

/// An image in memory of its own, all of it filled with changing bytes.
struct TestImage
{
    // The defaults below build on one another in order of declaration: stride needs the sample
    // size, planes, channels and gap, and memory needs the stride. Moving a member up would read
    // values that are not set yet.
    SampleType type;
    SampleLayout layout;
    int width, height;
    int gap = 12;  ///< bytes between rows
    int sampleBytes = GetNumBitsOfSampleType(type) / 8;
    int planes = GetNumPlanesOfSampleLayout(layout);
    int channels = GetNumChannelsOfSampleLayout(layout);
    // A row of 5 RGB pixels of 16 bits with a gap of 12 takes 2 * 3 * 5 + 12 = 42 bytes
    // interlaced, and 2 * 5 + 12 = 22 bytes in each plane when planar.
    int stride = sampleBytes * (planes == 1 ? channels : 1) * width + gap;
    // The bytes start as zero, which tests that never call Fill may rely on. Copying a TestImage
    // copies its pixels too.
    std::vector<std::vector<std::byte>> memory{
        static_cast<std::size_t>(planes), std::vector<std::byte>(static_cast<std::size_t>(stride) * height)};

    // The same seed and size give the same bytes, so failures can be repeated. Row gaps are filled
    // as well, which lets a comparison of the whole memory notice writes between rows.
    void Fill(unsigned seed)
    {
        for (auto& plane : memory)
            for (std::size_t i = 0; i < plane.size(); ++i)
            {
                seed = seed * 1664525u + 1013904223u;
                // Floats of moderate size: the exponent byte stays near that of 1.0.
                const bool top = type == kSampleType32f && i % 4 == 3;
                // Byte 3 of a float is its top byte in little-endian order. With 0x3E or 0x3F
                // there, values run from 0.125 to just under 2, never infinite or NaN. Counting by
                // i works across rows because float strides are multiples of 4.
                plane[i] = static_cast<std::byte>(top ? 0x3E + (seed >> 31) : seed >> 24);
            }
    }
    // Interlaced images keep their channels side by side in one plane; planar ones use the channel
    // as the plane index.
    std::byte* Sample(int x, int y, int channel)
    {
        return planes == 1 ? &memory[0][y * stride + (x * channels + channel) * sampleBytes]
                           : &memory[channel][y * stride + x * sampleBytes];
    }
    // The view points into memory without owning it, so the TestImage must outlive it.
    PixelData View()
    {
        void* addresses[4] = {};
        for (int plane = 0; plane < planes; ++plane)
            addresses[plane] = memory[plane].data();
        return PixelData(PixelData::NoOwnerShipTag(), addresses, planes, type, layout, width, height, stride);
    }
};

/// Converts by the names of the channels, one sample at a time.
void ConvertPlainly(TestImage& from, TestImage& to)
{
    // This loop is the yardstick for the library, so it handles one sample per call, with no
    // blocks or shortcuts. It covers the size of the source and leaves gaps in the target
    // untouched.
    const std::string fromNames = Channels(from.layout), toNames = Channels(to.layout);
    for (int y = 0; y < from.height; ++y)
        for (int x = 0; x < from.width; ++x)
            for (int c = 0; c < to.channels; ++c)
            {
                const bool byPosition = fromNames == toNames;  // RGBG names one channel twice
                // From RGB to BGR, target channel 0 is B, found at index 2. By name, the second G
                // of RGBG would be found at index 1, hence the copy by position for equal names.
                const std::size_t source = byPosition ? c : fromNames.find(toNames[c]);
                // A channel the source lacks, such as A, gets the opaque value of the target type.
                // Channels the target lacks are never asked for and drop out.
                if (source == std::string::npos)
                    std::memcpy(to.Sample(x, y, c), OpaqueSample(to.type), to.sampleBytes);
                else
                    GetSampleConverter(from.type, to.type)(from.Sample(x, y, source), to.Sample(x, y, c), 1);
            }
}

// Enumerators are taken to run from 1 to these limits without holes. A new type or layout needs a
// higher limit here and a new count in the first test.
constexpr int kTypes = 7, kLayouts = 15;

/// Each pair of layouts meets rows with gaps and without.
int GapFor(SampleType type) { return type % 2 * 12; }

// Calls the function for 49 type pairs times 225 layout pairs, 11025 times in all, so the work in
// each call has to stay small.
template <class Function>
void ForEachPair(Function&& function)
{
    for (int fromType = 1; fromType <= kTypes; ++fromType)
        for (int toType = 1; toType <= kTypes; ++toType)
            for (int from = 1; from <= kLayouts; ++from)
                for (int to = 1; to <= kLayouts; ++to)
                    function(SampleType(fromType), SampleLayout(from), SampleType(toType), SampleLayout(to));
}

}  // namespace

TEST(PixelConversion, EveryTypeAndLayoutPairEqualsThePlainLoop)
{
    const VykTest::LogCapture log;
    int converted = 0;
    ForEachPair([&](SampleType fromType, SampleLayout fromLayout, SampleType toType, SampleLayout toLayout) {
        // Now and then an image wider than the block in which pixels are converted.
        const int width = (fromLayout * 5 + toLayout + toType) % 23 == 0 ? 2051 : 5;
        // Both images use the gap of the source type, so rows are either packed on both sides or
        // padded on both.
        TestImage source{fromType, fromLayout, width, 3, GapFor(fromType)};
        TestImage target{toType, toLayout, width, 3, GapFor(fromType)};
        source.Fill(fromLayout * 100 + toLayout);
        target.Fill(7);
        // Copied before the conversion: bytes that must not change, such as the gaps or the target
        // of a refused pair, are compared with their old values.
        TestImage expected = target;

        PixelData view = target.View();
        const bool grayIntoPlanes =
            fromType == toType && fromLayout == kSampleLayoutY && toLayout == kSampleLayoutRGB_Planar;
        const bool fits = FamilyOf(fromLayout) == FamilyOf(toLayout);
        const bool result = ConvertPixelData(source.View(), view);
        // Gray into RGB planes of the same type succeeds although the families differ. Its pixels
        // are not compared below, only the result.
        ASSERT_EQ(result, fits || grayIntoPlanes) << fromLayout << " to " << toLayout;
        if (fits) ConvertPlainly(source, expected);
        ASSERT_TRUE(grayIntoPlanes || target.memory == expected.memory)
            << fromType << ' ' << fromLayout << " to " << toType << ' ' << toLayout;
        converted += result;
    });
    // Families of 8, 3, 2 and 2 layouts give 64 + 9 + 4 + 4 = 81 pairs that fit, for each of 49
    // type pairs. The 7 are gray into RGB planes, once per type.
    EXPECT_EQ(converted, 49 * 81 + 7);
    // Pairs of layouts that do not fit are refused without a log line.
    EXPECT_EQ(log.Lines(), std::vector<std::string>());
}

TEST(PixelConversion, LargeImagesReturnFromPlanesAtAnyAddress)
{
    // An image plane takes 2,999,000 samples, so each stretch of kPlane leaves 1000 spare and a
    // shift of 5 stays inside.
    constexpr int kWidth = 2999, kHeight = 1000, kPlane = 3'000'000;
    TestImage source{kSampleType16u, kSampleLayoutRGB_Interlaced, kWidth, kHeight, 0};
    source.Fill(1);
    // The block holds three planes and then the interlaced copy, which is as large as all three.
    // Its 36,000,000 bytes are a multiple of 64, as aligned_alloc expects, and free has to release
    // it.
    const std::unique_ptr<std::uint16_t[], decltype(&std::free)> memory(
        static_cast<std::uint16_t*>(std::aligned_alloc(64, 6 * kPlane * sizeof(std::uint16_t))), std::free);
    // Without a shift every buffer starts on a 64-byte boundary, because kPlane samples are a
    // multiple of 64 bytes. Five samples move all of them 10 bytes off it.
    for (const int shift : {0, 5})
    {
        void* planes[] = {&memory[shift], &memory[kPlane + shift], &memory[2 * kPlane + shift]};
        void* pixels[] = {&memory[3 * kPlane + shift]};
        PixelData planar(PixelData::NoOwnerShipTag(), planes, 3, kSampleType16u, kSampleLayoutRGB_Planar,
                         kWidth, kHeight, 2 * kWidth);
        PixelData interlaced(PixelData::NoOwnerShipTag(), pixels, 1, source.type, source.layout, kWidth,
                             kHeight, source.stride);
        ASSERT_TRUE(ConvertPixelData(source.View(), planar));
        ASSERT_TRUE(ConvertPixelData(planar, interlaced));
        // The source has no gaps, so the round trip must restore its memory byte for byte.
        EXPECT_EQ(std::memcmp(pixels[0], source.memory[0].data(), source.memory[0].size()), 0) << shift;
    }
}

TEST(PixelConversion, ConvertsInPlaceWhenPixelsDoNotGrow)
{
    ForEachPair([&](SampleType fromType, SampleLayout fromLayout, SampleType toType, SampleLayout toLayout) {
        TestImage source{fromType, fromLayout, 1500, 2, GapFor(fromType)};
        TestImage target{toType, toLayout, 1500, 2, GapFor(fromType)};
        // Both gaps are equal, so comparing strides compares the bytes of a row. Growing rows,
        // such as 8 to 16 bits, are left out here, as are changes in the number of planes.
        if (FamilyOf(fromLayout) != FamilyOf(toLayout) || source.planes != target.planes ||
            source.stride < target.stride)
            return;
        source.Fill(3);
        target.Fill(3);
        // The expected pixels have to be made first, because the in-place conversion overwrites
        // the source.
        ConvertPlainly(source, target);

        void* planes[4] = {};
        for (int plane = 0; plane < source.planes; ++plane)
            planes[plane] = source.memory[plane].data();
        // This view has the target's type and layout but the source's memory and stride, so every
        // row starts where it did before and may leave unused bytes at its end.
        PixelData inPlace(PixelData::NoOwnerShipTag(), planes, source.planes, toType, toLayout, 1500, 2,
                          source.stride);
        ASSERT_TRUE(ConvertPixelData(source.View(), inPlace));
        const int rowBytes = target.stride - target.gap;
        // Rows are compared one by one without their gaps, since the two strides can differ.
        for (int plane = 0; plane < source.planes; ++plane)
            for (int y = 0; y < 2; ++y)
                ASSERT_EQ(std::memcmp(&source.memory[plane][y * source.stride],
                                      &target.memory[plane][y * target.stride], rowBytes),
                          0)
                    << fromType << ' ' << fromLayout << " to " << toType << ' ' << toLayout;
    });
}

TEST(PixelConversion, PutsASmallerSourceIntoTheCorner)
{
    TestImage source{kSampleType8u, kSampleLayoutY, 4, 4};
    // The target is not filled, so samples outside the corner must still be zero afterwards.
    TestImage target{kSampleType16u, kSampleLayoutY, 8, 8};
    source.Fill(1);
    PixelData view = target.View();
    ASSERT_TRUE(ConvertPixelData(source.View(), view));
    const auto value = std::to_integer<int>(*source.Sample(3, 3, 0));
    // Bytes widen by 257, which takes 255 to 65535. Column 4 is the first without a source and
    // stays 0.
    EXPECT_EQ(*reinterpret_cast<std::uint16_t*>(target.Sample(3, 3, 0)), value * 257);
    EXPECT_EQ(*reinterpret_cast<std::uint16_t*>(target.Sample(4, 3, 0)), 0);

    const VykTest::LogCapture log;
    PixelData small = source.View();
    // The other direction fails: a target smaller than its source is refused and logged, not
    // cropped.
    EXPECT_FALSE(ConvertPixelData(target.View(), small));
    EXPECT_EQ(log.Lines().at(0), "ERROR Vyk::ConvertPixelData: Input/Output size are incompatible ");
}

TEST(PixelConversion, CastsKeepTheNumbers)
{
    TestImage source{kSampleType16s, kSampleLayoutRGB_Interlaced, 3, 2};
    TestImage target{kSampleType32f, kSampleLayoutBGR_Interlaced, 3, 2};
    source.Fill(9);
    PixelData view = target.View();
    ASSERT_TRUE(CastPixelData(source.View(), view));
    // Index 2 is B in the source and R in the target, yet the same number is expected: a cast goes
    // by position, does not reorder channels and does not scale to the target's range.
    EXPECT_EQ(*reinterpret_cast<float*>(target.Sample(2, 1, 2)),
              static_cast<float>(*reinterpret_cast<std::int16_t*>(source.Sample(2, 1, 2))));

    const VykTest::LogCapture log;
    PixelData back = source.View();
    // Casting from float back to 16 bits is refused.
    EXPECT_FALSE(CastPixelData(target.View(), back));
    EXPECT_EQ(log.Lines().at(0),
              "ERROR Vyk::CastPixelData: invalid cast given input sample types (src: "
              "SampleType32f, dst:SampleType16s)");
}

TEST(PixelConversion, ViewsShareOrConvert)
{
    TestImage source{kSampleType8u, kSampleLayoutRGB_Planar, 3, 2};
    source.Fill(5);
    const PixelData pixels = source.View();
    // An equal sample type returns the same buffer, so nothing is copied; another type brings
    // converted samples in a buffer of its own.
    EXPECT_EQ(PixelDataViewAs(pixels, kSampleType8u)->Buffer(2), pixels.Buffer(2));
    const auto converted = PixelDataViewAs(pixels, kSampleType16u);
    EXPECT_EQ(*static_cast<const std::uint16_t*>(converted->Buffer(2)),
              257 * std::to_integer<int>(*source.Sample(0, 0, 2)));

    VYKImage image;
    ASSERT_TRUE(VYKImage_Create(&image, 4, 3, kSampleType8u, kSampleLayoutY, nullptr, ""));
    static_cast<std::uint8_t*>(image.GetChannelBufferAddress(0))[0] = 255;
    EXPECT_EQ(VYKImageViewAs(image, kSampleType8u)->GetChannelBufferAddress(0),
              image.GetChannelBufferAddress(0));
    // For signed 16 bits the full scale 255 becomes 32767.
    const auto wide = VYKImageViewAs(image, kSampleType16s);
    EXPECT_EQ(*static_cast<const std::int16_t*>(wide->GetChannelBufferAddress(0)), 32767);
}

TEST(ImageFormatConversion, ChannelCountsDecide)
{
    struct Case
    {
        SampleType fromType;
        SampleLayout from;
        SampleType toType;
        SampleLayout to;
        const char* message;  // null when it converts
    };
    const char* refused = "ERROR ConvertImageFormat - failed interlacing buffers";
    // The rules differ from those of ConvertPixelData: gray may become RGBA and CMYK may become
    // RGB, while 32-bit integers are refused even without any change. Alpha can be dropped from YA
    // but not added to Y.
    const Case cases[] = {
        {kSampleType8u, kSampleLayoutY, kSampleType16u, kSampleLayoutRGBA_Interlaced, nullptr},
        {kSampleType8u, kSampleLayoutCMYK_Interlaced, kSampleType8u, kSampleLayoutRGB_Planar, nullptr},
        {kSampleType16x, kSampleLayoutYA_Planar, kSampleType8u, kSampleLayoutY, nullptr},
        {kSampleType8u, kSampleLayoutY, kSampleType8u, kSampleLayoutYA_Planar, refused},
        {kSampleType32s, kSampleLayoutY, kSampleType32s, kSampleLayoutY, refused},
        {kSampleType8u, kSampleLayoutRGBA_Planar, kSampleType8u, kSampleLayoutRGBG_Planar,
         "ERROR ConvertImageFormat - Failed initializing interlacing parameters for output"},
    };
    for (const Case& c : cases)
    {
        VYKImage source, target;
        ASSERT_TRUE(VYKImage_Create(&source, 3, 2, c.fromType, c.from, nullptr, ""));
        ASSERT_TRUE(VYKImage_Create(&target, 3, 2, c.toType, c.to, nullptr, ""));
        // Created after the images and anew for each case, so the lines compared belong to this
        // one conversion.
        const VykTest::LogCapture log;
        EXPECT_EQ(ConvertImageFormat(&source, &target), c.message == nullptr) << c.from << " to " << c.to;
        EXPECT_EQ(log.Lines(), c.message ? std::vector<std::string>{c.message} : std::vector<std::string>{});
    }
}

TEST(ImageFormatConversion, TakesBottomUpBitmapsAlsoOfOneMemory)
{
    // Rows are packed, so stepping one row up or down is a step of 120 bytes in either direction.
    constexpr int width = 40, height = 9, rowSize = 3 * width;
    struct View
    {
        int first;  ///< row in memory
        bool isBottomUp;
        SampleLayout layout;
    };
    const auto view = [](std::vector<std::uint8_t>& memory, const View& v) {
        VYKBuffer buffer(width, height, kSampleType8u, v.layout, 0, v.isBottomUp ? -rowSize : rowSize);
        // A bottom-up view starts at its last row in memory and walks back with a negative row
        // size: with first = 9 its top row is memory row 17.
        buffer.SetChannelBufferAddress(&memory[(v.first + (v.isBottomUp ? height - 1 : 0)) * rowSize], 0);
        return buffer;
    };
    const VykTest::LogCapture log;
    // The source fills the middle 9 of 27 rows. Distances of 9 either way put the target right
    // next to it, smaller ones make both overlap, and 0 makes them the same rows, possibly in
    // opposite order.
    for (const int distance : {-height, -3, -1, 0, 1, 4, height})
        for (const bool isFromBottomUp : {false, true})
            for (const bool isToBottomUp : {false, true})
                for (const SampleLayout layout : {kSampleLayoutRGB_Interlaced, kSampleLayoutBGR_Interlaced})
                {
                    const View from{height, isFromBottomUp, kSampleLayoutRGB_Interlaced};
                    const View to{height + distance, isToBottomUp, layout};
                    std::vector<std::uint8_t> memory(3 * height * rowSize);
                    for (std::size_t i = 0; i < memory.size(); ++i)
                        memory[i] = static_cast<std::uint8_t>(i * i / 7);
                    // The expected bytes are built while memory still holds the source. They are
                    // read from memory, not from expected, where overlapping rows may already be
                    // replaced.
                    std::vector<std::uint8_t> expected = memory;
                    for (int y = 0; y < height; ++y)
                        for (int x = 0; x < rowSize; ++x)
                        {
                            const int fromRow = from.first + (isFromBottomUp ? height - 1 - y : y);
                            const int toRow = to.first + (isToBottomUp ? height - 1 - y : y);
                            // Swapping R and B mirrors each group of three: x = 3, 4, 5 go to 5,
                            // 4, 3.
                            const int sample = layout == from.layout ? x : x / 3 * 3 + 2 - x % 3;
                            expected[toRow * rowSize + sample] = memory[fromRow * rowSize + x];
                        }
                    const VYKBuffer source = view(memory, from);
                    VYKBuffer target = view(memory, to);
                    EXPECT_TRUE(ConvertImageFormat(&source, &target));
                    // Comparing all the memory also catches writes outside the target's rows.
                    EXPECT_EQ(memory, expected) << distance << isFromBottomUp << isToBottomUp << layout;
                }
}

TEST(ImageFormatConversion, RefusesBottomUpRowsThatOverlap)
{
    std::vector<std::uint8_t> memory(100);
    // A row holds 10 bytes, so a row size below 10 in either direction makes the two rows share
    // bytes.
    VYKBuffer source(10, 2, kSampleType8u, kSampleLayoutY, 0, 10), target = source;
    source.SetChannelBufferAddress(&memory[0], 0);
    // Starting in the middle leaves room for rows that run backwards.
    target.SetChannelBufferAddress(&memory[50], 0);
    const VykTest::LogCapture log;
    // The smallest int is a case of its own, because its negation does not fit an int.
    for (const int rowSize : {-1, -9, std::numeric_limits<int>::min()})
    {
        target.SetRowByteSize(rowSize);
        // The bad row size is refused on the target as well as on the source.
        EXPECT_FALSE(ConvertImageFormat(&source, &target)) << rowSize;
        EXPECT_FALSE(ConvertImageFormat(&target, &source)) << rowSize;
    }
}

TEST(ImageFormatConversion, FillsTheFourthChannelWithTheSourcesFullScale)
{
    VYKImage source, target;
    ASSERT_TRUE(VYKImage_Create(&source, 1, 1, kSampleType8u, kSampleLayoutBGR_Interlaced, nullptr, ""));
    const std::uint8_t pixel[] = {1, 2, 3};
    std::memcpy(source.GetChannelBufferAddress(0), pixel, 3);
    // The target was never created; the call itself gives it a size, format and buffer.
    ASSERT_TRUE(InterlacingImageToImage(&source, &target, kSampleType16x, kSampleLayoutRGBA_Interlaced));
    const auto* result = static_cast<const std::uint16_t*>(target.GetChannelBufferAddress(0));
    // R is the third sample in BGR order, so the first result comes from 3.
    EXPECT_EQ(result[0], ConvertSample<VYKPixel16x>(std::uint8_t{3}).bits);
    EXPECT_EQ(result[3], 32896);

    // Going through three planes drops the fourth channel, so the next call has to fill it again,
    // this time from a 16x source. The value is now 32768 instead of 32896: it depends on the
    // source type, as the target type is the same.
    ASSERT_TRUE(InterlacingImageToImage(&target, &source, kSampleType16x, kSampleLayoutRGB_Planar));
    ASSERT_TRUE(InterlacingImageToImage(&source, &target, kSampleType16x, kSampleLayoutRGBA_Planar));
    EXPECT_EQ(*static_cast<const std::uint16_t*>(target.GetChannelBufferAddress(3)), 32768);
}
