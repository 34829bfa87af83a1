#pragma once

#include <vector>

namespace Vyk::Foundation::KernelProcessing
{

/// 8192 samples, always the same. Their mean is 0.084, not 0: the generator is that weak.
std::vector<float> MakeGaussianTable();

}  // namespace Vyk::Foundation::KernelProcessing
