/*
 * Builds one TileImage from a list of tile images and a list of EXIF records that match by index.
 * The first pair becomes the image itself, with its EXIF and colour space, and the others are
 * attached to it as additional images. The lists are checked before the TileImage is made, so bad
 * input throws while the caller's pointers are still untouched.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/CStyle/VYKTileImage.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/ImageIO/LoadedTileImage.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include "Foundation/Text/EnumName.h"

#include <algorithm>
#include <ostream>
#include <stdexcept>

#include <fmt/format.h>

namespace Vyk
{

namespace
{

/// sRGB when the EXIF does not tell.
Ref<const ColorSpace> GetColorSpace(const Exif& exif)
{
    const SharedPtr colorSpace(exif.GetICCProfileCopy());
    return Ref(colorSpace ? colorSpace.Get() : &ColorSpace::sRGBColorSpace());
}

void CheckImages(const std::vector<VYKTileImage*>& images,
                 const std::vector<std::shared_ptr<const Exif>>& exifs)
{
    if (images.empty()) throw std::runtime_error("Cannot create TileImage with no images");
    if (exifs.empty()) throw std::runtime_error("Cannot create TileImage with no exifs");
    if (images.size() != exifs.size())
        throw std::runtime_error(fmt::format("Images size {} != exifs size {}", images.size(), exifs.size()));
    // Index 0 is tested first, and a null there ends all_of at once, so images[0]->Size() is read
    // only when images[0] is not null.
    const auto fits = [&](const VYKTileImage* image) { return image && image->Size() == images[0]->Size(); };
    if (!std::ranges::all_of(images, fits) || std::ranges::find(exifs, nullptr) != exifs.end())
        throw std::runtime_error("Cannot create TileImage with missing images or images of different sizes");
}

}  // namespace

std::ostream& operator<<(std::ostream& stream, const TileImageCreateType& type)
{
    static constexpr const char* kNames[] = {"NotOwned", "AllocateNew"};
    return stream << EnumName(type, kNames);
}

SharedPtr<TileImage> CreateTileImageWithMetadata(const std::vector<VYKTileImage*>& images,
                                                 TileImageCreateType type,
                                                 const std::vector<std::shared_ptr<const Exif>>& exifs)
{
    CheckImages(images, exifs);
    // A value other than NotOwned makes the TileImage own its image.
    const auto owns =
        type == TileImageCreateType::NotOwned ? TileImage::OwnsTileImage::No : TileImage::OwnsTileImage::Yes;
    SharedPtr created(new TileImage(images[0], owns));
    created->SetExif(exifs[0]);
    created->SetColorSpace(*GetColorSpace(*exifs[0]));
    // Starts at 1, since pair 0 is already the main image; three images give two additional ones.
    for (std::size_t i = 1; i < images.size(); ++i)
        created->AddAdditionalImage(images[i], exifs[i], GetColorSpace(*exifs[i]));
    return created;
}

}  // namespace Vyk
