/*
 * Overrides only what identifies the tools; the image operations are inherited from ImageTools.
 */
#pragma once

#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

/// The portable tools.
class ImageToolsC : public ImageTools
{
public:
    std::string GetVersion() const override;
    std::string GetName() const override;
    ImplementationType GetImplementationType() const override;
};
