#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>
#include <Vyk/PixelProcessing/Resize/ResizeImage.h>

#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/PixelRows.h"

using namespace Vyk;

namespace
{

/// The first of the two input rows or columns that make one of the output; the other one is two places on.
std::size_t GetFirstSource(std::size_t place) { return 2 * (place - place % 2) + place % 2; }

/// Each sample is the mean of the four of its colour in a block of 4 x 4.
template <class T>
void HalveMosaic(const PixelData& input, PixelData& output)
{
    for (int y = 0; y < output.Height(); ++y)
    {
        const auto source = static_cast<int>(GetFirstSource(y));
        const std::span<const T> upper = RowOf<T>(input, 0, source), lower = RowOf<T>(input, 0, source + 2);
        const std::span<T> row = RowOf<T>(output, 0, y);
        for (std::size_t x = 0; x < row.size(); ++x)
        {
            const std::size_t first = GetFirstSource(x);
            const int sum = upper[first] + upper[first + 2] + lower[first] + lower[first + 2];
            row[x] = static_cast<T>(static_cast<float>(sum) * 0.25f + 0.5f);
        }
    }
}

}  // namespace

bool ResizeBayerBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output)
{
    if (!tools || !input || !output || input->GetChannelBitCount() != output->GetChannelBitCount())
        return false;
    const auto from = input->GetPixelData();
    const auto to = output->GetPixelData();
    if (!from || !to) return false;
    if (input == output || input->GetSize() == output->GetSize()) return ip_ipp::CopyPixelData(*from, *to);

    const auto isTwiceAsLong = [](int a, int b) { return b % 2 == 0 && a / 2 >= b; };
    if (!isTwiceAsLong(from->Width(), to->Width()) || !isTwiceAsLong(from->Height(), to->Height()))
        return false;
    if (input->GetSampleType() == kSampleType16s)
        HalveMosaic<std::int16_t>(*from, *to);
    else if (input->GetSampleType() == kSampleType16u || input->GetSampleType() == kSampleType16x)
        HalveMosaic<std::uint16_t>(*from, *to);
    else
        return false;
    return true;
}

bool ResizeBayerImage(const ImageTools* tools, const VYKImage* input, VYKImage* output)
{
    if (!tools || !input || !output || input->GetNbColors() != 1 || output->GetNbColors() != 1) return false;
    const auto halve = [](int length) { return length / 4 * 2; };
    return output->GetWidth() == halve(input->GetWidth()) &&
           output->GetHeight() == halve(input->GetHeight()) && ResizeBayerBuffer(tools, input, output);
}
