/*
 * Holds the table of DJI bodies with their fixed values, such as crop, saturation and gain by ISO
 * speed, and hands it out as a span. Bodies that differ little are built from shared constants
 * through SameAs and WithGain. Where the gain also depends on the lens or the image size, the
 * settings name a rule function instead of a coefficient table; the rule reads the tags it needs
 * and then passes the matching steps to LookUp. A field that an entry doesn't name keeps its
 * default, so leaving one out is a choice too.
 */
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Cameras/Bodies/BuiltInBodies.h"
#include "Cameras/IsoSpeed.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

namespace
{

// Combines a step table with the ISO speed of the image, so the rules below only have to choose
// the steps and the value above them.
bool LookUp(const VYKExif& exif, std::span<const IsoStep> steps, float above, float& gain)
{
    return IsoSteps(steps, above, Unchanged{}).Get(ReadIsoSpeed(exif), gain);
}

/// The lenses have the numbers 0 and 2. Empty, with a logged error, for another one.
std::optional<int> ReadMavic3Lens(const VYKExif& exif, const char* caller)
{
    const auto lens = exif.GetTagValueIfPresent<unsigned char>(Tags::kVykLensType);
    if (lens == 0 || lens == 2) return *lens;
    // The cast makes the message show the id as a number; an unsigned char could be printed as a
    // character.
    if (lens)
        Vyk::LogErrorFmt("{}: the lens id {} is incorrect.", caller, static_cast<int>(*lens));
    else
        Vyk::LogErrorFmt("{}: Failed to detect the lens used.", caller);
    return std::nullopt;
}

bool GetMavic3Factor(const VYKExif& exif, float& gain)
{
    static constexpr IsoStep kSteps[] = {{3199, 1}, {6399, 2}};
    const auto lens = ReadMavic3Lens(exif, "CameraBodyDJIMavic3::GetMapCoeffScales");
    // The lens problem has been logged by now, and no table is picked on a guess.
    if (!lens) return UseNoGain(gain);
    return lens == 0 ? LookUp(exif, kSteps, 4, gain) : LookUp(exif, {}, 1, gain);
}

bool GetMavic3EFactor(const VYKExif& exif, float& gain)
{
    static constexpr IsoStep kSteps[] = {{1599, 1}, {3199, 1.2F}, {6399, 2.5F}};
    // Tests that a lens was found, not its number, so lens 0 passes as well as lens 2.
    return ReadMavic3Lens(exif, "CameraBodyDJIMavic3E::GetMapCoeffScales") ? LookUp(exif, kSteps, 4.4F, gain)
                                                                           : UseNoGain(gain);
}

/// Images of 12 megapixels need none.
bool GetMavicAir2Factor(const VYKExif& exif, float& gain)
{
    static constexpr IsoStep kSteps[] = {{3199, 1}};
    const auto width = exif.GetTagValueIfPresent<int>(Tags::kVykImageWidth);
    const auto height = exif.GetTagValueIfPresent<int>(Tags::kVykImageHeight);
    // An image of 8000 x 6000 uses the steps and 2 above them, while 4000 x 3000 or an unknown
    // size uses no steps and the factor 1.
    const bool isLarge = width && height && !(width == 4000 && height == 3000);
    return isLarge ? LookUp(exif, kSteps, 2, gain) : LookUp(exif, {}, 1, gain);
}

// Pairs of an ISO bound and a gain, with rising bounds. The gain doubles from step to step, and
// the bodies that use this table continue the series with 8 above the last bound.
constexpr IsoStep kProFactors[] = {{3199, 1}, {6399, 2}, {12799, 4}};
constexpr IsoStep kZoomFactors[] = {{3199, 1}};
// After the first step the gain doubles, from 1.0069555 to 2.013911. The bodies that use this
// table carry on with 4.027822 above it, so a change here has to be made in those entries as well.
constexpr IsoStep kAir3Factors[] = {{1599, 1}, {3199, 1.0069555F}, {6399, 2.013911F}};
// The same pattern from another start: 1.0210121 doubles to about 2.0420241, and the entry for
// DJIMini3Pro continues with 4.0840483.
constexpr IsoStep kMini3ProFactors[] = {{1599, 1}, {3199, 1.0210121F}, {6399, 2.0420241F}};
// Here and in the next three tables the second number is a saturation level rather than a gain.
constexpr IsoStep kAir2SSaturation[] = {{100, 32734}, {400, 32733}, {800, 32732}};
// The levels don't follow one direction: they stay near 32760 up to the bound 1600, drop to 18378
// at 3200, and the entry goes on with 9211, about half of that. None can be derived from its
// neighbours.
constexpr IsoStep kAir3FC8284Saturation[] = {
    {100, 32760}, {200, 32759}, {800, 32761}, {1600, 32762}, {3200, 18378}};
constexpr IsoStep kMavicProSaturation[] = {{100, 32551}};
constexpr IsoStep kPhantom4Saturation[] = {{100, 32746}};
// The same steps as in GetMavic3Factor, but this body goes on with 3 above them instead of 4.
constexpr IsoStep kMavic3ProFC4382Factors[] = {{3199, 1}, {6399, 2}};

// Used for two bodies, so a change here reaches both DJIMavic2Zoom and DJIMavicAir.
constexpr CameraBodySettings kSmallDrone{.jpegCrop = {4, 4, 4, 4},
                                         .saturation = 32752,
                                         .coefficient = {kZoomFactors, 2, 1},
                                         .evBiasToFidelity = 0.35F,
                                         .mustBeProperlyLinearized = true,
                                         .hasDngGainMapSupport = true,
                                         .bodyOptionValue = 1};

// Differs from kSmallDrone in one value, the last one of the coefficient: Unchanged{} instead of
// 1.
constexpr CameraBodySettings kMini2{.jpegCrop = {4, 4, 4, 4},
                                    .saturation = 32752,
                                    .coefficient = {kZoomFactors, 2, Unchanged{}},
                                    .evBiasToFidelity = 0.35F,
                                    .mustBeProperlyLinearized = true,
                                    .hasDngGainMapSupport = true,
                                    .bodyOptionValue = 1};

// Names no coefficient table, because the gain depends on the lens and comes from the rule.
constexpr CameraBodySettings kMavic3{.jpegCrop = {0, 0, 96, 0},
                                     .saturation = 32736,
                                     .coefficientRule = &GetMavic3Factor,
                                     .evBiasToFidelity = 0.5F,
                                     .mustBeProperlyLinearized = true,
                                     .hasDngGainMapSupport = true};

// Crop, gain and gain map support aren't named and keep their defaults; kMavic3ProFC4382 adds a
// gain to this base.
constexpr CameraBodySettings kMavic3Pro{.colors = ColorTransition{3450, 4600},
                                        .saturation = 32766,
                                        .evBiasToFidelity = 0.5F,
                                        .mustBeProperlyLinearized = true};

// Built from kMavic3 with another gain rule, so a new crop or saturation there carries over to
// this body.
constexpr CameraBodySettings kMavic3E = WithGain(kMavic3, {}, &GetMavic3EFactor);
constexpr CameraBodySettings kMavic3ProFC4382 =
    WithGain(kMavic3Pro, {kMavic3ProFC4382Factors, 3, Unchanged{}});

// The type tells the entries apart, not the name: FC6310, FC8282 and FC4370 each occur twice. C++
// requires designated initialisers to follow the order in which the struct declares its fields, so
// a new field can't be put just anywhere in an entry.
constexpr CameraBodySettings kBodies[] = {
    {.type = DJIPhantom4,
     .name = "FC330",
     .jpegCrop = {4, 4, 4, 4},
     .saturation = {kPhantom4Saturation, 32753, 32753},
     .evBiasToFidelity = 0.3F,
     .mustBeProperlyLinearized = true},
    {.type = DJIPhantom4Pro,
     .name = "FC6310",
     .jpegCrop = {4, 4, 4, 4},
     .saturation = 32752,
     .coefficient = {kProFactors, 8, 1},
     .evBiasToFidelity = 0.4F,
     .mustBeProperlyLinearized = true},
    {.type = DJIMavicPro,
     .name = "FC220",
     .jpegCrop = {4, 4, 4, 4},
     .saturation = {kMavicProSaturation, 32752, 32752},
     .evBiasToFidelity = 0.35F,
     .mustBeProperlyLinearized = true,
     .hasDngGainMapSupport = true,
     .bodyOptionValue = 2},
    {.type = DJIMavic2Pro,
     .name = "FC6310",
     .jpegCrop = {92, 4, 4, 4},
     .saturation = 32752,
     .coefficient = {kProFactors, 8, 1},
     .evBiasToFidelity = 0.4F,
     .mustBeProperlyLinearized = true,
     .hasDngGainMapSupport = true,
     .bodyOptionValue = 1},
    SameAs(kSmallDrone, DJIMavic2Zoom, "FC2204"),
    SameAs(kSmallDrone, DJIMavicAir, "FC2103"),
    {.type = DJIMavicAir2,
     .name = "FC3170",
     .jpegCrop = {4, 4, 4, 4},
     .recordedCrop = CameraBodySettings::Ignored,
     .saturation = 32736,
     .coefficientRule = &GetMavicAir2Factor,
     .evBiasToFidelity = 0.4F,
     .mustBeProperlyLinearized = true,
     .hasDngGainMapSupport = true,
     .bodyOptionValue = 1},
    {.type = DJIAir2S,
     .name = "FC3411",
     .saturation = {kAir2SSaturation, 32731, 32733},
     .coefficient = {kProFactors, 8, Unchanged{}},
     .evBiasToFidelity = 0.35F,
     .mustBeProperlyLinearized = true,
     .hasDngGainMapSupport = true},
    SameAs(kMini2, DJIMini2, "FC7303"),
    {.type = DJIMini3Pro,
     .name = "FC3582",
     .colors = ColorTransition{3450, 4600},
     .saturation = 26679,
     .coefficient = {kMini3ProFactors, 4.0840483F, 1},
     .evBiasToFidelity = 0.65F,
     .mustBeProperlyLinearized = true,
     .hasDngGainMapSupport = true},
    SameAs(kMavic3, DJIMavic3, "FC4170"),
    {.type = DJIMini3,
     .name = "FC3682",
     .colors = ColorTransition{3450, 4600},
     .saturation = 26679,
     .coefficient = {kAir3Factors, 4.027822F, 1},
     .evBiasToFidelity = 0.1F,
     .mustBeProperlyLinearized = true,
     .hasDngGainMapSupport = true},
    SameAs(kMavic3E, DJIMavic3E, "M3E"),
    SameAs(kMavic3Pro, DJIMavic3ProFC4370, "FC4370"),
    SameAs(kMavic3ProFC4382, DJIMavic3ProFC4382, "FC4370"),
    {.type = DJIAir3FC8282,
     .name = "FC8282",
     .saturation = 32734,
     .coefficient = {kAir3Factors, 4.027822F, 1},
     .evBiasToFidelity = 0.6F,
     .mustBeProperlyLinearized = true,
     .hasDngGainMapSupport = true},
    {.type = DJIAir3FC8284,
     .name = "FC8282",
     .saturation = {kAir3FC8284Saturation, 9211, 32759},
     .coefficient = {kAir3Factors, 4.027822F, 1},
     .evBiasToFidelity = 0.6F,
     .mustBeProperlyLinearized = true,
     .hasDngGainMapSupport = true},
    SameAs(kMini2, DJIMini2SE, "FC7503"),
    {.type = DJIMini4Pro,
     .name = "FC8482",
     .colors = ColorTransition{3450, 4600},
     .saturation = 26679,
     .coefficient = {kAir3Factors, 4.027822F, 1},
     .evBiasToFidelity = 0.65F,
     .mustBeProperlyLinearized = true,
     .hasDngGainMapSupport = true},
};

}  // namespace

// The span refers to a constant with static storage, so it stays valid for the whole run and the
// caller has nothing to free.
std::span<const CameraBodySettings> GetDJIBodies() { return kBodies; }
