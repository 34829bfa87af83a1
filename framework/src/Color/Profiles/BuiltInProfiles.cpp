/*
 * Builds ICC colour profiles in memory from chromaticities and tone curves. Primaries become
 * colorants adapted to D50, the curve becomes a table or a formula, and MakeVersion2 or
 * MakeVersion4 feeds both to an IccWriter that returns the finished bytes. GetHardCodedICCProfile
 * makes its whole set at the first call, keeps it for the life of the process and hands out
 * pointers into it. MakeWideGamutProfile stands apart: it builds a new string at every call, which
 * the caller owns.
 */
#include "Color/Profiles/BuiltInProfiles.h"

#include <Vyk/Color/Profiles/ColorManagementProfile.h>

#include "BuildSettings.h"
#include "Color/Profiles/IccWriter.h"
#include "Foundation/Math/MatrixInversion.h"

#include <array>
#include <cmath>

namespace Vyk
{

namespace
{

using Vector = Vector3<double>;
using Matrix = Matrix33<double>;
using Bytes = std::string;

// The major version is in the top byte and the minor one in the next four bits, so 0x04300000 is
// 4.3.
constexpr std::uint32_t kVersion21 = 0x02100000;
constexpr std::uint32_t kVersion40 = 0x04000000;
constexpr std::uint32_t kVersion43 = 0x04300000;

constexpr const char* kFreeNotice = "No copyright, use freely";

struct Chromaticity
{
    double x, y;

    // Scaled to a luminance of 1, so y must not be zero. D65 gives X = 0.3127 / 0.3290 = 0.9505
    // and Z = 0.3583 / 0.3290 = 1.0891.
    constexpr Vector ToXYZ() const { return {x / y, 1, (1 - x - y) / y}; }
};

struct Primaries
{
    Chromaticity red, green, blue, white;
};

constexpr Chromaticity kD65{0.3127, 0.3290};
constexpr Chromaticity kD50{0.3457, 0.3585};
constexpr Primaries kSRGB{{0.64, 0.33}, {0.30, 0.60}, {0.15, 0.06}, kD65};
constexpr Primaries kAdobeRGB{{0.64, 0.33}, {0.21, 0.71}, {0.15, 0.06}, kD65};
constexpr Primaries kRec2020{{0.708, 0.292}, {0.170, 0.797}, {0.131, 0.046}, kD65};
constexpr Primaries kDisplayP3{{0.680, 0.320}, {0.265, 0.690}, {0.150, 0.060}, kD65};
constexpr Primaries kROMM{{0.7347, 0.2653}, {0.1596, 0.8404}, {0.0366, 0.0001}, kD50};

constexpr Primaries kWideGamut{{0.7079178, 0.2920271}, {0.1305457, 0.8189278}, {0.1313706, 0.0458760}, kD65};
constexpr Primaries kProPhotoD65{{0.734699, 0.265301}, {0.159597, 0.840403}, {0.036598, 0.000105}, kD65};

/// Columns red, green and blue.
constexpr Matrix kProPhotoColorants{0.797546, 0.135315, 0.031342,  0.288025, 0.711899,
                                    0.000076, 0.000000, -0.000015, 0.824921};

Matrix Columns(const Vector& a, const Vector& b, const Vector& c)
{
    return {a[0], b[0], c[0], a[1], b[1], c[1], a[2], b[2], c[2]};
}

Matrix Inverse(Matrix matrix)
{
    InverseMatrix3x3WithTolerance(matrix.values.data(), matrix.values.data(), 0.0);
    return matrix;
}

Matrix Diagonal(const Vector& v) { return {v[0], 0, 0, 0, v[1], 0, 0, 0, v[2]}; }

/// The Bradford adaptation of colours seen under the white to D50.
Matrix AdaptationToD50(const Vector& white)
{
    constexpr Matrix cones{0.8951, 0.2664, -0.1614, -0.7502, 1.7135, 0.0367, 0.0389, -0.0685, 1.0296};
    const Vector from = cones * white;
    const Vector to = cones * kIccD50;
    // Read from the right: to cone responses, scaled by the ratio of the whites, and back. The
    // given white itself thus lands on kIccD50.
    return Inverse(cones) * Diagonal({to[0] / from[0], to[1] / from[1], to[2] / from[2]}) * cones;
}

Matrix ColorantsOf(const Primaries& primaries)
{
    const Vector white = primaries.white.ToXYZ();
    const Matrix colors = Columns(primaries.red.ToXYZ(), primaries.green.ToXYZ(), primaries.blue.ToXYZ());
    // Inverse(colors) * white tells how much of red, green and blue adds up to the white. With the
    // columns scaled by these amounts, the three at full level give the white, which the
    // adaptation then moves to D50.
    return AdaptationToD50(white) * colors * Diagonal(Inverse(colors) * white);
}

// Has to round as IccElement::Fixed does, or the green that AddColorants derives would not match
// the stored red and blue.
double RoundToFixed(double value) { return std::round(value * 65536) / 65536; }

IccElement XYZ(const Vector& v) { return IccElement("XYZ ").Fixed({v[0], v[1], v[2]}); }

/// Green takes up what rounding leaves, so that white is exactly D50.
void AddColorants(IccWriter& writer, const Matrix& colorants)
{
    // The middle column of the matrix is not read; green follows from the white and the other two.
    Vector green;
    for (int i = 0; i < 3; ++i)
        green[i] = kIccD50[i] - RoundToFixed(colorants(i, 0)) - RoundToFixed(colorants(i, 2));
    writer.AddTag("rXYZ", XYZ(colorants.Column(0)));
    writer.AddTag("gXYZ", XYZ(green));
    writer.AddTag("bXYZ", XYZ(colorants.Column(2)));
}

void AddCurve(IccWriter& writer, const IccElement& curve)
{
    // Green and blue refer to the curve given here for red, so this tag comes first.
    writer.AddTag("rTRC", curve);
    writer.RepeatTag("gTRC");
    writer.RepeatTag("bTRC");
}

/// Function 0 is x^g; function 3 is (ax + b)^g from d on, and cx below. The order is g, a, b, c, d.
IccElement ParametricCurve(int function, std::initializer_list<double> parameters)
{
    return IccElement("para").U16(function).U16(0).Fixed(parameters);
}

double DecodeSRGB(double x) { return x <= 0.04045 ? x / 12.92 : std::pow((x + 0.055) / 1.055, 2.4); }

IccElement TableOfSRGB()
{
    constexpr int count = 1024;
    IccElement curve("curv");
    curve.U32(count);
    // Dividing by 1023.0 puts the last entry at exactly 65535 and keeps the division out of
    // integers. Entry 1 is 65535 / 1023 / 12.92 = 4.96, stored as 5.
    for (int i = 0; i < count; ++i)
        curve.U16(static_cast<std::uint32_t>(std::lround(65535 * DecodeSRGB(i / (count - 1.0)))));
    return curve;
}

/// The reference display and viewing conditions of IEC 61966-2.1.
void AddReferenceConditions(IccWriter& writer)
{
    writer.AddDescription("dmnd", "IEC http://www.iec.ch");
    writer.AddDescription("dmdd", "IEC 61966-2.1 Default RGB colour space - sRGB");
    writer.AddDescription("vued", "Reference Viewing Condition in IEC61966-2.1");
    // The illuminant comes first, then the surround at a fifth of it: 20.3718 / 5 = 4.0744.
    writer.AddTag(
        "view", IccElement("view").Fixed({19.6445, 20.3718, 16.8089, 3.9289, 4.0744, 3.3618}).U32(1));  // D50
    // The white of D65 at a luminance of 80: 80 * 0.95046 = 76.0365.
    writer.AddTag("lumi", XYZ({76.0365, 80.0, 87.1246}));
    writer.AddTag("meas", IccElement("meas").U32(1).Zeros(16).Fixed({0.01}).U32(2));  // 1931 observer, D65
    writer.AddTag("tech", IccElement("sig ").Text("CRT "));
}

Bytes MakeVersion2(const std::string& description, const Primaries& primaries, const IccElement& curve,
                   bool withReferenceConditions, std::uint32_t size)
{
    IccWriter writer(kVersion21);
    writer.AddDescription("desc", description);
    // Version 2 states the white as it is, here D65 unadapted, although the colorants are adapted
    // to D50.
    writer.AddTag("wtpt", XYZ(primaries.white.ToXYZ()));
    writer.AddTag("bkpt", XYZ({0, 0, 0}));
    AddColorants(writer, ColorantsOf(primaries));
    AddCurve(writer, curve);
    if (withReferenceConditions) AddReferenceConditions(writer);
    return writer.Finish(kFreeNotice, size);
}

Bytes MakeVersion4(std::uint32_t version, const std::string& description, const Matrix& colorants,
                   const Chromaticity& white, const IccElement& curve, const std::string& notice,
                   std::uint32_t size)
{
    IccWriter writer(version);
    writer.AddDescription("desc", description);
    // Version 4 states D50 as the white, so the adaptation goes into "chad", from which the
    // original white can be recovered.
    writer.AddTag("wtpt", XYZ(kIccD50));
    const Matrix m = AdaptationToD50(white.ToXYZ());
    writer.AddTag("chad", IccElement("sf32").Fixed({m(0, 0), m(0, 1), m(0, 2), m(1, 0), m(1, 1), m(1, 2),
                                                    m(2, 0), m(2, 1), m(2, 2)}));
    AddColorants(writer, colorants);
    AddCurve(writer, curve);
    return writer.Finish(notice, size);
}

/// Zeros follow the profile up to the size of the block.
Bytes MakeProPhoto(double gamma)
{
    Bytes block = MakeVersion4(kVersion43, "RGB built-in", kProPhotoColorants, kD50,
                               ParametricCurve(0, {gamma}), kFreeNotice, 576);
    // The padding counts as part of the data: GetHardCodedICCProfile reports 1024 bytes, and a
    // hash covers the zeros too.
    block.resize(1024);
    return block;
}

/// In the order of their identifiers.
std::array<Bytes, 7> MakeProfiles()
{
    const IccElement curveOfSRGB = ParametricCurve(3, {2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045});
    // The inverse of the encoding 4.5 * L up to 0.0181 and 1.0993 * L^0.45 - 0.0993 above. The
    // parts meet at 4.5 * 0.0181 = 0.08145, where both decode to about 0.0181.
    const IccElement curveOfRec2020 =
        ParametricCurve(3, {1 / 0.45, 1 / 1.0993, 0.0993 / 1.0993, 1 / 4.5, 4.5 * 0.0181});
    const IccElement curveOfROMM = ParametricCurve(3, {1.8, 1, 0, 1.0 / 16, 1.0 / 512});
    // A count of one makes the single entry an exponent, 2.19921875, and not a table.
    const IccElement curveOfAdobeRGB = IccElement("curv").U32(1).U16(563);  // 563/256

    // GetHardCodedICCProfile uses the identifier as the index, so a change of order here or in the
    // enumeration must be made in both.
    return {
        MakeVersion2("sRGB IEC61966-2.1", kSRGB, TableOfSRGB(), true, 3144),
        MakeVersion2("Adobe RGB (1998)", kAdobeRGB, curveOfAdobeRGB, false, 560),
        MakeVersion4(kVersion43, "Rec. ITU-R BT.2020-2", ColorantsOf(kRec2020), kD65, curveOfRec2020,
                     VYK_LEGAL_COPYRIGHT, 692),
        MakeVersion4(kVersion40, "ROMM RGB: ISO 22028-2:2013", ColorantsOf(kROMM), kD50, curveOfROMM,
                     kFreeNotice, 564),
        MakeProPhoto(1.0),
        MakeProPhoto(1.8),
        MakeVersion4(kVersion40, "Display P3", ColorantsOf(kDisplayP3), kD65, curveOfSRGB, kFreeNotice, 536),
    };
}

}  // namespace

std::string MakeWideGamutProfile(bool proPhotoPrimaries)
{
    return MakeVersion4(kVersion43, "Vyk WideGamut RGB",
                        ColorantsOf(proPhotoPrimaries ? kProPhotoD65 : kWideGamut), kD65,
                        ParametricCurve(0, {2.2}), VYK_LEGAL_COPYRIGHT, 0);
}

std::pair<const void*, std::size_t> GetHardCodedICCProfile(VYKColorManagementProfileID id)
{
    // Deliberately not destroyed, so that the pointers given out stay valid even while other
    // statics are torn down.
    static const auto& profiles = *new auto(MakeProfiles());
    const auto index = static_cast<std::size_t>(id);
    // An identifier without an entry gets sRGB. A negative one turns into a huge index and ends
    // there too.
    const Bytes& profile = profiles[index < profiles.size() ? index : 0];
    return {profile.data(), profile.size()};
}

}  // namespace Vyk
