#pragma once

#include <ctime>

#include <gtest/gtest.h>

namespace VykTest
{

/// Expects that the work on all of an input takes about 16 times as long as on a 16th of it, however fast the
/// machine is. What grows with the square takes 256 times as long. The tolerance is for busy machines.
template <class Work>
void ExpectLinearTime(int size, const Work& work, int tolerance = 5)
{
    constexpr int kParts = 16;
    const auto measure = [&](int count) {
        const std::clock_t start = std::clock();
        work(count);
        return std::clock() - start;
    };
    const std::clock_t part = measure(size / kParts);
    EXPECT_LT(measure(size), part * kParts * tolerance);
}

}  // namespace VykTest
