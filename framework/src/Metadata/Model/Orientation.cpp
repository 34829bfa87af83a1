#include <Vyk/Core/ImageOrientation.h>
#include <Vyk/Metadata/Model/Orientation.h>

#include "Foundation/FrameworkLog.h"
#include "Foundation/FunctionName.h"

#include <algorithm>

namespace Vyk
{

namespace
{

/// In the order of the EXIF codes, from 1 on.
constexpr ImageOrientation kOrientations[] = {{0, 0, 0}, {0, 1, 0}, {2, 0, 0}, {2, 1, 0},
                                              {1, 0, 1}, {1, 0, 0}, {3, 0, 1}, {3, 0, 0}};

}  // namespace

bool ToImageOrientation(int exifCode, ImageOrientation& orientation)
{
    if (exifCode < 1 || exifCode > static_cast<int>(std::size(kOrientations)))
    {
        LogErrorFmt("{} - invalid input exif orientation value: {}", VYK_FUNCTION, exifCode);
        return false;
    }
    orientation = kOrientations[exifCode - 1];
    return true;
}

bool FromImageOrientation(const ImageOrientation& orientation, int& exifCode)
{
    const auto found = std::ranges::find(kOrientations, orientation);
    if (found == std::end(kOrientations))
    {
        LogErrorFmt("{} - unsupported input image orientation", VYK_FUNCTION);
        return false;
    }
    exifCode = static_cast<int>(found - kOrientations) + 1;
    return true;
}

}  // namespace Vyk
