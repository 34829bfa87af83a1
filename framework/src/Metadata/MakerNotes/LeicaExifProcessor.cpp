/*
 * Fills the common tags for Leica files: lens, focal length, aperture, sharpening, distances and
 * white balance. The lens is looked up by code, then by body, then by name, and the first hit
 * wins. Which tags are read, and in which unit, depends on the body, so most methods test it
 * against a list. Bodies whose files use Panasonic tags are passed on to the base class.
 * SetFocalLength reads the lens from the destination, so the lens step must have run before
 * VykCommonTags_Other for that correction to work.
 */
#include <Vyk/Metadata/Exif/TypedValues.h>
#include <Vyk/Metadata/MakerNotes/LensNameParser.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"
#include "Metadata/MakerNotes/LeicaLenses.h"
#include "Metadata/MakerNotes/LeicaMakerNote.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"

#include <algorithm>

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

}  // namespace

bool VYKExifProcessor_Leica::IsOneOf(std::initializer_list<BodyType> bodies) const
{
    return std::ranges::find(bodies, body_) != bodies.end();
}

bool VYKExifProcessor_Leica::VykCommonTags_LensInfos()
{
    std::string id;
    std::optional<MakerNoteLens> lens = ReadCodedLens(id);
    // The body is only consulted when the code gave no lens, since a code describes the lens
    // actually attached.
    if (const LeicaFixedLens* fixedLens = lens ? nullptr : FindLeicaFixedLens(body_))
        lens = MakerNoteLens{.name = fixedLens->name, .info = fixedLens->info};
    if (!lens) lens = FindNamedLens();
    if (!lens)
    {
        Vyk::LogInfoFmt("{}: no lens data found.", "VYKExifProcessor_Leica::VykCommonTags_LensInfos");
        return true;
    }
    // The identifier may be set although the lens was found by body or name; it stays empty when
    // there was no code.
    lens->id = id;
    return SetLensTags(*lens);
}

/// The lens tells the camera its code, which is its identifier even when nobody knows it.
std::optional<MakerNoteLens> VYKExifProcessor_Leica::ReadCodedLens(std::string& id) const
{
    constexpr int kFrameBits = 2;
    constexpr std::uint32_t kFrameMask = 3;
    const auto code = ReadNumberInTag<std::uint32_t>(source_, Tags::Leica::kLensDirectory + 13317, 0);
    if (!code) return std::nullopt;
    // The two lowest bits are the frame and the rest is the number: code 53 splits into 13 and 1,
    // and the identifier is "13 1".
    const std::uint32_t number = *code >> kFrameBits;
    const std::uint32_t frame = *code & kFrameMask;
    id = std::to_string(number) + ' ' + std::to_string(frame);
    const LeicaLens* lens = FindCodedLens(number, frame);
    if (!lens) return std::nullopt;
    // A focal length of zero in the table marks an entry without fixed values, so standard EXIF
    // has to supply them. If it can't, the lens counts as not found and the later lookups get
    // their turn.
    const std::optional<LensInfo> info =
        lens->focalLength.IsZero()
            ? ReadLensFromExif()
            : LensInfo{lens->focalLength, lens->focalLength, lens->fNumber, lens->fNumber};
    return info ? std::optional(MakerNoteLens{.name = lens->name, .info = info}) : std::nullopt;
}

std::optional<LensInfo> VYKExifProcessor_Leica::ReadLensFromExif() const
{
    const auto focalLength = source_.GetTagValueIfPresent<Rational>(Tags::kFocalLength);
    const auto apex = source_.GetTagValueIfPresent<Rational>(Tags::kMaxApertureValue);
    if (!focalLength || !apex || apex->denominator == 0) return std::nullopt;
    const Rational fNumber = ApexToRoundedFNumber(*apex);
    // EXIF tells only the current focal length, so it serves as both ends of the range.
    return LensInfo{*focalLength, *focalLength, fNumber, fNumber};
}

std::optional<MakerNoteLens> VYKExifProcessor_Leica::FindNamedLens() const
{
    if (!IsOneOf({LeicaM, LeicaT, LeicaSL, LeicaM10, LeicaM10D, LeicaM10P, LeicaCL, LeicaTL2, LeicaM10R,
                  LeicaSL2, LeicaSL2S, LeicaM11}))
        return std::nullopt;
    const std::string name = GetSanitizedLensName(source_.GetRawTagValue(
        source_.HasTag(Tags::Leica::kLensName) ? Tags::Leica::kLensName : Tags::kLensModel));
    // Names put the aperture before or after the focal length, so both orders are tried and the
    // first that parses is taken.
    for (const auto format : {Vyk::LensNameFormat::ApertureThenFocal, Vyk::LensNameFormat::FocalThenAperture})
        if (const auto info = Vyk::LensNameParser().Parse(format, name))
            return MakerNoteLens{.name = name, .info = info};
    // Matched as a whole after both formats have failed; the values are 100 to 400 mm at f/5 to
    // f/6.3.
    if (name == "VARIO-ELMAR SL 1:5-6,3 / 100-400")
        return MakerNoteLens{.name = name,
                             .info = LensInfo{Rational(1000, 10), {4000, 10}, {50, 10}, {63, 10}}};
    // Only this body may keep a name that can't be parsed, with the range taken from EXIF; for the
    // rest there is no lens.
    const std::optional<LensInfo> info = body_ == LeicaM ? ReadLensFromExif() : std::nullopt;
    return info ? std::optional(MakerNoteLens{.name = name, .info = info}) : std::nullopt;
}

bool VYKExifProcessor_Leica::VykCommonTags_Other()
{
    const std::optional<int> sharpening = ReadSharpening();
    return SetSizeAndDate() && SetFocalLength() && SetPublicAperture() &&
           (!sharpening || SetTag(Tags::kVykSharpening, *sharpening)) && SetDistances() && SetRawTags();
}

bool VYKExifProcessor_Leica::SetSizeAndDate()
{
    constexpr int kInch = 2;
    const Rational resolution(240, 1);
    const bool hasResolution = source_.GetTagType(Tags::kXResolution) == kPropertyTypeRational &&
                               source_.GetTagType(Tags::kYResolution) == kPropertyTypeRational;
    // Both resolutions are replaced if either isn't a rational number, so that they agree. A unit
    // already recorded is kept.
    if (body_ == LeicaCTyp112 && !hasResolution &&
        !(SetTag(Tags::kXResolution, resolution) && SetTag(Tags::kYResolution, resolution) &&
          (source_.HasTag(Tags::kResolutionUnit) || SetTag(Tags::kResolutionUnit, kInch))))
        return false;
    const std::optional<std::string> date = GetDateTimeOriginal(source_);
    // The original date only fills a gap and never replaces a recorded date.
    return !date || source_.HasTag(Tags::kDateTime) || SetTag(Tags::kDateTime, *date);
}

bool VYKExifProcessor_Leica::SetFocalLength()
{
    const Rational wide(28, 1);
    const Rational macro(30, 1);
    if (IsOneOf({LeicaQ, LeicaQ2, LeicaQ3}))
    {
        const auto focus = Vyk::ReadTagValues<unsigned int>(source_, Tags::Leica::kFocusMode);
        // The second number must exist before it is tested; a shorter record counts as the wide
        // setting.
        const bool isMacro = focus.size() >= 2 && focus[1] == 1;
        return SetTag(Tags::kVykFocalLength, isMacro ? macro : wide);
    }
    // This camera may record another focal length than that of the lens.
    LensInfo lens;
    // The lens is trusted over the recorded value only if it has a single focal length and none of
    // its four values is zero; a zoom can't tell which length was in use.
    const bool isWrong =
        body_ == LeicaM10R && source_.GetTagValueIfPresent<float>(Tags::kVykFocalLength).value_or(0) == 0 &&
        destination_.HasTag(Tags::kVykLensInfo) && destination_.GetTagValueAs(Tags::kVykLensInfo, lens) &&
        std::ranges::none_of(lens, &Rational::IsZero) && lens[0] == lens[1];
    return !isWrong || SetTag(Tags::kFocalLength, lens[0]);
}

bool VYKExifProcessor_Leica::SetPublicAperture()
{
    // The value from the lens directory goes first. Writing both tags from the same number keeps
    // them consistent: an aperture value of 4 stands for f/4.
    const auto recorded = source_.GetTagValueIfPresent<Rational>(Tags::Leica::kLensDirectory + 13318);
    const auto apex = recorded ? recorded : source_.GetTagValueIfPresent<Rational>(Tags::kApertureValue);
    return !apex || apex->denominator == 0 ||
           (SetTag(Tags::kApertureValue, *apex) && SetTag(Tags::kFNumber, ApexToRoundedFNumber(*apex)));
}

std::optional<int> VYKExifProcessor_Leica::ReadSharpening() const
{
    constexpr int kLevelShift = 24;
    static constexpr CodeRow kLevels[] = {{0, 1}, {1, 0}, {2, 2}};  // of normal, soft and hard
    if (IsOneOf({LeicaXVarioTyp107, LeicaT, LeicaQ, LeicaSL, LeicaQ2, LeicaCL, LeicaTL2, LeicaSL2, LeicaSL2S,
                 LeicaQ3}))
        if (const auto setting =
                ReadNumberInTag<std::int32_t>(source_, Tags::Leica::kSharpening, 0, littleEndian_))
        {
            // The level sits in the highest byte and is one above the stored result, except that 0
            // stays 0: a level of 3 gives 2.
            const int level = *setting >> kLevelShift;
            return level == 0 ? 0 : level - 1;
        }
    const auto sharpness = source_.GetTagValueIfPresent<int>(Tags::kSharpness);
    // Other bodies keep the recorded number, or nothing if there is none.
    if (!sharpness || !IsOneOf({LeicaM10, LeicaM10D, LeicaM10P, LeicaM10R, LeicaM11})) return sharpness;
    const std::optional<int> level = FindMeaning(kLevels, *sharpness);
    if (!level)
        Vyk::LogInfoFmt("{}: sharpness {} is out of range.", "VYKExifProcessor_Leica::SetPrivateSharpen",
                        *sharpness);
    // An unknown number is logged and stored as 0, so these bodies still get a sharpening tag.
    return level.value_or(0);
}

bool VYKExifProcessor_Leica::SetDistances()
{
    constexpr unsigned int kMillimetres = 1000;
    constexpr unsigned int kCentimetres = 100;
    const std::vector<std::uint16_t> distances = ReadWords(Tags::Panasonic::kFocusInfo);
    const auto distance = ReadNumberInTag<std::uint32_t>(source_, Tags::Leica::kFocusingDistance, 0);
    // Beside the record of the autofocus, that tag means something else.
    if (distance && distances.empty())
    {
        const bool isInMillimetres = IsOneOf({LeicaM10, LeicaM10D, LeicaM10P, LeicaM10R, LeicaM11});
        // On the listed bodies 2500 means 2.5 m; elsewhere the number is taken as whole metres,
        // and the subject distance isn't set from it.
        const Rational metres(*distance, isInMillimetres ? kMillimetres : 1);
        if (!SetFocusingDistanceTag(destination_, metres) ||
            (isInMillimetres && !SetSubjectDistanceTag(destination_, metres)))
            return false;
    }
    if (body_ <= LeicaDLux7 || distances.empty()) return true;
    const unsigned int millimetres = distances[0];
    // Adding 5 before the division rounds to the nearest centimetre: 1234 mm becomes 123 and 1235
    // mm becomes 124. The focusing distance keeps the millimetres.
    return SetSubjectDistanceTag(destination_, {(millimetres + 5) / 10, kCentimetres}) &&
           SetFocusingDistanceTag(destination_, {millimetres, kMillimetres});
}

/// What the files have in common with those of another brand.
bool VYKExifProcessor_Leica::SetRawTags()
{
    // The sensitivity replaces the tag only when the raw tags have one.
    if (IsOneOf({LeicaCTyp112, LeicaD, LeicaDLux7}) && rawTags_.iso &&
        !SetTag(Tags::kIsoSpeedRatings, unsigned{*rawTags_.iso}))
        return false;
    if (IsOneOf({LeicaD, LeicaDLux7})) VykCommonTags_Other_Sharpen();
    if (body_ == LeicaD) VykCommonTags_Other_NoiseReduction();
    if (IsOneOf({LeicaCTyp112, LeicaD, LeicaDLux7, LeicaCL, LeicaTL2})) VykCommonTags_Other_BlackLevels();
    if (IsOneOf({LeicaD, LeicaDLux7})) VykCommonTags_Other_CropMargins();
    return !IsOneOf({LeicaM11, LeicaQ3}) || SetDNGCropMargins();
}

bool VYKExifProcessor_Leica::VykCommonTags_WhiteBalanceMode()
{
    static constexpr CodeRow kModes[] = {{0, 0}, {1, 3}, {2, 4}, {3, 10}, {4, 1},
                                         {5, 5}, {6, 2}, {7, 6}, {8, 7},  {9, 9}};
    // The class name in the call is needed: without it, this override would call itself without
    // end.
    if (IsOneOf({LeicaD, LeicaDLux7}) || source_.HasTag(Tags::Panasonic::kWhiteBalance))
        return VYKExifProcessor_Panasonic::VykCommonTags_WhiteBalanceMode();
    const auto code = source_.GetTagValueIfPresent<unsigned int>(Tags::Leica::kWhiteBalance);
    const std::optional<int> mode = code ? FindMeaning(kModes, static_cast<int>(*code)) : std::nullopt;
    return !mode || SetTag(Tags::kVykWhiteBalanceMode, static_cast<unsigned int>(*mode));
}

bool VYKExifProcessor_Leica::VykCommonTags_WhiteBalanceScales()
{
    if (IsOneOf({LeicaCTyp112, LeicaD, LeicaDLux7}) || source_.HasTag(Tags::Panasonic::kWhiteBalance))
        return VYKExifProcessor_Panasonic::VykCommonTags_WhiteBalanceScales();
    if (GetRawFormatType(source_) != kRGB) return true;  // DNG files tell them themselves
    // These are the colour of grey, not the gains that make it neutral.
    for (const VYKPropertyID& tag : {Tags::Leica::kWhiteBalanceLevels, Tags::Leica::kWhiteBalanceLevels2})
        if (const auto grey = Vyk::ReadTagValues<float>(source_, tag);
            grey.size() == 3 && std::ranges::min(grey) > 0)
            return SetWhiteBalanceScales(1 / grey[0], 1 / grey[1], 1 / grey[2]);
    return true;
}
