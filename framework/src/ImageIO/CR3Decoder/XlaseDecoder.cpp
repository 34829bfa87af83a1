/*
 * Decodes CR3 codestreams behind numeric handles, each of which maps to a State with header, image
 * layout, parsed tiles and decoded planes. A handle is opened first and then given a codestream;
 * decoding into its own planes also needs a decode level, whereas decoding into a mosaic does not
 * and ends with FinishMosaicRows. The mutex guards the map alone: decoding works on a copied
 * State, whose shared pointers keep tiles and planes alive while other threads replace them.
 * Public methods run their work inside GetStatus, which turns exceptions into status codes.
 */
#include "ImageIO/CR3Decoder/XlaseDecoder.h"

#include <Vyk/Core/CStyle/VYKBuffer.h>
#include <Vyk/Foundation/Threads/Cancellation.h>

#include "ImageIO/CR3Decoder/InverseWavelet.h"
#include "ImageIO/CR3Decoder/PlaneOutput.h"
#include "ImageIO/CR3Decoder/StatusBarrier.h"
#include "ImageIO/RawLoaders/RawRows.h"

#include <algorithm>

namespace xlase
{

namespace
{

void RequireArgument(bool condition) { Require(condition, kXlaseInvalidArgument); }

/// Halves a side so many times, rounded up.
std::uint32_t Reduce(std::uint32_t size, std::uint32_t level) { return (size + (1U << level) - 1) >> level; }

/// Each tile is reduced alone.
std::uint32_t ReduceInTiles(std::uint32_t size, std::uint32_t tileSize, std::uint32_t level)
{
    // The sum can exceed the reduced whole: a side of 10 in tiles of 5 gives 3 + 3 = 6 at level 1,
    // not 5. Without a smaller last tile the remainder is 0 and adds nothing.
    return size / tileSize * Reduce(tileSize, level) + Reduce(size % tileSize, level);
}

// The size is in bytes and must match exactly, or nothing is written; the query methods tell it.
template <class Number>
void Copy(const std::vector<Number>& numbers, std::uint64_t size, std::uint32_t* output)
{
    RequireArgument(output && size == numbers.size() * sizeof(Number));
    std::ranges::copy(numbers, output);
}

std::uint64_t GetStepsSize(const XlaseSubband& subband)
{
    // Starting with sizeof makes the whole product a std::size_t, even if the sizes have a
    // narrower type.
    return sizeof(std::uint32_t) * subband.columns.size * subband.rows.size;
}

void RequireMosaic(const XlaseMainHeader& header, const VYKBuffer& mosaic)
{
    RequireArgument(header.planeCount == 4 && mosaic.GetChannelSampleByteSize() == sizeof(std::uint16_t) &&
                    mosaic.GetSize() ==
                        Vyk::Size(static_cast<int>(header.width), static_cast<int>(header.height)));
}

std::uint16_t* GetMosaicRow(VYKBuffer& mosaic, std::size_t x, std::size_t y)
{
    return &Vyk::GetRawRow(mosaic, static_cast<int>(y))[x];
}

/// Where a row of a tile's plane waits in the two rows that it will share with the others.
std::int16_t* GetPlaneRow(VYKBuffer& mosaic, std::size_t x, std::size_t y, std::size_t width,
                          std::size_t plane)
{
    // For a tile 50 wide at x = 100, row 7 of plane 3 starts at column 2 * 100 + 50 = 250 of
    // mosaic row 15. The four planes together fill columns 200 to 299 of rows 14 and 15, just
    // where their finished samples go.
    return reinterpret_cast<std::int16_t*>(
        GetMosaicRow(mosaic, 2 * x + plane % 2 * width, 2 * y + plane / 2));
}

}  // namespace

// The reference points into the shared tiles, so the State it came from must outlive its use.
const XlaseTile& XlaseDecoder::State::GetTile(std::uint32_t index) const
{
    RequireArgument(index < image.GetTileCount());
    Require(tiles != nullptr, kXlaseInvalidCall);
    return (*tiles)[index];
}

const XlaseStepMap& XlaseDecoder::State::GetStepMap(std::uint32_t tile, std::uint32_t index) const
{
    // The subtraction cannot wrap, since SetDecodeLevel rejects levels above the level count. With
    // 3 levels decoded at level 1, indexes 0 and 1 are allowed; at level 3, index 0 still is.
    RequireArgument(planes && index < std::max(image.levelCount - planes->level, 1U));
    const std::vector<XlaseStepMap>& maps = GetTile(tile).stepMaps;
    // A tile may have fewer step maps than the levels allow.
    RequireArgument(index < maps.size());
    return maps[index];
}

const XlaseSubband& XlaseDecoder::State::GetSubband(std::uint32_t tile, std::uint32_t plane,
                                                    std::uint32_t index) const
{
    // Each level adds three subbands to the lowest one: 3 levels decoded at level 1 give 3 * 2 + 1
    // = 7, so indexes 0 to 6.
    RequireArgument(planes && image.levelCount > 0 && plane < image.planeCount &&
                    index < 3 * std::max(image.levelCount - planes->level, 1U) + 1);
    return GetTile(tile).planes[plane].subbands[index];
}

XlaseDecoder::State XlaseDecoder::GetState(std::uint64_t handle)
{
    const std::lock_guard lock(mutex_);
    const auto found = states_.find(handle);
    RequireArgument(found != states_.end());
    // The copy is made before the lock is released, so later changes to the map do not touch it.
    return found->second;
}

XlaseStatus XlaseDecoder::OpenHandle(const XlaseMainHeader* header, std::uint64_t* handle)
{
    return GetStatus([&] {
        RequireArgument(header && handle);
        const State state{*header, XlaseImage(*header), nullptr, nullptr};
        const std::lock_guard lock(mutex_);
        // The counter moves on after the insertion succeeds, so a failed one changes neither it
        // nor the caller's handle. Handles start at 1 and are not reused after a release.
        states_.emplace(lastHandle_ + 1, state);
        *handle = ++lastHandle_;
    });
}

XlaseStatus XlaseDecoder::GetPlaneSize(std::uint64_t handle, std::uint32_t decodeLevel, std::uint32_t* width,
                                       std::uint32_t* height)
{
    return GetStatus([&] {
        RequireArgument(width && height);
        const XlaseImage image = GetState(handle).image;
        RequireArgument(decodeLevel <= image.levelCount);
        *width = ReduceInTiles(image.planeWidth, image.tileWidth, decodeLevel);
        *height = ReduceInTiles(image.planeHeight, image.tileHeight, decodeLevel);
    });
}

XlaseStatus XlaseDecoder::GetTileCount(std::uint64_t handle, std::uint32_t* count)
{
    return GetStatus([&] {
        RequireArgument(count);
        *count = GetState(handle).image.GetTileCount();
    });
}

XlaseStatus XlaseDecoder::SetCodestream(std::uint64_t handle, const std::uint8_t* data, std::uint64_t size)
{
    return GetStatus([&] {
        RequireArgument(data && size > 0);
        Require(size <= INT32_MAX, kXlaseInvalidCall);
        // Parsing happens before the lock is taken, so other handles stay usable meanwhile.
        const auto tiles = std::make_shared<const std::vector<XlaseTile>>(
            ParseCodestream(GetState(handle).image, {data, size}));
        const std::lock_guard lock(mutex_);
        // If the handle was released during parsing, at() throws std::out_of_range, which
        // GetStatus reports as an invalid argument.
        states_.at(handle).tiles = tiles;
    });
}

XlaseStatus XlaseDecoder::SetDecodeLevel(std::uint64_t handle, std::uint32_t decodeLevel)
{
    return GetStatus([&] {
        const State state = GetState(handle);
        // Setting the same level again keeps the samples decoded so far; another level starts with
        // new planes full of zeros.
        if (state.planes && state.planes->level == decodeLevel) return;
        const auto planes = std::make_shared<DecodedPlanes>();
        planes->level = decodeLevel;
        // This locks the mutex itself, which is not recursive, so it must come before the lock
        // below. Its failure arrives as a status and is thrown again by Require.
        const XlaseStatus status = GetPlaneSize(handle, decodeLevel, &planes->width, &planes->height);
        Require(status == kXlaseSuccess, status);
        planes->samples.resize(std::size_t{state.image.planeCount} * planes->width * planes->height);
        const std::lock_guard lock(mutex_);
        states_.at(handle).planes = planes;
    });
}

XlaseStatus XlaseDecoder::DecodePlane(std::uint64_t handle, std::uint32_t plane)
{
    return GetStatus([&] {
        const State state = GetState(handle);
        // One State serves all tiles, so they end up in the same planes even if another thread
        // changes the level. The first failure ends the loop and leaves earlier tiles stored.
        for (std::uint32_t tile = 0; tile < state.image.GetTileCount(); ++tile)
            DecodeTilePlane(state, tile, plane);
    });
}

XlaseStatus XlaseDecoder::DecodeTilePlane(std::uint64_t handle, std::uint32_t tile, std::uint32_t plane)
{
    return GetStatus([&] { DecodeTilePlane(GetState(handle), tile, plane); });
}

XlaseStatus XlaseDecoder::DecodeTilePlane(std::uint64_t handle, std::uint32_t tile, std::uint32_t plane,
                                          VYKBuffer& mosaic)
{
    return GetStatus([&] {
        const State state = GetState(handle);
        RequireMosaic(state.header, mosaic);
        // The tile's own width, not the nominal one, as a narrower last tile packs its planes side
        // by side too. FinishMosaicRows finds the same width with std::min.
        const std::size_t tileWidth = state.GetTile(tile).width;
        ReadRows(state, tile, plane, 0,
                 [&](std::size_t x, std::size_t y) { return GetPlaneRow(mosaic, x, y, tileWidth, plane); });
    });
}

// All four planes of these rows must be decoded before, and each row may be finished just once:
// afterwards its place holds samples, which a second call would take for plane values.
XlaseStatus XlaseDecoder::FinishMosaicRows(std::uint64_t handle, std::uint32_t firstRow,
                                           std::uint32_t rowCount, VYKBuffer& mosaic)
{
    return GetStatus([&] {
        const State state = GetState(handle);
        RequireMosaic(state.header, mosaic);
        const XlaseImage& image = state.image;
        // The sum is made in 64 bits so that it cannot wrap; once it passes, the 32-bit sum in the
        // loop is right as well.
        RequireArgument(std::uint64_t{firstRow} + rowCount <= image.planeHeight);
        std::vector<std::int16_t> copies(std::size_t{4} * std::min(image.tileWidth, image.planeWidth));
        for (std::size_t y = firstRow; y < firstRow + rowCount; ++y)
            for (std::size_t x = 0; x < image.planeWidth; x += image.tileWidth)
            {
                const std::size_t width = std::min<std::size_t>(image.tileWidth, image.planeWidth - x);
                PlaneRows rows;
                for (std::size_t plane = 0; plane < rows.size(); ++plane)
                {
                    std::int16_t* const copy = &copies[plane * width];
                    // The output goes to the very places that hold the plane rows, so they are
                    // copied out before anything is overwritten.
                    std::copy_n(GetPlaneRow(mosaic, x, y, width, plane), width, copy);
                    rows[plane] = copy;
                }
                OutputMosaicRows(state.header, rows, width, GetMosaicRow(mosaic, 2 * x, 2 * y),
                                 GetMosaicRow(mosaic, 2 * x, 2 * y + 1));
            }
    });
}

// Writes into the shared planes without a lock. Different tiles or planes touch different samples,
// so threads can decode them at once, but not the same tile and plane.
void XlaseDecoder::DecodeTilePlane(const State& state, std::uint32_t tile, std::uint32_t plane) const
{
    Require(state.planes != nullptr, kXlaseInvalidCall);
    DecodedPlanes& planes = *state.planes;
    ReadRows(state, tile, plane, planes.level, [&](std::size_t x, std::size_t y) {
        return &planes.samples[(std::size_t{plane} * planes.height + y) * planes.width + x];
    });
}

template <class GetRow>
void XlaseDecoder::ReadRows(const State& state, std::uint32_t tileIndex, std::uint32_t plane,
                            std::uint32_t decodeLevel, const GetRow& getRow) const
{
    const XlaseImage& image = state.image;
    RequireArgument(plane < image.planeCount);
    const XlaseTile& tile = state.GetTile(tileIndex);
    // Tiles further left and above have the full tile size, so their reduced sizes add up to the
    // position. With 3 tile columns, tile 5 is in column 2 and row 1.
    const std::size_t left =
        std::size_t{tileIndex % image.tileColumns} * Reduce(image.tileWidth, decodeLevel);
    const std::size_t top =
        std::size_t{tileIndex / image.tileColumns} * Reduce(image.tileHeight, decodeLevel);
    const std::uint32_t width = Reduce(tile.width, decodeLevel);
    const std::uint32_t height = Reduce(tile.height, decodeLevel);
    const auto source = ReadTilePlane(image, tile, plane, image.levelCount - decodeLevel);
    for (std::uint32_t y = 0; y < height; ++y)
    {
        // Tested before each row, so cancelling leaves the rows above it stored and ends with
        // kXlaseRuntimeError.
        Require(!cancel_ || !cancel_->Test(), kXlaseRuntimeError);
        // The source may deliver rows longer than the tile, hence first(width). Its span lasts
        // only until the next ReadRow, so the row is stored at once.
        StoreRow(source->ReadRow().first(width), getRow(left, top + y));
    }
}

XlaseStatus XlaseDecoder::GetDecodedData(std::uint64_t handle, std::uint32_t firstRow, std::uint32_t rowCount,
                                         std::uint8_t* data, std::uint64_t size)
{
    return GetStatus([&] {
        RequireArgument(data);
        const State state = GetState(handle);
        Require(state.planes != nullptr, kXlaseInvalidCall);
        const DecodedPlanes& planes = *state.planes;
        // Rows are counted in planes, not in the mosaic. Those not decoded since the level was set
        // still hold zeros.
        RequireArgument(rowCount > 0 && std::uint64_t{firstRow} + rowCount <= planes.height);
        OutputPlaneRows(state.header, planes.samples, planes.width, firstRow, rowCount, {data, size});
    });
}

XlaseStatus XlaseDecoder::ReleaseHandle(std::uint64_t handle)
{
    return GetStatus([&] {
        const std::lock_guard lock(mutex_);
        // Calls already under way keep their copied State; an unknown handle erases nothing and is
        // reported.
        RequireArgument(states_.erase(handle) == 1);
    });
}

XlaseStatus XlaseDecoder::QueryTileQpTableSize(std::uint64_t handle, std::uint32_t tile, std::uint64_t* size)
{
    return GetStatus([&] {
        RequireArgument(size);
        *size = GetState(handle).GetTile(tile).quantisationTable.size() * sizeof(std::uint32_t);
    });
}

XlaseStatus XlaseDecoder::ReadTileQpTable(std::uint64_t handle, std::uint32_t tile, std::uint64_t size,
                                          std::uint32_t* table)
{
    // The temporary State lives until the end of the full expression, which keeps the table alive
    // during the copy.
    return GetStatus([&] { Copy(GetState(handle).GetTile(tile).quantisationTable, size, table); });
}

XlaseStatus XlaseDecoder::QueryStepMapSize(std::uint64_t handle, std::uint32_t tile, std::uint32_t index,
                                           std::uint64_t* size)
{
    return GetStatus([&] {
        RequireArgument(size);
        *size = GetState(handle).GetStepMap(tile, index).steps.size() * sizeof(std::uint32_t);
    });
}

XlaseStatus XlaseDecoder::ReadStepMap(std::uint64_t handle, std::uint32_t tile, std::uint32_t index,
                                      std::uint64_t size, std::uint32_t* steps)
{
    return GetStatus([&] { Copy(GetState(handle).GetStepMap(tile, index).steps, size, steps); });
}

XlaseStatus XlaseDecoder::QuerySubbandStepsSize(std::uint64_t handle, std::uint32_t tile, std::uint32_t plane,
                                                std::uint32_t subband, std::uint64_t* size)
{
    return GetStatus([&] {
        RequireArgument(size);
        const State state = GetState(handle);
        *size = GetStepsSize(state.GetSubband(tile, plane, subband));
    });
}

XlaseStatus XlaseDecoder::ReadSubbandSteps(std::uint64_t handle, std::uint32_t tile, std::uint32_t plane,
                                           std::uint32_t subband, std::uint64_t size, std::uint32_t* steps)
{
    return GetStatus([&] {
        const State state = GetState(handle);
        const XlaseSubband& band = state.GetSubband(tile, plane, subband);
        // Subbands 0 to 3 share map 0, subbands 4 to 6 use map 1, and so on.
        const XlaseStepMap& map = state.GetStepMap(tile, subband == 0 ? 0 : (subband - 1) / 3);
        RequireArgument(steps && size == GetStepsSize(band));
        std::vector<std::int32_t> line(band.columns.size);
        for (int y = 0; y < band.rows.size; ++y)
        {
            GetSubbandSteps(band, map, y, line);
            // The returned position is just past the row, so the next row follows without a gap.
            steps = std::ranges::copy(line, steps).out;
        }
    });
}

}  // namespace xlase
