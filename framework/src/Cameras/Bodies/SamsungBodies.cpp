/*
 * Supplies the settings of the Samsung bodies as one compile-time table. Entries refer to preset,
 * crop and ISO step tables defined ahead of them, which live as long as the program, as does the
 * span that is returned. One body also needs a rule function, because its black level depends on
 * the channel as well as on ISO speed; the function reads the speed from Exif and looks it up in
 * the steps of that channel. Bodies that differ just in type and name share a template through
 * SameAs.
 */
#include "Cameras/Bodies/BuiltInBodies.h"
#include "Cameras/IsoSpeed.h"

namespace
{

using enum StringPresetID;

constexpr CameraPreset kGX20Presets[] = {{Daylight, 5200},     {Cloudy, 6000},       {Tungsten, 2850},
                                         {DaylightFluo, 4200}, {DayWhiteFluo, 5000}, {WhiteFluo, 6500},
                                         {Flash, 5400},        {Shade, 8000},        {Underwater, 15000, 50}};
constexpr CameraPreset kNX100Presets[] = {{Tungsten, 3000},     {CoolWhiteFluo, 4200},  {Daylight, 5200},
                                          {Flash, 6000},        {Cloudy, 5400},         {DayWhiteFluo, 5000},
                                          {DaylightFluo, 6500}, {Underwater, 15000, 50}};
constexpr CameraPreset kNX100FidelityPresets[] = {
    {Tungsten, 3000}, {CoolWhiteFluo, 4200}, {Daylight, 5200},     {Flash, 5400},
    {Cloudy, 6000},   {DayWhiteFluo, 5000},  {DaylightFluo, 6500}, {Underwater, 15000, 50}};
constexpr CameraPreset kNX1000Presets[] = {{Daylight, 5200},       {Cloudy, 6000}, {Tungsten, 2850},
                                           {Fluo, 4000},           {Flash, 5400},  {Shade, 8000},
                                           {Underwater, 15000, 50}};

// Presets not named here take the daylight colours, so WhiteFluo does too, while DaylightFluo
// takes the colours of the 4000 K light although its own preset says 4200.
constexpr PresetLight kGX20Lights[] = {{Tungsten, Light::Tungsten}, {DaylightFluo, Light::Fluorescent}};

// Limits are inclusive and the EX1 entry adds the value past the last one: ISO 400 gives 0, ISO
// 800 gives 40 and ISO 3200 gives 115.
constexpr IsoStep kEX1BlackLevel[] = {{400, 0}, {800, 40}, {1600, 65}};
constexpr IsoStep kEX1Saturation[] = {{80, 31857},  {100, 31850}, {200, 31834},
                                      {400, 31819}, {800, 31785}, {1600, 31704}};
constexpr IsoStep kEX2BlackLevel[] = {{400, 0}, {800, 12}, {1600, 27}, {3200, 80}};
constexpr IsoStep kEX2Saturation[] = {{400, 32176}, {800, 32208}, {1600, 32112}};
constexpr IsoStep kNX1Saturation[] = {{100, 32166}};
constexpr IsoStep kNX10BlackLevel[] = {{400, 0}, {800, 80}, {1600, 200}};
constexpr IsoStep kNX10Saturation[] = {{100, 30833}, {200, 30837}, {400, 30763}, {800, 30776}};
// The speeds 160, 320 and 640 need steps of their own, since they saturate at 32752 and their
// neighbours near 30700. Without the 160 step, ISO 160 would fall into the 200 step and get 30688.
constexpr IsoStep kNX100Saturation[] = {{100, 30699}, {160, 32752}, {200, 30688}, {320, 32752},
                                        {400, 30615}, {640, 32752}, {800, 30664}};
constexpr IsoStep kNX11Saturation[] = {{100, 30697}, {160, 32752}, {200, 30693}, {320, 32752},
                                       {400, 30638}, {640, 32752}, {800, 30745}};
// Speeds between two limits take the higher limit's figure: ISO 1000 uses the 1250 step and gets
// 12, ISO 3200 uses the 6400 step and gets 90. Past 10000 the entry gives 180.
constexpr IsoStep kNX20BlackLevel[] = {{500, 0},   {640, 5},   {800, 10},  {1250, 12},  {1600, 30},
                                       {2000, 50}, {2500, 60}, {6400, 90}, {10000, 100}};
constexpr IsoStep kNX500Saturation[] = {{100, 31993}, {160, 32250}, {200, 31996}, {400, 32432}};

// Each row is an image size with its crop. The second size is half the first, yet the margins stay
// the same, so they must not be scaled with the image.
constexpr SizeCrop kEX1Crops[] = {{3720, 2780, {14, 16, 58, 28}}, {1860, 1390, {14, 16, 58, 28}}};
// Two full sizes, each followed by its half size with unchanged margins; the two pairs have
// different margins.
constexpr SizeCrop kEX2Crops[] = {{2120, 1526, {29, 21, 107, 17}},
                                  {1060, 763, {29, 21, 107, 17}},
                                  {4208, 3058, {45, 33, 163, 25}},
                                  {2104, 1529, {45, 33, 163, 25}}};

// The 159 limit exists to set ISO 160 apart: speeds below it give 20, 160 itself gives 33, and 200
// drops back to 18. The levels do not rise steadily, so a missing step cannot be interpolated from
// its neighbours.
constexpr IsoStep kNX100RedLevel[] = {{159, 20},   {160, 33},   {200, 18},   {250, 27},   {320, 31},
                                      {400, 25},   {500, 33},   {640, 45},   {800, 128},  {1000, 159},
                                      {1250, 210}, {1600, 266}, {2000, 324}, {2500, 393}, {3200, 489},
                                      {4000, 600}, {5000, 760}};
constexpr IsoStep kNX100GreenLevel[] = {{159, 16},   {160, 26},   {200, 18},   {250, 21},   {320, 36},
                                        {400, 22},   {500, 30},   {640, 41},   {800, 126},  {1000, 149},
                                        {1250, 216}, {1600, 270}, {2000, 333}, {2500, 375}, {3200, 468},
                                        {4000, 571}, {5000, 760}};
constexpr IsoStep kNX100BlueLevel[] = {{159, 20},   {160, 33},   {200, 18},   {250, 26},   {320, 34},
                                       {400, 25},   {500, 34},   {640, 43},   {800, 128},  {1000, 155},
                                       {1250, 212}, {1600, 272}, {2000, 330}, {2500, 388}, {3200, 475},
                                       {4000, 599}, {5000, 760}};

// Ignores the level passed in and replaces it with the table figure for the channel. At ISO 800
// channel 0 gets 128 and channel 1 gets 126. On false the level is left as it was.
bool GetNX100BlackLevel(const VYKExif& exif, unsigned channel, std::uint16_t& level)
{
    // Shared by channels 1 and 3, so both greens stay equal; ISO speeds past 5000 give 896.
    static constexpr IsoSteps kGreen{kNX100GreenLevel, 896, std::nullopt};
    static constexpr IsoSteps kLevels[] = {
        {kNX100RedLevel, 979, std::nullopt}, kGreen, {kNX100BlueLevel, 977, std::nullopt}, kGreen};
    // Must come before the indexing below, which has no bounds check of its own.
    if (channel >= std::size(kLevels)) return false;
    const auto found = kLevels[channel].At(ReadIsoSpeed(exif));
    // The highest figure in these tables is 979, so the cast to 16 bits cannot overflow.
    if (found) level = static_cast<std::uint16_t>(*found);
    return found.has_value();
}

// Template for the NX1000 and NX1100, which SameAs completes with type and name.
constexpr CameraBodySettings kNX1000{.presets = kNX1000Presets,
                                     .jpegCrop = {89, 17, 71, 55},
                                     .recordedCrop = CameraBodySettings::Ignored,
                                     .saturation = 32752,
                                     .evBiasToFidelity = 0.15F,
                                     .referenceNumber = 50};

// Members an entry leaves out keep the defaults of CameraBodySettings, and those it names must
// follow the order of their declaration. Trailing blanks are part of a name, so an exact
// comparison depends on them. In the NX30 entry 4.0F forces a float division, about 0.571, where 4
// / 7 would give 0.
constexpr CameraBodySettings kBodies[] = {
    {.type = SamsungEX1,
     .name = "EX1    ",
     .jpegCrop = {14, 16, 26, 28},
     .cropsBySize = kEX1Crops,
     .recordedCrop = CameraBodySettings::Ignored,
     .blackLevel = IsoSteps{kEX1BlackLevel, 115, 0},
     .saturation = {kEX1Saturation, 31415, 32767},
     .evBiasToFidelity = 0.15F},
    {.type = SamsungEX2,
     .name = "EX2F ",
     .jpegCrop = {45, 33, 131, 25},
     .cropsBySize = kEX2Crops,
     .recordedCrop = CameraBodySettings::Ignored,
     .blackLevel = IsoSteps{kEX2BlackLevel, 100, 0},
     .saturation = {kEX2Saturation, 32232, 32767},
     .evBiasToFidelity = 0.25F},
    {.type = SamsungGX20,
     .name = "SAMSUNG GX20       ",
     .presets = kGX20Presets,
     .colors = kAlwaysDaylight,
     .fidelityColors = {2900, 5200, 9, kGX20Lights},
     .jpegCrop = {8, 8, 184, 24},
     .referenceNumber = 25},
    {.type = SamsungNX1,
     .name = "NX1",
     .jpegCrop = {2, 6, 14, 10},
     .saturation = {kNX1Saturation, 32766, 32766},
     .evBiasToFidelity = 0.45F,
     .referenceNumber = 49,
     .mustBeProperlyLinearized = true},
    {.type = SamsungNX10,
     .name = "NX10           ",
     .jpegCrop = {20, 12, 92, 56},
     .blackLevel = IsoSteps{kNX10BlackLevel, 440, Guess{0}},
     .saturation = {kNX10Saturation, 32752, 32767},
     .evBiasToFidelity = 0.2F,
     .referenceNumber = 48},
    {.type = SamsungNX100,
     .name = "Samsung NX100",
     .presets = kNX100Presets,
     .fidelityPresets = kNX100FidelityPresets,
     .colors = ColorTransition{3025, 3600},
     .twoToneCurves = TemperatureRange{3025, 3600},
     .jpegCrop = {22, 14, 90, 54},
     .blackLevel = IsoSteps{{}, 0, std::nullopt},
     .blackLevelRule = &GetNX100BlackLevel,
     .saturation = {kNX100Saturation, 32752, 30688},
     .evBiasToFidelity = 0.25F,
     .referenceNumber = 48},
    SameAs(kNX1000, SamsungNX1000, "NX1000"),
    {.type = SamsungNX11,
     .name = "NX11           ",
     .jpegCrop = {22, 14, 90, 54},
     .saturation = {kNX11Saturation, 32752, 32767},
     .evBiasToFidelity = 0.35F,
     .referenceNumber = 49},
    SameAs(kNX1000, SamsungNX1100, "NX1100"),
    {.type = SamsungNX20,
     .name = "NX20 ",
     .jpegCrop = {92, 17, 68, 55},
     .recordedCrop = CameraBodySettings::Ignored,
     .blackLevel = IsoSteps{kNX20BlackLevel, 180, 0},
     .saturation = 32760,
     .evBiasToFidelity = 0.3F,
     .referenceNumber = 50},
    {.type = SamsungNX200,
     .name = "NX200",
     .twoToneCurves = TemperatureRange{3425, 4600},
     .jpegCrop = {82, 29, 78, 43},
     .recordedCrop = CameraBodySettings::Ignored,
     .saturation = 32752,
     .evBiasToFidelity = 0.2F,
     .referenceNumber = 48},
    {.type = SamsungNX2000,
     .name = "NX2000 ",
     .jpegCrop = {42, 25, 22, 41},
     .saturation = 32760,
     .evBiasToFidelity = 0.4F,
     .referenceNumber = 48,
     .mustBeProperlyLinearized = true},
    {.type = SamsungNX30,
     .name = "NX30",
     .jpegCrop = {54, 32, 20, 34},
     .saturation = 32760,
     .evBiasToFidelity = 0.25F,
     .mustBeProperlyLinearized = true,
     .scaleFactor = 4.0F / 7},
    {.type = SamsungNX500,
     .name = "NX500",
     .jpegCrop = {2, 4, 14, 12},
     .saturation = {kNX500Saturation, 32764, 31996},
     .evBiasToFidelity = 0.65F,
     .referenceNumber = 48,
     .mustBeProperlyLinearized = true},
    {.type = SamsungNX210,
     .name = "NX210",
     .twoToneCurves = TemperatureRange{3425, 4600},
     .jpegCrop = {89, 17, 71, 55},
     .saturation = 32752,
     .evBiasToFidelity = 0.1F,
     .referenceNumber = 50},
    {.type = SamsungNX300,
     .name = "NX300",
     .twoToneCurves = TemperatureRange{3425, 4600},
     .jpegCrop = {54, 31, 20, 35},
     .saturation = 32760,
     .evBiasToFidelity = 0.35F,
     .referenceNumber = 50},
};

}  // namespace

std::span<const CameraBodySettings> GetSamsungBodies() { return kBodies; }
