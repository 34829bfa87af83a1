/*
 * Keeps colour matrices in a table and finds one by body, light and use. All three must match:
 * there is no fallback to another light, another use or a related body, so the caller has to deal
 * with an empty result. In the table, each three consecutive numbers of a matrix add up to 1
 * within rounding, as in 1.092 + 0.0785 - 0.1705. Where three such numbers weigh red, green and
 * blue for one output channel, equal inputs come out unchanged and greys stay grey; a new entry
 * should keep to this.
 */
#include "Cameras/Color/MeasuredMatrices.h"

namespace
{

using enum Light;
using enum MatrixUse;

// One matrix for one combination of the three keys. A body may have several rows that differ in
// light or use, and they need not be adjacent: those of FujiX100S stand in two places.
struct Measurement
{
    // Compared as given. The mapping of GetSourceOfMatrices is not applied here, so a body without
    // a row of its own finds nothing unless the caller asks for its source.
    BodyType body;
    Light light;
    MatrixUse use;
    Matrix33<float> matrix;
};

// clang-format off
constexpr Measurement kMeasurements[] = {
    {AppleIPhone11Pro, Tungsten, BeforeToneCurve,
     {1.15094F, -0.19488F, 0.04395F, -0.18117F, 1.22114F, -0.03997F, 0.03179F, -0.60016F, 1.56837F}},
    {AppleIPhone11Pro, Tungsten, AfterToneCurve,
     {1.17075F, -0.03842F, -0.13232F, -0.00815F, 1.03302F, -0.02487F, -0.09777F, 0.07037F, 1.02740F}},
    {AppleIPhone11Pro, Tungsten, Fidelity,
     {0.96518F, 0.29096F, -0.25614F, -0.35826F, 1.60655F, -0.24829F, -0.06147F, -0.76092F, 1.82239F}},
    {AppleIPhone11Pro, Daylight, BeforeToneCurve,
     {1.19038F, -0.16866F, -0.02172F, -0.03515F, 1.16149F, -0.12634F, 0.01282F, -0.31760F, 1.30478F}},
    {AppleIPhone11Pro, Daylight, AfterToneCurve,
     {1.16276F, -0.06483F, -0.09792F, -0.12758F, 1.15186F, -0.02428F, -0.02955F, -0.00885F, 1.03840F}},
    {AppleIPhone11Pro, Daylight, Fidelity,
     {1.08828F, 0.10466F, -0.19294F, -0.29066F, 1.58758F, -0.29692F, -0.05584F, -0.45288F, 1.50872F}},
    {Canon300D, Daylight, BeforeToneCurve,
     {1.13564F, -0.35641F, 0.22077F, -0.08826F, 1.12736F, -0.0391F, 0.00863F, -0.15404F, 1.1454F}},
    {FujiX100, Daylight, BeforeToneCurve,
     {1.19942F, -0.10749F, -0.09193F, 0.00095F, 1.0477F, -0.04865F, 0.02833F, -0.32169F, 1.29336F}},
    {FujiX100, Daylight, AfterToneCurve,
     {1.05345F, 0.0247F, -0.07814F, -0.04959F, 1.14515F, -0.09556F, 0.06031F, -0.22458F, 1.16428F}},
    {FujiX100S, Tungsten, BeforeToneCurve,
     {1.014F, -0.04497F, 0.03096F, 0.0338F, 0.89306F, 0.07314F, 0.06423F, -0.07537F, 1.01114F}},
    {FujiX100S, Daylight, BeforeToneCurve,
     {1.05724F, -0.06408F, 0.00684F, 0.03594F, 0.9813F, -0.01725F, 0.04434F, -0.09202F, 1.04768F}},
    {FujiX100S, Daylight, Fidelity,
     {1.0264F, 0.19983F, -0.22623F, -0.24282F, 1.70206F, -0.45924F, 0.01391F, -0.3943F, 1.38039F}},
    {LeicaM11, Daylight, BeforeToneCurve,
     {1.40324F, -0.34625F, -0.05699F, -0.15991F, 1.502F, -0.34209F, 0.04612F, -0.53548F, 1.48936F}},
    {MinoltaDynax7D, Daylight, BeforeToneCurve,
     {1.0647104F, -0.029864803F, -0.03484557F, -0.15988602F, 1.5176618F, -0.35777575F,
      0.0048017604F, -0.28119057F, 1.2763888F}},
    {NikonD2X, Tungsten, Fidelity,
     {0.94152F, 0.2371F, -0.17862F, -0.15745F, 1.38797F, -0.23052F, 0.06844F, -0.28962F, 1.22118F}},
    {NikonD850, Daylight, BeforeToneCurve,
     {0.93953F, 0.02587F, 0.0346F, -0.03536F, 1.20474F, -0.16938F, 0.04717F, -0.22714F, 1.17997F}},
    {NikonP7800, Daylight, BeforeToneCurve,
     {1.03786F, -0.10664F, 0.06878F, -0.06101F, 1.02345F, 0.03757F, 0.03964F, -0.18024F, 1.1406F}},
    {NikonZ9, Daylight, BeforeToneCurve,
     {1.0153F, 0.00968F, -0.02498F, -0.05602F, 1.28581F, -0.22979F, 0.0223F, -0.16374F, 1.14144F}},
    {OMSystemOM5, Daylight, BeforeToneCurve,
     {0.88509F, 0.36278F, -0.24787F, -0.10244F, 1.34513F, -0.24269F, -0.00027F, -0.28907F, 1.28934F}},
    {OlympusEP1, Tungsten, BeforeToneCurve,
     {0.92165F, 0.26305F, -0.1847F, -0.21753F, 1.29654F, -0.07901F, 0.04878F, -0.687F, 1.63822F}},
    {VykartaTest, Tungsten, BeforeToneCurve,
     {1.092F, 0.0785F, -0.1705F, -0.434F, 1.69F, -0.256F, -0.319F, -0.772F, 2.091F}},

    // Fitted: with the usual matrix, the hues of these bodies would be far off. Those of the X100S fit the sensors
    // of all bodies that share its colours.
    {FujiX100S, Tungsten, AfterToneCurve,
     {1.01F, 0.29F, -0.30F, -0.24F, 1.43F, -0.19F, -0.08F, -0.25F, 1.33F}},
    {FujiX100S, Daylight, AfterToneCurve,
     {0.93F, 0.33F, -0.26F, -0.18F, 1.34F, -0.16F, -0.04F, -0.14F, 1.18F}},
    {NikonP7800, Daylight, AfterToneCurve,
     {1.134F, 0.183F, -0.317F, -0.127F, 1.391F, -0.264F, -0.064F, -0.097F, 1.161F}},
    {OMSystemOM5, Daylight, AfterToneCurve,
     {1.227F, -0.212F, -0.015F, -0.095F, 1.073F, 0.022F, -0.006F, 0.026F, 0.98F}},
    {OlympusEP1, Tungsten, AfterToneCurve,
     {1.295F, -0.321F, 0.026F, 0.101F, 0.937F, -0.038F, 0.026F, 0.16F, 0.814F}},
};
// clang-format on

}  // namespace

// Returns a copy, so the caller may change the matrix freely. LeicaM11 has a row for Daylight but
// none for Tungsten, and asking for the latter gives no matrix rather than the daylight one.
std::optional<Matrix33<float>> FindMeasuredMatrix(BodyType body, Light light, MatrixUse use)
{
    // The first match wins. No combination occurs twice in the table, and a second row for one
    // would never be reached.
    for (const Measurement& measurement : kMeasurements)
        if (measurement.body == body && measurement.light == light && measurement.use == use)
            return measurement.matrix;
    return std::nullopt;
}
