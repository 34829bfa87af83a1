/*
 * Holds the defect types to correct as a list without duplicates, in the order they were added.
 * Masks are split into types by walking the defect table, and the list is joined back into a mask
 * on request.
 */
#include <Vyk/Correction/CorUserPref.h>
#include <Vyk/Correction/DefectTypes.h>

#include <algorithm>
#include <bit>
#include <functional>
#include <numeric>

CorUserPref::CorUserPref(const unsigned int& mask) { SetDefectTypesToCorrect(mask); }
// Copying goes through the mask, so the copy lists its types in table order.
CorUserPref::CorUserPref(const CorUserPref& other) : CorUserPref(other.GetDefectTypesToCorrect()) {}

bool CorUserPref::Append(unsigned int type)
{
    if (std::ranges::find(types_, type) != types_.end()) return false;
    types_.push_back(type);
    return true;
}

bool CorUserPref::AddDefectTypesToCorrect(const unsigned int& type)
{
    // A single bit is appended as it is, without a look at the table; several bits are split into
    // their rows.
    return std::popcount(type) > 1 ? SetDefectTypesToCorrect(type) : Append(type);
}

bool CorUserPref::SetDefectTypesToCorrect(const unsigned int& mask)
{
    for (const CDefectType& row : GetDefectTypes())
        if (row.id & mask) Append(row.id);
    return true;
}

unsigned int CorUserPref::GetDefectTypesToCorrect() const
{
    return std::accumulate(types_.begin(), types_.end(), 0u, std::bit_or());
}

std::string CorUserPref::GetDefectTypesString() const
{
    std::string text;
    for (const unsigned int type : types_)
        text += GetDefectAbbreviation(type);
    return text;
}

unsigned int CorUserPref::GetAllDefectTypes()
{
    static const unsigned int all = CorUserPref(~0u).GetDefectTypesToCorrect();
    return all;
}
