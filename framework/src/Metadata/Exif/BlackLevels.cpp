/*
 * Provides black levels from two independent sources. The BlackLevels class keeps one level per
 * sensor channel, with two for green, loads and saves them through a private EXIF tag, and scales
 * them from the raw precision to 15 bits on request. The free function GetBlackLevel ignores that
 * tag and asks the camera body that belongs to the EXIF.
 */
#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/BlackLevels.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>

std::optional<BlackLevels> BlackLevels::FromPrivateTag(const VYKExif& exif)
{
    BlackLevels result(0);
    if (exif.GetTagValueAs(Tags::kVykBlackLevels, result.levels)) return result;
    return Vyk::FailFmt<std::nullopt>("{}::{} : BlackLevels private tag is missing or incorrect.",
                                      "BlackLevels::FromPrivateTag", __LINE__);
}

bool BlackLevels::SaveToPrivateTag(VYKExif& exif) const
{
    Vyk::ValueArray values;
    // The tag holds bare numbers, so their position alone tells the channel. This order must stay
    // that of the index constants used by the getters.
    for (const int level : levels)
        values.Append(level);
    if (exif.SetTagValue(Tags::kVykBlackLevels, values)) return true;
    return Vyk::FailFmt("{}::{} : Failed to set private black levels value.", "BlackLevels::SaveToPrivateTag",
                        __LINE__);
}

std::optional<int> BlackLevels::GetBlackLevel(Vyk::RGBChannel channel, unsigned int precision) const
{
    switch (channel)
    {
        case Vyk::RGBChannel::R: return GetRed(precision);
        case Vyk::RGBChannel::G: return GetGreen(precision);
        case Vyk::RGBChannel::B: return GetBlue(precision);
    }
    // Reached only by a value outside the enumeration, since each case above returns.
    return Vyk::FailFmt<std::nullopt>("{}: Unexpected channel {}.", "BlackLevels::GetBlackLevel",
                                      static_cast<int>(channel));
}

std::optional<int> BlackLevels::GetRed(unsigned int precision) const
{
    return ShiftTo15Bit(precision, levels[kRedIndex]);
}

// Averages the two greens after scaling, and integer division drops a half. At 14 bits, 1024 and
// 1027 become 2048 and 2054, which gives 2051.
std::optional<int> BlackLevels::GetGreen(unsigned int precision) const
{
    const std::optional<int> green1 = ShiftTo15Bit(precision, levels[kGreen1Index]);
    const std::optional<int> green2 = ShiftTo15Bit(precision, levels[kGreen2Index]);
    return green1 && green2 ? std::optional((*green1 + *green2) / 2) : std::nullopt;
}

std::optional<int> BlackLevels::GetBlue(unsigned int precision) const
{
    return ShiftTo15Bit(precision, levels[kBlueIndex]);
}

// Brings a level to the 15-bit scale: 1024 at 14 bits is shifted left by one to 2048, 4096 at 16
// bits is shifted right by one to 2048, and 15 bits stay as they are. Precisions below 8 or above
// 16 yield no value.
std::optional<int> BlackLevels::ShiftTo15Bit(unsigned int precision, int value)
{
    if (precision == 16) return value >> 1;
    if (precision >= 8 && precision <= 15) return value << (15 - precision);
    return Vyk::FailFmt<std::nullopt>("{}: Unexpected raw precision value {}.", "BlackLevels::ShiftTo15Bit",
                                      precision);
}

// Gives one level for all channels, the highest of the three: offsets of 512, 520 and 516 give
// 520. The level is set only after all three were read, so a failure leaves it unchanged.
bool GetBlackLevel(const VYKExif& exif, short& level)
{
    constexpr const char* kFunction = "GetBlackLevel";
    Vyk::ScopedFramework* framework = Vyk::ScopedFramework::GetInstance();
    // Without a framework instance there is no provider to ask, which ends in the same failure as
    // an unknown camera.
    const ICameraBody* body = framework ? framework->GetCameraBodyProvider().GetCameraBody(exif) : nullptr;
    if (!body) return Vyk::FailFmt("{}: Unknown camera body.", kFunction);
    std::uint16_t highest = 0;
    for (unsigned channel = 0; channel < 3; ++channel)
    {
        std::uint16_t offset = 0;
        if (!body->GetOffsetLinLut(&exif, channel, &offset))
            return Vyk::FailFmt("{}: Failed retrieving black level.", kFunction);
        highest = std::max(highest, offset);
    }
    level = static_cast<short>(highest);
    return true;
}
