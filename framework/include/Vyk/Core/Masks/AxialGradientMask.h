#pragma once

#include <Vyk/Core/Masks/MaskFactory.h>
#include <Vyk/Core/Masks/MaskInterface.h>

namespace Vyk
{

/// Where a gradient starts and ends, in fractions of width and height.
class VYK_API NormalizedGradient
{
public:
    NormalizedGradient(const Point2D_T<float>& noCorrectionPoint, const Point2D_T<float>& fullCorrectionPoint)
        : noCorrectionPoint_(noCorrectionPoint), fullCorrectionPoint_(fullCorrectionPoint)
    {
    }

    const Point2D_T<float>& GetNoCorrectionPoint() const { return noCorrectionPoint_; }
    const Point2D_T<float>& GetFullCorrectionPoint() const { return fullCorrectionPoint_; }

private:
    Point2D_T<float> noCorrectionPoint_;
    Point2D_T<float> fullCorrectionPoint_;
};

/// Rises smoothly from 0 to 1 between two points and is constant across that direction.
class VYK_API AbsoluteGradient : public SimpleMaskBase<AbsoluteGradient>
{
public:
    AbsoluteGradient(const NormalizedGradient& gradient, const Size& size);

    /// The points are in pixels. Equal points log an error and select nothing.
    AbsoluteGradient(const Point2D_T<float>& noCorrectionPoint, const Point2D_T<float>& fullCorrectionPoint,
                     const Size& size);

    static std::string GetTypeName() { return "AxialGradient"; }

    const Point2D_T<float>& GetNoCorrectionPoint() const { return noCorrectionPoint_; }
    /// Points from the start to the end and has length 1.
    const Vector2D_T<float>& GetNormal() const { return normal_; }
    /// The distance between the points.
    float GetWidth() const { return width_; }
    float GetInvWidth() const { return invWidth_; }

    float ComputeWeight(const Point2D_T<int>& position) const override;
    float ComputeLumaXStrength(const Point2D_T<int>& position) const override;
    bool TestIntersection(const Rect& rect) const override;
    Region GetValidRegion() const override { return validRegion_; }

private:
    Point2D_T<float> noCorrectionPoint_;
    Point2D_T<float> fullCorrectionPoint_;
    Vector2D_T<float> normal_;
    float width_;
    float invWidth_ = 0;
    Region validRegion_;
};

/// The smallest rectangle around the pixels of an image on that side of the line through the point to which
/// the normal points.
VYK_API Rect GetHalfPlaneBoundingBox(const Size& size, const Vector2D_T<float>& normal,
                                     const Point2D_T<float>& point);

VYK_API bool ExtractGradientPointsFromDictionnary(const Dictionary& dictionary,
                                                  Point2D_T<float>& noCorrectionPoint,
                                                  Point2D_T<float>& fullCorrectionPoint);
VYK_API bool FormatGradientPointsToDictionnary(const Point2D_T<float>& noCorrectionPoint,
                                               const Point2D_T<float>& fullCorrectionPoint,
                                               Dictionary& dictionary);
VYK_API std::string GradientPointsSerializationHelpString();

struct VYK_API MaskAxialGradientFactory : MaskFactoryInterface
{
    std::shared_ptr<MaskInterface> Create(const Dictionary& dictionary, const Size& size,
                                          unsigned int scale) const override;
    std::string GetTypeName() const override;
    std::string GetSerializationHelpString() const override;
};

}  // namespace Vyk
