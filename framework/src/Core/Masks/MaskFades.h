#pragma once

#include <array>
#include <string>

namespace Vyk
{

class Dictionary;

// Hue and luminosity masks are described by the four values between which their weight rises and falls.

/// Reads them one by one. False, with a logged error, at the first one that is not from 0 to the maximum.
bool ReadFades(const Dictionary& dictionary, int maximum, const char* function,
               const std::array<float*, 4>& fades);

void WriteFades(const std::array<float, 4>& fades, const std::string& typeName, Dictionary& dictionary);

/// For people, with the separator between the values.
std::string DescribeFades(int maximum, const std::string& separator);

}  // namespace Vyk
