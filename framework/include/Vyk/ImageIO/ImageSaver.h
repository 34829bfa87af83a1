#pragma once

#include <Vyk/Foundation/Size.h>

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
    virtual bool Save(const VYKImage& image, const std::string& path, const unsigned int& quality);
    virtual bool Save(const VYKImage& image, VYKStream& stream, const unsigned int& quality) = 0;

    /// Empty for an image that is small enough to need no thumbnail.
    virtual std::optional<Vyk::Size> GetThumbnailSize(Vyk::Size size, BodyType body) const;

    static bool CreateThumbnailFromImage(const VYKImage& source, Vyk::Size size, VYKImage& thumbnail);

protected:
    /// Turns the image upright. False when it is, or when it cannot be turned.
    static bool AutoRotateImage(const VYKImage& source, VYKImage& target, const VYKExif& exif);
};
