#include "Metadata/DNG/DngTagSetter.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace Vyk
{

void DngTagSetter::SetBytes(int tag, std::uint16_t type, std::span<const std::byte> bytes) const
{
    const auto* const data = reinterpret_cast<const signed char*>(bytes.data());
    if (!bytes.empty() && !exif_.SetRawTagValue(directory_ + tag, type, {data, data + bytes.size()}))
        throw std::runtime_error("Failed to set tag " + (directory_ + tag).ToString());
}

void DngTagSetter::SetText(int tag, const std::string& text) const
{
    if (!text.empty())
        SetBytes(tag, kPropertyTypeAscii, std::as_bytes(std::span(text.c_str(), text.size() + 1)));
}

void DngTagSetter::SetShorts(int tag, const std::vector<std::uint16_t>& numbers) const
{
    Set(tag, kPropertyTypeShort, numbers);
}

void DngTagSetter::SetLongs(int tag, const std::vector<std::uint32_t>& numbers) const
{
    Set(tag, kPropertyTypeLong, numbers);
}

void DngTagSetter::SetRationals(int tag, const std::vector<Rational_T<unsigned int>>& numbers) const
{
    std::vector<std::uint32_t> parts;
    for (const auto& number : numbers)
        parts.insert(parts.end(), {number.numerator, number.denominator});
    Set(tag, kPropertyTypeRational, parts);
}

void DngTagSetter::SetReals(int tag, std::uint16_t type, const std::vector<double>& numbers,
                            std::int32_t denominator) const
{
    const double lowest = type == kPropertyTypeSRational ? INT32_MIN : 0;
    std::vector<std::int32_t> parts;
    for (const double number : numbers)
    {
        const double numerator = std::clamp<double>(number * denominator, lowest, INT32_MAX);
        parts.insert(parts.end(), {static_cast<std::int32_t>(std::lround(numerator)), denominator});
    }
    Set(tag, type, parts);
}

}  // namespace Vyk
