/*
 * Checks the conversion between typed values and the bytes a tag stores, in both directions.
 * Writing picks the type that belongs to the tag's path and refuses values that do not fit;
 * reading turns each stored type back into a value, a C++ number, a text or an array. Failures are
 * checked together with their log messages, while a tag that is simply missing must stay silent.
 */
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/TypedValues.h>

#include "Support/LogCapture.h"

#include <cstring>
#include <limits>

#include <gtest/gtest.h>

using Vyk::Value;
using Vyk::ValueArray;
using Signed = Vyk::Rational_T<int>;
using Unsigned = Vyk::Rational_T<unsigned int>;

namespace
{

// The size of T decides the layout, and the bytes are in the machine's own order. Plain integers
// give four bytes each, so 16-bit values must name their type: Bytes<std::uint16_t>({6}) has two
// bytes, Bytes({6}) four.
template <class T>
std::vector<signed char> Bytes(std::initializer_list<T> values)
{
    std::vector<signed char> bytes(values.size() * sizeof(T));
    std::memcpy(bytes.data(), values.begin(), bytes.size());
    return bytes;
}

}  // namespace

TEST(TypedValues, TagsTakeTheirOwnType)
{
    struct Case
    {
        const char* path;
        Value value;
        // This is the type the tag must have after a success. For a refusal it is not compared, as
        // the store then reports 0.
        std::uint16_t type;
        std::vector<signed char> bytes;  // empty for a refusal
    };
    constexpr double kHuge = std::numeric_limits<double>::max();
    // A real number becomes a fraction over a power of two of at most 16777216, chosen to keep the
    // numerator below 16777216 where possible. For 2.8 the denominator is 4194304, since 2.8 *
    // 4194304 is about 11744051 and doubling it would exceed the limit. A value that is already
    // rational keeps its own terms, 28/10. Texts gain a closing zero, so an empty text still takes
    // one byte. Tag 0:274 refuses 70000 because it is always a 16-bit number, while E:40962
    // switches from type 3 to type 4.
    const Case cases[] = {
        {"E:33437", 2.8, 5, Bytes({11744051u, 4194304u})},
        {"E:33437", 0.0, 5, Bytes({0u, 16777216u})},
        {"E:33437", 0.5, 5, Bytes({8388608u, 16777216u})},
        {"E:33437", 16777216.0, 5, Bytes({16777216u, 1u})},
        {"E:33437", -1.5, 5, {}},
        {"E:33437", kHuge, 5, {}},
        {"E:33437", Unsigned(28, 10), 5, Bytes({28u, 10u})},
        {"E:33437", ValueArray().Append(1.0).Append(2.0), 5, Bytes({8388608u, 8388608u, 8388608u, 4194304u})},
        {"E:37380", -1.5, 10, Bytes({-12582912, 8388608})},
        {"E:37380", Signed(-1, 3), 10, Bytes({-1, 3})},
        {"D:67", ValueArray().Append(1.0).Append(2.0), 5, {}},  // holds one value
        {"0:271", "maker", 2, Bytes({'m', 'a', 'k', 'e', 'r', '\0'})},
        {"0:271", "", 2, Bytes({'\0'})},
        {"0:271", ValueArray().Append("a").Append("b"), 2, {}},
        {"0:271", 5, 2, {}},
        {"0:274", 6, 3, Bytes<std::uint16_t>({6})},
        {"0:274", 70000, 3, {}},
        {"0:274", -1, 3, {}},
        {"E:40962", 65535, 3, Bytes<std::uint16_t>({65535})},
        {"E:40962", 70000, 4, Bytes({70000u})},
        {"E:36864", Vyk::ByteArray("0232", 4), 7, Bytes({'0', '2', '3', '2'})},
        {"E:36864", 232, 7, {}},
        {"D:45", -3, 9, Bytes({-3})},
        {"0:50938", 0.5, 11, Bytes({0.5f})},
        {"0:50938", kHuge, 11, {}},
        {"0:51041", kHuge, 12, Bytes({kHuge})},
        {"1:259", 6, 3, Bytes<std::uint16_t>({6})},  // as in the main directory
        {"0:330:1:256", 9, 4, Bytes({9u})},
        {"D:259", 6, 3, {}},
        {"D:29", 6, 0, {}},  // no type is known
    };
    for (const Case& c : cases)
    {
        const VykTest::LogCapture log;
        const VYKPropertyID path(c.path);
        VYKExifLocal exif;
        // Empty bytes mark a refusal, so one condition drives every check: the result, the log,
        // the stored bytes and the type.
        EXPECT_EQ(exif.SetTagValue(path, c.value), !c.bytes.empty()) << c.path << c.value;
        EXPECT_EQ(log.Lines().empty(), !c.bytes.empty()) << c.path << c.value;
        EXPECT_EQ(exif.GetRawTagValue(path), c.bytes) << c.path << c.value;
        EXPECT_EQ(exif.GetTagType(path), c.bytes.empty() ? 0 : c.type) << c.path << c.value;
    }
}

TEST(TypedValues, OnlyTagsOfTheFrameworkArePrivate)
{
    VYKExifLocal exif;
    for (const char* path : {"0:271", "D:1", "P:1:99"})
    {
        ASSERT_TRUE(exif.SetTagValue(VYKPropertyID(path), "text"));
        const VYKPropertyItem* item = nullptr;
        ASSERT_TRUE(VYKExif_GetPropertyItemReference(&exif, VYKPropertyID(path), &item));
        // The expectation follows from the first character: paths starting with D or P are
        // private, those below 0 are not.
        EXPECT_EQ(item->isPrivate, path[0] != '0');
    }
}

TEST(TypedValues, ReadsEveryType)
{
    struct Case
    {
        std::uint16_t type;
        std::vector<signed char> bytes;
        // The value that GetTagValue returns, with rationals kept as rationals.
        Value exact;
        // The value read with the flag set to false, where rationals become real numbers: 28/10
        // gives 2.8, and a zero denominator gives 0.0.
        Value real;
    };
    const Value pair = ValueArray().Append(1u).Append(65535u);
    // A text ends at its first zero, so the c after it is dropped. Type 13 can be stored as raw
    // bytes, but it reads as an invalid value.
    const Case cases[] = {
        {1, Bytes<std::uint8_t>({200}), 200u, 200u},
        {2, Bytes({'a', 'b', '\0', 'c'}), "ab", "ab"},
        {3, Bytes<std::uint16_t>({1, 65535}), pair, pair},
        {4, Bytes({4000000000u}), 4000000000u, 4000000000u},
        {5, Bytes({28u, 10u}), Unsigned(28, 10), 2.8},
        {5, Bytes({28u, 0u}), Unsigned(28, 0), 0.0},
        {6, Bytes<std::int8_t>({-1}), -1, -1},
        {7, Bytes({'x'}), Vyk::ByteArray("x", 1), Vyk::ByteArray("x", 1)},
        {8, Bytes<std::int16_t>({-1}), -1, -1},
        {9, Bytes({-5}), -5, -5},
        {10, Bytes({-3, 2}), Signed(-3, 2), -1.5},
        {11, Bytes({0.25f}), 0.25, 0.25},
        {12, Bytes({0.1}), 0.1, 0.1},
        {13, Bytes({8u}), Value(), Value()},
    };
    for (const Case& c : cases)
    {
        VYKExifLocal exif;
        ASSERT_TRUE(exif.SetRawTagValue({0, 1}, c.type, c.bytes));
        const VYKPropertyItem* item = nullptr;
        ASSERT_TRUE(VYKExif_GetPropertyItemReference(&exif, {0, 1}, &item));
        EXPECT_EQ(exif.GetTagValue({0, 1}), c.exact) << c.type;
        // The kind of value is compared too, so that a number has to come back with the signedness
        // and precision of its row.
        EXPECT_EQ(exif.GetTagValue({0, 1}).Type(), c.exact.Type()) << c.type;
        EXPECT_EQ(PropertyItemToValue(item, false), c.real) << c.type;
        EXPECT_EQ(PropertyItemToValue(item, false).Type(), c.real.Type()) << c.type;
    }
    // This item claims two four-byte numbers but was given no data. The reader must return an
    // invalid value and not trust the size alone.
    VYKPropertyItem withoutData;
    withoutData.type = 4;
    withoutData.size = 8;
    EXPECT_FALSE(PropertyItemToValue(&withoutData, true).IsValid());
}

TEST(TypedValues, ReadsNumbersTextsAndArrays)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    exif.SetRawTagValue({0, 3}, 3, Bytes<std::uint16_t>({1, 2, 3}));
    exif.SetTagValue({0, 271}, "abc");
    exif.SetTagValue({0, 274}, 7);

    // The start value 42 shows further down that a failed cast leaves the output as it was.
    int number = 42;
    std::string text;
    EXPECT_FALSE(exif.GetTagValueAs({0, 999}, &number));
    EXPECT_FALSE(exif.GetTagValueIfPresent<int>({0, 999}).has_value());
    EXPECT_TRUE(exif.GetTagValueAs({0, 271}, &text));
    EXPECT_EQ(text, "abc");
    EXPECT_EQ(exif.GetTagValueIfPresent<unsigned short>({0, 274}), 7);
    std::array<unsigned short, 3> three{};
    EXPECT_TRUE(exif.GetTagValueAs({0, 3}, three));
    EXPECT_EQ(three[2], 3);
    // A single number may fill an array of one element, but an array of two is refused further
    // down.
    std::array<unsigned int, 1> one{};
    EXPECT_TRUE(exif.GetTagValueAs({0, 274}, one));
    EXPECT_EQ(one[0], 7u);
    // A missing tag is no error and logs nothing. This has to be checked before the failing casts
    // below add their lines.
    EXPECT_TRUE(log.Lines().empty());

    EXPECT_FALSE(exif.GetTagValueAs({0, 271}, &number));
    EXPECT_EQ(number, 42);
    EXPECT_TRUE(log.Contains(": Failed to cast tag 0:271 value."));
    EXPECT_FALSE(exif.GetTagValueIfPresent<int>({0, 271}).has_value());
    EXPECT_TRUE(log.Contains("VYKExif::GetTagValueIfPresent::120: Failed to cast tag 0:271 value."));
    std::array<int, 2> two{};
    // The count must match exactly: three stored numbers are not cut down to two.
    EXPECT_FALSE(exif.GetTagValueAs({0, 3}, two));
    EXPECT_TRUE(log.Contains(": Tag 0:3 size is 3. 2 items were required."));
    EXPECT_FALSE(exif.GetTagValueAs({0, 274}, two.data(), two.data() + 2));
    EXPECT_TRUE(log.Contains(": Tag 0:274 is not an array."));
}

TEST(TypedValues, RawBytesMustFitTheirType)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    // Five bytes are not a multiple of two, type 0 has no element size, and an empty value is
    // refused as well.
    EXPECT_FALSE(exif.SetRawTagValue({0, 1}, 3, {1, 2, 3, 4, 5}));
    EXPECT_FALSE(exif.SetRawTagValue({0, 1}, 0, {1}));
    EXPECT_FALSE(exif.SetRawTagValue({0, 1}, 1, {}));
    EXPECT_TRUE(log.Contains("VYKExif::SetRawTagValue: Incorrect raw data size 5 for tag type 3"));
    EXPECT_TRUE(log.Contains("VYKExif::SetRawTagValue: Element size is 0 for tag type 0"));
    EXPECT_FALSE(exif.HasTag({0, 1}));
}
