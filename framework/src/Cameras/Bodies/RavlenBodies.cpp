/*
 * Describes a single body whose table entry carries pointers to two small rules, one that fills in
 * a black level and one that takes the gain from Exif. Both hand their result back through the
 * reference argument and return true on each path, so neither reports a failure.
 */
#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Cameras/Bodies/BuiltInBodies.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

#include <cstddef>

namespace
{

bool ReplaceMissingBlackLevel(const VYKExif&, unsigned, std::uint16_t& level)
{
    // A level of 0 counts as missing and becomes 1590, whatever the channel; a nonzero level such
    // as 1024 passes through.
    if (level != 0) return true;
    Vyk::LogWarningFmt("Unexpected black level in Exif, forced to a valid value.");
    level = 1590;
    return true;
}

bool UseRecordedGain(const VYKExif& exif, float& gain)
{
    // The incoming gain is overwritten in any case: a recorded 3/2 gives 1.5, an absent or zero
    // value gives 1.
    const auto recorded = exif.GetTagValueIfPresent<Vyk::Rational_T<unsigned int>>(Tags::kVykIspGain);
    gain = recorded && !recorded->IsZero() ? recorded->ToFloat() : 1;
    return true;
}

/// Hosts rely on its size; it holds no figures.
alignas(std::max_align_t) constexpr std::byte kDataBlock[448] = {};

constexpr Vyk::Point2D_T<float> kGreenSmoothing[] = {{0, 144},  {8, 144},  {12, 208}, {14, 192},
                                                     {19, 176}, {27, 112}, {38, 96},  {53, 96}};

constexpr CameraBodySettings kBodies[] = {
    {.type = Ravlen,
     .name = "Ravlen",
     .jpegCrop = {88, 18, 4, 4},
     .blackLevelRule = &ReplaceMissingBlackLevel,
     .blackLevelError = "CameraBodyRavlen::GetOffsetLinLut: CameraBodyCalibrated::GetOffsetLinLut failed.",
     .saturation = 32752,
     .coefficientRule = &UseRecordedGain,
     .evBiasToFidelity = 0.25F,
     .referenceNumber = 55,
     .mustBeProperlyLinearized = true,
     .specificData = kDataBlock,
     .hasDngGainMapSupport = true,
     .smallCrfSize = 5,
     .hasBodyOptions = true,
     .bodyOptionValue = 1,
     .bodyCurve = kGreenSmoothing,
     .opticalBlack = {0, 1096, 70, 1000}},
};

}  // namespace

std::span<const CameraBodySettings> GetRavlenBodies() { return kBodies; }
