/*
 * Reads, writes and describes the four fade values of hue and luminosity masks under one shared
 * set of keys.
 */
#include "Core/Masks/MaskFades.h"

#include <Vyk/Foundation/Values/Dictionary.h>

#include "Foundation/Log/FrameworkLog.h"

namespace Vyk
{

namespace
{

// Reading and writing pair these keys with the values by index, so the order must stay the same as
// in the callers' lists.
constexpr const char* kFadeKeys[] = {"FadeInStart", "FadeInEnd", "FadeOutStart", "FadeOutEnd"};

}  // namespace

bool ReadFades(const Dictionary& dictionary, int maximum, const char* function,
               const std::array<float*, 4>& fades)
{
    for (std::size_t i = 0; i < fades.size(); ++i)
    {
        bool ok = false;
        float& fade = *fades[i];
        // Stored before the check, so a refused number also stays in the caller's variable.
        fade = static_cast<float>(dictionary[kFadeKeys[i]].AsDouble(&ok));
        // Negated as a whole so that NaN, which fails every comparison, is refused too.
        if (!ok || !(fade >= 0 && fade <= static_cast<float>(maximum)))
            return FailFmt("{}: Expected {} in [0, {}] but found {}.", function, kFadeKeys[i], maximum, fade);
    }
    return true;
}

void WriteFades(const std::array<float, 4>& fades, const std::string& typeName, Dictionary& dictionary)
{
    for (std::size_t i = 0; i < fades.size(); ++i)
        dictionary.SetValueForKey(kFadeKeys[i], static_cast<double>(fades[i]));
    dictionary.SetValueForKey("Type", typeName);
}

std::string DescribeFades(int maximum, const std::string& separator)
{
    std::string text;
    for (const char* key : kFadeKeys)
        text += (text.empty() ? "" : "," + separator) + key + " = [0., " + std::to_string(maximum) + ".]";
    return text;
}

}  // namespace Vyk
