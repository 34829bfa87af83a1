#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Object.h>

#include <cstdint>

namespace Vyk
{

class Image;
class PixelData;

/// A rectangle of an image, which it keeps alive. It may reach beyond the edges, but not lie outside.
class VYK_API ImagePatch
{
public:
    /// An invalid patch.
    ImagePatch();
    ImagePatch(Ref<const Image> image, const Rect& rect);
    ImagePatch(const ImagePatch& other);
    ImagePatch& operator=(const ImagePatch& other);
    ~ImagePatch();

    bool IsValid() const { return isValid_; }

    // All 0 for an invalid patch.

    int Width() const;
    int Height() const;
    Point2D_T<int> PositionInFullImage() const;

    /// The output has the size of the patch. Its alpha becomes opaque.
    bool CopyToPixelData(PixelData* out) const;

    /// Changes whenever the pixels do, and differs between the patches of a grid; -1 for pixels that were
    /// never computed.
    std::int64_t ContentId() const;

private:
    bool isValid_ = false;
    Ref<const Image> image_;
    Rect rect_;
};

class ImagePatchGridIterator;

/// Square patches that cover an image or a part of it, row by row. Their side is a power of two, and so are
/// they aligned.
class VYK_API ImagePatchGrid
{
public:
    ImagePatchGrid(Ref<const Image> image, int side);

    /// An empty rectangle stands for the whole image.
    ImagePatchGrid(Ref<const Image> image, const Rect& rect, int side);
    ImagePatchGrid(const ImagePatchGrid& other, const Rect& rect);
    ImagePatchGrid(const ImagePatchGrid& other);
    ImagePatchGrid& operator=(const ImagePatchGrid& other);
    ~ImagePatchGrid();

    bool IsValid() const { return isValid_; }
    int NumPatches() const { return columns_ * rows_; }

    /// The top left corner of the first patch.
    Point2D_T<int> PositionInFullImage() const { return {firstColumn_ * side_, firstRow_ * side_}; }

    ImagePatchGridIterator begin() const;
    ImagePatchGridIterator end() const;

protected:
    friend class ImagePatchGridIterator;
    ImagePatch GetPatch(int index) const;

private:
    void LayOut(const Rect& rect);

    bool isValid_ = false;
    Ref<const Image> image_;
    int side_ = 0;
    int columns_ = 0;
    int rows_ = 0;
    int firstColumn_ = 0;
    int firstRow_ = 0;
};

/// The grid must outlive it.
class VYK_API ImagePatchGridIterator
{
public:
    ImagePatchGridIterator(const ImagePatchGrid& grid, int index) : grid_(&grid), index_(index) {}

    ImagePatch operator*() const { return grid_->GetPatch(index_); }
    ImagePatchGridIterator& operator++()
    {
        ++index_;
        return *this;
    }
    friend bool operator==(const ImagePatchGridIterator&, const ImagePatchGridIterator&) = default;

private:
    const ImagePatchGrid* grid_;
    int index_;
};

}  // namespace Vyk
