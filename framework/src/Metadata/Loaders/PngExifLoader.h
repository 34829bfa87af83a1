#pragma once

#include <Vyk/Metadata/Loaders/ExifLoader.h>

#include "Metadata/Loaders/PngMetadata.h"

class VYKExifLoader_LibPNG : public VYKExifLoader
{
public:
    bool IsRawFormat() const override { return false; }
    std::unique_ptr<VYKExifPrivateTagGenerator> CreateVYKExifPrivateTagGenerator(
        VYKExif& exif, BodyType body, bool hasMakerNote) const override;

protected:
    AcceptUnknownBody GetAcceptUnknownBody() const override { return AcceptUnknownBody::Yes; }
    bool ReadSpecificFormatHeader(VYKStream& stream) override;

    /// An image without EXIF, or with a damaged one, is loaded too.
    bool ParseTiffAndDeduceBody(VYKStream& stream, VYKExif& exif, BodyType& body,
                                const std::vector<VYKPropertyID>* filters) override;

    /// The resolution of the image and its colour profile.
    bool ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                       const std::vector<VYKPropertyID>* filters, BodyType body) override;
    void ParsePhotoshopTags(VYKExif& exif) override;
    bool ParseXMPData(VYKExif& exif) override;

private:
    PngMetadata metadata_;
};
