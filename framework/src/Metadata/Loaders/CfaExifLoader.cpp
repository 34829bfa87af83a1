/*
 * Reads the short fixed header of a CFA file and answers from it alone. ReadSpecificFormatHeader
 * keeps the header in facts_, from which the generator takes size, grid and precision.
 */
#include "Metadata/Loaders/CfaExifLoader.h"

#include <Vyk/Foundation/Samples/ColorFilterArray.h>

#include "Metadata/Streams/Archives.h"

#include <climits>

std::optional<CfaHeader> ReadCfaHeader(VYKStream& stream)
{
    constexpr std::uint32_t kMagic = 0x43464120;
    constexpr std::uint32_t kVersion = 1;
    try
    {
        ReadVYKStreamArchive archive(stream, true, 0);
        std::uint32_t magic = 0;
        std::uint32_t version = 0;
        CfaHeader header;
        // The values are read in the order of the file, so the arguments must not be rearranged.
        archive(magic, version, header.halfWidth, header.halfHeight, header.layout, header.bitsPerSample);
        return magic == kMagic && version == kVersion ? std::optional(header) : std::nullopt;
    }
    catch (const std::ios_base::failure&)
    {
        return std::nullopt;
    }
}

std::optional<Vyk::Size> CfaHeader::GetSize() const
{
    // Both sides are doubled into an int: the largest half, 1073741823, gives 2147483646, which
    // still fits.
    constexpr std::uint32_t kMaximum = INT_MAX / 2;
    if (halfWidth > kMaximum || halfHeight > kMaximum) return std::nullopt;
    return Vyk::Size(static_cast<int>(2 * halfWidth), static_cast<int>(2 * halfHeight));
}

std::optional<std::uint32_t> VYKExifPrivateTagGenerator_LibCFA::GetBayerGrid() const
{
    // A layout has the number of its first phase.
    std::uint32_t grid = 0;
    const bool isKnown = Vyk::BayerPhaseToBayerGrid(static_cast<Vyk::BayerPhase>(facts_.layout), grid);
    return isKnown ? std::optional(grid) : std::nullopt;
}

bool VYKExifLoader_LibCFA::ReadSpecificFormatHeader(VYKStream& stream)
{
    const auto header = ReadCfaHeader(stream);
    // A failed read resets the facts to zeros, so nothing stays from a file loaded before.
    facts_ = header.value_or(CfaHeader());
    return header.has_value();
}
