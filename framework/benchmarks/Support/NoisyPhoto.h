/*
 * Fills its samples on construction from a default-seeded generator, so each instance of one
 * sample type holds the same picture.
 */
#pragma once

#include <cstdint>
#include <random>
#include <vector>

/// Interlaced RGB samples of 24 megapixels: smooth colours with the noise of a sensor.
template <class Sample>
struct NoisyPhoto
{
    static constexpr int kWidth = 6000;
    static constexpr int kHeight = 4000;
    static constexpr int kRowSamples = 3 * kWidth;

    NoisyPhoto() : samples(std::size_t{kRowSamples} * kHeight)
    {
        // The largest sample is 119 + 99 + 7 = 225, or 58081 with the scale of 257, so neither
        // width wraps.
        constexpr int kScale = sizeof(Sample) == 1 ? 1 : 257;
        std::minstd_rand random;
        Sample* next = samples.data();
        for (int y = 0; y < kHeight; ++y)
            for (int x = 0; x < kRowSamples; ++x)
                *next++ = static_cast<Sample>((x / 150 + y / 40) * kScale + random() % (8 * kScale));
    }

    std::vector<Sample> samples;
};
