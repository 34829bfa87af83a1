/*
 * Checks the main header of a codestream and splits the codestream into tiles, planes and
 * subbands. An XlaseImage must be built first, as it validates the header and works out the tile
 * grid that ParseCodestream follows. Two positions then move forward together, one through the
 * small headers and one through the data they describe, so the order of the reads is part of the
 * format. The subbands refer to the given bytes without copying them, so these must outlive the
 * tiles. GetSubbandSteps later turns a tile's step map into one step for each coefficient.
 */
#include "ImageIO/CR3Decoder/CodestreamStructure.h"

#include "Foundation/Math/DivideUp.h"
#include "Foundation/Memory/BigEndian.h"
#include "ImageIO/CR3Decoder/EntropyDecoder.h"
#include "ImageIO/CR3Decoder/LaseException.h"

#include <algorithm>

namespace
{

using Vyk::DivideUp;
using xlase::Require;

constexpr std::uint32_t kFirstVersion = 0x100;
constexpr std::uint32_t kSecondVersion = 0x200;
constexpr int kMostLevels = 3;

void RequireArgument(bool condition) { Require(condition, kXlaseInvalidArgument); }

// The range must lie inside the bytes, as subspan does not check it, and the result holds at most
// 4 bytes.
std::uint32_t ReadNumber(std::span<const std::uint8_t> bytes, std::size_t offset, std::size_t size)
{
    return static_cast<std::uint32_t>(Vyk::ReadBigEndian(bytes.subspan(offset, size)));
}

void CheckSamples(const XlaseMainHeader& header)
{
    RequireArgument(header.codestreamHeaderSize > 0);
    RequireArgument(header.encodingType <= 1 || header.encodingType == 3);
    // Encoding type 1 allows one more bit than the others.
    RequireArgument(header.sampleBits >= 8 && header.sampleBits <= (header.encodingType == 1 ? 15U : 14U));
    const bool isGray = header.planeCount == 1;
    RequireArgument(isGray || header.planeCount == 4);
    // Eight bits go with a single plane and nothing else, so four planes have at least nine.
    RequireArgument(isGray == (header.sampleBits == 8));
    // The combined number is odd as soon as one of the four sizes is, so a single test demands
    // that all are even. The constructor later halves them without a remainder.
    if (isGray)
        RequireArgument(header.cfaPhase == 0 && header.encodingType == 0);
    else
        RequireArgument(header.cfaPhase <= 3 &&
                        (header.width | header.height | header.tileWidth | header.tileHeight) % 2 == 0);
    RequireArgument(header.levelCount <= kMostLevels && header.hasTileColumns <= 1 &&
                    header.hasTileRows <= 1 && header.hasExtension <= 1);
    // The fields for the median bits count only in the second version with an extension; otherwise
    // they are ignored, whatever they hold.
    if (header.version == kFirstVersion || header.hasExtension == 0) return;
    RequireArgument(header.hasMedianBits <= 1);
    RequireArgument(header.hasMedianBits == 0 || header.medianBits > header.sampleBits);
}

/// The number of tiles in one direction.
std::uint32_t CountTiles(std::uint32_t size, std::uint32_t tileSize)
{
    constexpr std::uint32_t kLargestSize = 32767;
    constexpr std::uint32_t kSmallestTile = 22;
    constexpr std::uint32_t kMostTiles = 255;
    // These limits also protect the next lines: the tile size cannot be 0 in the division, and
    // there is at least one tile.
    RequireArgument(size <= kLargestSize && tileSize <= size && tileSize >= kSmallestTile);
    const std::uint32_t count = DivideUp(size, tileSize);
    // The last tile takes what is left and must not be too small either. A size of 1010 with tiles
    // of 1000 leaves 10 and is refused, while 1022 leaves 22 and passes.
    RequireArgument(count <= kMostTiles && size - (count - 1) * tileSize >= kSmallestTile);
    return count;
}

/// One direction of a tile.
struct TileSide
{
    // The samples of one plane in this tile, without anything from its neighbours.
    int size = 0;
    bool hasBefore = false;  ///< a tile whose coefficients it uses
    bool hasAfter = false;
};

TileSide GetTileSide(std::uint32_t index, std::uint32_t count, std::uint32_t size, std::uint32_t tileSize,
                     bool sharesCoefficients)
{
    const bool isLast = index + 1 == count;
    // The last tile gets the remainder: with a size of 2500 and tiles of 1000, the tile at index 2
    // has 500.
    return {.size = static_cast<int>(isLast ? size - index * tileSize : tileSize),
            .hasBefore = sharesCoefficients && index > 0,
            .hasAfter = sharesCoefficients && !isLast};
}

/// The subbands of a level in one direction.
struct LevelExtents
{
    XlaseExtent high;
    XlaseExtent low;
};

/// How many coefficients of the next tile the levels need.
struct Extension
{
    // Counts for the high and low subbands of one level, added behind the tile's own coefficients.
    std::uint8_t high;
    std::uint8_t low;
};

/// By the number of levels, the tile's size modulo 8, and the level from the finest one on.
constexpr Extension kExtensions[kMostLevels][8][kMostLevels] = {
    {{{1, 1}}, {{1, 0}}, {{1, 1}}, {{1, 0}}, {{1, 1}}, {{1, 0}}, {{1, 1}}, {{1, 0}}},
    {{{1, 1}, {1, 1}},
     {{1, 0}, {1, 0}},
     {{1, 2}, {2, 1}},
     {{1, 1}, {1, 1}},
     {{1, 1}, {1, 1}},
     {{1, 0}, {1, 0}},
     {{1, 2}, {2, 1}},
     {{1, 1}, {1, 1}}},
    {{{1, 1}, {1, 1}, {1, 1}},
     {{1, 0}, {1, 0}, {1, 0}},
     {{1, 2}, {2, 2}, {2, 1}},
     {{1, 1}, {1, 2}, {2, 1}},
     {{1, 1}, {1, 2}, {2, 1}},
     {{1, 0}, {1, 1}, {1, 1}},
     {{1, 2}, {2, 1}, {1, 1}},
     {{1, 1}, {1, 1}, {1, 1}}},
};

/// From the finest level on.
std::array<LevelExtents, kMostLevels> GetLevelExtents(const TileSide& side, int levelCount)
{
    // Only the first levelCount entries are filled in; the others must not be used.
    std::array<LevelExtents, kMostLevels> levels;
    int size = side.size;
    for (int i = 0; i < levelCount; ++i)
    {
        // The column of the table depends on the size of the whole tile, not on the halved size,
        // since its remainder by 8 settles how up to three halvings round. Without a following
        // tile nothing is added.
        const Extension extension =
            side.hasAfter ? kExtensions[levelCount - 1][side.size % 8][i] : Extension{};
        // A tile of 100 with two levels and neighbours on both sides has remainder 4, for which
        // the table adds 1 throughout. The finest level gets 50 + 1 + 1 = 52 high and 50 + 1 = 51
        // low coefficients, the next one 27 and 26.
        levels[i].high = {size / 2 + side.hasBefore + extension.high, side.hasBefore, extension.high};
        // Rounding up gives the odd sample to the low subband: 25 splits into 12 high and 13 low.
        // Only the low part is split further.
        size = DivideUp(size, 2);
        levels[i].low = {size + extension.low, 0, extension.low};
    }
    return levels;
}

void SetSubbandSizes(const TileSide& columns, const TileSide& rows, int levelCount, XlasePlane& plane)
{
    const auto columnLevels = GetLevelExtents(columns, levelCount);
    const auto rowLevels = GetLevelExtents(rows, levelCount);
    const auto set = [&](int index, const XlaseExtent& width, const XlaseExtent& height, int level) {
        plane.subbands[index].columns = width;
        plane.subbands[index].rows = height;
        plane.subbands[index].level = level;
    };
    // Without wavelet levels the single subband holds the samples of the tile themselves.
    if (levelCount == 0) return set(0, {columns.size}, {rows.size}, 0);
    set(0, columnLevels[levelCount - 1].low, rowLevels[levelCount - 1].low, levelCount);
    for (int i = 0; i < levelCount; ++i)
    {
        // Subband 0 is the low part of the coarsest level, followed by three subbands for each
        // level up to the finest. With three levels the finest starts at 3 * 2 + 1 = 7 and the
        // coarsest at 1. The three are high in columns, high in rows, and high in both.
        const int first = 3 * (levelCount - 1 - i) + 1;
        set(first, columnLevels[i].high, rowLevels[i].low, i + 1);
        set(first + 1, columnLevels[i].low, rowLevels[i].high, i + 1);
        set(first + 2, columnLevels[i].high, rowLevels[i].high, i + 1);
    }
}

/// Reads the headers of the tiles, planes and subbands.
class HeaderReader
{
public:
    explicit HeaderReader(std::span<const std::uint8_t> bytes) : bytes_(bytes) {}

    /// What follows the marker, of which there are two, and the length.
    std::span<const std::uint8_t> ReadNext(std::uint32_t marker)
    {
        constexpr std::size_t kStartSize = 4;
        constexpr std::uint32_t kOtherMarker = 0x10;
        Require(bytes_.size() >= kStartSize, kXlaseMalformedHeader);
        const std::uint32_t found = ReadNumber(bytes_, 0, 2);
        const std::size_t length = ReadNumber(bytes_, 2, 2);
        // The second marker differs by one bit, so 0xFF01 has the partner 0xFF11.
        hasOtherMarker_ = found == (marker | kOtherMarker);
        // Callers may read the first 8 bytes without a check of their own because shorter lengths
        // are refused here. For anything beyond they must test the size.
        Require((found == marker || hasOtherMarker_) && (length == 8 || length == 16) &&
                    bytes_.size() - kStartSize >= length,
                kXlaseMalformedHeader);
        const auto content = bytes_.subspan(kStartSize, length);
        bytes_ = bytes_.subspan(kStartSize + length);
        return content;
    }

    // Speaks of the latest header only, so it has to be asked before the next ReadNext.
    bool HasOtherMarker() const { return hasOtherMarker_; }

private:
    std::span<const std::uint8_t> bytes_;
    bool hasOtherMarker_ = false;
};

/// Takes bytes from the start of the data.
std::span<const std::uint8_t> TakeFront(std::span<const std::uint8_t>& data, std::size_t size)
{
    // Checking before the cut keeps a size from the file from reaching beyond the data that
    // encloses it.
    Require(size <= data.size(), kXlaseEndOfData);
    const auto front = data.first(size);
    data = data.subspan(front.size());
    return front;
}

void ParseSubband(HeaderReader& headers, std::size_t index, std::span<const std::uint8_t>& planeData,
                  XlaseSubband& subband)
{
    const auto header = headers.ReadNext(0xFF03);
    const std::uint32_t size = ReadNumber(header, 0, 4);
    std::uint32_t tailSize = 0;
    if (headers.HasOtherMarker())
    {
        // The size is tested first, so the reads further back stay inside the header. The index
        // sits in the top 4 bits of its 16-bit field: subband 9, the highest with three levels, is
        // 0x9000.
        Require(
            header.size() == 16 && ReadNumber(header, 4, 2) == index << 12 && ReadNumber(header, 14, 2) == 0,
            kXlaseMalformedHeader);
        // In the long form the steps come from the multiplier and the base together with the step
        // map, not from one quantisation number.
        subband.quantisation = 0;
        subband.stepMultiplier = ReadNumber(header, 6, 2);
        subband.stepBase = ReadNumber(header, 8, 4);
        tailSize = ReadNumber(header, 12, 2);
    }
    else
    {
        // From the top, the word holds 4 bits of index, 1 flag, 8 bits of quantisation and 19 bits
        // of tail size. For example, 0x10280010 means index 1, flag off, quantisation 5 and a tail
        // of 16 bytes.
        const std::uint32_t word = ReadNumber(header, 4, 4);
        Require(header.size() == 8 && word >> 28 == index, kXlaseMalformedHeader);
        subband.changesQuantisation = (word >> 27 & 1) != 0;
        subband.quantisation = word >> 19 & 0xFF;
        tailSize = word & 0x7FFFF;
    }
    // Without this check the subtraction below could wrap around to a huge size.
    Require(tailSize <= size, kXlaseMalformedHeader);
    // The plane's data moves on by the full size, tail included, so the next subband starts in the
    // right place. With a size of 100 and a tail of 4, the subband keeps 96 bytes.
    auto data = TakeFront(planeData, size);
    subband.data = TakeFront(data, size - tailSize);
    // Only wavelets can be all zero.
    Require(index > 0 || !subband.data.empty(), kXlaseEndOfData);
}

XlasePlane ParsePlane(HeaderReader& headers, std::size_t index, std::size_t levelCount,
                      std::span<const std::uint8_t>& tileData)
{
    const auto header = headers.ReadNext(0xFF02);
    // Byte 4 packs the plane's index in its upper half, then the predictive flag and two bits of
    // rounding code.
    Require(header.size() == 8 && header[4] >> 4 == static_cast<int>(index) && ReadNumber(header, 5, 3) == 0,
            kXlaseMalformedHeader);
    XlasePlane plane;
    plane.isPredictive = (header[4] >> 3 & 1) != 0;
    const int roundingCode = header[4] >> 1 & 3;
    Require(roundingCode == 0 || (levelCount == 0 && plane.isPredictive), kXlaseMalformedHeader);
    // The codes 0, 1, 2 and 3 become 0, 1, 2 and 4.
    plane.rounding = 1 << roundingCode >> 1;
    // The subbands are cut from the plane's own part, so a wrong subband size fails here instead
    // of reaching into the next plane.
    auto data = TakeFront(tileData, ReadNumber(header, 0, 4));
    plane.subbands.resize(3 * levelCount + 1);
    for (std::size_t i = 0; i < plane.subbands.size(); ++i)
        ParseSubband(headers, i, data, plane.subbands[i]);
    return plane;
}

/// The mean of the parameters in so many rows tells the step.
XlaseStepMap MakeStepMap(const std::vector<std::int32_t>& table, std::size_t columns, std::size_t rowsPerStep)
{
    const std::size_t rows = table.size() / columns;
    XlaseStepMap map{columns, {}};
    for (std::size_t y = 0; y < rows; y += rowsPerStep)
        for (std::size_t x = 0; x < columns; ++x)
        {
            std::int32_t sum = 0;
            // When the rows run out, the last one is repeated so that the divisor stays right.
            // With 5 rows and 4 for each step, the second step uses row 4 four times.
            for (std::size_t i = y; i < y + rowsPerStep; ++i)
                sum += table[std::min(i, rows - 1) * columns + x];
            map.steps.push_back(xlase::GetQuantisationStep(sum / static_cast<std::int32_t>(rowsPerStep)));
        }
    return map;
}

void DecodeSteps(std::span<const std::uint8_t> data, std::size_t levelCount, XlaseTile& tile)
{
    // One parameter covers 8 columns and 2 rows of the tile.
    const std::size_t columns = DivideUp(tile.width, 8);
    tile.quantisationTable = xlase::DecodeQuantisationTable(data, columns, DivideUp(tile.height, 2));
    // The maps run from the coarsest level to the finest. A row of coefficients at level 3 covers
    // 8 rows of the tile and so 4 rows of parameters, while one at level 1 covers a single row of
    // parameters. Without levels no map is made.
    for (std::size_t level = levelCount; level > 0; --level)
        tile.stepMaps.push_back(MakeStepMap(tile.quantisationTable, columns, std::size_t{1} << (level - 1)));
}

XlaseTile ParseTile(const XlaseImage& image, std::uint32_t index, HeaderReader& headers,
                    std::span<const std::uint8_t>& imageData)
{
    constexpr std::uint32_t kHasQuantisation = 0x4000;
    const auto header = headers.ReadNext(0xFF01);
    // The length alone tells whether quantisation data come before the planes; the checks below
    // make the marker and the flag field agree with it.
    const bool hasQuantisation = header.size() == 16;
    Require(ReadNumber(header, 4, 2) == index &&
                ReadNumber(header, 6, 2) == (hasQuantisation ? kHasQuantisation : 0) &&
                (!hasQuantisation || (headers.HasOtherMarker() && ReadNumber(header, 14, 2) == 0)),
            kXlaseMalformedHeader);

    // Tiles are numbered row by row, so the remainder gives the column and the quotient the row.
    const TileSide columns = GetTileSide(index % image.tileColumns, image.tileColumns, image.planeWidth,
                                         image.tileWidth, image.sharesColumns);
    const TileSide rows = GetTileSide(index / image.tileColumns, image.tileRows, image.planeHeight,
                                      image.tileHeight, image.sharesRows);
    XlaseTile tile{.width = columns.size, .height = rows.size};
    auto data = TakeFront(imageData, ReadNumber(header, 0, 4));
    if (hasQuantisation)
    {
        const auto quantisationData = TakeFront(data, ReadNumber(header, 8, 4));
        // These bytes are skipped; the call matters only for moving the data on to the first
        // plane.
        TakeFront(data, ReadNumber(header, 12, 2));
        // For the first version the quantisation data are passed over but not decoded, and the
        // tile has no step maps.
        if (image.version == kSecondVersion) DecodeSteps(quantisationData, image.levelCount, tile);
    }
    for (std::size_t i = 0; i < image.planeCount; ++i)
    {
        tile.planes.push_back(ParsePlane(headers, i, image.levelCount, data));
        // The sizes can only be set now, since ParsePlane creates the list of subbands.
        SetSubbandSizes(columns, rows, static_cast<int>(image.levelCount), tile.planes.back());
    }
    return tile;
}

}  // namespace

XlaseImage::XlaseImage(const XlaseMainHeader& header)
    : version(header.version),
      planeCount(header.planeCount),
      levelCount(header.levelCount),
      headerSize(header.codestreamHeaderSize)
{
    Require(version == kFirstVersion || version == kSecondVersion, kXlaseUnsupported);
    // Has to come before the divisions below, which rely on even sizes when there are four planes.
    CheckSamples(header);
    // With four planes each one holds a single sample of every 2 x 2 cell, so a width of 6000
    // gives planes of 3000.
    const std::uint32_t cellSize = planeCount == 1 ? 1 : 2;
    planeWidth = header.width / cellSize;
    planeHeight = header.height / cellSize;
    tileWidth = header.tileWidth / cellSize;
    tileHeight = header.tileHeight / cellSize;
    tileColumns = CountTiles(planeWidth, tileWidth);
    tileRows = CountTiles(planeHeight, tileHeight);
    // Neighbouring tiles share wavelet coefficients, so without levels there is nothing to share.
    sharesColumns = header.hasTileColumns != 0 && levelCount > 0;
    sharesRows = header.hasTileRows != 0 && levelCount > 0;
}

int XlaseExtent::FindInside(int index) const
{
    // Coefficients that belong to a neighbour are mapped to the nearest one of the tile itself.
    // With a size of 52 and one on either side, indices 0 and 1 give 0, and 50 and 51 give 49. The
    // inner max keeps the upper limit from falling below 0, which clamp does not allow.
    return std::clamp(index - before, 0, std::max(size - before - after - 1, 0));
}

std::vector<XlaseTile> xlase::ParseCodestream(const XlaseImage& image,
                                              std::span<const std::uint8_t> codestream)
{
    // Both cuts below need the header to lie within the codestream.
    Require(image.headerSize <= codestream.size(), kXlaseMalformedHeader);
    HeaderReader headers(codestream.first(image.headerSize));
    auto data = codestream.subspan(image.headerSize);
    std::vector<XlaseTile> tiles;
    for (std::uint32_t i = 0; i < image.GetTileCount(); ++i)
        tiles.push_back(ParseTile(image, i, headers, data));
    return tiles;
}

std::uint32_t xlase::GetQuantisationStep(std::uint32_t parameter)
{
    static constexpr std::array<std::uint32_t, 6> kSteps{40, 45, 51, 57, 64, 72};
    constexpr std::uint32_t kUnshifted = 6;
    const std::uint32_t step = kSteps[parameter % kSteps.size()];
    const std::uint32_t shift = parameter / kSteps.size();
    // Six parameters further on the step doubles: 30 gives 40 >> 1 = 20, 36 gives 40 and 42 gives
    // 80. The remainder by 32 keeps the shift within the width of the number.
    return shift < kUnshifted ? step >> (kUnshifted - shift) : step << (shift - kUnshifted) % 32;
}

void xlase::GetSubbandSteps(const XlaseSubband& subband, const XlaseStepMap& map, int line,
                            std::span<std::int32_t> steps)
{
    constexpr std::int32_t kHighestStep = 0x168000;
    // The map must be the one made for this subband's level, as its rows correspond to the rows of
    // that level.
    const std::uint32_t* const row = &map.steps[subband.rows.FindInside(line) * map.columns];
    for (std::size_t i = 0; i < steps.size(); ++i)
    {
        // A map column spans 8 columns of the tile, while a coefficient at level 1 spans 2. Four
        // neighbours then share a step, which is a shift by 3 - 1 = 2; at level 3 each coefficient
        // has its own column.
        const int column = subband.columns.FindInside(static_cast<int>(i)) >> (kMostLevels - subband.level);
        // The multiplier counts in eighths: a step of 40 with multiplier 12 and base 3 gives 480 /
        // 8 + 3 = 63.
        const std::uint32_t step = (row[column] * subband.stepMultiplier >> 3) + subband.stepBase;
        // The lower limit keeps a step from becoming 0, which small parameters would otherwise
        // give.
        steps[i] = std::clamp(static_cast<std::int32_t>(step), 1, kHighestStep);
    }
}
