#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

#include <nlohmann/json_fwd.hpp>

namespace Vyk
{

class Dictionary;
class Value;

/// The invalid Value when the text is no JSON. Numbers without a minus sign become unsigned integers,
/// reals keep single precision, and integers of more than 32 bits become reals.
VYK_API Value ValueFromJson(const std::string& text);

/// What JSON cannot hold is written as a text such as "<Pointer>".
VYK_API nlohmann::json ValueToJson(const Value& value);
VYK_API nlohmann::json ValueToJson(const Dictionary& dictionary);

/// Indented by two blanks. Throws the JSON library's error for text that is not UTF-8.
VYK_API std::string ValueToJsonString(const Value& value);
VYK_API std::string ValueToJsonString(const Dictionary& dictionary);

}  // namespace Vyk
