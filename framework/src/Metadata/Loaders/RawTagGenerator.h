#pragma once

#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Metadata/Loaders/PrivateTagGenerator.h"

#include <cstdint>
#include <memory>
#include <optional>

/// The codes of the Bayer grids.
inline constexpr std::uint32_t kBayerGridRGGB = 0xB4B4B4B4;
inline constexpr std::uint32_t kBayerGridGRBG = 0xE1E1E1E1;
inline constexpr std::uint32_t kBayerGridGBRG = 0xC9C9C9C9;
inline constexpr std::uint32_t kBayerGridBGGR = 0x36363636;

/// The private tags of a mosaic. A format overrides what its files record in other places than a DNG would.
class VYKExifPrivateTagGenerator_Raw : public VYKExifPrivateTagGenerator
{
public:
    using VYKExifPrivateTagGenerator::VYKExifPrivateTagGenerator;

protected:
    bool SetMosaicTags() override;

    // Empty when the file does not tell.

    virtual std::optional<Vyk::Size> GetImageSize() const;
    virtual std::optional<std::uint32_t> GetBayerGrid() const;
    virtual std::optional<unsigned int> GetPrecision() const;

    /// The directory that describes the mosaic.
    virtual VYKPropertyID GetRawDirectory() const;

    /// The size that the camera means the photograph to have.
    std::optional<Vyk::Size> ReadExifSize() const;

    /// The size of the mosaic where it is known, else that of the photograph.
    std::optional<Vyk::Size> OrExifSize(const Vyk::Size& mosaic) const
    {
        return mosaic.Min() > 0 ? mosaic : ReadExifSize();
    }

private:
    bool SetCfaLayout();
};

/// For a format that keeps some facts about its mosaic outside of all tags, where its loader finds them.
template <class Facts>
class VYKExifPrivateTagGenerator_RawWith : public VYKExifPrivateTagGenerator_Raw
{
public:
    VYKExifPrivateTagGenerator_RawWith(VYKExif& exif, BodyType body, bool hasMakerNote, const Facts& facts)
        : VYKExifPrivateTagGenerator_Raw(exif, body, hasMakerNote), facts_(facts)
    {
    }

protected:
    const Facts facts_;
};

/// Reads the metadata of a raw format that needs no more than its own private tags.
template <class TagGenerator>
class RawExifLoader : public VYKExifLoader
{
public:
    bool IsRawFormat() const override { return true; }
    std::unique_ptr<VYKExifPrivateTagGenerator> CreateVYKExifPrivateTagGenerator(
        VYKExif& exif, BodyType body, bool hasMakerNote) const override
    {
        return std::make_unique<TagGenerator>(exif, body, hasMakerNote);
    }
};

/// Hands the facts that it finds to the tag generator.
template <class TagGenerator, class Facts>
class RawExifLoaderWith : public VYKExifLoader
{
public:
    bool IsRawFormat() const override { return true; }
    std::unique_ptr<VYKExifPrivateTagGenerator> CreateVYKExifPrivateTagGenerator(
        VYKExif& exif, BodyType body, bool hasMakerNote) const override
    {
        return std::make_unique<TagGenerator>(exif, body, hasMakerNote, facts_);
    }

protected:
    Facts facts_{};
};
