#pragma once

#include <Vyk/Foundation/Values/Dictionary.h>

#include <string>
#include <utility>
#include <vector>

namespace Vyk
{

// Dictionaries of masks that are made of other masks, whose dictionaries they hold.

/// The name of a blend rule and the mask that it adds.
using MaskBlendStep = std::pair<std::string, Dictionary>;

VYK_API Dictionary MakeComplement(const Dictionary& element);
VYK_API Dictionary MakeOpacity(const Dictionary& element, int opacity);
VYK_API Dictionary MakeBlender(const std::string& blend, const Dictionary& first, const Dictionary& second);
VYK_API Dictionary MakeBlendList(const std::vector<MaskBlendStep>& steps);
VYK_API Dictionary MakeNoMask();

// These read them back: false for any other dictionary.

VYK_API bool ExtractComplementFromDictionary(const Dictionary& dictionary, Dictionary& element);
VYK_API bool ExtractOpacityFromDictionary(const Dictionary& dictionary, Dictionary& element, int& opacity);
VYK_API bool ExtractBlenderFromDictionary(const Dictionary& dictionary, std::string& blend, Dictionary& first,
                                          Dictionary& second);
/// Appends the steps.
VYK_API bool ExtractBlendListFromDictionary(const Dictionary& dictionary, std::vector<MaskBlendStep>& steps);

}  // namespace Vyk
