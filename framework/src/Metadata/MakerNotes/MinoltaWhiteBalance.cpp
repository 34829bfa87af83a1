/*
 * Derives white balance scales from the stored levels and the mode from a code. ReadMinoltaScales
 * collects four levels, puts them into the order red, green, green, blue and has them converted.
 * Both readers answer with an empty optional when a tag is missing.
 */
#include "Metadata/MakerNotes/MinoltaWhiteBalance.h"

#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/WhiteBalanceMode.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"

using Rational = Vyk::Rational_T<unsigned int>;

std::array<Rational, 3> MinoltaLevelsToWhiteBalanceScales(const std::array<Rational, 4>& levels,
                                                          BodyType body)
{
    constexpr unsigned int kDenominator = 1000000;
    const float red = levels[0].ToFloat();
    const float green = levels[1].ToFloat();
    const float blue = levels[3].ToFloat();
    // Each scale is this unit divided by a level. Otherwise, red 2, green 1 and blue 1.6 give 0.5,
    // 1 and 0.625, and red 0.5, green 1 and blue 0.8 give 1, 0.5 and 0.625. The second green is
    // not used.
    const float unit = body == MinoltaDynax7D ? 247.0f / 256
                       : body == Minolta5D    ? 240.0f / 256
                       : red < 1              ? red
                                              : green;
    return {Rational(unit / red, kDenominator), Rational(unit / green, kDenominator),
            Rational(unit / blue, kDenominator)};
}

std::optional<std::array<Rational, 3>> ReadMinoltaScales(const VYKExif& exif, BodyType body)
{
    std::array<Rational, 4> levels;
    // One missing level is enough to give up, as a scale cannot be made without it.
    for (int i = 0; i < 4; ++i)
        if (!exif.GetTagValueAs(Tags::kMinoltaWhiteBalance + i, &levels[static_cast<std::size_t>(i)]))
            return std::nullopt;
    if (body == MinoltaA200)
        levels = {levels[2], levels[0], levels[3], levels[1]};  // it begins with green and blue
    return MinoltaLevelsToWhiteBalanceScales(levels, body);
}

std::optional<WBMode> ReadMinoltaWhiteBalanceMode(const VYKExif& exif)
{
    using enum WBMode;
    static constexpr NamedCodeRow<WBMode> kModes[] = {
        {0, Auto},      {1, ManualTemp}, {16, Daylight}, {32, Cloudy},  {48, Shade},
        {64, Tungsten}, {80, Flash},     {96, Fluo},     {112, Custom}, {128, Underwater}};
    return FindMeaning(kModes, exif.GetTagValueIfPresent<int>(Tags::Minolta::kWhiteBalance));
}
