#pragma once

#include <Vyk/Foundation/Geometry/Orientation.h>
#include <Vyk/Foundation/Geometry/Size.h>

#include <cstdint>
#include <optional>
#include <string>

class VYKExif;
class VYKImage;
class VYKStream;
enum BodyType : std::int32_t;

/// Writes images in one file format.
class VYK_API VYKImageSaver
{
public:
    virtual ~VYKImageSaver() = default;

    // The quality means what the format makes of it.

    /// A failure leaves the old file as it was.
    virtual bool Save(const VYKImage& image, const std::string& path, const unsigned int& quality);
    virtual bool Save(const VYKImage& image, VYKStream& stream, const unsigned int& quality) = 0;

    /// Empty for an image that is small enough to need no thumbnail, or too thin for one.
    virtual std::optional<Vyk::Size> GetThumbnailSize(Vyk::Size size, BodyType body) const;

    /// Reduces the image to 8 bits per sample and a size that is smaller by a power of two.
    static bool CreateThumbnailFromImage(const VYKImage& source, Vyk::Size size, VYKImage& thumbnail);

protected:
    /// The turn that makes an image upright; empty when it is, or when it is mirrored.
    static std::optional<Vyk::OrientationType> GetUprightTurn(const VYKExif& exif);

    /// Makes an upright copy of the pixels. False for an image that needs none.
    static bool AutoRotateImage(const VYKImage& source, VYKImage& target, const VYKExif& exif);
};
