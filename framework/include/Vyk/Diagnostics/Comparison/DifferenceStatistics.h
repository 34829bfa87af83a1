#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <iosfwd>
#include <list>
#include <map>
#include <unordered_set>
#include <vector>

class VYKImage;

namespace Vyk
{

class PixelData;
class Rect;

/// Why images cannot be compared, or in what they differ.
enum class Mismatch : int
{
    Size = 0,
    TypeOrLayout = 1,
    ColorSpace = 2,
    PixelDiff = 3,
};

VYK_API std::ostream& operator<<(std::ostream& stream, Mismatch mismatch);
VYK_API std::ostream& operator<<(std::ostream& stream, std::unordered_set<Mismatch> mismatches);

/// The samples of a pixel that differs. The difference is the sum over the channels.
struct PixelDifference
{
    float difference = 0;
    int x = 0;
    int y = 0;
    std::vector<float> firstValues;
    std::vector<float> secondValues;
};

struct DifferenceStatistics
{
    std::unordered_set<Mismatch> mismatches;
    float maxDifference = 0;
    float sumOfDifferences = 0;
    double meanDifference = 0;  ///< sum / pixels / bits of a sample / largest sample
    std::int32_t numDifferentPixels = 0;
    std::map<int, std::int32_t> exponentHistogram;  ///< pixels by the exponent field of their difference
    std::list<PixelDifference> largestDifferences;  ///< the largest first
};

// Measure how two images of one size and sample type differ. Images that cannot be compared only replace the
// mismatches; the result is false, and the statistics stay, for a rectangle outside the image. A negative
// count lists all pixels that differ. Rectangles and positions have the coordinates of the whole image, also
// where a VYKImage has pixels in a part only.

VYK_API bool ComputeDifferenceStatistics(const PixelData& first, const PixelData& second, const Rect& roi,
                                         DifferenceStatistics& statistics, int maxListedDifferences);
VYK_API bool ComputeDifferenceStatistics(const PixelData& first, const PixelData& second,
                                         DifferenceStatistics& statistics, int maxListedDifferences);
VYK_API bool ComputeDifferenceStatistics(const VYKImage& first, const VYKImage& second, const Rect& roi,
                                         DifferenceStatistics& statistics, int maxListedDifferences);
VYK_API bool ComputeDifferenceStatistics(const VYKImage& first, const VYKImage& second,
                                         DifferenceStatistics& statistics, int maxListedDifferences);

}  // namespace Vyk
