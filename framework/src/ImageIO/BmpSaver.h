#pragma once

#include <Vyk/ImageIO/ImageSaver.h>

/// Writes 8u images of gray or planes of RGB without their metadata.
class VYKImageSaver_BMP : public VYKImageSaver
{
public:
    using VYKImageSaver::Save;
    bool Save(const VYKImage& image, VYKStream& stream, const unsigned int& flags) override;
};
