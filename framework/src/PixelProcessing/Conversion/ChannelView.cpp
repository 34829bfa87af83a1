/*
 * Converts pixels between images that may differ in sample type, channel order and planar or
 * interlaced layout. ViewChannels describes an image by four slots, one for each channel meaning,
 * so that the channels of two layouts can be paired. ConvertChannels joins rows without gaps,
 * builds one RowConverter and runs it row by row. Its constructor decides the path for all rows:
 * one run over equally ordered pixels, a reordering of samples, whole planes, or blocks that are
 * split into planes, converted and merged again.
 */
#include "PixelProcessing/Conversion/ChannelView.h"

#include <Vyk/Core/Pixels/PixelData.h>

#include "Foundation/Samples/LayoutInfo.h"
#include "PixelProcessing/Conversion/PixelShuffles.h"
#include "PixelProcessing/Conversion/SampleConversion.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <optional>
#include <utility>
#include <vector>

namespace Vyk
{

namespace
{

constexpr int kBlock = 1024;  // pixels; four channels of a block stay in the first-level cache
constexpr int kLargestSample = 4;

// One block takes 4 * 1024 * 4 = 16384 bytes. RowConverter holds three of them, so a local
// converter needs about 48 KiB of stack.
struct Block
{
    alignas(64) std::byte samples[4][kBlock * kLargestSample];
};

int SampleBytes(SampleType type) { return GetNumBitsOfSampleType(type) / 8; }

/// The slot that stands at each position of an interlaced pixel, and the address of the first pixel.
template <class Byte>
struct PixelOrder
{
    Byte* start = nullptr;
    std::array<int, 4> slotAt{};

    explicit PixelOrder(const ChannelView<Byte>& view)
    {
        // A step of 1 covers planes and also interlaced layouts of a single channel. Such a view
        // keeps a null start, which the planar paths do not use.
        if (view.pixelStep == 1) return;
        // The lowest channel address is the first sample of the pixel. With 8-bit slots 0 to 3 at
        // offsets 2, 1, 0 and 3, slotAt becomes 2, 1, 0, 3.
        for (Byte* channel : view.channels)
            if (channel && (!start || channel < start)) start = channel;
        for (int slot = 0; slot < 4; ++slot)
            if (view.channels[slot]) slotAt[(view.channels[slot] - start) / SampleBytes(view.type)] = slot;
    }
};

/// Converts rows of one pair of views.
class RowConverter
{
public:
    // Both views are kept by reference and must outlive the converter. The orders are built in the
    // initializer list because FindReorder needs them in the body.
    RowConverter(const SourceChannels& from, const TargetChannels& to, const std::byte* missing)
        : from_(from),
          to_(to),
          fromBytes_(SampleBytes(from.type)),
          toBytes_(SampleBytes(to.type)),
          convert_(GetSampleConverter(from.type, to.type)),
          fromOrder_(from),
          toOrder_(to),
          planar_(from.pixelStep == 1 && to.pixelStep == 1)
    {
        reorder_ = FindReorder(missing);
        // Equally ordered interlaced pixels need no split: a row is a single run of width *
        // pixelStep samples, whatever the two types are.
        sameOrder_ =
            from.pixelStep == to.pixelStep && from.pixelStep > 1 && fromOrder_.slotAt == toOrder_.slotAt;
        onlyMoves_ = from.type == to.type && (from.pixelStep == 1) != (to.pixelStep == 1);
        for (int slot = 0; slot < 4; ++slot)
        {
            // A slot that only one side has needs a block buffer, for the constant or for the
            // unused samples, so the row must then be cut into blocks.
            if (!from.channels[slot] != !to.channels[slot]) onlyMoves_ = false;
            if (!to.channels[slot]) continue;
            // The missing sample has the target's type already, so these blocks are never passed
            // through the converter.
            if (!from.channels[slot]) Fill(constant_.samples[slot], missing);
            // A target plane that is the source plane of another slot would be overwritten before
            // it is read if planes were converted one by one.
            for (int other = 0; other < 4; ++other)
                if (other != slot && to.channels[slot] == from.channels[other]) exchangesPlanes_ = planar_;
        }
    }

    void ConvertRow(std::ptrdiff_t row, int width)
    {
        const std::ptrdiff_t fromRow = row * from_.rowStride;
        const std::ptrdiff_t toRow = row * to_.rowStride;
        // The order of the tests matters: equally ordered pixels of one type also have a reorder_,
        // but take the plain run.
        if (sameOrder_)
            convert_(fromOrder_.start + fromRow, toOrder_.start + toRow, width * from_.pixelStep);
        else if (reorder_)
            reorder_->Run(fromOrder_.start + fromRow, toOrder_.start + toRow, width);
        else if (planar_ && !exchangesPlanes_)
            ConvertPlanes(fromRow, toRow, width);
        else
        {
            // The block buffers hold 1024 pixels. Pure moves between planes and pixels do not
            // touch them, so they take the whole row at once.
            const int block = onlyMoves_ ? width : kBlock;
            for (int x = 0; x < width; x += block)
                ConvertBlock(fromRow, toRow, x, std::min(block, width - x));
        }
    }

private:
    /// Set when interlaced pixels only change the order of their samples.
    std::optional<PixelReorder> FindReorder(const std::byte* missing) const
    {
        if (from_.pixelStep == 1 || to_.pixelStep == 1 || from_.type != to_.type) return std::nullopt;
        // Holds the source position for each target position, and -1 where the missing sample
        // goes. From slots 0, 1, 2 to slots 2, 1, 0, 3 it is 2, 1, 0, -1.
        std::vector<int> sourceOf(to_.pixelStep, -1);
        for (int position = 0; position < to_.pixelStep; ++position)
        {
            const std::byte* source = from_.channels[toOrder_.slotAt[position]];
            if (source) sourceOf[position] = static_cast<int>(source - fromOrder_.start) / fromBytes_;
        }
        return PixelReorder(fromBytes_, from_.pixelStep, sourceOf, missing);
    }

    void Fill(std::byte* samples, const std::byte* sample) const
    {
        for (int i = 0; i < kBlock; ++i)
            std::memcpy(samples + i * toBytes_, sample, toBytes_);
    }

    void ConvertPlanes(std::ptrdiff_t fromRow, std::ptrdiff_t toRow, int width)
    {
        for (int slot = 0; slot < 4; ++slot)
        {
            if (!to_.channels[slot]) continue;
            if (from_.channels[slot])
                convert_(from_.channels[slot] + fromRow, to_.channels[slot] + toRow, width);
            else
                FillRow(to_.channels[slot] + toRow, slot, width);
        }
    }

    void ConvertBlock(std::ptrdiff_t fromRow, std::ptrdiff_t toRow, int x, int count)
    {
        // Planes that exchange their places wait in a buffer of ours until all are read.
        const bool direct = to_.pixelStep == 1 && !exchangesPlanes_;
        // A null entry marks a slot that the target lacks. The others point to their final place
        // if it can be written directly, else into target_.
        std::array<std::byte*, 4> targets{};
        for (int slot = 0; slot < 4; ++slot)
            if (to_.channels[slot])
                targets[slot] = direct ? to_.channels[slot] + toRow + x * toBytes_ : target_.samples[slot];

        const std::array<const std::byte*, 4> sources = FindSources(fromRow, x, count, direct, targets);
        std::array<const std::byte*, 4> converted{};
        for (int slot = 0; slot < 4; ++slot)
        {
            // After this loop converted points to samples of the target's type. Those already in
            // place, or only waiting for the merge, are not copied again.
            if (!targets[slot]) continue;
            converted[slot] = targets[slot];
            if (!sources[slot])
            {
                if (direct)
                    FillRow(targets[slot], slot, count);
                else
                    converted[slot] = constant_.samples[slot];
            }
            else if (from_.type == to_.type && to_.pixelStep > 1)
                converted[slot] = sources[slot];
            else if (sources[slot] != targets[slot])
                convert_(sources[slot], targets[slot], count);
        }
        // The target is written only after the whole block has been read. This is what allows the
        // same memory for both sides while a pixel does not grow.
        if (to_.pixelStep > 1)
            MergeBlock(converted, toRow, x, count);
        else if (exchangesPlanes_)
            for (int slot = 0; slot < 4; ++slot)
                if (converted[slot])
                    std::memcpy(to_.channels[slot] + toRow + x * toBytes_, converted[slot],
                                static_cast<std::size_t>(count) * toBytes_);
    }

    /// The block's samples of each slot side by side; those that only move go straight to their target.
    std::array<const std::byte*, 4> FindSources(std::ptrdiff_t fromRow, int x, int count, bool direct,
                                                const std::array<std::byte*, 4>& targets)
    {
        // Samples that lie in planes are used where they are, without a copy.
        std::array<const std::byte*, 4> sources{};
        if (from_.pixelStep == 1)
        {
            for (int slot = 0; slot < 4; ++slot)
                if (from_.channels[slot]) sources[slot] = from_.channels[slot] + fromRow + x * fromBytes_;
            return sources;
        }
        std::byte* planes[4] = {};
        for (int position = 0; position < from_.pixelStep; ++position)
        {
            const int slot = fromOrder_.slotAt[position];
            // The split writes a plane for each position, so a slot the target lacks still needs
            // room and goes to source_.
            const bool moves = direct && from_.type == to_.type && targets[slot];
            planes[position] = moves ? targets[slot] : source_.samples[slot];
            sources[slot] = planes[position];
        }
        const std::ptrdiff_t offset = std::ptrdiff_t{x} * from_.pixelStep * fromBytes_;
        GetSplitFunction(fromBytes_, from_.pixelStep)(fromOrder_.start + fromRow + offset, planes, count);
        return sources;
    }

    // The reverse of the split in FindSources: the planes are put in the order in which the
    // target's pixel holds them.
    void MergeBlock(const std::array<const std::byte*, 4>& samples, std::ptrdiff_t toRow, int x,
                    int count) const
    {
        const std::byte* planes[4] = {};
        for (int position = 0; position < to_.pixelStep; ++position)
            planes[position] = samples[toOrder_.slotAt[position]];
        const std::ptrdiff_t offset = std::ptrdiff_t{x} * to_.pixelStep * toBytes_;
        GetMergeFunction(toBytes_, to_.pixelStep)(planes, toOrder_.start + toRow + offset, count);
    }

    // A constant block holds 1024 samples, so a longer row is filled in pieces: 2500 pixels take
    // 1024, 1024 and 452.
    void FillRow(std::byte* target, int slot, int count) const
    {
        for (int x = 0; x < count; x += kBlock)
            std::memcpy(target + x * toBytes_, constant_.samples[slot],
                        static_cast<std::size_t>(std::min(kBlock, count - x)) * toBytes_);
    }

    const SourceChannels& from_;
    const TargetChannels& to_;
    int fromBytes_;
    int toBytes_;
    SampleConverter convert_;
    PixelOrder<const std::byte> fromOrder_;
    PixelOrder<std::byte> toOrder_;
    bool planar_;
    std::optional<PixelReorder> reorder_;
    bool sameOrder_ = false;
    bool exchangesPlanes_ = false;
    bool onlyMoves_;  ///< between planes and pixels, which needs none of the blocks
    // Holds split samples in the source's type, while target_ and constant_ hold the target's
    // type. The slots of constant_ are filled only where the source has no channel but the target
    // does.
    Block source_;
    Block target_;
    Block constant_;
};

// The layout must be one that FindLayoutSilently knows. Interlaced channels share buffer 0 and
// differ by their offset: channel 2 of 16-bit samples starts at byte 4. Slots the layout does not
// name stay null.
template <class Byte, class Pixels>
ChannelView<Byte> MakeView(Pixels& pixels)
{
    const LayoutInfo& layout = *FindLayoutSilently(pixels.SampleLayout());
    const int sampleBytes = SampleBytes(pixels.SampleType());
    ChannelView<Byte> view{pixels.SampleType(), layout.planar ? 1 : layout.channels, pixels.RowStride(), {}};
    for (int channel = 0; channel < layout.channels; ++channel)
    {
        auto* plane = static_cast<Byte*>(pixels.Buffer(layout.planar ? channel : 0));
        view.channels[layout.slots[channel]] = layout.planar ? plane : plane + channel * sampleBytes;
    }
    return view;
}

}  // namespace

SourceChannels ViewChannels(const PixelData& pixels) { return MakeView<const std::byte>(pixels); }
TargetChannels ViewChannels(PixelData& pixels) { return MakeView<std::byte>(pixels); }

// With 4 rows and a stride of 100 the channels move by 300 bytes and the stride becomes -100. A
// second call restores the view. The height must be at least 1.
void TurnRound(TargetChannels& view, int height)
{
    for (std::byte*& channel : view.channels)
        if (channel) channel += (height - 1) * view.rowStride;
    view.rowStride = -view.rowStride;
}

void ConvertChannels(const SourceChannels& from, const TargetChannels& to, const std::byte* missing,
                     int width, int height)
{
    // Rows without gaps are one long row, which spares small images much of the time.
    const auto hasGaps = [width](const auto& view) {
        return view.rowStride != std::ptrdiff_t{width} * view.pixelStep * SampleBytes(view.type);
    };
    // Keeps width * 4 channels * 4 bytes within an int. Dividing by the height in the test avoids
    // an overflow in the product itself.
    constexpr int kLongestRow = std::numeric_limits<int>::max() / (4 * kLargestSample);
    // The exchange yields the old height and leaves 1, so 50 rows of 100 pixels become one row of
    // 5000.
    if (height > 1 && width > 0 && width <= kLongestRow / height && !hasGaps(from) && !hasGaps(to))
        width *= std::exchange(height, 1);

    RowConverter converter(from, to, missing);
    for (int y = 0; y < height; ++y)
        converter.ConvertRow(y, width);
}

}  // namespace Vyk
