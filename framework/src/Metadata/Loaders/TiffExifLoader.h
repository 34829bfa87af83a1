#pragma once

#include <Vyk/Metadata/Loaders/ExifLoader.h>

#include <optional>

/// Reads TIFF files that hold finished images.
class VYKExifLoader_LibTiff : public VYKExifLoader
{
public:
    bool IsRawFormat() const override { return false; }
    std::unique_ptr<VYKExifPrivateTagGenerator> CreateVYKExifPrivateTagGenerator(
        VYKExif& exif, BodyType body, bool hasMakerNote) const override;

    /// The directory of the first image that is no preview.
    static VYKPropertyID FindMainImageDir(const VYKExif& exif);

    /// The directory of a preview, else the thumbnail among the Photoshop resources; empty when there is
    /// none.
    static std::optional<VYKPropertyID> FindThumbnailDir(const VYKExif& exif);

    /// Whether the file holds an edited image, its original and the settings that lead from one to the other.
    /// The name of the software must begin with the given text.
    static bool ConformsToNonDestructiveWorkflow(const VYKExif& exif, const std::string& software);

protected:
    AcceptUnknownBody GetAcceptUnknownBody() const override { return AcceptUnknownBody::Yes; }
};
