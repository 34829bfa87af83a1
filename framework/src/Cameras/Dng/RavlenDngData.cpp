/*
 * Describes one body to DNG files, whose levels come from the image's own tags.
 */
#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.cameras = {{Ravlen, "RAVLEN"}},
     .levelsFrom = BaseExpCalcType::kUsingExif},
};
// clang-format on

}  // namespace

std::span<const DngBodyData> GetRavlenDngData() { return kBodies; }
