#pragma once

#include <Vyk/Platform/DngFwd.h>
#include <Vyk/Platform/DngHueSatMap.h>

#include <memory>
#include <optional>
#include <vector>

namespace Vyk
{

class DngPropertyID;
enum class DngTag : std::int32_t;

/// What an entry does to a colour.
using DNGHSVDelta = dng_hue_sat_map::HSBModify;

/// A table of a camera profile that changes colours by hue, saturation and value. Levels go from 0 to 32767.
class VYK_API DNGHSV3DLut
{
public:
    // Null when there is no such table, or none of these sizes.

    /// Takes the table that the tag names: ProfileHueSatMapData1, ProfileHueSatMapData2 or
    /// ProfileLookTableData.
    static std::unique_ptr<DNGHSV3DLut> Create(const dng_camera_profile& profile, DngTag tag);

    /// Takes the deltas of all entries: value after value, in each hue after hue, in each the saturations.
    /// The encoding is 1 for a table over values that are encoded as in sRGB, and 0 for linear ones.
    static std::unique_ptr<DNGHSV3DLut> Create(int hueDivisions, int satDivisions, int valDivisions,
                                               const std::vector<float>& data, int encoding);

    /// Null also for tables of different encodings.
    static std::unique_ptr<DNGHSV3DLut> Interpolate(const DNGHSV3DLut& first, const DNGHSV3DLut& second,
                                                    double weightOfFirst);

    /// Changes one RGB colour. Input and output may be the same. Throws std::runtime_error when a level is
    /// not a number, or the table of a damaged profile makes a hue that is none.
    void Execute(const float* input, float* output) const;

    /// Weakens the table: with 0 it changes nothing, with 1 it stays as it is.
    bool BlendWithIdentity(float amount);

    std::optional<DNGHSVDelta> GetDelta(int hue, int sat, int val) const;
    void GetDivisions(int& hueDivisions, int& satDivisions, int& valDivisions) const;

    bool operator==(const DNGHSV3DLut&) const = default;

private:
    DNGHSV3DLut(const dng_hue_sat_map& map, int encoding) : map_(map), encoding_(encoding) {}

    DNGHSVDelta Interpolate(float hue, float saturation, float value) const;

    dng_hue_sat_map map_;
    int encoding_;
};

/// Reads a table of a DNG file. Null, with a logged error, when a part of it is absent or damaged.
VYK_API std::unique_ptr<DNGHSV3DLut> GetDNGHSV3LUT(const DngPropertyID& dng, DngTag dataTag,
                                                   DngTag dimensionsTag, DngTag encodingTag);

}  // namespace Vyk
