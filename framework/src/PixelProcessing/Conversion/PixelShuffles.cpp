/*
 * Moves samples between interlaced pixels and planes, and reorders samples within interlaced
 * pixels. Each job exists as a plain loop and, on x86-64, as an AVX2 version that looks up byte
 * positions in prepared tables. The vector versions handle whole blocks and leave the pixels
 * before and after them to the plain loops, so both give the same result. Find picks the split and
 * merge functions once per process, while PixelReorder builds its table in the constructor and
 * uses it in each Run.
 */
#include "PixelProcessing/Conversion/PixelShuffles.h"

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

// Works on pixels first to count - 1, so the vector version can use it for the pixels before and
// after its blocks. With 2 bytes and 3 channels, channel 1 of pixel 2 is read at byte (2 * 3 + 1)
// * 2 = 14 and written to byte 4 of plane 1.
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
// A byte shuffle writes 0 where the index has its top bit set, which lets Gather join several
// results with OR.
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
                    // Byte i of a plane's register comes from this byte of the interlaced block.
                    // With 1 byte and 3 channels, plane 0 takes bytes 0, 3, 6, 9, 12 and 15 from
                    // register 0; its byte 6 is interlaced byte 18, so it comes from register 1 at
                    // index 2.
                    const int interlaced = (i / bytes * channels + plane) * bytes + i % bytes;
                    split[plane][part][i] =
                        interlaced / kRegister == part ? interlaced % kRegister : kNothing;
                    // The opposite direction: position counts through the whole interlaced block.
                    // With 1 byte and 3 channels, position 4 belongs to plane 1 and takes byte 4 /
                    // 3 = 1 of that plane's register.
                    const int position = part * kRegister + i;
                    const bool mine = position / bytes % channels == plane;
                    merge[part][plane][i] =
                        mine ? position / (bytes * channels) * bytes + position % bytes : kNothing;
                }
    }
};

template <int bytes, int channels>
constexpr Orders<bytes, channels> kOrders{};

[[gnu::target("avx2"), gnu::always_inline]] inline __m128i Load(const void* address)
{
    return _mm_loadu_si128(static_cast<const __m128i*>(address));
}

// The AVX2 byte shuffle cannot move bytes across the middle of a register. So each half is loaded
// with a block of its own, and both halves are shuffled by the same 16-byte order.
[[gnu::target("avx2"), gnu::always_inline]] inline __m256i LoadTwo(const void* lower, const void* upper)
{
    return _mm256_set_m128i(Load(upper), Load(lower));
}

[[gnu::target("avx2"), gnu::always_inline]] inline void StoreTwo(void* address, __m256i value)
{
    _mm256_storeu_si256(static_cast<__m256i*>(address), value);
}

/// A large result is written past the caches, which spares reading what it replaces. That takes aligned
/// addresses: returns the first pixel that has them in all targets, or -1 to write in the plain way.
template <int pixelBytes>
int FindStreamingStart(std::byte* const* targets, int targetCount, int count)
{
    constexpr std::int64_t kSmallest = 16 * 1024 * 1024;
    // Counted in 64 bits, as the product could exceed an int. For three planes of one byte the
    // limit is reached at 5592406 pixels per call.
    if (std::int64_t{count} * pixelBytes * targetCount < kSmallest) return -1;
    // Alignment repeats after at most 32 pixels, so more need not be tried. A single byte plane at
    // an address 5 past a multiple of 32 gives 27; two byte planes with different remainders never
    // line up and give -1.
    for (int x = 0; x < 2 * kRegister; ++x)
        if (std::all_of(targets, targets + targetCount, [x](const std::byte* target) {
                return reinterpret_cast<std::uintptr_t>(target + x * pixelBytes) % (2 * kRegister) == 0;
            }))
            return x;
    return -1;
}

[[gnu::target("avx2"), gnu::always_inline]] inline void StoreTwo(void* address, __m256i value, bool streams)
{
    // The streaming store faults on an address that is not a multiple of 32, so streams may be
    // true only after FindStreamingStart found a start.
    if (streams)
        _mm256_stream_si256(static_cast<__m256i*>(address), value);
    else
        StoreTwo(address, value);
}

/// The lower halves of all parts, then the upper ones.
template <int channels>
[[gnu::target("avx2"), gnu::always_inline]] inline __m128i Half(const __m256i* parts, int index)
{
    // For three channels, index 1 is the lower half of part 1 and index 4 its upper half.
    return index < channels ? _mm256_castsi256_si128(parts[index])
                            : _mm256_extracti128_si256(parts[index - channels], 1);
}

/// One register from the chosen bytes of several, the same bytes in both halves.
template <int channels>
[[gnu::target("avx2"), gnu::always_inline]] inline __m256i Gather(const __m256i* parts,
                                                                  const ByteOrder* orders)
{
    // Each result byte is chosen from exactly one part and is 0 in the others, so OR puts them
    // together without mixing.
    __m256i result = _mm256_setzero_si256();
    for (int part = 0; part < channels; ++part)
        result =
            _mm256_or_si256(result, _mm256_shuffle_epi8(parts[part], LoadTwo(&orders[part], &orders[part])));
    return result;
}

template <int bytes, int channels>
[[gnu::target("avx2")]] void SplitByShuffles(const std::byte* pixels, std::byte* const* planes, int count)
{
    // Pixels per round: 32 for one byte, 16 for two, 8 for four. Each round fills one full 32-byte
    // register per plane, so targets aligned at the start stay aligned.
    constexpr int step = 2 * kRegister / bytes;
    const int start = FindStreamingStart<bytes>(planes, channels, count);
    const bool streams = start >= 0;
    int x = std::max(start, 0);
    // Streaming needs at least 16 MiB of output, so a start below 32 is well within count here.
    SplitFrom<bytes, channels>(pixels, planes, 0, x);
    for (; x + step <= count; x += step)
    {
        const std::byte* lower = pixels + x * bytes * channels;
        // The upper half begins 16 / bytes pixels later. With 1 byte and 3 channels, lower covers
        // bytes 0 to 47 and upper bytes 48 to 95, which together are exactly 32 pixels, so nothing
        // past them is read.
        const std::byte* upper = lower + channels * kRegister;
        __m256i parts[channels];
        for (int part = 0; part < channels; ++part)
            parts[part] = LoadTwo(lower + part * kRegister, upper + part * kRegister);
        for (int plane = 0; plane < channels; ++plane)
            StoreTwo(planes[plane] + x * bytes,
                     Gather<channels>(parts, kOrders<bytes, channels>.split[plane]), streams);
    }
    // Streaming stores are weakly ordered; the fence puts them before later stores, for instance a
    // flag that tells another thread the data is ready.
    if (streams) _mm_sfence();
    SplitFrom<bytes, channels>(pixels, planes, x, count);
}

template <int bytes, int channels>
[[gnu::target("avx2")]] void MergeByShuffles(const std::byte* const* planes, std::byte* pixels, int count)
{
    constexpr int step = 2 * kRegister / bytes;
    // Here the pixels are the single target, so the alignment is sought in steps of whole pixels.
    const int start = FindStreamingStart<bytes * channels>(&pixels, 1, count);
    const bool streams = start >= 0;
    int x = std::max(start, 0);
    MergeFrom<bytes, channels>(planes, pixels, 0, x);
    for (; x + step <= count; x += step)
    {
        __m256i samples[channels];
        for (int plane = 0; plane < channels; ++plane)
            samples[plane] = LoadTwo(planes[plane] + x * bytes, planes[plane] + x * bytes + kRegister);
        __m256i parts[channels];
        // After this, the lower half of parts[part] belongs to the first 16 / bytes pixels and the
        // upper half to the following ones, so the halves are not yet in memory order.
        for (int part = 0; part < channels; ++part)
            parts[part] = Gather<channels>(samples, kOrders<bytes, channels>.merge[part]);
        // Whole registers, as twice as many stores would take noticeably longer.
        for (int i = 0; i < channels; ++i)
            StoreTwo(pixels + x * bytes * channels + i * 2 * kRegister,
                     _mm256_set_m128i(Half<channels>(parts, 2 * i + 1), Half<channels>(parts, 2 * i)),
                     streams);
    }
    if (streams) _mm_sfence();
    MergeFrom<bytes, channels>(planes, pixels, x, count);
}

/// Reorders as many pixels as fit into a register at a time; returns how many it did.
[[gnu::target("avx2")]] int ReorderByShuffles(const std::byte* from, int fromBytes, std::byte* to,
                                              int toBytes, const std::uint8_t* order, const std::byte* fill,
                                              int count)
{
    const __m256i shuffle = LoadTwo(order, order);
    const __m256i constant = LoadTwo(fill, fill);
    // The larger pixel sets the step: from 3 to 4 bytes it is 16 / 4 = 4 pixels.
    const int step = kRegister / std::max(fromBytes, toBytes);
    const int smallest = std::min(fromBytes, toBytes);
    int x = 0;
    // Two results can be stored side by side only when each fills its 16 bytes. With 3-byte
    // targets a step yields 15 bytes or fewer, which would leave a gap, so the loop below does all
    // the work.
    if (step * toBytes == kRegister)
        for (; (count - x) * smallest >= 2 * kRegister; x += 2 * step)
        {
            const __m256i pixels = LoadTwo(from + x * fromBytes, from + (x + step) * fromBytes);
            StoreTwo(to + x * toBytes, _mm256_or_si256(_mm256_shuffle_epi8(pixels, shuffle), constant));
        }
    // A whole register is read and written even if a step uses less of it. Counting the remaining
    // pixels in the smaller size keeps both within the row: from 4 to 3 bytes, at least 6 pixels
    // must be left, which are 24 bytes to read from and 18 to write to.
    for (; (count - x) * smallest >= kRegister; x += step)
    {
        const __m128i pixels = _mm_shuffle_epi8(Load(from + x * fromBytes), _mm256_castsi256_si128(shuffle));
        _mm_storeu_si128(reinterpret_cast<__m128i*>(to + x * toBytes),
                         _mm_or_si128(pixels, _mm256_castsi256_si128(constant)));
    }
    return x;
}

bool HasShuffles() { return __builtin_cpu_supports("avx2"); }

#else

template <int bytes, int channels>
constexpr auto SplitByShuffles = &SplitPlainly<bytes, channels>;
template <int bytes, int channels>
constexpr auto MergeByShuffles = &MergePlainly<bytes, channels>;

// Reports no pixels done, so that Run handles the whole row in its plain loop.
int ReorderByShuffles(const std::byte*, int, std::byte*, int, const std::uint8_t*, const std::byte*, int)
{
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

// Sample sizes 1, 2 and 4 give the indices 0, 1 and 2, and channels 2 to 4 do the same. Nothing is
// checked here, so other values would read outside the table. The static table is filled on the
// first call, when the processor is asked for AVX2.
const Functions& Find(int sampleBytes, int channels)
{
    static const std::array<std::array<Functions, 3>, 3> functions = {ChooseForSize<1>(), ChooseForSize<2>(),
                                                                      ChooseForSize<4>()};
    return functions[std::countr_zero(static_cast<unsigned>(sampleBytes))][channels - 2];
}

}  // namespace

SplitFunction GetSplitFunction(int sampleBytes, int channels) { return Find(sampleBytes, channels).split; }
MergeFunction GetMergeFunction(int sampleBytes, int channels) { return Find(sampleBytes, channels).merge; }

// The constant must provide sampleBytes bytes, at most 4, and a pixel may take at most 16 bytes on
// either side, as order_ and the buffer in Run hold no more.
PixelReorder::PixelReorder(int sampleBytes, int sourceChannels, const std::vector<int>& sourceOf,
                           const std::byte* constant)
    : sampleBytes_(sampleBytes),
      fromBytes_(sampleBytes * sourceChannels),
      toBytes_(sampleBytes * static_cast<int>(sourceOf.size())),
      sourceOf_(sourceOf)
{
    std::memcpy(constant_.data(), constant, sampleBytes);
    const int pixels = static_cast<int>(order_.size()) / std::max(fromBytes_, toBytes_);
    for (int i = 0; i < static_cast<int>(order_.size()); ++i)
    {
        // For one-byte samples, three source channels and sourceOf {2, 1, 0, -1}, the order starts
        // 2, 1, 0, 0x80, 5, 4, 3, 0x80, and fill_ carries the constant at bytes 3, 7, 11 and 15.
        // The shuffle leaves 0 at these places and OR puts the constant in.
        const int pixel = i / toBytes_;
        const int source = sourceOf_[i % toBytes_ / sampleBytes];
        const int byte = i % sampleBytes;
        if (pixel >= pixels)
            order_[i] = static_cast<std::uint8_t>(i);  // the next pixels stay as they are, for work in place
        else if (source < 0)
        {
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
        // The pixel is copied first, because in place the first written sample may replace one
        // that is needed later, as when the outer channels are swapped.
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
