#pragma once

#include <Vyk/Foundation/Export.h>

#include <memory>
#include <utility>

class VYKImageLocal;

/// The colours of an image for the masks that look at them: planes I, Qb and Qr, see RGB2IQbQr. Mask
/// dictionaries hold a std::shared_ptr to it under "ConvertedImageData".
struct VYK_API ConvertedImageData
{
    ConvertedImageData(std::shared_ptr<const VYKImageLocal> convertedImage, unsigned int scaleExponent)
        : image(std::move(convertedImage)), scale(scaleExponent)
    {
    }

    std::shared_ptr<const VYKImageLocal> image;
    unsigned int scale;  ///< width and height are those of the full image divided by 2 to this power
};
