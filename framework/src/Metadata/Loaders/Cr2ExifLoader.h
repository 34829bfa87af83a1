#pragma once

#include <Vyk/Foundation/Geometry/Point.h>

#include "Metadata/Loaders/RawTagGenerator.h"

/// Whether the file holds a reduced image without a mosaic. Only the decoded maker note tells.
bool IsCR2SRawImage(const VYKExif& exif);

// Empty when the file does not tell.

/// Of the whole sensor, from the decoded maker note.
Vyk::Size GetCanonSensorSize(const VYKExif& exif);

/// That the camera means the photograph to have.
Vyk::Size GetCanonPhotoSize(const VYKExif& exif);

/// Of the samples that are loaded from the file.
Vyk::Size GetCr2ImageSize(const VYKExif& exif, BodyType body);

/// Columns and rows before the part of the sensor that makes the image.
Vyk::Point2D_T<int> GetCr2SensorOrigin(BodyType body);

class VYKExifPrivateTagGenerator_CR2 : public VYKExifPrivateTagGenerator_Raw
{
public:
    VYKExifPrivateTagGenerator_CR2(VYKExif& exif, BodyType body, bool hasMakerNote,
                                   std::optional<unsigned int> precision)
        : VYKExifPrivateTagGenerator_Raw(exif, body, hasMakerNote), precision_(precision)
    {
    }

protected:
    RawType GetFormatRawType() const override;
    std::optional<Vyk::Size> GetImageSize() const override;
    std::optional<std::uint32_t> GetBayerGrid() const override;
    std::optional<unsigned int> GetPrecision() const override { return precision_; }

private:
    std::optional<unsigned int> precision_;
};

class VYKExifLoader_CR2 : public VYKExifLoader
{
public:
    bool IsRawFormat() const override { return true; }
    std::unique_ptr<VYKExifPrivateTagGenerator> CreateVYKExifPrivateTagGenerator(
        VYKExif& exif, BodyType body, bool hasMakerNote) const override;

protected:
    /// Only the compressed data tells how many bits the samples have.
    bool ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                       const std::vector<VYKPropertyID>* filters, BodyType body) override;

private:
    std::optional<unsigned int> precision_;
};
