/*
 * Looks up lenses in two constant tables: one keyed by the code on a lens mount plus the finder
 * frame, the other by the body of a camera with a built-in lens. Both lookups scan from the top
 * and stop at the first match, so in the coded table the order of rows is part of the logic.
 * Results point into the tables themselves, which live as long as the program, so callers neither
 * free nor copy them, and a miss gives null.
 */
#include "Metadata/MakerNotes/LeicaLenses.h"

#include <Vyk/Metadata/Query/BodyTypes.h>

#include <algorithm>
#include <iterator>

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

// A wildcard on the side of the row: a caller who passes 65535 as the frame does not match rows
// with a specific frame, so code 6 would then give the Summicron row.
constexpr unsigned int kAnyFrame = 65535;

// A number may occupy several rows, told apart by frame. A row for one frame that is added below
// the wildcard of its number would never be reached.
struct Row
{
    // Not unique: code 16 has four rows, one for each of the frames 1 to 3 and a wildcard.
    unsigned int number;
    unsigned int frame;
    // Focal length and f-number are fractions, mostly in tenths: {1350, 10} is 135 mm. An f-number
    // of 0.95 needs hundredths and is written {95, 100}.
    LeicaLens lens;
};

/// Rows for one frame come before the one for any.
constexpr Row kCodedLenses[] = {
    {1, kAnyFrame, {"Elmarit-M 21mm f/2.8", {210, 10}, {28, 10}}},
    {3, kAnyFrame, {"Elmarit-M 28mm f/2.8 (III)", {280, 10}, {28, 10}}},
    {4, kAnyFrame, {"Tele-Elmarit-M 90mm f/2.8 (II)", {900, 10}, {28, 10}}},
    {5, kAnyFrame, {"Summilux-M 50mm f/1.4 (II)", {500, 10}, {14, 10}}},
    {6, 0, {"Summilux-M 35mm f/1.4", {350, 10}, {14, 10}}},
    {6, kAnyFrame, {"Summicron-M 35mm f/2 (IV)", {350, 10}, {20, 10}}},
    {7, kAnyFrame, {"Summicron-M 90mm f/2 (II)", {900, 10}, {20, 10}}},
    {9, 0, {"Apo-Telyt-M 135mm f/3.4", {1350, 10}, {34, 10}}},
    {9, kAnyFrame, {"Elmarit-M 135mm f/2.8 (I/II)", {1350, 10}, {28, 10}}},
    {16, 1, {"Tri-Elmar-M 16-18-21mm f/4 ASPH. (at 16mm)", {160, 10}, {40, 10}}},
    {16, 2, {"Tri-Elmar-M 16-18-21mm f/4 ASPH. (at 18mm)", {180, 10}, {40, 10}}},
    {16, 3, {"Tri-Elmar-M 16-18-21mm f/4 ASPH. (at 21mm)", {210, 10}, {40, 10}}},
    {16, kAnyFrame, {"Tri-Elmar-M 16-18-21mm f/4 ASPH.", {}, {}}},
    {23, kAnyFrame, {"Summicron-M 50mm f/2 (III)", {500, 10}, {20, 10}}},
    {24, kAnyFrame, {"Elmarit-M 21mm f/2.8 ASPH.", {210, 10}, {28, 10}}},
    {25, kAnyFrame, {"Elmarit-M 24mm f/2.8 ASPH.", {240, 10}, {28, 10}}},
    {26, kAnyFrame, {"Summicron-M 28mm f/2 ASPH.", {280, 10}, {20, 10}}},
    {27, kAnyFrame, {"Elmarit-M 28mm f/2.8 (IV)", {280, 10}, {28, 10}}},
    {28, kAnyFrame, {"Elmarit-M 28mm f/2.8 ASPH.", {280, 10}, {28, 10}}},
    {29, 0, {"Summilux-M 35mm f/1.4 ASPHERICAL", {350, 10}, {14, 10}}},
    {29, kAnyFrame, {"Summilux-M 35mm f/1.4 ASPH.", {350, 10}, {14, 10}}},
    {30, kAnyFrame, {"Summicron-M 35mm f/2 ASPH.", {350, 10}, {20, 10}}},
    {31, 0, {"Noctilux-M 50mm f/1.2", {500, 10}, {12, 10}}},
    {31, kAnyFrame, {"Noctilux-M 50mm f/1", {500, 10}, {10, 10}}},
    {32, kAnyFrame, {"Summilux-M 50mm f/1.4 ASPH.", {500, 10}, {14, 10}}},
    {33, kAnyFrame, {"Summicron-M 50mm f/2 (IV, V)", {500, 10}, {20, 10}}},
    {34, kAnyFrame, {"Elmar-M 50mm f/2.8", {500, 10}, {28, 10}}},
    {35, kAnyFrame, {"Summilux-M 75mm f/1.4", {750, 10}, {14, 10}}},
    {36, kAnyFrame, {"Apo-Summicron-M 75mm f/2 ASPH.", {750, 10}, {20, 10}}},
    {37, kAnyFrame, {"Apo-Summicron-M 90mm f/2 ASPH.", {900, 10}, {20, 10}}},
    {38, kAnyFrame, {"Elmarit-M 90mm f/2.8", {900, 10}, {28, 10}}},
    {39, 0, {"Tele-Elmar-M 135mm f/4 (II)", {1350, 10}, {40, 10}}},
    {39, kAnyFrame, {"Macro-Elmar-M 90mm f/4", {900, 10}, {40, 10}}},
    {40, kAnyFrame, {"Macro-Adapter M", {}, {}}},
    {41, kAnyFrame, {"Apo-Summicron-M 50mm f/2 Asph.", {500, 10}, {20, 10}}},
    {42, 1, {"Tri-Elmar-M 28-35-50mm f/4 ASPH. (at 28mm)", {280, 10}, {40, 10}}},
    {42, 2, {"Tri-Elmar-M 28-35-50mm f/4 ASPH. (at 35mm)", {350, 10}, {40, 10}}},
    {42, 3, {"Tri-Elmar-M 28-35-50mm f/4 ASPH. (at 50mm)", {500, 10}, {40, 10}}},
    {42, kAnyFrame, {"Tri-Elmar-M 28-35-50mm f/4 ASPH.", {}, {}}},
    {43, kAnyFrame, {"Summarit-M 35mm f/2.5", {350, 10}, {25, 10}}},
    {44, kAnyFrame, {"Summarit-M 50mm f/2.5", {500, 10}, {25, 10}}},
    {45, kAnyFrame, {"Summarit-M 75mm f/2.5", {750, 10}, {25, 10}}},
    {46, kAnyFrame, {"Summarit-M 90mm f/2.5", {900, 10}, {25, 10}}},
    {47, kAnyFrame, {"Summilux-M 21mm f/1.4 ASPH.", {210, 10}, {14, 10}}},
    {48, kAnyFrame, {"Summilux-M 24mm f/1.4 ASPH.", {240, 10}, {14, 10}}},
    {49, kAnyFrame, {"Noctilux-M 50mm f/0.95 ASPH.", {500, 10}, {95, 100}}},
    {50, kAnyFrame, {"Elmar-M 24mm f/3.8 ASPH.", {240, 10}, {38, 10}}},
    {51, kAnyFrame, {"Super-Elmar-M 21mm f/3.4 Asph.", {210, 10}, {34, 10}}},
    {52, kAnyFrame, {"Super-Elmar-M 18mm f/3.8 ASPH.", {180, 10}, {38, 10}}},
};

// The order is shortest and longest focal length, then the f-number at each of these ends. A prime
// lens repeats both values: 28 mm twice and f/1.7 twice.
constexpr LensInfo kLensOfQ{Rational(280, 10), {280, 10}, {17, 10}, {17, 10}};
// A zoom from 10.9 to 34 mm, with f/1.7 at the short end and f/2.8 at the long one.
constexpr LensInfo kLensOfDLux{Rational(109, 10), {340, 10}, {17, 10}, {28, 10}};

// Each body has one row, and bodies with the same lens share its values. The names may state the
// apertures before the focal lengths, as in "1:3.5-6.4/18-46", but the values next to them keep
// the order of LensInfo.
constexpr LeicaFixedLens kFixedLenses[] = {
    {LeicaXVarioTyp107, "VARIO-ELMAR 1:3.5-6.4/18-46 ASPH.", {Rational(18, 1), {46, 1}, {35, 10}, {64, 10}}},
    {LeicaCTyp112,
     "LEICA DC VARIO-SUMMICRON 6.0-42.8/F2.0-5.9 ASPH.",
     {Rational(60, 10), {428, 10}, {20, 10}, {59, 10}}},
    {LeicaQ, "SUMMILUX 1:1.7/28 ASPH.", kLensOfQ},
    {LeicaQ2, "SUMMILUX 1:1.7/28 ASPH.", kLensOfQ},
    {LeicaQ3, "SUMMILUX 1:1.7/28 ASPH.", kLensOfQ},
    {LeicaD, "LEICA DC VARIO-SUMMILUX 1:1.7-2.8/10.9-34 ASPH.", kLensOfDLux},
    {LeicaDLux7, "LEICA DC VARIO-SUMMILUX 1:1.7-2.8/10.9-34 ASPH.", kLensOfDLux},
};

}  // namespace

// Code 6 with frame 0 gives the Summilux-M 35mm f/1.4, and with any other frame the Summicron-M
// 35mm f/2. Code 16 with frame 5 falls through to the row that has no focal length, and code 2,
// which has no row, gives null.
const LeicaLens* FindCodedLens(unsigned int number, unsigned int frame)
{
    const auto* const row = std::ranges::find_if(kCodedLenses, [=](const Row& candidate) {
        return candidate.number == number && (candidate.frame == frame || candidate.frame == kAnyFrame);
    });
    // The end of the table is no row, so it has to be turned into null before the lens is
    // addressed.
    return row == std::end(kCodedLenses) ? nullptr : &row->lens;
}

const LeicaFixedLens* FindLeicaFixedLens(BodyType body)
{
    // Compares the body member of each row; the whole row is returned, since callers get name and
    // values together.
    const auto* const row = std::ranges::find(kFixedLenses, body, &LeicaFixedLens::body);
    return row == std::end(kFixedLenses) ? nullptr : row;
}
