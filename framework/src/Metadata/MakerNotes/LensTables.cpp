/*
 * Searches lens tables that are sorted by number and turns names and rows into lens values. The
 * searches return views into the table that was passed, so they last as long as that table.
 */
#include "Metadata/MakerNotes/LensTables.h"

#include <Vyk/Metadata/MakerNotes/LensNameParser.h>

#include <algorithm>

#include <fmt/format.h>

namespace
{

template <class Row>
std::span<const Row> Find(std::span<const Row> table, std::uint32_t id)
{
    // A binary search, which relies on the table being sorted by id. Rows with the same number
    // come back together, and an unknown number gives an empty span.
    const auto rows = std::ranges::equal_range(table, id, {}, &Row::id);
    return {rows.begin(), rows.end()};
}

}  // namespace

LensInfo LensTableRow::GetLensInfo() const
{
    LensInfo info;
    // An entry of 1350 becomes 1350/10, which is 135 mm.
    for (std::size_t i = 0; i < info.size(); ++i)
        info[i] = {tenths[i], 10u};
    return info;
}

std::span<const LensTableRow> FindLenses(std::span<const LensTableRow> table, std::uint32_t id)
{
    return Find(table, id);
}

std::span<const LensName> FindLenses(std::span<const LensName> table, std::uint32_t id)
{
    return Find(table, id);
}

std::string FormatFourThirdsLensId(std::uint8_t make, std::uint8_t model, std::uint8_t variant)
{
    // The numbers are written in hexadecimal, the make without padding: 2, 32 and 16 give "2 20
    // 10". The make alone does not identify a lens.
    return model == 0 && variant == 0 ? std::string()
                                      : fmt::format("{:x} {:02x} {:02x}", make, model, variant);
}

std::vector<Vyk::SLensInfo> GetLensInfosByFocal(const std::vector<const char*>& names,
                                                const Vyk::Rational_T<unsigned int>& focalMin,
                                                const Vyk::Rational_T<unsigned int>& focalMax)
{
    const bool fitsAll = names.size() == 1 || (focalMin.IsZero() && focalMax.IsZero());
    std::vector<Vyk::SLensInfo> lenses;
    for (const char* name : names)
    {
        const auto info = Vyk::LensNameParser().Parse(Vyk::LensNameFormat::FocalThenAperture, name);
        // Both ends have to be equal, without tolerance.
        if (info && (fitsAll || ((*info)[0] == focalMin && (*info)[1] == focalMax)))
            lenses.push_back({name, *info});
    }
    return lenses;
}
