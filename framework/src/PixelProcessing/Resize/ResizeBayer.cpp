/*
 * Halves a colour mosaic without mixing its colours, by taking the mean of four samples that lie
 * two places apart. ResizeBayerImage accepts just the exact half size, rounded down to whole cells
 * of 2 x 2, and passes the work to ResizeBayerBuffer. That one checks types, sizes and the pixels
 * at hand, copies if the sizes are equal, and otherwise runs HalveMosaic on the valid part of the
 * output.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Resize/ResizeImage.h>

#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Overlap.h"

using namespace Vyk;

namespace
{

/// The first of the two input rows or columns that make one of the output; the other one is two places on.
int GetFirstSource(int place) { return 2 * (place - place % 2) + place % 2; }

/// Each sample is the mean of the four of its colour in a block of 4 x 4.
template <class T>
void HalveMosaic(const SourcePlane& input, const TargetPlane& output, const Rect& part)
{
    // Output rows 0, 1, 2, 3 start from input rows 0, 1, 4, 5, so even rows stay even and odd ones
    // odd. A source place is at least as large as the place it makes, so writing in place does not
    // destroy samples still to be read.
    for (int y = part.GetTop(); y <= part.GetBottom(); ++y)
    {
        const T* const upper = input.GetPixel<T>(0, GetFirstSource(y));
        const T* const lower = input.GetPixel<T>(0, GetFirstSource(y) + 2);
        T* const row = output.GetPixel<T>(0, y);
        for (int x = part.GetLeft(); x <= part.GetRight(); ++x)
        {
            const int first = GetFirstSource(x);
            const int sum = upper[first] + upper[first + 2] + lower[first] + lower[first + 2];
            // Adding a half before the cut rounds to the nearest value: a sum of 10 gives 2.5 and
            // is stored as 3.
            row[x] = static_cast<T>(static_cast<float>(sum) * 0.25f + 0.5f);
        }
    }
}

/// What of the mosaic makes a part of its half.
Rect GetSourceRect(const Rect& part)
{
    const int left = GetFirstSource(part.GetLeft()), top = GetFirstSource(part.GetTop());
    // The last sample lies two places after the first source of the last pixel, hence 3 for a
    // length. Output columns 0 to 1 need columns 0 to 3: 1 + 3 - 0 = 4.
    return {left, top, GetFirstSource(part.GetRight()) + 3 - left,
            GetFirstSource(part.GetBottom()) + 3 - top};
}

}  // namespace

bool ResizeBayerBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output)
{
    if (!tools || !HasPixels(input) || !HasPixels(output)) return false;
    if (input == output || input->GetSize() == output->GetSize()) return CopyPixels(input, output);

    // The output must consist of whole colour cells, while the input may have some pixels more
    // than twice its length, which are not read.
    const auto isTwiceAsLong = [](int a, int b) { return b % 2 == 0 && a / 2 >= b; };
    const Rect part = output->GetValidRect();
    if (IsInterlaced(*input) || IsInterlaced(*output) || !IsWithinSize(*output) ||
        GetToolsType(*output) != GetToolsType(*input) ||
        !isTwiceAsLong(input->GetWidth(), output->GetWidth()) ||
        !isTwiceAsLong(input->GetHeight(), output->GetHeight()) ||
        !input->GetValidRect().Includes(GetSourceRect(part)) ||
        GetPlacement(*output, *input) > Placement::Same)
        return false;
    return SwitchOnIntegerTypeLike<std::int16_t>(*input, [&]<class T>() {
        HalveMosaic<T>(GetPlane(*input), GetPlane(*output), part);
        return true;
    });
}

bool ResizeBayerImage(const ImageTools* tools, const VYKImage* input, VYKImage* output)
{
    if (!tools || !input || !output || input->GetNbColors() != 1 || output->GetNbColors() != 1) return false;
    // A length of 10 becomes 4 and not 5, because an odd length would cut a colour cell in two.
    const auto halve = [](int length) { return length / 4 * 2; };
    return output->GetWidth() == halve(input->GetWidth()) &&
           output->GetHeight() == halve(input->GetHeight()) && ResizeBayerBuffer(tools, input, output);
}
