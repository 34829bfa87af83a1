/*
 * Checks the conversion of samples between seven types, for single samples and for whole arrays.
 * Bits and FromBits turn samples of any of these types into 64-bit numbers and back, so that one
 * table can hold all pairs. Convert turns the two runtime types into template arguments, runs the
 * array converter and requires it to agree with ConvertSample. The last test sends whole ranges of
 * values through a richer type and expects them back unchanged.
 */
#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Conversion/SampleConversion.h"

#include <cmath>
#include <cstring>
#include <vector>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

/// The bits of a sample as a number: integers by value, halves and floats by their pattern.
template <class T>
std::int64_t Bits(T sample)
{
    // Floats are compared by pattern because a NaN is unequal to itself and -0 equals 0 as a
    // number. A plain return would also convert the float to an integer and drop its fraction.
    if constexpr (std::is_same_v<T, float>)
        return std::bit_cast<std::uint32_t>(sample);
    else if constexpr (std::is_same_v<T, VYKFloat16> || std::is_same_v<T, VYKPixel16x>)
        return sample.bits;
    else
        return sample;
}

// The inverse of Bits. The casts keep the low bits, so a number has to lie in the range of T to
// come back from Bits unchanged.
template <class T>
T FromBits(std::int64_t bits)
{
    if constexpr (std::is_same_v<T, float>)
        return std::bit_cast<float>(static_cast<std::uint32_t>(bits));
    else if constexpr (std::is_same_v<T, VYKFloat16> || std::is_same_v<T, VYKPixel16x>)
        return {static_cast<std::uint16_t>(bits)};
    else
        return static_cast<T>(bits);
}

/// Converts many equal samples, so that the vectorised part of the loop and its tail both run.
std::int64_t Convert(SampleType from, SampleType to, std::int64_t sample)
{
    // Loops that take 4, 8, 16, 32 or 64 samples at a time all leave a rest of 3 from 67.
    constexpr int kCount = 67;
    std::int64_t result = 0;
    // The nested calls give the lambdas From and To as real types, so the vectors have the right
    // element size. The lambdas return only a success flag, which is why the result leaves through
    // a captured variable.
    SwitchOnType(from, [&]<class From>() {
        return SwitchOnType(to, [&]<class To>() {
            const std::vector<From> source(kCount, FromBits<From>(sample));
            std::vector<To> target(kCount);
            // The converter sees raw bytes, but its last argument counts samples, not bytes.
            GetSampleConverter(from, to)(reinterpret_cast<const std::byte*>(source.data()),
                                         reinterpret_cast<std::byte*>(target.data()), kCount);
            // Equal inputs must give equal outputs, so a tail that rounds differently from the
            // main part of the loop shows up here.
            for (const To& t : target)
                EXPECT_EQ(Bits(t), Bits(target[0]));
            // Ties the array converter to the single-sample one, which the round-trip test uses
            // alone.
            EXPECT_EQ(Bits(target[0]), Bits(ConvertSample<To>(source[0])));
            result = Bits(target[0]);
            return true;
        });
    });
    return result;
}

// Puts a float into the integer columns of the table in the form that Bits gives, so F(1) is
// 0x3F800000.
std::int64_t F(float value) { return std::bit_cast<std::uint32_t>(value); }

constexpr SampleType k8u = kSampleType8u, k16s = kSampleType16s, k16u = kSampleType16u, k16x = kSampleType16x,
                     k16f = kSampleType16f, k32s = kSampleType32s, k32f = kSampleType32f;

}  // namespace

TEST(SampleConversion, GivesTheKnownSamples)
{
    // Both numbers are in the form of Bits: a value for integer types, a pattern for k16f, k32f
    // and k16x.
    struct Case
    {
        SampleType from, to;
        std::int64_t sample, result;
    };
    // Integers are cut when narrowed: 511 in 16u is 511 / 256, so 1 in 8u. Floats are rounded: 0.5
    // * 255 = 127.5 gives 128. In 16x, 32768 stands for 1, so 1.5 becomes 49152 and 2 is limited
    // to 65535. NaN becomes 0 in the small integer types but the lowest value in 32s. Between 32s
    // and 16f the number itself is carried over without scaling: 0x63D0 is 1000, and 2051 is cut
    // to 2050, the half 0x6801.
    const std::int64_t lowest = std::numeric_limits<std::int32_t>::min();
    // clang-format off
    const Case cases[] = {
        {k8u, k16s, 128, 16448}, {k8u, k16s, 255, 32767}, {k8u, k16u, 1, 257}, {k8u, k16u, 255, 65535},
        {k8u, k32s, 1, 8421504}, {k8u, k32s, 255, 2147483647}, {k8u, k32f, 3, 0x3C40C0C2}, {k8u, k32f, 255, F(1)},
        {k8u, k16x, 0, 128}, {k8u, k16x, 254, 32767}, {k8u, k16x, 255, 32896},
        {k8u, k16f, 254, 0x3BF7}, {k8u, k16f, 255, 0x3C00}, {k8u, k16f, 0, 0},
        {k16s, k8u, -5, 0}, {k16s, k8u, 127, 0}, {k16s, k8u, 128, 1}, {k16s, k8u, 32767, 255},
        {k16s, k16u, -1, 0}, {k16s, k16u, 16384, 32769}, {k16s, k16u, 32767, 65535},
        {k16s, k32s, 1, 65538}, {k16s, k32s, 32767, 2147483647}, {k16s, k32s, -1, -65536}, {k16s, k32s, -32767, -2147418112},
        {k16s, k32f, -32767, F(-1)}, {k16s, k32f, -32768, 0xBF800100},
        {k16s, k16x, 32767, 0x8000}, {k16s, k16x, -1, 0}, {k16s, k16x, -2, 0}, {k16s, k16x, 0, 1},
        {k16s, k16f, 16383, 0x37FF}, {k16s, k16f, 2, 0x0400}, {k16s, k16f, -1, 0x8000}, {k16s, k16f, -32768, 0xBC00},
        {k16u, k8u, 255, 0}, {k16u, k8u, 511, 1}, {k16u, k16s, 3, 1}, {k16u, k16s, 65535, 32767},
        {k16u, k32s, 32768, 1073758208}, {k16u, k32s, 65535, 2147483647}, {k16u, k32f, 257, 0x3B808080},
        {k16u, k16x, 65535, 32768}, {k16u, k16x, 2, 1}, {k16u, k16f, 65534, 0x3BFF}, {k16u, k16f, 3, 0x0200},
        {k32s, k8u, 8388607, 0}, {k32s, k8u, 1073741824, 128}, {k32s, k8u, -1, 0}, {k32s, k16s, -65537, -2},
        {k32s, k16u, 32768, 1}, {k32s, k16u, 2147483647, 65535}, {k32s, k32f, 2147483647, F(1)}, {k32s, k32f, 16777217, F(0.0078125f)},
        {k32s, k16x, 2147483647, 32768}, {k32s, k16x, -65537, 0}, {k32s, k16f, 2051, 0x6801}, {k32s, k16f, lowest, 0xFC00},
        {k16x, k8u, 129, 0}, {k16x, k8u, 130, 1}, {k16x, k8u, 16384, 127}, {k16x, k8u, 32896, 255}, {k16x, k8u, 65535, 255},
        {k16x, k16s, 2, 1}, {k16x, k16s, 65535, 32767}, {k16x, k16u, 16384, 32767}, {k16x, k16u, 32769, 65535},
        {k16x, k32s, 2, 65538}, {k16x, k32s, 32768, 2147483647}, {k16x, k32f, 65535, F(1.9999695f)}, {k16x, k16f, 32767, 0x3BFF},
        {k32f, k8u, F(0.5f), 128}, {k32f, k8u, F(0.998f), 254}, {k32f, k8u, F(-INFINITY), 0}, {k32f, k8u, F(NAN), 0},
        {k32f, k16s, F(-2), -32768}, {k32f, k16s, F(-1), -32767}, {k32f, k16s, F(-0.5f), -16384}, {k32f, k16s, F(NAN), 0},
        {k32f, k16u, F(0.998f), 65404}, {k32f, k16u, F(2), 65535}, {k32f, k16u, F(NAN), 0},
        {k32f, k32s, F(1), 2147483647}, {k32f, k32s, F(-1), lowest}, {k32f, k32s, 0x3B808081, 8421506}, {k32f, k32s, F(NAN), lowest},
        {k32f, k16x, F(1), 32768}, {k32f, k16x, F(1.5f), 49152}, {k32f, k16x, F(2), 65535},
        {k32f, k16f, F(0.3f), 0x34CC}, {k32f, k16f, F(3.0e-5f), 0x03DD}, {k32f, k16f, F(70000), 0x7C00}, {k32f, k16f, 0x7FC00000, 0x7E00},
        {k16f, k8u, 0x3800, 128}, {k16f, k8u, 0x3BFF, 255}, {k16f, k8u, 0x7C00, 255}, {k16f, k8u, 0xFC00, 0}, {k16f, k16u, 0, 0},
        {k16f, k32s, 0x63D0, 1000}, {k16f, k32f, 0x8000, F(-0.0f)},
    };
    // clang-format on
    for (const Case& c : cases)
        EXPECT_EQ(Convert(c.from, c.to, c.sample), c.result)
            << c.from << " to " << c.to << " of " << c.sample;
}

TEST(SampleConversion, ReturnsUnchangedThroughRicherTypes)
{
    struct Way
    {
        SampleType type, through;
        std::int64_t first, last;
    };
    // The type in the middle must tell all values apart. A float has 24 significant bits, enough
    // for 65536 steps, and a half has 11, enough for the 256 steps of 8u. The range of 16x
    // includes the values above 1.
    const Way ways[] = {{k8u, k16s, 0, 255},         {k8u, k16u, 0, 255},   {k8u, k32s, 0, 255},
                        {k8u, k16f, 0, 255},         {k8u, k32f, 0, 255},   {k16u, k32f, 0, 65535},
                        {k16s, k32f, -32768, 32767}, {k16x, k32f, 0, 65535}};
    for (const Way& way : ways)
        SwitchOnType(way.type, [&]<class T>() {
            return SwitchOnType(way.through, [&]<class Through>() {
                std::int64_t changed = 0;
                // The counter is wider than T, because a counter of type T would wrap around after
                // 255 or 65535 and never pass the end. Mismatches are counted, so a broken pair
                // gives one failure instead of thousands.
                for (std::int64_t s = way.first; s <= way.last; ++s)
                    changed += Bits(ConvertSample<T>(ConvertSample<Through>(FromBits<T>(s)))) != s;
                EXPECT_EQ(changed, 0) << way.type << " through " << way.through;
                return true;
            });
        });
}
