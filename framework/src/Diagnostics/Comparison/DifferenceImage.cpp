/*
 * Builds an image that marks where two images differ: pixels that are equal in all channels become
 * 0, the others the largest value of the sample type. The variants for images and tiled images
 * check or copy their input and then pass it to the one for pixel data, which validates formats
 * and memory overlap before writing. Saving creates a fitting output image, fills it in the same
 * way and writes it to a path.
 */
#include <Vyk/Core/CStyle/VYKTileImage.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/Core/Pixels/PixelDataWrapping.h>
#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Diagnostics/Comparison/DifferenceImage.h>
#include <Vyk/ImageIO/SaveFunctions.h>

#include "Diagnostics/RegionCopy.h"
#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelNumbers.h"

#include <algorithm>
#include <limits>

namespace Vyk
{

namespace
{

/// The type of the difference image; none for types that are not compared.
SampleType GetDifferenceType(SampleType first, SampleType second)
{
    // Unsigned 16-bit images are compared just with their own kind; 8u and 16s may be mixed, while
    // 8u with 16u gives no type.
    if (first == kSampleType16u && second == kSampleType16u) return kSampleType16u;
    const auto isSmaller = [](SampleType type) { return type == kSampleType8u || type == kSampleType16s; };
    if (!isSmaller(first) || !isSmaller(second)) return kSampleTypeUnknown;
    // Takes the enumerator with the larger value, so the result for a mixed pair rests on the
    // order of the enumeration.
    return std::max(first, second);
}

template <class T>
void MarkDifferences(const PixelData& first, const PixelData& second, PixelData& output)
{
    const std::size_t channels = output.NumChannels();
    std::vector<int> a, b;
    // The mark is the same for all channels of a pixel, so one entry per pixel is enough.
    std::vector<T> marks(output.Width());
    for (int y = 0; y < output.Height(); ++y)
    {
        // Both input rows are copied into buffers of their own before anything is written to this
        // output row, which lets the output share memory with an input.
        ReadRow(first, y, a);
        ReadRow(second, y, b);
        for (std::size_t x = 0; x < marks.size(); ++x)
        {
            // Channels of a pixel lie side by side in the buffers: with 3 channels, pixel 2
            // occupies the entries 6 to 8.
            const int* pixel = a.data() + x * channels;
            const bool same = std::equal(pixel, pixel + channels, b.data() + x * channels);
            // The maximum is 255 for 8u, 32767 for 16s and 65535 for 16u.
            marks[x] = same ? T{0} : std::numeric_limits<T>::max();
        }
        for (std::size_t channel = 0; channel < channels; ++channel)
        {
            const ChannelRow<T> row = ChannelRowOf<T>(output, static_cast<int>(channel), y);
            for (int x = 0; x < row.count; ++x)
                row[x] = marks[x];
        }
    }
}

}  // namespace

bool MakeDifferenceImage(const PixelData& first, const PixelData& second, PixelData& output)
{
    const SampleType type = GetDifferenceType(first.SampleType(), second.SampleType());
    // The output is not converted, so its sample type must already be the one chosen for the pair.
    if (type == kSampleTypeUnknown || type != output.SampleType()) return false;
    if (!CheckPixelDataSameSizesNumChannels(first, output, true) ||
        !CheckPixelDataSameSizesNumChannels(second, output, true))
        return false;
    // The placements are ordered, and the worse of the two decides. Up to Exchanged, reading a
    // full row before writing it is enough; beyond that, writing one row could destroy input that
    // is still to be read.
    if (std::max(GetPlacement(output, first), GetPlacement(output, second)) > Placement::Exchanged)
        return FailFmt("{}: The output lies over other pixels of an input", "Vyk::MakeDifferenceImage");
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType16u>(type, [&]<class T>() {
        MarkDifferences<T>(first, second, output);
        return true;
    });
}

bool MakeDifferenceImage(const VYKImage& first, const VYKImage& second, VYKImage& output)
{
    const Rect rect = first.GetValidRect();
    // Pixel data is compared by index and knows nothing of its place in the image, so equal
    // rectangles are required for the same index to mean the same position.
    if (rect != second.GetValidRect() || rect != output.GetValidRect())
        return FailFmt("{}: The images have pixels in different places", "Vyk::MakeDifferenceImage");
    return MakeDifferenceImage(*first.GetPixelData(), *second.GetPixelData(), *output.GetPixelData());
}

bool MakeDifferenceImage(const TileImage& first, const TileImage& second, VYKImage& output)
{
    const auto copy = [](const TileImage& image, VYKImage& target) {
        const VYKTileImage& tiles = *image.GetVYKTileImage();
        return CopyRegion(tiles, tiles.Bounds(), nullptr, tiles.GetSampleLayout(), target,
                          "Vyk::MakeDifferenceImage::<lambda_1>::operator ()");
    };
    VYKImageLocal firstCopy, secondCopy;
    // The second image is copied after the first copy has succeeded, and output stays untouched if
    // either copy fails.
    return copy(first, firstCopy) && copy(second, secondCopy) &&
           MakeDifferenceImage(firstCopy, secondCopy, output);
}

bool SaveDifferenceImage(const VYKImage& first, const VYKImage& second, const std::string& path)
{
    constexpr const char* name = "Vyk::SaveDifferenceImage";
    constexpr unsigned int withMetadata = 257;
    const SampleType type = GetDifferenceType(first.GetSampleType(), second.GetSampleType());
    VYKImageLocal output;
    // Creation is skipped for types that cannot be compared, so that these are reported below as a
    // failed comparison and not as a failed creation.
    if (type != kSampleTypeUnknown &&
        !VYKImage_Create(&output, first.GetSize(), type, first.GetSampleLayout(), nullptr, ""))
        return FailFmt("{} failed creating image", name);
    if (type == kSampleTypeUnknown || !MakeDifferenceImage(first, second, output))
        return FailFmt("{} failed coputing difference image", name);
    return VYKImage_Save(output, path, withMetadata);
}

bool SaveDifferenceImage(const PixelData& first, const PixelData& second, const std::string& path)
{
    // The wrappers are temporaries that live until the end of this full expression, and thus until
    // saving is done.
    return SaveDifferenceImage(WrapPixelDataInVYKImage(first), WrapPixelDataInVYKImage(second), path);
}

}  // namespace Vyk
