#pragma once

#include <Vyk/Core/Masks/MaskFactory.h>
#include <Vyk/Core/Masks/MaskInterface.h>

class VYKImage;

namespace Vyk
{

/// Weights that somebody else has computed: an image of type 32f and layout Y, used as it is.
class VYK_API AbsoluteBitmapMask : public SimpleMaskBase<AbsoluteBitmapMask>
{
public:
    AbsoluteBitmapMask(std::shared_ptr<VYKImage> bitmap, const Region& validRegion, float referenceLuminance);

    static std::string GetTypeName() { return "Bitmap"; }
    const std::shared_ptr<VYKImage>& GetBitmap() const { return bitmap_; }

    float ComputeWeight(const Point2D_T<int>& position) const override;
    float ComputeLumaXStrength(const Point2D_T<int>& position) const override;
    float GetReferenceLuminance() const override { return referenceLuminance_; }
    bool TestIntersection(const Rect& rect) const override { return validRegion_.IntersectsWith(rect); }
    Region GetValidRegion() const override { return validRegion_; }

private:
    std::shared_ptr<VYKImage> bitmap_;
    Region validRegion_;
    float referenceLuminance_;
};

/// The same with a second image for the strengths, 0 until somebody fills it.
class VYK_API AbsoluteBitmapMaskWithLumaXStrength : public SimpleMaskBase<AbsoluteBitmapMaskWithLumaXStrength>
{
public:
    /// Throws std::runtime_error for an image of another type or layout.
    AbsoluteBitmapMaskWithLumaXStrength(std::shared_ptr<VYKImage> bitmap, const Region& validRegion);

    static std::string GetTypeName() { return "BitmapWithLumaXStrength"; }
    const std::shared_ptr<VYKImage>& GetBitmap() const { return bitmap_; }
    const std::shared_ptr<VYKImage>& GetLumaXStrengthBitmap() const { return strengthBitmap_; }

    float ComputeWeight(const Point2D_T<int>& position) const override;
    float ComputeLumaXStrength(const Point2D_T<int>& position) const override;
    bool TestIntersection(const Rect& rect) const override { return validRegion_.IntersectsWith(rect); }
    Region GetValidRegion() const override { return validRegion_; }

private:
    std::shared_ptr<VYKImage> bitmap_;
    Region validRegion_;
    std::shared_ptr<VYKImage> strengthBitmap_;
};

namespace Utils
{

// For the two classes above. Empty, with a logged error, when the dictionary holds no such mask.

/// Reads "Dimensions" and "Bytes". The last arguments are those of the mask's constructor after the region.
template <class Mask, class... Arguments>
VYK_API std::shared_ptr<Mask> CreateFromByteArray(const Dictionary& dictionary, const Size& size,
                                                  unsigned int scale, const Arguments&... arguments);

/// The mask that the dictionary shares under the key.
template <class Mask>
VYK_API std::shared_ptr<Mask> CreateFromImage(const Dictionary& dictionary, const std::string& key);

}  // namespace Utils

struct VYK_API MaskBitmapFactory : MaskFactoryInterface
{
    std::shared_ptr<MaskInterface> Create(const Dictionary& dictionary, const Size& size,
                                          unsigned int scale) const override;
    std::string GetTypeName() const override;
    std::string GetSerializationHelpString() const override;
};

struct VYK_API MaskBitmapWithLumaXStrengthFactory : MaskFactoryInterface
{
    std::shared_ptr<MaskInterface> Create(const Dictionary& dictionary, const Size& size,
                                          unsigned int scale) const override;
    std::string GetTypeName() const override;
    std::string GetSerializationHelpString() const override;
};

}  // namespace Vyk
