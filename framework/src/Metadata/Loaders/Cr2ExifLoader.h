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

using Cr2Precision = std::optional<unsigned int>;

class VYKExifPrivateTagGenerator_CR2 : public VYKExifPrivateTagGenerator_RawWith<Cr2Precision>
{
    using VYKExifPrivateTagGenerator_RawWith::VYKExifPrivateTagGenerator_RawWith;

    RawType GetFormatRawType() const override;
    std::optional<Vyk::Size> GetImageSize() const override;
    std::optional<std::uint32_t> GetBayerGrid() const override;
    std::optional<unsigned int> GetPrecision() const override { return facts_; }
};

class VYKExifLoader_CR2 : public RawExifLoaderWith<VYKExifPrivateTagGenerator_CR2, Cr2Precision>
{
    /// Only the compressed data tells how many bits the samples have.
    bool ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                       const std::vector<VYKPropertyID>* filters, BodyType body) override;
};
