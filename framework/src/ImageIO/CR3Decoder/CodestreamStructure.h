#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

struct XlaseMainHeader;

/// The geometry of an image, as the size of one plane.
struct XlaseImage
{
    /// Throws LaseException for a header that no image can have.
    explicit XlaseImage(const XlaseMainHeader& header);

    std::uint32_t GetTileCount() const { return tileColumns * tileRows; }

    std::uint32_t version;
    std::uint32_t planeCount;
    std::uint32_t levelCount;  ///< of the wavelets
    std::uint32_t headerSize;
    std::uint32_t planeWidth;
    std::uint32_t planeHeight;
    std::uint32_t tileWidth;
    std::uint32_t tileHeight;
    std::uint32_t tileColumns;
    std::uint32_t tileRows;

    // Whether tiles use coefficients of their neighbours.

    bool sharesColumns;
    bool sharesRows;
};

/// The coefficients of a subband in one direction.
struct XlaseExtent
{
    int size = 0;    ///< with those below
    int before = 0;  ///< that come from the last tile
    int after = 0;   ///< that come from the next tile

    /// The coefficient in the tile that is nearest to the one with the index.
    int FindInside(int index) const;
};

struct XlaseSubband
{
    std::span<const std::uint8_t> data;
    XlaseExtent columns;
    XlaseExtent rows;
    int level = 0;  ///< 1 for the finest wavelets

    // Of the first version.

    bool changesQuantisation = false;  ///< before each line
    std::uint32_t quantisation = 4;

    // Of the second version.

    std::uint32_t stepMultiplier = 0;
    std::uint32_t stepBase = 0;
};

struct XlasePlane
{
    std::vector<XlaseSubband> subbands;  ///< the one without wavelets, then three for each level
    bool isPredictive = true;
    int rounding = 0;
};

/// The quantisation steps for the wavelets of a level.
struct XlaseStepMap
{
    std::size_t columns = 0;
    std::vector<std::uint32_t> steps;
};

struct XlaseTile
{
    int width = 0;
    int height = 0;
    std::vector<XlasePlane> planes{};
    std::vector<std::int32_t> quantisationTable{};
    std::vector<XlaseStepMap> stepMaps{};  ///< the coarsest level first; none without a table
};

namespace xlase
{

/// The tiles row by row. They refer to the codestream. Throws LaseException for a damaged one.
std::vector<XlaseTile> ParseCodestream(const XlaseImage& image, std::span<const std::uint8_t> codestream);

/// What the coefficients are multiplied with for a quantisation parameter.
std::uint32_t GetQuantisationStep(std::uint32_t parameter);

/// The same for a line of a subband, whose coefficients have steps of their own.
void GetSubbandSteps(const XlaseSubband& subband, const XlaseStepMap& map, int line,
                     std::span<std::int32_t> steps);

}  // namespace xlase
