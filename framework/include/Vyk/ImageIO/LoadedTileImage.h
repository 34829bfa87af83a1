#pragma once

#include <Vyk/Foundation/Object.h>

#include <cstdint>
#include <iosfwd>
#include <memory>
#include <vector>

class VYKTileImage;

namespace Vyk
{

class Exif;
class TileImage;

enum class TileImageCreateType : std::int32_t
{
    NotOwned = 0,     ///< the tiled images stay with the caller
    AllocateNew = 1,  ///< the new image deletes them
};

VYK_API std::ostream& operator<<(std::ostream& stream, const TileImageCreateType& type);

/// Makes one image of the first tiled image, which is the main one, and further ones of its size, each with
/// its own EXIF. Throws std::runtime_error when they don't fit together; then they stay with the caller.
VYK_API SharedPtr<TileImage> CreateTileImageWithMetadata(
    const std::vector<VYKTileImage*>& images, TileImageCreateType type,
    const std::vector<std::shared_ptr<const Exif>>& exifs);

}  // namespace Vyk
