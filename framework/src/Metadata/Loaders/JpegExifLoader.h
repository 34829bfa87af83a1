#pragma once

#include <Vyk/Metadata/Loaders/ExifLoader.h>

#include "Metadata/Jpeg/LibJpeg.h"

/// Reads the segments before the first scan of a JPEG file.
class VYKExifLoader_LibJpeg : public VYKExifLoader
{
public:
    VYKExifLoader_LibJpeg() = default;
    VYKExifLoader_LibJpeg(const VYKExifLoader_LibJpeg&) = delete;
    VYKExifLoader_LibJpeg& operator=(const VYKExifLoader_LibJpeg&) = delete;
    ~VYKExifLoader_LibJpeg() override;

    bool IsRawFormat() const override { return false; }
    std::unique_ptr<VYKExifPrivateTagGenerator> CreateVYKExifPrivateTagGenerator(
        VYKExif& exif, BodyType body, bool hasMakerNote) const override;

    /// After loading, it is ready to decode the image. It lives as long as the loader.
    jpeg_decompress_struct& GetDecompressor() { return decompressor_; }

protected:
    AcceptUnknownBody GetAcceptUnknownBody() const override { return AcceptUnknownBody::Yes; }
    bool InitializeSpecificFormat(VYKStream& stream, LoadMakernote loadMakernote) override;

    /// An image without EXIF, or with a damaged one, is loaded too.
    bool ParseTiffAndDeduceBody(VYKStream& stream, VYKExif& exif, BodyType& body,
                                const std::vector<VYKPropertyID>* filters) override;

    /// The density of the image, its colour profile and what only JPEG files hold.
    bool ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                       const std::vector<VYKPropertyID>* filters, BodyType body) override;
    void ParsePhotoshopTags(VYKExif& exif) override;
    bool ParseXMPData(VYKExif& exif) override;

private:
    void Close();

    jpeg_decompress_struct decompressor_{};
};
