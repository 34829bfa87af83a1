#pragma once

#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Color/Luts/Lut.h>

/// How a camera body renders the colours of an image: matrix m1, then the tone curve, then matrix m2.
struct VYK_API ColorInfo
{
    WhiteBalanceInfo whiteBalance;  ///< as shot
    float m1[3][3]{};
    Vyk::Lut toneCurve;  ///< 16s, 32768 entries
    float m2[3][3]{};
    bool singleMatrix = false;  ///< m2 is the identity
    float m1Inverse[3][3]{};
    float m2Inverse[3][3]{};

    // The tone curve with a smooth end, and its inverse. They throw when the curve does not grow.

    Vyk::Lut GetRegularizedToneCurve() const;
    Vyk::Lut GetInversedRegularizedToneCurve() const;
};
