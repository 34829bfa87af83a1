#pragma once

#include "ImageIO/Dng/DngLoader.h"

/// Reads the DNG files of the Ravlen camera, which hold all frames of a capture. The frames after the main
/// one become additional images.
class VYKImageLoader_VykDNG : public VYKImageLoader_DNG
{
public:
    /// The frames of a capture, when there are several.
    static constexpr int kFewestFrames = 4;
    static constexpr int kMostFrames = 5;

    bool OnLoadWithAdditionalImages(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                    ConvertTo16s convertTo16s, const Testable* cancel,
                                    AdditionalImages* additionalImages) override;
};
