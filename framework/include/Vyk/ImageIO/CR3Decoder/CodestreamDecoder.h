#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Metadata/Loaders/XlaseMainHeader.h>

#include <cstdint>

// The decoder for the samples of Canon's CR3 files.

enum XlaseStatus : std::uint32_t
{
    kXlaseSuccess = 0,
    kXlaseUnexpectedFailure = 0x80000001,
    kXlaseOutOfMemory = 0x80000003,
    kXlaseInvalidArgument = 0x80000004,  ///< also a handle that is not open
    kXlaseLogicError = 0x80000005,
    kXlaseRuntimeError = 0x80000006,
    kXlaseInvalidCall = 0x80000007,  ///< one that needs another one first
    kXlaseUnsupported = 0x80000008,
    kXlaseMalformedHeader = 0x80010031,
    kXlaseBadQuantisation = 0x80010033,
    kXlaseEndOfData = 0x80010034,
};

/// Decodes images, each behind a handle: open it, set the codestream and the decode level, decode the planes,
/// and get the data. Planes and tiles may be decoded at the same time. Sizes of buffers are in bytes and must
/// be exact.
class IXlaseDecoder
{
public:
    virtual ~IXlaseDecoder() = default;
    virtual XlaseStatus OpenHandle(const XlaseMainHeader* header, std::uint64_t* handle) = 0;
    virtual XlaseStatus GetPlaneSize(std::uint64_t handle, std::uint32_t decodeLevel, std::uint32_t* width,
                                     std::uint32_t* height) = 0;
    virtual XlaseStatus GetTileCount(std::uint64_t handle, std::uint32_t* count) = 0;

    /// The data must stay until the handle is released or gets other data.
    virtual XlaseStatus SetCodestream(std::uint64_t handle, const std::uint8_t* data, std::uint64_t size) = 0;

    /// Each level halves the size. Another level than before discards what is decoded.
    virtual XlaseStatus SetDecodeLevel(std::uint64_t handle, std::uint32_t decodeLevel) = 0;
    virtual XlaseStatus DecodePlane(std::uint64_t handle, std::uint32_t plane) = 0;
    virtual XlaseStatus DecodeTilePlane(std::uint64_t handle, std::uint32_t tile, std::uint32_t plane) = 0;

    /// Writes rows of the planes as rows of the image: of a mosaic, two for each.
    virtual XlaseStatus GetDecodedData(std::uint64_t handle, std::uint32_t firstRow, std::uint32_t rowCount,
                                       std::uint8_t* data, std::uint64_t size) = 0;
    virtual XlaseStatus ReleaseHandle(std::uint64_t handle) = 0;
};

/// Also shows how the samples are quantised.
class IXlaseDecoderInternal : public IXlaseDecoder
{
public:
    virtual XlaseStatus QueryTileQpTableSize(std::uint64_t handle, std::uint32_t tile,
                                             std::uint64_t* size) = 0;
    virtual XlaseStatus ReadTileQpTable(std::uint64_t handle, std::uint32_t tile, std::uint64_t size,
                                        std::uint32_t* table) = 0;

    // The maps of a tile's quantisation steps; the first one is for the smallest wavelets.

    virtual XlaseStatus QueryStepMapSize(std::uint64_t handle, std::uint32_t tile, std::uint32_t index,
                                         std::uint64_t* size) = 0;
    virtual XlaseStatus ReadStepMap(std::uint64_t handle, std::uint32_t tile, std::uint32_t index,
                                    std::uint64_t size, std::uint32_t* steps) = 0;

    // The step of each coefficient in a subband.

    virtual XlaseStatus QuerySubbandStepsSize(std::uint64_t handle, std::uint32_t tile, std::uint32_t plane,
                                              std::uint32_t subband, std::uint64_t* size) = 0;
    virtual XlaseStatus ReadSubbandSteps(std::uint64_t handle, std::uint32_t tile, std::uint32_t plane,
                                         std::uint32_t subband, std::uint64_t size, std::uint32_t* steps) = 0;
};

class IXlase
{
public:
    virtual ~IXlase() = default;

    /// Valid as long as this object.
    virtual IXlaseDecoderInternal* GetDecoder() = 0;
};

struct XlaseFunctionTable
{
    XlaseStatus (*CreateXlase)(IXlase** object);
    XlaseStatus (*ReleaseXlase)(IXlase* object);
};

/// Fills the table.
extern "C" VYK_API XlaseStatus CreateObject(XlaseFunctionTable* table);
