#pragma once

#include <Vyk/Metadata/MakerNotes/LensParams.h>

#include <array>
#include <cstdint>
#include <span>
#include <string>

// The lenses that cameras name by a number, as ExifTool lists them. All tables are sorted by it; several
// lenses may share one.

/// Ranges of 0 are not known: the number stands for an adapter or for lenses that differ.
struct LensTableRow
{
    std::uint32_t id;
    std::array<std::uint16_t, 4> tenths;  ///< of the values of a LensInfo
    const char* name;

    LensInfo GetLensInfo() const;
};

struct LensName
{
    std::uint32_t id;
    const char* name;
};

std::span<const LensTableRow> GetPentaxLenses();  ///< by both numbers of the lens type: first * 256 + second
std::span<const LensTableRow> GetSigmaLenses();
std::span<const LensTableRow> GetSonyAMountLenses();  ///< only where the number leaves a choice
std::span<const LensTableRow> GetSonyEMountLenses();
std::span<const LensName> GetAMountLensNames();  ///< where it leaves none
std::span<const LensName> GetCanonLenses();

// The rows of a number.
std::span<const LensTableRow> FindLenses(std::span<const LensTableRow> table, std::uint32_t id);
std::span<const LensName> FindLenses(std::span<const LensName> table, std::uint32_t id);

/// "2 20 10": the same lens has the same identifier on the cameras of all brands that share its mount. Empty
/// for a lens that tells none.
std::string FormatFourThirdsLensId(std::uint8_t make, std::uint8_t model, std::uint8_t variant);

/// The lenses among these names that have the focal lengths. A single one needs no comparison, and unknown
/// focal lengths fit all. A name that states no ranges is left out.
std::vector<Vyk::SLensInfo> GetLensInfosByFocal(const std::vector<const char*>& names,
                                                const Vyk::Rational_T<unsigned int>& focalMin,
                                                const Vyk::Rational_T<unsigned int>& focalMax);
