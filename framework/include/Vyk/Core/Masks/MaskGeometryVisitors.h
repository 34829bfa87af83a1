#pragma once

#include <Vyk/Core/Masks/MaskTreeBuilders.h>

#include <functional>

namespace Vyk
{

// Each tag stands for one kind of mask dictionary.

struct VYK_API MaskNoMaskTag
{
};
/// For several masks of different kinds.
struct VYK_API MaskMixedTag
{
};
struct VYK_API MaskOpacityTag
{
};
struct VYK_API MaskLuminosityPickerTag
{
};
struct VYK_API MaskLuminosityTag
{
};
struct VYK_API MaskHuePickerTag
{
};
struct VYK_API MaskHueTag
{
};
struct VYK_API MaskComplementTag
{
};
struct VYK_API MaskControlPointTag
{
};
struct VYK_API MaskGradientTag
{
};
struct VYK_API MaskPolygonTag
{
};
struct VYK_API MaskBrushTag
{
};
struct VYK_API MaskBlendListTag
{
};
struct VYK_API MaskBlendTag
{
};
struct VYK_API MaskBitmapWithKorvaneStrengthTag
{
};
struct VYK_API MaskBitmapTag
{
};

/// Tells kinds of masks apart by the "Type" of their dictionaries.
class VYK_API IMaskTypeVisitor
{
public:
    virtual ~IMaskTypeVisitor() = default;
    virtual bool Visit(const MaskNoMaskTag& tag) = 0;
    virtual bool Visit(const MaskMixedTag& tag) = 0;
    virtual bool Visit(const MaskOpacityTag& tag) = 0;
    virtual bool Visit(const MaskLuminosityPickerTag& tag) = 0;
    virtual bool Visit(const MaskLuminosityTag& tag) = 0;
    virtual bool Visit(const MaskHuePickerTag& tag) = 0;
    virtual bool Visit(const MaskHueTag& tag) = 0;
    virtual bool Visit(const MaskComplementTag& tag) = 0;
    virtual bool Visit(const MaskControlPointTag& tag) = 0;
    virtual bool Visit(const MaskGradientTag& tag) = 0;
    virtual bool Visit(const MaskPolygonTag& tag) = 0;
    virtual bool Visit(const MaskBrushTag& tag) = 0;
    virtual bool Visit(const MaskBlendListTag& tag) = 0;
    virtual bool Visit(const MaskBlendTag& tag) = 0;
    virtual bool Visit(const MaskBitmapWithKorvaneStrengthTag& tag) = 0;
    virtual bool Visit(const MaskBitmapTag& tag) = 0;

    /// The result of the function for this type. An unknown type logs an error and gives false.
    bool GeometryAccept(const std::string& type);
};

/// Receives mask dictionaries by kind, together with the parts of those that hold other masks. The parts are
/// copies; whoever changes them has to write the dictionary again.
class VYK_API MaskGeometryVisitor
{
public:
    virtual ~MaskGeometryVisitor() = default;
    virtual bool Visit(const MaskNoMaskTag&, Dictionary& dictionary) { return DefaultVisit(dictionary); }
    virtual bool Visit(const MaskMixedTag&, Dictionary& dictionary) { return DefaultVisit(dictionary); }
    virtual bool Visit(const MaskOpacityTag&, Dictionary& dictionary, Dictionary&, int)
    {
        return DefaultVisit(dictionary);
    }
    virtual bool Visit(const MaskLuminosityPickerTag&, Dictionary& dictionary)
    {
        return DefaultVisit(dictionary);
    }
    virtual bool Visit(const MaskLuminosityTag&, Dictionary& dictionary) { return DefaultVisit(dictionary); }
    virtual bool Visit(const MaskHuePickerTag&, Dictionary& dictionary) { return DefaultVisit(dictionary); }
    virtual bool Visit(const MaskHueTag&, Dictionary& dictionary) { return DefaultVisit(dictionary); }
    virtual bool Visit(const MaskComplementTag&, Dictionary& dictionary, Dictionary&)
    {
        return DefaultVisit(dictionary);
    }
    virtual bool Visit(const MaskControlPointTag&, Dictionary& dictionary)
    {
        return DefaultVisit(dictionary);
    }
    virtual bool Visit(const MaskGradientTag&, Dictionary& dictionary) { return DefaultVisit(dictionary); }
    virtual bool Visit(const MaskPolygonTag&, Dictionary& dictionary) { return DefaultVisit(dictionary); }
    virtual bool Visit(const MaskBrushTag&, Dictionary& dictionary) { return DefaultVisit(dictionary); }
    virtual bool Visit(const MaskBlendListTag&, Dictionary& dictionary, std::vector<MaskBlendStep>&)
    {
        return DefaultVisit(dictionary);
    }
    virtual bool Visit(const MaskBlendTag&, Dictionary& dictionary, std::string&, Dictionary&, Dictionary&)
    {
        return DefaultVisit(dictionary);
    }
    virtual bool Visit(const MaskBitmapWithKorvaneStrengthTag&, Dictionary& dictionary)
    {
        return DefaultVisit(dictionary);
    }
    virtual bool Visit(const MaskBitmapTag&, Dictionary& dictionary) { return DefaultVisit(dictionary); }

    /// The result of the function for this dictionary. An unsound one logs an error and gives false.
    bool GeometryAccept(Dictionary& dictionary);

protected:
    /// Receives the dictionaries whose own function is not overridden.
    virtual bool DefaultVisit(Dictionary& dictionary) = 0;
};

/// Walks through a tree and hands the dictionaries without children to DefaultVisit, until that returns
/// false.
class VYK_API RecursiveMaskGeometryVisitor : public MaskGeometryVisitor
{
public:
    using MaskGeometryVisitor::Visit;
    bool Visit(const MaskOpacityTag& tag, Dictionary& dictionary, Dictionary& element, int opacity) override;
    bool Visit(const MaskComplementTag& tag, Dictionary& dictionary, Dictionary& element) override;
    bool Visit(const MaskBlendListTag& tag, Dictionary& dictionary,
               std::vector<MaskBlendStep>& steps) override;
    bool Visit(const MaskBlendTag& tag, Dictionary& dictionary, std::string& blend, Dictionary& first,
               Dictionary& second) override;

protected:
    bool DefaultVisit(Dictionary&) override { return true; }
};

/// Writes each dictionary again after its children were visited, so that changes reach the root.
class VYK_API MaskTreeTransformVisitor : public RecursiveMaskGeometryVisitor
{
public:
    using RecursiveMaskGeometryVisitor::Visit;
    bool Visit(const MaskOpacityTag& tag, Dictionary& dictionary, Dictionary& element, int opacity) override;
    bool Visit(const MaskComplementTag& tag, Dictionary& dictionary, Dictionary& element) override;
    bool Visit(const MaskBlendListTag& tag, Dictionary& dictionary,
               std::vector<MaskBlendStep>& steps) override;
    bool Visit(const MaskBlendTag& tag, Dictionary& dictionary, std::string& blend, Dictionary& first,
               Dictionary& second) override;
};

/// Calls the function for each mask dictionary under the "Geometry" of each dictionary in an array, parents
/// before children, until it returns false. True when it accepted all.
VYK_API bool ForEachMask(const Value& masks, std::function<bool(const Dictionary&)> function);

}  // namespace Vyk
