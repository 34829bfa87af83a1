/*
 * Declares the loader for Canon's box-based raw files and the generator that describes their
 * samples. Both are tied together by an optional XlaseMainHeader: the loader fills it while it
 * parses the binary tags, and the generator reads it as facts_.
 */
#pragma once

#include <Vyk/Metadata/Loaders/XlaseMainHeader.h>

#include "Metadata/Loaders/RawTagGenerator.h"

class VYKExifPrivateTagGenerator_CR3
    : public VYKExifPrivateTagGenerator_RawWith<std::optional<XlaseMainHeader>>
{
    using VYKExifPrivateTagGenerator_RawWith::VYKExifPrivateTagGenerator_RawWith;

    // The number of levels in the header decides between the two kinds, and a missing header
    // counts as no levels.
    RawType GetFormatRawType() const override;
    std::optional<Vyk::Size> GetImageSize() const override;
    // Empty without a header or with a phase outside the table.
    std::optional<std::uint32_t> GetBayerGrid() const override;
    std::optional<unsigned int> GetPrecision() const override;
};

/// Reads Canon's files in the structure of films.
class VYKExifLoader_CR3
    : public RawExifLoaderWith<VYKExifPrivateTagGenerator_CR3, std::optional<XlaseMainHeader>>
{
    bool InitializeSpecificFormat(VYKStream& stream, LoadMakernote loadMakernote) override;

    /// Each directory has a TIFF structure of its own.
    bool ParseTiffAndDeduceBody(VYKStream& stream, VYKExif& exif, BodyType& body,
                                const std::vector<VYKPropertyID>* filters) override;
    bool ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                       const std::vector<VYKPropertyID>* filters, BodyType body) override;

    // Set from the load options, and read later when the timed tags of the maker note would be
    // added.
    bool needsMakerNote_ = true;
};
