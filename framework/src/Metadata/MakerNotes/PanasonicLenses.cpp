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

constexpr NamedLens kLenses[] = {
    {"100-400mm F5-6.3 DG DN OS | Contemporary 020 + TC-1411", {1400, 5600, 70, 90}},
    {"LEICA D VARIO-ELMAR 14-50mm", {140, 500, 28, 35}},
    {"M.100-400mm F5.0-6.3 + MC-20", {2000, 8000, 102, 130}},
    {"OLYMPUS DIGITAL 7-14mm Lens", {70, 140, 40, 40}},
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

template <class Row, std::size_t N, class Key>
std::optional<LensInfo> Find(const Row (&table)[N], const Key& key, Key Row::*member)
{
    const Row* row = std::ranges::find(table, key, member);
    if (row == std::end(table)) return std::nullopt;
    LensInfo lens;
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
