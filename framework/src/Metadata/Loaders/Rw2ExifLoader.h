/*
 * Ties the RW2 and RWL loaders to their tag generators. RWL takes over the lookups of RW2 and
 * differs only in the raw type it reports. Both loaders share one template, which turns to the
 * embedded preview when the file itself gave no maker note.
 */
#pragma once

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/RawTagGenerator.h"

class VYKExifPrivateTagGenerator_RW2 : public VYKExifPrivateTagGenerator_Raw
{
public:
    using VYKExifPrivateTagGenerator_Raw::VYKExifPrivateTagGenerator_Raw;

protected:
    RawType GetFormatRawType() const override { return kRawPanasonic; }
    std::optional<Vyk::Size> GetImageSize() const override;
    std::optional<std::uint32_t> GetBayerGrid() const override;
    std::optional<unsigned int> GetPrecision() const override;
};

/// Leica sells some cameras of Panasonic under its own name.
class VYKExifPrivateTagGenerator_RWL : public VYKExifPrivateTagGenerator_RW2
{
    using VYKExifPrivateTagGenerator_RW2::VYKExifPrivateTagGenerator_RW2;

    RawType GetFormatRawType() const override { return kRawLeica; }
};

/// Reads files whose preview holds the maker note.
template <class TagGenerator>
class PanasonicExifLoader : public RawExifLoader<TagGenerator>
{
    bool ParseSpecificFormatBinaryTags(VYKStream&, VYKExif& exif, const std::vector<VYKPropertyID>*,
                                       BodyType body) override
    {
        const VYKPropertyID preview = Tags::kRw2Jpeg;
        // A maker note already in the store wins; the preview is parsed only when there is none.
        if (!exif.HasTag(Vyk::kMakerNoteDirectory) && exif.HasTag(preview))
            LoadEmbeddedExifFromTag(exif, exif.GetRawTagValue(preview), body);
        // The outcome of the preview is not looked at, so this step succeeds even when the preview
        // is absent or yields nothing.
        return true;
    }
};

class VYKExifLoader_RW2 : public PanasonicExifLoader<VYKExifPrivateTagGenerator_RW2>
{
};

class VYKExifLoader_RWL : public PanasonicExifLoader<VYKExifPrivateTagGenerator_RWL>
{
};
