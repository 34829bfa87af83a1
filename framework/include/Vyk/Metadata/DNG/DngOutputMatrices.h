#pragma once

#include <Vyk/Foundation/Export.h>

#include <memory>

namespace Vyk
{

class DNGColorSpec;

// The matrix from colours of the camera, white-balanced for a temperature and a tint, to those of a linear
// RGB space. False, with a logged error and the output untouched, when there is none.

VYK_API bool ComputeMatrixFromRGBLinearToAdobeRGB(const std::unique_ptr<DNGColorSpec>& spec,
                                                  float temperature, float tint, float (&matrix)[3][3]);
VYK_API bool ComputeMatrixFromRGBLinearToProPhotoRGB(const std::unique_ptr<DNGColorSpec>& spec,
                                                     float temperature, float tint, float (&matrix)[3][3]);

}  // namespace Vyk
