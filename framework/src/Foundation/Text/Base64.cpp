#include <Vyk/Foundation/Text/Base64.h>

#include "Foundation/Math/DivideUp.h"

#include <array>
#include <cstdint>
#include <string_view>

#include <boost/archive/iterators/dataflow_exception.hpp>

namespace Vyk
{

namespace
{

constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr std::uint8_t kInvalid = 0xFF;

constexpr std::array<std::uint8_t, 256> kValues = [] {
    std::array<std::uint8_t, 256> values{};
    values.fill(kInvalid);
    for (std::size_t i = 0; i < kAlphabet.size(); ++i)
        values[kAlphabet[i]] = static_cast<std::uint8_t>(i);
    values['='] = 0;
    return values;
}();

}  // namespace

std::string Base64Encode(const std::string& bytes)
{
    std::string text;
    text.reserve(DivideUp(bytes.size() * 8, 6));
    std::uint32_t bits = 0;
    int count = 0;
    for (const char byte : bytes)
    {
        bits = bits << 8 | static_cast<std::uint8_t>(byte);
        for (count += 8; count >= 6; count -= 6)
            text += kAlphabet[bits >> (count - 6) & 0x3F];
    }
    if (count > 0) text += kAlphabet[bits << (6 - count) & 0x3F];
    return text;
}

std::string Base64Decode(const std::string& text)
{
    using boost::archive::iterators::dataflow_exception;
    if (text.size() % 4 == 1) throw dataflow_exception(dataflow_exception::invalid_base64_character);
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3 + 2);
    std::uint32_t bits = 0;
    int count = 0;
    for (const char character : text)
    {
        const std::uint8_t value = kValues[static_cast<std::uint8_t>(character)];
        if (value == kInvalid) throw dataflow_exception(dataflow_exception::invalid_base64_character);
        bits = bits << 6 | value;
        count += 6;
        if (count < 8) continue;
        count -= 8;
        bytes += static_cast<char>(bits >> count);
    }
    return bytes;
}

}  // namespace Vyk
