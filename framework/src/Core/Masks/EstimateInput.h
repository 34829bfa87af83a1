#pragma once

#include <memory>

struct ConvertedImageData;
class VYKImage;

namespace Vyk
{

class Dictionary;

/// Who reads the image, for the messages.
struct EstimateReader
{
    const char* function;
    const char* imageName;
    bool namesFormats = false;  ///< tells which type and layout it got instead of which
};

/// What the dictionary holds under "ConvertedImageData", when masks can look up colours in its image.
/// Otherwise logs why not.
std::shared_ptr<const ConvertedImageData> ReadEstimate(const Dictionary& dictionary,
                                                       const EstimateReader& reader);

/// Throws std::runtime_error for an image that is no estimate, else returns it.
std::shared_ptr<const VYKImage> RequireEstimate(std::shared_ptr<const VYKImage> image);

}  // namespace Vyk
