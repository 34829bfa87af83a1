/*
 * Turns the luminance of an image into mask weights, either through a range with soft ends or
 * directly. Both masks hold an IQbQrEstimate, which finds the place in the image that belongs to a
 * mask pixel and mixes the luminances around it, so mask and image may differ in size. Two
 * functions carry the four limits of a range from and to dictionaries, and each mask has a factory
 * of its own.
 */
#pragma once

#include <Vyk/Core/Masks/IQbQrEstimate.h>
#include <Vyk/Core/Masks/MaskFactory.h>
#include <Vyk/Core/Masks/MaskInterface.h>

namespace Vyk
{

/// Selects the pixels of a range of luminance, from 0 to 1.
class VYK_API LuminosityMask : public SimpleMaskBase<LuminosityMask>
{
public:
    /// The weight rises from 0 to 1 between the first two luminances and falls between the last two.
    LuminosityMask(float fadeInStart, float fadeInEnd, float fadeOutStart, float fadeOutEnd,
                   std::shared_ptr<const VYKImage> image, const Size& size);

    static std::string GetTypeName() { return "LuminosityMask"; }

    float ComputeWeight(const Point2D_T<int>& position) const override;
    float ComputeLumaXStrength(const Point2D_T<int>& position) const override;
    /// The middle of the fully selected range.
    float GetReferenceLuminance() const override { return (fadeInEnd_ + fadeOutStart_) * 0.5f; }
    // Pixels of a matching luminance can lie anywhere, so no rectangle is ruled out.
    bool TestIntersection(const Rect&) const override { return true; }
    Region GetValidRegion() const override { return Rect::FromSize(size_); }

protected:
    /// At a position in the image, not in the mask; 32767 is the luminance 1.
    int ComputeInterpolatedLuminanceAtPos(const Point2D_T<float>& position) const;

private:
    float fadeInStart_;
    float fadeInEnd_;
    // Bounds the fully selected range together with fadeInEnd_: 0.4 there and 0.6 here give a
    // reference luminance of 0.5.
    float fadeOutStart_;
    float fadeOutEnd_;
    // Bound to one mask size when it is constructed. If the image is twice as wide as the mask,
    // the centre of mask pixel 0 lies at 0.5 * 2 - 0.5 = 0.5, halfway between image pixels 0 and
    // 1.
    IQbQrEstimate estimate_;
    Size size_;
};

/// Its weight is the luminance itself.
class VYK_API LuminosityMaskPicker : public SimpleMaskBase<LuminosityMaskPicker>
{
public:
    LuminosityMaskPicker(std::shared_ptr<const VYKImage> image, const Size& size);

    static std::string GetTypeName() { return "LuminosityMaskPicker"; }

    // The only value computed here: strength and reference luminance are not overridden, unlike in
    // LuminosityMask.
    float ComputeWeight(const Point2D_T<int>& position) const override;
    bool TestIntersection(const Rect&) const override { return true; }
    Region GetValidRegion() const override { return Rect::FromSize(size_); }

protected:
    int ComputeInterpolatedLuminanceAtPos(const Point2D_T<float>& position) const;

private:
    IQbQrEstimate estimate_;
    Size size_;
};

// The limits come in the order of the LuminosityMask constructor. All are plain floats, so the
// compiler does not notice when two are swapped.
VYK_API bool ExtractLuminosityMaskFromDictionnary(const Dictionary& dictionary, float& fadeInStart,
                                                  float& fadeInEnd, float& fadeOutStart, float& fadeOutEnd);
VYK_API bool FormatLuminosityMaskToDictionnary(float fadeInStart, float fadeInEnd, float fadeOutStart,
                                               float fadeOutEnd, Dictionary& dictionary);
VYK_API std::string LuminosityMaskSerializationHelpString();

struct VYK_API MaskLuminosityFactory : MaskFactoryInterface
{
    std::shared_ptr<MaskInterface> Create(const Dictionary& dictionary, const Size& size,
                                          unsigned int scale) const override;
    std::string GetTypeName() const override;
    std::string GetSerializationHelpString() const override;
};

struct VYK_API MaskLuminosityPickerFactory : MaskFactoryInterface
{
    std::shared_ptr<MaskInterface> Create(const Dictionary& dictionary, const Size& size,
                                          unsigned int scale) const override;
    std::string GetTypeName() const override;
    std::string GetSerializationHelpString() const override;
};

}  // namespace Vyk
