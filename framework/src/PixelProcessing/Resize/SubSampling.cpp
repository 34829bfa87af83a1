#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>
#include <Vyk/PixelProcessing/Resize/SubSampling.h>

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
    if (!input || !output || output->GetSize().Min() < 1) return false;
    const int from = input->GetChannelBitCount(), to = output->GetChannelBitCount();
    const bool haveFittingDepths = from == to ? from != 0 : from + to == 8 + 16;
    return haveFittingDepths && IsAtLeastAsLarge(input->GetSize(), output->GetSize()) &&
           input->GetNbChannels() == output->GetNbChannels() && input->GetNbColors() == output->GetNbColors();
}

bool CopyPixels(const VYKImage& input, VYKImage& output)
{
    return &input == &output || ip_ipp::CopyPixelData(*input.GetPixelData(), *output.GetPixelData());
}

/// The places of blocks in one direction. Single precision decides them.
class Reduction
{
public:
    Reduction(int inputLength, int outputLength)
        : scale_(static_cast<float>(inputLength) / static_cast<float>(outputLength)),
          length_(static_cast<int>(std::ceil(scale_)))
    {
    }

    int GetCenter(int position) const
    {
        return static_cast<int>(static_cast<float>(position) * scale_ + 0.5f) +
               static_cast<int>(scale_ * 0.5f);
    }
    int GetBegin(int position) const { return GetCenter(position) - length_ / 2; }
    int GetLength() const { return length_; }

    /// Blocks for a run of positions, without what lies outside of the limits.
    std::vector<SampleBlock> MakeBlocks(int first, int count, int limit, int limitEnd) const
    {
        std::vector<SampleBlock> blocks(count);
        for (int i = 0; i < count; ++i)
        {
            const int begin = std::max(limit, GetBegin(first + i));
            const int end = std::min(begin + length_, limitEnd);
            blocks[i] = {begin, end, 1, std::max(begin, std::min(GetCenter(first + i), end - 1))};
        }
        return blocks;
    }

private:
    float scale_;
    int length_;
};

/// Blocks of every other pixel, which begin on an even place for even positions only.
std::vector<SampleBlock> MakeMosaicBlocks(int inputLength, int outputLength)
{
    const float scale = static_cast<float>(inputLength) / static_cast<float>(outputLength);
    const int length = inputLength / outputLength;
    std::vector<SampleBlock> blocks(outputLength);
    for (int i = 0; i < outputLength; ++i)
    {
        const int begin =
            std::max(0, static_cast<int>(static_cast<float>(i) * scale + 0.5f) - length + length / 2);
        SampleBlock& block = blocks[i];
        block = {begin + (begin + i) % 2, 0, 2};
        block.end = std::min(block.first + 2 * length, inputLength);
        block.center = block.first + block.Count() / 2 * 2;
    }
    return blocks;
}

/// Writes the part of the output from its top left pixel on.
bool WriteMeans(const BlockMeans& means, const VYKImage& input, VYKImage& output,
                const Point2D_T<int>& topLeft)
{
    const auto isEmpty = [](const SampleBlock& block) { return block.first >= block.end; };
    if (std::ranges::any_of(means.columns, isEmpty) || std::ranges::any_of(means.rows, isEmpty)) return false;
    for (int plane = 0; plane < input.GetNbChannels(); ++plane)
    {
        const TargetPlane target{output.GetChannelBufferAddress(plane), output.GetRowByteSize()};
        means.Write(input.GetSampleType(), {input.GetChannelBufferAddress(plane), input.GetRowByteSize()},
                    output.GetSampleType(),
                    {target.GetPixel<std::byte>(topLeft.x * std::ptrdiff_t{output.GetChannelSampleByteSize()},
                                                topLeft.y),
                     target.rowStride});
    }
    return true;
}

}  // namespace

bool HalfSubSampling_Mean(const VYKImage* input, VYKImage* output)
{
    return AreReducible(input, output) && AverageSquares(*input->GetPixelData(), *output->GetPixelData());
}

bool HalfSubSampling_Mean_Interlace(const VYKImage* input, VYKImage* output)
{
    return input && IsInterlacedSampleLayout(input->GetSampleLayout()) && HalfSubSampling_Mean(input, output);
}

bool SubSampling_Mean(const VYKImage* input, VYKImage* output, bool centreWeighted)
{
    // The four pixels of a block are equally far from its centre.
    return input && output &&
           SubSampling_Mean(input, output, Rect::FromSize(output->GetSize()),
                            centreWeighted && input->GetSize() != output->GetSize() * 2);
}

bool SubSampling_Mean(const VYKImage* input, VYKImage* output, const Rect& outputROI, bool centreWeighted)
{
    if (!AreReducible(input, output)) return false;
    if (input->GetSize() == output->GetSize()) return CopyPixels(*input, *output);
    if (outputROI.IsEmpty() || !output->GetValidRect().Includes(outputROI)) return false;
    const Reduction horizontal(input->GetWidth(), output->GetWidth());
    const Reduction vertical(input->GetHeight(), output->GetHeight());
    const Rect limits = input->GetValidRect();
    const BlockMeans means{MakeChannelBlocks(horizontal.MakeBlocks(outputROI.GetLeft(), outputROI.GetWidth(),
                                                                   limits.GetLeft(), limits.GetRight() + 1),
                                             input->GetNbInterlacingChannels()),
                           vertical.MakeBlocks(outputROI.GetTop(), outputROI.GetHeight(), limits.GetTop(),
                                               limits.GetBottom() + 1),
                           centreWeighted};
    return WriteMeans(means, *input, *output, outputROI.GetTopLeftPoint());
}

bool ComputeSubSamplingMeanInputROI(const Size& inputSize, const Size& outputSize, const Rect& outputROI,
                                    Rect& inputROI)
{
    inputROI = outputROI;
    if (inputSize == outputSize || outputSize.Min() < 1) return true;
    const Reduction horizontal(inputSize.GetWidth(), outputSize.GetWidth());
    const Reduction vertical(inputSize.GetHeight(), outputSize.GetHeight());
    const int left = std::max(0, horizontal.GetBegin(outputROI.GetLeft()));
    const int top = std::max(0, vertical.GetBegin(outputROI.GetTop()));
    const int right = std::min(inputSize.GetWidth() - 1,
                               horizontal.GetCenter(outputROI.GetRight()) + horizontal.GetLength());
    const int bottom =
        std::min(inputSize.GetHeight() - 1, vertical.GetCenter(outputROI.GetBottom()) + vertical.GetLength());
    inputROI = {left, top, right - left + 1, bottom - top + 1};
    return true;
}

bool SubSampling_Mean_Interlace(const VYKImage* input, VYKImage* output, bool centreWeighted)
{
    if (!AreReducible(input, output) || input->GetNbColors() > 2 || input->GetChannelBitCount() != 16 ||
        output->GetChannelBitCount() != 16)
        return false;
    if (input->GetSize() == output->GetSize()) return CopyPixels(*input, *output);
    const BlockMeans means{MakeMosaicBlocks(input->GetWidth(), output->GetWidth()),
                           MakeMosaicBlocks(input->GetHeight(), output->GetHeight()), centreWeighted};
    return WriteMeans(means, *input, *output, {0, 0});
}
