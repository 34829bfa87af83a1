#pragma once

#include <Vyk/Foundation/Values/Dictionary.h>

#include "Metadata/Loaders/RawTagGenerator.h"

#include <string>
#include <vector>

/// What a VykBayer file tells of its images:
///
///     image = { path = "mosaic.tif", bitsPerSample = 12 }
///     exif = { ["0:271"] = "SONY", ["E:34855"] = 100 }
///     additionalImages = { { path = "second.tif", bitsPerSample = 12 } }
struct VykBayerInfos
{
    struct Image
    {
        std::string path;  ///< full, UTF-8
        Vyk::Dictionary parameters;

        unsigned int GetPrecision() const;
    };

    Image image;
    std::vector<Image> additionalImages;
    Vyk::Dictionary exif;
    std::string folder;
};

class VYKExifPrivateTagGenerator_VykBayer : public VYKExifPrivateTagGenerator_Raw
{
public:
    VYKExifPrivateTagGenerator_VykBayer(VYKExif& exif, const VykBayerInfos& infos, BodyType body,
                                        bool hasMakerNote)
        : VYKExifPrivateTagGenerator_Raw(exif, body, hasMakerNote), infos_(infos)
    {
    }

    /// Also makes the metadata of the additional images.
    bool GeneratePrivateTags() override;
    const std::vector<std::shared_ptr<VYKExif>>& GetAdditionalExifs() const { return additionalExifs_; }

protected:
    RawType GetFormatRawType() const override;
    std::optional<std::uint32_t> GetBayerGrid() const override;
    std::optional<unsigned int> GetPrecision() const override { return infos_.image.GetPrecision(); }

private:
    VykBayerInfos infos_;
    std::vector<std::shared_ptr<VYKExif>> additionalExifs_;
};

/// Reads the framework's own description of raw data in other files.
class VYKExifLoader_VykBayer : public VYKExifLoader
{
public:
    bool IsRawFormat() const override { return true; }
    std::unique_ptr<VYKExifPrivateTagGenerator> CreateVYKExifPrivateTagGenerator(
        VYKExif& exif, BodyType body, bool hasMakerNote) const override;

    /// Empty, with a logged error, for a file that names no image.
    static std::optional<VykBayerInfos> ExtractImageInfos(VYKStream& stream);

protected:
    AcceptUnknownBody GetAcceptUnknownBody() const override { return AcceptUnknownBody::Yes; }
    bool ParseTiffAndDeduceBody(VYKStream& stream, VYKExif& exif, BodyType& body,
                                const std::vector<VYKPropertyID>* filters) override;

private:
    VykBayerInfos infos_;
};
