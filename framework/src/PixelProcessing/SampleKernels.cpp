/*
 * Builds the table of row loops that convert samples between types, split interleaved pixels into
 * planes and merge them again. Templates make one function for each combination, and MakeKernels
 * stores their addresses at the positions that GetSampleConverter and other users of the table
 * compute. The table is made on the first call of GetSampleKernels and shared from then on.
 * OpaqueSample works apart from it and hands out the bytes of one fixed sample per type.
 */
#include "PixelProcessing/SampleKernels.h"

#include "Foundation/Vectorized.h"
#include "PixelProcessing/SampleConversion.h"

#include <array>
#include <cstring>

namespace Vyk
{

namespace
{

template <class From, class To>
VYK_VECTORIZED void ConvertRun(const std::byte* from, std::byte* to, int count)
{
    const auto* source = reinterpret_cast<const From*>(from);
    auto* target = reinterpret_cast<To*>(to);
    // Equal types need no conversion, and memmove also allows the two runs to overlap.
    if constexpr (std::is_same_v<From, To>)
        std::memmove(target, source, static_cast<std::size_t>(count) * sizeof(To));
    else
        for (int i = 0; i < count; ++i)
            target[i] = ConvertSample<To>(source[i]);
}

template <class T, int channels>
VYK_VECTORIZED void SplitPixels(const std::byte* pixels, std::byte* const* planes, int count)
{
    // __restrict promises that the pixels and the planes don't overlap, which lets the loop be
    // vectorized. A call that breaks this has undefined results.
    const auto* __restrict source = reinterpret_cast<const T*>(pixels);
    auto* __restrict first = reinterpret_cast<T*>(planes[0]);
    auto* __restrict second = reinterpret_cast<T*>(planes[1]);
    // planes[2] and planes[3] are read only when there are that many channels, so the caller's
    // array may end after the last one.
    auto* __restrict third = channels > 2 ? reinterpret_cast<T*>(planes[2]) : nullptr;
    auto* __restrict fourth = channels > 3 ? reinterpret_cast<T*>(planes[3]) : nullptr;
    for (int i = 0; i < count; ++i)
    {
        first[i] = source[i * channels];
        second[i] = source[i * channels + 1];
        if constexpr (channels > 2) third[i] = source[i * channels + 2];
        if constexpr (channels > 3) fourth[i] = source[i * channels + 3];
    }
}

template <class T, int channels>
VYK_VECTORIZED void MergePixels(const std::byte* const* planes, std::byte* pixels, int count)
{
    auto* __restrict target = reinterpret_cast<T*>(pixels);
    const auto* __restrict first = reinterpret_cast<const T*>(planes[0]);
    const auto* __restrict second = reinterpret_cast<const T*>(planes[1]);
    const auto* __restrict third = channels > 2 ? reinterpret_cast<const T*>(planes[2]) : nullptr;
    const auto* __restrict fourth = channels > 3 ? reinterpret_cast<const T*>(planes[3]) : nullptr;
    for (int i = 0; i < count; ++i)
    {
        target[i * channels] = first[i];
        target[i * channels + 1] = second[i];
        if constexpr (channels > 2) target[i * channels + 2] = third[i];
        if constexpr (channels > 3) target[i * channels + 3] = fourth[i];
    }
}

// Fills the row of one source type. Each target sits at its type minus one, the same index that
// GetSampleConverter uses.
template <class From>
void SetConverters(SampleKernels::Convert* row)
{
    row[kSampleType8u - 1] = &ConvertRun<From, std::uint8_t>;
    row[kSampleType16s - 1] = &ConvertRun<From, std::int16_t>;
    row[kSampleType16u - 1] = &ConvertRun<From, std::uint16_t>;
    row[kSampleType16x - 1] = &ConvertRun<From, VYKPixel16x>;
    row[kSampleType16f - 1] = &ConvertRun<From, VYKFloat16>;
    row[kSampleType32s - 1] = &ConvertRun<From, std::int32_t>;
    row[kSampleType32f - 1] = &ConvertRun<From, float>;
}

template <class T>
void SetMovers(SampleKernels::Split* split, SampleKernels::Merge* merge)
{
    // The index is the channel count minus two, so three channels are at 1.
    split[0] = &SplitPixels<T, 2>;
    split[1] = &SplitPixels<T, 3>;
    split[2] = &SplitPixels<T, 4>;
    merge[0] = &MergePixels<T, 2>;
    merge[1] = &MergePixels<T, 3>;
    merge[2] = &MergePixels<T, 4>;
}

SampleKernels MakeKernels()
{
    // The pointers have no value yet, so every entry must be set below before the table is used. A
    // new sample type needs a new row here and a new column in SetConverters.
    SampleKernels kernels;
    SetConverters<std::uint8_t>(kernels.convert[kSampleType8u - 1]);
    SetConverters<std::int16_t>(kernels.convert[kSampleType16s - 1]);
    SetConverters<std::uint16_t>(kernels.convert[kSampleType16u - 1]);
    SetConverters<VYKPixel16x>(kernels.convert[kSampleType16x - 1]);
    SetConverters<VYKFloat16>(kernels.convert[kSampleType16f - 1]);
    SetConverters<std::int32_t>(kernels.convert[kSampleType32s - 1]);
    SetConverters<float>(kernels.convert[kSampleType32f - 1]);
    // Splitting and merging only move bits, so one unsigned type per sample size is enough: float
    // samples use the uint32_t functions in row 2.
    SetMovers<std::uint8_t>(kernels.split[0], kernels.merge[0]);
    SetMovers<std::uint16_t>(kernels.split[1], kernels.merge[1]);
    SetMovers<std::uint32_t>(kernels.split[2], kernels.merge[2]);
    return kernels;
}

struct OpaqueSamples
{
    // Indexed by the type itself, not minus one as in the kernel tables. Each slot holds four
    // bytes, enough for the largest sample; shorter ones leave the rest zero.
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
        // Copies the bits unchanged, which is why 16x and 16f samples can be given as uint16_t
        // patterns.
        std::memcpy(bytes[static_cast<std::size_t>(type)].data(), &value, sizeof(value));
    }
};

}  // namespace

const SampleKernels& GetSampleKernels()
{
    // Initialization of a local static is thread-safe, so the first calls may come from several
    // threads.
    static const SampleKernels kernels = MakeKernels();
    return kernels;
}

const std::byte* OpaqueSample(SampleType type)
{
    static const OpaqueSamples samples;
    // The pointer stays valid until the program's statics are destroyed. Only as many bytes as the
    // type's sample size have meaning.
    return samples.bytes[static_cast<std::size_t>(type)].data();
}

}  // namespace Vyk
