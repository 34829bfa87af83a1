#include "PixelProcessing/SampleKernels.h"

#include "PixelProcessing/SampleConversion.h"

#include <array>
#include <cstring>

// Only the loops below are compiled for more than one instruction set; the headers above are not.
#pragma GCC optimize("O3", "no-trapping-math")

namespace Vyk
{

namespace
{

namespace Base
{
#include "PixelProcessing/SampleKernelLoops.h"
}

#if defined(__x86_64__)
#pragma GCC push_options
#pragma GCC target("avx2")
namespace Avx2
{
#include "PixelProcessing/SampleKernelLoops.h"
}
#pragma GCC pop_options
#endif

struct OpaqueSamples
{
    std::array<std::array<std::byte, 4>, 8> bytes{};

    OpaqueSamples()
    {
        Set(kSampleType8u, std::uint8_t{255});
        Set(kSampleType16s, std::int16_t{32767});
        Set(kSampleType16u, std::uint16_t{65535});
        Set(kSampleType16x, std::uint16_t{0x8080});
        Set(kSampleType16f, std::uint16_t{0x3C00});
        Set(kSampleType32s, std::numeric_limits<std::int32_t>::max());
        Set(kSampleType32f, 1.0f);
    }

    template <class T>
    void Set(SampleType type, T value)
    {
        std::memcpy(bytes[static_cast<std::size_t>(type)].data(), &value, sizeof(value));
    }
};

}  // namespace

const SampleKernels& GetSampleKernels()
{
#if defined(__x86_64__)
    static const SampleKernels kernels =
        __builtin_cpu_supports("avx2") ? Avx2::MakeKernels() : Base::MakeKernels();
#else
    static const SampleKernels kernels = Base::MakeKernels();
#endif
    return kernels;
}

const std::byte* OpaqueSample(SampleType type)
{
    static const OpaqueSamples samples;
    return samples.bytes[static_cast<std::size_t>(type)].data();
}

}  // namespace Vyk
