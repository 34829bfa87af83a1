/*
 * Combines two masks pixel by pixel. Each way of blending is a small structure without data, and
 * MaskBlender takes one as its template argument and passes it the position and both masks.
 * MaskBlenderBase keeps what does not depend on the rule: the two masks, the region and the entry
 * for visitors. MaskBlendType names the rules at run time, for parsing and printing.
 */
#pragma once

#include <Vyk/Core/Masks/MaskFactory.h>
#include <Vyk/Core/Masks/MaskInterface.h>

#include <iosfwd>
#include <optional>

namespace Vyk
{

/// How the weights of two masks become one.
enum class MaskBlendType : std::int32_t
{
    // The values are written out, so reordering the enumerators does not change them.
    DeadLeaves = 0,
    Add = 1,
    Subtract = 2,
    Max = 3,
};

/// Nothing for an unknown name.
VYK_API std::optional<MaskBlendType> ParseBlendType(const std::string& name);
VYK_API std::ostream& operator<<(std::ostream& stream, MaskBlendType type);

/// What either mask selects, stronger where both do.
struct VYK_API MaskBlendAdd
{
    // Rules receive the masks and not their weights, so each rule asks them itself for what it
    // needs at the position.
    float Blend(const Point2D_T<int>& position, MaskInterface& first, MaskInterface& second) const;
    MaskBlendType BlendType() const { return MaskBlendType::Add; }
    std::string Name() const;
};

/// The first mask hides the second wherever it selects anything.
struct VYK_API MaskBlendDeadLeaves
{
    // The order of the masks counts: swapping them changes which one is hidden.
    float Blend(const Point2D_T<int>& position, MaskInterface& first, MaskInterface& second) const;
    MaskBlendType BlendType() const { return MaskBlendType::DeadLeaves; }
    std::string Name() const;
};

struct VYK_API MaskBlendMax
{
    float Blend(const Point2D_T<int>& position, MaskInterface& first, MaskInterface& second) const;
    MaskBlendType BlendType() const { return MaskBlendType::Max; }
    std::string Name() const;
};

/// What the first mask selects and the second does not.
struct VYK_API MaskBlendSubtract
{
    // Not symmetric either: the second mask only takes away from the first.
    float Blend(const Point2D_T<int>& position, MaskInterface& first, MaskInterface& second) const;
    MaskBlendType BlendType() const { return MaskBlendType::Subtract; }
    std::string Name() const;
};

/// Combines two masks.
class VYK_API MaskBlenderBase : public MaskInterface
{
public:
    const std::shared_ptr<MaskInterface>& GetFirstMask() const { return firstMask_; }
    const std::shared_ptr<MaskInterface>& GetSecondMask() const { return secondMask_; }

    bool TestIntersection(const Rect& rect) const override { return validRegion_.IntersectsWith(rect); }
    Region GetValidRegion() const override { return validRegion_; }
    std::string GetType() const override { return "Blender"; }
    // The argument has the type MaskBlenderBase whatever the rule is, so visitors need one
    // overload for all blends, and that overload alone does not tell them the rule.
    bool Accept(MaskInterfaceVisitor& visitor) const override { return visitor.Visit(*this); }

protected:
    MaskBlenderBase(const std::shared_ptr<MaskInterface>& first,
                    const std::shared_ptr<MaskInterface>& second);

private:
    std::shared_ptr<MaskInterface> firstMask_;
    std::shared_ptr<MaskInterface> secondMask_;
    // Stored here, so that region queries need not go back to the two masks.
    Region validRegion_;
};

/// Rule is one of the constant structures above.
template <class Rule>
class VYK_API MaskBlender : public MaskBlenderBase
{
public:
    MaskBlender(const std::shared_ptr<MaskInterface>& first, const std::shared_ptr<MaskInterface>& second)
        : MaskBlenderBase(first, second)
    {
    }

    float ComputeWeight(const Point2D_T<int>& position) const override
    {
        // A rule is created anew for each pixel, so it must be default-constructible and cannot
        // carry anything from one pixel to the next. Both pointers are dereferenced without a
        // test, so neither mask may be null.
        return Rule().Blend(position, *GetFirstMask(), *GetSecondMask());
    }
};

struct VYK_API MaskBlenderFactory : MaskFactoryInterface
{
    // The result is a pointer to the interface, since each rule makes MaskBlender a different
    // class.
    std::shared_ptr<MaskInterface> Create(const Dictionary& dictionary, const Size& size,
                                          unsigned int scale) const override;
    std::string GetTypeName() const override;
    std::string GetSerializationHelpString() const override;
};

}  // namespace Vyk
