/*
 * Builds the dictionaries that describe composite masks and takes them apart again. The Make
 * functions nest the child descriptions under "Element" or "Elements", and the Extract functions
 * check the "Type" first and then read the same keys back. Children are only checked for being
 * dictionaries; whether they describe a usable mask is left to the caller. A false result can
 * leave some outputs already changed, so they count only after true.
 */
#include <Vyk/Core/Masks/MaskTreeBuilders.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Core/Masks/MaskType.h"

namespace Vyk
{

namespace
{

bool ReadDictionary(const Value& value, Dictionary& result)
{
    bool ok = false;
    // The result is overwritten even if the value is no dictionary; only the returned flag tells
    // the cases apart.
    result = value.AsDictionary(&ok);
    return ok;
}

}  // namespace

Dictionary MakeComplement(const Dictionary& element)
{
    return {{"Type", "Complement"}, {"Element", element}};
}

Dictionary MakeOpacity(const Dictionary& element, int opacity)
{
    return {{"Type", "Opacity"}, {"Element", element}, {"Opacity", opacity}};
}

Dictionary MakeBlender(const std::string& blend, const Dictionary& first, const Dictionary& second)
{
    // The position in the array is all that tells first from second, so the order must match the
    // one in ExtractBlenderFromDictionary.
    return {{"Type", "Blender"}, {"Blend", blend}, {"Elements", ValueArray().Append(first).Append(second)}};
}

Dictionary MakeBlendList(const std::vector<MaskBlendStep>& steps)
{
    ValueArray elements;
    for (const auto& [blend, element] : steps)
        elements.Append(Dictionary{{"Blend", blend}, {"Element", element}});
    return {{"Type", "BlendList"}, {"Elements", elements}};
}

Dictionary MakeNoMask() { return {{"Type", "NoMask"}}; }

bool ExtractComplementFromDictionary(const Dictionary& dictionary, Dictionary& element)
{
    return IsMaskOfType(dictionary, "Complement") && ReadDictionary(dictionary["Element"], element);
}

bool ExtractOpacityFromDictionary(const Dictionary& dictionary, Dictionary& element, int& opacity)
{
    if (!IsMaskOfType(dictionary, "Opacity") || !ReadDictionary(dictionary["Element"], element)) return false;
    // A missing opacity counts as 100. The number is passed on without a range check, which
    // OpacityMask makes up for by clamping.
    opacity = dictionary.GetValueForKey("Opacity", 100).AsInt();
    return true;
}

bool ExtractBlenderFromDictionary(const Dictionary& dictionary, std::string& blend, Dictionary& first,
                                  Dictionary& second)
{
    if (!IsMaskOfType(dictionary, "Blender")) return false;
    bool ok = false;
    const ValueArray elements = dictionary["Elements"].AsValueArray(&ok);
    // A blender joins exactly two masks; longer chains have the type "BlendList".
    if (!ok || elements.Count() != 2) return false;
    blend = dictionary["Blend"].AsString(&ok);
    return ok && ReadDictionary(elements[0], first) && ReadDictionary(elements[1], second);
}

bool ExtractBlendListFromDictionary(const Dictionary& dictionary, std::vector<MaskBlendStep>& steps)
{
    if (!IsMaskOfType(dictionary, "BlendList")) return false;
    bool ok = false;
    const ValueArray elements = dictionary["Elements"].AsValueArray(&ok);
    if (!ok) return false;
    for (const Value& value : elements)
    {
        Dictionary step, element;
        if (!ReadDictionary(value, step)) return false;
        const std::string blend = step["Blend"].AsString(&ok);
        if (!ok || !ReadDictionary(step["Element"], element)) return false;
        // Steps are appended to what the vector already holds, in the order of blending. If a
        // later element is invalid, the earlier ones stay in it. An empty list succeeds and adds
        // nothing.
        steps.emplace_back(blend, element);
    }
    return true;
}

}  // namespace Vyk
