/*
 * Holds the Exif data and the colour space that go with an image, starting with new Exif data and
 * sRGB unless both are given.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/AdditionalMetadata.h>
#include <Vyk/Metadata/Exif/Exif.h>

namespace Vyk
{

AdditionalMetadata::AdditionalMetadata()
    : exif_(std::make_shared<Exif>()), colorSpace_(&ColorSpace::sRGBColorSpace())
{
}

AdditionalMetadata::AdditionalMetadata(const std::shared_ptr<const Exif>& exif,
                                       const Ref<const ColorSpace>& colorSpace)
    : exif_(exif), colorSpace_(colorSpace)
{
}

// Copies share the same Exif object until SetExif gives one of them another.
AdditionalMetadata::AdditionalMetadata(const AdditionalMetadata& other) = default;
AdditionalMetadata& AdditionalMetadata::operator=(const AdditionalMetadata& other) = default;
AdditionalMetadata::~AdditionalMetadata() = default;

// Replaces the pointer as given, even by null, and leaves the previous object unchanged.
void AdditionalMetadata::SetExif(const std::shared_ptr<const Exif>& exif) { exif_ = exif; }

void AdditionalMetadata::SetColorSpace(const Ref<const ColorSpace>& colorSpace) { colorSpace_ = colorSpace; }

}  // namespace Vyk
