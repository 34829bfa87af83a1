/*
 * Converts rows between interlaced and planar storage and reorders the channels within pixels,
 * working on bytes for samples of 1, 2 or 4 bytes. On x86-64 processors with SSSE3, byte shuffles
 * handle 16 bytes at a time, and plain loops finish the rest of the row or do all of it elsewhere.
 * The split and merge functions are picked once from a table, while PixelReorder prepares its
 * shuffle order in the constructor and applies it in Run.
 */
#include "PixelProcessing/PixelShuffles.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <cstring>

#if defined(__x86_64__)
#include <immintrin.h>
#endif

namespace Vyk
{

namespace
{

// Starting at first lets the same loop finish what the shuffles leave over. Copying with memcpy
// makes no demand on the alignment of the samples.
template <int bytes, int channels>
void SplitFrom(const std::byte* pixels, std::byte* const* planes, int first, int count)
{
    for (int x = first; x < count; ++x)
        for (int channel = 0; channel < channels; ++channel)
            std::memcpy(planes[channel] + x * bytes, pixels + (x * channels + channel) * bytes, bytes);
}

template <int bytes, int channels>
void MergeFrom(const std::byte* const* planes, std::byte* pixels, int first, int count)
{
    for (int x = first; x < count; ++x)
        for (int channel = 0; channel < channels; ++channel)
            std::memcpy(pixels + (x * channels + channel) * bytes, planes[channel] + x * bytes, bytes);
}

template <int bytes, int channels>
void SplitPlainly(const std::byte* pixels, std::byte* const* planes, int count)
{
    SplitFrom<bytes, channels>(pixels, planes, 0, count);
}

template <int bytes, int channels>
void MergePlainly(const std::byte* const* planes, std::byte* pixels, int count)
{
    MergeFrom<bytes, channels>(planes, pixels, 0, count);
}

#if defined(__x86_64__)

constexpr int kRegister = 16;
using ByteOrder = std::array<std::uint8_t, kRegister>;
// A shuffle writes zero wherever the index has its top bit set, so partial results can be joined
// with a bitwise or.
constexpr std::uint8_t kNothing = 0x80;

/// Which bytes of each interlaced register belong to each plane's register, and the way back.
template <int bytes, int channels>
struct Orders
{
    ByteOrder split[channels][channels];  ///< by plane, then interlaced register
    ByteOrder merge[channels][channels];  ///< by interlaced register, then plane

    constexpr Orders() : split{}, merge{}
    {
        for (int plane = 0; plane < channels; ++plane)
            for (int part = 0; part < channels; ++part)
                for (int i = 0; i < kRegister; ++i)
                {
                    // Finds where byte i of a plane's register sits in the interlaced data. With 1
                    // byte and 3 channels, byte 5 of plane 1 is interlaced byte 16, so register 1
                    // supplies its byte 0 and the other two registers supply nothing.
                    const int interlaced = (i / bytes * channels + plane) * bytes + i % bytes;
                    split[plane][part][i] =
                        interlaced / kRegister == part ? interlaced % kRegister : kNothing;
                    // The inverse of the above: interlaced byte 16 belongs to plane 1, as 16 % 3
                    // is 1, and comes from its byte 5.
                    const int position = part * kRegister + i;
                    const bool mine = position / bytes % channels == plane;
                    merge[part][plane][i] =
                        mine ? position / (bytes * channels) * bytes + position % bytes : kNothing;
                }
    }
};

template <int bytes, int channels>
constexpr Orders<bytes, channels> kOrders{};

[[gnu::target("ssse3"), gnu::always_inline]] inline __m128i Load(const void* address)
{
    return _mm_loadu_si128(static_cast<const __m128i*>(address));
}

/// One register from the chosen bytes of several.
template <int channels>
[[gnu::target("ssse3"), gnu::always_inline]] inline __m128i Gather(const __m128i* parts,
                                                                   const ByteOrder* orders)
{
    // Each result byte is chosen from exactly one part and is zero in the others, so the order of
    // joining does not matter.
    __m128i result = _mm_shuffle_epi8(parts[0], Load(&orders[0]));
    for (int part = 1; part < channels; ++part)
        result = _mm_or_si128(result, _mm_shuffle_epi8(parts[part], Load(&orders[part])));
    return result;
}

template <int bytes, int channels>
[[gnu::target("ssse3")]] void SplitByShuffles(const std::byte* pixels, std::byte* const* planes, int count)
{
    constexpr int step = kRegister / bytes;
    int x = 0;
    // A round takes as many pixels as fill one register per plane and reads exactly their bytes,
    // so nothing past the row is touched. Of 20 pixels with 8-bit samples, 16 go through here and
    // 4 through SplitFrom.
    for (; x + step <= count; x += step)
    {
        __m128i parts[channels];
        for (int part = 0; part < channels; ++part)
            parts[part] = Load(pixels + x * bytes * channels + part * kRegister);
        for (int plane = 0; plane < channels; ++plane)
            _mm_storeu_si128(reinterpret_cast<__m128i*>(planes[plane] + x * bytes),
                             Gather<channels>(parts, kOrders<bytes, channels>.split[plane]));
    }
    SplitFrom<bytes, channels>(pixels, planes, x, count);
}

template <int bytes, int channels>
[[gnu::target("ssse3")]] void MergeByShuffles(const std::byte* const* planes, std::byte* pixels, int count)
{
    constexpr int step = kRegister / bytes;
    int x = 0;
    for (; x + step <= count; x += step)
    {
        __m128i samples[channels];
        for (int plane = 0; plane < channels; ++plane)
            samples[plane] = Load(planes[plane] + x * bytes);
        // Each interlaced register draws on all planes, so these are loaded before the first
        // store.
        for (int part = 0; part < channels; ++part)
            _mm_storeu_si128(reinterpret_cast<__m128i*>(pixels + x * bytes * channels + part * kRegister),
                             Gather<channels>(samples, kOrders<bytes, channels>.merge[part]));
    }
    MergeFrom<bytes, channels>(planes, pixels, x, count);
}

/// Reorders as many pixels as fit into a register at a time; returns how many it did.
[[gnu::target("ssse3")]] int ReorderByShuffles(const std::byte* from, int fromBytes, std::byte* to,
                                               int toBytes, const std::uint8_t* order, const std::byte* fill,
                                               int count)
{
    const __m128i shuffle = Load(order);
    const __m128i constant = Load(fill);
    // The larger pixel decides how many fit into both the loaded and the stored register.
    const int step = kRegister / std::max(fromBytes, toBytes);
    const int smallest = std::min(fromBytes, toBytes);
    int x = 0;
    // Each round loads and stores 16 full bytes, so that many must remain on the side with the
    // smaller pixels. For 10 pixels from 3 to 4 bytes, rounds run at 0 and 4; at 8 just 6 input
    // bytes remain and the loop ends.
    for (; (count - x) * smallest >= kRegister; x += step)
        _mm_storeu_si128(reinterpret_cast<__m128i*>(to + x * toBytes),
                         _mm_or_si128(_mm_shuffle_epi8(Load(from + x * fromBytes), shuffle), constant));
    return x;
}

// Has to be asked before calling the functions marked for SSSE3, since the rest of the code may
// run on processors without it.
bool HasShuffles() { return __builtin_cpu_supports("ssse3"); }

#else

// Stand under the same names as the shuffling versions, so that Choose compiles for every
// platform.
template <int bytes, int channels>
constexpr auto SplitByShuffles = &SplitPlainly<bytes, channels>;
template <int bytes, int channels>
constexpr auto MergeByShuffles = &MergePlainly<bytes, channels>;

int ReorderByShuffles(const std::byte*, int, std::byte*, int, const std::uint8_t*, const std::byte*, int)
{
    // Zero pixels done leaves the whole row to the plain loop in Run.
    return 0;
}

bool HasShuffles() { return false; }

#endif

struct Functions
{
    SplitFunction split;
    MergeFunction merge;
};

template <int bytes, int channels>
Functions Choose()
{
    return HasShuffles() ? Functions{SplitByShuffles<bytes, channels>, MergeByShuffles<bytes, channels>}
                         : Functions{SplitPlainly<bytes, channels>, MergePlainly<bytes, channels>};
}

template <int bytes>
std::array<Functions, 3> ChooseForSize()
{
    return {Choose<bytes, 2>(), Choose<bytes, 3>(), Choose<bytes, 4>()};
}

const Functions& Find(int sampleBytes, int channels)
{
    // Built on the first call, so the processor is asked just then and not for every row.
    static const std::array<std::array<Functions, 3>, 3> functions = {ChooseForSize<1>(), ChooseForSize<2>(),
                                                                      ChooseForSize<4>()};
    // Sizes 1, 2 and 4 map to 0, 1 and 2. Neither argument is checked: the size must be one of
    // these and the channels 2 to 4.
    return functions[std::countr_zero(static_cast<unsigned>(sampleBytes))][channels - 2];
}

}  // namespace

SplitFunction GetSplitFunction(int sampleBytes, int channels) { return Find(sampleBytes, channels).split; }
MergeFunction GetMergeFunction(int sampleBytes, int channels) { return Find(sampleBytes, channels).merge; }

// A negative entry in sourceOf stands for the constant, any other for a source channel. The list
// must not be empty, as its size becomes a divisor.
PixelReorder::PixelReorder(int sampleBytes, int sourceChannels, const std::vector<int>& sourceOf,
                           const std::byte* constant)
    : sampleBytes_(sampleBytes),
      fromBytes_(sampleBytes * sourceChannels),
      toBytes_(sampleBytes * static_cast<int>(sourceOf.size())),
      sourceOf_(sourceOf)
{
    // Reads one sample even if no channel uses the constant, so the pointer must be valid in any
    // case.
    std::memcpy(constant_.data(), constant, sampleBytes);
    // Counts the whole pixels in a register. With 3 bytes on both sides there are 5, and byte 15
    // already belongs to the sixth.
    const int pixels = static_cast<int>(order_.size()) / std::max(fromBytes_, toBytes_);
    for (int i = 0; i < static_cast<int>(order_.size()); ++i)
    {
        const int pixel = i / toBytes_;
        const int source = sourceOf_[i % toBytes_ / sampleBytes];
        const int byte = i % sampleBytes;
        if (pixel >= pixels)
            order_[i] = static_cast<std::uint8_t>(i);  // the next pixels stay as they are, for work in place
        else if (source < 0)
        {
            // The shuffle leaves zero here, so the bitwise or with fill_ puts in the constant's
            // byte unchanged.
            order_[i] = 0x80;
            fill_[i] = constant_[byte];
        }
        else
            order_[i] = static_cast<std::uint8_t>(pixel * fromBytes_ + source * sampleBytes + byte);
    }
}

void PixelReorder::Run(const std::byte* from, std::byte* to, int count) const
{
    int x = HasShuffles()
                ? ReorderByShuffles(from, fromBytes_, to, toBytes_, order_.data(), fill_.data(), count)
                : 0;
    for (; x < count; ++x)
    {
        // The pixel is copied out first, so that swapping channels in place does not overwrite a
        // channel before it is read. A source pixel may have at most 16 bytes.
        std::array<std::byte, 16> pixel;
        std::memcpy(pixel.data(), from + x * fromBytes_, fromBytes_);
        for (std::size_t channel = 0; channel < sourceOf_.size(); ++channel)
        {
            const int source = sourceOf_[channel];
            std::memcpy(to + x * toBytes_ + channel * sampleBytes_,
                        source < 0 ? constant_.data() : pixel.data() + source * sampleBytes_, sampleBytes_);
        }
    }
}

}  // namespace Vyk
