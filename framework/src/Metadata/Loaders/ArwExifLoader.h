/*
 * Declares the Sony ARW loader and the generator that derives raw type, size, Bayer grid and
 * precision from the loaded tags.
 */
#pragma once

#include "Metadata/Loaders/RawTagGenerator.h"

class VYKExifPrivateTagGenerator_ARW : public VYKExifPrivateTagGenerator_Raw
{
public:
    using VYKExifPrivateTagGenerator_Raw::VYKExifPrivateTagGenerator_Raw;

protected:
    RawType GetFormatRawType() const override;
    std::optional<Vyk::Size> GetImageSize() const override;
    std::optional<std::uint32_t> GetBayerGrid() const override;
    // Passes the question on to VYKExifLoader_ARW::GetRawPrecision, which is public and static, so
    // callers with nothing but a store get the same number.
    std::optional<unsigned int> GetPrecision() const override;
    VYKPropertyID GetRawDirectory() const override;
};

class VYKExifLoader_ARW : public RawExifLoader<VYKExifPrivateTagGenerator_ARW>
{
public:
    /// Bits of a sample.
    static unsigned int GetRawPrecision(const VYKExif& exif);

protected:
    /// Adds the blocks that Sony took over from Minolta.
    bool ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                       const std::vector<VYKPropertyID>* filters, BodyType body) override;
};
