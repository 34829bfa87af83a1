#pragma once

#include <cstdint>
#include <memory>
#include <span>

struct XlaseImage;
struct XlaseTile;

namespace xlase
{

/// Delivers rows of coefficients or samples, one after the other.
class RowSource
{
public:
    virtual ~RowSource() = default;

    /// Valid until the next call. Throws LaseException for damaged data.
    virtual std::span<const std::int32_t> ReadRow() = 0;
};

/// The rows of a plane of the tile, rebuilt with so many levels of its wavelets; each missing one halves the
/// size. They may be too long.
std::unique_ptr<RowSource> ReadTilePlane(const XlaseImage& image, const XlaseTile& tile, std::size_t plane,
                                         std::size_t levelCount);

}  // namespace xlase
