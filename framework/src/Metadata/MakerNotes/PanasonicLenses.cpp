/*
 * Answers which focal lengths and apertures belong to a lens name or to a camera with a built-in
 * lens. Two constant tables hold the ranges as whole tenths, and both public functions hand their
 * table, key and key member to one search template. That template turns the four numbers of the
 * matching row into rationals, or returns nothing when no row matches.
 */
#include "Metadata/MakerNotes/PanasonicLenses.h"

#include <Vyk/Metadata/Query/BodyTypes.h>

#include <algorithm>

namespace
{

using Tenths = std::array<std::uint16_t, 4>;

struct NamedLens
{
    std::string_view name;
    Tenths tenths;
};

struct FixedLens
{
    BodyType body;
    Tenths tenths;
};

// The order is shortest and longest focal length, then the f-number at each end: {1400, 5600, 70,
// 90} is 140-560 mm at f/7 to f/9. That row counts the converter in, while the name still says
// 100-400 mm. A name has to match in full, including case and blanks.
constexpr NamedLens kLenses[] = {
    {"100-400mm F5-6.3 DG DN OS | Contemporary 020 + TC-1411", {1400, 5600, 70, 90}},
    {"LEICA D SUMMILUX 25mm", {250, 250, 14, 14}},
    {"LEICA D VARIO-ELMAR 14-150mm", {140, 1500, 35, 56}},
    {"LEICA D VARIO-ELMAR 14-50mm", {140, 500, 28, 35}},
    {"M.100-400mm F5.0-6.3 + MC-20", {2000, 8000, 102, 130}},
    {"OLYMPUS DIGITAL 7-14mm Lens", {70, 140, 40, 40}},
    {"OLYMPUS DIGITAL 8mm Lens", {80, 80, 35, 35}},
    {"OLYMPUS DIGITAL 9-18mm Lens", {90, 180, 40, 56}},
    {"OLYMPUS DIGITAL 11-22mm Lens", {110, 220, 28, 35}},
    {"OLYMPUS DIGITAL 12-60mm Lens", {120, 600, 28, 40}},
    {"OLYMPUS DIGITAL 14-35mm Lens", {140, 350, 20, 20}},
    {"OLYMPUS DIGITAL 14-42mm Lens", {140, 420, 35, 56}},
    {"OLYMPUS DIGITAL 14-45mm Lens", {140, 450, 35, 56}},
    {"OLYMPUS DIGITAL 14-54mm Lens", {140, 540, 28, 35}},
    {"OLYMPUS DIGITAL 17.5-45mm Lens", {175, 450, 35, 56}},
    {"OLYMPUS DIGITAL 18-180mm Lens", {180, 1800, 35, 63}},
    {"OLYMPUS DIGITAL 25mm Lens", {250, 250, 28, 28}},
    {"OLYMPUS DIGITAL 35mm Lens", {350, 350, 35, 35}},
    {"OLYMPUS DIGITAL 35-100mm Lens", {350, 1000, 20, 20}},
    {"OLYMPUS DIGITAL 40-150mm Lens", {400, 1500, 40, 56}},
    {"OLYMPUS DIGITAL 50mm Lens", {500, 500, 20, 20}},
    {"OLYMPUS DIGITAL 50-200mm Lens", {500, 2000, 28, 35}},
    {"OLYMPUS DIGITAL 70-300mm Lens", {700, 3000, 40, 56}},
    {"OLYMPUS DIGITAL 90-250mm Lens", {900, 2500, 28, 28}},
    {"OLYMPUS DIGITAL 150mm Lens", {1500, 1500, 20, 20}},
    {"OLYMPUS DIGITAL 300mm Lens", {3000, 3000, 28, 28}},
    {"VARIO-ELMAR SL 1:5-6,3 / 100-400", {1000, 4000, 50, 63}},
};

constexpr FixedLens kFixedLenses[] = {
    {PanasonicZ30, {74, 888, 28, 37}},      {PanasonicLX3, {51, 128, 20, 28}},
    {PanasonicLX5, {51, 192, 20, 33}},      {PanasonicFZ150, {45, 1080, 28, 52}},
    {PanasonicLX7, {47, 177, 14, 23}},      {PanasonicFZ200, {45, 1080, 28, 28}},
    {PanasonicLF1, {60, 428, 20, 59}},      {PanasonicFZ70, {36, 2150, 28, 59}},
    {PanasonicFZ1000, {91, 1460, 28, 40}},  {PanasonicTZ60, {43, 1290, 33, 64}},
    {PanasonicLX100, {109, 340, 17, 28}},   {PanasonicTZ70, {43, 1290, 33, 64}},
    {PanasonicFZ300, {45, 1080, 28, 28}},   {PanasonicTZ100, {91, 910, 28, 59}},
    {PanasonicTZ80, {43, 1290, 33, 64}},    {PanasonicFZ2000, {88, 1760, 28, 45}},
    {PanasonicLX15, {88, 264, 14, 28}},     {PanasonicFZ82, {36, 2150, 28, 59}},
    {PanasonicTZ90, {43, 1290, 33, 64}},    {PanasonicTZ200, {88, 1320, 33, 64}},
    {PanasonicLX100M2, {109, 340, 17, 28}}, {PanasonicFZ1000M2, {91, 1460, 28, 40}},
    {PanasonicTZ95, {43, 1290, 33, 64}},
};

// Key is deduced from both the key and the member pointer, so the two types must be the same. The
// first matching row wins.
template <class Row, std::size_t N, class Key>
std::optional<LensInfo> Find(const Row (&table)[N], const Key& key, Key Row::*member)
{
    const Row* row = std::ranges::find(table, key, member);
    if (row == std::end(table)) return std::nullopt;
    LensInfo lens;
    // Writes four values without a check, so LensInfo needs room for four. 250 becomes 250/10,
    // which is 25.
    std::ranges::transform(row->tenths, lens.begin(),
                           [](std::uint16_t value) { return Vyk::Rational_T<unsigned int>(value, 10u); });
    return lens;
}

}  // namespace

std::optional<LensInfo> FindPanasonicLens(std::string_view name)
{
    return Find(kLenses, name, &NamedLens::name);
}

std::optional<LensInfo> FindPanasonicFixedLens(BodyType body)
{
    return Find(kFixedLenses, body, &FixedLens::body);
}
