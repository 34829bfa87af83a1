/*
 * Narrows the number of a lens down to the names and ranges that fit the image. TakeMatchingLens
 * reads focal length and aperture from the source, has FindCandidates collect the lenses that
 * share the number, and sorts out those that could not have taken the shot. The MakerNoteLens
 * passed through both carries the recorded name and ranges in and the result out.
 */
#include "Metadata/MakerNotes/AMountProcessor.h"

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/LensTables.h"

#include <algorithm>

namespace
{

// Adapters add the number that the lens has at its own mount to one of theirs.

std::optional<std::uint16_t> CanonLensIdFromSonyLensType(std::uint16_t type)
{
    static constexpr std::uint16_t kPrefixes[] = {0x7700, 0x7800, 0x7900, 0x8700, 0xBC00, 0xBD00,
                                                  0xBE00, 0xCC00, 0xEF00, 0xF000, 0xF100, 0xFF00};
    // The two outermost numbers of the last block are refused although their high byte is in the
    // list.
    if (type == 0xFFFF || type == 0xFF00 ||
        std::ranges::find(kPrefixes, type & 0xFF00) == std::end(kPrefixes))
        return std::nullopt;
    // Each group of prefixes counts on from its own base, so 0x7801 becomes 0x0101, which is 257,
    // and so does 0xF001.
    const int base = type >= 0xEF00 ? 0xEF00 : type >= 0xBC00 ? 0xBC00 : 0x7700;
    return static_cast<std::uint16_t>(type - base);
}

std::optional<std::uint16_t> SigmaLensIdFromSonyLensType(std::uint16_t type)
{
    constexpr std::uint16_t kFirst = 0x4900;
    constexpr std::uint16_t kLast = 0x590A;
    // Yields 0 for 0x4900 up to 4106 for 0x590A.
    return type >= kFirst && type <= kLast ? std::optional<std::uint16_t>(type - kFirst) : std::nullopt;
}

template <class Row>
std::vector<const char*> GetNames(std::span<const Row> rows)
{
    std::vector<const char*> names;
    for (const Row& row : rows)
        names.push_back(row.name);
    return names;
}

/// Some cameras leave out the last digit of a number that has five.
std::vector<const char*> GetAMountNames(std::uint32_t type)
{
    constexpr std::uint32_t kFirstOfFourDigits = 1000;
    const std::span<const LensName> table = GetAMountLensNames();
    const std::span<const LensName> rows = FindLenses(table, type);
    // An exact match wins, and a number below 1000 is never taken for a shortened one.
    if (!rows.empty() || type < kFirstOfFourDigits) return GetNames(rows);
    // Dividing by ten keeps the order of a table sorted by number, which the binary search needs.
    // A type of 2551 finds the rows from 25510 to 25519.
    const auto shortened =
        std::ranges::equal_range(table, type, {}, [](const LensName& row) { return row.id / 10; });
    return GetNames(std::span<const LensName>(shortened.begin(), shortened.end()));
}

/// Behind a converter, the three mirrorless lenses report one number.
std::vector<const char*> GetConvertedSigmaNames(std::uint16_t id)
{
    constexpr std::uint16_t kMirrorless = 2345;
    if (id == kMirrorless)
        return {"Sigma 19mm F2.8 DN | A", "Sigma 30mm F2.8 DN | A", "Sigma 60mm F2.8 DN | A"};
    return GetNames(FindLenses(GetSigmaLenses(), id));
}

}  // namespace

std::vector<Vyk::SLensInfo> VYKExifProcessor_AMount::FindCandidates(std::uint32_t type, float focalLength,
                                                                    MakerNoteLens& lens) const
{
    const LensInfo ranges = lens.info.value_or(LensInfo());
    const auto adaptedType = static_cast<std::uint16_t>(type);
    const std::optional<std::uint16_t> canon = CanonLensIdFromSonyLensType(adaptedType);
    const std::optional<std::uint16_t> sigma = SigmaLensIdFromSonyLensType(adaptedType);
    if (canon || sigma)
    {
        // Set before the lookup, so the number at the lens's own mount remains even if no
        // candidate fits in the end.
        lens.id = std::to_string(canon ? *canon : *sigma);
        const std::vector<const char*> names =
            canon ? GetNames(FindLenses(GetCanonLenses(), *canon)) : GetConvertedSigmaNames(*sigma);
        return GetLensInfosByFocal(names, ranges[0], ranges[1]);
    }
    // Recorded ranges count only if the focal length of the shot lies within them. Then a row must
    // equal them exactly; otherwise all rows with the number stay candidates.
    const bool isKnown =
        !IsZeroLensInfo(ranges) && ranges[0].ToFloat() <= focalLength && focalLength <= ranges[1].ToFloat();
    const std::span<const LensTableRow> rows = FindLenses(GetSonyAMountLenses(), type);
    // Ranges parsed from plain names are the last resort. With a recorded name and ranges the list
    // stays empty, and the caller keeps what was recorded.
    if (rows.empty() && (lens.name.empty() || IsZeroLensInfo(ranges)))
        return GetLensInfosByFocal(GetAMountNames(type), ranges[0], ranges[1]);
    std::vector<Vyk::SLensInfo> candidates;
    for (const LensTableRow& row : rows)
        if (!isKnown || row.GetLensInfo() == ranges) candidates.push_back({row.name, row.GetLensInfo()});
    return candidates;
}

/// Several lenses may share one number. The image itself tells which of them it can be.
void VYKExifProcessor_AMount::TakeMatchingLens(std::uint32_t type, MakerNoteLens& lens) const
{
    constexpr float kSmallestConverter = 1.2f;
    const auto focalLength = source_.GetTagValueIfPresent<float>(Tags::kFocalLength);
    const auto apexAperture = source_.GetTagValueIfPresent<float>(Tags::kMaxApertureValue);
    if (!focalLength || apexAperture.value_or(0) <= 0) return;
    std::vector<Vyk::SLensInfo> lenses = FindCandidates(type, *focalLength, lens);
    // A converter is deduced only for a single candidate. Among several, a long focal length may
    // just as well belong to another lens. The ranges change in place, before the matching below
    // compares them with the shot.
    if (lenses.size() == 1)
    {
        LensInfo& info = lenses.front().lensInfo;
        const float factor = GetTCMultiplier(info, *focalLength, *apexAperture);
        if (factor > kSmallestConverter)
            info = UpdateLensInfoForTC(factor, info, UseTableToRoundAperture::Yes, *apexAperture);
    }
    lenses = Vyk::FindLensesMatchingParams(lenses, *focalLength, APEX2Aperture(*apexAperture), true);
    if (lenses.empty()) return;

    Vyk::LensParams known;
    Vyk::LensParams found;
    known.CalcLensParams(lens.info.value_or(LensInfo()));
    found.CalcLensParams(lenses.front().lensInfo);
    // Valid recorded ranges outweigh a single match whose focal lengths differ from them by more
    // than the tolerance.
    if (lenses.size() == 1 && known.IsValid() && !found.CompareFocalLengthWithTolerance(known)) return;

    lens.name.clear();
    for (const Vyk::SLensInfo& candidate : lenses)
        lens.name += (lens.name.empty() ? "" : " or ") + candidate.name;
    const bool areEqual = std::ranges::all_of(
        lenses, [&](const Vyk::SLensInfo& other) { return other.lensInfo == lenses.front().lensInfo; });
    // Lenses that differ in their ranges leave empty ones, since none of them can be singled out.
    lens.info = areEqual ? lenses.front().lensInfo : LensInfo();
}
