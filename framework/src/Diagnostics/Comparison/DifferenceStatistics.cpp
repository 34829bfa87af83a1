/*
 * Measures how far two images differ inside a rectangle: sum, mean and maximum of the pixel
 * differences, a histogram of their magnitudes and a list of the largest ones. The checks run
 * first, then each row of both images is read as floats and passed pixel by pixel to a collector,
 * which finally fills the statistics. Images that cannot be compared because of size, type or
 * layout are a finding and not a failure: the mismatch is recorded and the result is still true.
 * Variants for whole images and for images with a valid rectangle all lead to the same
 * computation.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/Diagnostics/Comparison/DifferenceStatistics.h>

#include "PixelProcessing/PixelNumbers.h"

#include <array>
#include <bit>
#include <cmath>
#include <functional>
#include <limits>
#include <ostream>

namespace Vyk
{

namespace
{

constexpr const char* kName = "Vyk::ComputeDifferenceStatistics";

/// What is not a number lies infinitely far from all that are.
float GetDistance(float a, float b)
{
    if (std::isnan(a) != std::isnan(b)) return std::numeric_limits<float>::infinity();
    // The test for equality is needed for infinities, whose difference would be NaN. Two NaNs
    // count as equal.
    return a == b || std::isnan(a) ? 0 : std::abs(a - b);
}

// Accumulates the differences of single pixels and keeps the largest in a bounded, sorted list.
// Call Add for each pixel, then MoveInto once, since that moves the listed pixels out.
class DifferenceCollector
{
public:
    /// A negative number lists all pixels that differ. The origin is that of the pixels in their image.
    DifferenceCollector(int maxListed, const Point2D_T<int>& origin)
        : maxListed_(static_cast<std::size_t>(maxListed)), origin_(origin)
    {
    }

    void Add(int x, int y, std::span<const float> first, std::span<const float> second)
    {
        float difference = 0;
        // Runs over the channels of the first image, so second must have at least as many; further
        // ones are ignored.
        for (std::size_t channel = 0; channel < first.size(); ++channel)
            difference += GetDistance(first[channel], second[channel]);
        if (difference == 0) return;

        sum_ += difference;
        largest_ = std::max(largest_, difference);
        // The difference is positive, so its sign bit is 0 and the shift leaves the 8 exponent
        // bits, an index from 0 to 255. A difference of 1 counts in bin 127, 3 in bin 128 and
        // infinity in bin 255.
        ++pixelsByExponent_[std::bit_cast<std::uint32_t>(difference) >> 23];
        if (!IsListed(difference)) return;
        listed_.emplace(difference, PixelDifference{difference,
                                                    origin_.x + x,
                                                    origin_.y + y,
                                                    {first.begin(), first.end()},
                                                    {second.begin(), second.end()}});
        // The list may exceed its limit by one entry for a moment; the last entry is the smallest.
        // With a limit of 2 and 9 and 5 listed, a 7 gives 9, 7, 5, and the 5 is dropped.
        if (listed_.size() > maxListed_) listed_.erase(std::prev(listed_.end()));
    }

    /// The scale is that of the mean. Leaves the mismatches as they are.
    void MoveInto(DifferenceStatistics& statistics, double scale)
    {
        statistics.maxDifference = largest_;
        statistics.sumOfDifferences = static_cast<float>(sum_);
        statistics.meanDifference = sum_ / scale;
        // Each differing pixel was counted in exactly one bin, so the total is rebuilt from the
        // bins.
        statistics.numDifferentPixels = 0;
        statistics.exponentHistogram.clear();
        for (std::size_t exponent = 0; exponent < pixelsByExponent_.size(); ++exponent)
        {
            if (pixelsByExponent_[exponent] == 0) continue;
            statistics.numDifferentPixels += pixelsByExponent_[exponent];
            statistics.exponentHistogram[static_cast<int>(exponent)] = pixelsByExponent_[exponent];
        }
        statistics.largestDifferences.clear();
        for (auto& [difference, pixel] : listed_)
            statistics.largestDifferences.push_back(std::move(pixel));
    }

private:
    bool IsListed(float difference) const
    {
        // When the list is full, a newcomer must be strictly larger than the smallest entry, so
        // ties keep the earlier pixel. The test for a limit above 0 protects rbegin from an empty
        // list.
        return listed_.size() < maxListed_ || (maxListed_ > 0 && difference > listed_.rbegin()->first);
    }

    // Infinite as soon as one pixel has a number facing a NaN, and the mean with it.
    double sum_ = 0;  ///< a float would stop growing on large images
    float largest_ = 0;
    std::array<std::int32_t, 256> pixelsByExponent_{};
    std::size_t maxListed_;
    Point2D_T<int> origin_;
    /// Equal differences stay in the order in which they came.
    std::multimap<float, PixelDifference, std::greater<>> listed_;
};

void CollectDifferences(const PixelData& first, const PixelData& second, const Rect& rect,
                        DifferenceCollector& collector)
{
    const std::size_t firstChannels = first.NumChannels();
    const std::size_t secondChannels = second.NumChannels();
    std::vector<float> a, b;
    // The right and bottom edges belong to the rectangle, hence the inclusive comparisons. The
    // rectangle must lie within both images, because x indexes the row buffers directly.
    for (int y = rect.GetTop(); y <= rect.GetBottom(); ++y)
    {
        ReadRow(first, y, a);
        ReadRow(second, y, b);
        for (int x = rect.GetLeft(); x <= rect.GetRight(); ++x)
            collector.Add(x, y, {a.data() + x * firstChannels, firstChannels},
                          {b.data() + x * secondChannels, secondChannels});
    }
}

/// The pixels begin at the origin of their image; the rectangle lies in that, too.
bool Compute(const PixelData& first, const PixelData& second, const Point2D_T<int>& origin, const Rect& roi,
             DifferenceStatistics& statistics, int maxListedDifferences)
{
    // Replaces earlier mismatches by this one and leaves the other statistics as they were, so
    // callers should look at the mismatches before using the numbers.
    const auto record = [&statistics](Mismatch mismatch) {
        statistics.mismatches = {mismatch};
        return true;
    };
    if (!CheckPixelDataValidAndSameSizes(first, second, true))
    {
        LogErrorFmt("{} failed computing difference image - size mismatch", kName);
        return record(Mismatch::Size);
    }
    if (!CheckPixelDataTypesLayouts(first, {kSampleType8u, kSampleType16u, kSampleType16s, kSampleType32f},
                                    {}))
    {
        LogErrorFmt("{} failed computing difference image - wrong layout", kName);
        return record(Mismatch::TypeOrLayout);
    }
    // Moves the rectangle from image coordinates to indices into the pixel data; the collector
    // adds the origin back. With the origin at 10,20, a rectangle starting at 15,25 starts at
    // index 5,5, and its first pixel is listed as 15,25 again.
    Rect rect = roi.GetTranslatedRect({-origin.x, -origin.y});
    if (!rect.Clip(Rect::FromSize(first.Size())))
        return FailFmt("{} selected ROI {},{} - {},{} is not in the image, image sizes {},{}", kName,
                       roi.GetX(), roi.GetY(), roi.GetWidth(), roi.GetHeight(), first.Width(),
                       first.Height());
    if (first.SampleType() != second.SampleType())
    {
        LogErrorFmt("{} failed on images with mismatching sample types ({} and {})", kName,
                    first.SampleType(), second.SampleType());
        return record(Mismatch::TypeOrLayout);
    }
    // The second image may have more channels but not fewer, since the collector reads as many
    // from it as the first one has.
    if (first.NumChannels() > second.NumChannels())
    {
        LogErrorFmt("{} failed computing difference image - wrong layout", kName);
        return record(Mismatch::TypeOrLayout);
    }

    DifferenceCollector collector(maxListedDifferences, origin);
    CollectDifferences(first, second, rect, collector);
    const VYKImageInfo info(first.Size(), first.SampleType(), first.SampleLayout());
    // Converting the width first keeps the area out of int, where 50000 x 50000 would overflow.
    // The clipped rectangle counts here, with its equal pixels included.
    const double pixels = double(rect.GetWidth()) * rect.GetHeight();
    collector.MoveInto(statistics, pixels * first.NumBitsPerSample() * info.MaxValue());
    return true;
}

}  // namespace

std::ostream& operator<<(std::ostream& stream, Mismatch mismatch)
{
    switch (mismatch)
    {
        case Mismatch::Size: return stream << "Size";
        case Mismatch::TypeOrLayout: return stream << "TypeOrLayout";
        case Mismatch::ColorSpace: return stream << "ColorSpace";
        case Mismatch::PixelDiff: return stream << "PixelDiff";
    }
    // A value outside the enumeration prints nothing.
    return stream;
}

std::ostream& operator<<(std::ostream& stream, std::unordered_set<Mismatch> mismatches)
{
    stream << "Mismatches = [ ";
    // A separator follows each entry, the last one too, so a single size mismatch reads
    // "Mismatches = [ Size, ]". The order of several entries is that of the unordered set.
    for (const Mismatch mismatch : mismatches)
        stream << mismatch << ", ";
    return stream << "]";
}

bool ComputeDifferenceStatistics(const PixelData& first, const PixelData& second, const Rect& roi,
                                 DifferenceStatistics& statistics, int maxListedDifferences)
{
    return Compute(first, second, {}, roi, statistics, maxListedDifferences);
}

bool ComputeDifferenceStatistics(const PixelData& first, const PixelData& second,
                                 DifferenceStatistics& statistics, int maxListedDifferences)
{
    return ComputeDifferenceStatistics(first, second, Rect::FromSize(first.Size()), statistics,
                                       maxListedDifferences);
}

bool ComputeDifferenceStatistics(const VYKImage& first, const VYKImage& second, const Rect& roi,
                                 DifferenceStatistics& statistics, int maxListedDifferences)
{
    const Rect rect = first.GetValidRect();
    if (rect == second.GetValidRect())
        return Compute(*first.GetPixelData(), *second.GetPixelData(), rect.GetTopLeftPoint(), roi, statistics,
                       maxListedDifferences);
    LogErrorFmt("{} failed computing difference image - size mismatch", kName);
    statistics.mismatches = {Mismatch::Size};
    return true;
}

bool ComputeDifferenceStatistics(const VYKImage& first, const VYKImage& second,
                                 DifferenceStatistics& statistics, int maxListedDifferences)
{
    // Covers the full image from 0,0; the computation then clips it to the pixels that are
    // present.
    return ComputeDifferenceStatistics(first, second, Rect::FromSize(first.GetSize()), statistics,
                                       maxListedDifferences);
}

}  // namespace Vyk
