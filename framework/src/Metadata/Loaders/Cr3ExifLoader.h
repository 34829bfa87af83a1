#pragma once

#include <Vyk/Metadata/Loaders/XlaseMainHeader.h>

#include "Metadata/Loaders/RawTagGenerator.h"

class VYKExifPrivateTagGenerator_CR3 : public VYKExifPrivateTagGenerator_Raw
{
public:
    VYKExifPrivateTagGenerator_CR3(VYKExif& exif, BodyType body, bool hasMakerNote,
                                   const std::optional<XlaseMainHeader>& header)
        : VYKExifPrivateTagGenerator_Raw(exif, body, hasMakerNote), header_(header)
    {
    }

protected:
    RawType GetFormatRawType() const override;
    std::optional<Vyk::Size> GetImageSize() const override;
    std::optional<std::uint32_t> GetBayerGrid() const override;
    std::optional<unsigned int> GetPrecision() const override;

private:
    std::optional<XlaseMainHeader> header_;
};

/// Reads Canon's files in the structure of films.
class VYKExifLoader_CR3 : public VYKExifLoader
{
public:
    bool IsRawFormat() const override { return true; }
    std::unique_ptr<VYKExifPrivateTagGenerator> CreateVYKExifPrivateTagGenerator(
        VYKExif& exif, BodyType body, bool hasMakerNote) const override;

protected:
    bool InitializeSpecificFormat(VYKStream& stream, LoadMakernote loadMakernote) override;

    /// Each directory has a TIFF structure of its own.
    bool ParseTiffAndDeduceBody(VYKStream& stream, VYKExif& exif, BodyType& body,
                                const std::vector<VYKPropertyID>* filters) override;
    bool ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                       const std::vector<VYKPropertyID>* filters, BodyType body) override;

private:
    bool needsMakerNote_ = true;
    std::optional<XlaseMainHeader> header_;
};
