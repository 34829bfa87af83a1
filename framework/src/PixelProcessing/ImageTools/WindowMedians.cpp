#include "PixelProcessing/ImageTools/WindowMedians.h"

#include "Foundation/System/Vectorized.h"

#include <bit>
#include <cstring>
#include <utility>
#include <vector>

namespace Vyk
{

namespace
{

/// Neighbours whose windows are sorted together.
template <class T>
struct Neighbours
{
    static constexpr int kCount = 32 / sizeof(T);
    typedef T Samples __attribute__((vector_size(32)));
};

/// Calls operation(i) for a range that is known when the caller is compiled, without a loop. With the checks
/// of a sanitizer, such code would take hours to compile.
template <class Operation>
[[gnu::always_inline]] inline void Unroll(int begin, int end, const Operation& operation)
{
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
#pragma GCC unroll 64
#endif
    for (int i = begin; i < end; ++i)
        operation(i);
}

template <class Samples>
[[gnu::always_inline]] inline void Order(Samples& a, Samples& b)
{
    const Samples lower = a < b ? a : b;
    b = a < b ? b : a;
    a = lower;
}

/// For rows of at least kCount windows. Keeps just more than half of a window: the least and the greatest of
/// these cannot be the median, and make room for the next sample.
template <int size, class T>
VYK_VECTORIZED void SortWindows(const T* source, std::ptrdiff_t stride, T* medians, int count)
{
    using Samples = typename Neighbours<T>::Samples;
    constexpr int total = size * size, mostKept = std::min(total, total / 2 + 2);
    const int lastStart = count - Neighbours<T>::kCount;
    for (int x = 0;; x = std::min(x + Neighbours<T>::kCount, lastStart))
    {
        Samples kept[mostKept];
        const auto load = [&](int i, Samples& samples) {
            std::memcpy(&samples, source + i / size * stride + x + i % size, sizeof(samples));
        };
        Unroll(0, mostKept, [&](int i) { load(i, kept[i]); });
        constexpr int steps = (total - 1) / 2, unread = total - mostKept;
        const auto getFirst = [](int step) { return std::max(0, step - unread); };
        const auto getLast = [](int step) { return mostKept - 1 - step; };
        Unroll(0, steps, [&](int step) {
            const int first = getFirst(step), last = getLast(step), half = (last - first + 2) / 2;
            Unroll(0, (last - first + 1) / 2, [&](int i) { Order(kept[first + i], kept[last - i]); });
            Unroll(1, half, [&](int i) { Order(kept[first], kept[first + i]); });
            Unroll(1, half, [&](int i) { Order(kept[last - i], kept[last]); });
            if (step < unread) load(mostKept + step, kept[first]);
        });
        // One or two are left.
        Order(kept[getFirst(steps)], kept[getLast(steps)]);
        std::memcpy(medians + x, &kept[getLast(steps)], sizeof(Samples));
        if (x == lastStart) return;
    }
}

template <class T>
using WindowSorter = void (*)(const T* source, std::ptrdiff_t stride, T* medians, int count);

/// Null where the windows are too large, or too few.
template <class T>
WindowSorter<T> FindSorter(int size, int count)
{
    constexpr WindowSorter<T> sorters[] = {SortWindows<2, T>, SortWindows<3, T>, SortWindows<4, T>,
                                           SortWindows<5, T>, SortWindows<6, T>, SortWindows<7, T>};
    const bool isSorted = size - 2 < std::ssize(sorters) && count >= Neighbours<T>::kCount;
    return isSorted ? sorters[size - 2] : nullptr;
}

/// A part of the plane whose samples are numbered from the least to the greatest. A set of them is a row of
/// bits, and a window is what its rows and its columns have in common.
template <class T>
class RankedTile
{
public:
    RankedTile(const PlanePair<T>& planes, int size) : planes_(planes), size_(size) {}

    /// For the windows that begin in the rectangle.
    VYK_VECTORIZED void WriteMedians(int left, int top, int columns, int rows)
    {
        width_ = columns + size_ - 1;
        height_ = rows + size_ - 1;
        RankSamples(left, top);
        CollectColumns(columns);
        rows_.assign(words_, 0);
        counts_.assign(width_, {});
        for (int y = 0; y < size_ - 1; ++y)
            MoveRow(y, 1);
        const int before = (size_ - 1) / 2;
        for (int y = 0; y < rows; ++y)
        {
            MoveRow(y + size_ - 1, 1);
            WriteRow(planes_.GetTargetRow(top + y + before) + left + before, columns);
            MoveRow(y, -1);
        }
    }

private:
    using Word = std::uint64_t;
    static constexpr int kBits = 64, kBlocks = 32;

    /// How many samples lie before each block of ranks.
    struct Counts
    {
        int before[kBlocks];
    };

    const T* GetSamples(int left, int y) const { return planes_.GetSourceRow(y) + left; }

    void RankSamples(int left, int top)
    {
        T least = *GetSamples(left, top), greatest = least;
        const auto forEach = [&](const auto& operation) {
            for (int y = 0; y < height_; ++y)
                std::for_each_n(GetSamples(left, top + y), width_, operation);
        };
        forEach([&](T sample) {
            least = std::min(least, sample);
            greatest = std::max(greatest, sample);
        });
        nextRanks_.assign(greatest - least + 1, 0);
        forEach([&](T sample) { ++nextRanks_[sample - least]; });
        int rank = 0;
        for (int& next : nextRanks_)
            rank += std::exchange(next, rank);

        ranks_.resize(rank);
        sorted_.resize(rank);
        auto to = ranks_.begin();
        forEach([&](T sample) {
            *to = nextRanks_[sample - least]++;
            sorted_[*to++] = sample;
        });
        blockWords_ = rank / (kBits * kBlocks) + 1;
        words_ = std::size_t{kBlocks} * blockWords_;
    }

    /// Adds samples to a set, or removes them.
    void Flip(Word* set, std::size_t first, int count, int step) const
    {
        for (std::size_t i = first; count > 0; --count, i += step)
            set[ranks_[i] / kBits] ^= Word{1} << ranks_[i] % kBits;
    }

    /// Finds what lies in the columns of each window.
    void CollectColumns(int columns)
    {
        columns_.resize(words_ * columns);
        Word* set = columns_.data();
        std::fill_n(set, words_, 0);
        for (int x = 0; x < size_; ++x)
            Flip(set, x, height_, width_);
        for (int x = 1; x < columns; ++x, set += words_)
        {
            std::copy_n(set, words_, set + words_);
            Flip(set + words_, x - 1, height_, width_);
            Flip(set + words_, x + size_ - 1, height_, width_);
        }
    }

    /// Adds a row to those of the windows, or removes it.
    [[gnu::always_inline]] void MoveRow(int y, int sign)
    {
        const std::size_t first = std::size_t{1} * y * width_;
        Flip(rows_.data(), first, width_, 1);
        Counts blocks;
        for (int i = 0; i < kBlocks; ++i)
            blocks.before[i] = i * blockWords_ * kBits;
        for (int x = 0; x < width_; ++x)
            for (int i = 0; i < kBlocks; ++i)
                counts_[x].before[i] += static_cast<int>(ranks_[first + x]) < blocks.before[i] ? sign : 0;
    }

    [[gnu::always_inline]] void WriteRow(T* medians, int columns) const
    {
        const int middle = size_ * size_ / 2;
        Counts window{};
        const auto add = [&](const Counts& column, int sign) {
            for (int i = 0; i < kBlocks; ++i)
                window.before[i] += sign * column.before[i];
        };
        for (int x = 0; x < size_ - 1; ++x)
            add(counts_[x], 1);
        for (int x = 0; x < columns; ++x)
        {
            add(counts_[x + size_ - 1], 1);
            int block = -1;
            for (int i = 0; i < kBlocks; ++i)
                block += window.before[i] <= middle;
            medians[x] = FindSample(x, block, middle - window.before[block]);
            add(counts_[x], -1);
        }
    }

    /// The sample of a window with so many before it in its block and later ones.
    [[gnu::always_inline]] T FindSample(int x, int block, int before) const
    {
        std::size_t i = std::size_t{1} * block * blockWords_;
        const Word* const column = &columns_[words_ * x];
        Word samples = rows_[i] & column[i];
        for (int count; (count = std::popcount(samples)) <= before; samples = rows_[i] & column[i])
        {
            before -= count;
            ++i;
        }
        for (; before > 0; --before)
            samples &= samples - 1;
        return sorted_[i * kBits + std::countr_zero(samples)];
    }

    const PlanePair<T>& planes_;
    int size_;
    int width_ = 0;
    int height_ = 0;
    std::vector<int> nextRanks_;
    std::vector<unsigned> ranks_;
    std::vector<T> sorted_;
    int blockWords_ = 0;
    std::size_t words_ = 0;      ///< of a set
    std::vector<Word> rows_;     ///< what lies in the rows of the current windows
    std::vector<Word> columns_;  ///< a set for each column of windows
    std::vector<Counts> counts_;
};

template <class T>
void WriteMedians(const PlanePair<T>& planes, int size)
{
    const int columns = planes.width - size + 1, rows = planes.height - size + 1, before = (size - 1) / 2;
    if (const WindowSorter<T> sort = FindSorter<T>(size, columns))
    {
        const std::ptrdiff_t stride = planes.height > 1 ? planes.GetSourceRow(1) - planes.GetSourceRow(0) : 0;
        for (int y = 0; y < rows; ++y)
            sort(planes.GetSourceRow(y), stride, planes.GetTargetRow(y + before) + before, columns);
        return;
    }
    // Larger tiles repeat less of their neighbours' work, but leave the cache.
    const int side = 96 + std::min(size, 192) / 2;
    RankedTile<T> tile(planes, size);
    for (int y = 0; y < rows; y += side)
        for (int x = 0; x < columns; x += side)
            tile.WriteMedians(x, y, std::min(side, columns - x), std::min(side, rows - y));
}

}  // namespace

void WriteWindowMedians(const PlanePair<std::uint8_t>& planes, int size) { WriteMedians(planes, size); }
void WriteWindowMedians(const PlanePair<std::int16_t>& planes, int size) { WriteMedians(planes, size); }

}  // namespace Vyk
