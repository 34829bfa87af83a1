#pragma once

#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include "Foundation/Math/DivideUp.h"
#include "PixelProcessing/PlaneAddress.h"

#include <vector>

namespace Vyk
{

class PixelData;

/// The samples of a row or column that make one sample of a smaller image.
struct SampleBlock
{
    int first;
    int end;
    int step = 1;    ///< leaves out samples of other channels or colours
    int center = 0;  ///< the one among them that may count more

    int Count() const { return DivideUp(end - first, step); }
    int Last() const { return first + (Count() - 1) * step; }
};

/// How the blocks of a plane become samples of another.
struct BlockMeans
{
    std::vector<SampleBlock> columns;
    std::vector<SampleBlock> rows;
    bool centerWeighted = false;  ///< the sample in the center counts as much as all others together

    /// Writes a sample for each pair of blocks. Means are cut to whole numbers before they are converted to
    /// the target's type.
    void Write(SampleType sourceType, const SourcePlane& source, SampleType targetType,
               const TargetPlane& target) const;
};

/// The blocks of pixels as those of samples, for rows in which the samples of several channels take turns.
std::vector<SampleBlock> MakeChannelBlocks(const std::vector<SampleBlock>& pixels, int channels);

/// By which power of two the source is larger in both directions, but for pixels that are left over at its
/// end. 0 when it is not.
int GetBlockSide(const Size& source, const Size& target);

/// Averages square blocks of pixels, channel by channel. False for sizes without a block side.
bool AverageSquares(const PixelData& source, PixelData& target);

}  // namespace Vyk
