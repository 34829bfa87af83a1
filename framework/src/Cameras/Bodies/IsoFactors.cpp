/*
 * Looks up the gain table that belongs to a body type, and supplies a gain of 1 for use where
 * there is no table. GetIsoFactors searches kIsoFactors from the top and returns a view of the
 * matching row, not a copy. The rows for Fuji, Hasselblad, Leica and Nikon bodies repeat the
 * coefficients that end in Unchanged{} in the settings of those bodies, so both places must be
 * kept alike.
 */
#include "Cameras/Bodies/IsoFactors.h"

#include "Foundation/Log/FrameworkLog.h"

#include <initializer_list>

namespace
{

/// The steps give the gain for the speeds up to their own.
struct IsoFactors
{
    // Must be in rising order of speed, with the limit included: with {99, 0.5F} ISO 99 gives 0.5
    // and ISO 100 goes on to the next step or to above.
    std::initializer_list<IsoStep> steps;
    // Serves the speeds past the last step, and all speeds if there are no steps.
    float above = 1;
    std::initializer_list<BodyType> bodies;
};

// A body should stand in one row, since the first match wins. Gains may fall as the speed rises:
// for SigmaFP, ISO 200 gives 1, ISO 400 gives 0.80106986, ISO 640 gives 0.5, and from ISO 1250 on
// it is 1 again. The last row has no steps, yet it is a match, so its bodies get a gain of 1
// explicitly and not the default result.
constexpr IsoFactors kIsoFactors[] = {
    {{{99, 0.5F}},
     1,
     {CanonRP, Canon1DXMk3, CanonR6, CanonR5, CanonR5C, CanonR6MkII, CanonR8, SonyA7RIV, SonyA6600, SonyA1,
      SonyA7IV, SonyA7RIVA, SonyFX30, SonyA7RV, SonyA6700, SonyA7CII, SonyA7CR}},
    {{{61, 0.5F}, {78, 0.6F}, {99, 0.8F}}, 1, {NikonZ6, NikonD780, NikonZ5, NikonZ6II}},
    {{{99, 0.55F}}, 1, {SonyRX100VII}},
    {{{79, 0.5F}}, 1, {SonyA7SIII, SonyFX3, SonyZVE1}},
    {{{124, 0.55F}}, 1, {SonyZV1, SonyZV1II}},
    {{{15999, 1}}, 2, {PanasonicLX100M2, PanasonicFZ1000M2, PanasonicG90, PanasonicGH5Mk2, LeicaDLux7}},
    {{{3999, 1}}, 2, {PanasonicTZ95}},
    {{{12799, 1}}, 2, {PanasonicG100}},
    {{{199, 0.3F}}, 1, {OlympusEM1MkII}},
    {{{199, 0.33F}}, 1, {OlympusEM1X, OlympusEM5MkIII, OlympusEM1MkIII, OlympusEM10MkIV, OMSystemOM5}},
    {{{199, 0.5F}}, 1, {OlympusOM1, LeicaM10D, LeicaM10P}},
    {{{99, 0.5F},
      {249, 1},
      {1599, 1.172835F},
      {1999, 1.2657566F},
      {2499, 1.5910729F},
      {3199, 2.013911F},
      {3999, 2.5315132F},
      {4999, 3.1821458F},
      {6399, 4.027822F},
      {7999, 5.0630264F},
      {9999, 6.3642917F},
      {12799, 8.055644F},
      {25599, 10.126053F},
      {51199, 2.5315132F},
      {102399, 5.0630264F}},
     10.126053F,
     {FujiGFX50R}},
    {{{99, 0.49311635F},
      {199, 0.952638F},
      {1599, 1.1019051F},
      {1999, 1.3103935F},
      {2499, 1.6245048F},
      {3199, 2.0562277F},
      {3999, 2.620787F},
      {4999, 3.294364F},
      {6399, 4.169863F},
      {7999, 5.241574F},
      {9999, 6.588728F},
      {12799, 8.339726F},
      {25599, 10.483148F},
      {51199, 2.620787F},
      {102399, 5.241574F}},
     10.338822F,
     {FujiGFX50S}},
    {{{99, 0.5F}, {249, 1}, {25599, 1.172835F}, {51199, 1.4742693F}, {102399, 2.9485385F}},
     5.897077F,
     {FujiGFX100, FujiGFX100S}},
    {{{159, 0.54F}, {25599, 1}, {51199, 1.3F}}, 2.42F, {FujiXT3, FujiXS10, FujiXF10}},
    {{{199, 0.5F}, {51199, 1}}, 2, {FujiXT2, FujiXT20, FujiXE3, FujiX100F, FujiXPro2}},
    {{{3199, 1}, {3999, 1.35F}, {4999, 1.75F}, {6399, 2}},
     2.5F,
     {FujiXE2, FujiX70, FujiXE2S, FujiX100T, FujiXT1, FujiXT10, FujiX100S}},
    {{{159, 0.6F}, {25599, 1}, {51199, 1.4F}}, 2.8F, {FujiXT30, FujiXT30II}},
    {{{159, 0.6F}, {25599, 1}, {51199, 1.4F}}, 2.5F, {FujiXT4, FujiXS20}},
    {{{159, 0.6F}, {25599, 1}, {51199, 1.3F}}, 2.3F, {FujiXPro3}},
    {{{159, 0.5F}, {51199, 1}}, 2, {FujiX100V, FujiXE4}},
    {{{199, 0.6F}, {51199, 1}}, 2, {FujiXH1}},
    {{{99, 0.5F}, {25599, 1.1F}, {51199, 2.6F}, {102399, 5.3F}}, 10.3F, {FujiGFX50SII}},
    {{{51199, 1}}, 2, {FujiX20, FujiX30}},
    {{{159, 0.6F}, {3199, 1}, {3999, 1.3F}, {4999, 1.6F}, {6399, 2}}, 2.6F, {FujiXPro1, FujiXM1, FujiXE1}},
    {{{159, 0.5F}, {25599, 1}, {51199, 1.3F}}, 2.5F, {FujiXH2S}},
    {{{124, 0.5F}, {25599, 1}, {51199, 2}}, 3, {FujiXH2, FujiXT5}},
    {{{79, 0.5F}, {249, 1}, {25599, 1.172835F}, {51199, 1.4742693F}, {102399, 2.9485385F}},
     5.897077F,
     {FujiGFX100II}},
    {{{3199, 1}, {6399, 2}, {12799, 4}}, 8, {DJIAir2S}},
    {{{3199, 1}}, 2, {DJIMini2, DJIMini2SE}},
    {{{3199, 1}, {6399, 2}}, 3, {DJIMavic3ProFC4382}},
    {{{6399, 1}, {12799, 2}, {25599, 4}}, 8, {HasselbladX1DMk2}},
    {{{25599, 1}}, 1.5F, {HasselbladX2D100c}},
    {{{7, 0.6F},
      {9, 0.75F},
      {11, 0.96F},
      {15, 0.6F},
      {19, 0.75F},
      {24, 0.96F},
      {31, 0.6F},
      {39, 0.75F},
      {49, 0.96F},
      {63, 0.6F},
      {79, 0.75F},
      {99, 0.96F},
      {124, 0.6F},
      {159, 0.75F}},
     1,
     {SigmaFPL}},
    {{{7, 0.5F},   {9, 0.6241653F},   {11, 0.80106986F},  {15, 0.5F}, {19, 0.6241653F},   {24, 0.80106986F},
      {31, 0.5F},  {39, 0.6241653F},  {49, 0.80106986F},  {63, 0.5F}, {79, 0.6241653F},   {99, 0.80106986F},
      {124, 0.5F}, {159, 0.6241653F}, {199, 0.80106986F}, {399, 1},   {499, 0.80106986F}, {639, 0.6241653F},
      {799, 0.5F}, {999, 0.6241653F}, {1249, 0.80106986F}},
     1,
     {SigmaFP}},
    {{{1199, 1}, {1599, 1.3F}, {2499, 1.7F}, {3199, 3}}, 3.7F, {ParrotAnafi}},
    {{}, 1, {LeicaM10R, LeicaSL2, LeicaSL2S, PentaxKF}},
};

}  // namespace

IsoSteps GetIsoFactors(BodyType body)
{
    // The steps are returned as a pointer and a length into the row. This holds because the
    // initializer lists live as long as kIsoFactors, which has static storage; a table built
    // inside the function would leave the result dangling.
    for (const IsoFactors& factors : kIsoFactors)
        if (std::ranges::count(factors.bodies, body) != 0)
            return {{factors.steps.begin(), factors.steps.size()}, factors.above, Unchanged{}};
    // A body in no row gets a default IsoSteps, which has to be told apart from a row that was
    // found.
    return {};
}

bool UseEmptyIsoFactors(float& gain)
{
    // The log line carries this fixed name and not that of the function, so search for the name
    // when tracing the message back here.
    Vyk::LogDebugFmt("{}: the table is empty", "CameraBodyCalibrated::GetCoeffScales");
    // Overwrites whatever the caller had in gain, since 1 leaves pixel values as they are when
    // multiplied.
    gain = 1;
    return true;
}
