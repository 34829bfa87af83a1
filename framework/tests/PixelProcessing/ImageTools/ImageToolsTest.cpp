/*
 * Runs plane operations on small images and compares the results with numbers worked out by hand,
 * often for the portable and the IPP tools side by side, because the two round, flip and refuse
 * differently. Simple arithmetic goes through tables: a Check overload fills planes with one
 * sample, calls the method through a member pointer and lets GetResult look at each place and each
 * gap. The other tests build their own buffers. Tools are made anew where a particular
 * implementation matters, while a few calls use the shared instance.
 */
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "PixelProcessing/ImageTools/BorderBands.h"
#include "Support/LogCapture.h"

#include <array>
#include <vector>

#include <gtest/gtest.h>

using Implementation = ImageTools::ImplementationType;

namespace
{

// The caller owns the tools. A type that Create doesn't know gives an empty pointer.
std::unique_ptr<const ImageTools> MakeTools(Implementation type)
{
    return std::unique_ptr<const ImageTools>(ImageTools::Create(type, false));
}

constexpr int kWidth = 37, kHeight = 3, kPitch = kWidth + 3;  // some vector registers and a rest; gaps

template <class T>
using Samples = std::array<T, kPitch * kHeight>;

// The gaps are filled as well, so a result plane made with kGap shows a write past the end of a
// row.
template <class T>
Samples<T> Fill(T sample)
{
    Samples<T> samples;
    samples.fill(sample);
    return samples;
}

constexpr int kGap = 55;

/// The sample that all places have got; the gaps between the rows are as before.
template <class T>
double GetResult(const Samples<T>& samples)
{
    // Place i belongs to a row while i % 40 is below 37. Comparing with the first sample catches a
    // vector loop and its rest that disagree, and the index tells which of them failed.
    for (int i = 0; i < kPitch * kHeight; ++i)
        EXPECT_EQ(samples[i], i % kPitch < kWidth ? samples[0] : T{kGap}) << i;
    return samples[0];
}

// Row step in bytes: 40 for 8 bit samples, 80 for 16 bit and 160 for floats.
template <class T>
constexpr int kStep = kPitch * sizeof(T);

// One row of a table: each plane holds a single sample, so one expected number describes the whole
// result.
template <class T>
struct TwoPlanes
{
    bool (ImageTools::*operation)(const T*, const T*, T*, int, int, int, int, int) const;
    T a, b, result;
};

template <class T>
void Check(const std::vector<TwoPlanes<T>>& cases)
{
    for (const Implementation type : {Implementation::Portable, Implementation::IPP})
        for (const auto& c : cases)
        {
            const auto tools = MakeTools(type);
            const Samples<T> a = Fill(c.a), b = Fill(c.b);
            Samples<T> result = Fill(T{kGap});
            // Takes the first source and the target as arguments, so that the same call can be
            // repeated with a null source, which has to be refused.
            const auto run = [&](const T* first, T* target) {
                return (tools.get()->*c.operation)(first, b.data(), target, kWidth, kHeight, kStep<T>,
                                                   kStep<T>, kStep<T>);
            };
            ASSERT_TRUE(run(a.data(), result.data()));
            // The unary plus turns a byte into an int, which is printed as a number and not as a
            // character.
            EXPECT_EQ(GetResult(result), c.result) << +c.a << " and " << +c.b;
            EXPECT_FALSE(run(nullptr, result.data()));
        }
}

/// The tools round the results of these in two ways.
template <class T>
struct WithConstant
{
    // The shift divides the result by 2 to the power of shift, so the rounding only shows where
    // bits are dropped.
    bool (ImageTools::*operation)(const T*, T*, T, unsigned int, int, int, int, int) const;
    T sample, value;
    unsigned int shift;
    T portable, ipp;
};

template <class T>
void Check(const std::vector<WithConstant<T>>& cases)
{
    for (const Implementation type : {Implementation::Portable, Implementation::IPP})
        for (const auto& c : cases)
        {
            const auto tools = MakeTools(type);
            const Samples<T> samples = Fill(c.sample);
            Samples<T> result = Fill(T{kGap});
            ASSERT_TRUE((tools.get()->*c.operation)(samples.data(), result.data(), c.value, c.shift, kWidth,
                                                    kHeight, kStep<T>, kStep<T>));
            EXPECT_EQ(GetResult(result), type == Implementation::IPP ? c.ipp : c.portable)
                << +c.sample << " and " << +c.value;
        }
}

using Bytes = std::vector<std::uint8_t>;
using Words = std::vector<std::int16_t>;

}  // namespace

TEST(ImageTools, AreMadeAndShared)
{
    EXPECT_EQ(ImageTools::Create(static_cast<Implementation>(2), false), nullptr);
    // For the same unknown type Create gives nothing, whereas CreateImageTools falls back to the
    // IPP tools.
    const std::unique_ptr<const ImageTools> other(
        CreateImageTools(static_cast<Implementation>(2), false, false));
    EXPECT_EQ(other->GetName(), "IPP");
    EXPECT_EQ(MakeTools(Implementation::Portable)->GetVersion(), "Generic C Image Tools library 0.1");
    const ImageTools* const shared = GetImageToolsInstance();
    EXPECT_EQ(shared, GetImageToolsInstance());
    EXPECT_EQ(shared->GetImplementationType(), ImageTools::GetBestImplementationType());
    // A second release with nothing left to release must do no harm, and the next request has to
    // give an instance again.
    ReleaseImageToolsInstance();
    ReleaseImageToolsInstance();
    EXPECT_NE(GetImageToolsInstance(), nullptr);
}

TEST(ImageTools, CombineTwoPlanes)
{
    // Results saturate instead of wrapping: 250 + 10 = 260 becomes 255, and 10 - 250 becomes 0.
    // The absolute difference must not be clamped before its sign is dropped, or 240 would be 0.
    Check<std::uint8_t>({{&ImageTools::Add8u, 250, 10, 255},
                         {&ImageTools::Substract8u, 10, 250, 0},
                         {&ImageTools::AbsoluteDifference8u, 10, 250, 240},
                         {&ImageTools::Max2Buffers8u, 10, 250, 250},
                         {&ImageTools::Min2Buffers8u, 10, 250, 10}});
    // The widest difference, 32767 + 32768 = 65535, doesn't fit into 16 signed bits and ends at
    // 32767.
    Check<std::int16_t>({{&ImageTools::Add16s, 30000, 10000, 32767},
                         {&ImageTools::Substract16s, -30000, 10000, -32768},
                         {&ImageTools::AbsoluteDifference16s, 32767, -32768, 32767},
                         {&ImageTools::Max2Buffers16s, -10, 250, 250},
                         {&ImageTools::Min2Buffers16s, -10, 250, -10}});
    Check<float>({{&ImageTools::Min2Buffers32f, 1.5f, 0.5f, 0.5f}});
    std::int16_t sum = 30000;
    const std::int16_t other = 10000;
    // The overload with two planes adds the first to the second and leaves the sum there.
    EXPECT_TRUE(GetImageToolsInstance()->Add16s(&other, &sum, 1, 1, 2, 2));
    EXPECT_EQ(sum, 32767);
}

TEST(ImageTools, ShiftAndRoundResults)
{
    // The shift comes before the clamp: 260 / 2 = 130, where clamping first would give 127. The
    // portable tools drop the fraction, so 7 / 4, 10 / 4 and 14 / 4 give 1, 2 and 3. IPP rounds to
    // the nearest with halves to even, which gives 2, 2 and 4.
    Check<std::uint8_t>({{&ImageTools::AddConstant8u, 250, 10, 1, 130, 130},
                         {&ImageTools::AddConstant8u, 3, 4, 2, 1, 2},
                         {&ImageTools::AddConstant8u, 3, 7, 2, 2, 2},
                         {&ImageTools::AddConstant8u, 3, 11, 2, 3, 4},
                         {&ImageTools::SubtractConstant8u, 3, 11, 2, 0, 0},
                         {&ImageTools::MultiplyConstant8u, 200, 200, 0, 255, 255},
                         {&ImageTools::MultiplyConstant8u, 200, 200, 9, 78, 78}});
    // Below zero the portable shift rounds down: -21 / 2 = -10.5 becomes -11, while IPP takes the
    // even -10. For -7 / 4 = -1.75 both ways lead to -2.
    Check<std::int16_t>({{&ImageTools::AddConstant16s, -3, -4, 2, -2, -2},
                         {&ImageTools::MultiplyConstant16s, -30000, 30000, 0, -32768, -32768},
                         {&ImageTools::MultiplyConstant16s, -3, 7, 1, -11, -10}});
    std::uint8_t portable = 250, ipp = 250;
    EXPECT_TRUE(MakeTools(Implementation::Portable)->AddConstant8uInPlace(&portable, 10, 1, 1, 1, 1));
    EXPECT_TRUE(MakeTools(Implementation::IPP)->AddConstant8uInPlace(&ipp, 10, 1, 1, 1, 1));
    EXPECT_EQ(portable, 255);
    EXPECT_EQ(ipp, 130);
}

TEST(ImageTools, ConvertFloats)
{
    const std::array<float, 5> floats{2.7f, -0.5f, 300, -2.5f, -1e30f};
    const auto convert = [&](Implementation type) {
        Bytes bytes(5);
        Words words(5);
        EXPECT_TRUE(MakeTools(type)->Convert32f8u(floats.data(), bytes.data(), 5, 1, -1, -1));
        EXPECT_TRUE(MakeTools(type)->Convert32f16s(floats.data(), words.data(), 5, 1, -1, -1));
        return std::pair(bytes, words);
    };
    // The portable tools round to the nearest with halves away from zero, so -0.5 becomes -1 and
    // -2.5 becomes -3. IPP cuts the fraction off: 2.7 becomes 2. In both, values out of range end
    // at the limits of the type.
    EXPECT_EQ(convert(Implementation::Portable),
              std::pair(Bytes({3, 0, 255, 0, 0}), Words({3, -1, 300, -3, -32768})));
    EXPECT_EQ(convert(Implementation::IPP),
              std::pair(Bytes({2, 0, 255, 0, 0}), Words({2, 0, 300, -2, -32768})));
}

TEST(ImageTools, SaturateOutsideOfTheLimits)
{
    struct Case
    {
        int low, high;
        Bytes portable, ipp;  ///< empty when refused
    };
    const Bytes samples{0, 10, 15, 20, 255};
    // The limits themselves are replaced too: with 10 and 20, the sample 10 becomes 7 and 20
    // becomes 9. The full range 0 to 255 is a plain copy for the portable tools, but IPP still
    // replaces 0 and 255. Two neighbouring limits are refused by IPP only. With 255 as the lower
    // limit IPP applies just the upper one, so 0 and 10 stay.
    for (const Case& c : {Case{10, 20, {7, 7, 15, 9, 9}, {7, 7, 15, 9, 9}},
                          {0, 255, samples, {7, 10, 15, 20, 9}},
                          {10, 11, {7, 7, 9, 9, 9}, {}},
                          {20, 10, {}, {}},
                          {255, 15, {}, {0, 10, 9, 9, 9}}})
        for (const Implementation type : {Implementation::Portable, Implementation::IPP})
        {
            Bytes result(5);
            // A refusal becomes an empty vector, so that one comparison covers both the return
            // value and the samples.
            if (!MakeTools(type)->Saturate8u(samples.data(), result.data(), 5, 1, c.low, c.high, 7, 9, 5, 5))
                result.clear();
            EXPECT_EQ(result, type == Implementation::IPP ? c.ipp : c.portable) << c.low << " " << c.high;
        }
}

TEST(ImageTools, FlipPlanes)
{
    const Bytes image{1, 2, 3, 4, 5, 6};
    const auto flip = [&](Implementation type, int direction) {
        Bytes result(6);
        const bool works = MakeTools(type)->Flip8u(image.data(), result.data(), 3, 2,
                                                   static_cast<ImageTools::FlipType>(direction), 3, 3);
        return works ? result : Bytes();
    };
    const Bytes upsideDown{4, 5, 6, 1, 2, 3}, mirrored{3, 2, 1, 6, 5, 4}, turned{6, 5, 4, 3, 2, 1};
    // The index is the numeric value of the flip type. The implementations swap the meaning of 1
    // and 2, and both refuse 4, which gives the empty entry.
    const Bytes portable[] = {image, upsideDown, mirrored, turned, {}};
    const Bytes ipp[] = {image, mirrored, upsideDown, turned, {}};
    for (int direction = 0; direction < 5; ++direction)
    {
        EXPECT_EQ(flip(Implementation::Portable, direction), portable[direction]);
        EXPECT_EQ(flip(Implementation::IPP, direction), ipp[direction]);
    }
    // Source and target share memory here, and the step shrinks from 4 to 3. The second row moves
    // one byte forward onto its own start, so the copy has to cope with overlapping rows.
    Bytes rows{1, 2, 3, 0, 4, 5, 6};
    EXPECT_TRUE(MakeTools(Implementation::Portable)
                    ->Flip8u(rows.data(), rows.data(), 3, 2, ImageTools::FlipType::FlipNone, 4, 3));
    EXPECT_EQ(Bytes(rows.begin(), rows.begin() + 6), image);
}

TEST(ImageTools, ConvertColors)
{
    const auto tools = MakeTools(Implementation::Portable);
    // Four pixels, read as 2 x 2: white, black, a grey and a colour. The first three should leave
    // U and V close to the neutral 128.
    const Bytes r{255, 0, 128, 200}, g{255, 0, 128, 30}, b{255, 0, 128, 90};
    Bytes y(4), u(4), v(4), red(4), green(4), blue(4);
    const std::uint8_t* rgb[] = {r.data(), g.data(), b.data()};
    std::uint8_t* yuv[] = {y.data(), u.data(), v.data()};
    ASSERT_TRUE(tools->RGB2YUVConversion8u(rgb, yuv, 2, 2, 2, 2));
    EXPECT_EQ(y, Bytes({254, 0, 128, 87}));
    EXPECT_EQ(u, Bytes({128, 128, 127, 129}));
    EXPECT_EQ(v, Bytes({128, 128, 128, 226}));
    const std::uint8_t* from[] = {y.data(), u.data(), v.data()};
    std::uint8_t* back[] = {red.data(), green.data(), blue.data()};
    ASSERT_TRUE(tools->YUV2RGBConversion8u(from, back, 2, 2, 2, 2));
    EXPECT_NEAR(red[3], 200, 2);
    EXPECT_NEAR(green[3], 30, 2);
    EXPECT_NEAR(blue[3], 90, 2);
    // The plane pointers in rgb are used a second time, which works only because the first
    // conversion didn't move them. The grey gives 127 here and 128 above, as the two conversions
    // round differently.
    ASSERT_TRUE(tools->RGB2YConversion8u(rgb, y.data(), 2, 2, 2, 2));
    EXPECT_EQ(y, Bytes({254, 0, 127, 87}));
    EXPECT_FALSE(tools->RGB2YUVConversion8u(nullptr, yuv, 2, 2, 2, 2));
}

TEST(ImageTools, ApplyMatrices)
{
    const auto tools = MakeTools(Implementation::IPP);
    Bytes r{10, 100}, g{20, 150}, b{30, 200};
    // With a shift of 8, 256 stands for 1. The rows give b, 2r + g and -r: the first pixel becomes
    // 30, 2 * 10 + 20 = 40 and 0, and the second has 350 clamped to 255. Writing in place demands
    // that the three samples of a pixel are read before one is stored.
    const int matrix[3][3] = {{0, 0, 256}, {512, 256, 0}, {-256, 0, 0}};
    const std::uint8_t* from[] = {r.data(), g.data(), b.data()};
    std::uint8_t* to[] = {r.data(), g.data(), b.data()};
    ASSERT_TRUE(tools->ApplyMatrix8u(from, to, matrix, 8, 1, 2, 1, 1));
    EXPECT_EQ(r, Bytes({30, 200}));
    EXPECT_EQ(g, Bytes({40, 255}));
    EXPECT_EQ(b, Bytes({0, 0}));
    // The call moves the caller's pointers past the two rows, so they can't be used for a second
    // call without being set again.
    EXPECT_EQ(from[0], r.data() + 2);
    EXPECT_EQ(to[2], b.data() + 2);

    const Bytes table{5, 6, 7};
    const std::uint8_t* again[] = {r.data(), g.data(), b.data()};
    std::uint8_t* target[] = {r.data(), g.data(), b.data()};
    const int identity[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    // Results are limited to 39 to 41 and looked up relative to 39: 30 reads entry 0, 40 entry 1
    // and 200 entry 2. Without the limits the small table would be overrun.
    ASSERT_TRUE(tools->ApplyMatrixLUT8u(again, target, identity, 0, table.data(), 39, 41, 1, 2, 1, 1));
    EXPECT_EQ(r, Bytes({5, 7}));
    EXPECT_EQ(g, Bytes({6, 7}));
}

TEST(ImageTools, BlendPlanes)
{
    const Bytes a{255, 10, 0}, b{0, 10, 200}, alpha{255, 9, 128};
    Bytes result(3);
    const auto tools = MakeTools(Implementation::IPP);
    ASSERT_TRUE(tools->BlendFilter8u(a.data(), b.data(), alpha.data(), result.data(), 3, 1, 3, 3, 3, 3));
    // Alpha weights the first plane. Even the full 255 doesn't reproduce it exactly: 255 over 0
    // gives 254.
    EXPECT_EQ(result, Bytes({254, 10, 100}));
    // Without an alpha plane the result is the second source.
    ASSERT_TRUE(tools->BlendFilter8u(a.data(), b.data(), nullptr, result.data(), 3, 1, 3, 3, 3, 3));
    EXPECT_EQ(result, b);
}

TEST(ImageTools, MeasurePlanes)
{
    const auto tools = MakeTools(Implementation::Portable);
    const Bytes bytes{0, 255, 255, 255};
    const Words words{1, 2, 3, 4};
    EXPECT_EQ(tools->MeanPixels8u(bytes.data(), 2, 2, 2), 191.25f);
    // A width of 0 gives a mean of 0, not a division by zero.
    EXPECT_EQ(tools->MeanPixels16s(words.data(), 0, 2, 4), 0);
    float mean = 0, variance = 0;
    ASSERT_TRUE(tools->MeanVariancePixels16s(words.data(), 2, 2, mean, variance, 4));
    EXPECT_EQ(std::pair(mean, variance), std::pair(2.5f, 1.25f));
    // 1000.1 has no exact float, so a sum that loses digits would give a mean that is slightly off
    // or a variance other than 0.
    const std::vector<float> floats(9, 1000.1f);
    ASSERT_TRUE(tools->MeanVariancePixels32f(floats.data(), 3, 3, mean, variance, 12));
    EXPECT_EQ(std::pair(mean, variance), std::pair(1000.1f, 0.0f));
    // Limits may lie outside of the byte range, and both are inclusive. Reversed limits give -1,
    // which can't be mistaken for a count.
    EXPECT_EQ(tools->CountPixelsInRange8u(bytes.data(), 2, 2, -10, 254, 2), 1);
    EXPECT_EQ(tools->CountPixelsInRange8u(bytes.data(), 2, 2, 20, 10, 2), -1);
    const Bytes many(2000, 255);
    // Each row has 999 samples and one byte of gap. The gap holds 255 as well, so counting it
    // would give 2000.
    EXPECT_EQ(tools->CountPixelsInRange8u(many.data(), 999, 2, 255, 300, 1000), 1998);
    EXPECT_EQ(tools->PercentagePixelsInRange8u(bytes.data(), 2, 2, 0, 0, 2), 25);
}

TEST(ImageTools, CountSamplesInBins)
{
    const Words samples{-5, 0, 4095, 4096, 32767};
    const auto count = [&](Implementation type, int binCount) {
        // The bins start at 9 to show that the call sets them and doesn't add to what was there.
        std::vector<unsigned int> bins(binCount, 9);
        const bool works = MakeTools(type)->Histogram16s(samples.data(), 5, 1, binCount, bins.data(), 10);
        return works ? bins : std::vector<unsigned int>();
    };
    // Eight bins of 4096 values cover 0 to 32767, so 4095 falls into the first and 4096 into the
    // second. The portable tools put -5 into the first bin, while IPP leaves it out.
    EXPECT_EQ(count(Implementation::Portable, 8), std::vector<unsigned int>({3, 1, 0, 0, 0, 0, 0, 1}));
    EXPECT_EQ(count(Implementation::IPP, 8), std::vector<unsigned int>({2, 1, 0, 0, 0, 0, 0, 1}));
    EXPECT_TRUE(count(Implementation::Portable, 6).empty());
    EXPECT_EQ(count(Implementation::IPP, 3), std::vector<unsigned int>({3, 0, 1}));
}

TEST(ImageTools, RefuseFloatPlanesWithoutSteps)
{
    const VykTest::LogCapture log;
    const std::vector<float> a{1, 2}, b{3, 4};
    std::vector<float> result(2);
    const auto tools = MakeTools(Implementation::IPP);
    // The second step is 0, less than a row of two floats; the refusal is logged with the name of
    // the method.
    EXPECT_FALSE(tools->AddC1(a.data(), 8, b.data(), 0, result.data(), 8, 2, 1));
    EXPECT_EQ(log.Lines(), std::vector<std::string>{"ERROR ImageToolsIPP::AddC1 line step incorrect"});
    ASSERT_TRUE(tools->MultiplyC1(a.data(), 8, b.data(), 8, result.data(), 8, 2, 1));
    EXPECT_EQ(result, std::vector<float>({3, 8}));
}

/// An edge stays where the guide has one, and is smoothed away where the guide is flat.
TEST(ImageTools, FilterGuided)
{
    constexpr int width = 24, height = 7, radius = 3;
    const auto tools = MakeTools(Implementation::IPP);
    std::vector<float> edge(width * height), flat(edge.size(), 0.5f), output(edge.size()),
        byFlat(edge.size());
    // Columns 0 to 11 are 0 and columns 12 to 23 are 1.
    for (int i = 0; i < width * height; ++i)
        edge[i] = i % width < width / 2 ? 0.0f : 1.0f;
    tools->SelfGuidedFilter32f(edge.data(), output.data(), width, height, radius, 0.01f);
    for (int i = 0; i < width * height; ++i)
        EXPECT_NEAR(output[i], edge[i], 0.001);
    std::vector<float> input = edge;
    tools->GuidedFilter32f(input.data(), edge.data(), output.data(), width, height, radius, 0.01f);
    for (int i = 0; i < width * height; ++i)
        EXPECT_NEAR(output[i], edge[i], 0.001);
    // The input is set again before this call, so nothing that the previous one may have left in
    // it counts.
    input = edge;
    tools->GuidedFilter32f(input.data(), flat.data(), byFlat.data(), width, height, radius, 0.01f);
    // A flat guide leaves a mean of means over 7 columns. Around column 12 the inner means are 1 /
    // 7 to 7 / 7, and their mean is 28 / 49 = 4 / 7. The corner is too far from the edge to see
    // it.
    EXPECT_NEAR(byFlat[width * 3 + width / 2], 4.0 / 7, 0.001);
    EXPECT_NEAR(byFlat[0], 0, 0.001);

    std::vector<float> margin(edge.size(), 9);
    tools->GuidedFilterApplyMeans32f(edge.data(), flat.data(), flat.data(), width, height, 2, margin.data());
    // Places nearer than 2 to the border aren't written, so row 1 keeps its 9. At (2, 2) the edge
    // plane is 0, which leaves the added 0.5.
    EXPECT_EQ(margin[width + 5], 9);
    EXPECT_EQ(margin[2 * width + 2], 0.5f);
}

TEST(BorderBands, AreCopiedAndFilled)
{
    struct Case
    {
        int left, right, top, bottom;
        Bytes result;
    };
    const Bytes ones(12, 1);
    // Bands with a negative size count as absent, and those that overlap or exceed the 4 x 3 plane
    // are cut to it. Copying from ones and filling with 1 must match, so both share one expected
    // result.
    for (const Case& c : {Case{1, 1, 1, 0, {1, 1, 1, 1, 1, 0, 0, 1, 1, 0, 0, 1}},
                          {-1, -2, -1, 1, {0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1}},
                          {2, 2, 0, 0, ones},
                          {0, 0, 1, 2, ones},
                          {9, 0, 0, 0, ones}})
    {
        Bytes copied(12), filled(12);
        EXPECT_TRUE(ImageTools_CopyBorders8u(ones.data(), copied.data(), 4, 3, c.left, c.right, c.top,
                                             c.bottom, -1, 4));
        EXPECT_TRUE(ImageTools_FillBorders8u(filled.data(), 4, 3, c.left, c.right, c.top, c.bottom, 1, 4));
        EXPECT_EQ(copied, c.result);
        EXPECT_EQ(filled, c.result);
    }
}
