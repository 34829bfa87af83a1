/*
 * Makes a resized plane, or a part of it, row by row. Resize picks one of four ways: means of four
 * for an exact halving, copies for the nearest kernel, a sparse mix for strong reductions with two
 * taps, and a general mix for the rest. The general one first mixes rows of the input into one row
 * of float sums, then mixes neighbours in that row and converts the results to samples.
 * ResizeWithDetail runs two such mixes side by side. Tables are indexed by places in the whole
 * images, so parts made separately fit together.
 */
#include "PixelProcessing/Resize/Resampler.h"

#include "Foundation/Samples/SampleDispatch.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Conversion/SampleConversion.h"
#include "PixelProcessing/Resize/NeighbourMixing.h"
#include "PixelProcessing/Resize/RowDoubling.h"
#include "PixelProcessing/SampleNumber.h"
#include "PixelProcessing/SamplePlane.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <limits>
#include <utility>
#include <vector>

namespace Vyk
{

namespace
{

/// One call of Resampler::Resize.
struct PlaneResize
{
    // The struct only refers to tables, planes and region, so they must outlive it.
    const ResamplingWeights& columns;
    const ResamplingWeights& rows;
    const SourcePlane& input;
    const TargetPlane& output;
    const Rect& region;  ///< of the output
    bool isDoubling;     ///< in width
};

template <class T>
void CopyNearest(const PlaneResize& resize)
{
    const int left = resize.region.GetLeft(), width = resize.region.GetWidth();
    // The table holds columns of the whole input, which is why rows below are addressed from
    // column 0 and not from the edge of a region.
    const int* const places = &resize.columns.first[left];
    for (int y = resize.region.GetTop(); y <= resize.region.GetBottom(); ++y)
    {
        const T* const from = resize.input.GetPixel<T>(0, resize.rows.first[y]);
        T* const __restrict to = resize.output.GetPixel<T>(left, y);
        for (std::ptrdiff_t x = 0; x < width; ++x)
            to[x] = from[places[x]];
    }
}

// Types that the shortcuts for halving and doubling can handle: float, and integers narrow enough
// for their sums to be made in int.
template <class T>
constexpr bool kIsPlainNumber = std::is_same_v<T, float> ||
                                (std::is_integral_v<T> && sizeof(T) < sizeof(int));

template <class T>
VYK_VECTORIZED void HalveRows(const T* upper, const T* lower, T* __restrict to, std::ptrdiff_t count)
{
    for (std::ptrdiff_t x = 0; x < count; ++x)
    {
        // Small integers are promoted to int, so four samples of 65535 add up to 262140 without
        // overflow. The 2 added before the shift rounds to the nearest: 1, 2, 2 and 1 give (6 + 2)
        // >> 2 = 2.
        const auto sum = upper[2 * x] + upper[2 * x + 1] + lower[2 * x] + lower[2 * x + 1];
        if constexpr (std::is_same_v<T, float>)
            to[x] = sum * 0.25f;
        else
            to[x] = static_cast<T>((sum + 2) >> 2);
    }
}

template <class T>
void Halve(const PlaneResize& resize)
{
    // Pixel x of row y is made from columns 2x and 2x + 1 of rows 2y and 2y + 1, so no table is
    // needed: column 5 reads columns 10 and 11.
    const int left = resize.region.GetLeft();
    for (int y = resize.region.GetTop(); y <= resize.region.GetBottom(); ++y)
        HalveRows<T>(resize.input.GetPixel<T>(2 * left, 2 * y), resize.input.GetPixel<T>(2 * left, 2 * y + 1),
                     resize.output.GetPixel<T>(left, y), resize.region.GetWidth());
}

/// The number that is 1.0 among the floats.
template <class T>
constexpr float kFullScale = SampleRules::kScale<T> == 0 ? 1 : SampleRules::kScale<T>;

// Samples of one row, not owned, with the one weight that holds for them all.
template <class T>
struct WeightedRow
{
    const T* samples;
    float weight;
};

// Without add the old sums are overwritten, so the first pair of rows needs no cleared buffer;
// with it, further pairs pile up on them.
template <bool add, class T>
VYK_VECTORIZED void MixTwoRows(WeightedRow<T> a, WeightedRow<T> b, float* __restrict sums,
                               std::ptrdiff_t count)
{
    for (std::ptrdiff_t x = 0; x < count; ++x)
    {
        const float sum = static_cast<float>(ToNumber(a.samples[x])) * a.weight +
                          static_cast<float>(ToNumber(b.samples[x])) * b.weight;
        sums[x] = add ? sums[x] + sum : sum;
    }
}

/// The same for two rows that are made of the same two.
template <class T>
VYK_VECTORIZED void MixTwoRowsTwice(WeightedRow<T> a, WeightedRow<T> b, WeightedRow<T> nextA,
                                    WeightedRow<T> nextB, float* __restrict sums, float* __restrict nextSums,
                                    std::ptrdiff_t count)
{
    // Each sample is loaded and converted once but serves two rows of the output, which is the
    // gain over two calls of MixTwoRows.
    for (std::ptrdiff_t x = 0; x < count; ++x)
    {
        const float fromA = static_cast<float>(ToNumber(a.samples[x]));
        const float fromB = static_cast<float>(ToNumber(b.samples[x]));
        sums[x] = fromA * a.weight + fromB * b.weight;
        nextSums[x] = fromA * nextA.weight + fromB * nextB.weight;
    }
}

/// One of the rows that make row y of the output, from column left on.
template <class T>
WeightedRow<T> GetWeightedRow(const PlaneResize& resize, int left, int y, int tap)
{
    // Weights lie tap by tap: with 100 output rows, tap 1 of row 7 is at 107. Dividing the weight
    // by the full scale also brings integer samples to the range of floats, without another step
    // for each sample.
    const ResamplingWeights& rows = resize.rows;
    return {resize.input.GetPixel<T>(left, rows.first[y] + tap),
            rows.weights[rows.first.size() * tap + y] / kFullScale<T>};
}

/// Writes the weighted sums of all rows that make row y of the output, as floats from column left on.
template <class T>
void MixRows(const PlaneResize& resize, int y, int left, std::vector<float>& sums, int count)
{
    const ResamplingWeights& rows = resize.rows;
    const auto getRow = [&](int tap) { return GetWeightedRow<T>(resize, left, y, tap); };
    for (int tap = 0; tap < rows.taps; tap += 2)
    {
        const bool hasPartner = tap + 1 < rows.taps;
        // Rows go in pairs. With 3 taps, the second round has only row 2 left and takes it as both
        // a and b with half the weight each, so that no row beyond the last tap is read.
        WeightedRow<T> a = getRow(tap), b = getRow(tap + hasPartner);
        if (!hasPartner) a.weight = b.weight = a.weight / 2;  // the same row twice
        const auto mix = tap == 0 ? &MixTwoRows<false, T> : &MixTwoRows<true, T>;
        mix(a, b, sums.data(), count);
    }
}

/// Tells zeros that were not computed exactly, too.
bool IsZero(float weight) { return std::abs(weight) < std::numeric_limits<float>::epsilon(); }

template <class T>
float MixPixel(const PlaneResize& resize, int x, int y)
{
    const auto& [columns, rows, input, output, region, isDoubling] = resize;
    float sum = 0;
    for (int row = 0; row < rows.taps; ++row)
        for (int column = 0; column < columns.taps; ++column)
        {
            const float rowWeight = rows.weights[rows.first.size() * row + y];
            const float columnWeight = columns.weights[columns.first.size() * column + x];
            // The weight must be tested before the product is made, since 0 times infinity is NaN.
            // Weights below about 1.2e-7 count as 0.
            if (IsZero(rowWeight) || IsZero(columnWeight)) continue;
            const T sample = *input.GetPixel<T>(columns.first[x] + column, rows.first[y] + row);
            sum += static_cast<float>(ToNumber(sample)) * (rowWeight / kFullScale<T>)*columnWeight;
        }
    return sum;
}

/// What is not finite spoils sums also where its weight is 0. Makes those sums again without such samples.
template <class T>
void MendSums(const PlaneResize& resize, int left, int y, float* sums, int count)
{
    // Integers have no NaN or infinity, and one test of the whole row spares the rest of the work
    // in the usual case. A sum that gets an infinite sample with a real weight stays not finite.
    if (std::is_integral_v<T> || AreFinite(sums, count)) return;
    for (int x = 0; x < count; ++x)
        if (!std::isfinite(sums[x])) sums[x] = MixPixel<T>(resize, left + x, y);
}

/// Makes rows of the output: first their sums over rows of the input, then pixels.
template <class T>
class RowMixer
{
public:
    // MixNeighbours may read up to kNeighbourPadding floats beyond the last neighbour, so the
    // buffer is longer than the region is wide. The resize is kept by reference and must outlive
    // the mixer.
    RowMixer(const PlaneResize& resize, const Rect& inputRegion, SampleConverter store)
        : resize_(resize),
          left_(inputRegion.GetLeft()),
          width_(inputRegion.GetWidth()),
          sums_(static_cast<std::size_t>(width_) + kNeighbourPadding),
          store_(store)
    {
    }

    /// Rows are to be made in turn.
    void Start(int y)
    {
        y_ = y;
        // The sums of this row were made along with those of the row before, and a swap brings
        // them in. That holds only if y is one more than in the last call; otherwise the sums
        // would belong to another row.
        if (std::exchange(isNextMixed_, false)) return sums_.swap(nextSums_);
        const ResamplingWeights& rows = resize_.rows;
        // When 4 rows are doubled to 8 with the linear kernel, they begin at 0, 0, 0, 1, 1, 2, 2,
        // 2. So rows 0 and 1 are mixed together, row 2 alone, then 3 with 4, 5 with 6, and 7
        // alone. The test for the bottom comes first, as it keeps y + 1 inside the table.
        isNextMixed_ = y < resize_.region.GetBottom() && rows.taps == 2 && rows.first[y] == rows.first[y + 1];
        if (!isNextMixed_) return MixRows<T>(resize_, y, left_, sums_, width_);
        nextSums_.resize(sums_.size());
        const auto getRow = [&](int place, int tap) { return GetWeightedRow<T>(resize_, left_, place, tap); };
        MixTwoRowsTwice<T>(getRow(y, 0), getRow(y, 1), getRow(y + 1, 0), getRow(y + 1, 1), sums_.data(),
                           nextSums_.data(), width_);
    }

    /// From the column of the input on.
    const float* GetSums(int column) const { return sums_.data() + (column - left_); }

    // Makes the pixels from begin up to, but without, end in the row last given to Start. The
    // target is the address of pixel begin, not of column 0.
    void Write(int begin, int end, T* to)
    {
        constexpr int kBlock = 1024;  // pixels that stay in the cache
        const ResamplingWeights& columns = resize_.columns;
        std::array<float, kBlock> pixels;
        for (int x = begin; x < end; x += kBlock)
        {
            // The last block takes what is left: 2500 pixels go as 1024, 1024 and 452.
            const int count = std::min(kBlock, end - x);
            const NeighbourWeights weights{count, columns.taps, &columns.first[x], &columns.weights[x],
                                           static_cast<std::ptrdiff_t>(columns.first.size())};
            // The table holds columns of the whole input while the sums begin at column left_, so
            // the base is moved back by that much: with left_ = 40, column 42 finds sums_[2].
            MixNeighbours(weights, sums_.data() - left_, pixels.data());
            // Mending reads and writes floats, so it has to come before store_ turns them into
            // samples.
            MendSums<T>(resize_, x, y_, pixels.data(), count);
            store_(reinterpret_cast<const std::byte*>(pixels.data()),
                   reinterpret_cast<std::byte*>(to + (x - begin)), count);
        }
    }

private:
    const PlaneResize& resize_;
    int left_;
    int width_;
    int y_ = 0;
    std::vector<float> sums_;
    // Has valid sums only while isNextMixed_ is set, and gets its size when first needed.
    std::vector<float> nextSums_;
    bool isNextMixed_ = false;
    SampleConverter store_;
};

/// Calls write(begin, end) for the pixels of a row, but for those that doubleRow(begin, end) makes: it begins
/// between two neighbours, and returns where it ends.
template <class Write, class DoubleRow>
void WriteRow(const PlaneResize& resize, const Write& write, const DoubleRow& doubleRow)
{
    int begin = resize.region.GetLeft();
    const int end = resize.region.GetRight() + 1;
    if (resize.isDoubling)
    {
        // Doubled pixels come in pairs between the same two columns: 1 and 2 between columns 0 and
        // 1, 3 and 4 between 1 and 2. A start at an even pixel therefore writes that one by
        // itself: 4 | 1 is 5, while 5 stays 5.
        const int between = begin | 1;
        if (between > begin) write(begin, between);
        // If the region was that single even pixel, between equals end and nothing is left to do.
        begin = between < end ? doubleRow(between, end) : end;
    }
    // Takes what doubleRow left over, or the whole row when the width is not doubled.
    if (begin < end) write(begin, end);
}

template <class T>
void MixPixels(const PlaneResize& resize, const Rect& inputRegion, SampleConverter store)
{
    RowMixer<T> mixer(resize, inputRegion, store);
    for (int y = resize.region.GetTop(); y <= resize.region.GetBottom(); ++y)
    {
        mixer.Start(y);
        T* const row = resize.output.GetPixel<T>(0, y);
        const auto write = [&](int begin, int end) { mixer.Write(begin, end, row + begin); };
        WriteRow(resize, write, [&](int begin, int end) {
            if constexpr (kIsPlainNumber<T>)
            {
                // Here begin is odd, and begin / 2 is the column on its left: pixel 5 lies between
                // columns 2 and 3. The count made can be less than asked for, and WriteRow
                // finishes the row.
                const int count =
                    DoubleRow(resize.columns, mixer.GetSums(begin / 2), row + begin, end - begin);
                // These floats go straight to the output without passing through Write, so they
                // are mended here.
                if constexpr (std::is_same_v<T, float>) MendSums<T>(resize, begin, y, row + begin, count);
                return begin + count;
            }
            // Other types have no doubling; returning begin leaves the whole rest to write.
            return begin;
        });
    }
}

/// Adds what the original has more than its coarser version.
VYK_VECTORIZED void AddDetail(const std::int16_t* original, const std::int16_t* coarser,
                              std::int16_t* __restrict samples, std::ptrdiff_t count)
{
    // The difference is held to 16 bits before it is added: 30000 less -10000 becomes 32767, and
    // with a sample of -5000 the result is 27767, where a single saturation at the end would give
    // 32767.
    for (std::ptrdiff_t x = 0; x < count; ++x)
        samples[x] = Saturate<std::int16_t>(samples[x] + Saturate<std::int16_t>(original[x] - coarser[x]));
}

/// Two samples side by side, which one load fetches.
template <class T>
using Pair = std::array<T, 2>;

/// The same sums in the same order as those of MixPixels.
template <class T>
VYK_VECTORIZED void MixFours(WeightedRow<Pair<T>> a, WeightedRow<Pair<T>> b, const float* leftWeights,
                             const float* rightWeights, float* __restrict sums, std::ptrdiff_t count)
{
    for (std::ptrdiff_t x = 0; x < count; ++x)
    {
        const float left = a.samples[x][0] * a.weight + b.samples[x][0] * b.weight;
        const float right = a.samples[x][1] * a.weight + b.samples[x][1] * b.weight;
        sums[x] = left * leftWeights[x] + right * rightWeights[x];
    }
}

/// The same for bytes, whose fours lie in one word each: two of the upper row, then two of the lower one.
VYK_VECTORIZED void MixFours(const std::uint32_t* fours, float upperWeight, float lowerWeight,
                             const float* leftWeights, const float* rightWeights, float* __restrict sums,
                             std::ptrdiff_t count)
{
    // Index 0 is the upper left sample, 1 the upper right, 2 the lower left and 3 the lower right.
    // This rests on a little-endian machine, where the first byte in memory is the lowest.
    const auto getByte = [](std::uint32_t four, int index) {
        return static_cast<float>(static_cast<int>(four >> 8 * index & 0xFF));
    };
    for (std::ptrdiff_t x = 0; x < count; ++x)
    {
        const std::uint32_t four = fours[x];
        const float left = getByte(four, 0) * upperWeight + getByte(four, 2) * lowerWeight;
        const float right = getByte(four, 1) * upperWeight + getByte(four, 3) * lowerWeight;
        sums[x] = left * leftWeights[x] + right * rightWeights[x];
    }
}

void GatherFours(const std::uint8_t* above, const std::uint8_t* below, const int* places,
                 std::uint32_t* fours, std::ptrdiff_t count)
{
#pragma GCC unroll 8
    for (std::ptrdiff_t x = 0; x < count; ++x)
    {
        // A pair can begin at an odd address, so it is copied rather than read through a wider
        // pointer. Upper samples 10, 20 and lower ones 30, 40 become 0x281E140A.
        std::uint16_t upper, lower;
        std::memcpy(&upper, above + places[x], sizeof(upper));
        std::memcpy(&lower, below + places[x], sizeof(lower));
        fours[x] = upper | std::uint32_t{lower} << 16;
    }
}

/// For a strong reduction with two taps each way, which skips most columns.
template <class T>
void MixSparsePixels(const PlaneResize& resize, SampleConverter store)
{
    const auto& [columns, rows, input, output, region, isDoubling] = resize;
    const int left = region.GetLeft(), width = region.GetWidth();
    const int* const places = &columns.first[left];
    const float* const leftWeights = &columns.weights[left];
    // The weights of the second tap begin one whole output width after those of the first,
    // whatever the region.
    const float* const rightWeights = leftWeights + columns.first.size();
    constexpr bool isByte = std::is_same_v<T, std::uint8_t>;
    // Only one kind of buffer gets a length: words of four for bytes, a pair for each of the two
    // rows for other types.
    std::vector<std::uint32_t> fours(isByte ? width : 0);
    std::vector<Pair<T>> upper(isByte ? 0 : width), lower(upper);
    std::vector<float> sums(width);
    for (int y = region.GetTop(); y <= region.GetBottom(); ++y)
    {
        const T* const above = input.template GetPixel<T>(0, rows.first[y]);
        const T* const below = input.template GetPixel<T>(0, rows.first[y] + 1);
        const float upperWeight = rows.weights[y] / kFullScale<T>;
        const float lowerWeight = rows.weights[rows.first.size() + y] / kFullScale<T>;
        if constexpr (isByte)
        {
            GatherFours(above, below, places, fours.data(), width);
            MixFours(fours.data(), upperWeight, lowerWeight, leftWeights, rightWeights, sums.data(), width);
        }
        else
        {
            Pair<T>* const a = upper.data();
            Pair<T>* const b = lower.data();
            for (std::ptrdiff_t x = 0; x < width; ++x)
            {
                const int place = places[x];
                std::memcpy(&a[x], above + place, sizeof(Pair<T>));
                std::memcpy(&b[x], below + place, sizeof(Pair<T>));
            }
            MixFours<T>({a, upperWeight}, {b, lowerWeight}, leftWeights, rightWeights, sums.data(), width);
        }
        MendSums<T>(resize, left, y, sums.data(), width);
        // The sums begin at the left edge of the region, but the row is addressed as bytes from
        // column 0, so the offset is counted in bytes of T.
        store(reinterpret_cast<const std::byte*>(sums.data()),
              output.template GetPixel<std::byte>(0, y) + sizeof(T) * left, width);
    }
}

}  // namespace

// Only these kernels give four pixels a quarter each at a scale of 2: the linear centre then lies
// midway between two pixels, while antialiasing would spread it over four each way. The products
// are made in 64 bits so that large outputs cannot overflow. As isDoubling_ is derived from
// columns_, it must stay declared after it.
Resampler::Resampler(const Size& input, const Size& output, ResamplingKernel kernel, bool antialiasing)
    : columns_(input.GetWidth(), output.GetWidth(), kernel, antialiasing),
      rows_(input.GetHeight(), output.GetHeight(), kernel, antialiasing),
      isHalving_(input.GetWidth() == 2 * std::int64_t{output.GetWidth()} &&
                 input.GetHeight() == 2 * std::int64_t{output.GetHeight()} &&
                 (kernel == ResamplingKernel::Area || (kernel == ResamplingKernel::Linear && !antialiasing))),
      isDoubling_(AreDoubling(columns_))
{
}

Rect Resampler::GetInputRegion(const Rect& outputRegion) const
{
    // First places never decrease, so the edge pixels bound the need of all between them. With two
    // taps and pixels 3 to 5 that begin at 1, 1 and 2, the region starts at 1 and is 2 + 2 - 1 = 3
    // wide. The region must not be empty and must lie inside the output.
    const int left = columns_.first[outputRegion.GetLeft()], top = rows_.first[outputRegion.GetTop()];
    return {left, top, columns_.first[outputRegion.GetRight()] + columns_.taps - left,
            rows_.first[outputRegion.GetBottom()] + rows_.taps - top};
}

void Resampler::Resize(SampleType type, const SourcePlane& input, const TargetPlane& output,
                       const Rect& outputRegion) const
{
    const PlaneResize resize{columns_, rows_, input, output, outputRegion, isDoubling_};
    SwitchOnType(type, [&]<class T>() {
        // The tables of a halving hold weights as well, so this is asked before the tests that
        // look at them.
        if constexpr (kIsPlainNumber<T>)
            if (isHalving_)
            {
                Halve<T>(resize);
                return true;
            }
        // Only the nearest kernel leaves the weights empty, and the mixers below would index into
        // them.
        if (columns_.weights.empty())
        {
            CopyNearest<T>(resize);
            return true;
        }
        const Rect inputRegion = GetInputRegion(outputRegion);
        const SampleConverter store = GetSampleConverter(kSampleType32f, type);
        // Each pixel needs just four samples here, and if the input region is more than twice as
        // wide as the output, some sums of whole rows would be made for nothing. 1000 columns to
        // 400 go the sparse way, as 500 > 400; 1000 to 600 do not.
        if constexpr (kIsPlainNumber<T>)
            if (columns_.taps == 2 && rows_.taps == 2 && inputRegion.GetWidth() / 2 > outputRegion.GetWidth())
            {
                MixSparsePixels<T>(resize, store);
                return true;
            }
        MixPixels<T>(resize, inputRegion, store);
        return true;
    });
}

void Resampler::ResizeWithDetail(const SourcePlane& input, const SourcePlane& coarser,
                                 const SourcePlane& original, const TargetPlane& output,
                                 const Rect& outputRegion) const
{
    const PlaneResize resize{columns_, rows_, input, output, outputRegion, isDoubling_};
    // Differs from the first only in its input, so both mixers give sums for the same places.
    const PlaneResize plainResize{columns_, rows_, coarser, output, outputRegion, isDoubling_};
    const Rect inputRegion = GetInputRegion(outputRegion);
    const SampleConverter store = GetSampleConverter(kSampleType32f, kSampleType16s);
    RowMixer<std::int16_t> mixer(resize, inputRegion, store), plainMixer(plainResize, inputRegion, store);
    std::vector<std::int16_t> plain(outputRegion.GetWidth());
    for (int y = outputRegion.GetTop(); y <= outputRegion.GetBottom(); ++y)
    {
        // Both mixers must be started for every row in turn, since each may already hold the sums
        // of the next one.
        mixer.Start(y);
        plainMixer.Start(y);
        const std::int16_t* const from = original.GetPixel<std::int16_t>(0, y);
        std::int16_t* const row = output.GetPixel<std::int16_t>(0, y);
        const auto write = [&](int begin, int end) {
            mixer.Write(begin, end, row + begin);
            // The buffer is filled from its start on each call, whereas row and from are indexed
            // by columns of the whole output.
            plainMixer.Write(begin, end, plain.data());
            // Adds to the pixels that the mixer has just stored in row, so both writes have to
            // come first.
            AddDetail(from + begin, plain.data(), row + begin, end - begin);
        };
        // Samples of 16 bits are always finite, so the doubled pixels need no mending here.
        WriteRow(resize, write, [&](int begin, int end) {
            return begin + DoubleRowWithDetail(columns_, mixer.GetSums(begin / 2),
                                               plainMixer.GetSums(begin / 2), from + begin, row + begin,
                                               end - begin);
        });
    }
}

}  // namespace Vyk
