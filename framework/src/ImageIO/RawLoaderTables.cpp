/*
 * Looks up fixed values for the CRW, CR2 and 3FR formats. The functions keep no state, so the
 * result depends on the argument alone. An unknown record code gives an empty result, while a body
 * without an entry gets a zero offset.
 */
#include "ImageIO/RawLoaderTables.h"

#include <algorithm>
#include <iterator>

namespace Vyk
{

namespace
{

struct CrwRecord
{
    std::uint32_t code;
    int makerNoteTag;
};

constexpr CrwRecord kCrwRecords[] = {
    {0x080B, 7},   {0x0810, 9},   {0x0815, 6},   {0x1028, 3},   {0x1029, 2},   {0x102A, 4},
    {0x102D, 1},   {0x1031, 224}, {0x1033, 15},  {0x1038, 18},  {0x1039, 19},  {0x1093, 147},
    {0x10A8, 168}, {0x10A9, 169}, {0x10AA, 170}, {0x10AD, 173}, {0x10AE, 174}, {0x10AF, 175},
    {0x10B4, 180}, {0x10B5, 181}, {0x10C0, 192}, {0x10C1, 193}, {0x10C2, 194}, {0x183B, 21},
};

constexpr RawLinearization kLowIsoLinearization[] = {
    {1.0295F, 764.3897F}, {1.0645F, 755.5332F}, {1.1052F, 745.0229F}};
constexpr RawLinearization kHighIsoLinearization[] = {
    {0.9882F, 775.1242F}, {1.0218F, 766.5174F}, {1.0608F, 756.5594F}};

}  // namespace

std::optional<VYKPropertyID> FindCrwMakerNoteTag(std::uint32_t recordCode)
{
    // The search is linear, so the order of the records is free. Code 0x080B, for example, gives
    // kMakerNoteDirectory + 7.
    const auto found = std::ranges::find(kCrwRecords, recordCode, &CrwRecord::code);
    if (found == std::end(kCrwRecords)) return std::nullopt;
    return kMakerNoteDirectory + found->makerNoteTag;
}

Point2D_T<int> GetCr2RawOffset(BodyType body)
{
    switch (body)
    {
        case Canon7D: return {158, 51};
        case Canon550D:
        case Canon60D:
        case Canon600D: return {150, 51};
        case Canon650D: return {80, 51};
        default: return {};
    }
}

std::span<const RawLinearization, 3> Get3frLinearization(std::uint32_t iso)
{
    // The limit itself belongs to the upper set: 6399 takes the low table, 6400 the high one.
    constexpr std::uint32_t kHighIso = 6400;
    return iso < kHighIso ? std::span(kLowIsoLinearization) : std::span(kHighIsoLinearization);
}

}  // namespace Vyk
