/*
 * Fills the private tags that cameras have in common, once the maker note has had its say.
 * CreateCommonPrivateTags runs the steps in a fixed order over one VYKExif, and the tags already
 * in it are the shared state: a step leaves a lens name, lens range or usable ISO speed that it
 * finds, so the earlier source wins. Absent data counts as success, whereas a tag that cannot be
 * written ends the run. SetDistanceTags and its two helpers can also be called on their own.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/PhotoValues.h>
#include <Vyk/Metadata/MakerNotes/ExifProcessor.h>
#include <Vyk/Metadata/MakerNotes/LensNameParser.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/PrivateTags.h>
#include <Vyk/Metadata/Xmp/XmpLensInfo.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/CalibratedTags.h"
#include "Metadata/Exif/LensTexts.h"
#include "Metadata/Exif/TagValues.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/MakerNotes/PhoneTags.h"

#include <algorithm>
#include <charconv>
#include <string>

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

constexpr unsigned int kFarthest = 65535;       // centimetres; stands for infinity
constexpr unsigned int kIsoBeyondExif = 65535;  // stands for a speed that 16 bits cannot hold
// Serves both as the numerator over 1 that marks an infinite distance and as the bound for
// millimetres that still fit the numerator.
constexpr unsigned int kInfinity = 0xFFFFFFFF;

bool Set(VYKExif& exif, const VYKPropertyID& tag, const Vyk::Value& value)
{
    if (exif.SetTagValue(tag, value)) return true;
    return Vyk::FailFmt("{}: failed to set tag {}.", "VYKExifProcessor::CreateCommonPrivateTags",
                        tag.ToString());
}

/// The settings of an image editor stand in the thumbnail's directory, where the original image follows the
/// edited one.
bool TakeOverEditorSettings(VYKExif& exif)
{
    // Without settings of an original, the image's own settings stay as they are.
    if (!exif.GetTagValue(Tags::kSettingsOfOriginal).IsValid()) return true;
    if (exif.HasTag(Tags::kSettings))
        Vyk::LogInfoFmt("{} : overwriting existent tag {} with a new value.",
                        "VYKExifProcessor::CreateCommonPrivateTags", Tags::kSettings.ToString());
    // As it is: other programs give the tag other types.
    return VYKExif_CopyPropertyItem(exif, Tags::kSettingsOfOriginal, Tags::kSettings);
}

// One zero among the values is enough.
bool HasUnknownValue(const LensInfo& info) { return std::ranges::any_of(info, &Rational::IsZero); }

// The profile is deduced only when no earlier step has set a colour space.
bool SetColorSpace(VYKExif& exif)
{
    return exif.HasTag(Tags::kVykColorSpace) ||
           Set(exif, Tags::kVykColorSpace, static_cast<unsigned int>(DeduceICCProfileIDFromExif(exif)));
}

bool SetIso(VYKExif& exif)
{
    auto iso = exif.GetTagValueIfPresent<unsigned int>(Tags::kVykIso);
    // A real speed is final. The marker 65535 goes on, to be replaced below by a larger value if
    // there is one.
    if (iso && *iso != kIsoBeyondExif) return true;
    if (!iso) iso = exif.GetTagValueIfPresent<unsigned int>(Tags::kStandardOutputSensitivity);
    // The ratings are a fallback for a speed still missing; they do not replace a marker found
    // before.
    if (const auto speeds = Vyk::ReadTagValues<std::uint16_t>(exif, Tags::kIsoSpeedRatings);
        !iso && !speeds.empty())
        iso = speeds[0];
    // The largest of the three tags wins, with absent ones as 0. With 102400 in one of them the
    // result is 102400; with none above 65535 the marker itself stays.
    if (iso == kIsoBeyondExif)
        for (const VYKPropertyID& tag :
             {Tags::kStandardOutputSensitivity, Tags::kRecommendedExposureIndex, Tags::kIsoSpeed})
            iso = std::max(*iso, exif.GetTagValueIfPresent<unsigned int>(tag).value_or(0));
    return !iso || Set(exif, Tags::kVykIso, *iso);
}

/// Whether the camera records a subject distance that means nothing.
bool HasUselessSubjectDistance(BodyType body, const Rational& distance, bool hasFocusingDistance)
{
    // The drones and action cameras listed first lose only a zero distance, the Olympus group
    // loses any, and Pentax bodies lose theirs when there is no focusing distance to set beside
    // it.
    switch (body)
    {
        case GoProHero4Black:
        case GoProHero4Silver:
        case DJIMini3:
        case DJIMavic3ProFC4370:
        case DJIMavic3ProFC4382: return distance.numerator == 0;
        case OlympusTG4:
        case OlympusTG5:
        case OlympusTG6:
        case OMSystemTG7: return true;
        default: return !hasFocusingDistance && IsBodyOfMaker(body, MakerType::Pentax);
    }
}

bool UpdateDistanceTags(BodyType body, VYKExif& exif)
{
    // Taken before anything is written, as the answer decides both whether the distance is useless
    // and whether it may fill the private tag.
    const bool hasFocusingDistance = exif.HasTag(Tags::kVykFocusingDistance);
    Rational distance;
    if (!exif.GetTagValueAs(Tags::kSubjectDistance, &distance)) return true;
    if (HasUselessSubjectDistance(body, distance, hasFocusingDistance))
        return exif.RemoveTag(Tags::kSubjectDistance);
    if (distance.IsZero()) return true;
    // Tested before the focusing distance is considered, so infinity is written to both tags even
    // when one was there.
    if (distance == Rational(kInfinity, 1)) return VYKExifProcessor::SetDistanceTags(exif, kFarthest);
    if (hasFocusingDistance) return true;

    // Metres to millimetres, rounded by the added half: 1.2346 m gives 1235.1 and is stored as
    // 1235/1000.
    const double millimetres = distance.ToDouble() * 1000 + 0.5;
    // Guards the cast, since a double beyond the range of unsigned int has no defined conversion.
    // Larger distances are logged and skipped without failing.
    if (millimetres < kInfinity)
        return Set(exif, Tags::kVykFocusingDistance, Rational(static_cast<unsigned int>(millimetres), 1000));
    Vyk::LogInfoFmt("{}: Focus value numerator is too big {}.", VYK_FUNCTION,
                    static_cast<std::uint64_t>(millimetres));
    return true;
}

/// The ranges that the name of the lens states, if it states all of them.
std::optional<LensInfo> ReadLensName(const VYKExif& exif)
{
    const auto info =
        Vyk::LensNameParser().Parse(Vyk::LensNameFormat::FocalThenAperture,
                                    exif.GetTagValueIfPresent<std::string>(Tags::kVykLensName).value_or(""));
    // A name that leaves one value open is rejected whole, so that the caller keeps the XMP ranges
    // instead.
    return info && !HasUnknownValue(*info) ? info : std::nullopt;
}

bool SetLensInfoFromXmp(VYKExif& exif, const Vyk::XmpMeta& xmp)
{
    if (exif.HasTag(Tags::kVykLensInfo)) return true;
    std::optional<LensInfo> info = Vyk::GetXmpLensInfo(xmp);
    if (!info) return true;
    // The lens name may come from XMP too, which is why SetLensNameFromXmp has to run first. If
    // the name does not state all the ranges, the incomplete XMP ones are still written.
    if (HasUnknownValue(*info)) info = ReadLensName(exif).value_or(*info);
    return Set(exif, Tags::kVykLensInfo, ToValueArray(*info));
}

bool SetLensNameFromXmp(VYKExif& exif, const Vyk::XmpMeta& xmp)
{
    Vyk::Value lens;
    if (exif.HasTag(Tags::kVykLensName) ||
        !xmp.GetProperty(Vyk::XmpNamespace::kAux, "Lens", Vyk::ValueType::String, lens))
        return true;
    const std::string name = Vyk::Trim(lens.AsCStr(), " ");
    // A name that stands for an unknown lens is dropped, which leaves the tag free for
    // SetLensFromExif.
    return IsUnknownLens(name) || Set(exif, Tags::kVykLensName, name);
}

/// Only some cameras record a distance there that is worth reading.
bool SetDistanceFromXmp(BodyType body, VYKExif& exif, const Vyk::XmpMeta& xmp)
{
    // Relies on the numeric order of the body types: Canon bodies after CanonM50MkII qualify, that
    // one itself does not, and Canon1DXMk3 is named apart.
    const bool isReliable =
        body == Canon1DXMk3 || (IsBodyOfMaker(body, MakerType::Canon) && body > CanonM50MkII);
    if (!isReliable || exif.HasTag(Tags::kSubjectDistance) || exif.HasTag(Tags::kVykFocusingDistance))
        return true;
    Vyk::Value distance(0.0);
    if (!xmp.GetRationalProperty(Vyk::XmpNamespace::kAux, "ApproximateFocusDistance", distance)) return true;
    // Metres to rounded centimetres: 2.5 gives 250. The clamp keeps the cast in range and turns
    // anything from 655.35 m up into the marker for infinity.
    const double centimetres = std::clamp(distance.AsDouble() * 100 + 0.5, 0.0, double{kFarthest});
    return VYKExifProcessor::SetDistanceTags(exif, static_cast<unsigned int>(centimetres));
}

bool SetIsoFromXmp(VYKExif& exif, const Vyk::XmpMeta& xmp)
{
    const auto known = exif.GetTagValueIfPresent<unsigned int>(Tags::kVykIso);
    // Only a missing speed or the 16-bit marker gives way to XMP.
    if (known && *known != kIsoBeyondExif) return true;
    Vyk::Value speed;
    if (!xmp.GetProperty(Vyk::XmpNamespace::kExif, "exif:ISOSpeedRatings[1]", Vyk::ValueType::String, speed))
        return true;
    const std::string text = Vyk::Trim(speed.AsCStr(), " ");
    unsigned int iso = 0;
    // Reads the leading digits and ignores what follows them. Text without digits, or a number too
    // large, is logged but does not fail the whole run.
    if (std::from_chars(text.data(), text.data() + text.size(), iso).ec != std::errc())
    {
        Vyk::LogErrorFmt("{}: exception trying to use XMP ISO from {}.", VYK_FUNCTION, text);
        return true;
    }
    // Zero is no speed and is not written.
    return iso == 0 || Set(exif, Tags::kVykIso, iso);
}

bool SetLensFromExif(VYKExif& exif)
{
    // Some versions of Lightroom and Photoshop write the tags into the main directory.
    for (const VYKPropertyID& directory : {Vyk::kExifDirectory, Vyk::kMainDirectory})
    {
        // The Exif directory comes first, so its values win. Name and ranges are checked
        // separately, and one may come from each directory.
        const std::string name =
            GetSanitizedLensName(exif.GetRawTagValue(directory + Tags::kLensModel.GetTag()));
        if (!exif.HasTag(Tags::kVykLensName) && !name.empty() && !Set(exif, Tags::kVykLensName, name))
            return false;
        LensInfo info;
        if (!exif.HasTag(Tags::kVykLensInfo) &&
            exif.GetTagValueAs(directory + Tags::kLensSpecification.GetTag(), info) &&
            !Set(exif, Tags::kVykLensInfo, ToValueArray(info)))
            return false;
    }
    return true;
}

bool SetDistance(VYKExif& exif, const VYKPropertyID& tag, const Rational& distance, const char* name)
{
    // A zero denominator means infinity and is not written, yet the step succeeds.
    if (distance.denominator != 0) return exif.SetTagValue(tag, distance);
    Vyk::LogInfoFmt("VYKExifProcessor: {} distance is infinity.", name);
    return true;
}

}  // namespace

bool VYKExifProcessor::CreateCommonPrivateTags(BodyType body, const Vyk::XmpMeta& xmp, VYKExif& exif)
{
    // What the maker note said stays, and what XMP says about the lens wins over EXIF.
    const auto check = [](bool isDone, const char* text) {
        if (!isDone) Vyk::LogErrorFmt("{}: {}", "VYKExifProcessor::CreateCommonPrivateTags", text);
        return isDone;
    };
    // These come first because later steps build on them: SetIsoFromXmp needs to see what SetIso
    // found.
    if (!Set(exif, Tags::kVykBody, static_cast<unsigned int>(body)) || !TakeOverEditorSettings(exif) ||
        !SetColorSpace(exif) || !SetIso(exif))
        return false;
    if (!check(UpdateDistanceTags(body, exif), "Failed to update distance tags.")) return false;
    // Runs after the EXIF distances, as the XMP distance is used only where neither distance tag
    // exists.
    if (!check(SetLensNameFromXmp(exif, xmp) && SetLensInfoFromXmp(exif, xmp) &&
                   SetDistanceFromXmp(body, exif, xmp) && SetIsoFromXmp(exif, xmp),
               "Failed to set private tags from xmp"))
        return false;
    if (!check(SetLensTypeTag(body, xmp, exif), "Failed to set lens type tag.")) return false;
    if (!check(UpdateQuilletExif(body, exif), "Failed to update Quillet exif.")) return false;
    SetMeteringModeTag(exif);
    // The EXIF lens comes last, so it fills only what the maker note and XMP have left open.
    return check(SetPrivateFocalLengthTag(exif), "Failed to set private focal length tag.") &&
           SetLensFromExif(exif);
}

bool VYKExifProcessor::SetDistanceTags(VYKExif& exif, unsigned int centimetres)
{
    // Zero stands for no distance, and neither tag is touched.
    if (centimetres == 0) return true;
    const Rational distance(centimetres, 100);
    // 250 centimetres become 250/100 in both tags. From 65535 on, the subject distance goes
    // through SetCalibratedTag instead of being set directly.
    return SetFocusingDistanceTag(exif, distance) &&
           (centimetres < kFarthest ? SetSubjectDistanceTag(exif, distance)
                                    : Vyk::SetCalibratedTag(exif, Tags::kSubjectDistance, distance));
}

bool VYKExifProcessor::SetFocusingDistanceTag(VYKExif& exif, const Rational& distance)
{
    return SetDistance(exif, Tags::kVykFocusingDistance, distance, "Focus");
}

bool VYKExifProcessor::SetSubjectDistanceTag(VYKExif& exif, const Rational& distance)
{
    return SetDistance(exif, Tags::kSubjectDistance, distance, "Subject");
}
