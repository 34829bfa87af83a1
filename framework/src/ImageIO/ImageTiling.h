#pragma once

#include <Vyk/Core/TileImage.h>
#include <Vyk/ImageIO/ImageStatus.h>
#include <Vyk/ImageIO/LoadFunctions.h>

namespace Vyk
{

class ProgressBlock;

// Turn loaded images into what a host gets: tiles with the metadata and the colour space. The pixels are
// copied, the metadata leaves the loaded images. The result is null when that fails. The status may be null.

SharedPtr<TileImage> CreateTileImage(VYKImage& image, int tileSize, ImageStatus* status,
                                     const ProgressBlock& block);

/// Does nothing when the status tells that an earlier step failed. The caller owns one reference.
Image* CreateTilesForMainAndAdditionalImages(const std::shared_ptr<VYKImageLocal>& mainImage,
                                             const std::string& path,
                                             const VYKAdditionalImages& additionalImages, ImageStatus* status,
                                             ProgressBlock& block);

}  // namespace Vyk
