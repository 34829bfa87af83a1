#pragma once

#include <Vyk/ImageIO/ImageSaver.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include <vector>

class VYKImageSaver_LibJpeg : public VYKImageSaver
{
public:
    /// The flags tell whether metadata (1) and colour profile (16384) are written.
    using VYKImageSaver::Save;
    bool Save(const VYKImage& image, VYKStream& stream, const unsigned int& flags) override;
    std::optional<Vyk::Size> GetThumbnailSize(Vyk::Size size, BodyType body) const override;

    bool SaveAsJpeg(const VYKImage& image, VYKStream& stream, const unsigned int& flags,
                    ThumbnailSave thumbnailSave, JpegAutoRotation autoRotation, unsigned int quality) const;

private:
    /// A small JPEG; empty for an image that needs none.
    std::vector<signed char> MakeThumbnail(const VYKImage& image, JpegAutoRotation rotation,
                                           ColorProfileSave profileSave, unsigned int quality) const;
};
