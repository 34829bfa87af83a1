#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Object.h>

#include <memory>

namespace Vyk
{

class ColorSpace;
class Exif;

/// The metadata of an image that is attached to another one.
class VYK_API AdditionalMetadata
{
public:
    /// Empty metadata in sRGB.
    AdditionalMetadata();
    AdditionalMetadata(const std::shared_ptr<const Exif>& exif, const Ref<const ColorSpace>& colorSpace);
    AdditionalMetadata(const AdditionalMetadata& other);
    AdditionalMetadata& operator=(const AdditionalMetadata& other);
    ~AdditionalMetadata();

    const std::shared_ptr<const Exif>& GetExif() const { return exif_; }
    const Ref<const ColorSpace>& GetColorSpace() const { return colorSpace_; }
    void SetExif(const std::shared_ptr<const Exif>& exif);
    void SetColorSpace(const Ref<const ColorSpace>& colorSpace);

private:
    std::shared_ptr<const Exif> exif_;
    Ref<const ColorSpace> colorSpace_;
};

}  // namespace Vyk
