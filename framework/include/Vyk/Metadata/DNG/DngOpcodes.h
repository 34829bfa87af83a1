#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>

#include <cstdint>
#include <iosfwd>
#include <utility>
#include <vector>

namespace Vyk
{
class DngPropertyID;
}

namespace Vyk::DngOpcodes
{

/// The operations that a DNG file asks of its reader. Files may hold other numbers too.
enum class Id : std::uint32_t
{
    WarpRectilinear = 1,
    WarpFisheye = 2,
    FixVignetteRadial = 3,
    FixBadPixelsConstant = 4,
    FixBadPixelsList = 5,
    TrimBounds = 6,
    MapTable = 7,
    MapPolynomial = 8,
    GainMap = 9,
    DeltaPerRow = 10,
    DeltaPerColumn = 11,
    ScalePerRow = 12,
    ScalePerColumn = 13,
};

/// Writes name and description; nothing, with a logged error, for an unknown number.
VYK_API std::ostream& operator<<(std::ostream& stream, const Id& id);

/// The lists of opcodes, each with the number of its tag.
enum class OpcodeTagId : std::uint32_t
{
    OpcodeList1 = 51008,  ///< for the raw data as the file holds it
    OpcodeList2 = 51009,  ///< for linear values
    OpcodeList3 = 51022,  ///< for the image after demosaicing
};

/// The opcodes of a list with their parameters as the file holds them, big-endian. Empty when a part cannot
/// be read.
VYK_API std::vector<std::pair<Id, std::vector<signed char>>> ParseOpcodesData(const DngPropertyID& dng,
                                                                              OpcodeTagId list);
VYK_API std::vector<Id> GetIdsFromOpcodeTag(const DngPropertyID& dng, OpcodeTagId list);

/// Appends the number of the list, the number of its opcodes and these; nothing for an empty list.
VYK_API void AppendOpcodeIds(const DngPropertyID& dng, OpcodeTagId list, std::vector<std::uint32_t>& ids);

/// A grid of gains over an area of the image.
class VYK_API GainMap
{
public:
    static Id GetId() { return Id::GainMap; }

    Rect GetImageROI() const;

    /// Position of the first grid point and distance to the next, as fractions of the image.
    Vector2D_T<double> GetMapOrigin() const { return {mapOriginH, mapOriginV}; }
    Vector2D_T<double> GetMapSpacing() const { return {mapSpacingH, mapSpacingV}; }

    /// Columns and rows of the grid.
    Size GetMapSize() const { return {mapPointsH, mapPointsV}; }

    /// The map applies to every n-th column and row.
    Vector2D_T<int> GetPitch() const { return {colPitch, rowPitch}; }

    /// The first plane of the image that the map applies to, and their number.
    int GetPlane() const { return plane; }
    int GetPlanes() const { return planes; }

    /// Planes of the grid.
    int GetPlanesCount() const { return mapPlanes; }

    /// Number of gains that the grid should have.
    std::uint64_t GetDataSize() const;

    /// The gain of a grid point; 0 outside the grid.
    float GetGain(int row, int column, int gridPlane) const;

    /// One map for each plane of the grid, for an image of which each map sees every second row and column.
    std::vector<GainMap> SplitByPlanes() const;

    // As the file holds them. The last row and column belong to the area.

    std::int32_t top = 0;
    std::int32_t left = 0;
    std::int32_t bottom = 0;
    std::int32_t right = 0;
    std::int32_t plane = 0;
    std::int32_t planes = 0;
    std::int32_t rowPitch = 0;
    std::int32_t colPitch = 0;
    std::int32_t mapPointsV = 0;
    std::int32_t mapPointsH = 0;
    double mapSpacingV = 0;
    double mapSpacingH = 0;
    double mapOriginV = 0;
    double mapOriginH = 0;
    std::int32_t mapPlanes = 0;
    std::vector<float> gains;  ///< by grid row, then column, then plane
};

/// A gain that grows with the distance from the centre.
struct VYK_API FixVignetteRadial
{
    static Id GetId() { return Id::FixVignetteRadial; }

    double k0 = 0;
    double k1 = 0;
    double k2 = 0;
    double k3 = 0;
    double k4 = 0;
    double cx = 0;
    double cy = 0;
};

}  // namespace Vyk::DngOpcodes
