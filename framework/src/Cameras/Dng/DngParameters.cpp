/*
 * Works out the baseline exposure and white level of an image from the tables or from its own DNG
 * tags, as BaseExpCalcType says. With tables, both go by the ISO speed through FindEntry. A
 * missing exposure counts as 0, while a missing white level is reported as absent.
 */
#include <Vyk/Cameras/Dng/DngParameters.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Cameras/IsoSpeed.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{

/// Null for an empty table and for an image without an ISO speed.
template <class Entry>
const Entry* FindEntry(const std::vector<Entry>& table, const VYKExif& exif)
{
    const auto iso = ReadIsoSpeed(exif);
    if (!iso || table.empty()) return nullptr;
    // No binary search: nobody checks the order of a table that comes from a file.
    const auto found = std::ranges::find_if(
        table, [&](const Entry& entry) { return std::cmp_greater_equal(entry.iso, *iso); });
    // An ISO speed above the table takes the last entry. With {1600, 16}, {6400, 116}, ISO 1600
    // gives 16, ISO 2000 gives 116 and so does ISO 12800.
    return found != table.end() ? &*found : &table.back();
}

}  // namespace

double TagDNGParams::GetBaselineExposure(const VYKExif& exif) const
{
    // The member hides the type of the same name, hence the leading colons.
    if (BaseExpCalcType == ::BaseExpCalcType::kUsingExif)
    {
        const VYKPropertyID tag = Vyk::DngPropertyID(exif).Get(Vyk::DngTag::BaselineExposure);
        return exif.GetTagValueIfPresent<double>(tag).value_or(0);
    }
    if (BaseExpCalcType != ::BaseExpCalcType::kUsingISO) return 0;
    const BaselineExposureEntry* const entry = FindEntry(BaselineExposureTable, exif);
    // The table holds hundredths of a stop, so 200 becomes 2.
    return entry ? entry->be / 100 : 0;
}

double TagDNGParams::GetAdjustedBaselineExposure(const VYKExif& exif) const
{
    double exposure = GetBaselineExposure(exif);
    const auto gain = exif.GetTagValueIfPresent<Vyk::Rational_T<unsigned int>>(Tags::kVykIspGain);
    // A gain of 2 adds one stop. Zero is left out because its logarithm is minus infinity.
    if (gain && !gain->IsZero()) exposure += std::log2(gain->ToDouble());
    // The camera underexposed by one stop for 200 %, by two for 400 %.
    const double range = exif.GetTagValueIfPresent<double>(Tags::kVykFujiDynamicRange).value_or(0);
    // 100 % must add nothing, though the formula would give half a stop.
    return range > 100 ? exposure + range / 200 : exposure;
}

std::optional<unsigned int> TagDNGParams::GetWhiteLevel(const VYKExif& exif) const
{
    if (BaseExpCalcType == ::BaseExpCalcType::kUsingExif)
    {
        int level = 0;
        // A negative level is refused, since as an unsigned number it would become a huge one.
        if (!Vyk::GetDNGWhiteLevel(Vyk::DngPropertyID(exif), level) || level < 0) return std::nullopt;
        return level;
    }
    if (BaseExpCalcType != ::BaseExpCalcType::kUsingISO) return std::nullopt;
    const WhiteLevelEntry* const entry = FindEntry(WhiteLevelTable, exif);
    return entry ? std::optional(entry->wl) : std::nullopt;
}
