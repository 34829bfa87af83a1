#pragma once

#include <cstdint>

namespace Vyk::Foundation::KernelProcessing
{

/// Numbers from 0 to 1 for any seed but 0. The generator is weak, but hosts rely on its very numbers.
class UniformDistribution
{
public:
    explicit UniformDistribution(std::uint32_t seed) : state_(seed) {}

    float Next()
    {
        const float value = (static_cast<float>(state_) - 1.0f) * 0x1p-32f;
        state_ ^= state_ >> 27;
        state_ ^= state_ << 3;
        state_ ^= state_ >> 4;
        return value;
    }

private:
    std::uint32_t state_;
};

}  // namespace Vyk::Foundation::KernelProcessing
