#pragma once

#include <Vyk/Foundation/Export.h>

#include <memory>

namespace Vyk
{

class PixelData;

/// Scales a gray 32f image so that its brightest pixel becomes 32767. Null for other images.
VYK_API std::unique_ptr<PixelData> ConvertLuminanceImage32fToScaled16s(const PixelData& input);

}  // namespace Vyk
