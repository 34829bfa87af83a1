#pragma once

#include <Vyk/ImageIO/CR3Decoder/CodestreamDecoder.h>

#include "ImageIO/CR3Decoder/CodestreamStructure.h"

#include <map>
#include <memory>
#include <mutex>
#include <vector>

class Testable;
class VYKBuffer;

namespace xlase
{

class XlaseDecoder : public IXlaseDecoderInternal
{
public:
    /// The test ends the decoding of planes; it may be null.
    explicit XlaseDecoder(const Testable* cancel = nullptr) : cancel_(cancel) {}

    XlaseStatus OpenHandle(const XlaseMainHeader* header, std::uint64_t* handle) override;
    XlaseStatus GetPlaneSize(std::uint64_t handle, std::uint32_t decodeLevel, std::uint32_t* width,
                             std::uint32_t* height) override;
    XlaseStatus GetTileCount(std::uint64_t handle, std::uint32_t* count) override;
    XlaseStatus SetCodestream(std::uint64_t handle, const std::uint8_t* data, std::uint64_t size) override;
    XlaseStatus SetDecodeLevel(std::uint64_t handle, std::uint32_t decodeLevel) override;
    XlaseStatus DecodePlane(std::uint64_t handle, std::uint32_t plane) override;
    XlaseStatus DecodeTilePlane(std::uint64_t handle, std::uint32_t tile, std::uint32_t plane) override;
    XlaseStatus GetDecodedData(std::uint64_t handle, std::uint32_t firstRow, std::uint32_t rowCount,
                               std::uint8_t* data, std::uint64_t size) override;
    XlaseStatus ReleaseHandle(std::uint64_t handle) override;

    // Without a decode level, into a mosaic of the image's size. The planes of a tile lie side by side there
    // until their rows are finished, so that threads which decode them do not write into the same cache
    // lines.

    XlaseStatus DecodeTilePlane(std::uint64_t handle, std::uint32_t tile, std::uint32_t plane,
                                VYKBuffer& mosaic);

    /// For so many rows of the planes, each of which makes two of the mosaic.
    XlaseStatus FinishMosaicRows(std::uint64_t handle, std::uint32_t firstRow, std::uint32_t rowCount,
                                 VYKBuffer& mosaic);

    XlaseStatus QueryTileQpTableSize(std::uint64_t handle, std::uint32_t tile, std::uint64_t* size) override;
    XlaseStatus ReadTileQpTable(std::uint64_t handle, std::uint32_t tile, std::uint64_t size,
                                std::uint32_t* table) override;
    XlaseStatus QueryStepMapSize(std::uint64_t handle, std::uint32_t tile, std::uint32_t index,
                                 std::uint64_t* size) override;
    XlaseStatus ReadStepMap(std::uint64_t handle, std::uint32_t tile, std::uint32_t index, std::uint64_t size,
                            std::uint32_t* steps) override;
    XlaseStatus QuerySubbandStepsSize(std::uint64_t handle, std::uint32_t tile, std::uint32_t plane,
                                      std::uint32_t subband, std::uint64_t* size) override;
    XlaseStatus ReadSubbandSteps(std::uint64_t handle, std::uint32_t tile, std::uint32_t plane,
                                 std::uint32_t subband, std::uint64_t size, std::uint32_t* steps) override;

private:
    /// The planes of an image, one after the other, in the size that a decode level gives.
    struct DecodedPlanes
    {
        std::uint32_t level = 0;
        std::uint32_t width = 0;
        std::uint32_t height = 0;
        std::vector<std::int16_t> samples;
    };

    /// A copy keeps everything alive that it refers to.
    struct State
    {
        const XlaseTile& GetTile(std::uint32_t index) const;
        const XlaseStepMap& GetStepMap(std::uint32_t tile, std::uint32_t index) const;
        const XlaseSubband& GetSubband(std::uint32_t tile, std::uint32_t plane, std::uint32_t index) const;

        XlaseMainHeader header;
        XlaseImage image;
        std::shared_ptr<const std::vector<XlaseTile>> tiles;
        std::shared_ptr<DecodedPlanes> planes;
    };

    State GetState(std::uint64_t handle);
    void DecodeTilePlane(const State& state, std::uint32_t tile, std::uint32_t plane) const;

    /// Stores each row where getRow(x, y) says, from its place in the whole plane.
    template <class GetRow>
    void ReadRows(const State& state, std::uint32_t tile, std::uint32_t plane, std::uint32_t decodeLevel,
                  const GetRow& getRow) const;

    const Testable* cancel_;
    std::mutex mutex_;  ///< for what follows
    std::map<std::uint64_t, State> states_;
    std::uint64_t lastHandle_ = 0;
};

}  // namespace xlase
