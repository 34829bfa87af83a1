#pragma once

#include "Metadata/Loaders/DngExifLoader.h"

/// Also tells whether the file holds all frames of a capture.
class VYKExifPrivateTagGenerator_VykDNG : public VYKExifPrivateTagGenerator_DNG
{
    using VYKExifPrivateTagGenerator_DNG::VYKExifPrivateTagGenerator_DNG;

    bool SetExtraRawTags() override;
};

/// Reads the DNG files of the Ravlen camera.
class VYKExifLoader_VykDNG : public VYKExifLoader_DNG
{
public:
    std::unique_ptr<VYKExifPrivateTagGenerator> CreateVYKExifPrivateTagGenerator(
        VYKExif& exif, BodyType body, bool hasMakerNote) const override
    {
        return std::make_unique<VYKExifPrivateTagGenerator_VykDNG>(exif, body, hasMakerNote, whiteBalance_,
                                                                   std::nullopt);
    }
};
