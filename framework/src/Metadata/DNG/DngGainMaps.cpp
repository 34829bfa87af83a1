/*
 * Extracts gain maps from the opcode lists of a DNG file and brings them into one form, with a
 * separate map for each site of the 2 x 2 sensor pattern. ReadGainMaps parses a list,
 * GetDNGGainMapAtLocation splits or sorts the maps and checks them, and GetDNGGainMap picks the
 * list. An empty result stands for both absent and unsupported maps.
 */
#include <Vyk/Metadata/DNG/DngGainMaps.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/TypedValues.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Streams/Archives.h"

#include <algorithm>
#include <limits>

namespace Vyk
{

using DngOpcodes::GainMap;

namespace
{

constexpr std::size_t kSites = 4;

/// More than any file holds for counts that make no sense.
std::uint64_t GetGainsSize(const GainMap& map)
{
    constexpr std::uint64_t kImpossible = std::numeric_limits<std::uint64_t>::max();
    std::uint64_t size = sizeof(float);
    for (const std::int32_t count : {map.mapPointsV, map.mapPointsH, map.mapPlanes})
    {
        // Testing before each product rules out overflow: a size below 2^32 times a count below
        // 2^31 fits in 64 bits. For 13 x 17 points and one plane the result is 4 * 13 * 17 = 884
        // bytes.
        if (count < 0 || size > std::numeric_limits<std::uint32_t>::max()) return kImpossible;
        size *= static_cast<std::uint64_t>(count);
    }
    return size;
}

/// Throws std::ios_base::failure for parameters that end too early.
GainMap ParseGainMap(const std::vector<signed char>& parameters)
{
    VYKStreamBuffer stream(parameters.data(), parameters.size());
    ReadVYKStreamArchive archive(stream, false);
    GainMap map;
    // The fields are read in the order in which they are stored, so changing this order would
    // assign wrong values without an error.
    archive(map.top, map.left, map.bottom, map.right, map.plane, map.planes, map.rowPitch, map.colPitch,
            map.mapPointsV, map.mapPointsH, map.mapSpacingV, map.mapSpacingH, map.mapOriginV, map.mapOriginH,
            map.mapPlanes);
    const std::vector<signed char> gains = archive.ReadBytes(GetGainsSize(map));
    map.gains.resize(gains.size() / sizeof(float));
    // The byte order flag must match that of the archive above, since the gains and the parameters
    // come from the same data.
    CopyUInt32ArrayWithByteOrder(map.gains.data(), map.gains.size(), gains.data(), false);
    return map;
}

std::vector<GainMap> ReadGainMaps(const DngPropertyID& dng, DngOpcodes::OpcodeTagId list)
{
    std::vector<GainMap> maps;
    for (const auto& [id, parameters] : ParseOpcodesData(dng, list))
    {
        if (id != GainMap::GetId()) continue;
        try
        {
            maps.push_back(ParseGainMap(parameters));
        }
        catch (const std::ios_base::failure& failure)
        {
            LogErrorFmt("{}: Failed to load opcode {}. The error is {}.",
                        "Vyk::DngOpcodes::ReadFromOpcodeTag", id, failure.what());
            // One broken map discards the list, because the caller can only work with a complete
            // set.
            return {};
        }
    }
    return maps;
}

std::vector<GainMap> ArrangeBySite(std::vector<GainMap> maps)
{
    std::vector<GainMap> arranged(kSites);
    // The parity of the first row and column gives the slot: top 1 and left 0 go to 1 * 2 + 0 = 2.
    // If two maps share a site, the later one replaces the earlier.
    for (GainMap& map : maps)
        arranged[(map.top & 1) * 2 + (map.left & 1)] = std::move(map);
    return arranged;
}

// A fitting map touches every second row and column and serves plane 0 alone.
bool IsForOneSite(const GainMap& map)
{
    return map.GetPitch() == Vector2D_T<int>(2, 2) && map.plane == 0 && map.planes == 1 && map.mapPlanes == 1;
}

}  // namespace

std::vector<GainMap> GetDNGGainMapAtLocation(const DngPropertyID& dng,
                                             const DngOpcodes::OpcodeTagId& location)
{
    std::vector<GainMap> maps = ReadGainMaps(dng, location);
    if (maps.empty()) return maps;
    if (maps.size() == 1)
    {
        // A lone map is expected to cover the whole pattern, so it is split into one map per site.
        maps = maps[0].SplitByPlanes();
        if (maps.empty()) LogErrorFmt("{}: Failed to split GainMap by planes.", VYK_FUNCTION);
    }
    else if (maps.size() == kSites)
        maps = ArrangeBySite(std::move(maps));
    else
    {
        LogErrorFmt("{}::{} : Wrong number of GainMap opcode lists ({} is not expected)", VYK_FUNCTION,
                    __LINE__, maps.size());
        return {};
    }
    // Applied after both paths, so split and sorted maps have to meet the same conditions.
    if (std::ranges::all_of(maps, IsForOneSite)) return maps;
    LogWarningFmt("{}::{} : unsupported Bayer type in the DNG CLS map.",
                  "`anonymous-namespace'::SanityCheckDNGParametersWithWarningLog", __LINE__);
    return {};
}

std::vector<GainMap> GetDNGGainMap(const DngPropertyID& dng, DngOpcodes::OpcodeTagId& location)
{
    using enum DngOpcodes::OpcodeTagId;
    // The third list takes precedence; the second is tried only if the third gives nothing usable.
    for (const DngOpcodes::OpcodeTagId list : {OpcodeList3, OpcodeList2})
    {
        std::vector<GainMap> maps = GetDNGGainMapAtLocation(dng, list);
        if (maps.empty()) continue;
        // Set only on success, so the caller must check for an empty result before using the
        // location.
        location = list;
        return maps;
    }
    return {};
}

}  // namespace Vyk
