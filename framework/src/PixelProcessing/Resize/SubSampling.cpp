/*
 * Reduces images by replacing blocks of pixels with their means. The block places are worked out
 * for rows and columns separately, by Reduction for ordinary pixels and by MakeMosaicBlocks for
 * every other pixel, and WriteMeans applies them to each plane once it knows that the input holds
 * all samples. ComputeSubSamplingMeanInputROI uses the same Reduction, so the rectangle it asks
 * for covers the blocks that SubSampling_Mean reads. Equal sizes are copied.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Resize/SubSampling.h>

#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/Resize/BlockMeans.h"

#include <algorithm>
#include <cmath>

using namespace Vyk;

namespace
{

bool IsAtLeastAsLarge(const Size& size, const Size& other)
{
    return size.GetWidth() >= other.GetWidth() && size.GetHeight() >= other.GetHeight();
}

/// What all reductions ask of their images.
bool AreReducible(const VYKImage* input, const VYKImage* output)
{
    if (!HasPixels(input) || !HasPixels(output) || !HaveSameOrder(*input, *output) ||
        !IsWithinSize(*output) || GetPlacement(*output, *input) > Placement::Same)
        return false;
    const int from = input->GetChannelBitCount(), to = output->GetChannelBitCount();
    // Equal depths must be known ones. Different depths pass if they add up to 24, which lets 8
    // bits become 16 and the other way round.
    const bool haveFittingDepths = from == to ? from != 0 : from + to == 8 + 16;
    return haveFittingDepths && IsAtLeastAsLarge(input->GetSize(), output->GetSize()) &&
           input->GetNbChannels() == output->GetNbChannels() && input->GetNbColors() == output->GetNbColors();
}

/// The places of blocks in one direction. Single precision decides them.
class Reduction
{
public:
    // The length is rounded up, so blocks can overlap where the ratio is not whole. From 10 to 4
    // the scale is 2.5 and the length 3, and the blocks begin at 0, 3, 5 and 8, with column 5 in
    // two of them.
    Reduction(int inputLength, int outputLength)
        : scale_(static_cast<float>(inputLength) / static_cast<float>(outputLength)),
          length_(static_cast<int>(std::ceil(scale_)))
    {
    }

    // The start of the block is rounded before half the scale is added, also cut to a whole
    // number. Position 1 at a scale of 2.5 gives 3 + 1 = 4. Both cuts have to stay as they are, or
    // the results and the input rectangles would shift.
    int GetCenter(int position) const
    {
        return static_cast<int>(static_cast<float>(position) * scale_ + 0.5f) +
               static_cast<int>(scale_ * 0.5f);
    }
    int GetBegin(int position) const { return GetCenter(position) - length_ / 2; }
    int GetLength() const { return length_; }

    /// Blocks for a run of positions, without what lies outside of the input.
    std::vector<SampleBlock> MakeBlocks(int first, int count, int inputLength) const
    {
        std::vector<SampleBlock> blocks(count);
        for (int i = 0; i < count; ++i)
        {
            // A block that would begin before the input is moved and keeps its length: from 7 to
            // 2, the first one begins at -1 and becomes 0 to 3.
            const int begin = std::max(0, GetBegin(first + i));
            // At the far end a block is shortened instead: from 10 to 4, the last one has just
            // columns 8 and 9.
            const int end = std::min(begin + length_, inputLength);
            // A shortened block may end before its centre, so the centre is brought back to a
            // sample the block has.
            blocks[i] = {begin, end, 1, std::max(begin, std::min(GetCenter(first + i), end - 1))};
        }
        return blocks;
    }

private:
    float scale_;
    int length_;
};

/// Blocks of every other pixel, which begin on an even place for even positions only.
std::vector<SampleBlock> MakeMosaicBlocks(int first, int count, int inputLength, int outputLength)
{
    const float scale = static_cast<float>(inputLength) / static_cast<float>(outputLength);
    // The number of samples in a block is rounded down here, and with a step of two they span
    // twice that length.
    const int length = inputLength / outputLength;
    std::vector<SampleBlock> blocks(count);
    for (int i = 0; i < count; ++i)
    {
        const int position = first + i;
        const int begin =
            std::max(0, static_cast<int>(static_cast<float>(position) * scale + 0.5f) - length + length / 2);
        SampleBlock& block = blocks[i];
        // Adding 1 where begin and position differ in parity keeps the colour. From 8 to 4,
        // positions 0 to 3 begin at 0, 1, 4 and 5, and position 1 takes the mean of places 1 and
        // 3.
        block = {begin + (begin + position) % 2, 0, 2};
        block.end = std::min(block.first + 2 * length, inputLength);
        // An even distance from the first sample keeps the centre on the same colour.
        block.center = block.first + block.Count() / 2 * 2;
    }
    return blocks;
}

/// Whether each block has samples, and all of them lie between the two places.
bool AreAvailable(const std::vector<SampleBlock>& blocks, int first, int last)
{
    return std::ranges::all_of(blocks, [=](const SampleBlock& block) {
        // The test for an empty block comes first, as such a block has no last sample to compare.
        return block.first < block.end && block.first >= first && block.Last() <= last;
    });
}

/// Writes the part of the output from its top left pixel on. A mean of fewer pixels than it needs would be
/// wrong, so the input must have them all.
bool WriteMeans(BlockMeans means, const VYKImage& input, VYKImage& output, const Point2D_T<int>& topLeft)
{
    const Rect available = input.GetValidRect();
    if (!AreAvailable(means.columns, available.GetLeft(), available.GetRight()) ||
        !AreAvailable(means.rows, available.GetTop(), available.GetBottom()))
        return false;
    // The columns were compared with the valid rectangle while they still counted pixels. From
    // here on they take account of the channels that share a row.
    means.columns = MakeChannelBlocks(means.columns, input.GetNbInterlacingChannels());
    for (int plane = 0; plane < input.GetNbChannels(); ++plane)
    {
        const TargetPlane target = GetPlane(output, plane);
        // The start is given in bytes, so one call serves all sample types. The product is formed
        // in ptrdiff_t to hold large offsets.
        means.Write(input.GetSampleType(), GetPlane(input, plane), output.GetSampleType(),
                    {target.GetPixel<std::byte>(topLeft.x * std::ptrdiff_t{output.GetChannelSampleByteSize()},
                                                topLeft.y),
                     target.rowStride});
    }
    return true;
}

}  // namespace

bool HalfSubSampling_Mean(const VYKImage* input, VYKImage* output)
{
    if (!AreReducible(input, output)) return false;
    // A side of 0 stands for sizes without a fitting block, and is tested below before the
    // rectangle is used.
    const int side = GetBlockSide(input->GetSize(), output->GetSize());
    const Rect part = output->GetValidRect();
    // With a side of 2, an output part of 4 x 2 at (3, 1) needs 8 x 4 pixels at (6, 2).
    const Rect needed(part.GetX() * side, part.GetY() * side, part.GetWidth() * side,
                      part.GetHeight() * side);
    return side != 0 && input->GetValidRect().Includes(needed) &&
           AverageSquares(*input->GetSubPixelData(needed), *output->GetPixelData());
}

bool HalfSubSampling_Mean_Interlace(const VYKImage* input, VYKImage* output)
{
    return input && IsInterlacedSampleLayout(input->GetSampleLayout()) && HalfSubSampling_Mean(input, output);
}

// The weighting is dropped just for an exact half. The overload with a rectangle takes the flag as
// it is given.
bool SubSampling_Mean(const VYKImage* input, VYKImage* output, bool centreWeighted)
{
    // The four pixels of a block are equally far from its centre.
    return input && output &&
           SubSampling_Mean(input, output, output->GetValidRect(),
                            centreWeighted && input->GetSize() != output->GetSize() * 2);
}

bool SubSampling_Mean(const VYKImage* input, VYKImage* output, const Rect& outputROI, bool centreWeighted)
{
    if (!AreReducible(input, output)) return false;
    // Equal sizes are settled before outputROI is looked at, so the copy does not depend on it.
    if (input->GetSize() == output->GetSize()) return input == output || CopyPixels(input, output);
    if (outputROI.IsEmpty() || !output->GetValidRect().Includes(outputROI)) return false;
    const Reduction horizontal(input->GetWidth(), output->GetWidth());
    const Reduction vertical(input->GetHeight(), output->GetHeight());
    return WriteMeans(
        {horizontal.MakeBlocks(outputROI.GetLeft(), outputROI.GetWidth(), input->GetWidth()),
         vertical.MakeBlocks(outputROI.GetTop(), outputROI.GetHeight(), input->GetHeight()), centreWeighted},
        *input, *output, outputROI.GetTopLeftPoint());
}

// Without a reduction, or with nothing left after clipping to the output, the function still
// succeeds and no block places are computed.
bool ComputeSubSamplingMeanInputROI(const Size& inputSize, const Size& outputSize, const Rect& outputROI,
                                    Rect& inputROI)
{
    inputROI = outputROI;
    if (inputSize == outputSize || outputSize.Min() < 1 || !inputROI.Clip(Rect::FromSize(outputSize)))
        return true;
    const Rect part = inputROI;
    const Reduction horizontal(inputSize.GetWidth(), outputSize.GetWidth());
    const Reduction vertical(inputSize.GetHeight(), outputSize.GetHeight());
    const int left = std::max(0, horizontal.GetBegin(part.GetLeft()));
    const int top = std::max(0, vertical.GetBegin(part.GetTop()));
    // The far sides allow more than the blocks need. From 10 to 4, output columns 1 to 2 have
    // blocks over 3 to 7, and the result is 3 to 9. The near sides match the blocks exactly.
    const int right =
        std::min(inputSize.GetWidth() - 1, horizontal.GetCenter(part.GetRight()) + horizontal.GetLength());
    const int bottom =
        std::min(inputSize.GetHeight() - 1, vertical.GetCenter(part.GetBottom()) + vertical.GetLength());
    inputROI = {left, top, right - left + 1, bottom - top + 1};
    return true;
}

// The blocks skip every other pixel in both directions, so the means stay within one colour of a
// mosaic. Both images must have 16 bits, unlike in the other reductions, which also accept 8.
bool SubSampling_Mean_Interlace(const VYKImage* input, VYKImage* output, bool centreWeighted)
{
    if (!AreReducible(input, output) || input->GetNbColors() > 2 || input->GetChannelBitCount() != 16 ||
        output->GetChannelBitCount() != 16)
        return false;
    if (input->GetSize() == output->GetSize()) return input == output || CopyPixels(input, output);
    const Rect part = output->GetValidRect();
    return WriteMeans(
        {MakeMosaicBlocks(part.GetLeft(), part.GetWidth(), input->GetWidth(), output->GetWidth()),
         MakeMosaicBlocks(part.GetTop(), part.GetHeight(), input->GetHeight(), output->GetHeight()),
         centreWeighted},
        *input, *output, part.GetTopLeftPoint());
}
