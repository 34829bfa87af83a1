#include "Cameras/Bodies/BuiltInBodies.h"
#include "Foundation/Log/FrameworkLog.h"

namespace
{

bool ReplaceMissingBlackLevel(const VYKExif&, unsigned, std::uint16_t& level)
{
    if (level != 0) return true;
    Vyk::LogWarningFmt("Unexpected black level in Exif, forced to a valid value.");
    level = 1590;
    return true;
}

constexpr Vyk::Point2D_T<float> kToneCurve[] = {{0, 0},
                                                {0.000305F, 0.001831F},
                                                {0.003052F, 0.017548F},
                                                {0.030519F, 0.173742F},
                                                {0.125004F, 0.525590F},
                                                {0.250008F, 0.728019F},
                                                {0.500015F, 0.910978F},
                                                {0.750023F, 0.975249F},
                                                {1, 1}};
constexpr Vyk::Point2D_T<float> kGreenSmoothing[] = {{0, 144},  {8, 144},  {12, 208}, {14, 192},
                                                     {19, 176}, {27, 112}, {38, 96},  {53, 96}};

constexpr CameraBodySettings kBodies[] = {
    {.type = Ravlen,
     .name = "Ravlen",
     .toneCurve = kToneCurve,
     .jpegCrop = {88, 18, 4, 4},
     .blackLevelRule = &ReplaceMissingBlackLevel,
     .saturation = 32752,
     .evBiasToFidelity = 0.25F,
     .referenceNumber = 55,
     .mustBeProperlyLinearized = true,
     .hasDngGainMapSupport = true,
     .smallCrfSize = 5,
     .hasBodyOptions = true,
     .bodyOptionValue = 1,
     .bodyCurve = kGreenSmoothing},
};

}  // namespace

std::span<const CameraBodySettings> GetRavlenBodies() { return kBodies; }
