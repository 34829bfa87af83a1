#pragma once

#include <Vyk/Foundation/Point.h>
#include <Vyk/Metadata/Exif/PropertyId.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

// What the raw formats leave to their readers.

namespace Vyk
{

/// The maker-note tag of what a record of a CRW file holds; empty for records that have none.
std::optional<VYKPropertyID> FindCrwMakerNoteTag(std::uint32_t recordCode);

/// Columns and rows to drop at the left and the top of the raw image of a CR2 file.
Point2D_T<int> GetCr2RawOffset(BodyType body);

/// A raw value becomes value * gain + offset.
struct RawLinearization
{
    float gain;
    float offset;
};

/// For red, green and blue of the 3FR files of the Hasselblad X1D Mark II.
std::span<const RawLinearization, 3> Get3frLinearization(std::uint32_t iso);

/// How RAF files begin.
inline constexpr std::string_view kRafSignature = "FUJIFILMCCD-RAW ";

}  // namespace Vyk
