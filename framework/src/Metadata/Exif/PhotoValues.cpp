/*
 * Converts photographic values between their APEX and plain forms, turns lens data into text, and
 * finds the chromaticity for a colour temperature. The APEX functions come in pairs that undo each
 * other. Lens names are cleaned here and then judged by IsUnknownLens, while DescribeLens in
 * LensTexts.cpp in turn builds on LensInfo2Str.
 */
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Metadata/Exif/PhotoValues.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/LensTexts.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include <fmt/format.h>

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

struct Chromaticity
{
    float kelvin;
    float x;
    float y;
};

// Sorted by strictly rising temperature, which both the search and the division in
// Temperature_To_CIEXY depend on. The steps are uneven, so an index cannot be computed from a
// temperature.
constexpr Chromaticity kBlackBody[] = {
    {1000, 0.65275604f, 0.3444569f},   {1297, 0.6120361f, 0.37695205f},  {1486, 0.58749884f, 0.39216346f},
    {1632, 0.56930923f, 0.40098408f},  {1750, 0.55512077f, 0.40637398f}, {1846, 0.54393315f, 0.4097078f},
    {1925, 0.5349756f, 0.41180333f},   {1989, 0.5278884f, 0.41310558f},  {2041, 0.52224416f, 0.4139212f},
    {2083, 0.517761f, 0.41443092f},    {2116, 0.5142864f, 0.4147427f},   {2143, 0.5114751f, 0.41494223f},
    {2164, 0.50930816f, 0.41506404f},  {2181, 0.5075667f, 0.41514185f},  {2194, 0.5062427f, 0.4151891f},
    {2204, 0.5052287f, 0.41521835f},   {2212, 0.50442034f, 0.41523737f}, {2219, 0.5037151f, 0.41525084f},
    {2224, 0.5032126f, 0.4152587f},    {2228, 0.50281125f, 0.4152639f},  {2231, 0.50251067f, 0.4152672f},
    {2234, 0.50221044f, 0.41526994f},  {2236, 0.50201046f, 0.4152715f},  {2238, 0.50181067f, 0.41527283f},
    {2240, 0.501611f, 0.4152739f},     {2241, 0.5015113f, 0.41527435f},  {2242, 0.50141156f, 0.41527477f},
    {2243, 0.50131184f, 0.4152751f},   {2244, 0.50121224f, 0.4152754f},  {2245, 0.5011126f, 0.4152756f},
    {2246, 0.50101304f, 0.41527578f},  {2247, 0.5009135f, 0.4152759f},   {2248, 0.500814f, 0.41527593f},
    {2249, 0.5007146f, 0.41527593f},   {2250, 0.5006152f, 0.41527587f},  {2251, 0.5005158f, 0.41527575f},
    {2252, 0.5004165f, 0.4152756f},    {2253, 0.5003172f, 0.41527537f},  {2254, 0.500218f, 0.41527507f},
    {2255, 0.50011873f, 0.41527474f},  {2256, 0.5000196f, 0.41527432f},  {2257, 0.49992046f, 0.41527387f},
    {2259, 0.49972233f, 0.41527277f},  {2261, 0.49952433f, 0.4152715f},  {2263, 0.49932653f, 0.41526994f},
    {2266, 0.49903008f, 0.41526723f},  {2270, 0.49863538f, 0.41526282f}, {2275, 0.4981429f, 0.41525608f},
    {2281, 0.49755323f, 0.41524616f},  {2289, 0.49676922f, 0.41522992f}, {2299, 0.49579275f, 0.41520473f},
    {2312, 0.49452928f, 0.4151641f},   {2329, 0.4928871f, 0.41509774f},  {2351, 0.49077895f, 0.4149902f},
    {2379, 0.48812348f, 0.41481906f},  {2416, 0.48466197f, 0.41453677f}, {2465, 0.48016068f, 0.41407028f},
    {2530, 0.4743347f, 0.41330135f},   {2617, 0.46679306f, 0.41203305f}, {2736, 0.45694414f, 0.40992054f},
    {2902, 0.44407734f, 0.4063976f},   {3142, 0.4271702f, 0.40048313f},  {3504, 0.40508756f, 0.39060748f},
    {4089, 0.3766069f, 0.3743229f},    {5143, 0.3412103f, 0.34845075f},  {7487, 0.30048278f, 0.31042266f},
    {18365, 0.25831097f, 0.26013723f}, {25000, 0.25252154f, 0.2522222f},
};

// The constant is 1 / ln 2. An input of 0 gives minus infinity and a negative one gives NaN, which
// the APEX functions pass on.
float Log2(float value)
{
    static constexpr float kInverseOfLn2 = 1.442695041f;
    return std::log(value) * kInverseOfLn2;
}

// Writes the shortest digits that give the same number, so 28/10 becomes "2.8". IsUnknownLens
// recognizes the "inf." at the start of a name.
std::string FormatValue(const Rational& value)
{
    return value.denominator == 0 ? "inf." : fmt::format("{}", value.ToDouble());
}

std::string FormatRange(const Rational& first, const Rational& last)
{
    return first == last ? FormatValue(first) : FormatValue(first) + '-' + FormatValue(last);
}

// Only reports: the text is built from the same values afterwards. DescribeLens may pass apertures
// of 0, which are logged here too.
void LogInconsistencies(const LensInfo& info)
{
    constexpr const char* kFunction = "LensInfo2Str";
    const auto& [fmin, fmax, amin, amax] = info;
    if (std::ranges::any_of(info, &Rational::IsZero))
        Vyk::LogInfoFmt("{}: the lens info ({}, {}, {}, {}) is incorrect: values cannot be infinty or zero.",
                        kFunction, fmin, fmax, amin, amax);
    if (fmin == fmax && amin != amax)
        Vyk::LogInfoFmt(
            "{}: the lens info ({}, {}, {}, {}) is incorrect: aperture cannot be different ({} vs {}) when "
            "the focal length {} is constant",
            kFunction, fmin, fmax, amin, amax, amin, amax, fmin);
    if (fmax < fmin || amax < amin)
        Vyk::LogInfoFmt(
            "{}: the lens info ({}, {}, {}, {}) is incorrect, there must be: fmin ({}) <= fmax ({}), amin "
            "({}) <= amax ({})",
            kFunction, fmin, fmax, amin, amax, fmin, fmax, amin, amax);
}

}  // namespace

// An f-number is 2 to the power of half the APEX value: 4 gives f/4, and Aperture2APEX turns f/4
// back into 4.
float APEX2Aperture(float value) { return std::exp2(value * 0.5f); }

float Aperture2APEX(float fNumber) { return 2 * Log2(fNumber); }

// A larger value means a shorter time: 7 gives 1/128 of a second.
float APEX2Time(float value) { return std::exp2(-value); }

float Time2APEX(float seconds) { return -Log2(seconds); }

float APEX2Brightness(float value) { return std::exp2(value) * 3.42f; }

// The factor is the reciprocal of the 3.42 in APEX2Brightness, so a change to one needs a change
// to the other.
float Brightness2APEX(float luminance) { return Log2(luminance * 0.29239765f); }

// A value of 5 gives 32 * 3.125 = 100. ISO2APEX multiplies by the reciprocal, 0.32, and gets back
// to 5.
float APEX2ISO(float value) { return std::exp2(value) * 3.125f; }

float ISO2APEX(float speed) { return Log2(speed * 0.32f); }

std::string GetSanitizedLensName(const std::vector<signed char>& bytes)
{
    using namespace std::string_literals;
    // The s suffix matters: it keeps the zero byte in the set, where a plain literal would end
    // before it.
    const std::string blanks = " \t\r\n\0"s;
    std::string name = Vyk::Trim({bytes.begin(), bytes.end()}, blanks);
    // People type names like "Voigtländer". What is no UTF-8 are leftovers.
    const bool isUtf8 = Vyk::IsUTF8(name.substr(0, name.find('\0')));
    // Taking an unsigned char keeps bytes above 0x7F from turning negative and failing the first
    // comparison.
    const auto isPrintable = [isUtf8](unsigned char c) {
        return c >= ' ' && (c <= '~' || (isUtf8 && c > 0x7F));
    };
    // Everything from the first unprintable byte on is dropped, so "50mm", a zero byte and
    // leftovers give "50mm". In a name that is not UTF-8, any byte above '~' ends it as well.
    name.erase(std::ranges::find_if_not(name, isPrintable), name.end());
    // The cut can leave blanks at the new end that the first trim could not see.
    name = Vyk::Trim(name, blanks);
    return IsUnknownLens(name) ? std::string() : name;
}

std::string LensInfo2Str(const LensInfo& info)
{
    LogInconsistencies(info);
    // Equal ends are written once, as in "50mm f/1.8". DescribeLens searches for " f/" to remove
    // the aperture, so that part of the format must stay.
    return FormatRange(info[0], info[1]) + "mm f/" + FormatRange(info[2], info[3]);
}

bool IsZeroLensInfo(const LensInfo& info) { return std::ranges::all_of(info, &Rational::IsZero); }

void Temperature_To_CIEXY(float kelvin, float* x, float* y)
{
    // Temperatures outside the table get the chromaticity of its first or last entry, 1000 K or
    // 25000 K.
    const float inRange = std::clamp(kelvin, std::begin(kBlackBody)->kelvin, std::rbegin(kBlackBody)->kelvin);
    // Starting at the second entry ensures that there is one before the result, even for 1000 K.
    // The clamp ensures that the search finds an entry.
    const Chromaticity* high = std::ranges::lower_bound(std::begin(kBlackBody) + 1, std::end(kBlackBody),
                                                        inRange, {}, &Chromaticity::kelvin);
    const Chromaticity& low = *std::prev(high);
    // 2258 K lies between 2257 and 2259, so the fraction is 0.5 and x comes out halfway, at about
    // 0.49982.
    const float fraction = (inRange - low.kelvin) / (high->kelvin - low.kelvin);
    *x = (high->x - low.x) * fraction + low.x;
    *y = (high->y - low.y) * fraction + low.y;
}
