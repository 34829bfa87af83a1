/*
 * Builds the settings of the Sony bodies at compile time and serves them as two spans over one
 * table. Preset, crop and ISO step tables come first, templates without type or name refer to
 * them, and the body table completes those templates through SameAs or spells an entry out. Two
 * bodies also carry a rule that lowers the recorded black level by an amount that depends on ISO
 * speed, both through one helper. The first table entry has a getter of its own and the other
 * getter skips it, so the head of the table must keep its place.
 */
#include "Cameras/Bodies/BuiltInBodies.h"
#include "Cameras/IsoSpeed.h"

#include <algorithm>

namespace
{

using enum StringPresetID;

// Used by the A100 entry and the kA290 template, so a change also reaches the A290, A350, A380 and
// A390. The third figure is signed, as in the -15 of Cloudy, and keeps its default where it is
// left out.
constexpr CameraPreset kA100Presets[] = {{Daylight, 5200},       {Cloudy, 6000, -15}, {Tungsten, 3200, 25},
                                         {Fluo, 4000, 30},       {Flash, 6000},       {Shade, 7000, 15},
                                         {Underwater, 15000, 50}};
// Shared by the kA200 and kA300 templates and the A700 entry; Flash has a third figure of 10 here.
constexpr CameraPreset kA200Presets[] = {{Daylight, 5200},       {Cloudy, 6000},    {Tungsten, 3200},
                                         {Fluo, 4000},           {Flash, 6000, 10}, {Shade, 7000},
                                         {Underwater, 15000, 50}};
// Shared by kA450, kNEX3 and the A500 entry, each of which pairs it with kA450FidelityPresets.
constexpr CameraPreset kA450Presets[] = {{Daylight, 5200},       {Cloudy, 6000}, {Tungsten, 3200},
                                         {Fluo, 4000},           {Flash, 6100},  {Shade, 7000},
                                         {Underwater, 15000, 50}};
// Differs from kA450Presets in the third figure of Flash, 10; the temperatures must be changed in
// both tables to stay equal.
constexpr CameraPreset kA450FidelityPresets[] = {{Daylight, 5200},       {Cloudy, 6000},    {Tungsten, 3200},
                                                 {Fluo, 4000},           {Flash, 6100, 10}, {Shade, 7000},
                                                 {Underwater, 15000, 50}};
// Used by the kA580 template and the NEX5N entry, together with the fidelity list that follows.
constexpr CameraPreset kA580Presets[] = {{Daylight, 5300},       {Cloudy, 6000}, {Tungsten, 2800},
                                         {Flash, 6500},          {Fluo, 4000},   {Shade, 8000},
                                         {Underwater, 15000, 50}};
// Cloudy is 6100 here against 6000 in kA580Presets, and Shade 7500 against 8000, so the two lists
// cannot be merged.
constexpr CameraPreset kA580FidelityPresets[] = {{Daylight, 5300},       {Cloudy, 6100}, {Tungsten, 2800},
                                                 {Flash, 6500},          {Fluo, 4000},   {Shade, 7500},
                                                 {Underwater, 15000, 50}};
// Serves the kA850 template and also the A33 entry, which adds a fidelity list of its own.
constexpr CameraPreset kA850Presets[] = {{Daylight, 5300},       {Cloudy, 6100}, {Tungsten, 2800},
                                         {Fluo, 4000},           {Flash, 6500},  {Shade, 7500},
                                         {Underwater, 15000, 50}};
// Used by the kNEX3N template and the RX100 and A37 entries, none of which names a separate
// fidelity list.
constexpr CameraPreset kNEX3NPresets[] = {{Daylight, 5200},       {Cloudy, 5400}, {Tungsten, 2850},
                                          {Flash, 6000},          {Fluo, 4000},   {Shade, 8000},
                                          {Underwater, 15000, 50}};
// Splits fluorescent light into four presets from 3000 to 5000, where the other Sony lists but
// kA57Presets have a single Fluo at 4000.
constexpr CameraPreset kNEX7Presets[] = {{Daylight, 5300},          {Cloudy, 6100},    {Tungsten, 2800},
                                         {CoolWhiteFluo, 4000},     {Flash, 6500},     {Shade, 7500},
                                         {WarmWhiteFluo, 3000, -2}, {WhiteFluo, 3700}, {DayWhiteFluo, 5000},
                                         {Underwater, 15000, 50}};
// Equals kNEX7Presets but for the 10 on Flash.
constexpr CameraPreset kNEX7FidelityPresets[] = {
    {Daylight, 5300},     {Cloudy, 6100},         {Tungsten, 2800},          {CoolWhiteFluo, 4000},
    {Flash, 6500, 10},    {Shade, 7500},          {WarmWhiteFluo, 3000, -2}, {WhiteFluo, 3700},
    {DayWhiteFluo, 5000}, {Underwater, 15000, 50}};
// Equals kA850Presets, which the A33 uses as its main list, but for the 10 on Flash.
constexpr CameraPreset kA33FidelityPresets[] = {{Daylight, 5300},       {Cloudy, 6100},    {Tungsten, 2800},
                                                {Fluo, 4000},           {Flash, 6500, 10}, {Shade, 7500},
                                                {Underwater, 15000, 50}};
// Has the figures of kNEX3NPresets with Fluo ahead of Flash, so replacing one with the other would
// change the order of the presets.
constexpr CameraPreset kA35Presets[] = {{Daylight, 5200},       {Cloudy, 5400}, {Tungsten, 2850},
                                        {Fluo, 4000},           {Flash, 6000},  {Shade, 8000},
                                        {Underwater, 15000, 50}};
constexpr CameraPreset kA55Presets[] = {{Daylight, 5200},       {Cloudy, 6000}, {Tungsten, 2850},
                                        {Fluo, 4000},           {Flash, 6100},  {Shade, 8000},
                                        {Underwater, 15000, 50}};
// Equals kA55Presets but for the 10 on Flash.
constexpr CameraPreset kA55FidelityPresets[] = {{Daylight, 5200},       {Cloudy, 6000},    {Tungsten, 2850},
                                                {Fluo, 4000},           {Flash, 6100, 10}, {Shade, 8000},
                                                {Underwater, 15000, 50}};
constexpr CameraPreset kA57Presets[] = {{Daylight, 5200},       {Cloudy, 5400},    {Tungsten, 2850},
                                        {CoolWhiteFluo, 4000},  {Flash, 6000},     {Shade, 8000},
                                        {WarmWhiteFluo, 3000},  {WhiteFluo, 3700}, {DayWhiteFluo, 5000},
                                        {Underwater, 15000, 50}};

// Limits are inclusive, and the entries give 1 past the last one: ISO 80 gives 0.55, ISO 100 gives
// 0.64 and ISO 125 gives 1.
constexpr IsoStep kRX100IIFactors[] = {{80, 0.55F}, {100, 0.64F}};
// ISO 50 to 80 give 0.5 and ISO 100 gives the 1 set in the entries.
constexpr IsoStep kA7Factors[] = {{80, 0.5F}};
// The limit of 99 takes in all speeds below 100 and leaves ISO 100 itself at 1. Many templates and
// entries share this table, from the A6600 to the RX1R II, so a body with other needs should get
// its own table.
constexpr IsoStep kA7IIIFactors[] = {{99, 0.5F}};
constexpr IsoStep kA7CRSaturation[] = {{20000, 32766}, {40000, 32765}, {51200, 32764}};
// The figure alternates between 31152 and 28000, and speeds not listed take the next limit: ISO
// 250 uses the 320 step and gets 28000, ISO 640 uses the 800 step and gets 31152, ISO 1600 uses
// the 3200 step and gets 28000. Past 3200 the entry returns to 31152.
constexpr IsoStep kA7RSaturation[] = {{100, 31152}, {160, 28000}, {200, 31152}, {320, 28000},
                                      {400, 31152}, {500, 28000}, {800, 31152}, {3200, 28000}};
// ISO 80 and 160 drop to about 21360 while the speeds around them stay at 32766. ISO 100 is
// covered by the 125 step, and ISO 200 by the figure past the table.
constexpr IsoStep kA7RIVSaturation[] = {{64, 32766}, {80, 21363}, {125, 32766}, {160, 21365}};
// The figure sinks from 32753 to 31605 at ISO 32000 and then jumps back: ISO 40000 falls in the
// long last step and gets 32745.
constexpr IsoStep kA7SIIISaturation[] = {{3200, 32753},  {4000, 32751},  {5000, 32753},  {6400, 32750},
                                         {8000, 32746},  {10000, 32743}, {12800, 32656}, {16000, 32520},
                                         {20000, 32272}, {25600, 31950}, {32000, 31605}, {320000, 32745}};
// ISO 400 gives 32600 and ISO 800 already gives the 32760 of the A100 entry.
constexpr IsoStep kA100Saturation[] = {{799, 32600}};
// ISO 400 has no step and takes the 18 of the 800 step; speeds past 1600 give the 80 set in kA200.
constexpr IsoStep kA200BlackLevel[] = {{100, 6}, {200, 10}, {800, 18}, {1600, 50}};
// Shared by the kA850 template and the A700 entry: ISO 160 gives 0.63, ISO 200 gives 1.
constexpr IsoStep kA700Factors[] = {{160, 0.63F}};
// Rises slowly from 1024: ISO 1600 uses the 2000 step and gets 1035, ISO 6400 lies past the table
// and gets the 1060 set in kA850.
constexpr IsoStep kA850BlackLevel[] = {{1000, 1024}, {1250, 1030}, {2000, 1035}, {3200, 1040}, {5000, 1048}};
constexpr IsoStep kNEX7Factors[] = {{99, 0.65F}};
constexpr IsoStep kRX100VIFactors[] = {{100, 0.63F}};
// Stops at 80, so ISO 100 gives 1 here, whereas kRX100IIFactors still gives 0.64 there.
constexpr IsoStep kRX10IIFactors[] = {{80, 0.64F}};
constexpr IsoStep kA99Factors[] = {{80, 0.65F}};
// The figure swings with each third of a stop, such as 32365 at 100, 21822 at 125 and 27156 at
// 160, so a dropped step would hand a speed its neighbour's quite different figure. The swing ends
// at ISO 4000, with 32752.
constexpr IsoStep kA99IISaturation[] = {
    {80, 32753},   {100, 32365},  {125, 21822},  {160, 27156},  {200, 32336},  {250, 21753},
    {320, 27107},  {400, 32324},  {500, 21712},  {640, 27035},  {800, 32286},  {1000, 21604},
    {1250, 26878}, {1600, 32224}, {2000, 21527}, {2500, 26766}, {3200, 32132}, {4000, 32752}};
constexpr IsoStep kA99IIFactors[] = {{80, 0.4F}};

// Crops for two smaller image sizes, the second half the first. Both have the same margins, which
// are not those of the A7 entry's own jpegCrop; the A7 II shares this table.
constexpr SizeCrop kA7Crops[] = {{3968, 2648, {12, 12, 20, 12}}, {1984, 1324, {12, 12, 20, 12}}};
constexpr SizeCrop kA7RCrops[] = {{4832, 3224, {12, 12, 20, 12}}, {2416, 1612, {12, 12, 20, 12}}};
constexpr SizeCrop kA7SCrops[] = {{2816, 1872, {12, 12, 36, 12}}, {1408, 936, {12, 12, 36, 12}}};
constexpr SizeCrop kA850Crops[] = {{4032, 2672, {12, 8, 36, 8}}, {2016, 1336, {12, 8, 36, 8}}};
// Matches the sizes of kA7Crops but not its margins, 14 and 18 in place of 12 and 20, so the
// tables are not interchangeable.
constexpr SizeCrop kA99Crops[] = {{3968, 2648, {14, 12, 18, 12}}, {1984, 1324, {14, 12, 18, 12}}};

// Amounts to subtract from the black level: nothing up to ISO 3199, 30 from 3200 to 6400, 40 up to
// 9999, and the 60 given by the rule from 10000 on.
constexpr IsoStep kRX100VIExcess[] = {{3199, 0}, {6400, 30}, {9999, 40}};
// The limits 3999 and 7999 single out ISO 4000 and 8000. ISO 4000 gives 30, 5000 gives 0, 6400
// gives 50, 8000 gives 60, and 10000 takes the 50 given by the rule.
constexpr IsoStep kRX10IVExcess[] = {{3999, 0}, {4000, 30}, {6399, 0}, {7999, 50}, {8000, 60}};
// Ends at 79, so ISO 80 already gives 1, unlike with kA7Factors, where 80 still gives 0.5.
constexpr IsoStep kA7SIIIFactors[] = {{79, 0.5F}};
constexpr IsoStep kRX100VIIFactors[] = {{99, 0.55F}};
// The limit of 124 takes in ISO 100, which gets 0.55; ISO 125 is the first full speed to give 1.
constexpr IsoStep kZV1Factors[] = {{124, 0.55F}};

/// The recorded black level is too high by an amount that changes with the ISO speed.
bool SubtractExcess(const IsoSteps& excess, const VYKExif& exif, std::uint16_t& level)
{
    // The result may be empty, as both callers pass std::nullopt as the last value of their steps.
    const auto found = excess.At(ReadIsoSpeed(exif));
    // The clamp comes before the cast because converting a negative float to an unsigned type is
    // undefined. A level of 800 with an excess of 30 becomes 770; a level of 20 becomes 0.
    if (found) level = static_cast<std::uint16_t>(std::max(static_cast<float>(level) - *found, 0.0F));
    // False tells the caller that no step was found and that the level is as it came in.
    return found.has_value();
}

// Binds one body's steps to the shared helper, since blackLevelRule holds a function and has no
// room for a table. The channel is unnamed because the same amount comes off whichever channel is
// asked for.
bool CorrectRX100VIBlackLevel(const VYKExif& exif, unsigned, std::uint16_t& level)
{
    return SubtractExcess({kRX100VIExcess, 60, std::nullopt}, exif, level);
}

// Same shape as the RX100 VI rule, with steps that rise and fall, so the amounts for the two
// bodies cannot be exchanged.
bool CorrectRX10IVBlackLevel(const VYKExif& exif, unsigned, std::uint16_t& level)
{
    return SubtractExcess({kRX10IVExcess, 50, std::nullopt}, exif, level);
}

// Completed by SameAs for the RX100 II and the RX10.
constexpr CameraBodySettings kRX100II{.jpegCrop = {12, 12, 20, 12},
                                      .saturation = 31152,
                                      .coefficient = {kRX100IIFactors, 1, 1},
                                      .evBiasToFidelity = 0.5F};

// Covers the A5100 and A6000, and differs from kA6300 in saturation alone.
constexpr CameraBodySettings kA5100{.jpegCrop = {12, 12, 36, 12},
                                    .saturation = 31151,
                                    .evBiasToFidelity = 1,
                                    .referenceNumber = 28,
                                    .mustBeProperlyLinearized = true};

// Leaves out jpegCrop, which keeps its default. Besides the A6100 and A6400 it feeds kA6600, so an
// edit here carries over to that body too.
constexpr CameraBodySettings kA6100{
    .saturation = 32600, .evBiasToFidelity = 1.05F, .referenceNumber = 28, .mustBeProperlyLinearized = true};

constexpr CameraBodySettings kA6300{.jpegCrop = {12, 12, 36, 12},
                                    .saturation = 32600,
                                    .evBiasToFidelity = 1,
                                    .referenceNumber = 28,
                                    .mustBeProperlyLinearized = true};

// Used for the A6700 and the FX30. Unchanged{} as the last value of the coefficient, where older
// templates such as kA7III have 1, makes the two forms behave differently, so keep it when
// copying.
constexpr CameraBodySettings kA6700{.saturation = 32745,
                                    .coefficient = {kA7IIIFactors, 1, Unchanged{}},
                                    .evBiasToFidelity = 0.95F,
                                    .referenceNumber = 74,
                                    .mustBeProperlyLinearized = true};

// Covers the A1, A7 IV and A7C II; kA7CR differs from it in saturation alone, which goes by ISO
// speed there.
constexpr CameraBodySettings kA1{.saturation = 32766,
                                 .coefficient = {kA7IIIFactors, 1, Unchanged{}},
                                 .evBiasToFidelity = 0.95F,
                                 .referenceNumber = 79,
                                 .mustBeProperlyLinearized = true};

// Names no saturation, so the default of CameraBodySettings applies to the A7 III and A7C.
constexpr CameraBodySettings kA7III{.coefficient = {kA7IIIFactors, 1, 1},
                                    .evBiasToFidelity = 0.9F,
                                    .referenceNumber = 76,
                                    .mustBeProperlyLinearized = true};

constexpr CameraBodySettings kA7CR{.saturation = {kA7CRSaturation, 32762, 32766},
                                   .coefficient = {kA7IIIFactors, 1, Unchanged{}},
                                   .evBiasToFidelity = 0.95F,
                                   .referenceNumber = 79,
                                   .mustBeProperlyLinearized = true};

// Like kA7III but for evBiasToFidelity and referenceNumber, and also without a saturation.
constexpr CameraBodySettings kA7RIII{.coefficient = {kA7IIIFactors, 1, 1},
                                     .evBiasToFidelity = 0.7F,
                                     .referenceNumber = 64,
                                     .mustBeProperlyLinearized = true};

// Serves the A7R IV and its A variant alike, so neither can be tuned here without the other.
constexpr CameraBodySettings kA7RIV{.saturation = {kA7RIVSaturation, 32766, 32766},
                                    .coefficient = {kA7IIIFactors, 1, Unchanged{}},
                                    .evBiasToFidelity = 0.95F,
                                    .referenceNumber = 74,
                                    .mustBeProperlyLinearized = true};

// For the A7S and A7S II. The sizes in kA7SCrops have margins of 12 and 36 where jpegCrop has 8
// and 40, so a change to one crop does not carry over to the other.
constexpr CameraBodySettings kA7S{.jpegCrop = {8, 8, 40, 8},
                                  .cropsBySize = kA7SCrops,
                                  .recordedCrop = CameraBodySettings::Ignored,
                                  .saturation = 31152,
                                  .coefficient = {kA7Factors, 1, 1},
                                  .evBiasToFidelity = 1,
                                  .referenceNumber = 44,
                                  .mustBeProperlyLinearized = true};

// Reaches beyond the A7S III to the FX3 and the ZV-E1.
constexpr CameraBodySettings kA7SIII{.jpegCrop = {9, 12, 39, 4},
                                     .saturation = {kA7SIIISaturation, 32753, 32753},
                                     .coefficient = {kA7SIIIFactors, 1, Unchanged{}},
                                     .evBiasToFidelity = 0.9F,
                                     .referenceNumber = 75,
                                     .mustBeProperlyLinearized = true};

constexpr CameraBodySettings kA9{.jpegCrop = {12, 12, 36, 12},
                                 .saturation = 32761,
                                 .coefficient = {kA7Factors, 1, 1},
                                 .evBiasToFidelity = 0.95F,
                                 .referenceNumber = 59,
                                 .mustBeProperlyLinearized = true};

// For the A200 and A230. Its black level comes from kA200BlackLevel, with 80 past ISO 1600.
constexpr CameraBodySettings kA200{.presets = kA200Presets,
                                   .colors = kAlwaysDaylight,
                                   .fidelityColors = {3600, 4600},
                                   .jpegCrop = {4, 4, 4, 12},
                                   .blackLevel = IsoSteps{kA200BlackLevel, 80, 10},
                                   .saturation = 32747,
                                   .evBiasToFidelity = 0.55F,
                                   .referenceNumber = 29};

// For the A290, A350, A380 and A390. Both colour settings name kTungstenAndFluo, so presets other
// than Tungsten and Fluo take the daylight colours.
constexpr CameraBodySettings kA290{.presets = kA100Presets,
                                   .colors = ColorTransition{0, 0, 7, kTungstenAndFluo},
                                   .fidelityColors = {3800, 4500, 7, kTungstenAndFluo},
                                   .jpegCrop = {4, 4, 4, 12},
                                   .evBiasToFidelity = 0.5F,
                                   .referenceNumber = 29};

// Equals kA200 but for its saturation of 32750 and the absence of black level steps, which is why
// the two are kept apart.
constexpr CameraBodySettings kA300{.presets = kA200Presets,
                                   .colors = kAlwaysDaylight,
                                   .fidelityColors = {3600, 4600},
                                   .jpegCrop = {4, 4, 4, 12},
                                   .saturation = 32750,
                                   .evBiasToFidelity = 0.55F,
                                   .referenceNumber = 29};

// For the A450 and A550; the A500 is spelled out in the table because its crop differs.
constexpr CameraBodySettings kA450{.presets = kA450Presets,
                                   .fidelityPresets = kA450FidelityPresets,
                                   .colors = kAlwaysDaylight,
                                   .fidelityColors = {3600, 4600},
                                   .jpegCrop = {9, 8, 7, 8},
                                   .saturation = 31152,
                                   .evBiasToFidelity = 1,
                                   .referenceNumber = 28};

// For the A580 and NEX-C3; the NEX-5N entry repeats these settings with another crop, so shared
// figures have to be changed in both places.
constexpr CameraBodySettings kA580{.presets = kA580Presets,
                                   .fidelityPresets = kA580FidelityPresets,
                                   .colors = kAlwaysDaylight,
                                   .fidelityColors = {3400, 4650},
                                   .jpegCrop = {9, 8, 7, 8},
                                   .saturation = 31152,
                                   .evBiasToFidelity = 1,
                                   .referenceNumber = 28};

// For the A850 and A900. The main colours are those of daylight throughout, and just the fidelity
// colours tell Tungsten and Fluo apart.
constexpr CameraBodySettings kA850{.presets = kA850Presets,
                                   .colors = kAlwaysDaylight,
                                   .fidelityColors = {3800, 4500, 7, kTungstenAndFluo},
                                   .jpegCrop = {12, 8, 20, 8},
                                   .cropsBySize = kA850Crops,
                                   .recordedCrop = CameraBodySettings::Ignored,
                                   .blackLevel = IsoSteps{kA850BlackLevel, 1060, 1024},
                                   .coefficient = {kA700Factors, 1, 1},
                                   .evBiasToFidelity = 0.7F,
                                   .referenceNumber = 36};

// Equals kA450 but for a saturation of 32720.
constexpr CameraBodySettings kNEX3{.presets = kA450Presets,
                                   .fidelityPresets = kA450FidelityPresets,
                                   .colors = kAlwaysDaylight,
                                   .fidelityColors = {3600, 4600},
                                   .jpegCrop = {9, 8, 7, 8},
                                   .saturation = 32720,
                                   .evBiasToFidelity = 1,
                                   .referenceNumber = 28};

constexpr CameraBodySettings kNEX3N{.presets = kNEX3NPresets,
                                    .colors = ColorTransition{3400, 4650},
                                    .jpegCrop = {3, 6, 13, 6},
                                    .saturation = 29715,
                                    .evBiasToFidelity = 1,
                                    .referenceNumber = 28};

// Gives no presets or colours, so the NEX-5T, NEX-5R and NEX-6 keep the defaults for both.
constexpr CameraBodySettings kNEX5T{
    .jpegCrop = {4, 6, 12, 6}, .saturation = 31152, .evBiasToFidelity = 1, .referenceNumber = 28};

// Also serves the A65 and A77, so its presets are not confined to the NEX-7.
constexpr CameraBodySettings kNEX7{.presets = kNEX7Presets,
                                   .fidelityPresets = kNEX7FidelityPresets,
                                   .colors = ColorTransition{3400, 4650},
                                   .jpegCrop = {12, 12, 36, 12},
                                   .saturation = 32736,
                                   .coefficient = {kNEX7Factors, 1, 1},
                                   .evBiasToFidelity = 1,
                                   .referenceNumber = 28};

constexpr CameraBodySettings kRX1{.jpegCrop = {12, 12, 36, 12},
                                  .saturation = 31152,
                                  .coefficient = {kA7Factors, 1, 1},
                                  .evBiasToFidelity = 0.95F};

// Equals kRX100II with mustBeProperlyLinearized added, for the RX100 III to V and the V A.
constexpr CameraBodySettings kRX100III{.jpegCrop = {12, 12, 20, 12},
                                       .saturation = 31152,
                                       .coefficient = {kRX100IIFactors, 1, 1},
                                       .evBiasToFidelity = 0.5F,
                                       .mustBeProperlyLinearized = true};

constexpr CameraBodySettings kRX100VII{.jpegCrop = {12, 12, 20, 12},
                                       .saturation = 31152,
                                       .coefficient = {kRX100VIIFactors, 1, Unchanged{}},
                                       .evBiasToFidelity = 0.5F,
                                       .mustBeProperlyLinearized = true};

// For the RX10 II and III; the RX10 IV repeats these figures in the table because it adds a black
// level rule.
constexpr CameraBodySettings kRX10II{.jpegCrop = {12, 12, 20, 12},
                                     .saturation = 31152,
                                     .coefficient = {kRX10IIFactors, 1, 1},
                                     .evBiasToFidelity = 0.25F};

// Takes all but the coefficient from kA6100, so later edits to that template are inherited. The
// base must be defined first, since this is evaluated at compile time.
constexpr CameraBodySettings kA6600 = WithGain(kA6100, {kA7IIIFactors, 1, Unchanged{}});
// Differs from kRX100VII in where the factor of 0.55 ends: ISO 100 still gets it here and gets 1
// there.
constexpr CameraBodySettings kZV1 = WithGain(kRX100VII, {kZV1Factors, 1, Unchanged{}});

// The RX100 II must stay the first entry, as the getters below split the table by position. Names
// do not identify a body, since ILCE-7M3, ILCE-7M4 and ILCE-7RM5 each occur under two or more
// types; the type does. An edit to a template changes each body made from it, so a body that
// departs from its template needs an entry or template of its own.
constexpr CameraBodySettings kBodies[] = {
    SameAs(kRX100II, SonyRX100II, "DSC-RX100M2"),
    {.type = SonyA3000,
     .name = "ILCE-3000",
     .jpegCrop = {6, 12, 42, 12},
     .saturation = 31152,
     .evBiasToFidelity = 1,
     .referenceNumber = 28},
    {.type = SonyA5000,
     .name = "ILCE-5000",
     .jpegCrop = {8, 12, 40, 12},
     .saturation = 31152,
     .evBiasToFidelity = 1,
     .referenceNumber = 28},
    SameAs(kA5100, SonyA5100, "ILCE-5100"),
    SameAs(kA5100, SonyA6000, "ILCE-6000"),
    SameAs(kA6100, SonyA6100, "ILCE-6100"),
    SameAs(kA6300, SonyA6300, "ILCE-6300"),
    SameAs(kA6100, SonyA6400, "ILCE-6400"),
    SameAs(kA6300, SonyA6500, "ILCE-6500"),
    SameAs(kA6600, SonyA6600, "ILCE-6600"),
    SameAs(kA6700, SonyA6700, "ILCE-6700"),
    {.type = SonyA68,
     .name = "ILCA-68",
     .jpegCrop = {8, 8, 40, 8},
     .saturation = 31159,
     .evBiasToFidelity = 0.9F,
     .referenceNumber = 59,
     .mustBeProperlyLinearized = true},
    SameAs(kA1, SonyA1, "ILCE-1"),
    {.type = SonyA7,
     .name = "ILCE-7",
     .jpegCrop = {16, 8, 32, 16},
     .cropsBySize = kA7Crops,
     .recordedCrop = CameraBodySettings::Ignored,
     .saturation = 32736,
     .coefficient = {kA7Factors, 1, 1},
     .evBiasToFidelity = 0.92F,
     .referenceNumber = 44},
    {.type = SonyA77II,
     .name = "ILCA-77M2",
     .jpegCrop = {12, 12, 36, 12},
     .saturation = 31152,
     .evBiasToFidelity = 1,
     .referenceNumber = 28,
     .mustBeProperlyLinearized = true},
    {.type = SonyA7II,
     .name = "ILCE-7M2",
     .jpegCrop = {12, 12, 36, 12},
     .cropsBySize = kA7Crops,
     .recordedCrop = CameraBodySettings::Ignored,
     .saturation = 31152,
     .coefficient = {kA7Factors, 1, 1},
     .evBiasToFidelity = 0.8F,
     .referenceNumber = 44,
     .mustBeProperlyLinearized = true},
    SameAs(kA7III, SonyA7III, "ILCE-7M3"),
    SameAs(kA1, SonyA7IV, "ILCE-7M4"),
    SameAs(kA7III, SonyA7C, "ILCE-7M3"),
    SameAs(kA1, SonyA7CII, "ILCE-7M4"),
    SameAs(kA7CR, SonyA7CR, "ILCE-7RM5"),
    {.type = SonyA7R,
     .name = "ILCE-7R",
     .jpegCrop = {4, 4, 28, 4},
     .cropsBySize = kA7RCrops,
     .recordedCrop = CameraBodySettings::Ignored,
     .saturation = {kA7RSaturation, 31152, 31152},
     .coefficient = {kA7IIIFactors, 1, 1},
     .evBiasToFidelity = 1,
     .referenceNumber = 44},
    {.type = SonyA7RII,
     .name = "ILCE-7RM2",
     .jpegCrop = {8, 8, 40, 8},
     .saturation = 31152,
     .coefficient = {kA7IIIFactors, 1, 1},
     .evBiasToFidelity = 1,
     .referenceNumber = 44,
     .mustBeProperlyLinearized = true},
    SameAs(kA7RIII, SonyA7RIII, "ILCE-7RM3"),
    SameAs(kA7RIII, SonyA7RIIIA, "ILCE-7RM3A"),
    SameAs(kA7RIV, SonyA7RIV, "ILCE-7RM4"),
    SameAs(kA7RIV, SonyA7RIVA, "ILCE-7RM4A"),
    SameAs(kA7CR, SonyA7RV, "ILCE-7RM5"),
    SameAs(kA7S, SonyA7S, "ILCE-7S"),
    SameAs(kA7S, SonyA7SII, "ILCE-7SM2"),
    SameAs(kA7SIII, SonyA7SIII, "ILCE-7SM3"),
    SameAs(kA9, SonyA9, "ILCE-9"),
    SameAs(kA9, SonyA9Mk2, "ILCE-9M2"),
    {.type = SonyA100,
     .name = "Sony A100",
     .presets = kA100Presets,
     .colors = ColorTransition{0, 0, 6, kTungstenAndFluo},
     .fidelityColors = {3800, 4500, 6, kTungstenAndFluo},
     .jpegCrop = {3, 3, 5, 13},
     .saturation = {kA100Saturation, 32760, std::nullopt},
     .referenceNumber = 14},
    SameAs(kA200, SonyA200, "Sony A200"),
    SameAs(kA200, SonyA230, "Sony A230"),
    SameAs(kA290, SonyA290, "Sony A290"),
    SameAs(kA300, SonyA300, "Sony A300"),
    SameAs(kA300, SonyA330, "Sony A330"),
    SameAs(kA290, SonyA350, "Sony A350"),
    SameAs(kA290, SonyA380, "Sony A380"),
    SameAs(kA290, SonyA390, "Sony A390"),
    SameAs(kA450, SonyA450, "Sony A450"),
    {.type = SonyA500,
     .name = "Sony A500",
     .presets = kA450Presets,
     .fidelityPresets = kA450FidelityPresets,
     .colors = kAlwaysDaylight,
     .fidelityColors = {3600, 4600},
     .jpegCrop = {9, 6, 7, 4},
     .saturation = 31152,
     .evBiasToFidelity = 1,
     .referenceNumber = 28},
    SameAs(kA450, SonyA550, "Sony A550"),
    SameAs(kA580, SonyA580, "Sony A580"),
    {.type = SonyA700,
     .name = "Sony A700",
     .presets = kA200Presets,
     .colors = kAlwaysDaylight,
     .fidelityColors = {3800, 4500, 7, kTungstenAndFluo},
     .jpegCrop = {4, 4, 12, 4},
     .blackLevel = 1024,
     .coefficient = {kA700Factors, 1, 1},
     .evBiasToFidelity = 0.8F,
     .referenceNumber = 28},
    SameAs(kA850, SonyA850, "DSLR-A850"),
    SameAs(kA850, SonyA900, "DSLR-A900"),
    SameAs(kA7SIII, SonyFX3, "ILME-FX3"),
    SameAs(kA6700, SonyFX30, "ILME-FX30"),
    SameAs(kNEX3, SonyNEX3, "Sony NEX3"),
    SameAs(kNEX3N, SonyNEX3N, "Sony NEX3N"),
    SameAs(kNEX3, SonyNEX5, "Sony NEX5"),
    SameAs(kNEX5T, SonyNEX5T, "Sony NEX5T"),
    SameAs(kNEX5T, SonyNEX6, "Sony NEX6"),
    SameAs(kNEX7, SonyNEX7, "Sony NEX7"),
    {.type = SonyNEX5N,
     .name = "Sony NEX5N",
     .presets = kA580Presets,
     .fidelityPresets = kA580FidelityPresets,
     .colors = kAlwaysDaylight,
     .fidelityColors = {3400, 4650},
     .jpegCrop = {4, 6, 12, 6},
     .saturation = 31152,
     .evBiasToFidelity = 1,
     .referenceNumber = 28},
    SameAs(kNEX5T, SonyNEX5R, "Sony NEX5R"),
    SameAs(kA580, SonyNEXC3, "Sony NEXC3"),
    SameAs(kNEX3N, SonyNEXF3, "Sony NEXF3"),
    SameAs(kRX1, SonyRX1, "DSC-RX1"),
    SameAs(kRX100II, SonyRX10, "DSC-RX10"),
    {.type = SonyRX100,
     .name = "Sony RX100",
     .presets = kNEX3NPresets,
     .colors = ColorTransition{3400, 4650},
     .jpegCrop = {12, 12, 20, 12},
     .saturation = 31152,
     .coefficient = {kRX100IIFactors, 1, 1},
     .evBiasToFidelity = 0.5F,
     .referenceNumber = 28},
    SameAs(kRX100III, SonyRX100III, "DSC-RX100M3"),
    SameAs(kRX100III, SonyRX100IV, "DSC-RX100M4"),
    SameAs(kRX100III, SonyRX100V, "DSC-RX100M5"),
    SameAs(kRX100III, SonyRX100VA, "DSC-RX100M5A"),
    {.type = SonyRX100VI,
     .name = "DSC-RX100M6",
     .jpegCrop = {12, 12, 20, 12},
     .blackLevelRule = &CorrectRX100VIBlackLevel,
     .saturation = 31152,
     .coefficient = {kRX100VIFactors, 1, 1},
     .evBiasToFidelity = 0.5F,
     .mustBeProperlyLinearized = true},
    SameAs(kRX100VII, SonyRX100VII, "DSC-RX100M7"),
    SameAs(kRX10II, SonyRX10II, "DSC-RX10M2"),
    SameAs(kRX10II, SonyRX10III, "DSC-RX10M3"),
    {.type = SonyRX10IV,
     .name = "DSC-RX10M4",
     .jpegCrop = {12, 12, 20, 12},
     .blackLevelRule = &CorrectRX10IVBlackLevel,
     .saturation = 31152,
     .coefficient = {kRX10IIFactors, 1, 1},
     .evBiasToFidelity = 0.25F},
    SameAs(kRX1, SonyRX1R, "DSC-RX1R"),
    {.type = SonyRX1RII,
     .name = "DSC-RX1RM2",
     .jpegCrop = {8, 8, 40, 8},
     .saturation = 31152,
     .coefficient = {kA7IIIFactors, 1, 1},
     .evBiasToFidelity = 1,
     .referenceNumber = 61,
     .mustBeProperlyLinearized = true},
    {.type = SonyA33,
     .name = "SLT-A33",
     .presets = kA850Presets,
     .fidelityPresets = kA33FidelityPresets,
     .jpegCrop = {9, 8, 7, 8},
     .saturation = 31152,
     .evBiasToFidelity = 1,
     .referenceNumber = 28},
    {.type = SonyA35,
     .name = "SLT-A35",
     .presets = kA35Presets,
     .jpegCrop = {9, 8, 7, 8},
     .saturation = 31152,
     .evBiasToFidelity = 1,
     .referenceNumber = 28},
    {.type = SonyA37,
     .name = "SLT-A37",
     .presets = kNEX3NPresets,
     .jpegCrop = {4, 6, 12, 6},
     .saturation = 32736,
     .evBiasToFidelity = 1,
     .referenceNumber = 28},
    {.type = SonyA55,
     .name = "SLT-A55V",
     .presets = kA55Presets,
     .fidelityPresets = kA55FidelityPresets,
     .colors = kAlwaysDaylight,
     .fidelityColors = {3400, 4650},
     .jpegCrop = {9, 8, 7, 8},
     .saturation = 31152,
     .evBiasToFidelity = 1,
     .referenceNumber = 28},
    {.type = SonyA57,
     .name = "SLT-A57",
     .presets = kA57Presets,
     .jpegCrop = {4, 6, 12, 6},
     .saturation = 32600,
     .evBiasToFidelity = 1,
     .referenceNumber = 28},
    {.type = SonyA58,
     .name = "SLT-A58",
     .jpegCrop = {8, 11, 40, 13},
     .saturation = 31152,
     .evBiasToFidelity = 1,
     .referenceNumber = 28},
    SameAs(kNEX7, SonyA65, "SLT-A65"),
    SameAs(kNEX7, SonyA77, "SLT-A77V"),
    {.type = SonyA99,
     .name = "SLT-A99V",
     .jpegCrop = {14, 12, 34, 12},
     .cropsBySize = kA99Crops,
     .saturation = 32736,
     .coefficient = {kA99Factors, 1, 1},
     .evBiasToFidelity = 1,
     .referenceNumber = 44},
    {.type = SonyA99II,
     .name = "ILCA-99M2",
     .jpegCrop = {8, 8, 40, 8},
     .saturation = {kA99IISaturation, 32753, 32336},
     .coefficient = {kA99IIFactors, 1, 1},
     .evBiasToFidelity = 0.95F,
     .referenceNumber = 61,
     .mustBeProperlyLinearized = true},
    SameAs(kZV1, SonyZV1, "ZV-1"),
    {.type = SonyZVE10,
     .name = "ZV-E10",
     .saturation = 32600,
     .evBiasToFidelity = 1.05F,
     .mustBeProperlyLinearized = true},
    SameAs(kA7SIII, SonyZVE1, "ZV-E1"),
    SameAs(kZV1, SonyZV1II, "ZV-1M2"),
};

}  // namespace

// Picks the body by position and not by type, so an entry put ahead of it would be returned in its
// place.
std::span<const CameraBodySettings> GetSonyRX100IIBodies() { return std::span(kBodies).first(1); }

// Starts at the second entry, so that the two spans do not overlap and together cover the table;
// new bodies belong after the first entry to be found here.
std::span<const CameraBodySettings> GetSonyBodies() { return std::span(kBodies).subspan(1); }
