/*
 * Walks trees of mask dictionaries and calls a visitor with a tag for the type of each mask.
 * GeometryAccept looks up the tag by name, DictionaryReader extracts nested elements, and the
 * visitor's Visit gets both. The recursive visitor calls GeometryAccept again for the elements,
 * which leads down the tree. On top of that, MaskTreeTransformVisitor rebuilds each dictionary
 * from its visited elements, and ForEachMask runs a function over all geometries of an array. A
 * false result ends the walk at every level.
 */
#include <Vyk/Core/Masks/MaskGeometryVisitors.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <optional>

namespace Vyk
{

namespace
{

/// Calls function(tag) for the kind of mask that has this name.
template <class Function>
std::optional<bool> CallWithTag(const std::string& type, Function&& function)
{
    // Stays empty for an unknown name, so that callers can tell this from a visit that returned
    // false.
    std::optional<bool> result;
    // Returns whether the name matched, not what the function returned, which goes to result.
    const auto test = [&](const char* name, const auto& tag) {
        if (type != name) return false;
        result = function(tag);
        return true;
    };
    // Works like an if-else chain, as || stops at the first match. Whole names are compared, so
    // the order of similar ones does not matter. A type that is not listed here is reported as
    // unhandled by both GeometryAccept methods.
    test("NoMask", MaskNoMaskTag()) || test("<Mixed>", MaskMixedTag()) || test("Opacity", MaskOpacityTag()) ||
        test("LuminosityMaskPicker", MaskLuminosityPickerTag()) ||
        test("LuminosityMask", MaskLuminosityTag()) || test("HueMaskPicker", MaskHuePickerTag()) ||
        test("HueMask", MaskHueTag()) || test("Complement", MaskComplementTag()) ||
        test("ControlPoint", MaskControlPointTag()) || test("AxialGradient", MaskGradientTag()) ||
        test("Polygon", MaskPolygonTag()) || test("Brush", MaskBrushTag()) ||
        test("BlendList", MaskBlendListTag()) || test("Blender", MaskBlendTag()) ||
        test("BitmapWithLumaXStrength", MaskBitmapWithKorvaneStrengthTag()) ||
        test("Bitmap", MaskBitmapTag());
    return result;
}

/// Hands a dictionary to the visitor, together with the masks that it holds.
struct DictionaryReader
{
    template <class Tag>
    bool operator()(const Tag& tag) const
    {
        // Only reached by tags without an overload below, since a plain function wins over a
        // template for the same argument.
        return visitor.Visit(tag, dictionary);
    }

    // The elements are extracted into local variables, which the visitor may change. A visitor
    // that wants to keep such changes has to put them into the dictionary, as
    // MaskTreeTransformVisitor does.
    bool operator()(const MaskBlendTag& tag) const
    {
        std::string blend;
        Dictionary first, second;
        return ExtractBlenderFromDictionary(dictionary, blend, first, second)
                   ? visitor.Visit(tag, dictionary, blend, first, second)
                   : Refuse("Blend");
    }

    bool operator()(const MaskBlendListTag& tag) const
    {
        std::vector<MaskBlendStep> steps;
        return ExtractBlendListFromDictionary(dictionary, steps) ? visitor.Visit(tag, dictionary, steps)
                                                                 : Refuse("BlendList");
    }

    bool operator()(const MaskComplementTag& tag) const
    {
        Dictionary element;
        return ExtractComplementFromDictionary(dictionary, element) ? visitor.Visit(tag, dictionary, element)
                                                                    : Refuse("Complement");
    }

    bool operator()(const MaskOpacityTag& tag) const
    {
        Dictionary element;
        int opacity = 0;
        return ExtractOpacityFromDictionary(dictionary, element, opacity)
                   ? visitor.Visit(tag, dictionary, element, opacity)
                   : Refuse("Opacity");
    }

    // Always false, so it can stand in for the result of the visit that did not take place. The
    // message names GeometryAccept, where the walk began, instead of this helper.
    static bool Refuse(const char* form)
    {
        return FailFmt("{} : dictionary for {} is not valid.", "Vyk::MaskGeometryVisitor::GeometryAccept",
                       form);
    }

    // Both are references, so a reader must not outlive the GeometryAccept call that creates it.
    MaskGeometryVisitor& visitor;
    Dictionary& dictionary;
};

/// Calls a function for all dictionaries of a tree.
class RecursiveFunMaskGeometryVisitor : public RecursiveMaskGeometryVisitor
{
public:
    using Function = std::function<bool(const Dictionary&)>;

    explicit RecursiveFunMaskGeometryVisitor(Function function) : function_(std::move(function)) {}

    using RecursiveMaskGeometryVisitor::Visit;
    // The function sees a mask before its elements, and false from it keeps the walk from going
    // down. For an opacity around a blend the order is opacity, blend, first element, second
    // element.
    bool Visit(const MaskOpacityTag& tag, Dictionary& dictionary, Dictionary& element, int opacity) override
    {
        return function_(dictionary) &&
               RecursiveMaskGeometryVisitor::Visit(tag, dictionary, element, opacity);
    }
    bool Visit(const MaskComplementTag& tag, Dictionary& dictionary, Dictionary& element) override
    {
        return function_(dictionary) && RecursiveMaskGeometryVisitor::Visit(tag, dictionary, element);
    }
    bool Visit(const MaskBlendListTag& tag, Dictionary& dictionary,
               std::vector<MaskBlendStep>& steps) override
    {
        return function_(dictionary) && RecursiveMaskGeometryVisitor::Visit(tag, dictionary, steps);
    }
    bool Visit(const MaskBlendTag& tag, Dictionary& dictionary, std::string& blend, Dictionary& first,
               Dictionary& second) override
    {
        return function_(dictionary) &&
               RecursiveMaskGeometryVisitor::Visit(tag, dictionary, blend, first, second);
    }

protected:
    // Gets no elements, so there is nothing to go down into.
    bool DefaultVisit(Dictionary& dictionary) override { return function_(dictionary); }

private:
    Function function_;
};

}  // namespace

// Works from the name alone, without a dictionary. The lambda is compiled for every tag, so a
// Visit overload has to accept each of them.
bool IMaskTypeVisitor::GeometryAccept(const std::string& type)
{
    const auto result = CallWithTag(type, [this](const auto& tag) { return Visit(tag); });
    return result ? *result : FailFmt("{} - Unhandled mask type: {}", VYK_FUNCTION, type);
}

bool MaskGeometryVisitor::GeometryAccept(Dictionary& dictionary)
{
    bool ok = false;
    const std::string type = dictionary["Type"].AsString(&ok);
    // A missing type or one that is no string ends here, before any Visit is called.
    if (!ok) return FailFmt("{} - invalid mask type", VYK_FUNCTION);
    const auto result = CallWithTag(type, DictionaryReader{*this, dictionary});
    return result ? *result : FailFmt("{} - Unhandled mask type: {}", VYK_FUNCTION, type);
}

bool RecursiveMaskGeometryVisitor::Visit(const MaskOpacityTag&, Dictionary&, Dictionary& element, int)
{
    return GeometryAccept(element);
}

bool RecursiveMaskGeometryVisitor::Visit(const MaskComplementTag&, Dictionary&, Dictionary& element)
{
    return GeometryAccept(element);
}

// Stops at the first step that fails; an empty list succeeds. Only the dictionary of each step is
// visited, and it may be changed in place.
bool RecursiveMaskGeometryVisitor::Visit(const MaskBlendListTag&, Dictionary&,
                                         std::vector<MaskBlendStep>& steps)
{
    return std::ranges::all_of(steps, [this](MaskBlendStep& step) { return GeometryAccept(step.second); });
}

// The second element is not visited when the first fails.
bool RecursiveMaskGeometryVisitor::Visit(const MaskBlendTag&, Dictionary&, std::string&, Dictionary& first,
                                         Dictionary& second)
{
    return GeometryAccept(first) && GeometryAccept(second);
}

// Works from the bottom up: the visit first transforms the element in place, and only then is this
// dictionary rebuilt around it. If anything below fails, this dictionary keeps its old content.
bool MaskTreeTransformVisitor::Visit(const MaskOpacityTag& tag, Dictionary& dictionary, Dictionary& element,
                                     int opacity)
{
    if (!RecursiveMaskGeometryVisitor::Visit(tag, dictionary, element, opacity)) return false;
    // Replaces the whole dictionary. MakeOpacity is only given the element and the opacity, so
    // other entries are not carried over from here.
    dictionary = MakeOpacity(element, opacity);
    return true;
}

bool MaskTreeTransformVisitor::Visit(const MaskComplementTag& tag, Dictionary& dictionary,
                                     Dictionary& element)
{
    if (!RecursiveMaskGeometryVisitor::Visit(tag, dictionary, element)) return false;
    dictionary = MakeComplement(element);
    return true;
}

// All steps are transformed before the list is rebuilt, so a failure in a later step leaves the
// dictionary as it was.
bool MaskTreeTransformVisitor::Visit(const MaskBlendListTag& tag, Dictionary& dictionary,
                                     std::vector<MaskBlendStep>& steps)
{
    if (!RecursiveMaskGeometryVisitor::Visit(tag, dictionary, steps)) return false;
    dictionary = MakeBlendList(steps);
    return true;
}

// Visitors get the blend name by reference as well, so a changed name ends up in the rebuilt
// dictionary.
bool MaskTreeTransformVisitor::Visit(const MaskBlendTag& tag, Dictionary& dictionary, std::string& blend,
                                     Dictionary& first, Dictionary& second)
{
    if (!RecursiveMaskGeometryVisitor::Visit(tag, dictionary, blend, first, second)) return false;
    dictionary = MakeBlender(blend, first, second);
    return true;
}

// Expects an array of dictionaries, each with a dictionary under "Geometry". An empty array
// succeeds. At the first bad entry or false result it stops, when the function has already been
// called for the masks before.
bool ForEachMask(const Value& masks, std::function<bool(const Dictionary&)> function)
{
    // One visitor serves all masks, so state inside the function carries over from one mask to the
    // next.
    RecursiveFunMaskGeometryVisitor visitor(std::move(function));
    bool ok = false;
    const ValueArray descriptions = masks.AsValueArray(&ok);
    if (!ok) return FailFmt("{} : Invalid input parameter (not an array).", VYK_FUNCTION);
    for (const Value& value : descriptions)
    {
        const Dictionary description = value.AsDictionary(&ok);
        if (!ok)
            return FailFmt("{} found an invalid mask description: expected a Dictionary but got a {}",
                           VYK_FUNCTION, GetNameForValueType(value.Type()));
        const Value& content = description["Geometry"];
        // A variable of its own, because GeometryAccept needs a dictionary it may change, while
        // the description is const.
        Dictionary geometry = content.AsDictionary(&ok);
        if (!ok)
            return FailFmt(
                "{} couldn't find a valid 'Geometry' parameter dictionary for current mask and got {}",
                VYK_FUNCTION, GetNameForValueType(content.Type()));
        // No message here: false can simply be the function's way to end the walk.
        if (!visitor.GeometryAccept(geometry)) return false;
    }
    return true;
}

}  // namespace Vyk
