/*
 * Fills the table with normally distributed samples, made in pairs from a uniform generator with a
 * fixed seed.
 */
#include "Foundation/KernelProcessing/GaussianTable.h"

#include <Vyk/Foundation/KernelProcessing/UniformDistribution.h>

#include <cmath>

namespace Vyk::Foundation::KernelProcessing
{

std::vector<float> MakeGaussianTable()
{
    constexpr std::size_t kCount = 8192;
    UniformDistribution uniform(1344240004);
    std::vector<float> samples;
    samples.reserve(kCount);

    // The polar method.
    while (samples.size() < kCount)
    {
        const double a = 2.0 * uniform.Next() - 1;
        const double b = 2.0 * uniform.Next() - 1;
        const double s = b * b + a * a;
        // Points outside the unit circle are drawn again, as are those near its centre, where
        // log(s) / s grows without bound.
        if (s >= 1.0 || s <= 0.0001) continue;
        const double factor = std::sqrt(std::log(s) * -2.0 / s);
        samples.push_back(static_cast<float>(a * factor));
        samples.push_back(static_cast<float>(b * factor));
    }
    return samples;
}

}  // namespace Vyk::Foundation::KernelProcessing
