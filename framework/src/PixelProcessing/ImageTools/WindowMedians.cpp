#include "PixelProcessing/ImageTools/WindowMedians.h"

#include "Foundation/System/Vectorized.h"

#include <array>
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

/// A part of the plane whose samples are numbered from the least to the greatest. These ranks fall into
/// groups of blocks. How many samples a window has in each leads to the block of its median. Sum can hold the
/// number of samples in a window, and GroupSum how many of them lie before a block in its group.
template <class T, class Sum, class GroupSum>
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
        rows_.assign(columns_.size() / kBits, 0);
        groups_.assign(width_, Counts());
        blocks_.assign(std::size_t{kLanes} * width_, Counts());
        found_.assign(columns, -1);
        places_.resize(columns);
        windows_.resize(GetBlockWords() * columns);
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
    static constexpr int kBits = 64, kLanes = 16, kBlocks = kLanes * kLanes, kWords = 4;
    typedef std::uint16_t Lanes __attribute__((vector_size(32), aligned(16)));

    /// How many samples lie before each group, or each block of a group.
    struct Counts
    {
        Lanes before;
    };

    /// The counts of a window, whose columns begin at x.
    template <class Number>
    struct Window
    {
        typedef Number Sums __attribute__((vector_size(32), aligned(16)));
        static constexpr int kSums = sizeof(Sums) / sizeof(Number), kParts = kLanes / kSums;

        Sums before[kParts]{};
        int x;

        [[gnu::always_inline]] void MoveTo(int to, int size, const Counts* columns)
        {
            // Parts of the counts, widened to sums.
            typedef std::uint16_t Part
                __attribute__((vector_size(kSums * sizeof(std::uint16_t)), aligned(16), may_alias));
            const Part* const parts = reinterpret_cast<const Part*>(columns);
            const int start = x;
            for (int i = 0; i < kParts; ++i)
            {
                Sums sums = before[i];
                x = start;
                if (to - x > size / 2)
                {
                    sums = Sums{};
                    for (x = to; x < to + size; ++x)
                        sums += __builtin_convertvector(parts[x * kParts + i], Sums);
                    x = to;
                }
                for (; x < to; ++x)
                    sums += __builtin_convertvector(parts[(x + size) * kParts + i], Sums) -
                            __builtin_convertvector(parts[x * kParts + i], Sums);
                before[i] = sums;
            }
        }

        /// The last group or block with at most so many samples before it.
        [[gnu::always_inline]] int Find(int samples) const
        {
            Sums found{};
            for (const Sums& sums : before)
                found -= (Sums)(sums <= static_cast<Number>(samples));
            Word words[4];
            std::memcpy(words, &found, sizeof(words));
            constexpr Word ones = ~Word{0} / std::numeric_limits<Number>::max();
            return static_cast<int>((words[0] + words[1] + words[2] + words[3]) * ones >>
                                    (kBits - 8 * sizeof(Number))) -
                   1;
        }

        int GetBefore(int i) const { return static_cast<int>(before[i / kSums][i % kSums]); }
    };

    /// The group or block of a median, and how many samples of the window lie before it there.
    struct Place
    {
        int part;
        int before;
    };

    std::size_t GetBlockWords() const { return (std::size_t{1} << blockBits_) / kBits; }

    template <class Operation>
    [[gnu::always_inline]] void ForEachSample(int left, int top, const Operation& operation) const
    {
        for (int y = 0; y < height_; ++y)
        {
            const T* const row = planes_.GetSourceRow(top + y) + left;
            for (int x = 0; x < width_; ++x)
                operation(row[x], x);
        }
    }

    [[gnu::always_inline]] void RankSamples(int left, int top)
    {
        T least = planes_.GetSourceRow(top)[left], greatest = least;
        ForEachSample(left, top, [&](T sample, int) {
            least = std::min(least, sample);
            greatest = std::max(greatest, sample);
        });
        nextRanks_.assign(greatest - least + 1, 0);
        ForEachSample(left, top, [&](T sample, int) { ++nextRanks_[sample - least]; });
        unsigned count = 0;
        for (unsigned& next : nextRanks_)
            count += std::exchange(next, count);

        // One word for each block, or several times kWords.
        blockBits_ = count <= kBlocks * kBits ? 6 : std::max<int>(8, std::bit_width((count - 1) / kBlocks));
        ranks_.resize(count);
        sorted_.resize(count);
        columns_.resize((((count - 1) >> blockBits_) + 1) << blockBits_);
        auto to = ranks_.begin();
        ForEachSample(left, top, [&](T sample, int x) {
            const unsigned rank = nextRanks_[sample - least]++;
            *to++ = rank;
            sorted_[rank] = sample;
            columns_[rank / kBits * kBits + rank % 4 * kLanes + rank / 4 % 4 * 4 + rank / 16 % 4] = x;
        });
    }

    /// Adds a row to those of the windows, or removes it.
    [[gnu::always_inline]] void MoveRow(int y, int sign)
    {
        constexpr Lanes order{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15};
        const std::uint16_t step = sign;
        const unsigned* const ranks = &ranks_[std::size_t{1} * y * width_];
        for (int x = 0; x < width_; ++x)
        {
            rows_[ranks[x] / kBits] ^= Word{1} << ranks[x] % kBits;
            const unsigned block = ranks[x] >> blockBits_;
            const std::uint16_t group = block / kLanes, inGroup = block % kLanes;
            groups_[x].before += (order > group) & step;
            blocks_[std::size_t{1} * group * width_ + x].before += (order > inGroup) & step;
        }
    }

    /// In steps for the whole row, so that the processor guesses wrongly only what it soon finds out.
    [[gnu::always_inline]] void WriteRow(T* medians, int columns)
    {
        Window<Sum> all;
        Window<GroupSum> groups[kLanes];
        all.x = -size_;
        for (int x = 0; x < columns; ++x)
        {
            const int before = size_ * size_ / 2;
            all.MoveTo(x, size_, groups_.data());
            const int group = all.Find(before);
            places_[x] = {group, before - all.GetBefore(group)};
        }
        for (auto& window : groups)
            window.x = -size_;
        for (int x = 0; x < columns; ++x)
        {
            const auto [group, before] = places_[x];
            groups[group].MoveTo(x, size_, &blocks_[std::size_t{1} * group * width_]);
            const int block = groups[group].Find(before);
            places_[x] = {group * kLanes + block, before - groups[group].GetBefore(block)};
        }
        for (int x = 0; x < columns; ++x)
        {
            const auto [block, before] = places_[x];
            const std::size_t first = std::size_t{1} * block << blockBits_;
            const std::size_t last = std::min(first + (std::size_t{1} << blockBits_), sorted_.size()) - 1;
            medians[x] = sorted_[first] == sorted_[last] ? sorted_[first] : FindSample(x, first, before);
        }
    }

    /// The sample of a window with so many before it in its block, which begins at the rank.
    [[gnu::always_inline]] T FindSample(int x, std::size_t first, int before)
    {
        // The window above mostly had its median in the same block. One word is collected without a look.
        const Word* columns = &windows_[GetBlockWords() * x];
        if (GetBlockWords() == 1 || found_[x] != first) CollectColumns(x, first);
        const Word* rows = &rows_[first / kBits];
        if (GetBlockWords() > 1)
        {
            int skipped;
            while ((skipped = SkipWords(rows, columns, before)) == kWords)
            {
                rows += kWords;
                columns += kWords;
            }
            rows += skipped;
            columns += skipped;
        }
        return sorted_[(rows - rows_.data()) * kBits + FindBit(*rows & *columns, before)];
    }

    /// How many of the next words lie before the sample. Has no branches, which would be guessed wrongly.
    [[gnu::always_inline]] static int SkipWords(const Word* rows, const Word* columns, int& before)
    {
        int words = 0, sum = 0, skipped = 0;
        for (int i = 0; i < kWords; ++i)
        {
            sum += std::popcount(rows[i] & columns[i]);
            words += sum <= before;
            skipped = sum <= before ? sum : skipped;
        }
        before -= skipped;
        return words;
    }

    /// Marks the samples of a block that lie in the columns of a window.
    [[gnu::always_inline]] void CollectColumns(int x, std::size_t first)
    {
        found_[x] = first;
        const std::uint16_t left = x, size = size_;
        const std::uint16_t* columns = &columns_[first];
        for (std::size_t i = 0; i < GetBlockWords(); ++i)
        {
            Lanes set{};
            for (std::uint16_t bit = 1; bit < 16; bit <<= 1, columns += kLanes)
            {
                Lanes column;
                std::memcpy(&column, columns, sizeof(column));
                set |= (column - left < size) & bit;
            }
            Word parts[4];
            std::memcpy(parts, &set, sizeof(set));
            windows_[GetBlockWords() * x + i] = parts[0] | parts[1] << 4 | parts[2] << 8 | parts[3] << 12;
        }
    }

    /// The place of the bit with so many before it.
    [[gnu::always_inline]] static int FindBit(Word bits, int before)
    {
        constexpr Word ones = 0x0101'0101'0101'0101;
        Word sums = bits - ((bits >> 1) & ones * 0x55);
        sums = (sums & ones * 0x33) + ((sums >> 2) & ones * 0x33);
        sums = ((sums + (sums >> 4)) & ones * 0x0f) * ones;  // up to the end of each byte
        const int place = std::popcount(((before * ones | ones * 0x80) - sums) & ones * 0x80) * 8;
        return place + kBitPlaces[before - ((sums << 8) >> place & 0xff)][bits >> place & 0xff];
    }

    static constexpr auto kBitPlaces = [] {
        std::array<std::array<std::uint8_t, 256>, 8> places{};
        for (int byte = 0; byte < 256; ++byte)
            for (int bit = 0, before = 0; bit < 8; ++bit)
                if (byte >> bit & 1) places[before++][byte] = bit;
        return places;
    }();

    const PlanePair<T>& planes_;
    int size_;
    int width_ = 0;
    int height_ = 0;
    int blockBits_ = 0;
    std::vector<unsigned> nextRanks_;
    std::vector<unsigned> ranks_;
    std::vector<T> sorted_;
    std::vector<std::uint16_t> columns_;  ///< by rank, but each 64 in the order of CollectColumns
    std::vector<Word> rows_;          ///< a bit for each rank that lies in the rows of the current windows
    std::vector<Counts> groups_;      ///< for each column
    std::vector<Counts> blocks_;      ///< for each column, of the first group, then of the next one
    std::vector<Place> places_;       ///< for each column of windows
    std::vector<std::size_t> found_;  ///< the block that windows_ is about, for each column of windows
    std::vector<Word> windows_;       ///< a bit for each rank of a block that lies in the columns
};

template <class Sum, class GroupSum, class T>
void WriteTiles(const PlanePair<T>& planes, int size, int columns, int rows)
{
    // Larger tiles repeat less of their neighbours' work, but leave the cache.
    const int side = size < 48 ? 129 - size : 192 + std::min(size, 1024) / 4;
    RankedTile<T, Sum, GroupSum> tile(planes, size);
    for (int y = 0; y < rows; y += side)
        for (int x = 0; x < columns; x += side)
            tile.WriteMedians(x, y, std::min(side, columns - x), std::min(side, rows - y));
}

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
    if (size < 256)
        WriteTiles<std::uint16_t, std::uint16_t>(planes, size, columns, rows);
    else if (size < 600)  // the groups of a tile have less than 1 << 16 samples
        WriteTiles<std::uint32_t, std::uint16_t>(planes, size, columns, rows);
    else
        WriteTiles<std::uint32_t, std::uint32_t>(planes, size, columns, rows);
}

}  // namespace

void WriteWindowMedians(const PlanePair<std::uint8_t>& planes, int size) { WriteMedians(planes, size); }
void WriteWindowMedians(const PlanePair<std::int16_t>& planes, int size) { WriteMedians(planes, size); }

}  // namespace Vyk
