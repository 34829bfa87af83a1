/*
 * Gives the Sigma bodies their settings through one static table. Both look their saturation up by
 * ISO speed, and past the last step they take the fixed figure that follows the step table in the
 * entry.
 */
#include "Cameras/Bodies/BuiltInBodies.h"

namespace
{

// Up to ISO 160 the figure swings with each third of a stop, for example 32766 at 100, 30118 at
// 125 and 23820 at 160, so these speeds cannot share steps.
constexpr IsoStep kFPLSaturation[] = {
    {6, 32765},     {8, 29551},     {10, 23676},    {12, 32765},    {16, 30237},    {20, 23864},
    {25, 32766},    {32, 30280},    {40, 24067},    {50, 32766},    {64, 29993},    {80, 23960},
    {100, 32766},   {125, 30118},   {160, 23820},   {200, 24072},   {250, 24145},   {320, 24210},
    {400, 24333},   {500, 23337},   {640, 23610},   {800, 23098},   {1000, 23260},  {1250, 23664},
    {1600, 23420},  {2000, 23290},  {2500, 23442},  {3200, 23247},  {4000, 23433},  {5000, 23431},
    {6400, 23060},  {8000, 22540},  {10000, 22862}, {12800, 22380}, {16000, 22889}, {20000, 22504},
    {25600, 23219}, {32000, 23250}, {40000, 22376}, {51200, 32741}};
// Neighbouring speeds with one figure share a step that ends at the highest of them: ISO 100 to
// 250 give 32765.
constexpr IsoStep kFPSaturation[] = {
    {64, 32765},    {80, 32766},    {250, 32765},   {400, 32766},   {500, 32765},   {640, 32766},
    {800, 32765},   {1000, 32766},  {1600, 32765},  {2000, 32766},  {2500, 32765},  {3200, 32766},
    {5000, 32765},  {8000, 32761},  {10000, 32755}, {12800, 32753}, {16000, 32757}, {25600, 32756},
    {32000, 32754}, {40000, 32739}, {51200, 32747}, {64000, 32708}, {80000, 32681}};

constexpr CameraBodySettings kBodies[] = {
    {.type = SigmaFPL,
     .name = "SIGMA fp L",
     .jpegCrop = {8, 8, 8, 8},
     .saturation = {kFPLSaturation, 32589, 24072},
     .evBiasToFidelity = 1.35F,
     .referenceNumber = 82,
     .mustBeProperlyLinearized = true},
    {.type = SigmaFP,
     .name = "SIGMA fp",
     .colors = ColorTransition{3450, 4600},
     .saturation = {kFPSaturation, 32624, 32765},
     .evBiasToFidelity = 1.4F,
     .referenceNumber = 82,
     .mustBeProperlyLinearized = true},
};

}  // namespace

std::span<const CameraBodySettings> GetSigmaBodies() { return kBodies; }
