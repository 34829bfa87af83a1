/*
 * Holds a table of white-balance gains and copies out the rows of one body. A row gives the red
 * and blue multipliers for one temperature at tint 0, and points to the factors that carry them
 * over to the other grid tints. The rows of a body must stand by ascending temperature in the
 * table, because GetMeasuredGains keeps their order and does not sort.
 */
#include "Cameras/Color/MeasuredGains.h"

namespace
{

// Differs from kUsualTints only at the two negative tints, where the factors are smaller; the
// entries follow the order of kGridTints, and the 1 in the middle leaves the gains as they are at
// tint 0. For the 2000 K row of FujiX100S, tint -200 gives red 0.473684 * 0.437596 = 0.2073 and
// blue 4.353931 * 0.303149 = 1.3199.
constexpr TintFactors kCandlelightTints = {{0.437596F, 0.546995F, 1, 1.286118F, 1.671953F},
                                           {0.303149F, 0.505249F, 1, 1.362161F, 2.724322F}};

// One body at one temperature. A body measured at several temperatures takes several rows, as
// Canon1300D does with 4000 and 5200 K.
struct Measurement
{
    // The search key, which need not be unique. It is compared exactly, so a body that borrows the
    // gains of another has no row of its own and must be mapped to that other one before the
    // lookup.
    BodyType body;
    // Green has no field, since red and blue are relative to it. A row that names no tints gets
    // kUsualTints from the default in WhiteGains. The pointer leads to a constant with static
    // storage, so copies of the gains stay valid for as long as the program runs.
    WhiteGains gains;
};

// clang-format off
constexpr Measurement kMeasurements[] = {
    {AppleIPhone11Pro, {2000, 0.625F, 4.5723F}},
    {AppleIPhone11Pro, {2850, 1.3889F, 2.9499F}},
    {AppleIPhone11Pro, {4000, 1.8692F, 2.1231F}},
    {AppleIPhone11Pro, {5200, 2.16919F, 1.73913F}},
    {AppleIPhone11Pro, {6000, 2.2989F, 1.5924F}},
    {AppleIPhone11Pro, {8000, 2.5641F, 1.3643F}},
    {AppleIPhone11Pro, {10000, 3.8461F, 1.0232F}},
    {AppleIPhone11Pro, {20000, 5.0F, 0.6139F}},
    {AppleIPhone11Pro, {50000, 10.0F, 0.5341F}},
    {Canon1300D, {4000, 1.727116F, 2.192982F}},
    {Canon1300D, {kDaylight, 1.961915F, 1.560547F}},
    {FujiX100S, {2000, 0.473684F, 4.353931F, &kCandlelightTints}},
    {FujiX100S, {kDaylight, 1.953125F, 1.436781F}},
    {PentaxK3, {2000, 0.553505F, 4.232221F, &kCandlelightTints}},
    {LeicaM11, {kDaylight, 3.5842295F, 1.6863407F}},
    {NikonD3, {kDaylight, 1.816406F, 1.355469F}},
    {NikonD850, {kDaylight, 1.9011407F, 1.3755158F}},
    {NikonP7800, {kDaylight, 1.883239F, 1.613281F}},
    {NikonZ9, {kDaylight, 1.8518518F, 1.4285715F}},
    {OMSystemOM5, {kDaylight, 1.8214936F, 1.9047619F}},
    {OlympusEP1, {kDaylight, 1.834862F, 1.375516F}},
    {PanasonicFZ1000, {kDaylight, 2.277344F, 1.85547F}},
    {PanasonicGH5S, {kDaylight, 2.7777777F, 1.7857143F}},
    {Ravlen, {kDaylight, 1.7773F, 2.0078F}},
    {SonyA1, {kDaylight, 2.3202F, 1.6207F}},

    // The daylight preset of a Nikon is its white balance for that temperature.
    {Nikon1AW1, {kDaylight, 2.27F, 1.602F}},
    {Nikon1J1, {kDaylight, 1.828F, 1.551F}},
    {Nikon1J3, {kDaylight, 2.27F, 1.621F}},
    {Nikon1J5, {kDaylight, 2.316F, 1.379F}},
    {Nikon1V1, {kDaylight, 1.828F, 1.551F}},
    {Nikon1V2, {kDaylight, 2.27F, 1.621F}},
    {Nikon1V3, {kDaylight, 2.723F, 1.797F}},
    {NikonA, {kDaylight, 2.027F, 1.391F}},
    {NikonD100, {kDaylight, 2.258F, 1.758F}},
    {NikonD200, {kDaylight, 1.805F, 1.398F}},
    {NikonD2X, {kDaylight, 1.527F, 1.695F}},
    {NikonD300, {kDaylight, 1.562F, 1.309F}},
    {NikonD3000, {kDaylight, 1.852F, 1.348F}},
    {NikonD300s, {kDaylight, 1.563F, 1.309F}},
    {NikonD3100, {kDaylight, 2.109F, 1.258F}},
    {NikonD3200, {kDaylight, 2.051F, 1.273F}},
    {NikonD3300, {kDaylight, 2.055F, 1.395F}},
    {NikonD3400, {kDaylight, 2.395F, 1.598F}},
    {NikonD3S, {kDaylight, 1.836F, 1.359F}},
    {NikonD3X, {kDaylight, 2.156F, 1.418F}},
    {NikonD4, {kDaylight, 2.02F, 1.438F}},
    {NikonD40, {kDaylight, 2.195F, 1.422F}},
    {NikonD40X, {kDaylight, 1.793F, 1.371F}},
    {NikonD4S, {kDaylight, 2.02F, 1.441F}},
    {NikonD50, {kDaylight, 2.141F, 1.398F}},
    {NikonD500, {kDaylight, 2.271F, 1.527F}},
    {NikonD5000, {kDaylight, 1.801F, 1.309F}},
    {NikonD5100, {kDaylight, 2.027F, 1.391F}},
    {NikonD5200, {kDaylight, 2.387F, 1.598F}},
    {NikonD5300, {kDaylight, 2.055F, 1.395F}},
    {NikonD5500, {kDaylight, 2.051F, 1.402F}},
    {NikonD5600, {kDaylight, 2.051F, 1.402F}},
    {NikonD60, {kDaylight, 1.793F, 1.371F}},
    {NikonD600, {kDaylight, 1.906F, 1.391F}},
    {NikonD610, {kDaylight, 1.906F, 1.391F}},
    {NikonD70, {kDaylight, 2.062F, 1.598F}},
    {NikonD700, {kDaylight, 1.816F, 1.355F}},
    {NikonD7000, {kDaylight, 2.027F, 1.391F}},
    {NikonD70s, {kDaylight, 2.062F, 1.598F}},
    {NikonD7100, {kDaylight, 2.387F, 1.598F}},
    {NikonD7200, {kDaylight, 2.395F, 1.598F}},
    {NikonD750, {kDaylight, 1.949F, 1.344F}},
    {NikonD7500, {kDaylight, 2.271F, 1.527F}},
    {NikonD780, {kDaylight, 1.727F, 1.336F}},
    {NikonD80, {kDaylight, 1.793F, 1.371F}},
    {NikonD800, {kDaylight, 1.973F, 1.375F}},
    {NikonD800E, {kDaylight, 1.973F, 1.375F}},
    {NikonD810, {kDaylight, 1.953F, 1.336F}},
    {NikonD90, {kDaylight, 1.801F, 1.309F}},
    {NikonP1000, {kDaylight, 1.504F, 1.887F}},
    {NikonP330, {kDaylight, 1.789F, 1.66F}},
    {NikonP340, {kDaylight, 1.836F, 1.633F}},
    {NikonP7100, {kDaylight, 1.65F, 2.135F}},
    {NikonZ50, {kDaylight, 1.883F, 1.436F}},
    {NikonZ6, {kDaylight, 1.727F, 1.336F}},
    {NikonZ7, {kDaylight, 1.715F, 1.359F}},

    // Presets of other brands come less close. They serve where borrowed colours miss them by a tenth.
    {CanonG1XMkII, {kDaylight, 1.982F, 1.579F}},
    {CanonR3, {kDaylight, 1.958F, 1.747F}},
    {CanonS110, {kDaylight, 2.112F, 2.622F}},
    {CanonS120, {kDaylight, 2.333F, 1.469F}},
    {FujiGFX100S, {kDaylight, 1.692F, 1.871F}},
    {FujiX100, {kDaylight, 1.45F, 1.503F}},
    {FujiXE2, {kDaylight, 1.858F, 1.55F}},
    {FujiXT4, {kDaylight, 1.838F, 1.828F}},
    {OlympusE520, {kDaylight, 1.859F, 1.445F}},
    {OlympusEM10MkIV, {kDaylight, 2.039F, 1.82F}},
    {OlympusEM1MkIII, {kDaylight, 1.836F, 2.062F}},
    {OlympusEPL1, {kDaylight, 1.727F, 1.344F}},
    {OlympusEPL2, {kDaylight, 1.461F, 1.422F}},
    {PanasonicG7, {kDaylight, 2.352F, 1.664F}},
    {PanasonicGM1, {kDaylight, 2.47F, 1.659F}},
    {PanasonicGX8, {kDaylight, 2.273F, 1.918F}},
    {PanasonicLX7, {kDaylight, 1.891F, 1.77F}},
    {Pentax645D, {kDaylight, 1.806F, 1.327F}},
    {PentaxK30, {kDaylight, 2.213F, 1.629F}},
    {PentaxK500, {kDaylight, 2.208F, 1.606F}},
    {SonyA5100, {kDaylight, 2.695F, 1.672F}},
    {SonyA6000, {kDaylight, 2.801F, 1.672F}},
    {SonyA77II, {kDaylight, 2.785F, 1.68F}},
    {SonyA7S, {kDaylight, 2.402F, 1.609F}},
    {SonyNEX7, {kDaylight, 2.582F, 1.527F}},
    {SonyRX10, {kDaylight, 2.504F, 1.824F}},
    {SonyRX100, {kDaylight, 2.07F, 2.16F}},
    {SonyRX100V, {kDaylight, 2.285F, 1.75F}},
    {SonyRX100VA, {kDaylight, 2.27F, 1.848F}},
    {SonyRX100VI, {kDaylight, 2.234F, 1.918F}},
    {SonyRX100VII, {kDaylight, 2.148F, 1.699F}},
    {SonyRX10II, {kDaylight, 2.668F, 1.797F}},
    {SonyRX1R, {kDaylight, 2.391F, 1.598F}},
    {SonyRX1RII, {kDaylight, 2.441F, 1.719F}},
};
// clang-format on

}  // namespace

// A body without rows gives an empty vector, which is a normal result and not an error. The caller
// owns the copy and may add to it or change it without touching the table.
std::vector<WhiteGains> GetMeasuredGains(BodyType body)
{
    std::vector<WhiteGains> gains;
    // Goes through the whole table instead of stopping at the first hit, because a body may have
    // more rows. Appending in table order is what makes the result ascend: Canon1300D gives 4000
    // K, then 5200 K. A new row put above a colder one of the same body would break that order.
    for (const Measurement& measurement : kMeasurements)
        if (measurement.body == body) gains.push_back(measurement.gains);
    return gains;
}
