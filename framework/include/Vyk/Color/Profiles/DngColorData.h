#pragma once

#include <Vyk/Color/Luts/Lut.h>
#include <Vyk/Metadata/DNG/DngHsvLut.h>

#include <memory>

namespace Vyk
{

/// The steps that give the colours of a DNG file their look, in their order. Each may be missing.
struct VYK_API DNGColorData
{
    /// Changes one colour of linear Adobe RGB, whose levels go from 0 to 32767. Input and output may be the
    /// same. False, with a logged error, when the tone curve cannot be applied. Throws what the tables throw.
    bool ApplyColorPipelineOnRGB(const float* input, float* output) const;

    /// Weakens all steps: with 0 they change nothing, with 1 they stay as they are.
    bool BlendWithIdentity(float amount);

    std::unique_ptr<DNGHSV3DLut> hueSatMap;
    Lut exposureRamp;
    std::unique_ptr<DNGHSV3DLut> lookTable;
    Lut toneCurve;
};

}  // namespace Vyk
