#include "Metadata/MakerNotes/MinoltaWhiteBalance.h"

#include <Vyk/Metadata/Query/BodyTypes.h>

using Rational = Vyk::Rational_T<unsigned int>;

std::array<Rational, 3> MinoltaLevelsToWhiteBalanceScales(const std::array<Rational, 4>& levels,
                                                          BodyType body)
{
    constexpr unsigned int kDenominator = 1000000;
    const float red = levels[0].ToFloat();
    const float green = levels[1].ToFloat();
    const float blue = levels[3].ToFloat();
    const float unit = body == MinoltaDynax7D ? 247.0f / 256
                       : body == Minolta5D    ? 240.0f / 256
                       : red < 1              ? red
                                              : green;
    return {Rational(unit / red, kDenominator), Rational(unit / green, kDenominator),
            Rational(unit / blue, kDenominator)};
}
