#pragma once

#include <Vyk/Core/Masks/IQbQrEstimate.h>
#include <Vyk/Core/Masks/MaskFactory.h>
#include <Vyk/Core/Masks/MaskInterface.h>

#include <iosfwd>

namespace Vyk
{

/// Selects the colours of a part of the hue circle; gray pixels have no hue and fade out.
class VYK_API HueMask : public SimpleMaskBase<HueMask>
{
public:
    /// Hues in degrees that follow each other around the circle: the weight rises from 0 to 1 between the
    /// first two and falls between the last two.
    struct VYK_API HueSlice
    {
        float fadeInStart = 0;
        float fadeInEnd = 0;
        float fadeOutStart = 0;
        float fadeOutEnd = 0;

        friend bool operator==(const HueSlice&, const HueSlice&) = default;
    };

    HueMask(const HueSlice& slice, std::shared_ptr<const VYKImage> image, const Size& size);

    static std::string GetTypeName() { return "HueMask"; }

    float ComputeWeight(const Point2D_T<int>& position) const override;
    float ComputeLumaXStrength(const Point2D_T<int>& position) const override;
    bool TestIntersection(const Rect&) const override { return true; }
    Region GetValidRegion() const override { return Rect::FromSize(size_); }

protected:
    /// At a position in the image, not in the mask.
    std::array<float, 2> ComputeInterpolatedHueAndChromaAtPos(const Point2D_T<float>& position) const;

private:
    HueSlice slice_;    ///< goes on beyond 360 where the hues cross 0
    float crossedEnd_;  ///< the last hue of a slice that crosses 0, else below 0
    IQbQrEstimate estimate_;
    Size size_;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const HueMask::HueSlice& slice);

/// Its weight is the hue itself, 1 standing for 360 degrees.
class VYK_API HueMaskPicker : public SimpleMaskBase<HueMaskPicker>
{
public:
    HueMaskPicker(std::shared_ptr<const VYKImage> image, const Size& size);

    static std::string GetTypeName() { return "HueMaskPicker"; }

    float ComputeWeight(const Point2D_T<int>& position) const override;
    bool TestIntersection(const Rect&) const override { return true; }
    Region GetValidRegion() const override { return Rect::FromSize(size_); }

protected:
    float ComputeInterpolatedHueAtPos(const Point2D_T<float>& position) const;

private:
    IQbQrEstimate estimate_;
    Size size_;
};

/// Near 0 for gray, near 1 for chromas above 0.1.
VYK_API float ComputeRegularizedFactor(float chroma);

VYK_API bool ExtractHueMaskFromDictionnary(const Dictionary& dictionary, HueMask::HueSlice& slice);
VYK_API bool FormatHueMaskToDictionnary(float fadeInStart, float fadeInEnd, float fadeOutStart,
                                        float fadeOutEnd, Dictionary& dictionary);
VYK_API std::string HueMaskSerializationHelpString();

struct VYK_API MaskHueFactory : MaskFactoryInterface
{
    std::shared_ptr<MaskInterface> Create(const Dictionary& dictionary, const Size& size,
                                          unsigned int scale) const override;
    std::string GetTypeName() const override;
    std::string GetSerializationHelpString() const override;
};

struct VYK_API MaskHuePickerFactory : MaskFactoryInterface
{
    std::shared_ptr<MaskInterface> Create(const Dictionary& dictionary, const Size& size,
                                          unsigned int scale) const override;
    std::string GetTypeName() const override;
    std::string GetSerializationHelpString() const override;
};

}  // namespace Vyk
