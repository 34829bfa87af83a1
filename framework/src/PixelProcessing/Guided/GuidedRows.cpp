/*
 * Computes the guided filter in two rounds of box means, each fed with a few rows at a time. The
 * first round averages the samples and their products, and a Find functor turns these means into
 * the coefficients a and b of each pixel. The second round averages a and b, and a last functor
 * either applies them to the guide or hands them out. Load functors supply the pixels of a round,
 * while the others take its means for eight pixels at once. Rows go through in increasing order,
 * as the reader functions expect.
 */
#include "PixelProcessing/Guided/GuidedRows.h"

#include "PixelProcessing/Filters/BoxMeans.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace Vyk
{

namespace
{

using Numbers = Lanes<4>::Sums;

// Takes the number of samples left in the row. Near the right edge the missing ones become 0
// instead of being read from beyond the row: with two left the result is s0, s1, 0, 0. A count of
// zero or less gives four zeros.
[[gnu::always_inline]] inline void LoadFour(const float* from, std::ptrdiff_t count, Four& samples)
{
    if (count >= 4) [[likely]]
        samples = reinterpret_cast<const Four&>(*from);
    else
        for (std::ptrdiff_t i = 0; i < 4; ++i)
            samples[i] = i < count ? from[i] : 0;
}

/// The compiler finds the one instruction for it.
[[gnu::always_inline]] inline void Widen(const Four& samples, Numbers& numbers)
{
    numbers = Numbers{samples[0], samples[1], samples[2], samples[3]};
}

/// Loads input, guide, their product and the square of the guide.
struct LoadWithGuide
{
    std::array<const float*, kRowsAtOnce<4>> inputs, guides;
    int width;

    // Writes one vector for each of four pixels from x, in the order input, guide, product,
    // square. FindCoefficients takes the means in this same order, so the two have to change
    // together.
    [[gnu::always_inline]] void operator()(int row, std::ptrdiff_t x, Numbers* pixels) const
    {
        Four input, guide;
        LoadFour(inputs[row] + x, width - x, input);
        LoadFour(guides[row] + x, width - x, guide);
        const Four product = guide * input;
        Numbers wideInput, wideGuide, wideProduct;
        Widen(input, wideInput);
        Widen(guide, wideGuide);
        Widen(product, wideProduct);
        const Numbers square = wideGuide * wideGuide;
        // Holds i0, g0, i2, g2, and the next vector the same of pixels 1 and 3. The products are
        // arranged alike, so joining the low halves gives pixels 0 and 1, and joining the high
        // halves gives pixels 2 and 3.
        const Numbers evenPairs = __builtin_shufflevector(wideInput, wideGuide, 0, 4, 2, 6);
        const Numbers oddPairs = __builtin_shufflevector(wideInput, wideGuide, 1, 5, 3, 7);
        const Numbers evenProducts = __builtin_shufflevector(wideProduct, square, 0, 4, 2, 6);
        const Numbers oddProducts = __builtin_shufflevector(wideProduct, square, 1, 5, 3, 7);
        pixels[0] = __builtin_shufflevector(evenPairs, evenProducts, 0, 1, 4, 5);
        pixels[1] = __builtin_shufflevector(oddPairs, oddProducts, 0, 1, 4, 5);
        pixels[2] = __builtin_shufflevector(evenPairs, evenProducts, 2, 3, 6, 7);
        pixels[3] = __builtin_shufflevector(oddPairs, oddProducts, 2, 3, 6, 7);
    }
};

/// Loads samples and their squares.
struct LoadAlone
{
    std::array<const float*, kRowsAtOnce<2>> inputs;
    int width;

    [[gnu::always_inline]] void operator()(int row, std::ptrdiff_t x, Lanes<2>::Sums* pixels) const
    {
        const float* const from = inputs[row] + x;
        // The column x itself has to lie in the row. In a row of odd width the last step has just
        // one sample, and the other becomes 0.
        const Lanes<2>::Sums two = {from[0], x + 1 < width ? from[1] : 0};
        const Lanes<2>::Sums squares = two * two;
        pixels[0] = __builtin_shufflevector(two, squares, 0, 2);
        pixels[1] = __builtin_shufflevector(two, squares, 1, 3);
    }
};

/// Loads pairs that lie together, from rows that are long enough for all that is loaded at once.
struct LoadPairs
{
    const float* pairs;
    std::ptrdiff_t rowLength;

    // Two pixels are four floats. The right edge needs no test, since at the last column of an odd
    // width the second pair falls into the spare room at the end of the row.
    [[gnu::always_inline]] void operator()(int row, std::ptrdiff_t x, Lanes<2>::Sums* pixels) const
    {
        const float* const from = pairs + rowLength * row + 2 * x;
        pixels[0] = Lanes<2>::Sums{from[0], from[1]};
        pixels[1] = Lanes<2>::Sums{from[2], from[3]};
    }
};

/// The halves lie apart.
[[gnu::always_inline]] inline void LoadHalves(const float* low, const float* high, Eight& both)
{
    both = __builtin_shufflevector(reinterpret_cast<const Four&>(*low), reinterpret_cast<const Four&>(*high),
                                   0, 1, 2, 3, 4, 5, 6, 7);
}

/// Takes eight pairs apart.
[[gnu::always_inline]] inline void Split(const float* pairs, Eight& first, Eight& second)
{
    // The first gets floats 0 to 3 and 8 to 11, the second 4 to 7 and 12 to 15. Loaded like this,
    // each half of a result is drawn from the same halves of its sources, and still the even
    // floats 0 to 14 come out in order.
    Eight outer, inner;
    LoadHalves(pairs, pairs + 8, outer);
    LoadHalves(pairs + 4, pairs + 12, inner);
    first = __builtin_shufflevector(outer, inner, 0, 2, 8, 10, 4, 6, 12, 14);
    second = __builtin_shufflevector(outer, inner, 1, 3, 9, 11, 5, 7, 13, 15);
}

// Undoes Split: writes sixteen floats as first 0, second 0, first 1, second 1 and so on.
[[gnu::always_inline]] inline void StorePairs(const Eight& first, const Eight& second, float* pairs)
{
    // Holds pairs 0, 1, 4 and 5, and the next vector pairs 2, 3, 6 and 7, so their halves are
    // stored in turn.
    const Eight outer = __builtin_shufflevector(first, second, 0, 8, 1, 9, 4, 12, 5, 13);
    const Eight inner = __builtin_shufflevector(first, second, 2, 10, 3, 11, 6, 14, 7, 15);
    Four* const to = reinterpret_cast<Four*>(pairs);
    to[0] = __builtin_shufflevector(outer, outer, 0, 1, 2, 3);
    to[1] = __builtin_shufflevector(inner, inner, 0, 1, 2, 3);
    to[2] = __builtin_shufflevector(outer, outer, 4, 5, 6, 7);
    to[3] = __builtin_shufflevector(inner, inner, 4, 5, 6, 7);
}

// The coefficients of an input that guides itself. Covariance and variance are then the same, so
// two means per pixel are enough.
struct FindOwnCoefficients
{
    float epsilon;
    float* coefficients;

    [[gnu::always_inline]] void operator()(std::ptrdiff_t x, const float* means) const
    {
        Eight mean, square;
        Split(means, mean, square);
        // With mean 0.5, mean square 0.26 and epsilon 0.1 the variance is 0.01, a is 0.01 / 0.02 =
        // 0.5 and b is 0.25. Where the variance is far below epsilon squared, a nears 0 and the
        // result nears the mean; far above it, a nears 1 and the samples stay as they are.
        const Eight variance = square - mean * mean;
        const Eight a = variance / (variance + epsilon * epsilon);
        StorePairs(a, (1 - a) * mean, coefficients + 2 * x);
    }
};

// Finds the a and b with which a * guide + b comes close to the input inside a window. Epsilon
// holds a back where the guide hardly varies.
struct FindCoefficients
{
    float epsilon;
    float* coefficients;

    [[gnu::always_inline]] void operator()(std::ptrdiff_t x, const float* means) const
    {
        // Eight pixels with four means each are 32 floats. Pixel i goes to a low half and pixel i
        // + 4 to the high half beside it; the shuffles then turn rows into columns within each
        // half, which leaves the eight pixels in order.
        Eight pixels[4];
        for (int i = 0; i < 4; ++i)
            LoadHalves(means + 4 * i, means + 4 * i + 16, pixels[i]);
        const Eight a0 = __builtin_shufflevector(pixels[0], pixels[1], 0, 8, 1, 9, 4, 12, 5, 13);
        const Eight a1 = __builtin_shufflevector(pixels[2], pixels[3], 0, 8, 1, 9, 4, 12, 5, 13);
        const Eight b0 = __builtin_shufflevector(pixels[0], pixels[1], 2, 10, 3, 11, 6, 14, 7, 15);
        const Eight b1 = __builtin_shufflevector(pixels[2], pixels[3], 2, 10, 3, 11, 6, 14, 7, 15);
        const Eight input = __builtin_shufflevector(a0, a1, 0, 1, 8, 9, 4, 5, 12, 13);
        const Eight guide = __builtin_shufflevector(a0, a1, 2, 3, 10, 11, 6, 7, 14, 15);
        const Eight product = __builtin_shufflevector(b0, b1, 0, 1, 8, 9, 4, 5, 12, 13);
        const Eight square = __builtin_shufflevector(b0, b1, 2, 3, 10, 11, 6, 7, 14, 15);
        // With means of 0.6 for the input, 0.5 for the guide, 0.31 for the product and 0.26 for
        // the square, and epsilon 0.1, covariance and variance are both 0.01. So a is 0.5 and b is
        // 0.6 - 0.25 = 0.35.
        const Eight covariance = product - input * guide;
        const Eight a = covariance / (square - guide * guide + epsilon * epsilon);
        StorePairs(a, input - a * guide, coefficients + 2 * x);
    }
};

/// Applies means of coefficients to the guide. The output has room for all that is written at once.
struct ApplyCoefficients
{
    const float* guide;
    float* output;
    int width;

    [[gnu::always_inline]] void operator()(std::ptrdiff_t x, const float* means) const
    {
        Eight a, b, samples;
        Split(means, a, b);
        // The guide's row may end at the width, so a whole vector is loaded only while it fits.
        // With width 10 and x 8, two samples are read and the others are 0; their results land
        // beyond the width of the output.
        if (x + kAveragedAtOnce <= width)
            samples = reinterpret_cast<const Eight&>(guide[x]);
        else
            for (int i = 0; i < kAveragedAtOnce; ++i)
                samples[i] = x + i < width ? guide[x + i] : 0;
        reinterpret_cast<Eight&>(output[x]) = a * samples + b;
    }
};

/// Both rows have room for all that is written at once.
struct SplitCoefficients
{
    float* meanA;
    float* meanB;

    [[gnu::always_inline]] void operator()(std::ptrdiff_t x, const float* means) const
    {
        Split(means, reinterpret_cast<Eight&>(meanA[x]), reinterpret_cast<Eight&>(meanB[x]));
    }
};

/// Some rows of a plane that comes row by row.
template <std::size_t count>
class RowGroup
{
public:
    explicit RowGroup(int width) : width_(width), buffer_(count * width) {}

    /// Reads the last row again in place of those beyond it.
    std::array<const float*, count> Read(const GuidedRows::Read& read, int first, int height)
    {
        // The pointers may lead into the buffer or into memory of the reader, and the next call
        // fills the same buffer again. For height 10, first 8 and count 4 the rows are 8, 9, 9, 9.
        std::array<const float*, count> rows;
        for (std::size_t i = 0; i < count; ++i)
            rows[i] = read(std::min(first + static_cast<int>(i), height - 1), buffer_.data() + width_ * i);
        return rows;
    }

private:
    std::size_t width_;
    std::vector<float> buffer_;
};

/// Calls useMeans(y, average) for each row, where average(use) calls use(x, pairs of means).
template <int count, class Find, class GetLoad, class UseMeans>
void AverageCoefficientsOf(const GuidedRows& rows, int begin, int end, const GetLoad& getLoad,
                           const UseMeans& useMeans)
{
    // The first averages what getLoad supplies, the second averages the pairs that Find makes of
    // those means. Asking the second for a row thus pulls rows through the first.
    BoxMeans<count> samples(rows.width, rows.height, rows.radius);
    BoxMeans<2> coefficients(rows.width, rows.height, rows.radius);
    // Two floats per pixel, with room for more pixels at the end, because StorePairs writes eight
    // pairs at a time: with width 10 the step at x 8 reaches pair 15.
    const std::size_t length = std::size_t{2} * (rows.width + kAveragedAtOnce);
    std::vector<float> pairs(length * kRowsAtOnce<2>);
    const auto loadCoefficients = [&](int first) {
        // Rows beyond the height are not computed, and their places in the pairs keep what they
        // held.
        for (int i = 0; i < kRowsAtOnce<2> && first + i < rows.height; ++i)
            samples.AverageRow(first + i, getLoad, Find{rows.epsilon, pairs.data() + length * i});
        return LoadPairs{pairs.data(), static_cast<std::ptrdiff_t>(length)};
    };
    // The row number has to rise one by one, since the sources are read in turn. The averaging
    // runs when useMeans calls it, so useMeans can prepare its functor first.
    for (int y = begin; y < end; ++y)
        useMeans(y, [&](const auto& use) { coefficients.AverageRow(y, loadCoefficients, use); });
}

template <class UseMeans>
void AverageCoefficientsOf(const GuidedRows& rows, int begin, int end, const UseMeans& useMeans)
{
    // The row groups live until the averaging ends, because the loaders hold pointers to their
    // rows.
    if (rows.readGuide)
    {
        RowGroup<kRowsAtOnce<4>> inputs(rows.width), guides(rows.width);
        const auto load = [&](int first) {
            return LoadWithGuide{inputs.Read(rows.readInput, first, rows.height),
                                 guides.Read(rows.readGuide, first, rows.height), rows.width};
        };
        return AverageCoefficientsOf<4, FindCoefficients>(rows, begin, end, load, useMeans);
    }
    RowGroup<kRowsAtOnce<2>> inputs(rows.width);
    const auto load = [&](int first) {
        return LoadAlone{inputs.Read(rows.readInput, first, rows.height), rows.width};
    };
    AverageCoefficientsOf<2, FindOwnCoefficients>(rows, begin, end, load, useMeans);
}

}  // namespace

VYK_VECTORIZED bool GuidedRows::AreWithinLimit(const float* samples, std::size_t count, float epsilon)
{
    const float limit = GetLimit(epsilon);
    bool within = true;
    // A NaN fails the comparison and so counts as outside the limit, as infinity does. An empty
    // range is within it.
    for (std::size_t i = 0; i < count; ++i)
        within &= std::abs(samples[i]) <= limit;
    return within;
}

void GuidedRows::Filter(int begin, int end, const Read& readGuideAgain, const Write& write) const
{
    // Only the output needs spare room, since ApplyCoefficients writes whole vectors but stops
    // reading the guide at the width.
    std::vector<float> guide(width), output(std::size_t{1} * width + kAveragedAtOnce);
    AverageCoefficientsOf(*this, begin, end, [&](int y, const auto& average) {
        // The guide's row is fetched before write is called, so write may overwrite the memory
        // that it came from. The output row is used again for the next y, so write has to copy
        // what it needs.
        average(ApplyCoefficients{readGuideAgain(y, guide.data()), output.data(), width});
        write(y, output.data());
    });
}

void GuidedRows::AverageCoefficients(int begin, int end, const WriteMeans& write) const
{
    // Both rows get the spare room that SplitCoefficients needs, and both are filled anew for each
    // y.
    std::vector<float> a(std::size_t{1} * width + kAveragedAtOnce), b(a);
    AverageCoefficientsOf(*this, begin, end, [&](int y, const auto& average) {
        average(SplitCoefficients{a.data(), b.data()});
        write(y, a.data(), b.data());
    });
}

}  // namespace Vyk
