#pragma once

#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include <cstdint>
#include <optional>

enum BodyType : std::int32_t;
enum RawType : std::uint32_t;

/// Derives the framework's private tags from loaded metadata. A format overrides the steps in which it
/// differs.
class VYKExifPrivateTagGenerator
{
public:
    /// The flag tells that the maker note is decoded.
    VYKExifPrivateTagGenerator(VYKExif& exif, BodyType body, bool hasMakerNote)
        : exif_(exif), body_(body), hasMakerNote_(hasMakerNote)
    {
    }
    VYKExifPrivateTagGenerator(const VYKExifPrivateTagGenerator&) = delete;
    VYKExifPrivateTagGenerator& operator=(const VYKExifPrivateTagGenerator&) = delete;
    virtual ~VYKExifPrivateTagGenerator() = default;

    /// A step that fails is logged and does not keep the others from their work.
    virtual bool GeneratePrivateTags();

protected:
    /// What the files of the format hold, unless the store tells it already.
    virtual RawType GetFormatRawType() const = 0;

    /// Describes a mosaic before the maker note is read, whose black levels and crop refer to it.
    virtual bool SetMosaicTags() { return true; }

    /// Writes what the decoded maker note tells.
    virtual bool SetMakerNoteTags(VYKExif& destination) const;

    /// Describes the main image after the maker note is read, whose tags it may overrule.
    virtual bool SetRawTags() { return true; }
    virtual bool SetRawType();

    /// Records the size that the directory states.
    bool SetImageSize(const VYKPropertyID& directory);

    /// The size in two tags; empty unless both hold positive numbers.
    std::optional<Vyk::Size> ReadSize(const VYKPropertyID& width, const VYKPropertyID& height) const;

    VYKExif& exif_;
    const BodyType body_;
    const bool hasMakerNote_;

private:
    bool SetMissingWhiteBalanceMode();
};
