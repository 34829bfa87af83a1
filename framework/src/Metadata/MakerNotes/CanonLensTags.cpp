/*
 * Derives lens, focus distance and colour space from the arrays of the maker note, with fallbacks
 * where a camera leaves something out. For the lens, the recorded focal range is compared with the
 * range that its name states, which reveals a teleconverter. The maximum apertures then come from
 * the name or, without one, from the table of lenses. Distance and colour space are separate
 * lookups that share nothing with the lens but the source.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Metadata/MakerNotes/LensNameParser.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/CanonExifProcessor.h"
#include "Metadata/MakerNotes/CanonTags.h"
#include "Metadata/MakerNotes/LensTables.h"

#include <cmath>

// Lens, focus and colour space.

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

/// Where cameras keep a distance that the shot's array lacks.
struct FocusRow
{
    BodyType body;
    std::size_t position;
};

// A body may stand here twice. ReadDistance tries its positions in this order and takes the first
// value that is not 0.
constexpr FocusRow kFocusPositions[] = {
    {Canon1DMkIII, 67}, {Canon40D, 67},   {Canon1DsMkIII, 67}, {Canon50D, 80},      {Canon5DMkII, 80},
    {Canon500D, 80},    {Canon7D, 84},    {Canon1DMkIV, 84},   {Canon550D, 84},     {Canon60D, 85},
    {Canon600D, 87},    {Canon1100D, 87}, {CanonM, 144},       {Canon6D, 146},      {Canon70D, 147},
    {Canon5DSR, 167},   {Canon5DS, 165},  {Canon5DMkIII, 76},  {Canon5DMkIII, 140}, {Canon650D, 76},
    {Canon650D, 140},   {Canon1DX, 76},   {Canon1DX, 140},     {Canon700D, 76},     {Canon700D, 140},
    {CanonM2, 76},      {CanonM2, 140},
};

/// How much longer the lens was than its name says, when both ends agree.
std::optional<float> DeduceTeleconverterFactor(const LensInfo& range, const LensInfo& named)
{
    constexpr double kTolerance = 1e-6;
    // Zeros mean unknown ends and would also spoil the divisions below.
    const bool isComplete =
        !range[0].IsZero() && !range[1].IsZero() && !named[0].IsZero() && !named[1].IsZero();
    if (!isComplete || (range[0] == named[0] && range[1] == named[1])) return std::nullopt;
    // A name of 70-200 mm and a recorded range of 98-280 mm give 1.4 at both ends, so the factor
    // is 1.4. A range of 100-280 mm gives 1.43 and 1.4, which is no converter. The result may be
    // below 1, so the caller has to check that.
    const double factor = range[0].ToDouble() / named[0].ToDouble();
    const double factorAtLongest = range[1].ToDouble() / named[1].ToDouble();
    return std::abs(factor / factorAtLongest - 1) < kTolerance ? std::optional(static_cast<float>(factor))
                                                               : std::nullopt;
}

}  // namespace

// What the name of the lens tells. The ranges are empty if the name could not be parsed.
struct VYKExifProcessor_Canon::NamedLens
{
    std::string name{};
    std::optional<LensInfo> info{};
    bool hasTeleconverter = false;
};

bool VYKExifProcessor_Canon::VykCommonTags_LensInfos()
{
    constexpr std::uint16_t kIdOfManyZooms = 508;  // the camera records no range for them
    const std::optional<LensInfo> range = ReadFocalRange();
    // Without a range not even the number and the name are set.
    if (!range) return false;
    const NamedLens named = ReadLensName();
    const std::uint16_t id = GetLensId();
    if (!SetLensTags({.id = std::to_string(id), .name = named.name})) return false;

    LensInfo info = *range;
    std::optional<float> factor;
    // A name that mentions the converter already decides the focal lengths, so they replace the
    // recorded ones and no factor is deduced.
    if (named.info && named.hasTeleconverter)
        std::copy_n(named.info->begin(), 2, info.begin());
    else if (named.info)
        factor = DeduceTeleconverterFactor(*range, *named.info);
    // Equal ends show that the range is missing here, so the name has to supply it. A name with a
    // single focal length contradicts the number and ends in failure.
    if (id == kIdOfManyZooms && named.info && info[0] == info[1])
    {
        info = *named.info;
        if (info[0] == info[1])
            return Vyk::FailFmt("{}: the lens is no zoom.",
                                "VYKExifProcessor_Canon::VykCommonTags_LensInfos");
    }
    // The ranges of the name are scaled, not the recorded ones, because only the name holds
    // apertures. Nothing below may run after this, or the converter would be applied twice.
    if (factor && *factor > 1)
        return SetLensTags(
            {.info = UpdateLensInfoForTC(*factor, *named.info, UseTableToRoundAperture::No, std::nullopt)});

    if (!UpdateLensStuffForTC(info)) return false;
    // The first two elements are focal lengths, the last two the apertures at either end. Only the
    // latter are replaced, so focal lengths settled above stay.
    if (const auto apertures = named.info ? named.info : FindApertures(info, id))
        std::copy_n(apertures->begin() + 2, 2, info.begin() + 2);
    return SetLensTags({.info = info});
}

std::optional<LensInfo> VYKExifProcessor_Canon::ReadFocalRange() const
{
    constexpr unsigned int kDenominator = 10;
    const auto longest = ReadCanonWord(source_, Tags::Canon::kCameraSettings, 23);
    const auto shortest = ReadCanonWord(source_, Tags::Canon::kCameraSettings, 24);
    const auto unitsPerMillimetre = ReadCanonWord(source_, Tags::Canon::kCameraSettings, 25);
    // All three elements come from one array, so if the last is there, the two before it may be
    // dereferenced.
    if (!unitsPerMillimetre || *shortest == 0 || *longest == UINT16_MAX)
    {
        // Old compacts and manual lenses tell no range.
        Vyk::LogDebugFmt("{}: failed to obtain lens info parameters.",
                         "VYKExifProcessor_Canon::VykCommonTags_LensInfos");
        return std::nullopt;
    }
    // A unit of 0 counts as 1 to keep the denominator from being 0. Both sides are multiplied by
    // ten, so 24 at one unit per millimetre becomes 240/10. The apertures stay 0 until the caller
    // finds them.
    const unsigned int unit = std::max<unsigned int>(*unitsPerMillimetre, 1) * kDenominator;
    return LensInfo{Rational(*shortest * kDenominator, unit), Rational(*longest * kDenominator, unit),
                    Rational(0U, kDenominator), Rational(0U, kDenominator)};
}

VYKExifProcessor_Canon::NamedLens VYKExifProcessor_Canon::ReadLensName() const
{
    // Without a name the caller takes the focal range as recorded and asks FindApertures for the
    // rest.
    if (body_ == Canon550D) return {};
    NamedLens lens{.name = GetSanitizedLensName(source_.GetRawTagValue(
                       source_.HasTag(Tags::Canon::kLensDescription) ? Tags::Canon::kLensDescription
                                                                     : Tags::kLensModel))};
    Vyk::LensNameParser parser;
    lens.info = parser.Parse(Vyk::LensNameFormat::FocalThenAperture, lens.name);
    // Refers to the name parsed last, so it has to follow Parse.
    lens.hasTeleconverter = parser.GetTeleconverterMultiplier().has_value();
    return lens;
}

// Some bodies keep the number in their camera info, at a position of their own. 0 stands for a
// number that is not there.
std::uint16_t VYKExifProcessor_Canon::GetLensId() const
{
    const auto readCameraInfo = [&](std::size_t position) {
        return ReadNumberInTag<std::uint16_t>(source_, Tags::Canon::kCameraInfo, position, false).value_or(0);
    };
    switch (body_)
    {
        case Canon1DMkII:
        case Canon1DMkIIN:
        case Canon1DsMkII: return readCameraInfo(12);
        case Canon5D: return readCameraInfo(151);
        default: return ReadCanonWord(source_, Tags::Canon::kCameraSettings, 22).value_or(0);
    }
}

/// For a lens whose name the camera does not record.
std::optional<LensInfo> VYKExifProcessor_Canon::FindApertures(const LensInfo& range, std::uint16_t id) const
{
    constexpr unsigned int kDenominator = 10;
    if (!TiffParser::DoesTagPassExifFilter(source_, Tags::kLensModel)) return std::nullopt;
    std::vector<const char*> names;
    for (const LensName& lens : FindLenses(GetCanonLenses(), id))
        names.push_back(lens.name);
    const std::vector<Vyk::SLensInfo> lenses = GetLensInfosByFocal(names, range[0], range[1]);
    // Only the first lens that fits the focal range is considered, and only if its aperture is
    // known.
    if (!lenses.empty() && !lenses.front().lensInfo[2].IsZero()) return lenses.front().lensInfo;

    const auto apex = source_.GetTagValueIfPresent<Rational>(Tags::kApertureValue);
    // For this one body and a single focal length, the aperture of the shot stands in for the
    // maximum at both ends.
    if (body_ != Canon300D || !(range[0] == range[1]) || !apex) return std::nullopt;
    const Rational fNumber(APEX2Aperture(apex->ToFloat()), kDenominator);
    return LensInfo{range[0], range[1], fNumber, fNumber};
}

bool VYKExifProcessor_Canon::VykCommonTags_Focus()
{
    // The compact cameras that fill the EXIF tag count millimetres in their maker note.
    const auto recorded = source_.GetTagValueIfPresent<Rational>(Tags::kSubjectDistance);
    // A distance that EXIF already holds is left alone, and counts as success.
    return (recorded && !recorded->IsZero()) || SetDistanceTags(destination_, ReadDistance());
}

/// In centimetres; 0 when it is unknown.
std::uint16_t VYKExifProcessor_Canon::ReadDistance() const
{
    if (const std::uint16_t distance = ReadCanonWord(source_, Tags::Canon::kShotInfo, 19).value_or(0))
        return distance;
    // Newer firmware moved what follows, and left this alone.
    if (const auto distance = ReadCanonWord(source_, Tags::Canon::kFileInfo, 20)) return *distance;
    // Reached only if the file info lacks the element, for a 0 found there has been returned
    // above.
    for (const FocusRow& row : kFocusPositions)
        if (row.body == body_)
            if (const auto distance =
                    ReadNumberInTag<std::uint16_t>(source_, Tags::Canon::kCameraInfo, row.position, false)
                        .value_or(0))
                return distance;
    return 0;
}

std::optional<VYKColorManagementProfileID> VYKExifProcessor_Canon::GetColorspace() const
{
    constexpr std::uint16_t kAdobeRgb = 2;
    constexpr std::uint16_t kAdobeRgbMatrix = 4;
    const auto colorSpace = source_.GetTagValueIfPresent<unsigned short>(Tags::Canon::kColorSpace);
    // The tag decides alone when it is present, whatever the matrix says. A missing matrix element
    // equals no number and so gives no Adobe RGB.
    const bool isAdobeRgb = colorSpace
                                ? *colorSpace == kAdobeRgb
                                : ReadCanonWord(source_, Tags::Canon::kColorInfo, 10) == kAdobeRgbMatrix;
    return isAdobeRgb ? std::optional(VYKColorManagementProfileID::AdobeRGB) : std::nullopt;
}
