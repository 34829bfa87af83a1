/*
 * Finds the white balances that a camera body knows for an image and returns them as name,
 * temperature and tint. The methods of Metadata take the EXIF data, look up the body through the
 * framework's instance and hand both to the free functions, which need no framework of their own.
 * Where there is no framework or no matching body, the result is empty. Presets and custom colours
 * also need EXIF data that VYKExif_IsLinear accepts, while the recorded white balance does not.
 */
#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Core/Color.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Model/BodyWhiteBalances.h"

#include <ostream>

namespace Vyk::Metadata
{

namespace
{

constexpr const char* kListPresets = "Vyk::Metadata::Metadata::GetWhiteBalancePresetsForCurrentImage";

// Returns null both without a framework and for a body that the provider doesn't find; callers
// treat the two alike.
const ICameraBody* FindBody(const VYKExif& exif)
{
    ScopedFramework* const framework = ScopedFramework::GetInstance();
    return framework ? framework->GetCameraBodyProvider().GetCameraBody(exif) : nullptr;
}

// The name comes from the id inside the info, not from the preset that was asked for, which
// matters after the fallback in GetInfo.
WhiteBalanceEntry MakeEntry(const WhiteBalanceInfo& info)
{
    return {ICameraBody::StringPresetIDToString(info.stringPresetId), info.temperature, info.tint};
}

/// The data of the preset, or those of the recorded white balance where the body has none.
std::optional<WhiteBalanceInfo> GetInfo(const ICameraBody& body, const VYKExif& exif, StringPresetID preset)
{
    if (auto info = body.GetWhiteBalanceInfo(&exif, preset)) return info;
    LogErrorFmt("{}::{} Error getting WhiteBalanceInfo for preset {}, defaulting to AsShot", kListPresets,
                __LINE__, static_cast<int>(preset));
    if (auto info = body.GetWhiteBalanceInfo(&exif, StringPresetID::AsShot)) return info;
    return FailFmt<std::nullopt>("{}::{} Error getting WhiteBalanceInfo for preset AsShot", kListPresets,
                                 __LINE__);
}

}  // namespace

std::optional<WhiteBalanceEntry> FindWhiteBalanceAsShot(const ICameraBody& body, const VYKExif& exif)
{
    const std::optional<WhiteBalanceInfo> info = body.GetWBAsShot(exif);
    return info ? std::optional(MakeEntry(*info)) : std::nullopt;
}

std::vector<WhiteBalanceEntry> ListWhiteBalances(const ICameraBody& body, const VYKExif& exif)
{
    const std::optional<WhiteBalanceEntry> asShot = FindWhiteBalanceAsShot(body, exif);
    std::vector<WhiteBalanceEntry> entries;
    std::set<StringPresetID> listed;
    for (int i = 0; i < body.GetWBPresetCount(); ++i)
    {
        StringPresetID preset;
        // preset has no value yet when this fails, so it must not be read before the check.
        if (!body.GetWBPresetStringID(i, &preset, false)) continue;
        // Noted before its data are looked up: a repeated preset is skipped even if the first one
        // yielded none.
        if (!listed.insert(preset).second)
        {
            LogDebugFmt(
                "{}::{} For body \"{}\" WhiteBalance preset {} / {} duplidated in calibrated data. Ignoring "
                "second entry.",
                kListPresets, __LINE__, body.GetCameraBodyName(), static_cast<int>(preset),
                ICameraBody::StringPresetIDToString(preset));
            continue;
        }
        const std::optional<WhiteBalanceInfo> info = GetInfo(body, exif, preset);
        // Neither the preset nor the fallback had data, so the list gets shorter instead of
        // holding an empty entry.
        if (!info) continue;
        const WhiteBalanceEntry entry = MakeEntry(*info);
        // Matched by name: the preset that is called like the recorded white balance shows the
        // temperature and tint from FindWhiteBalanceAsShot. If no preset has that name, the
        // recorded one isn't added.
        entries.push_back(asShot && asShot->name == entry.name ? *asShot : entry);
    }
    return entries;
}

std::optional<WhiteBalanceEntry> Metadata::GetWhiteBalanceAsShot() const
{
    const VYKExif& exif = *exif_->GetInternalExif();
    const ICameraBody* const body = FindBody(exif);
    return body ? FindWhiteBalanceAsShot(*body, exif) : std::nullopt;
}

std::optional<WhiteBalanceEntry> Metadata::GetWhiteBalanceCustom(const Color& color) const
{
    const VYKExif& exif = *exif_->GetInternalExif();
    const ICameraBody* const body = VYKExif_IsLinear(exif) ? FindBody(exif) : nullptr;
    if (!body) return std::nullopt;
    const float grey[] = {color.Red(), color.Green(), color.Blue()};
    // The id gives the entry its name; the call below fills in temperature and tint.
    WhiteBalanceInfo info{StringPresetID::ManualTemp};
    if (body->FindTempTintFromGreyColorNorm(exif, grey, info.temperature, info.tint)) return MakeEntry(info);
    return FailFmt<std::nullopt>("{}::{} Error getting temp/tint for custom color {}", VYK_FUNCTION, __LINE__,
                                 color);
}

std::vector<WhiteBalanceEntry> Metadata::GetWhiteBalancePresetsForCurrentImage() const
{
    const VYKExif& exif = *exif_->GetInternalExif();
    const ICameraBody* const body = VYKExif_IsLinear(exif) ? FindBody(exif) : nullptr;
    return body ? ListWhiteBalances(*body, exif) : std::vector<WhiteBalanceEntry>();
}

std::ostream& operator<<(std::ostream& stream, const WhiteBalanceEntry& entry)
{
    // For example { "Flash", 5500, 10 }.
    return stream << "{ \"" << entry.name << "\", " << entry.temperature << ", " << entry.tint << " }";
}

std::ostream& operator<<(std::ostream& stream, const std::vector<WhiteBalanceEntry>& entries)
{
    stream << "WhiteBalancePresets = {\n";
    // Each entry gets a line and a comma, the last one too; without entries just the two braces
    // remain.
    for (const WhiteBalanceEntry& entry : entries)
        stream << "  " << entry << ",\n";
    return stream << '}';
}

}  // namespace Vyk::Metadata
