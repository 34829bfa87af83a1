/*
 * Compresses samples with CompressLosslessJpeg and expects LosslessJpegDecoder to give back the
 * same ones. A smooth ramp also has to come out small, which it does only with codes fitted to the
 * image.
 */
#include "Platform/LosslessJpeg.h"
#include "Platform/LosslessJpegEncoder.h"

#include <random>

#include <gtest/gtest.h>

namespace
{

using Samples = std::vector<std::uint16_t>;

Samples Decode(const std::vector<std::uint8_t>& jpeg)
{
    Vyk::LosslessJpegDecoder decoder(jpeg);
    Samples samples;
    for (int y = 0; y < decoder.GetHeight(); ++y)
    {
        const auto row = decoder.ReadRow();
        samples.insert(samples.end(), row.begin(), row.end());
    }
    return samples;
}

/// Each length of a difference is half as common as the one before, which asks for codes of 17 bits.
Samples MakeSkewedRow()
{
    Samples samples{0x8000};
    // Adds differences of 0, 1, 2, 4 and so on up to 32768, each the smallest that needs its
    // number of bits. Zero comes 24577 times, 1 comes 12289 times and 32768 once. The sums wrap
    // around at 16 bits.
    for (int bits = 0; bits <= 16; ++bits)
        for (int i = 0; i < (1 << (16 - bits)) * 3 / 8 + 1; ++i)
            samples.push_back(static_cast<std::uint16_t>(samples.back() + (1 << bits >> 1)));
    return samples;
}

TEST(LosslessJpegEncoder, KeepsEverySample)
{
    std::minstd_rand random;
    // Four components, 37 pixels wide, 50 rows.
    Samples noise(4 * 37 * 50);
    for (std::uint16_t& sample : noise)
        sample = static_cast<std::uint16_t>(random() >> 8);
    const Samples skewed = MakeSkewedRow();
    const struct
    {
        const char* name;
        Samples samples;
        int width;
        int components;
    } cases[] = {
        {"noise", noise, 37, 4},
        {"one sample", {7}, 1, 1},
        {"one code", Samples(60, 0x8000), 5, 3},
        {"largest differences", {0, 32768, 0, 32767, 0, 65535, 32767, 65535}, 4, 1},
        {"skewed", skewed, static_cast<int>(skewed.size()), 1},
    };
    for (const auto& [name, samples, width, components] : cases)
        EXPECT_EQ(Decode(Vyk::CompressLosslessJpeg(samples, width, components)), samples) << name;
}

TEST(LosslessJpegEncoder, FitsItsCodesToTheImage)
{
    // Neighbours differ by 100, also where the values wrap around at 65536, and 100 needs seven
    // bits. Eight bits for each of 8000 samples are 8000 bytes, which leaves 100 for the rest of
    // the file.
    Samples ramp(8000);
    for (std::size_t i = 0; i < ramp.size(); ++i)
        ramp[i] = static_cast<std::uint16_t>(i * 100);
    // One bit for the code, seven for the difference.
    EXPECT_LT(Vyk::CompressLosslessJpeg(ramp, 8000, 1).size(), 8100U);
}

}  // namespace
