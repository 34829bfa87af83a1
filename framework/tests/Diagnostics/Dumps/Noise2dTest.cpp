/*
 * Checks that the noise takes each value once along a row and repeats for equal seeds.
 */
#include <Vyk/Diagnostics/Dumps/Noise2d.h>

#include <set>

#include <gtest/gtest.h>

using Vyk::Noise2d;

TEST(Noise2d, HasEachValueOnceInARow)
{
    const Noise2d noise(7);
    std::set<int> values;
    for (int x = 0; x <= Noise2d::kMax; ++x)
        values.insert(noise.At(x, 3));
    EXPECT_EQ(values.size(), 65536u);
    EXPECT_EQ(*values.rbegin(), Noise2d::kMax);
}

TEST(Noise2d, DependsOnSeedAndPositionOnly)
{
    const Noise2d noise(7), same(7), other(8);
    int differences = 0;
    for (int i = -50; i < 50; ++i)
    {
        // Coordinates wrap at 65536, below zero too.
        EXPECT_EQ(noise.At(i, 2 * i), same.At(i + 65536, 2 * i - 65536));
        differences += noise.At(i, 2 * i) != other.At(i, 2 * i);
    }
    // Some of the 100 positions may agree by chance.
    EXPECT_GT(differences, 90);
}
