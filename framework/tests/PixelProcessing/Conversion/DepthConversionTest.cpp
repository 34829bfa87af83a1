/*
 * Checks conversions between 16-bit samples of a given bit depth, full-scale signed 16-bit samples
 * and bytes. Two helpers build one-row images from plain integers and read them back, so that a
 * test is mostly a table of inputs and results. The bit depth functions rewrite an image in place,
 * while ConvertImage writes into a second image that may be wider than the source. The last test
 * lets source and target buffers share one memory.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Support/LogCapture.h"

#include <bit>
#include <cstdint>
#include <vector>

#include <gtest/gtest.h>

namespace
{

/// The conversions only ask whether there are tools.
const auto* const kTools = std::bit_cast<const ImageTools*>(std::uintptr_t{1});

// Makes a one-row image with one column per value and writes the same values to every channel
// buffer. Sample must be the C++ type that matches the sample type, as nothing checks it. Values
// are cast, so 65535 stored as int16_t becomes -1 with the same bits.
template <class Sample>
VYKImageLocal MakeImage(Vyk::SampleType type, const std::vector<int>& samples,
                        Vyk::SampleLayout layout = Vyk::kSampleLayoutY)
{
    VYKImageLocal image(static_cast<int>(samples.size()), 1, type, layout);
    EXPECT_TRUE(VYKImage_Create(&image, ""));
    for (int plane = 0; plane < image.GetNbChannels(); ++plane)
        std::ranges::transform(samples, static_cast<Sample*>(image.GetChannelBufferAddress(plane)),
                               [](int sample) { return static_cast<Sample>(sample); });
    return image;
}

template <class Sample>
std::vector<int> GetSamples(const VYKImage& image, int plane = 0)
{
    const auto* const samples = static_cast<const Sample*>(image.GetChannelBufferAddress(plane));
    return {samples, samples + image.GetWidth()};
}

TEST(DepthConversion, ScalesEachPrecisionToFullScale)
{
    const VykTest::LogCapture log;
    // From 8 bits on, the highest level maps to 32767 and larger values stay there: at 12 bits,
    // 2048 * 32767 / 4095 = 16387.5 gives 16388. Four bits are multiplied by 2048, so 15 ends at
    // 30720. Fifteen bits pass unchanged, even when negative.
    const struct
    {
        unsigned int bits;
        std::vector<int> raw;
        std::vector<int> scaled;
    } cases[] = {
        {4, {0, 1, 15}, {0, 2048, 30720}},
        {8, {1, 128, 255, 256}, {128, 16448, 32767, 32767}},
        {12, {0, 1, 2048, 4095, 65535}, {0, 8, 16388, 32767, 32767}},
        {14, {8192, 16383}, {16385, 32767}},
        {15, {-5, 1234}, {-5, 1234}},
        {16, {1, 65535}, {0, 32767}},
    };
    for (const auto& [bits, raw, scaled] : cases)
    {
        VYKImageLocal image = MakeImage<std::int16_t>(Vyk::kSampleType16s, raw, Vyk::kSampleLayoutRGB_Planar);
        EXPECT_TRUE(ConvertBufferFromAnyTo16s(image, bits));
        EXPECT_EQ(GetSamples<std::int16_t>(image), scaled) << bits;
        // The third plane shows that the conversion does not stop after the first.
        EXPECT_EQ(GetSamples<std::int16_t>(image, 2), scaled) << bits;
    }
    EXPECT_EQ(log.Lines(), std::vector<std::string>());
}

TEST(DepthConversion, RoundsToThePrecision)
{
    // The divisor is 2^(15 - bits), with halves rounded up: at 12 bits, 4 / 8 gives 1 and 3 / 8
    // gives 0. The top is not limited to the highest level, so 32767 / 128 rounds to 256. Negative
    // samples become 0, also at 15 bits, where the others stay as they are.
    const std::pair<unsigned int, std::pair<std::vector<int>, std::vector<int>>> cases[] = {
        {8, {{32767, 32703, -1}, {256, 255, 0}}},
        {12, {{32764, 8, 4, 3}, {4096, 1, 1, 0}}},
        {15, {{1234, -5}, {1234, 0}}},
    };
    for (const auto& [bits, samples] : cases)
    {
        VYKImageLocal image = MakeImage<std::int16_t>(Vyk::kSampleType16s, samples.first);
        EXPECT_TRUE(ConvertBufferFrom16sToAny(image, bits));
        EXPECT_EQ(GetSamples<std::int16_t>(image), samples.second) << bits;
    }
}

TEST(DepthConversion, RefusesWhatHasNoSuchPrecision)
{
    const VykTest::LogCapture log;
    VYKImageLocal image = MakeImage<std::int16_t>(Vyk::kSampleType16s, {7}, Vyk::kSampleLayoutRGB_Planar);
    EXPECT_FALSE(ConvertBufferFromAnyTo16s(image, 17));
    // Sixteen bits are accepted as a source depth but not as a target depth.
    EXPECT_FALSE(ConvertBufferFrom16sToAny(image, 16));
    VYKImageLocal bytes = MakeImage<std::uint8_t>(Vyk::kSampleType8u, {7});
    EXPECT_FALSE(ConvertBufferFromAnyTo16s(bytes, 8));
    // One missing plane is enough to refuse the whole image.
    image.SetChannelBufferAddress(nullptr, 1);
    EXPECT_FALSE(ConvertBufferFromAnyTo16s(image, 14));
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{"ERROR ConvertBufferFromAnyTo16s: incorrect bitCount: 17.",
                                        "ERROR ConvertBufferFrom16sToAny: incorrect bitCount: 16.",
                                        "ERROR ConvertBufferFromAnyTo16s: Image must have 16-bit channel.",
                                        "ERROR ConvertBufferFromAnyTo16s: Image buffer is NULL."}));
}

TEST(DepthConversion, ConvertsBetweenBytesAnd16s)
{
    // Going down to bytes divides by 128 and drops the rest, so 127 gives 0 and 128 gives 1;
    // negative values give 0. The fifth target sample has no source and keeps its 9.
    const VYKImageLocal wide = MakeImage<std::int16_t>(Vyk::kSampleType16s, {-1, 127, 128, 32767});
    VYKImageLocal bytes = MakeImage<std::uint8_t>(Vyk::kSampleType8u, {9, 9, 9, 9, 9});
    EXPECT_TRUE(ConvertImage(kTools, &wide, &bytes));
    EXPECT_EQ(GetSamples<std::uint8_t>(bytes), (std::vector{0, 0, 1, 255, 9}));

    // Going up scales by 32767 / 255 and rounds: 2 becomes 257, not 256.
    const VYKImageLocal source = MakeImage<std::uint8_t>(Vyk::kSampleType8u, {1, 2, 255});
    VYKImageLocal target = MakeImage<std::int16_t>(Vyk::kSampleType16s, {0, 0, 0});
    EXPECT_TRUE(ConvertImage(kTools, &source, &target));
    EXPECT_EQ(GetSamples<std::int16_t>(target), (std::vector{128, 257, 32767}));

    // Read as signed, 40000 would be negative and end at 0. The sensor has three samples, so the
    // fourth byte is still the 255 written by the first conversion; the order of these calls
    // matters.
    const VYKImageLocal sensor = MakeImage<std::uint16_t>(Vyk::kSampleType16u, {30000, 40000, 65535});
    EXPECT_TRUE(ConvertImage(kTools, &sensor, &bytes));
    EXPECT_EQ(GetSamples<std::uint8_t>(bytes), (std::vector{117, 156, 255, 255, 9}));
    const VYKImageLocal halves = MakeImage<std::uint16_t>(Vyk::kSampleType16f, {30000});
    EXPECT_FALSE(ConvertImage(kTools, &halves, &bytes));
    VYKImageLocal floats = MakeImage<float>(Vyk::kSampleType32f, {0, 0, 0, 0});
    EXPECT_FALSE(ConvertImage(kTools, &wide, &floats));

    // Refused in turn: bytes to bytes, no tools, and a source wider than its target.
    EXPECT_FALSE(ConvertImage(kTools, &source, &bytes));
    EXPECT_FALSE(ConvertImage(nullptr, &source, &target));
    const VYKImageLocal larger = MakeImage<std::uint8_t>(Vyk::kSampleType8u, {1, 2, 3, 4});
    EXPECT_FALSE(ConvertImage(kTools, &larger, &target));
}

TEST(DepthConversion, ShrinksInPlaceUnlessRowsGrow)
{
    // The source rows are 4 bytes apart. With byte rows 2 or 4 apart, writing never gets ahead of
    // reading; with 8 the second target row would start beyond the source row it comes from, and
    // the call is refused.
    for (const int step : {2, 4, 8})
    {
        // Both buffers point here. The two extra samples make room for a second byte row at offset
        // 8.
        std::vector<std::int16_t> samples{128, 256, 384, 512, 0, 0};
        VYKBuffer wide(2, 2, Vyk::kSampleType16s, Vyk::kSampleLayoutY, 1, 4);
        VYKBuffer bytes(2, 2, Vyk::kSampleType8u, Vyk::kSampleLayoutY, 1, step);
        for (VYKBuffer* const buffer : {&wide, &bytes})
            buffer->SetChannelBufferAddress(samples.data(), 0);
        EXPECT_EQ(ConvertBuffer16sTo8u(kTools, &wide, &bytes), step <= 4);
        if (step > 4) continue;
        const auto* const result = reinterpret_cast<const std::uint8_t*>(samples.data());
        EXPECT_EQ((std::vector<int>{result[0], result[1], result[step], result[step + 1]}),
                  (std::vector{1, 2, 3, 4}));
    }
}

}  // namespace
