/*
 * Interprets the header text of an NPY file, a Python dictionary literal, by searching for its
 * known keys instead of parsing Python in general. ParseNPYHeader_throws takes off the line break
 * and the braces, SplitDictionary cuts out three values, and each goes to a parser of its own. The
 * pieces in between are views into the caller's text, which must stay alive during the call.
 * Malformed text ends in an exception.
 */
#include "Foundation/Files/NpyHeader.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

namespace Vyk
{

namespace
{

// ParseNPYHeader_throws unpacks the values by position, so its names must follow this order.
constexpr std::array<std::string_view, 3> kKeys = {"descr", "fortran_order", "shape"};

std::string_view Trim(std::string_view text)
{
    const std::size_t first = text.find_first_not_of(" \t");
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(" \t") - first + 1);
}

/// The trimmed text between two characters that must enclose it.
std::string_view Unwrap(std::string_view text, char first, char last, const char* error)
{
    text = Trim(text);
    // The length check keeps a lone quote from serving as both the opening and the closing one.
    if (text.size() < 2 || text.front() != first || text.back() != last) throw std::runtime_error(error);
    return text.substr(1, text.size() - 2);
}

/// The values of the keys, in the order of kKeys. Each reaches to the next known key.
std::array<std::string_view, 3> SplitDictionary(std::string_view dictionary)
{
    std::array<std::size_t, 3> positions{};
    for (std::size_t i = 0; i < kKeys.size(); ++i)
    {
        positions[i] = dictionary.find("'" + std::string(kKeys[i]) + "'");
        if (positions[i] == std::string_view::npos)
            throw std::runtime_error("Missing '" + std::string(kKeys[i]) + "' key.");
    }

    std::array<std::string_view, 3> values;
    for (std::size_t i = 0; i < kKeys.size(); ++i)
    {
        std::size_t end = dictionary.size();
        // The keys may come in any order, as each value ends where the nearest later key starts.
        // Commas inside a shape therefore do no harm: from 'shape': (2, 3), the value is (2, 3).
        for (const std::size_t other : positions)
            if (other > positions[i]) end = std::min(end, other);
        std::string_view item = Trim(dictionary.substr(positions[i], end - positions[i]));
        if (item.ends_with(',')) item.remove_suffix(1);
        const std::size_t colon = item.find(':');
        // Without a colon the value is empty, which the parsers of all three values refuse.
        values[i] = colon == std::string_view::npos ? std::string_view() : Trim(item.substr(colon + 1));
    }
    return values;
}

std::uint32_t ParseNumber(std::string_view text)
{
    // Text of nothing but white space becomes empty, and from_chars then reports an invalid
    // argument.
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n\v\f"), text.size()));
    std::uint32_t number = 0;
    // Reading stops at the first character that is no digit, so a blank after the number is
    // accepted. A minus sign is refused, as the type is unsigned.
    const std::errc error = std::from_chars(text.data(), text.data() + text.size(), number).ec;
    if (error == std::errc::invalid_argument) throw std::invalid_argument("invalid stoul argument");
    if (error == std::errc::result_out_of_range) throw std::out_of_range("stoul argument out of range");
    return number;
}

NPYElementType ParseElementType(std::string_view value)
{
    const std::string_view text = Unwrap(value, '\'', '\'', "Invalid python string.");
    const auto check = [](bool valid, const char* what) {
        if (!valid) throw std::runtime_error("invalid typestring (" + std::string(what) + ")");
    };
    check(text.size() >= 3, "length");
    check(std::string_view("<>|").find(text[0]) != std::string_view::npos, "byteorder");
    check(std::string_view("fiuc").find(text[1]) != std::string_view::npos, "kind");
    const std::string_view itemSize = text.substr(2);
    // ParseNumber would ignore trailing characters, so they are ruled out here. The type >c16
    // gives the byte order >, the kind c and the size 16.
    check(itemSize.find_first_not_of("0123456789") == std::string_view::npos, "itemsize");
    const std::uint32_t size = ParseNumber(itemSize);
    check(text[1] != 'c' || size % 2 == 0, "itemsize");  // a complex number is a pair
    return {text[0], text[1], size};
}

bool ParseBool(std::string_view value)
{
    if (value != "True" && value != "False") throw std::runtime_error("Invalid python boolan.");
    return value == "True";
}

std::vector<std::uint32_t> ParseShape(std::string_view value)
{
    std::string_view text = Unwrap(value, '(', ')', "Invalid Python tuple.");
    std::vector<std::uint32_t> shape;
    while (!text.empty())
    {
        // A comma at the very end adds no dimension: (2,) gives one and () none. Between two
        // commas a number is required, or ParseNumber throws.
        const std::size_t comma = std::min(text.find(','), text.size());
        shape.push_back(ParseNumber(text.substr(0, comma)));
        text.remove_prefix(std::min(comma + 1, text.size()));
    }
    return shape;
}

}  // namespace

NPYHeader ParseNPYHeader_throws(std::string_view text)
{
    // The line break has to go first, because Trim leaves it in place and the closing brace would
    // not be found at the end.
    if (!text.ends_with('\n')) throw std::runtime_error("invalid header");
    text.remove_suffix(1);
    const auto [descr, fortranOrder, shape] =
        SplitDictionary(Unwrap(text, '{', '}', "Not a Python dictionary."));
    return {ParseElementType(descr), ParseBool(fortranOrder), ParseShape(shape)};
}

SampleType GetSampleTypeOfNPYElement_throws(const NPYElementType& elementType)
{
    // The byte order plays no part, so big-endian data must have been swapped before, as
    // ReadNPYArray_throws does.
    const auto is = [&](char kind, std::uint32_t itemSize) {
        return elementType.kind == kind && elementType.itemSize == itemSize;
    };
    if (is('u', 1)) return kSampleType8u;
    if (is('i', 2)) return kSampleType16s;
    if (is('f', 4)) return kSampleType32f;
    throw std::runtime_error("Unsupported SampleType found in NPY file");
}

}  // namespace Vyk
