/*
 * Turns the values of three EXIF tags into text for people: an embedded ICC profile, the white
 * point and the primary chromaticities. For a profile, the bytes are read into a header and a tag
 * table, and each part is then written by its own function. The structures only point into the
 * property item, but the text is a copy and may outlive it. The two chromaticity functions work on
 * fractions and give an empty text when one has a zero denominator.
 */
#include "Color/Profiles/IccTextDump.h"

#include <Vyk/Foundation/Math/Rational.h>

#include "Color/Profiles/IccTagTypes.h"
#include "Metadata/Exif/PropertyValue.h"

#include <string_view>

#include <fmt/format.h>

using namespace Vyk;

namespace
{

using Fraction = Rational_T<std::uint32_t>;

struct StandardIlluminant
{
    float x, y;
    const char* name;
};

// The order matters, as IlluminantName returns the first row that fits.
constexpr StandardIlluminant StandardIlluminantTable[] = {
    {0.44757f, 0.40745f, "A (2856 K) Incandescent / Tungsten"},
    {0.34842f, 0.35161f, "B (4874 K) {obsolete} Direct sunlight at noon"},
    {0.31006f, 0.31616f, "C (6774 K) {obsolete} Average / North sky Daylight"},
    {0.34567f, 0.35850f, "D50 (5003 K) Horizon Light.ICC profile PCS"},
    {0.33242f, 0.34743f, "D55 (5503 K) Mid - morning / Mid - afternoon Daylight"},
    {0.31271f, 0.32902f, "D65 (6504 K) Noon Daylight : Television, sRGB color space"},
    {0.29902f, 0.31485f, "D75 (7504 K) North sky Daylight"},
    {0.33333f, 0.33333f, "E (5454 K) Equal energy"},
    {0.31310f, 0.33727f, "F1 (6430 K) Daylight Fluorescent"},
    {0.37208f, 0.37529f, "F2 (4230 K) Cool White Fluorescent"},
    {0.40910f, 0.39430f, "F3 (3450 K) White Fluorescent"},
    {0.44018f, 0.40329f, "F4 (2940 K) Warm White Fluorescent"},
    {0.31379f, 0.34531f, "F5 (6350 K) Daylight Fluorescent"},
    {0.37790f, 0.38835f, "F6 (4150 K) Lite White Fluorescent"},
    {0.31292f, 0.32933f, "F7 (6500 K) D65 simulator, Daylight simulator"},
    {0.34588f, 0.35875f, "F8 (5000 K) D50 simulator, Sylvania F40 Design 50"},
    {0.37417f, 0.37281f, "F9 (4150 K) Cool White Deluxe Fluorescent"},
    {0.34609f, 0.35986f, "F10 (5000 K) Philips TL85, Ultralume 50"},
    {0.38052f, 0.37713f, "F11 (4000 K) Philips TL84, Ultralume 40"},
    {0.43695f, 0.40441f, "F12 (3000 K) Philips TL83, Ultralume 30"},
    {0.28480f, 0.29320f, "(9300 K) High eff. blue phosphor monitors"},
};

// Compares whole numerators instead of floats, after bringing the row to the denominator of the
// tag. So 3127/10000 and 3290/10000 fit the D65 row, 0.31271 and 0.32902. With coarse denominators
// rows can coincide: at 1000, D65 and F7 get the same numerators, and D65 wins because it stands
// first.
const char* IlluminantName(const Fraction& x, const Fraction& y)
{
    for (const StandardIlluminant& illuminant : StandardIlluminantTable)
        if (Fraction(illuminant.x, x.denominator).numerator == x.numerator &&
            Fraction(illuminant.y, y.denominator).numerator == y.numerator)
            return illuminant.name;
    return "Unknown WhitePoint.";
}

// Without a zero the search gives npos, and substr then keeps the whole text. The result is a
// view, valid as long as the bytes are.
std::string_view UpToZero(IccBytes bytes)
{
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return text.substr(0, text.find('\0'));
}

/// The prefix stands before each letter.
std::string XYZText(const char* prefix, const _tag_ICC_XYZNumber& color)
{
    return fmt::format("{0}X={1:.3f}, {0}Y={2:.3f}, {0}Z={3:.3f}", prefix, color.X.Value(), color.Y.Value(),
                       color.Z.Value());
}

std::string HeaderText(const _tag_ICC_ProfileHeader& header)
{
    std::string text = "ICCProfile header\n-----------------\n\n";
    const auto add = [&text](const char* label, const std::string& value) {
        // The width is that of the longest labels, such as ConnectionSpaceSignature with 24
        // characters, so the colons line up.
        text += fmt::format("{:>24}: {}\n", label, value);
    };
    const auto& [year, month, day, hours, minutes, seconds] = header.creation;
    add("CMMTypeSignature", ICCSignatureToString(header.cmmType));
    // The second byte holds two numbers of 4 bits: major 4 with 0x42 gives 4.4.2.
    add("ProfileVersion", fmt::format("{}.{}.{}", header.version.major, header.version.minorAndRevision >> 4,
                                      header.version.minorAndRevision & 15));
    add("ClassSignature", ICCSignatureToString(header.deviceClass));
    add("ColorSpaceSignature", ICCSignatureToString(header.colorSpace));
    add("ConnectionSpaceSignature", ICCSignatureToString(header.connectionSpace));
    add("DateTime",
        fmt::format("{:02}/{:02}/{:02} {:02}:{:02}:{:02}", year, month, day, hours, minutes, seconds));
    add("ProfileSignature", ICCSignatureToString(header.fileSignature));
    add("PrimaryPlatformSignature", ICCSignatureToString(header.platform));
    // The second flag means that the profile cannot be used on its own, so it is printed inverted:
    // flags of 3 give Embedded=1 and Independent=0.
    add("ProfileFlags",
        fmt::format("Embedded={}; Independent={}", header.flags & 1, header.flags & 2 ? 0 : 1));
    add("Maker", ICCSignatureToString(header.manufacturer));
    add("Model", ICCSignatureToString(header.model));
    // Each bit picks one word of a pair: attributes of 2 give "Reflective; Matte".
    add("Attributes", fmt::format("{}; {}", header.attributes & 1 ? "Transparency" : "Reflective",
                                  header.attributes & 2 ? "Matte" : "Glossy"));
    add("RenderingIntent", std::to_string(header.renderingIntent));
    add("Illuminant", XYZText("Cie", header.illuminant));
    add("CreatorSignature", ICCSignatureToString(header.creator));
    // The format applies to each of the 16 bytes, which gives 32 digits with leading zeros kept.
    add("ProfileID", fmt::format("{:02X}", fmt::join(header.id, "")));
    return text + '\n';
}

// Finds the class of the element by casts, so a further kind of text needs a branch here. Types
// without one give an empty text, and only the title line of their tag appears.
std::string ElementText(const ICC_baseType& element)
{
    if (const auto* curve = dynamic_cast<const _tag_ICC_curveType*>(&element))
        return fmt::format("  ({} values)\n", curve->entries.count);
    if (const auto* text = dynamic_cast<const _tag_ICC_textType*>(&element))
        return fmt::format("  \"{}\"\n", UpToZero(text->values.bytes));
    if (const auto* description = dynamic_cast<const _tag_ICC_descType*>(&element))
        return fmt::format("  Description=\"{}\"\n", UpToZero(description->ascii.bytes));
    if (const auto* color = dynamic_cast<const _tag_ICC_XYZType*>(&element))
        return "  " + XYZText("", color->color) + '\n';
    return {};
}

std::string TagsText(const _tag_ICC_TagTable& table)
{
    std::string text = "ICCProfile tags\n-----------------\n\n";
    for (const _tag_ICC_Tag& tag : table.tags)
        if (tag.element)
            text += fmt::format(">> {} ('{}')\n{}\n", ICCSignatureToString(tag.signature),
                                ICCSignatureToString(tag.element->type), ElementText(*tag.element));
    return text;
}

// Guards the divisions: both chromaticity functions ask it about each fraction before they convert
// one to a float.
bool HasZeroDenominator(const Fraction& fraction) { return fraction.denominator == 0; }

}  // namespace

std::string Vyk::ICCSignatureToString(const _tag_ICC_Signature& signature)
{
    // The four characters have no terminator, so the span sets the limit. Blanks are kept: "XYZ "
    // stays four characters long.
    return std::string(UpToZero(std::as_bytes(std::span(signature.value))));
}

std::string FormatICCProfileTag(const VYKPropertyItem* item)
{
    if (!item || !item->value || item->size == 0) return "ICCProfile is empty.";
    _tag_ICC_Profile profile;
    IccReader reader(std::as_bytes(std::span(item->value, item->size)));
    // A profile that is cut off still gives a report, in which the missing header fields show
    // their defaults of zero or empty text.
    reader(profile);
    return HeaderText(profile.header) + TagsText(profile.tagTable);
}

std::string FormatWhitePointTag(const VYKPropertyItem* item)
{
    const auto point = ReadPropertyValue<std::array<Fraction, 2>>(item);
    // The item must hold exactly two fractions; a longer value is refused too.
    if (!point || item->size != sizeof(*point) || std::ranges::any_of(*point, HasZeroDenominator)) return {};
    const auto& [x, y] = *point;
    return fmt::format(
        "WhitePoint coordinates - 1931 CIE\n---------------------------------\n\n"
        "x={:.4f}, y={:.4f}\n{}\n",
        x.ToFloat(), y.ToFloat(), IlluminantName(x, y));
}

std::string FormatPrimaryChromaticitiesTag(const VYKPropertyItem* item)
{
    const auto primaries = ReadPropertyValue<std::array<Fraction, 6>>(item);
    if (!primaries || std::ranges::any_of(*primaries, HasZeroDenominator)) return {};
    // The tag lists x and y color by color, while the text has one line for x and one for y. The
    // names keep that regrouping readable.
    const auto& [redX, redY, greenX, greenY, blueX, blueY] = *primaries;
    return fmt::format(
        "Primaries coordinates - 1931 CIE\n---------------------------------\n\n"
        "xR={:.3f}\txG={:.3f}\txB={:.3f}\nyR={:.3f}\tyG={:.3f}\tyB={:.3f}\n\n",
        redX.ToFloat(), greenX.ToFloat(), blueX.ToFloat(), redY.ToFloat(), greenY.ToFloat(), blueY.ToFloat());
}
