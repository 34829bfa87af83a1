/*
 * Declares the DNG loader, which collects white balance and Adobe's Panasonic tags while it parses
 * and hands both to the tag generator that it creates.
 */
#pragma once

#include <Vyk/Metadata/Loaders/ExifLoader.h>

#include "Metadata/Loaders/DngTagGenerator.h"

/// Reads DNG files, with what a converter kept of the camera's own file.
class VYKExifLoader_DNG : public VYKExifLoader
{
public:
    bool IsRawFormat() const override { return true; }
    std::unique_ptr<VYKExifPrivateTagGenerator> CreateVYKExifPrivateTagGenerator(
        VYKExif& exif, BodyType body, bool hasMakerNote) const override;

    // Empty until parsing has found such data, which is looked for only with Leica and Panasonic
    // bodies.
    const std::optional<PanasonicRawTags>& GetAdobePanoData() const { return panasonicTags_; }

protected:
    AcceptUnknownBody GetAcceptUnknownBody() const override { return AcceptUnknownBody::Yes; }
    bool ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                       const std::vector<VYKPropertyID>* filters, BodyType body) override;

    // Stays empty if the file gives no usable neutral colour or white point.
    VYKExifPrivateTagGenerator_DNG::WhiteBalance whiteBalance_;

private:
    bool ReadPrivateData(const VYKExif& exif);

    std::optional<PanasonicRawTags> panasonicTags_;
};
