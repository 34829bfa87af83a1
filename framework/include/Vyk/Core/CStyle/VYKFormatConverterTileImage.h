#pragma once

#include <Vyk/Core/CStyle/VYKTileImage.h>

class VYKSimpleTileImage;

/// Shows another tiled image in a different sample type or layout. A tile is converted when it is first
/// locked; later changes of the source don't reach it.
class VYK_API VYKFormatConverterTileImage : public VYKTileImage
{
public:
    /// The source must outlive the converter.
    VYKFormatConverterTileImage(const VYKSimpleTileImage& source, Vyk::SampleType type,
                                Vyk::SampleLayout layout);
    ~VYKFormatConverterTileImage() override;

    // The source answers what is valid.

    void GetValidPatch(Vyk::Region& out, const Vyk::Region& within) const override;
    void GetValidPatch(Vyk::Region& out) const override;
    void GetInvalidPatch(Vyk::Region& out, const Vyk::Region& within) const override;
    void GetInvalidPatch(Vyk::Region& out) const override;

protected:
    bool OperationOnCreation(std::uint32_t tile,
                             const std::shared_ptr<LockedTile>& lockedTile) const override;

private:
    const VYKSimpleTileImage& source_;
};
