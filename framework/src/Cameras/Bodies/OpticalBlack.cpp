/*
 * Finds a fixed rectangle for a camera body by searching a constant table. Bodies with the same
 * rectangle are grouped into one row, so the search walks the rows in order and scans the short
 * list of bodies inside each. The table is built at compile time and never changes, so a lookup
 * needs no setup and has no side effects.
 */
#include "Cameras/Bodies/OpticalBlack.h"

#include <algorithm>
#include <initializer_list>

namespace
{

struct OpticalBlack
{
    Vyk::Rect area;
    // An initializer_list doesn't own its elements. These stay alive because each list is braced
    // directly inside the static table's initializer; a row filled from a local list would dangle.
    std::initializer_list<BodyType> bodies;
};

// A body is listed in one row only; if it were listed twice, the earlier row would win. The rows
// are sorted by rectangle, but the search doesn't depend on that.
constexpr OpticalBlack kOpticalBlack[] = {
    {{0, 396, 8, 2000}, {CanonG11, CanonS90}},
    {{0, 672, 12, 2000}, {CanonG10}},
    {{0, 1096, 70, 1000}, {Ravlen}},
    {{4, 40, 20, 2000}, {Canon10D, Canon300D}},
    {{4, 170, 20, 2000}, {Canon350D}},
    {{4, 186, 20, 2000}, {Canon1DMkII, Canon1DMkIIN, Canon20D, Canon30D}},
    {{4, 318, 20, 2000}, {Canon40D, Canon400D, Canon1000D}},
    {{4, 392, 20, 2000}, {CanonS95, CanonG12}},
    {{4, 446, 18, 2000}, {Canon450D}},
    {{4, 446, 20, 2000}, {Canon1100D}},
    {{4, 494, 20, 2000}, {Canon5D}},
    {{4, 500, 30, 1500}, {CanonR6, CanonR3, CanonR6MkII, CanonR8}},
    {{4, 524, 20, 2000}, {CanonG9}},
    {{4, 536, 20, 2000}, {CanonS100, CanonS110, CanonG15}},
    {{4, 538, 20, 2000}, {CanonSX50HS, CanonG16, CanonS120}},
    {{4, 614, 20, 2000}, {Canon500D}},
    {{4, 638, 20, 2000}, {Canon50D}},
    {{4, 680, 20, 2000}, {Canon1DsMkII, Canon1DMkIV}},
    {{4, 708, 20, 2000}, {CanonG1X, CanonG1XMkII}},
    {{4, 766, 20, 2000}, {CanonSX60HS}},
    {{4, 782, 20, 2000}, {Canon1200D, Canon1300D, Canon4000D}},
    {{4, 790, 20, 2000}, {CanonM, Canon700D, Canon100D, CanonM2, CanonM10}},
    {{4, 862, 20, 2000}, {CanonG7X, CanonG3X, CanonG5X, CanonG9X, CanonG7XMkII, CanonG9XMkII}},
    {{4, 872, 20, 2000}, {Canon6D, Canon70D, Canon7DMkII, Canon1DXMk2}},
    {{4, 896, 20, 2000}, {Canon1DsMkIII}},
    {{4, 926, 20, 2000}, {Canon5DMkII}},
    {{4, 1000, 20, 2000},
     {Canon250D, CanonG7XMkIII, CanonG5XMkII, Canon90D, CanonM6MkII, Canon1DXMk3, Canon850D, CanonR5,
      CanonR5C, CanonR7, CanonR10, CanonR50, CanonR100}},
    {{4, 1014, 20, 2000}, {Canon5DMkIII}},
    {{4, 1028, 20, 2000}, {CanonM50, CanonM200, CanonM50MkII}},
    {{4, 1042, 20, 2000}, {Canon2000D}},
    {{4, 1044, 20, 2000}, {Canon750D, Canon760D, CanonM3}},
    {{4, 1046, 20, 2000},
     {Canon80D, CanonM5, Canon77D, Canon800D, CanonM6, Canon200D, CanonM100, CanonG1XMkIII}},
    {{4, 1992, 20, 2000}, {Canon5DSR, Canon5DS}},
    {{26, 320, 20, 2000}, {Canon1DMkIII}},
    {{116, 14, 3800, 10}, {CanonRP}},
    {{176, 4, 4000, 10}, {CanonR, CanonRa}},
    {{672, 76, 4000, 10}, {Canon1DX}},
    {{1192, 14, 4000, 10}, {Canon6DMkII}},
    {{1440, 4, 4000, 10}, {Canon5DMkIV}},
    {{4096, 142, 4, 2800}, {OlympusE620, OlympusEPL2, OlympusEP2, OlympusEP1}},
};

}  // namespace

Vyk::Rect GetOpticalBlack(BodyType body)
{
    // The iterator of a plain array is a pointer, which is why auto* fits here and the result can
    // be compared with std::end.
    const auto* const found = std::ranges::find_if(kOpticalBlack, [&](const OpticalBlack& entry) {
        return std::ranges::count(entry.bodies, body) != 0;
    });
    // Canon5D gives {4, 494, 20, 2000}; an unlisted body reaches the end and gets a default Rect.
    return found != std::end(kOpticalBlack) ? found->area : Vyk::Rect();
}
